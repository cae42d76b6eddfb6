#pragma once

#include "frames/MFCContainerVisual.h"
#include "frames/Visitor.h"

class WDocker;

// The visual of a panel. The panel may have a default button, which the Return key presses.
class WMFCDockerVisual : public WMFCContainerVisual {
public:
    explicit WMFCDockerVisual(WDocker* docker);

    bool Create() override;
    void OnElementFocused(IElement* element) override;
    bool ReturnKeyThrowsFocus() override { return GetDefaultButtonId().IsEmpty(); }
    bool FireDefaultButton() override;

private:
    TmsStringT<wchar_t> GetDefaultButtonId();
    IElement* FindDefaultButton();

    WDocker* docker;
    DefaultButtonTracker buttons;
};
