#pragma once

#include "platform/elements.h"

namespace Framework::UI {

// What a host may offer under `kPenServiceId`: it takes the pens of elements that leave them to it.
class IPenHandler {
public:
    virtual PenFakeMouse OnPen(const IPlatformElement::PenEvent& event) = 0;
    virtual void OnPenProximity(const IPlatformElement::PenProximityEvent& event) = 0;

protected:
    ~IPenHandler() = default;
};
class IPenService {
public:
    virtual IPenHandler* GetPenHandler() = 0;  // null: nobody listens

protected:
    ~IPenService() = default;
};

}  // namespace Framework::UI
