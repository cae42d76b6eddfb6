#pragma once

#include "buttons/WindowlessFlyoutButtonImpl.h"

class IdentifierButton;

class WIdFlyoutButtonImpl : public WWindowlessFlyoutButtonImpl {
public:
    explicit WIdFlyoutButtonImpl(IdentifierButton& control);

    void SetClickPosition(const CPoint&) override;  // a press writes the identifier to the data source
    void OnClick() override;
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const override;

private:
    IdentifierButton& identifierButton;
};
