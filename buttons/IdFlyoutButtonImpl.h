#pragma once

#include "buttons/WindowlessFlyoutButtonImpl.h"

class IdentifierButton;

class WIdFlyoutButtonImpl : public WWindowlessFlyoutButtonImpl {
public:
    explicit WIdFlyoutButtonImpl(IdentifierButton& control);

    // Called when the button is pressed. Ignores the position, and writes the button's identifier to the data
    // source.
    void SetClickPosition(const CPoint&) override;
    void OnClick() override;
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const override;

private:
    IdentifierButton& identifierButton;
};
