#pragma once
// Tooltips: who shows them, when, and what they ask the window under the pointer.

#include "platform/glazier.h"
#include "platform/mfc.h"
#include "platform/utils.h"

#include <functional>
#include <memory>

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

// A tip that shows itself.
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
    WToolTipController();
    ~WToolTipController();
    WToolTipController(const WToolTipController&) = delete;
    WToolTipController& operator=(const WToolTipController&) = delete;

    // Hides the shown tip at once and forgets a waiting one.
    void CancelToolTips();
    // Asked before each tip found under the pointer; an empty function allows all.
    void SetAllowShowingFunc(std::function<bool()> function);

    // A balloon at a screen rectangle. Icon: 1 information, 2 warning, 3 error, else none. A click on it runs the callback
    // with `number`. `stays`: until it is clicked or cancelled, else it goes after a while.
    using NotifyCallback = void (*)(unsigned number);
    bool Notify(const CRect& rect, const TmsStringT<wchar_t>& header, const TmsStringT<wchar_t>& body, int icon,
                NotifyCallback callback, unsigned number, bool stays);

    HWND GetTipWindow() const;  // the one that shows now, or null

private:
    class TipWindow;
    class Watch;
    std::unique_ptr<Watch> watch;
};
