#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "items/LayoutItem.h"
#include "items/UIItemContainer.h"
#include "items/WndBase.h"
#include "platform/clipboard.h"
#include "platform/drawing/tms2d.h"
#include "platform/glazier/mixins.h"
#include "platform/mfc/buttons.h"

class WCmnUIDropTarget;
class WUserInterfaceMgr;
struct ToolTipQuery;
namespace Framework::Internal {
class IFlyoutConductor;
}

// One window for many items. It lays them out, paints those without a window of their own, and passes mouse
// and key events on to them.
class WCmnUI_UIItemContainerWnd : public CWndBase, public _ICmnUI_UIItemContainer {
public:
    WCmnUI_UIItemContainerWnd(ICmnUI_FrameWrkMgr* frameworkManager, _ICmnUI_UIItemContainerData* data);
    ~WCmnUI_UIItemContainerWnd() override;

    // _ICmnUI_UIItemContainer
    int InsertItem(const TmsStringT<wchar_t>& mode, const WCmnUI_Guid& item, const WXmlNode& node,
                   int position, int hint, bool byNode) override;
    int InsertGeneratedItem(const TmsStringT<wchar_t>& mode, const WCmnUI_Guid& item, IDataContext* context,
                            int position) override;
    int RemoveItem(const TmsStringT<wchar_t>& mode, int position, int hint) override;
    void OnItemDestroyed(_ICmnUI_UIItem* item) override;
    void DestroyItems() override;
    void NotifyCustomizeChanged() override;
    _ICmnUI_UIItemContainerData* GetContainerData() override { return containerData; }
    _ICmnUI_ItemBundle* FindItem(const WCmnUI_Guid& guid) override;
    _ICmnUI_UIItem* ItemFromPoint(CPoint point, bool anyItem) override;
    CMNUI_SCROLL_RECORD* GetScrollRecord(bool vertical) override {
        return vertical ? &verticalScroll : &horizontalScroll;
    }
    bool ContainerIsHorizontal() const override;
    bool IsHorizontalLayout() const override;
    bool SetOrientationOverride(int value) override;
    int GetOrientationOverride() const override { return orientationOverride; }
    Framework::WLayoutItem* AsLayoutItem() override { return &standaloneLayoutItem; }
    const Glazier::IMetrics& GetMetrics() override;
    unsigned GetValueA() override { return valueA; }
    unsigned GetValueB() override { return valueB; }
    void SetValueA(unsigned value) override { valueA = value; }
    void SetValueB(unsigned value) override { valueB = value; }
    void ClearItemRects() override { itemRects.clear(); }
    bool GetItemRect(unsigned index, CRect& rect) override;
    bool SetItemRect(unsigned index, const CRect& rect) override;
    void ContainerSetDockPosition(DockPosition position) override;
    CMNUI_DOCK_FLAGS GetDockPosition() const override { return dockFlags; }
    void SetDockPositionFlags(const CMNUI_DOCK_FLAGS& flags) override;
    bool UpdateItems() override;
    _ICmnUI_UIItemFactory* GetItemFactory() override { return itemFactory; }
    int GetContainerKind() override { return Docker; }
    bool GetItemDrawInfo(int kind, CMNUI_ITEM_APPEARANCE& info) override;
    unsigned long ContainerGetItemTextColor() override;
    CWnd* SetItemCapture(_ICmnUI_UIItem* item) override;
    bool ReleaseItemCapture() override;
    _ICmnUI_UIItem* GetCapturedItem() override { return capturedItem; }
    bool PostCommand(unsigned short id, unsigned short code, HWND control) override;
    bool IsNavigationKey(unsigned key) override;
    _ICmnUI_UIItem* FocusNextItem(bool& endReached, unsigned key) override;
    _ICmnUI_UIItem* FocusPreviousItem(bool& endReached, unsigned key) override;
    _ICmnUI_UIItem* SetFocusItem(_ICmnUI_UIItem* item, NavigateBy how) override;
    _ICmnUI_UIItem* GetFocusItem() override { return focusItem; }
    void GetFocusItemGuid(WCmnUI_Guid& guid) override;
    void KillItemFocus() override;
    TmsStringT<wchar_t> ShowItemDialog(const WCmnUI_Guid& bar, IDataContext* context,
                                       IPopupDialogOwner& owner) override;
    bool ContainerDoesKeyShowFlyout(unsigned key) override;
    bool ContainerDoesKeyHideFlyout(unsigned key) override;
    bool StartItemTimer(_ICmnUI_UIItem* item) override;
    void StopItemTimer() override;
    CWnd* GetContainerWnd() override { return this; }
    bool SetCurrentMode(const TmsStringT<wchar_t>& mode) override;
    const TmsStringT<wchar_t>& GetCurrentModeGuid() override;
    void ResetContainerData(_ICmnUI_UIItemContainerData* data) override;
    void RecreateItems() override;
    // To be called before items are destroyed: commits the text that the user is typing in one of them.
    // Returns false if that has destroyed the container.
    bool CommitInput();
    Glazier::Font ContainerGetItemFont() override;
    ICmnUI_FrameWrkMgr* GetFrameWrkMgr() override { return frameworkManager; }
    IDataContext* GetDataContext() const override;
    int GetButtonAppearance() override;
    GroupPosition GetGroupPosition(_ICmnUI_UIItem& item, bool anyKind) override;
    void GetBackgroundColor(COLORREF& color) override;
    int GetBackgroundKind() override;
    void InvalidateRect(const RECT* rect, BOOL erase = TRUE) override;
    void GetClientRect(RECT* rect) const override { CWnd::GetClientRect(rect); }
    void ClientToScreen(RECT* rect) const override { CWnd::ClientToScreen(rect); }
    void Invalidate(BOOL erase = TRUE) override { CWnd::Invalidate(erase); }
    void ScreenToClient(POINT* point) const override { CWnd::ScreenToClient(point); }
    using CWnd::ClientToScreen;
    using CWnd::ScreenToClient;
    void GetPlatformWindow(Framework::PEHandle& window) override;
    void SetContentExtent(int width, int height) override;
    Framework::ILayoutMgr* GetLayoutMgrForDock() override;
    bool CanHostItem(INavigableItem* item) override;

    // CWnd
    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handlerInfo) override;
    const AFX_MSGMAP* GetMessageMap() const override;

    // Customize mode
    virtual bool DoesContainerSupportCustomization() { return true; }
    bool ShowInsertionMarker(CPoint point);
    unsigned long HandleDrop(TmsClip::DataPtr data, unsigned long effect, CPoint point);
    bool SelectCustomizeItem(_ICmnUI_ItemBundle* bundle);
    bool SelectCustomizeItemAtPoint(CPoint point);

    _ICmnUI_UIItem* GetHotItem() { return hotItem; }

    // Clears the selection of customize mode; the program has only one. With `onlyIn`, only if the selected
    // item is in that container.
    static void ClearCustomizeSelection(WCmnUI_UIItemContainerWnd* onlyIn = nullptr);

protected:
    // The layout item of a container that is not part of another layout.
    class StandaloneLayoutItem : public Framework::WLayoutItem {
    public:
        std::vector<ILayoutItem*> GetChildrenLayoutItems() override { return {}; }

    protected:
        Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION) override { return {}; }
        void PerformLayoutInRect(CRect, Framework::IWindowMover&) override {}
        const Glazier::IMetrics& GetLayoutMetrics() const override;
    };

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    // For derived containers.
    virtual void PaintBackground(const Framework::DCXCDC&) {}
    virtual bool AllowWrapAround(bool forward, unsigned key);
    virtual bool IsInForm() { return false; }  // see WMFCFrameVisual::FindForm
    virtual bool HandleKeyMessage(MSG* message);
    virtual bool OnFocusArriving(MSG* message);
    virtual bool OnFocusLeaving(MSG* message);
    virtual bool PreTranslateButtonDown(MSG* message);
    void RedirectWheelToPointer(MSG& message);
    // Whether a press at this point of the screen changes the focus. While the user is typing in the
    // container, only a press on an item that accepts the focus does.
    virtual bool TakesFocusAt(CPoint point, bool isTyping);
    virtual bool FlyoutKeepsItemFocus() { return true; }
    virtual void LeaveMode(const TmsStringT<wchar_t>& oldMode, const TmsStringT<wchar_t>& newMode,
                           Framework::IWindowMover& mover, bool keepItems);
    virtual void EnterMode(const TmsStringT<wchar_t>& mode, Framework::IWindowMover& mover);
    virtual bool ForwardMessageToParent(bool post);
    virtual bool AddToolTipStyle(unsigned& flags);
    virtual bool AdjustToolRecord(_ICmnUI_UIItem*, ToolTipQuery&) { return true; }
    virtual bool CreateContainerWindow(CWnd* parent, const CRect& rect);
    virtual void GetWindowClassName(TmsStringT<wchar_t>& name);
    virtual void GetDefaultItemDrawInfo(CMNUI_ITEM_APPEARANCE& info);
    virtual void ArrangeItems(CRect rect, Framework::IWindowMover& mover);
    virtual void InvalidateContainerLayout();  // of the container and all its parents
    virtual Glazier::IMixinHost* GetContainerMixins() { return nullptr; }
    virtual Framework::UI::IPlatformElement* GetContainerElement() { return nullptr; }
    virtual void UpdateOwnBindings() {}

    // GetContainerDefaults is called by programs that use this library, never by the library itself.
    struct ContainerDefaults {
        bool first = false;
        bool second = true;
        int third = 0;
        int fourth = 2;
        std::optional<int> fifth;
    };
    virtual ContainerDefaults GetContainerDefaults() { return {}; }

    bool HandleMnemonicKey(MSG* message, bool onlyFields = false);
    bool IsUsedByItem(unsigned key);
    // Whether the focused item uses the Return key itself, like a button. Otherwise, the key presses the
    // default button of the dialog or panel.
    bool DoesItemUseReturn();
    bool CanTakeFocus(_ICmnUI_UIItem& item);
    virtual void CreateItems(const TmsStringT<wchar_t>& mode, Framework::IWindowMover& mover);
    void PlaceNewItem(_ICmnUI_ItemBundle& bundle, Framework::IWindowMover& mover);
    void DestroyModeItems(const TmsStringT<wchar_t>& mode);
    void TearDownContainerData();
    // If `bundle` is a placeholder, removes the items that it has generated. Must be called before the
    // placeholder is removed, because it searches for these items behind itself.
    static void RemoveGeneratedItems(_ICmnUI_ItemBundle& bundle);
    void EndHover(_ICmnUI_UIItem* item, unsigned flags);
    void CancelPreview();
    void HandleScroll(CMNUI_SCROLL_RECORD& record, int code, int thumbPosition);
    void RefreshScrollBar(bool vertical);
    void PaintItems(const Framework::DCXCDC& dc, const CRect& clip);
    bool ForEachItem(void (*call)(_ICmnUI_UIItem&));  // false: the container was destroyed
    CWnd* GetCommandTarget();                         // the owner of this window, else its parent

    // Message handlers.
    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    void OnPaint();
    LRESULT OnPrintClient(WPARAM wParam, LPARAM lParam);
    BOOL OnEraseBkgnd(CDC* dc);
    void OnNcPaint();
    LRESULT OnNcHitTest(CPoint point);
    void OnTimer(UINT_PTR id);
    void OnMouseMove(UINT flags, CPoint point);
    LRESULT OnLButtonDown(WPARAM wParam, LPARAM lParam);
    LRESULT OnLButtonUp(WPARAM wParam, LPARAM lParam);
    LRESULT OnLButtonDblClk(WPARAM wParam, LPARAM lParam);
    LRESULT OnRButtonDown(WPARAM wParam, LPARAM lParam);
    LRESULT OnRButtonUp(WPARAM wParam, LPARAM lParam);
    LRESULT OnRButtonDblClk(WPARAM wParam, LPARAM lParam);
    LRESULT OnContextMenu(WPARAM wParam, LPARAM lParam);
    void OnCaptureChanged(CWnd* window);
    LRESULT OnPointerEntered(WPARAM wParam, LPARAM lParam);
    LRESULT OnPointerLeft(WPARAM wParam, LPARAM lParam);
    LRESULT OnTooltipRequest(WPARAM wParam, LPARAM lParam);
    BOOL OnSetCursor(CWnd* window, UINT hit, UINT message);
    LRESULT OnMouseWheel(WPARAM wParam, LPARAM lParam);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    void OnHScroll(UINT code, UINT position, CScrollBar* bar);
    LRESULT OnRefreshScrollBar(WPARAM wParam, LPARAM lParam);
    LRESULT OnFinishInput(WPARAM wParam, LPARAM lParam);
    void OnPreviewTimer();

    ICmnUI_FrameWrkMgr* frameworkManager;
    std::unique_ptr<WCmnUIDropTarget> dropTarget;  // only while the window exists
    bool itemsCreated = false;
    _ICmnUI_UIItem* focusItem = nullptr;
    _ICmnUI_UIItem* lastFocusItem = nullptr;  // navigation keys start there if no item has the focus
    _ICmnUI_UIItemFactory* itemFactory = nullptr;
    _ICmnUI_UIItemContainerData* containerData;  // deleted by this container if it is the owner
    unsigned valueA = 0;
    unsigned valueB = 0;
    _ICmnUI_UIItem* capturedItem = nullptr;
    bool mouseTracked = false;
    CPoint lastMousePoint{-1, -1};
    _ICmnUI_UIItem* hotItem = nullptr;
    _ICmnUI_UIItem* previewItem = nullptr;
    CMNUI_DOCK_FLAGS dockFlags;
    UINT_PTR itemTimerId = 0;
    _ICmnUI_UIItem* timerItem = nullptr;
    std::vector<CRect> itemRects;  // one for each row of items, in client coordinates
    bool resizing = false;
    CRect resizeRect;  // of the item that is being resized, in screen coordinates
    int orientationOverride = 0;
    CMNUI_SCROLL_RECORD verticalScroll;
    CMNUI_SCROLL_RECORD horizontalScroll;
    bool lastInputMouse = false;
    bool inScrollUpdate = false;
    int wheelRemainder = 0;  // wheel movement since the last full step
    bool hitTestTransparent = false;
    bool returnFocusToDocument = true;
    Glazier::WTimer previewTimer;
    StandaloneLayoutItem standaloneLayoutItem;
    Glazier::WControlColorsMixin colors;
    MixinList mixins;  // handle messages before or after the container does; derived classes add more

    // Makes this container the owner of its data, so that it deletes them.
    void OwnContainerData();
    WUserInterfaceMgr* GetUIManager();                            // may be null
    Framework::Internal::IFlyoutConductor* GetFlyoutConductor();  // may be null
    bool IsPianoMode();
    virtual void ActivateDocument();  // returns the focus to the document, except from dialogs and pop-ups
    void ShowFocusRects();
    std::vector<_ICmnUI_UIItem*> GetItems();  // of the current mode, in navigation order; created if needed

private:
    std::optional<std::vector<CRect>> changedRects;  // set while items are updated: areas to repaint later

    LRESULT HandleMessage(UINT message, WPARAM wParam, LPARAM lParam);
    int FinishInsert(const TmsStringT<wchar_t>& mode, const WCmnUI_Guid& item, int index, int hint);
    void UpdateItem(_ICmnUI_UIItem& item, CWnd* target, unsigned index, unsigned count);
    bool JoinsGroup(_ICmnUI_UIItem& first, _ICmnUI_UIItem& second, bool anyKind);
    _ICmnUI_UIItem* FindFocused(const std::vector<_ICmnUI_UIItem*>& items);
    _ICmnUI_UIItem* FindInnermostFocused();
    void FindMnemonics(MSG* message, std::vector<_ICmnUI_UIItem*>& matches);
    bool IsBesideForm(_ICmnUI_UIItem& item);
    _ICmnUI_UIItem* GetMouseItem(CPoint point) {
        return capturedItem ? capturedItem : ItemFromPoint(point, false);
    }
    void LeaveHotItem(unsigned flags);
    bool EndHoverAndPreview();  // false: the container was destroyed
    void AdoptFocusedItem();
    void ResumeInput(_ICmnUI_UIItem& item);
    bool HandleOtherKey(MSG* message, unsigned key);
    bool NavigateWith(unsigned key);
    void CopyGuidIfWanted(_ICmnUI_UIItem& item);
    _ICmnUI_UIItem* GetTooltipItem(int position);

    // Customize mode (UIItemContainerWnd_Customize.cpp). The program has only one selection.
    static void DeselectItem(_ICmnUI_UIItem* item);
    void DrawSelection(const Framework::DCXCDC& dc);
    bool HandleCustomizePress(_ICmnUI_UIItem& item, CPoint point);
    bool IsOnResizeEdge(CPoint point, bool& fromLeftEdge);
    void ResizeItemTrack(bool fromLeftEdge);
    bool RunResizeLoop(bool fromLeftEdge);
    void DrawResizeFrame();
    void EndItemResize();
};
