#pragma once

#include "buttons/Button.h"
#include "items/WithBindings.h"

// Runs an event expression of each of a set of other items.
class WVisitorButton : public WithBindings<WVisitorButton, WButton> {
public:
    explicit WVisitorButton(WCmnUI_GlobalItemProperties& properties) : WithBindings(properties) {}

    void Invoke() override;

    static BindingMap GetBindingMap();

private:
    Text elementsToVisit;  // XPath, from the button's own placement
    Text visitAttribute;
};
