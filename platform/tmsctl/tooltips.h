#pragma once
// Tooltips: who shows them, when, and what they ask the window under the pointer.

#include "platform/mfc/window.h"
#include "platform/utils/string.h"

#include <functional>

// Asked of the window under the resting pointer and then of its parents, while the answer is 0.
inline constexpr UINT WM_TAMSOTOOLTIP = 0xB409;  // wParam: one of the requests, lParam: the query
enum class ToolTipRequest : WPARAM {
    MayShow = 1,    // bit 0 of the flags
    FindTool = 2,   // the id, -1 for none
    Texts = 3,      // text, header, GUID, rectangle
    CustomTip = 4,  // answers an ITamsoTip* with a reference for the controller; 0: the plain texts show
};

struct ToolTipQuery {
    int flags = 0;  // 1 tips may show, 8 from a container, 4 from a pop-up menu
    int id = -1;
    TmsStringT<wchar_t> text, header, guid;
    CPoint point;  // screen
    CRect rect;    // of the tool, screen
    int itemPosition = 0;
    CWnd* window = nullptr;  // that answered
};

// A tip that makes its own window.
class ITamsoTip {
public:
    virtual int AddRef() = 0;
    virtual int Release() = 0;
    virtual HWND Show(HWND window) = 0;
    virtual HWND GetWindow() = 0;
    virtual ~ITamsoTip() = default;
};

class WToolTipController {
public:
    static WToolTipController& Instance();
    WToolTipController() = default;
    ~WToolTipController() { CancelToolTips(); }
    WToolTipController(const WToolTipController&) = delete;
    WToolTipController& operator=(const WToolTipController&) = delete;

    // Hides the shown tip at once and forgets a waiting one.
    void CancelToolTips();
    // Asked before each tip for the tool under the pointer; an empty function allows all.
    void SetAllowShowingFunc(std::function<bool()> function) { allowShowing = std::move(function); }

    // A balloon at a screen rectangle. Icon: 1 information, 2 warning, 3 error, else none. A click on it runs
    // the callback with `number`. It goes after a while unless it `stays`.
    using NotifyCallback = void (*)(unsigned number);
    bool Notify(const CRect& rect, const TmsStringT<wchar_t>& header, const TmsStringT<wchar_t>& body,
                int icon, NotifyCallback callback, unsigned number, bool stays);

    // A tip that an element has asked for. It goes when the pointer leaves the rectangle, which lies on the
    // screen.
    void ShowElementTip(const TmsStringT<wchar_t>& header, const TmsStringT<wchar_t>& text, CPoint point,
                        const CRect& rect);
    void ShowElementTip(ITamsoTip* tip, CPoint point, const CRect& rect);  // takes the caller's reference
    bool ShowsElementTip() const { return tipWindow && isElementTip; }

    HWND GetTipWindow() const { return tipWindow; }  // the one that shows now, or null

    void OnMessage(const MSG& message);  // every message of the pump
    void OnFrameLeft();  // another one, or another program, is in front and may cover the tool

private:
    void OnPointer(CPoint point);
    void ShowTipUnderPointer();
    void ShowPlainTip(const ToolTipQuery& query);
    void ShowCustomTip(ITamsoTip* tip, const ToolTipQuery& query);
    static void OnTimer(HWND, UINT, UINT_PTR timer, DWORD);
    void StartTimer(UINT milliseconds);
    void StopTimer();

    std::function<bool()> allowShowing;
    HWND tipWindow = nullptr;
    ITamsoTip* customTip = nullptr;  // with a reference of ours
    CRect toolRect;                  // the tip goes when the pointer leaves it
    bool isBalloon = false, isElementTip = false;
    CPoint lastPoint{-1, -1};
    UINT_PTR timer = 0;
};
