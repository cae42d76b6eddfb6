// What closes, and who has the keyboard, once somebody has used something: each gesture of the table below,
// in each place. One gesture:
//
//     test_frames --gtest_filter='Places/*' TMS_GESTURE='a command in a menu'

#include "binding/IDataContext.h"
#include "binding/List.h"
#include "buttons/IFlyoutConductor.h"
#include "containers/DockItem.h"
#include "containers/ICompositeItem.h"
#include "core/AppFramework.h"
#include "frames/MFCPopupDialogVisual.h"
#include "frames/MainFrame.h"
#include "frames/tests/framework.h"
#include "items/UIItemContainerWnd.h"
#include "platform/bindery/provider.h"
#include "platform/mfc/application.h"
#include "platform/utils/preferences.h"
#include "platform/windows/desktop.h"

using Str = TmsStringT<wchar_t>;

namespace {

class AfterUseDS : public DataSource<AfterUseDS> {
public:
    AfterUseDS() {
        for (const wchar_t* const word : {L"pear", L"apple", L"cherry"}) words.AddItem(word);
    }
    void FillDataSourceMap() {
        RegisterProperty<&AfterUseDS::GetWords>(L"Words");
        RegisterIntProperty<&AfterUseDS::IsAtStep>(L"Step");
    }
    void ShowStep(bool show) {
        isAtStep = show;
        UpdateListeners(L"Step");
    }

private:
    WCmnUI_List GetWords() { return words; }
    int IsAtStep() const { return isAtStep; }
    WCmnUI_List words;
    bool isAtStep = false;
};
const DataSourceFactory<AfterUseDS> afterUseFactory(L"frame");

// All that one can use stands in the place, and again in the menu and the pop-up that open from there.
constexpr const wchar_t* usedDocument =
    LR"xml(
<items><controlResources><toolbar locked="0" hidden="0"/><menu locked="0" hidden="0"/></controlResources>
  <itemData guid="drawing" type="editBox"/>
  <itemData guid="run" type="button" userCaption="Run"/><itemData guid="tick" type="checkButton" userCaption="Tick"/>
  <itemData guid="still" type="button" userCaption="Still" focusStyle="noThrow"/>
  <itemData guid="menu" type="flyout" userCaption="Menu" flyoutBarRef="commands"/>
  <itemData guid="drop" type="dropDownDlgBtn" userCaption="Drop" dropDownRef="pop-up"/>
  <itemData guid="refers" type="button" userCaption="Refers" popupRef="pop-up"/>
  <itemData guid="pair" type="buttonFlyoutPair" userCaption="Pair" dropDownRef="pop-up"/>
  <itemData guid="combo" type="comboBox" length="80" items="*Bind(DataSource=AfterUseDS;Path=Words)"/>
  <itemData guid="throws" type="comboBox" length="80" focusStyle="throwOnCommit" items="*Bind(DataSource=AfterUseDS;Path=Words)"/>
  <itemData guid="spin" type="spinner" length="80"/><itemData guid="field" type="editBox" length="80"/>
  <itemData guid="rows" type="comboBoxExEx" length="80" items="*Bind(DataSource=AfterUseDS;Path=Words)"/>
  <itemData guid="first" type="editBox"/><itemData guid="kept" type="editBox"/>
  <itemData guid="m-run" type="button" userCaption="Run"/><itemData guid="m-tick" type="checkButton" userCaption="Tick"/>
  <itemData guid="m-menu" type="flyout" userCaption="More" flyoutBarRef="more"/>
  <itemData guid="s-run" type="button" userCaption="Run"/>
  <itemData guid="p-run" type="button" userCaption="Run"/><itemData guid="p-tick" type="checkButton" userCaption="Tick"/>
  <itemData guid="p-still" type="button" userCaption="Still" focusStyle="noThrow"/>
  <itemData guid="p-spin" type="spinner" length="80"/><itemData guid="p-menu" type="flyout" userCaption="Menu" flyoutBarRef="commands"/>
</items>
<views><viewTemplate guid="view" category="document"><item guidRef="drawing" dock="top"/></viewTemplate></views>
<dialogs><dialog guid="dialog" modeless="true"><container itemFace="textOnly">%s</container></dialog>
  <dialog guid="pop-up" popUp="true"><container itemFace="textOnly" minItemWidth="120"><item guidRef="p-run" dock="top"/>
    <item guidRef="p-tick" dock="top"/><item guidRef="p-still" dock="top"/><item guidRef="p-spin" dock="top"/>
    <item guidRef="p-menu" dock="top"/></container></dialog></dialogs>
<dockers><dockerData guid="panel"><container itemFace="textOnly">
  <container dock="top" visible="*Bind(DataSource=AfterUseDS;Path=Step)"><item guidRef="first" dock="top"/></container>
  <container dock="top" focusStyle="noThrow"><item guidRef="kept" dock="top"/></container>%s</container></dockerData></dockers>
<commandBars>
  <commandBarData guid="bar" type="toolbar"><toolbar itemFace="textOnly">%s</toolbar></commandBarData>
  <commandBarData guid="commands" type="menu" flyout="true"><menu><item guidRef="m-run"/><item guidRef="m-tick"/>
    <item guidRef="m-menu"/></menu></commandBarData>
  <commandBarData guid="more" type="menu" flyout="true"><menu><item guidRef="s-run"/></menu></commandBarData>
</commandBars>
<containers><container guid="layout">
  <dockHost guid="bars" orientation="vertical" categories="toolbar,toolbar+palette" contentNode="true" dock="fill">
    <dockHost guid="row" orientation="horizontal" categories="toolbar" dock="top"><toolbar guidRef="bar" dock="left"/></dockHost>
    <dockHost guid="panels" orientation="horizontal" categories="host+view+docker" dock="fill">
      <dockHost guid="documents" orientation="horizontal" categories="host+view+document" dock="fill">%s</dockHost>
    </dockHost>
  </dockHost></container></containers>
<frame caption="Writer"><templates>
    <frame category="view+sdi" caption="Writer"><container guidRef="layout"/></frame>
    <frame category="toolbar"><container guid="bar-layout" dock="fill" contentNode="true"/></frame>
    <viewHost category="view+docker" tabString="1" titleBar="1"/></templates>
  <container guid="Framework_MainFrame-layout">%s</container>
</frame>)xml";

constexpr const wchar_t* bar = L"bar";
constexpr const wchar_t* panel = L"panel";
constexpr const wchar_t* dialog = L"dialog";

struct UsedPlace {
    const char* name;
    const wchar_t* kind;
    bool hasDocument = true, floats = false, hasOwnFrame = false;
};
void PrintTo(const UsedPlace& place, std::ostream* out) { *out << place.name; }

struct FrameMode {
    explicit FrameMode(bool isSingle) { WCmnUI_AppFramework::SetSingleDocumentMode(isSingle); }
    ~FrameMode() { WCmnUI_AppFramework::SetSingleDocumentMode(false); }
};

class AfterUseTest : public FrameMode, public FramesTest, public testing::WithParamInterface<UsedPlace> {
public:
    AfterUseTest() : FrameMode(GetParam().hasOwnFrame) {
        manager.GetDataContext()->AddDataSource(CAppPrefManager::GetInstance().GetDataSource());
        const UsedPlace& place = GetParam();
        const auto contentOf = [&](const wchar_t* kind) {
            Str items;
            if (place.kind != kind) return items;
            for (const wchar_t* const each : {L"run", L"tick", L"still", L"menu", L"drop", L"refers", L"pair",
                                              L"combo", L"throws", L"spin", L"field", L"rows"})
                items += Str::Format(L"<item guidRef='%s'%s/>", each, kind == bar ? L"" : L" dock='top'");
            return items;
        };
        const wchar_t* const hosts = L"<viewHost guid='views' category='view+document' dock='fill'/>";
        Load(Str::Format(usedDocument, contentOf(dialog), contentOf(panel), contentOf(bar),
                         place.hasOwnFrame ? L"" : hosts,
                         place.hasOwnFrame ? L"" : L"<container guidRef='layout' dock='fill'/>"));
        WMainFrame* const main =
            uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                  manager.GetDataContext(), nullptr, false);
        main->Show();
        program.m_pMainWnd = main->GetVisual()->GetWindow();
        program.m_pMainWnd->SetWindowPos(nullptr, 0, 0, 1200, 800, SWP_NOZORDER | SWP_SHOWWINDOW);
        Run();
        context = manager.GetDataContext();
        if (place.hasOwnFrame) context = context->CreateChildDataContext(L"Drawing", L"view,sdiView");
        if (place.hasDocument) uiMgr.ShowView(L"view", context, L"", 0, nullptr, WFrameWindow::NoHolder());
        Run();
        frame = GetActiveWindow();
        if (place.hasDocument) document = GetFocus();
        ::SetWindowPos(frame, nullptr, 0, 0, 1200, 800, SWP_NOZORDER);
        if (place.floats) {
            auto* const item = dynamic_cast<WContainer*>(uiMgr.FindFrame(bar, context));
            uiMgr.BeginDockDrag(dynamic_cast<Framework::IDockItem*>(item->GetCompositeItem()), {});
            uiMgr.DockDragOver({200, 400});
            uiMgr.DropDockDrag({200, 400});
        }
        if (place.kind == panel) uiMgr.ShowDocker(WCmnUI_Guid(panel), context, false, nullptr);
        if (place.kind == dialog) uiMgr.ShowDialog(dialog, context);
        Run();
    }
    ~AfterUseTest() override {
        uiMgr.CloseAllFrames();
        manager.GetDataContext()->RemoveDataSource(CAppPrefManager::GetInstance().GetDataSource());
    }

    using FramesTest::Click;
    using FramesTest::Key;

    // The front one, on the screen.
    CRect Find(const wchar_t* guid) {
        CRect rect;
        for (HWND top = GetTopWindow(nullptr); top && rect.IsRectEmpty(); top = ::GetWindow(top, GW_HWNDNEXT))
            if (IsWindowVisible(top)) FindIn(top, guid, rect);
        EXPECT_FALSE(rect.IsRectEmpty()) << TmsPlatform::ToUtf8(guid);
        return rect;
    }
    void On(const wchar_t* guid) { Click(Find(guid).CenterPoint()); }
    void OnArrow(const wchar_t* guid) { Click(Find(guid).BottomRight() - CSize(6, 8)); }
    void Keys(std::initializer_list<int> keys) {
        for (const int key : keys) Key(key);
    }
    void SlipOff(const wchar_t* guid) {
        MoveTo(Find(guid).CenterPoint());
        display.PressButton();
        Run();
        MoveTo({1000, 700});
        display.ReleaseButton();
        Run();
    }
    void OnTitle() { Click({600, 8}); }
    bool IsInPanel() const { return GetParam().kind == panel; }
    void OnPanelTitle() { Click(Find(panel).TopLeft() + CSize(20, -8)); }
    void ShowStep(bool show) {
        dynamic_cast<AfterUseDS*>(manager.GetDataContext()->GetDataSource(L"AfterUseDS"))->ShowStep(show);
        Run();
    }
    // As the button beside a toolbar's items does that has opened it.
    void CloseFromFrame(const wchar_t* popup) {
        SetForegroundWindow(frame);
        ::SetFocus(frame);
        uiMgr.CloseDialog(popup, IUserInterfaceMgr::CloseWithCancel, context);
    }
    // At the edge, but not in the panel: who clicks there means that.
    void OnBlank() { Click(GetParam().kind == panel ? CPoint(300, 600) : CPoint(1190, 790)); }

    // Everything as before the next gesture.
    void Reset() {
        uiMgr.FlyoutConductor().CloseAll(true);
        uiMgr.CloseAllPopups();
        if (GetParam().kind == dialog) SetForegroundWindow(uiMgr.GetFrameHandle(dialog, context).GetWindow());
        Run(1000);  // the next click is no second one
        On(L"field");
        field = GetFocus();
        if (GetParam().kind != dialog) uiMgr.ActivateViewHostOf(L"view+document");
        Run();
    }

    bool IsIn(const wchar_t* item) {
        CRect place;
        ::GetWindowRect(GetFocus(), &place);
        return Find(item).PtInRect(place.CenterPoint());
    }
    std::string Tell() {
        int count = 0;
        for (HWND top = GetTopWindow(nullptr); top; top = ::GetWindow(top, GW_HWNDNEXT))
            count += IsWindowVisible(top) && dynamic_cast<IPopup*>(CWnd::FromHandlePermanent(top));
        const HWND window = GetFocus(), root = GetAncestor(window, GA_ROOT);
        CWnd* const top = CWnd::FromHandlePermanent(root);
        std::string who = "nobody";
        if (dynamic_cast<IPopup*>(top))
            who = "pop-up";
        else if (window == field)
            who = "field";
        else if (dynamic_cast<CDialog*>(top))
            who = "dialog";
        else if (document && (window == document || IsChild(document, window) || IsChild(window, document)))
            who = "document";
        else if (window)
            who = root == frame && window == frame ? "frame" : "place";
        return who + (count ? ", " + std::to_string(count) + " open" : "");
    }

private:
    CWinApp program;
    IDataContext* context = nullptr;
    HWND frame = nullptr, document = nullptr, field = nullptr;
};

// Who has the keyboard then: the document, unless one is in a dialog; the document in any case; or what one
// is in.
enum After { Leaves, Throws, InField, InPopup, InKept };

const struct Gesture {
    const char* name;
    After after;
    void (*make)(AfterUseTest& user);
} gestures[] = {
    {"a command", Leaves, [](AfterUseTest& user) { user.On(L"run"); }},
    {"a tick", Leaves, [](AfterUseTest& user) { user.On(L"tick"); }},
    {"a press that slips off", Leaves, [](AfterUseTest& user) { user.SlipOff(L"run"); }},
    {"a press that slips off a pair", Leaves, [](AfterUseTest& user) { user.SlipOff(L"pair"); }},
    {"arrows of a number", Leaves,
     [](AfterUseTest& user) { user.Click(user.Find(L"spin").BottomRight() - CSize(6, 7)); }},
    {"a row of a list", Leaves,
     [](AfterUseTest& user) {
         user.OnArrow(L"combo");
         user.Keys({VK_DOWN, VK_RETURN});
     }},
    {"a row that always leaves", Throws,
     [](AfterUseTest& user) {
         user.OnArrow(L"throws");
         user.Keys({VK_DOWN, VK_RETURN});
     }},
    {"Return in a field", Leaves,
     [](AfterUseTest& user) {
         user.On(L"field");
         user.Key(VK_RETURN);
     }},
    {"a command in a menu", Leaves,
     [](AfterUseTest& user) {
         user.On(L"menu");
         user.On(L"m-run");
     }},
    {"a tick in a menu", Leaves,
     [](AfterUseTest& user) {
         user.On(L"menu");
         user.On(L"m-tick");
     }},
    {"a command in a menu, by keys", Leaves,
     [](AfterUseTest& user) {
         user.On(L"menu");
         user.Keys({VK_DOWN, VK_RETURN});
     }},
    {"a command in a submenu", Leaves,
     [](AfterUseTest& user) {
         user.On(L"menu");
         user.On(L"m-menu");
         user.On(L"s-run");
     }},
    {"a menu opened twice", Leaves,
     [](AfterUseTest& user) {
         user.On(L"menu");
         user.On(L"menu");
     }},
    {"Escape in a menu", Leaves,
     [](AfterUseTest& user) {
         user.On(L"menu");
         user.Key(VK_ESCAPE);
     }},
    {"Escape in a submenu", InPopup,
     [](AfterUseTest& user) {
         user.On(L"menu");
         user.On(L"m-menu");
         user.Key(VK_ESCAPE);
     }},
    {"a menu left by a click on the title", Leaves,
     [](AfterUseTest& user) {
         user.On(L"menu");
         user.OnTitle();
     }},
    {"a menu left by a click on nothing", Leaves,
     [](AfterUseTest& user) {
         user.On(L"menu");
         user.OnBlank();
     }},
    {"a menu left by a click into a field", InField,
     [](AfterUseTest& user) {
         user.On(L"menu");
         user.On(L"field");
     }},
    {"a list left by a click into a field", InField,
     [](AfterUseTest& user) {
         user.OnArrow(L"rows");
         user.On(L"field");
     }},
    {"a click on the title of a panel", Leaves,
     [](AfterUseTest& user) {
         if (user.IsInPanel()) user.OnPanelTitle();
     }},
    {"Escape in a part that keeps the keyboard", Leaves,
     [](AfterUseTest& user) {
         if (!user.IsInPanel()) return;
         user.On(L"kept");
         user.Key(VK_ESCAPE);
     }},
    {"a step of a panel that is over", InKept,
     [](AfterUseTest& user) {
         if (!user.IsInPanel()) return;
         user.ShowStep(true);
         user.On(L"first");
         user.ShowStep(false);
     }},
    {"a command in a pop-up", Leaves,
     [](AfterUseTest& user) {
         user.On(L"drop");
         user.On(L"p-run");
     }},
    {"a command in a pop-up of a pair", Leaves,
     [](AfterUseTest& user) {
         user.OnArrow(L"pair");
         user.On(L"p-run");
     }},
    {"a tick in a pop-up that a button refers to", Leaves,
     [](AfterUseTest& user) {
         user.On(L"refers");
         user.On(L"p-tick");
     }},
    {"what keeps the keyboard, in a pop-up", InPopup,
     [](AfterUseTest& user) {
         user.On(L"drop");
         user.On(L"p-still");
     }},
    {"a number in a pop-up", InPopup,
     [](AfterUseTest& user) {
         user.On(L"drop");
         user.Click(user.Find(L"p-spin").BottomRight() - CSize(6, 7));
     }},
    {"a command in the menu of a pop-up", Leaves,
     [](AfterUseTest& user) {
         user.On(L"drop");
         user.On(L"p-menu");
         user.On(L"m-run");
     }},
    {"Escape in the menu of a pop-up", InPopup,
     [](AfterUseTest& user) {
         user.On(L"drop");
         user.On(L"p-menu");
         user.Key(VK_ESCAPE);
     }},
    {"Escape in a pop-up", Leaves,
     [](AfterUseTest& user) {
         user.On(L"drop");
         user.Key(VK_ESCAPE);
     }},
    {"a pop-up that is closed from the frame", Leaves,
     [](AfterUseTest& user) {
         user.On(L"drop");
         user.CloseFromFrame(L"pop-up");
     }},
    {"a pop-up left by a click on nothing", Leaves,
     [](AfterUseTest& user) {
         user.On(L"drop");
         user.OnBlank();
     }},
};

}  // namespace

TEST_P(AfterUseTest, TheRuleHolds) {
    const char* const only = getenv("TMS_GESTURE");
    for (const Gesture& gesture : gestures) {
        if (only && std::string_view(only) != gesture.name) continue;
        Reset();
        gesture.make(*this);
        Run(500);
        const std::string now = Tell();
        const bool isDialog = GetParam().kind == dialog;
        if (gesture.after == InPopup) {
            EXPECT_EQ(now, "pop-up, 1 open") << gesture.name;
        } else if (gesture.after == InKept) {
            EXPECT_TRUE(!IsInPanel() || IsIn(L"kept")) << gesture.name << ": " << now;
        } else if (gesture.after == InField) {
            EXPECT_EQ(now, "field") << gesture.name;
        } else if (isDialog && gesture.after != Throws) {
            EXPECT_TRUE(now == "dialog" || now == "field") << gesture.name << ": " << now;
        } else if (GetParam().hasDocument) {
            EXPECT_EQ(now, "document") << gesture.name;
        } else {
            EXPECT_TRUE(now == "place" || now == "field" || now == "frame") << gesture.name << ": " << now;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(
    Places, AfterUseTest,
    testing::Values(UsedPlace{"bar", bar}, UsedPlace{"bar without document", bar, false},
                    UsedPlace{"floating bar", bar, true, true}, UsedPlace{"panel", panel},
                    UsedPlace{"panel without document", panel, false}, UsedPlace{"dialog", dialog},
                    UsedPlace{"bar of a document's frame", bar, true, false, true},
                    UsedPlace{"panel of a document's frame", panel, true, false, true},
                    UsedPlace{"dialog of a document's frame", dialog, true, false, true}));
