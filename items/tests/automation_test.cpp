// Tests that need a complete framework manager: automation objects, and commands dropped on command bars.

#include <gtest/gtest.h>

#include "binding/IDataContext.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/ToolBarData.h"
#include "core/AppFrameWrkMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IUIItemFactory.h"
#include "items/ControlFactory.h"
#include "items/CustMarker.h"
#include "items/DragMgr.h"
#include "items/IModeData.h"
#include "items/ObjectModel.h"
#include "items/TmpContainerData.h"
#include "items/UIDriver.h"
#include "items/UIItemContainerWnd.h"
#include "items/WindowMover.h"
#include "items/tests/fakes.h"
#include "platform/display.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"
#include "uiconfig/UserUIConfig.h"

using Str = TmsStringT<wchar_t>;

// A host of command bars. If it is transparent, mouse messages go to its parent window.
class BarHost : public WCmnUI_UIItemContainerWnd {
public:
    using WCmnUI_UIItemContainerWnd::WCmnUI_UIItemContainerWnd;
    // Only the hit test is answered differently. The system then repeats it for the windows below
    // in the same thread, so the host itself gets no mouse input although it stays visible.
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (isTransparent && message == WM_NCHITTEST) return HTTRANSPARENT;
        return WCmnUI_UIItemContainerWnd::WindowProc(message, wParam, lParam);
    }
    bool isTransparent = false;
};

// Gives each test its own manager with a small application document and an empty user document.
// The tests look up bars and items of these documents by guid.
class AutomationTest : public testing::Test {
protected:
    // The items differ in what they leave out: "save" sets no `enable` and counts as enabled,
    // "off" is disabled and refers to a flyout, "line" takes visible='0' from the separator
    // defaults in `controlResources`, and "shown" overrides that default with its own value.
    AutomationTest() {
        manager.GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc().LoadFromString(
            L"<uiConfig><items><controlResources><separator visible='0'/></controlResources>"
            L"<itemData guid='save' type='spacer' userCaption='Save'/>"
            L"<itemData guid='off' type='spacer' enable='0' flyoutBarRef='more'/>"
            L"<itemData guid='line' type='separator'/><itemData guid='shown' type='separator' visible='1'/>"
            L"</items><commandBars><commandBarData guid='bar' type='toolbar'><toolbar>"
            L"<item guidRef='save'/><item "
            L"guidRef='off'/></toolbar></commandBarData></commandBars></uiConfig>");
        // The user document starts without bars, so the items that a test finds in it later come
        // from the bar that the test created.
        manager.GetFrameWorkMgrPriv()->GetUserUIConfig().GetDoc().LoadFromString(L"<uiConfig/>");
    }

    WAppFrameWrkMgr manager{nullptr};
};

TEST_F(AutomationTest, FindsBarsAndItemsByGuid) {
    // The driver is not given the manager, yet must answer from the documents that the fixture
    // loaded.
    Framework::Internal::WUIDriver driver;
    EXPECT_EQ(driver.GetNumItemsOnBar(L"bar"), 2);
    EXPECT_EQ(driver.GetNumItemsOnBar(L"none"), 0);

    Str text;
    bool hasFlyout = false;
    ASSERT_TRUE(driver.GetItem(L"bar", 1, text, hasFlyout));
    EXPECT_EQ(text, L"off");
    EXPECT_TRUE(hasFlyout);
    // Index 2 is one past the last item. The failed call must also clear both results, which still
    // hold "off" and true from the call before.
    EXPECT_FALSE(driver.GetItem(L"bar", 2, text, hasFlyout));
    EXPECT_TRUE(text.IsEmpty() && !hasFlyout);
    EXPECT_TRUE(driver.GetSubBar(L"off", text));
    EXPECT_EQ(text, L"more");

    driver.GetCaptionText(L"save", text);
    EXPECT_EQ(text, L"Save");
    // For an unknown guid this function leaves the text alone, unlike GetItem: "Save" is the
    // result of the previous call.
    driver.GetCaptionText(L"none", text);
    EXPECT_EQ(text, L"Save");
    EXPECT_TRUE(driver.IsEnabled(L"save"));
    // The three calls are joined with ||, so each of them must return false: a disabled item can
    // be neither enabled nor invoked, and an unknown one counts as disabled.
    EXPECT_FALSE(driver.IsEnabled(L"off") || driver.Invoke(L"off") || driver.IsEnabled(L"none"));
    EXPECT_EQ(driver.GetItemInstance(L"bar", L"save"), nullptr) << "the bar has no window";
}

TEST_F(AutomationTest, HostedControlsHaveOneItemEach) {
    auto& model = Framework::Internal::ObjectModel();
    // The first request for a pair of names creates an item; the same pair then gives the same
    // guid until the definition is deleted. After that, a new request gives a different guid.
    const Str item = model.HostedItemGuid(L"Palette", L"Host");
    ASSERT_FALSE(item.IsEmpty());
    EXPECT_EQ(model.HostedItemGuid(L"Palette", L"Host"), item);
    ASSERT_TRUE(model.ItemProperties(item, nullptr));
    EXPECT_TRUE(model.DeleteItemDefinition(item));
    EXPECT_NE(model.HostedItemGuid(L"Palette", L"Host"), item);
    EXPECT_EQ(model.ItemProperties(L"none", nullptr), nullptr);
}

TEST_F(AutomationTest, ControlTypesHaveDefaultsInTheApplicationsDocument) {
    const auto isVisible = [&](const wchar_t* guid) {
        WCmnUI_GlobalItemProperties& item = manager.GetDataContext()->GetGIPMgr()->GetItemProperties(guid);
        // A start value that is neither 0 nor 1 shows a read that wrote nothing.
        int visible = -1;
        // The cast is not checked at run time: it relies on "visible" being bound as an int.
        static_cast<Framework::IDataBind<int>*>(item._Binds().GetBind(L"visible"))->Read(visible);
        return visible;
    };
    // "line" gets the default of its type, "shown" has its own value, and "save" is of a type
    // without a default in the document, so it is visible.
    EXPECT_EQ(isVisible(L"line"), 0);
    EXPECT_EQ(isVisible(L"shown"), 1);
    EXPECT_EQ(isVisible(L"save"), 1);
}

// Drags a new command onto a shown bar, then drags an existing item to several places. The user
// document shows the outcome after each drop.
TEST_F(AutomationTest, DroppedCommandsAreInsertedAtTheMarker) {
    HeadlessDisplay& display = HeadlessDisplay::Get();
    IDataContext* const context = manager.GetDataContext();
    auto* const factory = manager.GetInterface<_ICmnUI_UIItemFactory>();
    for (const wchar_t* guid : {L"left", L"right", L"new"})
        factory->CreateTemporaryCommandItem(context, 100, guid);
    // Lists the guids in document order, each followed by a space, so a single comparison checks
    // both the set of items and their order.
    const auto items = [&] {
        Str guids;
        for (const WXmlNode& item :
             manager.GetFrameWorkMgrPriv()->GetUserUIConfig().GetDoc().GetRootNode().GetNodes(L"//item"))
            guids += item.Attribute(L"@guidRef").GetString() + L" ";
        return guids;
    };
    WCmnUI_BarDataMgr& bars = *manager.GetBarDataMgr();
    ASSERT_TRUE(bars.CreateBar(L"mine", context, WCmnUI_BarDataMgr::Toolbar, L"Mine", WXmlNode()));
    _ICmnUI_ModeData* const mode = bars.GetBarData(L"mine")->GetCurrentModeData();
    mode->InsertItem(L"left", 0, false);
    mode->InsertItem(L"right", 1, false);

    // Declared before `bar`, which keeps a pointer to it, so that the window is destroyed first.
    WCmnUI_ToolBarData shown(&manager, context, *bars.FindBarData(L"mine", context));
    BarWindow<WCmnUI_UIItemContainerWnd> bar(L"mine", &manager, &shown);
    ASSERT_TRUE(bar.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_VISIBLE,
                             CRect(100, 100, 200, 130), nullptr, 0));
    Framework::WWindowMover mover;
    for (unsigned i = 0; i < 2; ++i) {
        _ICmnUI_ItemBundle* bundle = nullptr;
        ASSERT_TRUE(shown.GetCurrentModeData()->GetBundleAt(i, &bundle));
        _ICmnUI_UIItem* const item = bundle->GetItem(1, false);
        ASSERT_TRUE(item);
        // The items get the client ranges 0 to 40 and 40 to 80. As the bar begins at x = 100, they
        // cover 100 to 140 and 140 to 180 on the screen.
        item->LayoutInRect(CRect(static_cast<int>(i) * 40, 0, static_cast<int>(i) * 40 + 40, 30), mover);
        item->ShowItem(1, mover);
    }

    WDragMgr& drag = manager.GetFrameWorkMgrPriv()->DragMgr();
    drag.SetCustomizeMode(true);
    display.MovePointer({400, 400});
    display.PressButton();
    display.Run();
    drag.BeginItemDrag(L"new", &manager);
    // The pointer first moves to a place outside of the bar, then onto it. These steps are queued,
    // so they take place while Run below handles messages and the drag is in progress.
    display.QueueStep([&] { display.MovePointer({300, 300}); });
    display.QueueStep([&] { display.MovePointer({130, 115}); });
    display.QueueStep([&] {
        ASSERT_TRUE(WCmnUI_CustMarker::Get());
        // Screen x = 130 is client x = 30. The first item ends at 40 and has its middle at 20, so
        // the insertion point is after it, at index 1.
        EXPECT_EQ(WCmnUI_CustMarker::Get()->insertIndex, 1)
            << "the pointer is right of the middle of the first item";
        CRect place;
        WCmnUI_CustMarker::Get()->GetWindowRect(&place);
        // The marker is centred on the boundary between the items at x = 140, one pixel to each
        // side, and extends two pixels above and below the bar, which spans 100 to 130.
        EXPECT_EQ(place, CRect(139, 98, 141, 132));
        display.ReleaseButton();
    });
    display.Run(10);
    EXPECT_EQ(items(), L"left new right ");
    // The drop must remove the marker window too, not only insert the item.
    EXPECT_FALSE(WCmnUI_CustMarker::Get());

    // Drags an item to `host`, a window for command bars that is still empty. The item must stay on its own
    // bar.
    const std::unique_ptr<WTmpContainerData> nothing(
        WTmpContainerData::Create(&manager, context, L"<container/>"));
    CWnd frame;
    ASSERT_TRUE(frame.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_VISIBLE,
                               CRect(200, 100, 400, 130), nullptr, 0));
    BarHost host(&manager, nothing.get());
    ASSERT_TRUE(host.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_CHILD | WS_VISIBLE, CRect(0, 0, 200, 30),
                              &frame, 0));
    _ICmnUI_ItemBundle* left = nullptr;
    ASSERT_TRUE(shown.GetCurrentModeData()->GetBundleAt(0, &left));
    // Presses the button on "left", which covers x = 100 to 140, and releases it at `place`. The
    // button must be down before the drag begins, and the two queued steps then play during Run.
    const auto drop = [&](CPoint place) {
        display.MovePointer({110, 115});
        display.PressButton();
        display.Run();
        drag.BeginToolbarDrag(bar, *left->GetItem(1, false), {110, 115}, &manager);
        display.QueueStep([&] { display.MovePointer(place); });
        display.QueueStep([&] { display.ReleaseButton(); });
        display.Run(600);
    };
    // If the host is transparent, the hit test finds `frame` below it instead. Neither case may
    // count as a drop outside of the bars, which would remove the item.
    for (const bool isTransparent : {false, true}) {
        host.isTransparent = isTransparent;
        drop({300, 115});
        EXPECT_EQ(items(), L"left new right ") << isTransparent;
    }
    // No window of this test lies at this place, so here the drop does remove the item.
    drop({300, 400});
    EXPECT_EQ(items(), L"new right ");
}
