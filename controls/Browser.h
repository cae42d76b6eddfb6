#pragma once

#include "controls/IBrowser.h"
#include "core/PageSupport.h"
#include "items/ClassicControl.h"
#include "platform/pages.h"

class WBrowser;

// Receives the click events of the page that a browser shows.
class WDocEventHandler : public CCmdTarget {
public:
    explicit WDocEventHandler(WBrowser& browser);

protected:
    std::span<const AFX_DISPMAP_ENTRY> GetDispatchMap() const override;

private:
    void OnClick(IDispatch* event);
    void OnDblClick(IDispatch* event);

    WBrowser& browser;
};

// The element "browser": a web page whose address, history and clicks can be bound to data sources, and whose
// scripts can use data sources.
class WBrowser : public ClassicControl<WBrowser, WCmnUI_Control, WCmnUI_UIItem_Wnd, CHtmlView>,
                 public Framework::Internal::IBrowser {
public:
    using Str = TmsStringT<wchar_t>;

    explicit WBrowser(WCmnUI_GlobalItemProperties& properties);
    ~WBrowser() override;

    static BindingMap GetBindingMap();

    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    void InvalidateLayoutMetrics() override;

    // IBrowser
    Framework::Internal::VariantDataBind* GetDataBind(const Str& dataSource, const Str& property) override;
    Framework::Internal::VariantEventBind* GetEventBind(const Str& dataSource, const Str& event) override;
    void ExecScript(const wchar_t* code, const wchar_t* language) override;

    // CHtmlView
    void OnBeforeNavigate2(const wchar_t* url, DWORD flags, const wchar_t* target,
                           const std::string& postData, const wchar_t* headers, BOOL* cancel) override;
    void OnNavigateComplete2(const wchar_t* url) override;
    void OnDocumentComplete(const wchar_t* url) override;
    void OnCommandStateChange(LONG command, BOOL enable) override;
    bool IsForeign() const override { return isForeign; }
    HRESULT OnShowContextMenu(DWORD kind, POINT* point, IUnknown* commands, IDispatch* object) override;
    HRESULT OnGetExternal(IDispatch** given) override;
    HRESULT OnGetHostInfo(DOCHOSTUIINFO* info) override;
    HRESULT OnTranslateAccelerator(MSG* message, const GUID* group, DWORD command) override;
    BOOL PreTranslateMessage(MSG* message) override;
    const AFX_MSGMAP* GetMessageMap() const override;

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;

private:
    friend WDocEventHandler;
    using NotifyShutdown = Framework::Internal::PageShutdownListener;
    template <class T>
    using Ref = TmsUtils::comlike_ptr<T>;

    void OnHrefChanged();
    void OnRefreshChanged();
    void OnNavigateBackChanged();
    void OnNavigateFwdChanged();
    void OnPrintChanged();
    void OnDispatchChanged();
    template <class F>
    void RunCommand(ITamsoBinding<int>& command, F&& run);
    template <class T, class Value>
    void WriteBack(ITamsoBinding<T>& property, const Value& value);

    void OnDestroy();
    LRESULT OnGetDlgCode(WPARAM key, LPARAM message);
    void OnShuttingDown();

    Ref<IHTMLDocument2> GetDocument() const;  // null: no page is loaded
    Ref<IOleInPlaceActiveObject> GetActiveObject() const;
    std::optional<Str> GetPageSource() const;
    void WriteSource();
    void ApplyZoom();
    void ConnectEvents();
    void DisconnectEvents();

    ITamsoBinding<Str> href;
    ITamsoBinding<Str> source;
    ITamsoBinding<int> refresh;
    ITamsoBinding<int> navigateBack;
    ITamsoBinding<int> navigateFwd;
    ITamsoBinding<int> canNavigateBack;
    ITamsoBinding<int> canNavigateFwd;
    ITamsoBinding<int> print;
    ITamsoBinding<int> editable;
    ITamsoBinding<Ref<IDispatch>> idispatch;
    ITamsoBinding<int> appStyles;
    ITamsoBinding<int> openExternal;
    ITamsoBinding<Str> stylesheet;
    ITamsoBinding<int> wantReturn;
    ITamsoBinding<int> noContextMenu;
    ITamsoBinding<int> preventHotkeys;
    ITamsoBinding<int> suppressDialogs;
    ITamsoBinding<int> wantEventHandler;
    ITamsoBinding<int> IEEmulateMode;
    IEventBinding onNavigate;
    IEventBinding onClick;
    IEventBinding onDblClick;

    const bool isForeign;
    Framework::Internal::VariantBindMap scriptBinds;
    Ref<IDispatch> external;  // the object `external` of the page's scripts
    std::unique_ptr<WDocEventHandler> eventHandler;
    Ref<IHTMLDocument2> eventDocument;  // the document that sends events to eventHandler
    DWORD eventCookie = 0;              // 0: not connected
    bool isPageDestroyed = false;       // set at shutdown: OnDestroy must not call WriteSource again
    bool isZoomApplied = false;
    NotifyShutdown shutdownListener;
};
