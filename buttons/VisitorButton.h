#pragma once

#include "buttons/Button.h"
#include "items/WithBindings.h"

// Runs the same event of several other items: those that "elementsToVisit" finds.
class WVisitorButton : public WithBindings<WVisitorButton, WButton> {
public:
    explicit WVisitorButton(WCmnUI_GlobalItemProperties& properties) : WithBindings(properties) {}

    void Invoke() override;

    static BindingMap GetBindingMap();

private:
    Text elementsToVisit;  // XPath, relative to the button's own element
    Text visitAttribute;
};
