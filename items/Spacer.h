#pragma once

#include "buttons/ItemControl.h"
#include "buttons/UIItem_InvisibleButton.h"
#include "platform/elements/kinds.h"

class WContainer;

// A gap between items. Its size is given by a name, such as "flexible" or "separator".
class WSpacer : public WItemControl<WSpacer, WCmnUI_UIItem_InvisibleButton> {
public:
    using WItemControl::WItemControl;

    static BindingMap GetBindingMap();

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;
    void SetBinds(WBindCollection& binds) override;

protected:
    using NativeElement = std::unique_ptr<Framework::UI::IPlatformKind>;

    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    // Returns null if the item has no native element.
    virtual NativeElement CreateNativeElement(bool inToolbar, bool inTouchbar,
                                              const Framework::PEHandle& parent);

    NativeElement nativeElement;

private:
    ITamsoBinding<TmsStringT<wchar_t>> sizeType;
};
