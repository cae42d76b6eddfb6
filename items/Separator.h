/*
 * Declares an item that owns its optional native element and reads its bound orientation again for
 * each appearance, so that a changed value counts from the next call on.
 */
#pragma once

#include "buttons/ItemControl.h"
#include "items/UIItem_Spacer.h"
#include "platform/elements/kinds.h"

// The line between groups of items.
class WSeparator : public WItemControl<WSeparator, WCmnUI_UIItem_Spacer> {
public:
    using WItemControl::WItemControl;

    static BindingMap GetBindingMap();

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const override;
    void SetBinds(WBindCollection& binds) override;

private:
    ITamsoBinding<TmsStringT<wchar_t>> orientation;
    // Set by `CreateItem`, and only for menus and flyouts.
    std::unique_ptr<Framework::UI::IPlatformKind> nativeElement;
};
