// What a program does with the library, through the exported headers alone.

#include "include/Automation.h"
#include "include/Bindings.h"
#include "include/Customization.h"
#include "include/DataSources.h"
#include "include/Functions.h"
#include "include/HostServices.h"
#include "include/ListValues.h"
#include "include/Popups.h"
#include "platform/resources.h"
#include "tests/support/program.h"

namespace {

using Str = TmsStringT<wchar_t>;
using Framework::Internal::Customize;
using Framework::Internal::WUIDriver;

// The program's data: one for the frame, and one for each drawing.
class PaintDS : public DataSource<PaintDS> {
public:
    void FillDataSourceMap() {
        RegisterReadWriteProperty<&PaintDS::GetWidth, &PaintDS::SetWidth>(L"Width");
        RegisterReadWriteProperty<&PaintDS::GetFilled, &PaintDS::SetFilled>(L"Filled");
        RegisterProperty<&PaintDS::GetTitle>(L"Title");
        RegisterProperty<&PaintDS::GetSwatches>(L"Swatches");
        RegisterMethod<&PaintDS::OnSave>(L"OnSave");
        RegisterMethod<&PaintDS::OnDragOver>(L"OnDragOver");
        RegisterMethod<&PaintDS::OnDrop>(L"OnDrop");
    }

    int GetWidth() { return width; }
    void SetWidth(int newWidth) {
        width = newWidth;
        UpdateListeners(L"Width");
    }
    int GetFilled() { return filled; }
    void SetFilled(int newFilled) {
        filled = newFilled;
        UpdateListeners(L"Filled");
    }
    Str GetTitle() { return L"Sketch"; }
    WXmlNode GetSwatches() {
        document.LoadFromString(L"<container><itemData guid='red' text='Red'/></container>");
        return document.GetRootNode();
    }
    void OnSave() { ++saved; }
    void OnDragOver(Framework::DropDataPtr data) { data->effect = data->data.Has(L"Color") ? 1 : 2; }
    void OnDrop(Framework::DropDataPtr data) {
        for (const BYTE byte : data->data.Get(L"Color")) dropped += static_cast<wchar_t>(byte);
        data->effect = DROPEFFECT_COPY;
    }

    int width = 3, filled = 0;
    int saved = 0;
    std::wstring dropped;

private:
    WXmlDoc document;
};
DataSourceFactory<PaintDS> paintSourceFactory(L"frame,view");

PaintDS& PaintOf(IDataContext* context) { return *Framework::FindDataSource<PaintDS>(context); }

constexpr char paintDocument[] = R"xml(
<items>
  <controlResources><toolbar locked="0" hidden="0"/><menu locked="0" hidden="0"/></controlResources>
  <itemData guid="save" type="button" caption="*Bind(DataSource=PaintDS;Path=Title)" onInvoke="*Bind(DataSource=PaintDS;Path=OnSave;UpdateType=Immediate)"/>
  <itemData guid="filled" type="checkButton" caption="Filled" check="*Bind(DataSource=PaintDS;Path=Filled;BindType=TwoWay;UpdateType=Immediate)"/>
  <itemData guid="colors" type="paletteGrid" items="*Bind(DataSource=PaintDS;Path=Swatches)" onDragOver="*Bind(DataSource=PaintDS;Path=OnDragOver;UpdateType=Immediate)" onDrop="*Bind(DataSource=PaintDS;Path=OnDrop;UpdateType=Immediate)"/>
  <itemData guid="266435b4-6e53-460f-9fa7-f45be187d400" type="separator"/>
  <itemData guid="entries" type="placeHolder" xmlItems="*Bind(DataSource=PopupMenuDS;Path=Items)" invokedCmd="*I2U(*Bind(DataSource=PopupMenuDS;Path=InvokeCmd;BindType=TwoWay;UpdateType=Immediate))" imageList="*Bind(DataSource=PopupMenuDS;Path=Images)" useCheckIdentify="0" addSeparator="0"/>
  <itemData guid="zoom" type="button" caption="Zoom"/>
  <itemData guid="hint" type="statusText" text="Drag a colour here"/>
</items>
<commandBars>
  <commandBarData guid="bar" type="toolbar"><toolbar><item guidRef="save"/><item guidRef="filled"/></toolbar></commandBarData>
  <commandBarData guid="723cb45f-0047-78ad-4b2b-a52c11ac5c9f" type="menu" flyout="true"><menu><item guidRef="entries"/></menu></commandBarData>
</commandBars>
<shortcutKeyTables><table tableID="main"><keySequence itemRef="save"><key ctrl="true">s</key></keySequence></table></shortcutKeyTables>
<dialogs><dialog guid="tip" popUp="true"><container guid="tip-content"><item guidRef="hint"/></container></dialog></dialogs>
<frame><container guid="main"><toolbar guidRef="bar" dock="top"/><item guidRef="colors" dock="fill"/></container></frame>)xml";

class HostTest : public testing::Test {
protected:
    ~HostTest() override { display.Reset(); }

    void Run(const std::function<void()>& work) {
        Program program(programInfo + std::string(paintDocument));
        EXPECT_EQ(program.Run([&] {
            context = GetFrameworkManager()->GetDataContext();
            display.Run(100);
            work();
        }),
                  0);
    }
    static CRect Place(const wchar_t* item) {
        CRect rect;
        EXPECT_TRUE(WUIDriver().GetItemScreenRect(L"", item, rect)) << TmsPlatform::ToUtf8(item);
        return rect;
    }

    HeadlessDisplay& display = HeadlessDisplay::Get();
    IDataContext* context = nullptr;  // of the frame
};

// A window of the program's own: it drags a colour away, knows commands, and has tips.
class PaintWindow : public CWnd {
public:
    PaintWindow() {
        CreateEx(0, AfxRegisterWndClass(0), L"", WS_POPUP | WS_VISIBLE, CRect(600, 400, 800, 600), nullptr,
                 0);
    }
    ~PaintWindow() override { DestroyWindow(); }

    BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* info) override {
        if (code == CN_UPDATE_COMMAND_UI && id == 12) static_cast<CCmdUI*>(extra)->Enable(FALSE);
        return CWnd::OnCmdMsg(id, code, extra, info);
    }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_LBUTTONDOWN && onPress) onPress();
        if (message == WM_COMMAND) commands.push_back(static_cast<int>(wParam));
        if (message == WM_TAMSOTOOLTIP)
            return HandleTamsoTooltipMessage(*this, wParam, lParam, tips, nullptr);
        return CWnd::WindowProc(message, wParam, lParam);
    }

    std::function<void()> onPress;
    std::vector<int> commands;
    std::map<int, Str> tips;
};

// Dialogs for customising that only write down what they are asked.
class CustomizeNotes : public Framework::Internal::ICustomize {
public:
    void ShowExportWorkspaceDialog(IDataContext*) override { log += L"export "; }
    void ShowImportWorkspaceDialog(IDataContext*) override { log += L"import "; }
    void NewWorkspace() override { log += L"new "; }
    void GetAppConfigRoot(WXmlNode&) override {}
    void GetUserConfigRoot(WXmlNode&) override {}
    Framework::Internal::IBarDataCollection* GetBarDataCollection() override { return nullptr; }
    WXmlDoc* GetDocumentHandle(WUserUIConfig&) override { return nullptr; }
    _ICmnUI_EventMgr* GetEventMgr() override { return nullptr; }
    ICmnUI_ShortCutKeyMgr* GetShortCutKeyMgr() override { return nullptr; }
    ICmnUI_ModifierKeyMgr* GetModifierKeyMgr() override { return nullptr; }
    WCmnUI_DynamicCategory* FindDynamicCategory(Str) override { return nullptr; }
    void SetCustomizeMode(bool) override {}
    void DragItem(Str) override {}
    void CreateUserBar(Str&) override {}
    void GetIconUri(Str&, Str, Str, Str) override {}
    bool IsReloadRequested() override { return false; }
    void SetReloadRequested(bool) override {}
    bool IsCustomizing() override { return false; }
    void SetCustomizing(bool) override {}

    std::wstring log;
};

}  // namespace

TEST_F(HostTest, ABindingMadeInCodeFollowsItsSourceBothWays) {
    Run([&] {
        PaintDS& paint = PaintOf(context);
        Framework::WDataBind<int> bind(context->GetContextName(), &paint, L"Width", Framework::TwoWay,
                                       Framework::SuperImmediate);
        bind.Connect(nullptr);
        int changes = 0;
        ITamsoBinding<int> width({&changes, [](void* count) { ++*static_cast<int*>(count); }});
        width.EstablishBind(bind);
        width.Update(true);
        EXPECT_EQ(width, 3);
        paint.SetWidth(5);
        EXPECT_EQ(width, 5);
        EXPECT_EQ(changes, 2);
        width = 8;
        EXPECT_EQ(paint.width, 8);

        // Together with a control of the frame
        const std::unique_ptr<Framework::IDataBind<int>> filledBind(Framework::CreateDataBind<int>(
            context, L"*Bind(DataSource=PaintDS;Path=Filled;BindType=TwoWay;UpdateType=SuperImmediate)"));
        ASSERT_TRUE(filledBind);
        ITamsoBinding<int> filled;
        filled.EstablishBind(*filledBind);
        for (int i = 0; i < 2; ++i) {
            filled = 0;
            display.Run(1000);
            display.Click(Place(L"filled").CenterPoint());
            display.Run(1000);
            EXPECT_EQ(filled, 1);
        }

        Framework::IBaseBind* const shown =
            context->GetGIPMgr()->GetItemProperties(L"save")._Binds().GetBind(L"caption");
        Str caption;
        dynamic_cast<Framework::IDataBind<Str>&>(*shown).Read(caption);
        EXPECT_EQ(caption, L"Sketch") << "the bind that the item's document has";
    });
}

TEST_F(HostTest, ABindFollowsTheActiveDrawing) {
    Run([&] {
        IDataContext* drawings[2];
        for (IDataContext*& drawing : drawings)
            drawing = context->CreateChildDataContext(L"Drawing", L"view");
        PaintDS &first = PaintOf(drawings[0]), &second = PaintOf(drawings[1]);
        second.width = 9;
        auto& active = *Framework::FindDataSource<ActiveViewDataContextDS>(context);
        IDataContext* const none = active.GetActiveViewDataContext();
        active.put_ActiveViewDataContext(drawings[0]);

        Framework::DynamicDataContextBind<int> bind(Framework::MakeActiveViewDataContextBind(context), L"",
                                                    &first, L"Width", Framework::TwoWay,
                                                    Framework::SuperImmediate);
        bind.Connect(nullptr);
        ITamsoBinding<int> width;
        width.EstablishBind(bind);
        width.Update(true);
        EXPECT_EQ(width, 3);
        active.put_ActiveViewDataContext(drawings[1]);
        EXPECT_EQ(width, 9);
        width = 4;
        EXPECT_EQ(first.width, 3);
        EXPECT_EQ(second.width, 4);
        active.put_ActiveViewDataContext(none);
        for (IDataContext* const drawing : drawings) IDataContext::Destroy(drawing);
        width = 5;
        EXPECT_EQ(PaintOf(context).width, 3) << "no drawing is left";
    });
}

TEST_F(HostTest, ItsScriptsReadAndWriteAndCall) {
    Run([&] {
        using namespace Framework::Internal;
        PaintDS& paint = PaintOf(context);
        VariantBindMap binds;
        VariantDataBind* const width = GetVariantDataBind(binds, context, L"PaintDS", L"Width");
        ASSERT_TRUE(width);
        EXPECT_EQ(GetVariantDataBind(binds, context, L"PaintDS", L"Width"), width);
        EXPECT_FALSE(GetVariantDataBind(binds, context, L"OtherDS", L"Width"));

        VARIANT text;
        text.vt = VT_BSTR;
        const struct {
            const wchar_t* text;
            bool succeeds;
            int width;
        } cases[] = {{L"12", true, 12}, {L"abc", false, 12}};
        for (const auto& c : cases) {
            text.bstrVal = SysAllocString(c.text);
            EXPECT_EQ(SUCCEEDED(width->WriteDataSource(text)), c.succeeds);
            SysFreeString(text.bstrVal);
            EXPECT_EQ(paint.width, c.width);
        }
        VARIANT title;
        EXPECT_EQ(GetVariantDataBind(binds, context, L"PaintDS", L"Title")->ReadDataSource(&title), S_OK);
        EXPECT_EQ(Str(title.bstrVal), L"Sketch");
        VariantClear(&title);

        EXPECT_EQ(GetVariantEventBind(binds, context, L"PaintDS", L"OnSave")->FireEvent(nullptr), S_OK);
        EXPECT_EQ(paint.saved, 0);
        display.Run(50);
        EXPECT_EQ(paint.saved, 1) << "after the message in work";
        EXPECT_EQ(GetVariantEventBind(binds, context, L"PaintDS", L"Width")->FireEvent(nullptr),
                  E_INVALIDARG);
        DestroyVariantBindMap(binds);
    });
}

TEST_F(HostTest, WhatItDragsIsDroppedOnTheFrame) {
    Run([&] {
        PaintWindow window;
        const CPoint start(700, 500);
        const CPoint red = Place(L"colors").TopLeft() + CSize(9, 9);
        const struct {
            const wchar_t* format;
            DWORD (*drag)(const TmsClip::MimeDataView&, bool);
            DWORD effect;
            const wchar_t* dropped;
        } cases[] = {{L"Color", Framework::DoDragDrop, DROPEFFECT_COPY, L"red"},
                     {L"Color", Framework::DoDragDropCross, DROPEFFECT_COPY, L"red"},
                     {L"Line", Framework::DoDragDrop, DROPEFFECT_NONE, L""}};
        for (const auto& c : cases) {
            DWORD effect = 99;
            window.onPress = [&] {
                for (const CPoint point : {start + CSize(20, 20), red, red + CSize(1, 0)})
                    display.Then([&, point] { display.MovePointer(point); });
                display.Then([&] { display.ReleaseButton(); });
                effect = c.drag(TmsClip::MimeDataView({{c.format, {'r', 'e', 'd'}}}), false);
            };
            display.MovePointer(start);
            display.PressButton();
            display.Run(100);
            EXPECT_EQ(effect, c.effect);
            EXPECT_EQ(std::exchange(PaintOf(context).dropped, L""), c.dropped);
        }
    });
}

TEST_F(HostTest, ItsOwnMenuIsShownAsOneOfTheFrameworks) {
    Run([&] {
        PaintWindow window;
        CMenu menu;
        menu.CreatePopupMenu();
        menu.AppendMenu(MF_STRING, 11, L"&Cut");
        menu.AppendMenu(MF_STRING, 12, L"Copy");
        menu.AppendMenu(MF_SEPARATOR, 0, nullptr);
        menu.AppendMenu(MF_STRING, 13, L"Paste");
        const struct {
            int entry;
            UINT flags;
            int result;
            std::vector<int> posted;
        } cases[] = {{0, 0, 1, {11}},
                     {3, TPM_RETURNCMD, 13, {13}},
                     {3, TPM_RETURNCMD | TPM_NONOTIFY, 13, {}},
                     {1, TPM_RETURNCMD, 0, {}}};  // the window has no use for it now
        for (const auto& c : cases) {
            display.Then([&] { display.MovePointer(CPoint(655, 455)); });
            display.Then([&] {
                CRect place;
                EXPECT_TRUE(WUIDriver().GetActiveMenuItemScreenRect(c.entry, place));
                display.Click(place.CenterPoint());
                EXPECT_EQ(
                    Framework::Menu::TrackPopupMenu(menu.m_hMenu, 0, 0, 0, 0, window.m_hWnd, nullptr, false),
                    0)
                    << "one at a time";
            });
            if (!c.result) display.Then([&] { display.Key(VK_ESCAPE); });
            EXPECT_EQ(Framework::Menu::TrackPopupMenu(menu.m_hMenu, c.flags, 650, 450, 0, window.m_hWnd,
                                                      nullptr, false),
                      c.result);
            display.Run(50);
            EXPECT_EQ(std::exchange(window.commands, {}), c.posted);
        }
    });
}

TEST_F(HostTest, ItsOldDialogsHaveTheFrameworksTips) {
    Run([&] {
        TestFolder folder;
        std::ofstream(folder.Path("Tips.xml")) << "<resources><text id='plain'>Plain/TH=Pen</text><text "
                                                  "id='rich'>Rich/TG=tip</text></resources>";
        ASSERT_TRUE(Framework::Resources::AddList(L"Tips", folder.Wide("Tips.xml")));
        PaintWindow window;
        window.tips = {{7, L"plain"}, {8, L"rich"}};
        CWnd pen, color;
        pen.Create(nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(10, 10, 60, 30), &window, 7);
        color.Create(nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(10, 50, 60, 70), &window, 8);
        const auto isTipOpen = [&] { return context->GetUIMgr()->IsFrameOpen(L"tip", context); };
        display.MovePointer(CPoint(620, 420));
        display.Run(3000);
        EXPECT_TRUE(WToolTipController::Instance().GetTipWindow());
        EXPECT_FALSE(isTipOpen());
        display.MovePointer(CPoint(620, 460));
        display.Run(3000);
        EXPECT_TRUE(isTipOpen()) << "a dialog of its document";
        display.MovePointer(CPoint(790, 590));
        display.Run(3000);
        EXPECT_FALSE(isTipOpen());
    });
}

TEST_F(HostTest, ItsShortcutsRunFromWindowsOfItsOwn) {
    Run([&] {
        ICmnUI_ShortCutKeyMgr* const keys = GetFrameworkManager()->GetFrame()->GetShortCutKeyMgr();
        ASSERT_TRUE(keys);
        EXPECT_EQ(Customize().GetShortCutKeyMgr(), keys);
        Str text;
        keys->GetShortCutKeyText(L"save", text);
        EXPECT_EQ(text, L"Ctrl+S");
        BYTE state[256] = {};
        state[VK_CONTROL] = 0x80;
        SetKeyboardState(state);
        const auto press = [&](UINT message) {
            const MSG key{.message = message, .wParam = 'S', .lParam = 1};
            return keys->TranslateKey(CreateKeyEventByMsg(&key), context);
        };
        EXPECT_FALSE(press(WM_CHAR));
        EXPECT_TRUE(press(WM_KEYDOWN));
        keys->EnableShortCutKeys(0, nullptr);
        EXPECT_FALSE(press(WM_KEYDOWN));
        state[VK_CONTROL] = 0;
        SetKeyboardState(state);
        display.Run(50);
        EXPECT_EQ(PaintOf(context).saved, 1);
    });
}

TEST_F(HostTest, ATestStandsInForTheDialogsOfCustomising) {
    Run([&] {
        CustomizeNotes notes;
        Framework::Internal::SetCustomizeForTests(&notes);
        CWnd* const frame = GetFrameworkManager()->GetFrameWnd();
        constexpr WPARAM exportWorkspace = 18, importWorkspace = 19;
        for (const WPARAM code : {exportWorkspace, importWorkspace}) frame->SendMessage(WM_NOTIFYAPP, code);
        EXPECT_EQ(notes.log, L"export import ");
        Framework::Internal::SetCustomizeForTests(nullptr);
        EXPECT_NE(&Customize(), &notes);
    });
}

TEST_F(HostTest, AnItemIsDraggedFromItsDialogOntoABar) {
    Run([&] {
        Framework::Internal::ICustomize& customize = Customize();
        customize.SetCustomizeMode(true);
        customize.SetCustomizing(true);
        PaintWindow window;
        window.onPress = [&] { customize.DragItem(L"zoom"); };
        const CPoint start(700, 500), target = Place(L"save").CenterPoint();
        EXPECT_EQ(WUIDriver().GetNumItemsOnBar(L"bar"), 2);
        for (const CPoint point : {start + CSize(20, 20), target, target + CSize(1, 0)})
            display.Then([&, point] { display.MovePointer(point); });
        display.Then([&] { display.ReleaseButton(); });
        display.MovePointer(start);
        display.PressButton();
        display.Run(100);
        customize.SetCustomizeMode(false);
        customize.SetCustomizing(false);
        EXPECT_EQ(WUIDriver().GetNumItemsOnBar(L"bar"), 3);
        WXmlNode user;
        customize.GetUserConfigRoot(user);
        EXPECT_TRUE(user.GetNode(L".//item[@guidRef='zoom']").IsValid());
        ASSERT_TRUE(customize.GetBarDataCollection()->ResetBar(L"bar", false));
        display.Run(100);
        EXPECT_EQ(WUIDriver().GetNumItemsOnBar(L"bar"), 2);
    });
}

TEST_F(HostTest, ItsArchivesKnowTheClassesOfItsModules) {
    static const CRuntimeClass shape{"PaintShape", sizeof(CObject), 1, nullptr, &CObject::classCObject};
    AFX_MODULE_STATE module;
    module.m_classList = {&shape};
    EXPECT_FALSE(CRuntimeClass::FromName("PaintShape"));
    const Framework::CAddRuntimeClassToApplicationModule added(&module);
    ASSERT_TRUE(added.GetLibrary());
    EXPECT_EQ(CRuntimeClass::FromName("PaintShape"), &shape);
    delete added.GetLibrary();
    EXPECT_FALSE(CRuntimeClass::FromName("PaintShape"));
    EXPECT_FALSE(Framework::CAddRuntimeClassToApplicationModule(AfxGetModuleState()).GetLibrary());
}
