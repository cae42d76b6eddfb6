#pragma once

#include "platform/elements.h"

namespace Framework::UI {

// Handles the pen events of the element "markers". A host application that wants them returns an IPenService
// from FindInterfaceByIID(kPenServiceId).
class IPenHandler {
public:
    virtual PenFakeMouse OnPen(const IPlatformElement::PenEvent& event) = 0;
    virtual void OnPenProximity(const IPlatformElement::PenProximityEvent& event) = 0;

protected:
    ~IPenHandler() = default;
};
class IPenService {
public:
    virtual IPenHandler* GetPenHandler() = 0;  // null: pen events are not wanted

protected:
    ~IPenService() = default;
};

}  // namespace Framework::UI
