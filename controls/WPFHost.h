#pragma once

#include "controls/DelegateEventBind.h"
#include "items/ClassicControl.h"

// What a managed control needs, in pixels. The interop module fills it.
class WPFHostSizeInfo {
public:
    CSize desired, minimum, maximum;
};

// The element "wpfhost": a control of the managed world, named by its type, in a window that the interop
// module makes. Without the module its place stays empty.
class WCmnUI_WPFHost : public ClassicControl<WCmnUI_WPFHost, WCmnUI_Control, WCmnUI_UIItem_Wnd, CWnd> {
public:
    explicit WCmnUI_WPFHost(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    // The control
    void SetBinds(WBindCollection& binds) override;

    // The item
    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    void DestroyItem() override;
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;
    int WantReturn() const override { return 1; }  // and has got it there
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

// Loads the interop module, and binds those properties and events of the managed type that an item names.
class WWPFHostFactoryBase : public ElementFactory<WCmnUI_WPFHost> {
public:
    using ElementFactory::ElementFactory;
};
class WWPFHostFactory : public WWPFHostFactoryBase {
public:
    WWPFHostFactory(const TmsStringT<wchar_t>& elementName, ICmnUI_FrameWrkMgr& manager);

    void CreateBinds(WXmlNode node, IDataContext* context, WBindCollection& binds) override;
};
