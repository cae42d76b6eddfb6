/*
 * Wraps the system's static, button, scroll bar and progress bar windows as CWnd classes. The
 * classes add no data of their own: getters ask the window and setters tell it, by a message or a
 * system call on m_hWnd, so the window must exist first. Each class declares a Create with its own
 * parameters, which would hide the overloads of CWnd without the using declaration.
 */
#pragma once
// Buttons, static texts, scroll bars and progress bars.

#include "platform/comctl/basic.h"
#include "platform/mfc/window.h"

class CStatic : public CWnd {
public:
    using CWnd::Create;
    // The default id is -1 in 16 bits, customary for texts that are not looked up by id. A text
    // that must be found this way needs its own.
    virtual BOOL Create(const wchar_t* text, DWORD style, const RECT& rect, CWnd* parent, UINT id = 0xFFFF);
};

class CButton : public CWnd {
public:
    using CWnd::Create;
    virtual BOOL Create(const wchar_t* caption, DWORD style, const RECT& rect, CWnd* parent, UINT id);

    int GetCheck() const { return static_cast<int>(SendMessage(BM_GETCHECK)); }
    void SetCheck(int check) { SendMessage(BM_SETCHECK, static_cast<WPARAM>(check)); }  // 2 is indeterminate
    UINT GetState() const { return static_cast<UINT>(SendMessage(BM_GETSTATE)); }
    // Changes only the pressed look; the check mark is set by SetCheck.
    void SetState(BOOL pushed) { SendMessage(BM_SETSTATE, static_cast<WPARAM>(pushed)); }
};

class CScrollBar : public CWnd {
public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    // SB_CTL says that m_hWnd is itself the scroll bar, not a window with bars along its edges.
    int GetScrollPos() const { return ::GetScrollPos(m_hWnd, SB_CTL); }
    int SetScrollPos(int position, BOOL redraw = TRUE) {
        return ::SetScrollPos(m_hWnd, SB_CTL, position, redraw);
    }
    void GetScrollRange(int* min, int* max) const { ::GetScrollRange(m_hWnd, SB_CTL, min, max); }
    void SetScrollRange(int min, int max, BOOL redraw = TRUE) {
        ::SetScrollRange(m_hWnd, SB_CTL, min, max, redraw);
    }
    BOOL GetScrollInfo(SCROLLINFO* info, UINT mask = SIF_ALL) const;
    BOOL SetScrollInfo(SCROLLINFO* info, BOOL redraw = TRUE);
    BOOL EnableScrollBar(UINT arrows = ESB_ENABLE_BOTH) { return ::EnableScrollBar(m_hWnd, SB_CTL, arrows); }
};

class CProgressCtrl : public CWnd {
public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    // Both limits share one message parameter, 16 bits each, hence the short type: 0 and 100 are
    // sent as 0x00640000. An upper limit of 40000 would arrive here as -25536.
    void SetRange(short lower, short upper) {
        SendMessage(PBM_SETRANGE, 0, MAKELPARAM(static_cast<WORD>(lower), static_cast<WORD>(upper)));
    }
    int SetPos(int position) {
        return static_cast<int>(SendMessage(PBM_SETPOS, static_cast<WPARAM>(position)));
    }
    int GetPos() const { return static_cast<int>(SendMessage(PBM_GETPOS)); }
    // Takes effect only on a bar that has the PBS_MARQUEE style. `interval` is the time between
    // animation steps in milliseconds.
    BOOL SetMarquee(BOOL on, int interval) {
        return static_cast<BOOL>(SendMessage(PBM_SETMARQUEE, static_cast<WPARAM>(on), interval));
    }
    int SetState(int state) {
        return static_cast<int>(SendMessage(PBM_SETSTATE, static_cast<WPARAM>(state)));
    }
};
