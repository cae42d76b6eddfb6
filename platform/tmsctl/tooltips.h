#pragma once
// Tooltips: the controller that shows them, and the requests that it sends to the window under the pointer.

#include "platform/mfc/window.h"
#include "platform/utils/string.h"

#include <functional>

// MayShow and FindTool are sent to the window under the resting pointer, then to its parents, until a window
// returns a result other than 0. The other requests go to the window that has found the tool.
inline constexpr UINT WM_TAMSOTOOLTIP = 0xB409;  // wParam: a ToolTipRequest, lParam: a ToolTipQuery*
enum class ToolTipRequest : WPARAM {
    MayShow = 1,    // the window sets bit 0 of ToolTipQuery::flags if a tip may be shown
    FindTool = 2,   // sets `id`; -1: there is no tool
    Texts = 3,      // sets `text`, `header`, `guid` and `rect`
    CustomTip = 4,  // returns an ITamsoTip*, which the caller must release; 0: the tool has no custom tip
};

struct ToolTipQuery {
    int flags = 0;  // bits: 1 a tip may be shown, 4 the tool is in a menu, 8 in any other item container
    int id = -1;
    TmsStringT<wchar_t> text, header, guid;
    CPoint point;  // the pointer's position on the screen
    CRect rect;    // of the tool, in screen coordinates
    int itemPosition = 0;
    // The window with the button or other tool under the pointer. The requests Texts and CustomTip are sent
    // to this window.
    CWnd* window = nullptr;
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

    // Hides the tooltip or balloon at once. Also cancels a tooltip that is waiting for the pointer to rest.
    void CancelToolTips();
    // `function` is called before a tooltip is shown for the tool under the pointer. If it returns false,
    // there is no tooltip. An empty function allows all tooltips.
    void SetAllowShowingFunc(std::function<bool()> function) { allowShowing = std::move(function); }

    using NotifyCallback = void (*)(unsigned number);
    // Shows a balloon beside a rectangle on the screen. `icon`: 1 information, 2 warning, 3 error, else none.
    // A click on the balloon closes it and calls `callback` with `number`. A click elsewhere or a key closes
    // it without that call. Unless it `stays`, it also closes after a while.
    bool Notify(const CRect& rect, const TmsStringT<wchar_t>& header, const TmsStringT<wchar_t>& body,
                int icon, NotifyCallback callback, unsigned number, bool stays);

    // Shows the tip of an element. It closes when the pointer leaves the rectangle, which is in screen
    // coordinates.
    void ShowElementTip(const TmsStringT<wchar_t>& header, const TmsStringT<wchar_t>& text, CPoint point,
                        const CRect& rect);
    void ShowElementTip(ITamsoTip* tip, CPoint point, const CRect& rect);  // takes the caller's reference
    bool ShowsElementTip() const { return tipWindow && isElementTip; }

    HWND GetTipWindow() const { return tipWindow; }  // of a tooltip or balloon; null: none is shown

    void OnMessage(const MSG& message);  // called with every message of the message loop
    void OnFrameDeactivated();           // another frame or program has become active and may cover the tool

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
    ITamsoTip* customTip = nullptr;  // holds a reference
    CRect toolRect;                  // the tip closes when the pointer leaves it
    bool isBalloon = false, isElementTip = false;
    CPoint lastPoint{-1, -1};
    UINT_PTR timer = 0;
};
