#pragma once
// Frame windows for programs, which create them through `PlatformElementCreators`. The library's own frames
// are in frames/, their windows in frames/MFCFrameVisual.h.

#include "frames/FrameVisual.h"
#include "frames/SizingMixin.h"
#include "platform/elements.h"

namespace Framework::UI {

// The window of a frame for the cross-platform layer. Passes requests and events to the handlers of its
// creator.
class WinFrameWindow : public CWnd,
                       public WFrameChromeMixin,
                       public WSizingMixin,
                       public IPlatformFrameWindow {
public:
    WinFrameWindow(IVisual& visual, WFrameWindow& frame, const RequestHandlers& requests,
                   const EventHandlers& events);
    ~WinFrameWindow() override;

    // IPlatformFrameWindow
    bool CreateFrame(const TmsStringT<wchar_t>& className, const TmsStringT<wchar_t>& icon,
                     const TmsStringT<wchar_t>& title, int showState) override;
    PEHandle GetFrameHandle() const override { return PEHandle(m_hWnd); }
    using CWnd::GetWindow;
    CWnd* GetWindow() override { return this; }
    void ShowFrame(bool show) override;
    void SetTitle(const TmsStringT<wchar_t>& title) override;
    CRect GetFrameRect() const override;
    CRect GetInnerRect() const override;
    CRect GetFrameClientRect() const override;
    bool IsInSizeMove() const override { return WSizingMixin::IsInSizeMove(); }
    IFrameChromeMixin* GetFrameChromeMixin() override { return this; }
    ISizingMixin* GetSizingMixin() override { return this; }

    void AdjustWindowRectUp(CRect& rect) override { WSizingMixin::AdjustWindowRectUp(rect); }
    BOOL PreTranslateMessage(MSG* message) override;
    const AFX_MSGMAP* GetMessageMap() const override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void InitializeFrameSize(Glazier::IFrameData& data) override { ComputeFrameSize(data); }
    void SetInitialGeometry(const Glazier::IFrameData& source) override { SetInitialRect(source); }
    void OnScaleChanged(double scale) override;
    void AddHostMixin(IMixin* mixin) override { mixins.Add(mixin); }

    RequestHandlers requests;
    EventHandlers events;

private:
    bool RelayMessage(UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result);
    int OnCreate(CREATESTRUCTW* create);
    BOOL OnNcActivate(BOOL active);
    void OnActivate(UINT state, CWnd* other, BOOL minimized);
    void OnActivateApp(BOOL active, DWORD thread);
    void OnSetFocus(CWnd* former);
    void OnKillFocus(CWnd* next);
    void OnEnable(BOOL enabled);
    void OnClose();
    LRESULT OnHoldCaption(WPARAM release, LPARAM) { return captionHolds += release ? -1 : 1; }
    LRESULT OnQueryEndSession(WPARAM, LPARAM reason);

    MixinList mixins;
    TmsStringT<wchar_t> iconName;
    WFrameIcons icons;
    int captionHolds = 0;
};

}  // namespace Framework::UI
