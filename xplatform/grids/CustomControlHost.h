#pragma once

#include "binding/ControlProp.h"
#include "items/Control.h"
#include "platform/elements.h"
#include "xplatform/ItemBase.h"

namespace Framework::UI::Experimental {

// An empty place in a layout into which the host puts a native control of its own.
class WCustomControlHost : public WItemBase, public WCmnUI_Control {
public:
    using CreateDelegate =
        TmsUtils::Delegate<PEHandle(PEHandle&)>;  // in the given parent; answers what it made
    using DestroyDelegate = TmsUtils::Delegate<void(PEHandle&)>;

    explicit WCustomControlHost(WCmnUI_GlobalItemProperties& properties) : WCmnUI_Control(properties) {}

    void UpdateItem() override;
    IPlatformElement* GetPlatformElement() override { return element ? element->GetElement() : nullptr; }
    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WItemBase::CreateItem;
    void ShowItem(int show, IWindowMover& mover) override;
    void DestroyItem() override;
    int OnItemKeyDown(unsigned key, unsigned repeatCount, unsigned flags) override;

    _ICmnUI_UIItem* GetUIItem() override { return this; }
    ImageList GetImageList() override { return WCmnUI_Control::GetImageList(); }
    void UpdateFromBindings(bool force) override;
    static BindingMap GetBindingMap();
    static void IterateBindings(Visit visit);

protected:
    LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void PerformLayoutInRect(CRect rect, IWindowMover& mover) override;
    void ShowControl(int show) override { SetItemVisibility(show); }
    void EnableControl(int enable) override { EnableItem(enable); }
    void SetToolTip(Str text) override { SetToolTipText(text.c_str()); }

private:
    ITamsoBinding<TmsUtils::Any> createDelegate;
    ITamsoBinding<TmsUtils::Any> destroyDelegate;
    ITamsoBinding<int> preventKeys;
    ITamsoBinding<int> minHeight;
    ITamsoBinding<int> minWidth;
    ITamsoBinding<int> width;
    ITamsoBinding<int> height;
    std::unique_ptr<IPlatformCustomControlHost> element;
    PEHandle child;
};

}  // namespace Framework::UI::Experimental
