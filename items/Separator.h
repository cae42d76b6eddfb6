#pragma once

#include "buttons/ItemControl.h"
#include "items/UIItem_Spacer.h"
#include "platform/elements/kinds.h"

// The line between groups of items.
class WSeparator : public WItemControl<WCmnUI_UIItem_Spacer> {
public:
    using WItemControl::WItemControl;

    static BindingMap GetBindingMap();
    static void IterateBindings(Visit visit);

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const override;
    void SetBinds(WBindCollection& binds) override;
    void UpdateFromBindings(bool force) override;

private:
    ITamsoBinding<TmsStringT<wchar_t>> orientation;
    std::unique_ptr<Framework::UI::IPlatformKind> nativeElement;
};
