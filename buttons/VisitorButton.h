#pragma once

#include "buttons/Button.h"
#include "items/WithBindings.h"

// Runs an event of several other items: "visitAttribute" names the event, and "elementsToVisit" finds the
// items.
class WVisitorButton : public WithBindings<WVisitorButton, WButton> {
public:
    explicit WVisitorButton(WCmnUI_GlobalItemProperties& properties) : WithBindings(properties) {}

    void Invoke() override;

    static BindingMap GetBindingMap();

private:
    Text elementsToVisit;  // XPath, relative to the button's own element
    Text visitAttribute;
};
