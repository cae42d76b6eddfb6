#pragma once

#include <vector>

#include "core/AppEventListener.h"
#include "frames/TabBehavior.h"
#include "platform/clipboard.h"
#include "platform/glazier/things.h"

class WSheetTabWnd;

class WItemInfo : public CObject {
public:
    TmsStringT<wchar_t> text;
    DWORD data = 0;
    int left = 0, right = 0;  // relative to the left edge of the first tab
};
class WSheetTabInfoArray : public CTypedPtrArray<CObArray, WItemInfo*> {};

struct TABCLICKINFO {
    UINT flags = 0;
    CPoint point;
    BOOL doubleClick = FALSE;
    int tab = -1;
    DWORD data = 0;
};

// The button between the arrows that turn the pages. It shows the number of the current page and how many
// there are.
class WSheetTabStatButton {
public:
    using Button = Glazier::Button<Glazier::WHotTrackedLikeThing>;

    explicit WSheetTabStatButton(Button& button) : button(&button) {}
    int SetBehavior(std::shared_ptr<WBehavior> newBehavior) {
        behavior = std::move(newBehavior);
        return 1;
    }
    const std::shared_ptr<WBehavior>& GetBehavior() const { return behavior; }
    void SetCaption(const TmsStringT<wchar_t>& text) { button->SetCaption(text); }
    void SetDisabled(bool disable) { button->ThingEnable(!disable); }

private:
    Button* button;
    std::shared_ptr<WBehavior> behavior;
};

// Accepts pages that are dragged along the strip. Other data that is held over a tab for a while brings the
// tab's page to the front.
class CTabOleDropTarget : public TmsClip::DropTarget {
public:
    DWORD OnDataEnter(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point) override;
    DWORD OnDataOver(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point) override;
    bool OnDataDrop(CWnd* window, TmsClip::DataPtr data, DWORD effect, CPoint point) override;
    void OnDragLeave(CWnd* window) override;

    void StopHoverTimer();
    WSheetTabWnd* GetTabWnd() const { return tabWnd; }
    int GetHoverTab() const { return hoverTab; }
    CPoint GetHoverPoint() const { return hoverPoint; }

private:
    void Reset();

    int hoverTab = -1;
    CPoint enterPoint, hoverPoint;
    WSheetTabWnd* tabWnd = nullptr;  // the strip under the pointer during a drag, else null
    UINT_PTR hoverTimer = 0;
};

// Shows a row of buttons and, to the right of them, a tab for each page of a document. The strip does not
// know documents: its host provides behaviors that read the pages and handle clicks.
class WSheetTabWnd : public CWnd, public AppEventListener {
public:
    using Str = TmsStringT<wchar_t>;

    static constexpr int HitTabNone = -1;
    static constexpr UINT_PTR HoverTimer = 12;

    static const CRuntimeClass classWSheetTabWnd;
    static const CRuntimeClass* GetThisClass() { return &classWSheetTabWnd; }
    const CRuntimeClass* GetRuntimeClass() const override { return GetThisClass(); }

    WSheetTabWnd();
    ~WSheetTabWnd() override;
    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    // Tabs. For an invalid index, InsertItem adds the tab at the end, and the other functions return 0 or -1.
    int InsertItem(int index, const Str& text);
    BOOL DeleteItem(int index);
    int DeleteAllItems();
    BOOL GetItemText(int index, Str* text) const;
    BOOL SetItemText(int index, const Str& text);
    DWORD GetItemData(int index) const;
    DWORD SetItemData(int index, DWORD data);
    BOOL GetItemRect(int index, RECT* rect) const;
    int GetItemCount() const { return tabCount; }
    int GetCurSel() const { return selection; }
    int SetCurSel(int index);
    int HitTest(const CPoint& point) const;
    BOOL bSetTabIntoView(int index);
    void SetShowFrameName(int show) { showTabNames = show; }
    void ShowTabs() { ShowWindow(SW_SHOWNORMAL); }
    void HideTabs() { ShowWindow(SW_HIDE); }

    // Clicks
    void GetMouseClickInfo(TABCLICKINFO* info) const { *info = clickInfo; }  // valid while a click is handled

    void SetUpdateBehavior(const std::shared_ptr<WUpdateTabBehavior>& behavior);
    const std::shared_ptr<WUpdateTabBehavior>& GetUpdateTabBeh() const { return updateBehavior; }
    void SetInsertThingBehavior(const std::shared_ptr<WInsertBeforeBehavior>& before,
                                const std::shared_ptr<WInsertAfterBehavior>& after);
    void SetStatusButtonBehavior(const std::shared_ptr<WBehavior>& behavior) {
        statusWrapper.SetBehavior(behavior);
    }

    // Layout
    int GetTabControlHeight() const { return geometry.height; }
    int GetScrollButWidth() const { return geometry.origin; }  // width of everything to the left of the tabs
    void CreateStatButton();
    virtual int RecalcLayout();
    virtual void UpdateUI();

    void InitEventMap() override;
    const AFX_MSGMAP* GetMessageMap() const override;
    BOOL PreTranslateMessage(MSG* message) override;

    // Called by programs that use this library, never by the library itself.
    void TabLButtonDown(UINT flags, const CPoint& point) { CWnd::OnLButtonDown(flags, point); }
    void DoTabMouseClick(int tab, UINT flags, int doubleClick, const CPoint& point,
                         const std::shared_ptr<WClickTabBehavior>& behavior) {
        DoMouseClick(tab, flags, doubleClick, point, behavior);
    }
    void InvalidateScaling() { RecalcLayout(); }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    // False: the click has destroyed the strip.
    bool DoMouseClick(int tab, UINT flags, int doubleClick, const CPoint& point,
                      std::shared_ptr<WClickTabBehavior> behavior);
    void AttachBehavior(const std::shared_ptr<WTabBehavior>& behavior);
    void ResetTabCtrl(int from);
    bool bGetTabRegion(int index, Tms2D::Region* region) const;
    void GetTabPolygonPoints(int index, POINT* points, int count) const;
    void DrawTab(CDC* dc, int index, COLORREF face);
    void DrawTabText(CDC* dc, int index);
    void DrawTabOutline(CDC* dc, int index);
    void ScrollTab(int delta);
    int SetTabScrollValues(int delta);
    bool bIsValidTabIndex(int index) const { return index >= 0 && index < tabCount; }
    static void ResetClickInfo(TABCLICKINFO* info) { *info = TABCLICKINFO(); }
    void OffsetRgnToView(Tms2D::Region* region) const { region->Offset(geometry.origin - scrollOffset, 0); }
    int nSetTabView(CDC* dc, int x) const;

    // Called by programs that use this library, never by the library itself.
    bool ShouldAddAtBeginning() const { return selection <= 0; }
    bool ShouldAddAtEnd() const { return tabCount == 0 || selection == tabCount - 1; }
    void LogicalToDevice(POINT* points, int count) const;
    void DeviceToLogicalRect(RECT* rect) const;

private:
    using Button = WSheetTabStatButton::Button;
    friend class CTabOleDropTarget;

    int OnCreate(CREATESTRUCT* create);
    void OnPaint();
    void OnLButtonDown(UINT flags, CPoint point);
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnRButtonUp(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnTimer(UINT_PTR id);
    void OnSize(UINT type, int width, int height);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    LRESULT OnThemeChanged(WPARAM, LPARAM);

    void OnAddBefore();
    void OnAddAfter();
    void OnRewindTabScroll() { ShowPage(0); }
    void OnPreviousTabScroll() { ShowPage(selection - 1); }
    void OnNextTabScroll() { ShowPage(selection + 1); }
    void OnFastForwardTabScroll() { ShowPage(std::max(tabCount - 1, 0)); }
    void OnXOfNTabScrollAsync();
    void OnXOfNTabScroll();

    void ShowPage(int tab);
    void PaintContent(CDC& dc);
    void SetHotTab(int tab);
    void InvalidateTab(int index);

    struct Geometry {
        int height = 0, tabHeight = 0, slant = 0, buttonSize = 0, statusWidth = 0, origin = 0;
    };

    CTabOleDropTarget dropTarget;
    int showTabNames = 1;
    int selection = -1;
    int tabCount = 0;
    int hotTab = -1;
    bool isTrackingLeave = false;
    bool dragsPage = false;  // a page of this strip is being dragged
    int firstVisible = 0;
    int scrollOffset = 0;  // left edge of the first visible tab
    int textMargin = 8;    // on each side of a text
    TABCLICKINFO clickInfo;
    WSheetTabInfoArray tabs;                             // this window deletes the tabs
    std::vector<std::weak_ptr<WTabBehavior>> behaviors;  // the destructor clears their `tabWnd`
    std::shared_ptr<WUpdateTabBehavior> updateBehavior;
    std::shared_ptr<WInsertBeforeBehavior> insertBefore;
    std::shared_ptr<WInsertAfterBehavior> insertAfter;
    MixinList mixins;
    Glazier::CWndMixinHost mixinHost{this};
    Button addBefore, rewind, previous, status, next, fastForward, addAfter;
    std::vector<Button*> layout;  // the buttons from left to right
    Geometry geometry;
    WSheetTabStatButton statusWrapper{status};
    Str statusCaption;
};
