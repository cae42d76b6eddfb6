#pragma once

#include "platform/elements.h"

namespace Framework::UI {

// Optional service of the host application, found by `kPenServiceId`. Handles the pen events of elements that
// do not handle them themselves.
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
