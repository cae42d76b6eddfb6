#pragma once

#include "buttons/Button.h"

// Runs an event expression of each of a set of other items.
class WVisitorButton : public WButton {
public:
    explicit WVisitorButton(WCmnUI_GlobalItemProperties& properties) : WButton(properties) {}

    void Invoke() override;
    void UpdateFromBindings(bool force) override;

    static BindingMap GetBindingMap();
    static void IterateBindings(Visit visit);

private:
    Text elementsToVisit;  // XPath, from the button's own placement
    Text visitAttribute;
};
