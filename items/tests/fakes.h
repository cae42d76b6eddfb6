/*
 * Lets a test run a single item without a real bar. Placed joins the item to its properties and to
 * a FakeBundle, which leads to the container. The item then asks that container for its
 * appearance, layout and focus, and FakeContainer answers from public members that a test sets
 * beforehand or checks afterwards. BarWindow adds the interface of a command bar to any container,
 * for code that needs both.
 */
#pragma once
// For tests of items without UI documents: a container, an item bundle and items.

#include <memory>
#include <vector>

#include "commandbars/BarInstance.h"
#include "items/IItemBundle.h"
#include "items/UIItemContainer.h"
#include "items/UIItem_NonWnd.h"
#include "platform/glazier/metrics.h"
#include "platform/mfc/window.h"
#include "platform/xml.h"
#include "uiconfig/TempXmlGlobalItemProperties.h"

// Returns the values of its members, and records commands, rectangles and invalidations.
class FakeContainer : public _ICmnUI_UIItemContainer {
public:
    using Str = TmsStringT<wchar_t>;

    // GetItemDrawInfo gives every item a copy of this, so a test changes it before the item is
    // measured or drawn.
    CMNUI_ITEM_APPEARANCE appearance{.faceFlags = ItemFace_Text | ItemFace_Image,
                                     .textOrientation = 1,
                                     .textAlignment = 1,
                                     .imageSizeClass = 1,
                                     .kind = Arrow_None,
                                     .orientation = 3};
    // Answers both orientation questions, the one about the container and the one about its
    // layout, so the two cannot differ in this fake.
    bool horizontal = true;
    bool customizing = false;
    int orientationOverride = 0;
    unsigned columns = 0;
    // The rectangles that SetItemRect received, at the index it was called with. Tests read them
    // here, since GetItemRect reports none.
    std::vector<CRect> itemRects;
    // Pairs of id and notification code, in the order in which they were posted.
    std::vector<std::pair<unsigned short, unsigned short>> commands;
    int invalidations = 0;
    // Counted apart from `invalidations`, so a test can tell a request for a new layout from one
    // for painting.
    int layoutInvalidations = 0;
    // Not owned, and null unless a test sets it. Whoever sets it must keep the window alive as
    // long as items may use it.
    CWnd* window = nullptr;
    Glazier::Font itemFont = Glazier::Font_Default;
    // Not owned either. A test that destroys the item must not use this pointer afterwards.
    _ICmnUI_UIItem* focusItem = nullptr;

    int InsertItem(const Str&, const WCmnUI_Guid&, const WXmlNode&, int, int, bool) override { return -1; }
    int InsertGeneratedItem(const Str&, const WCmnUI_Guid&, IDataContext*, int) override { return -1; }
    int RemoveItem(const Str&, int, int) override { return 0; }
    void OnItemDestroyed(_ICmnUI_UIItem*) override {}
    void DestroyItems() override {}
    void NotifyCustomizeChanged() override {}
    _ICmnUI_UIItemContainerData* GetContainerData() override { return nullptr; }
    _ICmnUI_ItemBundle* FindItem(const WCmnUI_Guid&) override { return nullptr; }
    _ICmnUI_UIItem* ItemFromPoint(CPoint, bool) override { return nullptr; }
    CMNUI_SCROLL_RECORD* GetScrollRecord(bool) override { return nullptr; }
    bool ContainerIsHorizontal() const override { return horizontal; }
    bool IsHorizontalLayout() const override { return horizontal; }
    // The comma operator stores the value first and then returns true, so an override of 0 is
    // reported as a success as well.
    bool SetOrientationOverride(int value) override { return orientationOverride = value, true; }
    int GetOrientationOverride() const override { return orientationOverride; }
    Framework::WLayoutItem* AsLayoutItem() override { return &layoutItem; }
    const Glazier::IMetrics& GetMetrics() override { return Glazier::MetricsOneToOne(); }
    unsigned GetColumnCount() override { return columns; }
    unsigned GetValueA() override { return 0; }
    unsigned GetValueB() override { return 0; }
    void SetValueA(unsigned) override {}
    void SetValueB(unsigned) override {}
    void ClearItemRects() override { itemRects.clear(); }
    bool GetItemRect(unsigned, CRect&) override { return false; }
    // Items may report in any order: index 2 in an empty list makes room for three entries, and
    // the first two keep default rectangles until they are set.
    bool SetItemRect(unsigned index, const CRect& rect) override {
        if (itemRects.size() <= index) itemRects.resize(index + 1);
        itemRects[index] = rect;
        return true;
    }
    void ContainerSetDockPosition(DockPosition) override {}
    CMNUI_DOCK_FLAGS GetDockPosition() const override { return {}; }
    void SetDockPositionFlags(const CMNUI_DOCK_FLAGS&) override {}
    bool UpdateItems() override { return true; }
    _ICmnUI_UIItemFactory* GetItemFactory() override { return nullptr; }
    int GetContainerKind() override { return Toolbar; }
    // The item index is ignored and the call succeeds for each item, with the appearance set by
    // the test.
    bool GetItemDrawInfo(int, CMNUI_ITEM_APPEARANCE& info) override { return info = appearance, true; }
    // The three channels differ, so a test notices a wrong colour as well as swapped channels.
    unsigned long ContainerGetItemTextColor() override { return RGB(1, 2, 3); }
    // Mouse capture is refused throughout: nothing is stored, and GetCapturedItem stays null.
    CWnd* SetItemCapture(_ICmnUI_UIItem*) override { return nullptr; }
    bool ReleaseItemCapture() override { return false; }
    _ICmnUI_UIItem* GetCapturedItem() override { return nullptr; }
    // Reports success without sending anything, so no window is needed to test a command.
    bool PostCommand(unsigned short id, unsigned short code, HWND) override {
        return commands.emplace_back(id, code), true;
    }
    bool IsNavigationKey(unsigned) override { return false; }
    _ICmnUI_UIItem* FocusNextItem(bool&, unsigned) override { return nullptr; }
    _ICmnUI_UIItem* FocusPreviousItem(bool&, unsigned) override { return nullptr; }
    // Returns the item that had the focus before, or null. Neither item is notified; only the
    // pointer changes.
    _ICmnUI_UIItem* SetFocusItem(_ICmnUI_UIItem* item, NavigateBy) override {
        return std::exchange(focusItem, item);
    }
    _ICmnUI_UIItem* GetFocusItem() override { return focusItem; }
    void GetFocusItemGuid(WCmnUI_Guid&) override {}
    void KillItemFocus() override { focusItem = nullptr; }
    Str ShowItemDialog(const WCmnUI_Guid&, IDataContext*, IPopupDialogOwner&) override { return {}; }
    bool ContainerDoesKeyShowFlyout(unsigned) override { return false; }
    bool ContainerDoesKeyHideFlyout(unsigned) override { return false; }
    bool StartItemTimer(_ICmnUI_UIItem*) override { return false; }
    void StopItemTimer() override {}
    CWnd* GetContainerWnd() override { return window; }
    bool SetCurrentMode(const Str&) override { return false; }
    const Str& GetCurrentModeGuid() override { return mode; }
    void ResetContainerData(_ICmnUI_UIItemContainerData*) override {}
    void RecreateItems() override {}
    Glazier::Font ContainerGetItemFont() override { return itemFont; }
    ICmnUI_FrameWrkMgr* GetFrameWrkMgr() override { return nullptr; }
    IDataContext* GetDataContext() const override { return nullptr; }
    int GetButtonAppearance() override { return 0; }
    GroupPosition GetGroupPosition(_ICmnUI_UIItem&, bool) override { return Alone; }
    void GetBackgroundColor(COLORREF&) override {}
    int GetBackgroundKind() override { return 0; }
    // The request is counted even without a window. With one, it is also passed on, so that the
    // window is really painted.
    void InvalidateRect(const RECT* rect, BOOL erase) override {
        ++invalidations;
        if (window) window->InvalidateRect(rect, erase);
    }
    void GetClientRect(RECT*) const override {}
    void ClientToScreen(RECT*) const override {}
    // Not counted: `invalidations` covers only requests that give a rectangle through
    // InvalidateRect.
    void Invalidate(BOOL) override {}
    void ScreenToClient(POINT*) const override {}
    bool ContainerIsCustomizeModeOn() override { return customizing; }
    void GetPlatformWindow(Framework::PEHandle&) override {}
    void SetContentExtent(int, int) override {}
    Framework::ILayoutMgr* GetLayoutMgrForDock() override { return nullptr; }
    bool CanHostItem(INavigableItem*) override { return true; }

private:
    // The layout side of the container. It has no children and takes no space; its purpose is to
    // count layout requests in the container that owns it.
    struct LayoutItem : Framework::WLayoutItem {
        explicit LayoutItem(FakeContainer& container) : container(container) {}
        std::vector<ILayoutItem*> GetChildrenLayoutItems() override { return {}; }
        void InvalidateLayout() override { ++container.layoutInvalidations; }
        Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION) override { return {}; }
        void PerformLayoutInRect(CRect, Framework::IWindowMover&) override {}
        const Glazier::IMetrics& GetLayoutMetrics() const override { return Glazier::MetricsOneToOne(); }
        // Refers to the owner, so a copied container would still count its layout requests in the
        // original. Do not copy the container.
        FakeContainer& container;
    };
    // Only the reference is bound here, so it does no harm that the container is still being
    // constructed.
    LayoutItem layoutItem{*this};
    Str mode;
};

// A container that is the window of the command bar `guid`.
template <class Container>
class BarWindow : public Container, public Framework::Internal::IBarInstance {
public:
    using Str = TmsStringT<wchar_t>;

    // The guid comes first; all other arguments go to the constructor of the container, so the
    // template fits containers with different constructors.
    template <class... Args>
    explicit BarWindow(const wchar_t* guid, Args&&... arguments)
        : Container(std::forward<Args>(arguments)...), guid(guid) {}

    Framework::Internal::IBarData* GetBarData() override { return nullptr; }
    void GetGuid(Str& out) override { out = guid; }
    // Here and in the similar members below, the call must name Container, because an unqualified
    // call would call this function again without end.
    const Str& GetCurrentModeGuid() override { return Container::GetCurrentModeGuid(); }
    bool IsInFlyout() override { return false; }
    // This overload would hide the one of the container, which is why the using declaration
    // follows.
    int InsertItem(const WXmlNode&, const Str&, const WCmnUI_Guid&, int, int, int) override { return -1; }
    using Container::InsertItem;
    void InvalidateLayout() override {}
    bool IsVisible() override { return true; }
    void GetClientRect(RECT* rect) const override { Container::GetClientRect(rect); }
    void DropBarData() override {}
    void RecreateBarData() override {}
    bool IsFloating() override { return false; }
    void UpdateFrameChrome() override {}
    void InvalidateItemLayouts() override {}
    const Glazier::IMetrics& GetMetrics() override { return Container::GetMetrics(); }
    // Null, as this bar is not itself an item in another container. The container that the bar
    // consists of is returned by AsItemContainer.
    _ICmnUI_UIItemContainer* GetItemContainer() override { return nullptr; }
    _ICmnUI_UIItemContainer* AsItemContainer() override { return this; }
    IDataContext* GetDataContext() const override { return Container::GetDataContext(); }
    void MoveTo(POINT) override {}
    _ICmnUI_UIItem* GetFocusItem() override { return Container::GetFocusItem(); }

private:
    Str guid;
};

// Connects an item to its container and to an empty "item" element. The other functions report
// success or nothing at all, so loading, showing and destroying have no effect.
class FakeBundle : public _ICmnUI_ItemBundle {
public:
    explicit FakeBundle(_ICmnUI_UIItemContainer* container) : container(container) {
        document.LoadFromString(L"<item/>");
    }

    int Load(CMNUI_ITEM_INIT_INFO*) override { return 1; }
    int ShowItem(Framework::IWindowMover*) override { return 1; }
    int HideItem(Framework::IWindowMover*) override { return 1; }
    int CreateItem(_ICmnUI_UIItemContainer*) override { return 1; }
    int DestroyItems(bool) override { return 1; }
    // The argument is ignored: the bundle keeps the container from its constructor unless a test
    // assigns the member.
    int SetContainer(_ICmnUI_UIItemContainer*) override { return 1; }
    // Null even inside Placed, so code under test cannot get from the bundle to its item.
    _ICmnUI_UIItem* GetItem(int, bool) override { return nullptr; }
    ICmnUI_FrameWrkMgr* GetFrameWrkMgr() override { return nullptr; }
    _ICmnUI_UIItemContainer* GetContainer() override { return container; }
    bool IsApplicable() override { return true; }
    // There are no properties to which a reference could be returned, so an unexpected call ends
    // with an exception instead of a made-up object.
    WCmnUI_GlobalItemProperties& GetPrimaryItemProperties() override { throw 0; }
    Framework::Internal::IItemProperties& GetItemProperties() override { throw 0; }
    int OnOrientationChanged(unsigned, bool) override { return 0; }
    bool IsTemporary() override { return false; }
    IVisual* GetVisual() override { return nullptr; }
    int IsLoaded() override { return 1; }
    WXmlNode GetNode() override { return document.GetRootNode(); }
    void GetCaption(TmsStringT<wchar_t>&) override {}
    void SetCaption(TmsStringT<wchar_t>) override {}
    void GetValue(VARIANT*) override {}
    void SetValue(const VARIANT*) override {}

    // Not owned; it must outlive the bundle.
    _ICmnUI_UIItemContainer* container;
    WXmlDoc document;
};

// An item of the class `Item` with the properties of one "itemData" element, placed in a container.
template <class Item>
class Placed {
public:
    explicit Placed(_ICmnUI_UIItemContainer* container, const wchar_t* itemData = L"<itemData/>",
                    IDataContext* context = nullptr)
        : properties(nullptr, context, L"1f0e", Parse(itemData)), bundle(container) {
        // The item is linked to its properties and its bundle before it gets the caption. The
        // caption is set here because the Load of the fake bundle does not set one.
        item.SetGlobalProperties(properties);
        item.SetItemBundle(&bundle);
        item.SetCaptionText(properties.GetCaption());
    }
    // Lets a test use the whole like a pointer to its item, while `properties` and `bundle` stay
    // reachable by name.
    Item* operator->() { return &item; }
    Item& operator*() { return item; }

private:
    static WXmlNode Parse(const wchar_t* text) {
        WXmlDoc document;
        document.LoadFromString(text);
        return document.GetRootNode();
    }

public:
    // The order of these members matters: the item is created last and destroyed first, so the
    // properties and the bundle to which it was linked exist during its whole life.
    WCmnUI_TempXmlGlobalItemProperties properties;
    FakeBundle bundle;
    Item item;
};

// The simplest item that can be created: it adds only the category. A test can change `category`
// at run time to have the item treated as another kind.
class PlainItem : public WCmnUI_UIItem_NonWnd {
public:
    CMNUI_ITEM_CATEGORY GetItemCategory() const override { return category; }
    CMNUI_ITEM_CATEGORY category = CMNUI_ITEM_BUTTON;
};
