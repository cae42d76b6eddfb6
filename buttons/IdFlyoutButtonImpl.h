#pragma once

#include "buttons/WindowlessFlyoutButtonImpl.h"

class IdentifierButton;

class WIdFlyoutButtonImpl : public WWindowlessFlyoutButtonImpl {
public:
    explicit WIdFlyoutButtonImpl(IdentifierButton& control);

    void SetClickPosition(const CPoint&) override;  // called at the press; activates the identifier
    void OnClick() override;
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const override;

private:
    IdentifierButton& identifierButton;
};
