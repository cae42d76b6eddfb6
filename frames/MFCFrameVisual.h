#pragma once

#include <set>

#include "binding/TamsoBinding.h"
#include "frames/FrameVisual.h"
#include "frames/SizingMixin.h"

class ICmnUI_FrameWrkMgr;
class WCompositeItem;
class WFrameWindow;

// The window of a frame element.
class WMFCFrameVisual : public CWnd, public IFrameVisual, public WFrameChromeMixin, public WSizingMixin {
public:
    using Str = TmsStringT<wchar_t>;

    explicit WMFCFrameVisual(WFrameWindow* frame);
    ~WMFCFrameVisual() override;

    // IVisual
    using CWnd::Create;
    bool Create() override;
    void Destroy() override { delete this; }
    void Update() override;
    void Focus() override {}
    Str GetFocusId() override { return {}; }
    void SetWindowCaption(const Str& caption) override;
    void BindCaption(Framework::IDataBind<Str>& bind) { caption.EstablishBind(bind); }
    Framework::ILayoutItem* GetLayoutItem() override;
    bool AreMnemonicsShown() override { return false; }
    void FocusItem(IElement*) override {}
    void OnElementFocused(IElement*) override {}
    bool ReturnKeyThrowsFocus() override { return false; }
    bool FireDefaultButton() override { return false; }
    IElement* GetElement() override;
    Framework::PEHandle GetNativeHandle() override;
    using CWnd::GetWindow;
    CWnd* GetWindow() override { return this; }

    // ITopLevelVisual, IFrameVisual
    const Glazier::IMetrics& GetFrameMetrics() override { return WFrameChromeMixin::GetFrameMetrics(); }
    void SetGeometry(CPoint position, CSize size) override;
    void ConstrainSizingRect(unsigned edge, RECT* rect) override {
        WSizingMixin::ConstrainSizingRect(edge, rect);
    }
    void AdjustWindowRectUp(CRect& rect) override { WSizingMixin::AdjustWindowRectUp(rect); }
    void SetIncreaseOnly(bool increase) override { WSizingMixin::SetIncreaseOnly(increase); }
    void InflateSavedRect(const CRect& insets) override { WSizingMixin::InflateSavedRect(insets); }
    bool IsApplicationActive() override { return false; }
    void AddMessageFilter(IFrameMessageFilter* filter) override { filters.insert(filter); }
    void RemoveMessageFilter(IFrameMessageFilter* filter) override { filters.erase(filter); }

    void FocusLastControl();
    // A form is the content of a main frame without an area for documents. Keys move the focus between its
    // fields as in a dialog. Null: the frame has no form.
    WCompositeItem* FindForm();
    virtual void OnFrameActivated(UINT) {}  // the parameter is the state in WM_ACTIVATE
    virtual void OnWindowPosChanged(const WINDOWPOS*) {}
    virtual Str GetWindowClassName();
    virtual bool LoadIcons();

    BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handlerInfo) override;
    BOOL PreTranslateMessage(MSG* message) override;
    const AFX_MSGMAP* GetMessageMap() const override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    // WFrameChromeMixin
    void InitializeFrameSize(Glazier::IFrameData& data) override { ComputeFrameSize(data); }
    void SetInitialGeometry(const Glazier::IFrameData& source) override { SetInitialRect(source); }
    void OnScaleChanged(double scale) override;
    void AddHostMixin(IMixin* mixin) override { mixins.Add(mixin); }

    bool CreateFrameWindow(DWORD exStyle, bool acceptsKnownClass);
    ICmnUI_FrameWrkMgr* GetManager() const;
    void OnEnable(BOOL enabled);
    void OnClose();
    void OnDestroy();
    void OnActivateApp(BOOL active, DWORD thread);
    void OnSetFocus(CWnd* former);
    BOOL OnNcActivate(BOOL active);

    WFrameWindow* const frame;

private:
    bool StartsMaximized();
    int OnCreate(CREATESTRUCTW* create);
    void OnActivate(UINT state, CWnd* other, BOOL minimized);
    void OnKillFocus(CWnd* next);
    void OnWindowPositioned(WINDOWPOS* position);
    void OnFontChange();
    LRESULT OnGetManager() { return reinterpret_cast<LRESULT>(GetManager()); }
    LRESULT OnHoldCaption(WPARAM release, LPARAM) { return captionHolds += release ? -1 : 1; }
    LRESULT OnFocusLeft(WPARAM control, LPARAM);
    LRESULT OnRelayedMessage(WPARAM wParam, LPARAM lParam);
    LRESULT OnQueryEndSession(WPARAM wParam, LPARAM lParam);
    LRESULT OnGlobalEvent(WPARAM sender, LPARAM event);
    LRESULT OnGlobalEventWithValue(WPARAM event, LPARAM value);
    LRESULT OnNotifyApp(WPARAM wParam, LPARAM lParam);
    void OnHelpCommand();
    void OnVisibilityChanged();
    void OnCaptionChanged() { SetWindowCaption(caption.GetValue()); }

    MixinList mixins;
    WFrameIcons icons;
    std::set<IFrameMessageFilter*> filters;
    int captionHolds = 0;      // number of windows that want the caption to look active
    HWND lastFocus = nullptr;  // the last control outside of bars that had the focus
    ITamsoBinding<int> visibility;
    ITamsoBinding<Str> caption;
};
