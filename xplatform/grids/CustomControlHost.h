#pragma once

#include "items/ClassicControl.h"
#include "platform/elements.h"
#include "xplatform/ItemBase.h"

namespace Framework::UI::Experimental {

// An empty place in a layout, for a native control that the program creates.
class WCustomControlHost : public ClassicControl<WCustomControlHost, WCmnUI_Control, WItemBase> {
public:
    using Base = ClassicControl<WCustomControlHost, WCmnUI_Control, WItemBase>;
    using CreateDelegate = TmsUtils::Delegate<PEHandle(PEHandle&)>;  // takes the parent, returns the control
    using DestroyDelegate = TmsUtils::Delegate<void(PEHandle&)>;

    explicit WCustomControlHost(WCmnUI_GlobalItemProperties& properties)
        : Base(properties), createDelegate(TmsUtils::MakeDelegate<&WCustomControlHost::MakeControl>(this)) {}

    // Updates only the properties that have changed. The base class would update all properties once after
    // the creation of the control. This would call "createDelegate" a second time if this delegate had
    // returned no window.
    void UpdateItem() override { UpdateFromBindings(false); }
    IPlatformElement* GetPlatformElement() override { return element ? element->GetElement() : nullptr; }
    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using Base::CreateItem;
    void DestroyItem() override;
    int OnItemKeyDown(unsigned key, unsigned repeatCount, unsigned flags) override;

    static BindingMap GetBindingMap();

protected:
    LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void PerformLayoutInRect(CRect rect, IWindowMover& mover) override;
    void UpdateWindowSize(CRect rect, IWindowMover& mover) override;

private:
    void MakeControl();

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
