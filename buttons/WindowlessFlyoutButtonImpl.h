#pragma once

#include "buttons/UIItem_FlyoutButton.h"
#include "buttons/WindowlessButtonImpl.h"

// A button with a flyout bar. The press opens it; a click without a press, as a mnemonic's, opens it as a
// menu.
class WWindowlessFlyoutButtonImpl : public WWindowlessButtonImpl<WCmnUI_UIItem_FlyoutButton> {
public:
    using WWindowlessButtonImpl<WCmnUI_UIItem_FlyoutButton>::WWindowlessButtonImpl;

    void OnClick() override;
};
