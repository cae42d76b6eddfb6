/*
 * Builds a container from XML around fake framework services and a headless display, and lets a
 * test ask where its items ended up. The fixture itself is the container's parent and visual, so
 * the container gets the manager, the data context and the window through it. Load registers a
 * Block factory for the GUID of each item element, then creates, shows and arranges the container;
 * a test can call Arrange again with another size. Blocks take their size and behavior from their
 * GUID and report events through static members, which the command window also uses and which the
 * fixture's constructor resets.
 */
#pragma once
// A fixture for layout tests: a container with test items in a window, without application documents and
// frames.

#include <gtest/gtest.h>

#include <map>
#include <memory>
#include <set>

#include "frames/Container.h"
#include "items/IItemBundle.h"
#include "items/UIItemCmdUpdate.h"
#include "items/UIItemContainer.h"
#include "items/UIItem_NonWnd.h"
#include "items/WindowMover.h"
#include "platform/display.h"
#include "platform/drawing/tms2d.h"
#include "platform/glazier/layout-properties.h"
#include "platform/mfc/window.h"
#include "platform/utils/string.h"
#include "tests/support/data-context.h"
#include "tests/support/framework-manager.h"
#include "tests/support/visual.h"
#include "uiconfig/TemporaryGlobalItemProperties.h"

inline HeadlessDisplay& Display() { return HeadlessDisplay::Get(); }

// A colored item. Its GUID contains its size and its name, which can be a color: "40x20 red". Events are
// passed to `onEvent`, and most of them are appended to `log`.
class Block : public WCmnUI_UIItem_NonWnd {
public:
    using Str = TmsStringT<wchar_t>;
    // Shared by all blocks, so events of different items stand in the order in which they
    // happened.
    static inline std::vector<Str> log;
    static inline std::set<Str> disabled;
    // Gets the item's name and the event, as in "red press". It also hears events that are not
    // logged: "unfocus", "cursor", "ok" and the "update" sent by CommandWindow.
    static inline std::function<void(const Str&)> onEvent;

    // Empties the log as it reads it, so the next call returns only newer events. Two entries
    // give, for example, "red press, red release".
    static Str TakeLog() {
        Str text;
        for (const Str& entry : std::exchange(log, {})) text += (text.IsEmpty() ? L"" : L", ") + entry;
        return text;
    }

    CMNUI_ITEM_CATEGORY GetItemCategory() const override { return CMNUI_ITEM_BUTTON; }
    int OnItemLButtonDown(unsigned, CPoint) override {
        LogEvent(L"press");
        // With the capture, the release reaches this item even if the pointer has left it by then.
        GetItemContainer()->SetItemCapture(this);
        return 1;
    }
    int OnItemLButtonUp(unsigned, CPoint) override {
        LogEvent(L"release");
        GetItemContainer()->ReleaseItemCapture();
        return 1;
    }
    int OnItemMouseEnter() override { return LogEvent(L"enter"), WCmnUI_UIItem_NonWnd::OnItemMouseEnter(); }
    // The listener hears "leave" after the base class has handled it, but "enter" before.
    int OnItemMouseLeave() override {
        return WCmnUI_UIItem_NonWnd::OnItemMouseLeave(), LogEvent(L"leave"), 1;
    }
    int OnItemSetFocus() override { return LogEvent(L"focus"), WCmnUI_UIItem_NonWnd::OnItemSetFocus(); }
    int OnItemKillFocus() override {
        return WCmnUI_UIItem_NonWnd::OnItemKillFocus(), NotifyListener(L"unfocus"), 1;
    }
    int OnItemSetCursor() override { return NotifyListener(L"cursor"), 0; }
    void Ok() override { NotifyListener(L"ok"); }
    void OnMnemonicFired() override { LogEvent(L"run"); }
    // In "40x20 red" the space is at index 5, so the name starts at index 6.
    Str GetName() const { return Str(GetGUID().GetString()).Mid(Str(GetGUID().GetString()).Find(L' ') + 1); }

protected:
    // A plain visible item is fixed at the size in its GUID; a hidden one gets no fixed size. For
    // "water", "photo" and "reed" one dimension then depends on the other, so they may shrink to
    // 1x1 and stretch in the direction that is given to them.
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION) override {
        Framework::LayoutProperties properties;
        int width = 0, height = 0;
        swscanf(GetGUID().GetString(), L"%dx%d", &width, &height);
        if (IsItemVisible()) properties.SetFixed({width, height});
        if (!IsFlowing() && GetName() != L"reed") return properties;
        (IsFlowing() ? properties.heightDependsOnWidth : properties.widthDependsOnHeight) = true;
        properties.minimum = {1, 1};
        IsFlowing() ? properties.StretchHorizontally() : properties.StretchVertically();
        return properties;
    }
    // An item named "water" keeps its area, like wrapped text, and a "photo" its proportions.
    int GetHeightForSpecificWidth(int given, bool minimum) override {
        int width = 0, height = 0;
        swscanf(GetGUID().GetString(), L"%dx%d", &width, &height);
        // Also keeps a width of 0 from becoming a divisor below.
        if (!IsFlowing() || given <= 0)
            return WCmnUI_UIItem_NonWnd::GetHeightForSpecificWidth(given, minimum);
        // For a given width of 80, "40x20 water" becomes 40 * 20 / 80 = 10 high and "40x20 photo"
        // 80 * 20 / 40 = 40. The division rounds down.
        return GetName() == L"water" ? width * height / given : given * height / width;
    }
    // An item named "reed" keeps its area, like columns of swatches.
    int GetWidthForSpecificHeight(int given, bool minimum) override {
        int width = 0, height = 0;
        swscanf(GetGUID().GetString(), L"%dx%d", &width, &height);
        // For a given height of 10, "40x20 reed" becomes 40 * 20 / 10 = 80 wide.
        return GetName() == L"reed" && given > 0
                   ? width * height / given
                   : WCmnUI_UIItem_NonWnd::GetWidthForSpecificHeight(given, minimum);
    }
    void DrawUIItem(const Framework::DCXCDC& dc) override {
        static const std::map<Str, COLORREF> colors{
            {L"red", RGB(255, 0, 0)}, {L"green", RGB(0, 255, 0)}, {L"blue", RGB(0, 0, 255)}};
        // A name that is not in the map is drawn in black, the color value 0.
        const auto found = colors.find(GetName());
        CDC::FromHandle(dc.GetHDC())
            ->FillSolidRect(GetLayoutRect(), found == colors.end() ? 0 : found->second);
    }

private:
    // "reed" is missing here because its width follows its height, not the other way round.
    bool IsFlowing() const { return GetName() == L"water" || GetName() == L"photo"; }
    // Logs before it notifies, so a listener already finds the event in the log.
    void LogEvent(const wchar_t* what) {
        log.push_back(GetName() + L" " + what);
        NotifyListener(what);
    }
    void NotifyListener(const wchar_t* what) {
        // Calls a copy, so a listener may replace or clear `onEvent` while it runs.
        if (const auto listener = onEvent) listener(GetName() + L" " + what);
    }
};

// Enables the commands of all items whose names are not in `Block::disabled`. Updating an item named "faulty"
// throws an exception.
class CommandWindow : public CWnd {
    BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handlerInfo) override {
        if (code != CN_UPDATE_COMMAND_UI) return CWnd::OnCmdMsg(id, code, extra, handlerInfo);
        auto& update = *static_cast<WCmnUI_UIItemCmdUpdate*>(extra);
        // The cast is unchecked: the items that are updated through this window must be blocks.
        const auto name = static_cast<Block*>(update.GetItem())->GetName();
        // Thrown before the listener is called, so no "update" is reported for this item.
        if (name == L"faulty") throw name;
        if (const auto listener = Block::onEvent) listener(name + L" update");
        // Looked up after the listener has run, which can therefore still change `disabled`.
        update.Enable(!Block::disabled.contains(name));
        return TRUE;
    }
};

class LayoutTest : public testing::Test, protected IParent, protected FakeVisual<> {
protected:
    using Str = TmsStringT<wchar_t>;

    // The manager and the context point to each other, so the second link can only be set in the
    // body. The static members of Block outlive a test and would carry its events and listener
    // into the next one.
    LayoutTest() : context(&manager) {
        manager.context = &context;
        Block::log.clear();
        Block::disabled.clear();
        Block::onEvent = nullptr;
        window.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN,
                        CRect(0, 0, 400, 300), nullptr, 0);
    }
    ~LayoutTest() override {
        // The container must go while its window still exists; left to the member's destructor, it
        // would outlive the window.
        root.reset();
        window.DestroyWindow();
    }

    // Items are written as <item guidRef="40x20 red"/>.
    void Load(const wchar_t* xml, CSize size = {400, 300}) {
        // The old container was built from nodes of `document`, so it goes before the document is
        // loaded anew.
        root.reset();
        // A failed assertion leaves only this function, not the test that called it; `root` is
        // then still null.
        ASSERT_TRUE(document.LoadFromString(xml));
        // Finds items at any depth, including the root element itself.
        for (const WXmlNode& item : document.GetRootNode().GetNodes(L"descendant-or-self::item")) {
            const Str guid = item.Attribute(L"@guidRef").GetString();
            context.GetGIPMgr()->AddItemProperties(
                guid, new WCmnUI_TemporaryGlobalItemProperties(
                          &manager, &context, guid, [] { return new Block; }, 100));
        }
        root.reset(new WContainer(this, document.GetRootNode()));
        ASSERT_TRUE(root->Initialize());
        ASSERT_TRUE(root->Show());
        root->Update();
        Arrange(size);
    }
    // Resizes the window first, then measures the container and lays it out over the whole client
    // area. The popup has no border, so the window's size is also its client size.
    void Arrange(CSize size) {
        window.SetWindowPos(nullptr, 0, 0, size.cx, size.cy, SWP_NOZORDER);
        Framework::ILayoutItem* item = root->GetVisual()->GetLayoutItem();
        ASSERT_TRUE(item);
        // The result is dropped: the call is here because measuring comes before arranging.
        item->GetLayoutProperties({});
        item->LayoutInRect({0, 0, size.cx, size.cy}, mover);
        HeadlessDisplay::Get().Run();
    }
    template <class T>
    T* Find(const wchar_t* guid) {
        // A missing element or one that is not a container gives null, as does a composite item of
        // another type than T.
        auto* element = dynamic_cast<WContainer*>(root->FindElement(guid, false, false));
        return element ? dynamic_cast<T*>(element->GetCompositeItem()) : nullptr;
    }
    _ICmnUI_UIItem* FindItem(const wchar_t* guid) {
        IElement* element = root->FindElement(guid, false, false);
        auto* bundle = element ? dynamic_cast<_ICmnUI_ItemBundle*>(element->GetVisual()) : nullptr;
        return bundle ? bundle->GetItem(1, false) : nullptr;
    }
    // The rectangle of the item on the screen. Empty if the item is hidden or does not exist.
    CRect Where(const wchar_t* guid) {
        _ICmnUI_UIItem* item = FindItem(guid);
        if (!item || !item->IsItemVisible()) return {};
        CRect rect = item->GetLayoutRect();
        // The layout rectangle is relative to the parent window, if there is one.
        if (CWnd* parent = item->GetParentContainerWnd()) parent->ClientToScreen(&rect);
        return rect;
    }

    // IParent
    IVisual* GetVisual() override { return this; }
    ICmnUI_FrameWrkMgr* GetFrameWrkMgr() override { return &manager; }
    IDataContext* GetDataContext() override { return &context; }

    // IVisual
    Framework::PEHandle GetNativeHandle() override { return Framework::PEHandle(window.GetSafeHwnd()); }
    CWnd* GetWindow() override { return &window; }

    FakeFrameworkManager manager;
    EmptyDataContext context;
    Framework::WWindowMover mover;
    CommandWindow window;
    WXmlDoc document;
    // Declared last, so that it is destroyed before the members it uses.
    std::unique_ptr<WContainer> root;
};
