/*
 * Tests the factory for items and bars on complete framework managers. Each application starts
 * with a small document of its own and an empty document of the user. The tests ask the factory
 * for controls, bars or generated items, and then look for the result in the controls or in one of
 * the two documents. Toggle buttons, hosted controls and dropped flyouts are written into the
 * document of the user, whereas added fragments become part of the application. Several managers
 * can exist at once, so some tests depend on the order in which they are created and shut down.
 */
#include <gtest/gtest.h>

#include "binding/IDataContext.h"
#include "buttons/Button.h"
#include "buttons/UIItem_MacroButton.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/ToolBarData.h"
#include "core/AppEventBroadcaster.h"
#include "core/AppFrameWrkMgr.h"
#include "core/ControlTypeRegistrar.h"
#include "core/EventMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IUIItemFactory.h"
#include "items/Exception.h"
#include "items/IUIItem.h"
#include "platform/glazier/frame-chrome.h"
#include "platform/windows/desktop.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/GlobalItemPropMgr.h"
#include "uiconfig/UserUIConfig.h"
#include "uiconfig/XmlContainer.h"

using Str = TmsStringT<wchar_t>;

namespace {

// A small application with an empty workspace.
class Application {
public:
    // The items cover three cases: a button that can be created, a panel without a control of its
    // own type in the tests, and an item whose type is unknown. The document of the user needs a
    // root, because generated items are added below it.
    Application() {
        AppDoc().LoadFromString(
            LR"(<uiConfig><items>
                <itemData guid="save" type="button" text="Save"/>
                <itemData guid="panel" type="dockerData" userCaption="Colors"/>
                <itemData guid="odd" type="noSuchControl"/>
            </items><commandBars/></uiConfig>)");
        UserDoc().LoadFromString(L"<uiConfig/>");
    }
    WXmlDoc& AppDoc() { return manager.GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc(); }
    WXmlDoc& UserDoc() { return manager.GetFrameWorkMgrPriv()->GetUserUIConfig().GetDoc(); }
    IDataContext* Root() { return manager.GetDataContext(); }
    _ICmnUI_UIItemFactory& Factory() { return *manager.GetInterface<_ICmnUI_UIItemFactory>(); }
    // The caller owns the control that the factory returns, hence the unique_ptr. If `type` is
    // empty, the type in the document counts; otherwise `type` replaces it.
    std::unique_ptr<_ICmnUI_UIItem> Make(const WCmnUI_Guid& guid, const wchar_t* type = L"") {
        return std::unique_ptr<_ICmnUI_UIItem>(Factory().CreateItemControl(guid, Root(), false, type));
    }
    Str Caption(const WCmnUI_Guid& guid) { return Root()->GetGIPMgr()->GetItemProperties(guid).GetCaption(); }

    WAppFrameWrkMgr manager{nullptr};
};

}  // namespace

TEST(ItemFactory, MakesItemsOfTheDocuments) {
    Application app;
    EXPECT_EQ(app.Make(L"save")->GetGUID(), L"save");
    EXPECT_EQ(app.Make(L"save", L"visitorButton")->GetGUID(), L"save");
    EXPECT_THROW(app.Make(L"missing"), WCmnUI_ExceptionItemNotAvailable);
    EXPECT_THROW(app.Make(L"odd"), WCmnUI_ExceptionItemNotAvailable);
    // Names of types are case-sensitive: "button" in the document works, but "Button" is unknown.
    // As with a missing item, the factory throws and does not return null.
    EXPECT_THROW(app.Make(L"save", L"Button"), WCmnUI_ExceptionItemNotAvailable);

    // The new GUID has no element in the document above. The factory still has to find the command
    // and choose a macro button for it, without being told a type.
    const WCmnUI_Guid macro = app.Factory().CreateDynamicCommandItem(L"Run", L"Macros");
    EXPECT_TRUE(dynamic_cast<WCmnUI_UIItem_MacroButton*>(app.Make(macro).get()));
}

TEST(ItemFactory, ControlsCanBeCreatedAfterAnotherManagerWasDestroyed) {
    { Application().Make(L"save"); }
    // The manager of the block above is already destroyed. Whatever is shared between managers
    // must not refer to it any more when the next control is created.
    Application next;
    {
        Application last;
        last.Make(L"save");
        last.manager.ShutDown(static_cast<CMNUI_FRAMEWRK_TYPE>(-1));
        EXPECT_EQ(GetFrameworkManager(), &next.manager) << "the shut-down already selects the other manager";
    }
    EXPECT_EQ(GetFrameworkManager(), &next.manager);
    EXPECT_EQ(next.Make(L"save")->GetGUID(), L"save");
    // The factory of a control type belongs to one manager. After `last` is gone, the registrar
    // must hand out the factory of `next`, not one that still points to the destroyed manager.
    EXPECT_EQ(
        &WControlTypeRegistrar::GetInstance().GetFactory(next.manager, L"button")->GetFrameworkManager(),
        &next.manager);
}

TEST(ItemFactory, FragmentsAreAddedToTheApplicationsDocument) {
    Application app;
    WXmlDoc fragment;
    // The second GUID contains an apostrophe, which would end the string in a path like
    // itemData[@guid='...'].
    fragment.LoadFromString(
        LR"(<items><itemData guid="a" type="button"/><itemData guid="it's" type="button"/></items>)");
    app.Factory().AddItemData(fragment.GetRootNode());
    EXPECT_TRUE(app.Factory().IsItemInAppConfig(L"a") && app.Factory().IsItemInAppConfig(L"it's"));
    // A GUID is compared as plain text. If this one were pasted into a quoted path, its quote and
    // brackets would continue the path with a second query.
    EXPECT_FALSE(app.Factory().IsItemInAppConfig(L"x'] | //*['"));
    // The nodes are copied into the application's document, so the fragment keeps both of them and
    // can be used again, as happens below.
    EXPECT_EQ(fragment.GetRootNode().GetNodes(L"itemData").Count(), 2u);

    fragment.LoadFromString(LR"(<commandBarData guid="bar" type="menubar"><menubar/></commandBarData>)");
    app.Factory().AddCommandBar(fragment.GetRootNode());
    EXPECT_FALSE(fragment.GetRootNode().DoesNodeExist(L"menubar/@*")) << "only its copy is marked";
    WCmnUI_ToolBarData* bar = app.manager.GetBarDataMgr()->FindBarData(L"bar", app.Root());
    ASSERT_TRUE(bar);
    EXPECT_EQ(bar->GetType(), L"menubar");
    // A bar that a program adds is temporary, in contrast to the bar of a dropped placeholder,
    // which has the state UserBar.
    EXPECT_EQ(bar->GetState(), WCmnUI_ToolBarData::TemporaryBar);

    // A program may add its bars at each event "FrameworkManagerListChanged". This event is also sent during
    // the shut-down, when bars can no longer be added.
    const TmsUtils::Delegate<void()> add(&app, [](void* application) {
        auto& ending = *static_cast<Application*>(application);
        ending.Factory().AddCommandBar(ending.AppDoc().GetRootNode().GetNode(L"commandBars/commandBarData"));
    });
    IAppEventBroadcaster::GetInstance().AddListener(L"FrameworkManagerListChanged", add);
    app.manager.ShutDown(static_cast<CMNUI_FRAMEWRK_TYPE>(-1));
    IAppEventBroadcaster::GetInstance().RemoveListener(L"FrameworkManagerListChanged", add);
}

TEST(ItemFactory, ADroppedPlaceholderBecomesABarOfTheUser) {
    Application app;
    std::wstring firedGuid;
    // The listener appends the GUID of event 4 to the text that is passed as its third argument.
    // Because it appends, a second event would make the comparison below fail, so this also checks
    // that resolving "save" sends none.
    app.manager.GetInterface<_ICmnUI_EventMgr>()->AddListener(
        [](UINT event, LPARAM guid, LPARAM text) {
            if (event == 4) *reinterpret_cast<std::wstring*>(text) += reinterpret_cast<const wchar_t*>(guid);
        },
        reinterpret_cast<LPARAM>(&firedGuid));
    EXPECT_EQ(app.Factory().ResolveItemGuid(L"save"), L"save");
    // This GUID stands for a placeholder. To resolve it means to create something new: a flyout
    // item in the document of the user, and the bar that the item opens.
    const WCmnUI_Guid item = app.Factory().ResolveItemGuid(L"BC6D3E54-d8cd-449a-aa61-cd442d6617eb");
    EXPECT_EQ(item, firedGuid.c_str());
    const WXmlNode node =
        app.UserDoc().GetRootNode().GetNode(WXPath::Format(L"items/itemData[@guid='%s']", item.GetString()));
    EXPECT_EQ(node.Attribute(L"@type").GetString(), L"flyout");
    WCmnUI_ToolBarData* bar =
        app.manager.GetBarDataMgr()->FindBarData(node.Attribute(L"@flyoutBarRef").GetString(), app.Root());
    ASSERT_TRUE(bar);
    EXPECT_TRUE(bar->IsFlyout());
    EXPECT_EQ(bar->GetState(), WCmnUI_ToolBarData::UserBar);
}

TEST(ItemFactory, CreatesButtonsThatShowPanels) {
    Application app;
    // Only a panel can get a toggle button. The factory returns false for a button and for an
    // unknown GUID.
    EXPECT_TRUE(app.Factory().CreateToggleItem(L"panel"));
    EXPECT_FALSE(app.Factory().CreateToggleItem(L"save"));
    EXPECT_FALSE(app.Factory().CreateToggleItem(L"missing"));
    // The GUID of the button is derived from that of the panel: "panel" gives
    // "panel_ToggleButton". Its check state is bound to the panel, and its caption is copied from
    // it.
    const WXmlNode button =
        app.UserDoc().GetRootNode().GetNode(L"items/itemData[@guid='panel_ToggleButton']");
    EXPECT_EQ(button.Attribute(L"@check").GetString(), L"*Docker('panel')");
    EXPECT_EQ(button.Attribute(L"@userCaption").GetString(), L"Colors");
}

TEST(ItemFactory, CreatesEntriesOfGeneratedMenus) {
    Application app;
    const auto entry = [&](unsigned command, const wchar_t* caption, unsigned flags) {
        return app.Factory().GetPlaceholderItem(app.Root(), command, 0, caption, L"", L"", L"", flags);
    };
    // With the flag 0x800, an entry without a caption gets a fixed GUID. Without the flag, a
    // missing caption is an error, which is thrown as a text.
    EXPECT_EQ(entry(5, L"", 0x800), L"266435b4-6e53-460f-9fa7-f45be187d400");
    EXPECT_THROW(entry(5, L"", 0), Str);
    const WCmnUI_Guid made = entry(5, L"Recent", 0);
    EXPECT_EQ(app.Caption(made), L"Recent");
    // The command ~0u is not kept: with the flag 0x10 the entry gets the command 57534.
    EXPECT_EQ(app.Root()->GetGIPMgr()->GetItemProperties(entry(~0u, L"More", 0x10)).GetCommandId(), 57534u);
}

TEST(ItemFactory, CreatesAndRemovesHostedControls) {
    Application app;
    const WCmnUI_Guid hosted = app.Factory().CreateHostedItem(L"Viewer", L"Tools.Views");
    const WXPath path = WXPath::Format(L"items/itemData[@guid='%s']", hosted.GetString());
    // The attribute joins both arguments in reverse order: "Viewer" and "Tools.Views" become
    // "Tools.Views,Viewer".
    EXPECT_EQ(app.UserDoc().GetRootNode().GetNode(path).Attribute(L"@hostedType").GetString(),
              L"Tools.Views,Viewer");
    EXPECT_TRUE(app.Factory().RemoveHostedItem(hosted));
    EXPECT_FALSE(app.UserDoc().GetRootNode().DoesNodeExist(path));
    EXPECT_TRUE(app.Factory().RemoveHostedItem(L"save")) << "the user's document does not have this item";
}

TEST(ItemFactory, AnItemReplacesAControlOfADialog) {
    Application app;
    CWnd dialog, control;
    dialog.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_VISIBLE, CRect(0, 0, 200, 100), nullptr,
                    0);
    control.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_CHILD | WS_VISIBLE, CRect(10, 10, 90, 40),
                     &dialog, 5);
    // The dialog has no child with the id 6, so there is nothing to replace.
    EXPECT_FALSE(app.Factory().ReplaceDlgItem(&dialog, 6, L"save", nullptr, 0));
    ASSERT_TRUE(app.Factory().ReplaceDlgItem(&dialog, 5, L"save", nullptr, 0));
    // The item takes over the id of the control, so code that looks for the id 5 finds the item.
    auto* const item = dynamic_cast<_ICmnUI_UIItem*>(app.Factory().GetDlgUIItem(5, &dialog));
    ASSERT_TRUE(item);
    EXPECT_FALSE(item->GetLayoutRect().IsRectEmpty())
        << "the item needs a rectangle, although there is no layout";
    EXPECT_EQ(app.Factory().GetDlgUIItemByGuid(L"save", &dialog), item);
    const WCmnUI_Guid other = app.Factory().CreateDynamicCommandItem(L"Run", L"Macros");
    // This GUID belongs to an existing command, but no item in the dialog shows it.
    EXPECT_FALSE(app.Factory().GetDlgUIItemByGuid(other, &dialog));
    // Destroys the dialog together with its child windows while the framework manager still
    // exists.
    dialog.DestroyWindow();
}
