#pragma once

#include "frames/DialogVisual.h"
#include "frames/SizingMixin.h"
#include "frames/Visitor.h"

class ICmnUI_FrameWrkMgr;
class WDialog;
struct FrameEvent;
class _ICmnUI_UIItemContainer;

inline constexpr UINT WM_KICKDIALOGIDLE = 0x8100;  // updates a dialog that has "@progressModal"

// The window of a dialog element, modal or modeless.
class WMFCDialogVisual : public CDialog,
                         public IDialogVisual,
                         public WFrameChromeMixin,
                         public WSizingMixin,
                         public TmsUtils::LifetimeTracked {
public:
    using Str = TmsStringT<wchar_t>;

    explicit WMFCDialogVisual(WDialog* dialog);
    ~WMFCDialogVisual() override;

    // IVisual
    using CDialog::Create;
    bool Create() override;
    void Destroy() override { delete this; }
    void Update() override { SizeToContent(); }
    void Focus() override;
    Str GetFocusId() override { return {}; }
    void SetWindowCaption(const Str&) override {}
    Framework::ILayoutItem* GetLayoutItem() override;
    bool AreMnemonicsShown() override { return mnemonicsShown; }
    void FocusItem(IElement*) override {}
    void OnElementFocused(IElement* element) override;
    bool ReturnKeyThrowsFocus() override;
    bool FireDefaultButton() override { return false; }
    IElement* GetElement() override;
    Framework::PEHandle GetNativeHandle() override { return Framework::PEHandle(m_hWnd); }
    using CWnd::GetWindow;
    CWnd* GetWindow() override { return this; }

    // ITopLevelVisual, IDialogVisual
    const Glazier::IMetrics& GetFrameMetrics() override { return WFrameChromeMixin::GetFrameMetrics(); }
    void OK() override { PostMessage(WM_COMMAND, IDOK, 0); }
    void Cancel() override { PostMessage(WM_COMMAND, IDCANCEL, 0); }
    void Help() override { PostMessage(WM_COMMAND, IDHELP, 0); }

    // Called when the focus would move past the last or first item. False: the focus continues at the other
    // end.
    virtual bool OnNavigateLoop(bool) { return false; }

    virtual bool HasShortcuts(const MSG& message);  // false: the key in `message` is not used as a shortcut

    _ICmnUI_UIItemContainer* HasRootItem();  // the outermost container; null: there is none
    Str GetRootItemId();                     // for programs; the library itself never calls it

    BOOL PreTranslateMessage(MSG* message) override;
    const AFX_MSGMAP* GetMessageMap() const override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;
    void OnDestroy();

    // WFrameChromeMixin
    void InitializeFrameSize(Glazier::IFrameData& data) override { ComputeFrameSize(data); }
    void SetInitialGeometry(const Glazier::IFrameData& source) override { SetInitialRect(source); }
    void OnScaleChanged(double scale) override;
    void AddHostMixin(IMixin* mixin) override { mixins.Add(mixin); }

    virtual void OnReturnUnused() {}  // the user has pressed Return, and there is no default button
    // Discards what the user has typed or chosen in the focused control, if it is not written yet. Does
    // nothing if `isInputHandled` is set.
    void DiscardInput();
    void CloseWith(FrameEvent event);  // closes, then fires `event`

    ICmnUI_FrameWrkMgr* GetManager() const;
    IElement* FindDefaultButton() const;
    void SetGripperBand();  // reserves the strip with the size grip

    WDialog* const dialog;
    bool isClosing = false;       // true: OnDestroy does not fire "onClose"
    bool isInputHandled = false;  // unwritten input was discarded, or will be written
    DefaultButtonTracker buttons;

private:
    bool RouteWheel(MSG* message, bool& isUnhandled);
    bool HandleKey(MSG* message);
    bool ScrollByKey(WPARAM key);
    bool HandleReturn();
    void OnHelp();
    BOOL OnHelpInfo(HELPINFO*);
    void OnCopy();
    void OnSetFocus(CWnd* former);
    void OnKillFocus(CWnd* next);
    LRESULT OnFocusLeft(WPARAM control, LPARAM);
    LRESULT OnKickIdle();
    LRESULT OnProgressIdle();
    LRESULT OnRadialFocus();

    MixinList mixins;
    bool mnemonicsShown = false;
    bool isRadialFocusPending = false;
    bool sendWheelUnderCursor;
};
