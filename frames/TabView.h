#pragma once

#include "frames/SheetTabWnd.h"
#include "platform/mfc/buttons.h"

namespace Framework {

class IAppTabView {
public:
    virtual ~IAppTabView() = default;

    // Called by programs that use this library, never by the library itself.
    virtual void DoChangeState() = 0;
    virtual void DoStartEditContentsMode(bool) = 0;
    virtual void DoFinishEditContentsMode(bool) = 0;
};

}  // namespace Framework

class WTabView;

// The handle between the tabs and the scroll bar, which resizes both.
class WDragWnd : public CWnd {
public:
    explicit WDragWnd(WTabView& owner);
    ~WDragWnd() override;
    const AFX_MSGMAP* GetMessageMap() const override;
    CPoint GetPosition() const { return position; }

private:
    int OnCreate(CREATESTRUCT* create);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    BOOL OnSetCursor(CWnd*, UINT, UINT);
    void OnPaint();
    void FollowPointer(CPoint point);

    WTabView& owner;
    CPoint position;   // where the handle was last dragged to, relative to `owner`
    CPoint lastPoint;  // the last position of the pointer during a drag
};

// The strip below a document: its page tabs, and a scroll bar whose messages go to the parent.
class WTabView : public CWnd, public AppEventListener, public Framework::IAppTabView {
public:
    static const CRuntimeClass classWTabView;
    static const CRuntimeClass* GetThisClass() { return &classWTabView; }
    const CRuntimeClass* GetRuntimeClass() const override { return GetThisClass(); }

    WTabView() = default;
    ~WTabView() override;
    BOOL Create(const wchar_t* className, const wchar_t* title, DWORD style, const RECT& rect, CWnd* parent,
                UINT id, void* context = nullptr) override;

    // These functions do nothing before Create.
    void SetUpdateTabBehavior(const std::shared_ptr<WUpdateTabBehavior>& behavior);
    void SetStatusButtonBehavior(const std::shared_ptr<WBehavior>& behavior);
    void SetInsertThingBehavior(const std::shared_ptr<WInsertBeforeBehavior>& before,
                                const std::shared_ptr<WInsertAfterBehavior>& after);

    void InvalidateScaling();
    int GetTabControlHeight() const;
    BOOL SetOccupencyRatio(double ratio);  // sets the tabs' share of the width
    int SetFlipperShowingThreshold(int count);
    void UpdateTabs();

    void ShowTabs();
    void HideTabs();
    void ShowScrollBar();
    void HideScrollBar();
    bool TabsShown() const { return tabWnd && tabsShown; }
    bool DragShown() const { return dragWnd && dragShown; }
    bool ScrollBarShown() const { return scrollBar && (scrollBar->GetStyle() & WS_VISIBLE); }

    CScrollBar* GetScrollBarCtrl(int bar) const override {
        return bar == SB_HORZ ? scrollBar.get() : nullptr;
    }
    virtual int GetMinMaxDragWndSpace(int& min, int& max);
    virtual void RecalcLayout();

    void DoChangeState() override {}
    void DoStartEditContentsMode(bool) override {}
    void DoFinishEditContentsMode(bool) override {}

    void InitEventMap() override;
    const AFX_MSGMAP* GetMessageMap() const override;
    BOOL PreTranslateMessage(MSG* message) override;

    // Called by programs that use this library, never by the library itself.
    void SetTabWndShowFrameName(int show) { showTabNames = show; }  // works only before Create
    void ShowDrag();
    void HideDrag();

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void OnPaint();
    void OnSize(UINT type, int width, int height);
    void OnHScroll(UINT code, UINT position, CScrollBar* bar) {
        ForwardScroll(WM_HSCROLL, code, position, bar);
    }
    void OnVScroll(UINT code, UINT position, CScrollBar* bar) {
        ForwardScroll(WM_VSCROLL, code, position, bar);
    }
    void ForwardScroll(UINT message, UINT code, UINT position, CScrollBar* bar);
    double ClampRatio(double ratio, int width);

    Glazier::WControlColorsMixin colors;
    MixinList mixins;
    std::unique_ptr<WSheetTabWnd> tabWnd;
    std::unique_ptr<CScrollBar> scrollBar;
    std::unique_ptr<WDragWnd> dragWnd;
    double occupancyRatio = 0.5;
    // The layout is renewed when the number of tabs crosses this threshold. -1: never.
    int flipperThreshold = -1;
    int lastTabCount = 0;
    bool tabsShown = true;
    bool dragShown = true;
    int showTabNames = 1;
};
