#pragma once

#include "controls/DelegateEventBind.h"
#include "items/ClassicControl.h"

// The sizes that a managed control wants, in pixels. Filled by the interop module.
class WPFHostSizeInfo {
public:
    CSize desired, minimum, maximum;
};

// The element "wpfhost": a managed control, given by the name of its type, in a window that the interop
// module creates. Without that module the element stays empty.
class WCmnUI_WPFHost : public ClassicControl<WCmnUI_WPFHost, WCmnUI_Control, WCmnUI_UIItem_Wnd, CWnd> {
public:
    explicit WCmnUI_WPFHost(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    // The control
    void SetBinds(WBindCollection& binds) override;

    // The control as an item of its container
    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    void DestroyItem() override;
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;
    int WantReturn() const override { return 1; }  // OnItemKeyDown passes Return to the managed control
    void InvalidateLayoutMetrics() override;

    // The window
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) override;

private:
    void OnInvalidateLayout();  // the managed control wants another size
    void Measure();
    CSize ScaleSize(CSize size);

    ITamsoBinding<TmsStringT<wchar_t>> hostedType;
    WPFHostSizeInfo sizeInfo;
    DelegateEventBind<void()> layoutChanged;
};

class WWPFHostFactoryBase : public ElementFactory<WCmnUI_WPFHost> {
public:
    using ElementFactory::ElementFactory;
};
// Loads the interop module. Binds those properties and events of the managed type for which the item has an
// attribute, except properties of unsupported types.
class WWPFHostFactory : public WWPFHostFactoryBase {
public:
    WWPFHostFactory(const TmsStringT<wchar_t>& elementName, ICmnUI_FrameWrkMgr& manager);

    void CreateBinds(WXmlNode node, IDataContext* context, WBindCollection& binds) override;
};
