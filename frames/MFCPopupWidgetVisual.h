#pragma once

#include "frames/MFCDialogVisual.h"

// A small window near a rectangle of its host window, or in the top left corner of the host. It opens without
// being activated.
class WMFCPopupWidgetVisual : public WMFCDialogVisual {
public:
    WMFCPopupWidgetVisual(WDialog* dialog, CWnd* owner, const CRect& anchor, bool cursorFade, bool dropShadow,
                          bool clipToHost, bool hoverWatch, const Str& mode);
    ~WMFCPopupWidgetVisual() override;

    using WMFCDialogVisual::Create;
    bool Create() override;
    void Destroy() override;
    const Glazier::IMetrics& GetFrameMetrics() override { return Glazier::Metrics(host); }
    Framework::UI::IFrameChromeMixin* AsFrameChromeMixin() override { return nullptr; }
    void AdjustWindowRectUp(CRect& rect) override;
    const AFX_MSGMAP* GetMessageMap() const override;

    void Reposition();
    void MoveTo(CWnd* owner, const CRect& rect);  // rectangle in the owner's coordinates
    static int GetAlphaAt(double distance);       // opacity at this distance from the pointer

private:
    static LRESULT MouseHook(int code, WPARAM message, LPARAM record);
    static bool CloseOnPress(CPoint point);  // true: the click must not reach any window
    void SetHost(CWnd* owner, const CRect& rect);
    CWnd* GetHost() const;  // null: there is no host, or it was destroyed
    CRect GetHostRect() const;
    CRect GetWidgetRect();
    CRect GetRectBesideAnchor(const CRect& hostRect, CSize size) const;
    void FadeFor(CPoint cursor);
    void ClipToVisibleHost(const CRect& widget);
    void StartHoverTimer();
    void OnHoverTimer();
    BOOL OnNcActivate(BOOL active);
    LRESULT OnFloatStatus(WPARAM status, LPARAM);

    static inline std::vector<WMFCPopupWidgetVisual*> watching;  // widgets that react to the pointer
    static inline HHOOK hook = nullptr;

    HWND host = nullptr;  // may be destroyed before the widget
    // The rectangle near which the widget opens. In screen coordinates, or if the widget is a child window,
    // in those of the host.
    CRect anchor;
    bool cursorFade;
    bool syncActive = true;
    bool dropShadow;
    bool closeOnOutsideClick;
    bool isTopLevel;
    bool clipToHost;
    bool hoverWatch;
    Glazier::WTimer hoverTimer;
    std::optional<CPoint> lastCursor;  // the pointer's position; nullopt: it has not moved yet
    CPoint center;
    bool isPositioned = true;
};
