// Items that generate other items: placeholders, dynamic menus, tool trays and native menus.

#include "binding/IDataContext.h"
#include "buttons/PlaceHolder.h"
#include "buttons/UIItem_MenuButton.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/BarInstance.h"
#include "core/Customize.h"
#include "core/DynamicCommandsMgr.h"
#include "core/IUIItemFactory.h"
#include "frames/Visual.h"
#include "items/IItemBundle.h"
#include "items/ItemIterator.h"
#include "items/UIItemContainer.h"
#include "platform/windows/desktop.h"
#include "tests/support/window.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

using Framework::Internal::WUIDriver;
using Str = TmsStringT<wchar_t>;

namespace {

class GeneratedTestDS : public DataSource<GeneratedTestDS> {
public:
    GeneratedTestDS() { all.insert(this); }
    ~GeneratedTestDS() override { all.erase(this); }
    void FillDataSourceMap() {
        RegisterProperty<&GeneratedTestDS::GetEntries>(L"Entries");
        RegisterProperty<&GeneratedTestDS::GetList>(L"List");
        RegisterProperty<&GeneratedTestDS::GetCollapse>(L"Collapse");
        RegisterReadWriteProperty<&GeneratedTestDS::GetCommand, &GeneratedTestDS::SetCommand>(L"Command");
        RegisterReadWriteProperty<&GeneratedTestDS::GetAsked, &GeneratedTestDS::SetAsked>(L"Asked");
        RegisterReadWriteProperty<&GeneratedTestDS::GetCheck, &GeneratedTestDS::SetCheck>(L"Check");
        RegisterReadWriteProperty<&GeneratedTestDS::GetTool, &GeneratedTestDS::SetTool>(L"Tool");
        RegisterReadWriteProperty<&GeneratedTestDS::GetPreview, &GeneratedTestDS::SetPreview>(L"Preview");
    }
    WXmlNode GetEntries() { return entries.GetRootNode(); }
    WCmnUI_PlaceHolder::EntryList GetList() { return list; }
    int GetCollapse() { return collapse; }
    unsigned GetCommand() { return 0; }
    void SetCommand(const unsigned& value) { commands.push_back(value); }
    unsigned GetAsked() { return asked; }
    void SetAsked(const unsigned& value) {
        asked = value;
        if (notifiesWhenAsked) UpdateListeners(L"Asked,Check");
    }
    int GetCheck() { return asked == checked; }
    void SetCheck(int value) {
        checked = value ? asked : 0;
        UpdateListeners(L"Check");
    }
    Str GetTool() { return tool; }
    void SetTool(const Str& value) { tool = value; }
    Str GetPreview() { return preview; }
    void SetPreview(const Str& value) { preview = value; }

    // Each context has its own data source. All return the same values, so the listeners of all are notified.
    static void NotifyListeners(const wchar_t* name) {
        for (auto* const source : all) source->UpdateListeners(name);
    }
    static inline std::set<GeneratedTestDS*> all;
    static inline WXmlDoc entries;
    static inline WCmnUI_PlaceHolder::EntryList list;
    static inline int collapse = 0;
    static inline unsigned asked = 0;
    static inline unsigned checked = 22;
    static inline bool notifiesWhenAsked = false;
    static inline std::vector<unsigned> commands;
    static inline Str tool, preview;
};
DataSourceFactory<GeneratedTestDS> generatedSource(L"frame");

constexpr const wchar_t* kGeneratedItems =
    LR"xml(
<itemData guid="run" userCaption="Run" type="button"/>
<itemData guid="macro" dynamicCommand="Blur" dynamicCategory="Macros"/>
<itemData guid="odd" userCaption="Odd" type="noSuchControl"/>
<itemData guid="holder" userCaption="Holder" type="placeHolder"
    xmlItems="*Bind(DataSource=GeneratedTestDS;Path=Entries;UpdateType=SuperImmediate)" items="*Bind(DataSource=GeneratedTestDS;Path=List)"
    invokedCmd="*Bind(DataSource=GeneratedTestDS;Path=Command;BindType=TwoWay;UpdateType=Immediate)"
    identify="*Bind(DataSource=GeneratedTestDS;Path=Asked;BindType=TwoWay;UpdateType=Immediate)"
    check="*Bind(DataSource=GeneratedTestDS;Path=Check;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="tray" userCaption="Tray" type="toolTray" collapse="*Bind(DataSource=GeneratedTestDS;Path=Collapse)"
    currentActiveOfGroup="*Bind(DataSource=GeneratedTestDS;Path=Tool;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="toolGroup" userCaption="Tools" type="toolFlyout" flyoutBarRef="tools"
    currentActiveOfGroup="*Bind(DataSource=GeneratedTestDS;Path=Tool;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="pen" userCaption="Pen" type="groupedRadioButton" identifier="Pen"
    currentActiveOfGroup="*Bind(DataSource=GeneratedTestDS;Path=Tool;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="brush" userCaption="Brush" type="groupedRadioButton" identifier="Brush"
    currentPreviewOfGroup="*Bind(DataSource=GeneratedTestDS;Path=Preview;BindType=TwoWay;UpdateType=Immediate)"
    currentActiveOfGroup="*Bind(DataSource=GeneratedTestDS;Path=Tool;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="loose" userCaption="Loose" type="groupedRadioButton" identifier="Loose"
    currentActiveOfGroup="*Bind(DataSource=GeneratedTestDS;Path=Tool;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="266435b4-6e53-460f-9fa7-f45be187d400" userCaption="-" type="separator"/>
<itemData guid="e5292643-dad7-43f7-b711-4640547a1957" userCaption="." type="button"/>)xml";
constexpr const wchar_t* kGeneratedBars =
    LR"xml(
<commandBarData guid="bar" type="toolbar"><toolbar itemFace="textOnly">
  <modeData guid="first"><item guidRef="run"/><item guidRef="%s" dock="top"/></modeData>
  <modeData guid="second"><item guidRef="run"/><item guidRef="macro"/></modeData></toolbar></commandBarData>
<commandBarData guid="tools" type="menu" flyout="true"><menu>
  <item guidRef="pen"/><item guidRef="brush"/></menu></commandBarData>
<commandBarData guid="entries" type="menu"><menu><item guidRef="run"/><item guidRef="holder"/></menu></commandBarData>)xml";

class GeneratedItemsTest : public WindowTest {
protected:
    explicit GeneratedItemsTest(const wchar_t* item = L"holder")
        : WindowTest(kGeneratedItems, Str::Format(kGeneratedBars, item)) {}
    ~GeneratedItemsTest() override {
        GeneratedTestDS::entries.LoadFromString(L"<none/>");
        GeneratedTestDS::list = {};
        GeneratedTestDS::commands.clear();
        GeneratedTestDS::checked = 22;
        GeneratedTestDS::tool = {};
        GeneratedTestDS::collapse = 0;
    }

    void NotifyListeners(const wchar_t* name) {
        GeneratedTestDS::NotifyListeners(name);
        Run();  // creates the items
        Run();  // updates the items
    }
    void SetEntries(const wchar_t* xml) {
        ASSERT_TRUE(GeneratedTestDS::entries.LoadFromString(xml));
        NotifyListeners(L"Entries");
    }
    // The GUIDs of the items that the bar shows, including generated items.
    std::vector<Str> GetItems(const WCmnUI_Guid& bar = L"bar") {
        std::vector<Str> guids;
        for (Framework::Internal::IBarInstance* const instance :
             manager.GetBarDataMgr()->GetBarInstances(bar)) {
            _ICmnUI_UIItemContainer& container = *instance->AsItemContainer();
            WCmnUI_ItemIterator items(container.GetContainerData(), container.GetCurrentModeGuid());
            items.Start();
            for (_ICmnUI_ItemBundle* bundle = nullptr; items.Next(&bundle);)
                if (bundle->IsApplicable())
                    guids.push_back(bundle->GetPrimaryItemProperties().GetGuid().GetString());
            break;
        }
        return guids;
    }
    std::wstring GetCaptions(const WCmnUI_Guid& bar = L"bar") {
        std::wstring captions;
        for (const Str& item : GetItems(bar)) {
            Str caption;
            WUIDriver().GetCaptionText(item, caption);
            captions += (captions.empty() ? L"" : L" ") + std::wstring(caption.c_str());
        }
        return captions;
    }
    Str GetItemAt(size_t index, const WCmnUI_Guid& bar = L"bar") { return GetItems(bar).at(index); }
};

class MacroCategory : public WCmnUI_DynamicCategory {
public:
    Str GetCategoryName() override { return L"Macros"; }
    Str GetCategoryId() override { return {}; }
    Str GetCommandCaption(const wchar_t*) override { return L"A name that needs some room"; }
    Str GetCommandToolTip(const wchar_t*) override { return {}; }
    Str GetCommandText(const wchar_t*) override { return {}; }
    void OnCommandUpdate(CCmdUI& state, const wchar_t*) override { state.Enable(isEnabled); }
    void OnCommandExecute(const wchar_t* command) override { run = command; }

    Str run;
    bool isEnabled = true;
};

class ToolTrayTest : public GeneratedItemsTest {
protected:
    ToolTrayTest() : GeneratedItemsTest(L"tray") {}
    void SetTool(const wchar_t* tool) {
        GeneratedTestDS::tool = tool;
        NotifyListeners(L"Tool");
    }
};

}  // namespace

TEST_F(GeneratedItemsTest, XmlEntriesFollowThePlaceholder) {
    SetEntries(
        LR"xml(<list><itemData text="One" placeholderCommandID="11" icon="star"/>
                   <itemData text="Two" placeholderCommandID="22"/><itemData guid="run"/></list>)xml");
    ASSERT_EQ(GetCaptions(), L"Run Holder One Two Run");
    Str icon;
    Get(GetItemAt(2))->GetIcon(icon);
    EXPECT_EQ(icon, L"star") << "may be the name of a picture in the image list of the placeholder";
    EXPECT_EQ(Get(GetItemAt(3))->GetDockPanelPosition().side, CMNUI_DOCK_TOP)
        << "docked like the placeholder";
    EXPECT_EQ(Get(GetItemAt(2))->GetCheckState(), 0);
    EXPECT_EQ(Get(GetItemAt(3))->GetCheckState(), 1);
    Click(Center(GetItemAt(2)));
    EXPECT_EQ(GeneratedTestDS::commands, std::vector{11u});
    EXPECT_EQ(Get(GetItemAt(2))->GetCheckState(), 1) << "a click changes the check mark of this entry";

    const Str former = GetItemAt(2);
    IDataContext* const context = Get(former)->GetDataContext();
    SetEntries(L"<list><itemData text='Three'/></list>");
    ASSERT_EQ(GetCaptions(), L"Run Holder Three");
    WCmnUI_GlobalItemProperties* properties = nullptr;
    EXPECT_FALSE(context->GetGIPMgr()->FindItemProperties(former, properties, false))
        << "the definition of a replaced entry is deleted";

    _ICmnUI_UIItemContainer& bar = *Get(L"run")->GetItemContainer();
    bar.RemoveItem(bar.GetCurrentModeGuid(), 1, 1);
    Run();
    EXPECT_EQ(GetCaptions(), L"Run") << "the entries are removed together with their placeholder";
}

TEST_F(GeneratedItemsTest, EntriesScaleWithTheScreen) {
    SetEntries(L"<list><itemData text='An entry of some length'/></list>");
    const auto width = [&] {
        CRect rect;
        WUIDriver().GetItemScreenRect(L"bar", GetItemAt(2), rect);
        return rect.Width();
    };
    const int before = width();
    const std::vector<DisplayMonitor> former = display.GetMonitors();
    std::vector<DisplayMonitor> monitors = former;
    for (DisplayMonitor& monitor : monitors) monitor.dpi = 192;
    display.SetMonitors(monitors);
    Run();
    EXPECT_NEAR(width(), 2 * before, 4);
    display.SetMonitors(former);
}

TEST_F(GeneratedItemsTest, SelectedEntryStaysSelectedWhenTheListChanges) {
    const std::pair<unsigned, const wchar_t*> cases[] = {
        {11,
         L"<list><itemData text='Two' placeholderCommandID='22'/><itemData text='One' "
         L"placeholderCommandID='11'/></list>"},
        {12,
         L"<list><itemData text='Two' placeholderCommandID='11'/><itemData text='One' "
         L"placeholderCommandID='12'/></list>"}};
    for (const auto& [command, changed] : cases) {
        SetEntries(L"<list><itemData text='One' placeholderCommandID='11'/></list>");
        uiMgr.ShowFlyoutMenu(L"entries", {300, 200}, manager.GetDataContext(), {});
        Run();
        for (int i = 0; i < 2; ++i) Key(VK_DOWN);
        SetEntries(changed);
        Key(VK_RETURN);
        EXPECT_EQ(std::exchange(GeneratedTestDS::commands, {}), std::vector{command});
    }
}

TEST_F(GeneratedItemsTest, EntriesAreReplacedAfterTheMouseIsReleased) {
    SetEntries(L"<list><itemData text='One' placeholderCommandID='11'/></list>");
    display.MovePointer(Center(GetItemAt(2)));
    display.PressButton();
    Run();
    SetEntries(L"<list><itemData text='Two' placeholderCommandID='22'/></list>");
    EXPECT_EQ(GetCaptions(), L"Run Holder One");
    display.ReleaseButton();
    Run();
    EXPECT_EQ(GeneratedTestDS::commands, std::vector{11u});
    Run();
    EXPECT_EQ(GetCaptions(), L"Run Holder Two");
}

// The program numbers its entries by position.
TEST_F(GeneratedItemsTest, PressedEntryRunsUnderItsNewNumber) {
    const auto listEntries = [this](std::initializer_list<const wchar_t*> captions) {
        std::wstring xml = L"<list>";
        int position = 0;
        for (const wchar_t* const caption : captions)
            xml += std::wstring(L"<itemData text='") + caption + L"' placeholderCommandID='" +
                   std::to_wstring(++position) + L"'/>";
        SetEntries((xml + L"</list>").c_str());
    };
    const struct {
        std::initializer_list<const wchar_t*> changed;
        std::vector<unsigned> commands;
    } cases[] = {{{L"New", L"One", L"Two", L"Three"}, {3}},
                 {{L"Two", L"Three"}, {1}},
                 {{L"One", L"Three"}, {}},
                 {{L"One", L"Two (50 %)", L"Three"}, {2}}};
    for (const auto& [changed, commands] : cases) {
        listEntries({L"One", L"Two", L"Three"});
        display.MovePointer(Center(GetItemAt(3)));
        display.PressButton();
        Run();
        listEntries(changed);
        display.ReleaseButton();
        Run();
        EXPECT_EQ(std::exchange(GeneratedTestDS::commands, {}), commands);
    }
}

TEST_F(GeneratedItemsTest, EntryShownElsewhereIsNotDeleted) {
    SetEntries(L"<list><itemData text='One'/></list>");
    const Str one = GetItemAt(2);
    _ICmnUI_UIItemContainer& bar = *Get(L"run")->GetItemContainer();
    // Inserts the item a second time, as the overflow pop-up does with items that do not fit on a bar.
    ASSERT_EQ(bar.InsertGeneratedItem(bar.GetCurrentModeGuid(), one, Get(one)->GetDataContext(), 0), 0);
    SetEntries(L"<list><itemData text='Two'/></list>");
    EXPECT_EQ(GetCaptions(), L"One Run Holder Two");
}

TEST_F(GeneratedItemsTest, SourceMayNotifyListenersWhenAnEntryIsIdentified) {
    GeneratedTestDS::notifiesWhenAsked = true;
    SetEntries(
        L"<list><itemData text='One' placeholderCommandID='11'/><itemData text='Two' "
        L"placeholderCommandID='22'/></list>");
    Run();
    EXPECT_EQ(Get(GetItemAt(2))->GetCheckState(), 0);
    EXPECT_EQ(Get(GetItemAt(3))->GetCheckState(), 1);
    uiMgr.OnIdleUpdate();
    MSG message;
    EXPECT_FALSE(PeekMessageW(&message, nullptr, 0, 0, PM_NOREMOVE))
        << "an update must not request another update";
    GeneratedTestDS::notifiesWhenAsked = false;
}

TEST_F(GeneratedItemsTest, ListEntriesFollowThePlaceholder) {
    GeneratedTestDS::list().push_back({11, L"One", false, false, true, L"", {}, L""});
    GeneratedTestDS::list().push_back(WCmnUI_PlaceholderContentData(L"run"));
    GeneratedTestDS::list().push_back({33, L"Three", false, false, true, L"", {}, L""});
    NotifyListeners(L"List");
    ASSERT_EQ(GetCaptions(), L"Run Holder One Run Three");
    Click(Center(GetItemAt(4)));
    EXPECT_EQ(GeneratedTestDS::commands, std::vector{33u});

    for (const unsigned command : {44u, 55u}) {
        GeneratedTestDS::list = {};
        GeneratedTestDS::list().push_back({command, L"Own", false, false, true, L"", L"own", L""});
        NotifyListeners(L"List");
        Click(Center(L"own"));
        EXPECT_EQ(GeneratedTestDS::commands.back(), command) << "an entry with its own GUID";
    }
}

TEST_F(GeneratedItemsTest, ItemsThatTheUserPutsBetweenTheEntriesStay) {
    SetEntries(L"<list><itemData text='One'/><itemData text='Two'/></list>");
    _ICmnUI_UIItemContainer& bar = *Get(L"run")->GetItemContainer();
    ASSERT_EQ(bar.InsertItem(bar.GetCurrentModeGuid(), L"run", WXmlNode(), 3, 0, false), 3);
    SetEntries(L"<list><itemData text='Three'/></list>");
    EXPECT_EQ(GetCaptions(), L"Run Holder Three Run");
}

TEST_F(GeneratedItemsTest, EntriesInAPanelStayBehindThePlaceholder) {
    WXmlDoc panel;
    panel.LoadFromString(
        L"<dialog guid='panel' modeless='true'><container guid='inside'><item guidRef='holder' dock='top'/>"
        L"<item guidRef='run' dock='top'/></container></dialog>");
    manager.GetFrameWorkMgrPriv()
        ->GetAppUIConfig()
        .GetDoc()
        .GetRootNode()
        .GetNode(L"/uiConfig/dialogs")
        .Graft(panel.GetRootNode());
    uiMgr.ShowDialog(L"panel", manager.GetDataContext());
    SetEntries(L"<list><itemData text='One'/><itemData text='Two'/></list>");
    IElement& frame = *uiMgr.FindFrame(L"panel", manager.GetDataContext());
    auto& run = dynamic_cast<_ICmnUI_ItemBundle&>(*frame.FindElement(L"run", true, true)->GetVisual());
    _ICmnUI_UIItemContainer& container = *run.GetContainer();
    const auto getCaptions = [&] {
        std::wstring captions;
        WCmnUI_ItemIterator items(container.GetContainerData(), L"");
        items.Start();
        for (_ICmnUI_UIItem* item = nullptr; items.NextItem(&item, true);) {
            Str caption;
            item->GetCaptionText(caption);
            captions += std::wstring(caption.c_str()) + L" ";
        }
        return captions;
    };
    EXPECT_EQ(getCaptions(), L"Holder One Two Run ");
    for (const wchar_t* const hidden : {L"run", L"holder"}) {
        IElement& element = *frame.FindElement(hidden, true, true);
        element.Hide();
        Run();
        element.Show();
        Run();
        EXPECT_EQ(getCaptions(), L"Holder One Two Run ") << hidden;
    }
    SetEntries(L"<list><itemData text='Three'/></list>");
    EXPECT_EQ(getCaptions(), L"Holder Three Run ");
}

TEST_F(GeneratedItemsTest, EntriesStayInTheModeOfThePlaceholder) {
    _ICmnUI_UIItemContainer& bar = *Get(L"run")->GetItemContainer();
    SetEntries(L"<list><itemData text='One'/></list>");
    bar.SetCurrentMode(L"second");
    SetEntries(L"<list><itemData text='Two'/></list>");
    EXPECT_EQ(GetItems(), (std::vector<Str>{L"run", L"macro"}));
    bar.SetCurrentMode(L"first");
    EXPECT_EQ(GetCaptions(), L"Run Holder Two");
}

TEST_F(GeneratedItemsTest, MacrosShowTheCaptionOfTheirCategory) {
    Get(L"run")->GetItemContainer()->SetCurrentMode(L"second");
    Run();
    const int width = Get(L"macro")->GetLayoutRect().Width();

    MacroCategory category;
    manager.SetAvailableFeatures(CMNUI_DYNAMIC_COMMANDS_MGR);
    auto* const commands = manager.GetInterface<_ICmnUI_DynamicCommandsMgr>();
    commands->AddCategory(&category);
    Run();
    EXPECT_GT(Get(L"macro")->GetLayoutRect().Width(), width) << "the category returns a long caption";
    Get(L"macro")->SetButtonBasicStyle(ItemFace_Image);
    Run();
    EXPECT_GT(Get(L"macro")->GetLayoutRect().Width(), width) << "the caption replaces the missing icon";
    Click(Center(L"macro"));
    EXPECT_EQ(category.run, L"") << "the command runs after the click was handled";
    commands->RunPendingCommand();
    EXPECT_EQ(category.run, L"Blur");

    category.run = {};
    category.isEnabled = false;
    display.Click(Center(L"macro"));
    display.Run();
    commands->RunPendingCommand();
    EXPECT_EQ(category.run, L"") << "disabled since the last update of the bar";
}

TEST_F(GeneratedItemsTest, SubmenuEntriesInvokeThePlaceholder) {
    SetEntries(
        LR"xml(<list><itemData text="More"><container><itemData text="One" placeholderCommandID="11"/>
                   <itemData text="Deeper"><container><itemData text="Two" placeholderCommandID="22"/></container></itemData>
                   </container></itemData></list>)xml");
    ASSERT_EQ(GetCaptions(), L"Run Holder More");
    const auto open = [this](const Str& item, const Str& bar) {
        MoveTo(Center(item, bar), 1000);
        if (!IsOpen(item, bar)) Click(Center(item, bar));
        Str subBar;
        WUIDriver().GetSubBar(item, subBar);
        return subBar;
    };
    const Str more = open(GetItemAt(2), L"bar");
    ASSERT_EQ(GetCaptions(more), L"One Deeper");
    const Str deeper = open(GetItemAt(1, more), more);
    ASSERT_EQ(GetCaptions(deeper), L"Two");
    Click(Center(GetItemAt(0, deeper), deeper));
    EXPECT_EQ(GeneratedTestDS::commands, std::vector{22u});
}

TEST_F(GeneratedItemsTest, NativeMenusKeepTheirCommandIds) {
    SetEntries(L"<list><itemData text='One'/><itemData guid='266435b4-6e53-460f-9fa7-f45be187d400'/></list>");
    UINT first = 0;
    for (int i = 0; i < 4000; ++i) {
        const HMENU menu = CreatePopupMenu();
        ASSERT_TRUE(Get<WCmnUI_UIItem>(L"holder")->AddNativeMenuEntries(menu));
        ASSERT_EQ(GetMenuItemCount(menu), 2);
        if (!i) first = GetMenuItemID(menu, 0);
        ASSERT_EQ(GetMenuItemID(menu, 0), first);
        DestroyMenu(menu);
    }
    EXPECT_NE(first, 0u);
}

TEST_F(GeneratedItemsTest, NativeMenuOpensAsFlyout) {
    const auto& creators = Framework::UI::Experimental::GetUIItemCreators();
    auto& factory = *manager.GetInterface<_ICmnUI_UIItemFactory>();

    manager.GetDataContext()->GetGIPMgr()->GetItemProperties(L"odd").SetCommandId(7702);
    SetEntries(L"<list><itemData text='Data' placeholderCommandID='7701'/></list>");

    CMenu menu, inner;
    menu.CreatePopupMenu();
    inner.CreatePopupMenu();
    menu.AppendMenu(MF_STRING, 7701, L"One");
    menu.AppendMenu(MF_STRING, 7702, L"Odd");
    menu.AppendMenu(MF_STRING | MF_CHECKED, 7703, L"Three");
    menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(inner.m_hMenu), L"More");
    inner.AppendMenu(MF_STRING, 7704, L"Four");

    const WCmnUI_Guid button =
        factory.CreateTemporaryItem(creators.menuButton, 57534, L"Native", L"", L"", L"");
    _ICmnUI_UIItemContainer& bar = *Get(L"run")->GetItemContainer();
    ASSERT_EQ(bar.InsertGeneratedItem(bar.GetCurrentModeGuid(), button, manager.GetDataContext(), 1), 1);
    Get(button)->SetSubMenu(menu);
    Run();

    // Opens the menu of the item, and returns the GUID of the bar that was generated for this menu.
    const auto open = [&](const Str& item, const Str& from) {
        Get(item, from)->EnableItem(1);  // usually done by the window that handles the command
        display.Click(Center(item, from));
        display.Run(1000);
        Str shown;
        const Str frame = Get<WCmnUI_UIItem_MenuButton>(item, from)->GetPopupName();
        if (IElement* const flyout = uiMgr.FindFrame(frame, manager.GetDataContext()))
            flyout->Walk([&](IElement* element) {
                if (!manager.GetBarDataMgr()->GetBarInstances(element->GetId()).empty())
                    shown = element->GetId();
                return true;
            });
        return shown;
    };
    const Str flyout = open(button, L"bar");
    ASSERT_EQ(GetCaptions(flyout), L"One Three More") << "an item of unknown type is left out";
    EXPECT_EQ(GetCaptions(), L"Run Native Holder Data") << "the data source uses the same id for its entry";
    EXPECT_EQ(Get(GetItemAt(0, flyout), flyout)->GetCheckState(), 0);
    EXPECT_EQ(Get(GetItemAt(1, flyout), flyout)->GetCheckState(), 1);
    EXPECT_EQ(GetCaptions(open(GetItemAt(2, flyout), flyout)), L"Four");

    EXPECT_EQ(manager.GetBarDataMgr()->GetTemporaryBarGuids().size(), 2u);
    for (int i = 0; i < 2; ++i) {
        uiMgr.FlyoutConductor().CloseAll(false);
        Run();
        open(button, L"bar");
        EXPECT_EQ(manager.GetBarDataMgr()->GetTemporaryBarGuids().size(), 1u)
            << "the bars of closed menus are deleted";
    }
}

TEST_F(ToolTrayTest, ShowsTheToolsOfTheActiveGroup) {
    SetTool(L"Brush");
    ASSERT_EQ(GetCaptions(), L"Run Tray - Pen Brush . . . . . .");
    SetTool(L"Loose");
    ASSERT_EQ(GetCaptions(), L"Run Tray - Loose . . . . . . .");
    SetTool(L"Nobody");
    ASSERT_EQ(GetCaptions(), L"Run Tray - . . . . . . . .");
    GeneratedTestDS::collapse = 1;
    NotifyListeners(L"Collapse");
    ASSERT_EQ(GetCaptions(), L"Run Tray");
}

TEST_F(ToolTrayTest, PreviewEndsWhenTheToolIsRemoved) {
    SetTool(L"Brush");
    MoveTo(Center(L"brush"));
    EXPECT_EQ(GeneratedTestDS::preview, L"Brush");
    SetTool(L"Loose");
    EXPECT_EQ(GeneratedTestDS::preview, L"");
}

TEST_F(ToolTrayTest, TrayShowsItsOwnFaceWhileCustomizing) {
    SetTool(L"Brush");
    const std::wstring tools = GetCaptions();
    for (const bool customizes : {true, false}) {
        Framework::Internal::Customize().SetCustomizing(customizes);
        Run();
        Run();
        EXPECT_EQ(GetCaptions(), customizes ? L"Run Tray" : tools);
        EXPECT_EQ(Get(L"tray")->GetLayoutRect().IsRectEmpty(), !customizes);
        uiMgr.OnIdleUpdate();
        MSG message;
        EXPECT_FALSE(PeekMessageW(&message, nullptr, 0, 0, PM_NOREMOVE))
            << "a layout must not request another layout";
    }
}
