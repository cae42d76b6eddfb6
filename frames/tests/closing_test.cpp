// Whatever a window calls may close it, and anything else: what is at work then stands until it has returned.

#include "binding/IDataContext.h"
#include "core/AppEventListener.h"
#include "frames/MainFrame.h"
#include "frames/tests/framework.h"
#include "items/UIDriver.h"
#include "platform/bindery/provider.h"
#include "platform/kernel/text.h"
#include "platform/utils/services.h"

using Str = TmsStringT<wchar_t>;

namespace {

// Getters, setters and events, each by its name in the document.
constexpr const wchar_t* callbacks[] = {
    L"Text",        L"put_Text",     L"Enable",     L"Rows",    L"onInvoke",
    L"onLostFocus", L"onKillFocus",  L"onShow",     L"onHide",  L"onOK",
    L"onCancel",    L"onClose",      L"onSetFocus", L"AppIdle", L"SubFrameDestroyed",
    L"opened",      L"onDroppedDown"};

class ClosingTestDS : public DataSource<ClosingTestDS> {
public:
    void FillDataSourceMap() {
        RegisterReadWriteProperty<&ClosingTestDS::GetText, &ClosingTestDS::SetText>(L"Text");
        RegisterReadWriteProperty<&ClosingTestDS::GetKept, &ClosingTestDS::SetKept>(L"Kept");
        RegisterIntProperty<&ClosingTestDS::GetEnable>(L"Enable");
        RegisterXmlNodeProperty<&ClosingTestDS::GetRows>(L"Rows");
        RegisterEvents(std::make_index_sequence<std::size(callbacks)>());
    }

    static void Reach(const Str& callback) {
        if (act && wanted == callback) std::exchange(act, nullptr)();
    }
    static inline Str wanted, kept;
    static inline std::function<void()> act;

private:
    template <size_t Index>
    void On() {
        Reach(callbacks[Index]);
    }
    template <size_t... Index>
    void RegisterEvents(std::index_sequence<Index...>) {
        (RegisterMethod<&ClosingTestDS::On<Index>>(Str(L"Call_") + callbacks[Index]), ...);
    }
    Str GetText() { return Reach(L"Text"), L"text"; }
    void SetText(const Str&) { Reach(L"put_Text"); }
    Str GetKept() { return kept; }
    void SetKept(const Str& text) { kept = text; }
    int GetEnable() { return Reach(L"Enable"), 1; }
    WXmlNode GetRows() {
        Reach(L"Rows");
        static const WXmlDoc rows = [] {
            WXmlDoc made;
            made.LoadFromString(L"<rows><itemData guid='a' text='A'/><itemData guid='b' text='B'/></rows>");
            return made;
        }();
        return rows.GetRootNode();
    }
};
DataSourceFactory<ClosingTestDS> closingFactory(L"closingTest");

class EventListener : public AppEventListener {
public:
    void InitEventMap() override {
        if (!BeginEventMap()) return;
        Listen<&EventListener::OnIdle>(L"AppIdle", this);
        Listen<&EventListener::OnFrameGone>(L"SubFrameDestroyed", this);
    }
    void OnIdle() { ClosingTestDS::Reach(L"AppIdle"); }
    void OnFrameGone() { ClosingTestDS::Reach(L"SubFrameDestroyed"); }
};

Str Events(std::initializer_list<const wchar_t*> names) {
    Str text;
    for (const wchar_t* const name : names)
        text += Str::Format(L" %s='*Bind(DataSource=ClosingTestDS;Path=Call_%s;UpdateType=Immediate)'", name,
                            name);
    return text;
}

Str MakeDocument() {
    const Str content =
        L"<item guidRef='field' dock='top'/><item guidRef='press' dock='top'/><item guidRef='rows' "
        L"dock='top'/>"
        L"<item guidRef='opener' dock='top'/><item guidRef='b635516e-1a0d-4ca2-adaf-7d5873cebf3e' "
        L"dock='top'/>";
    const Str frame =
        Events({L"onShow", L"onHide", L"onOK", L"onCancel", L"onClose", L"onSetFocus", L"onKillFocus"});
    const Str page = Events({L"onShow", L"onClose", L"onSetFocus", L"onKillFocus"});
    return Str(L"<items><controlResources><toolbar locked='0' hidden='0'/><menu locked='0' "
               L"hidden='0'/></controlResources>"
               L"<itemData guid='tool' type='button' userCaption='Tool'/>"
               L"<itemData guid='kept' type='editBox' "
               L"text='*Bind(DataSource=ClosingTestDS;Path=Kept;BindType=TwoWay)'/>"
               L"<itemData guid='b635516e-1a0d-4ca2-adaf-7d5873cebf3e' type='button' appearance='dialog' "
               L"userCaption='OK'/>"
               L"<itemData guid='field' type='editBox' "
               L"text='*Bind(DataSource=ClosingTestDS;Path=Text;BindType=TwoWay)'") +
           Events({L"onLostFocus"}) +
           L"/><itemData guid='press' type='button' appearance='dialog' userCaption='Press' "
           L"enable='*Bind(DataSource=ClosingTestDS;Path=Enable)'" +
           Events({L"onInvoke"}) +
           L"/><itemData guid='rows' type='comboBoxExEx' items='*Bind(DataSource=ClosingTestDS;Path=Rows)'" +
           Events({L"onKillFocus", L"onDroppedDown"}) +
           L"/><itemData guid='opener' type='dropDownDlgBtn' userCaption='Open' dropDownRef='popup'/></items>"
           L"<views><viewTemplate guid='page' category='document'" +
           page + L">" + content +
           L"</viewTemplate></views>"
           L"<dockers><dockerData guid='panel' caption='Panel'" +
           page + L">" + content +
           L"</dockerData>"
           L"<dockerData guid='other' caption='Other'><item guidRef='kept' "
           L"dock='top'/></dockerData></dockers>"
           L"<dialogs><dialog guid='dialog' modeless='true'" +
           frame + L"><container guid='dialog-content'>" + content +
           L"</container></dialog>"
           L"<dialog guid='question'><container guid='question-content'><item "
           L"guidRef='b635516e-1a0d-4ca2-adaf-7d5873cebf3e'/></container></dialog>"
           L"<dialog guid='popup' popUp='true'" +
           frame +
           L"><container guid='popup-content'><item guidRef='field' dock='top'/>"
           L"<item guidRef='press' dock='top'/><item guidRef='rows' "
           L"dock='top'/></container></dialog></dialogs>"
           L"<frame><templates><frame category='view+docker'><container guid='float-layout'><dockHost "
           L"guid='float-host' contentNode='true'"
           L" orientation='horizontal' categories='host+view+docker' "
           L"dock='fill'/></container></frame></templates>"
           L"<container guid='Framework_MainFrame-layout' saveLayout='true'>"
           L"<dockHost guid='panels' orientation='horizontal' categories='host+view+docker' dock='fill'>"
           L"<dockHost guid='documents' orientation='horizontal' categories='host+view+document' dock='fill'>"
           L"<viewHost guid='views' category='view+document' tabString='1' "
           L"dock='fill'/></dockHost></dockHost></container></frame>";
}

class ClosingTest : public FramesTest, public testing::WithParamInterface<const wchar_t*> {
protected:
    enum Place { Dialog, PopupOfDialog, Panel, FloatingPanel, Page, Places };

    void Start() {
        WMainFrame* const main = uiMgr.CreateMainFrame(
            Application().GetRootNode().GetNode(L"/uiConfig/frame"), root, nullptr, false);
        ASSERT_TRUE(main && main->Show());
        main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 100, 100, 1000, 700,
                                                     SWP_NOZORDER | SWP_SHOWWINDOW);
        Run();
    }
    void Open(Place place) {
        const auto id = [&]() -> Str {
            switch (place) {
                case Page:
                    return uiMgr.ShowView(L"page", document, L"", 0, nullptr, WFrameWindow::NoHolder());
                case Panel:
                case FloatingPanel:
                    return uiMgr.ShowDocker(L"panel", document, place == FloatingPanel, nullptr);
                default:
                    return uiMgr.ShowDialog(L"dialog", document);
            }
        };
        opened = place == Page ? L"" : place == Panel || place == FloatingPanel ? L"panel" : L"dialog";
        const Str shown = id();
        if (place == Page) opened = shown;
        Run();
        if (place != PopupOfDialog) return;
        Click(Find(L"opener"));
        opened = L"popup";
        Run();
    }
    CPoint Find(const wchar_t* item) {
        IElement* const element = uiMgr.FindFrame(opened, document);
        return ItemRect(element ? element->FindElement(item, true, false) : nullptr).CenterPoint();
    }
    // Somebody who has a look at everything in it.
    void Use() {
        const auto click = [&](const wchar_t* item) {
            const CPoint place = Find(item);
            if (place == CPoint()) return false;
            Click(place);
            return Find(item) != CPoint();  // it may close the window
        };
        if (click(L"field")) Type(L"ab");
        click(L"press");
        click(L"rows");
        Key(VK_DOWN);
        Key(VK_RETURN);
        if (document)
            if (auto* const source = document->GetDataSource(L"ClosingTestDS")) source->UpdateListeners(L"*");
        Run();
        if (click(L"field")) Type(L"cd");
        ClosingTestDS::Reach(L"opened");
        if (ClosingTestDS::wanted == L"onCancel") Key(VK_ESCAPE);
        click(L"b635516e-1a0d-4ca2-adaf-7d5873cebf3e");
        uiMgr.CloseDialog(WCmnUI_Guid(opened), IUserInterfaceMgr::CloseAtOnce, document);
        Run();
    }
    void Ask() {
        display.Then([&] {
            uiMgr.OnIdleUpdate();
            display.Run();
            uiMgr.CloseDialog(L"question", IUserInterfaceMgr::CloseAtOnce, root);
        });
        uiMgr.ShowDialog(L"question", root);
    }
    HWND WindowOf(const Str& id) { return uiMgr.GetFrameHandle(id, document).GetWindow(); }

    EventListener listener;
    IDataContext* const root = manager.GetDataContext();
    IDataContext* document = nullptr;
    Str opened;
};

}  // namespace

TEST_P(ClosingTest, FromWhateverItCalls) {
    enum Way {
        HideOrDestroy,
        Destroy,
        CloseDialog,
        Request,
        Message,
        Popups,
        Everything,
        Question,
        Source,
        Ways
    };
    const Str text = MakeDocument();
    int actions = 0;
    for (int place = 0; place < Places; ++place)
        for (int way = 0; way < Ways; ++way) {
            SCOPED_TRACE(testing::Message() << "place " << place << ", way " << way);
            Load(text);
            ClosingTestDS::kept = Str();
            document = root->CreateChildDataContext(L"Document", L"closingTest");
            Start();
            uiMgr.ShowDocker(L"other", document, false, nullptr);
            Run();
            opened = L"other";
            Click(Find(L"kept"));
            Type(L"kept");
            bool hasActed = false;
            Str closed;
            ClosingTestDS::wanted = GetParam();
            ClosingTestDS::act = [&] {
                hasActed = true;
                ++actions;
                IElement* const element = uiMgr.FindFrame(opened, document);
                if (element) closed = opened;
                switch (way) {
                    case HideOrDestroy:
                        return uiMgr.HideOrDestroyFrame(opened, document);
                    case Destroy:
                        return uiMgr.DestroyFrame(opened, document);
                    case CloseDialog:
                        return uiMgr.CloseDialog(WCmnUI_Guid(opened), IUserInterfaceMgr::CloseAtOnce,
                                                 document);
                    case Request:
                        return element ? element->RequestClose() : void();
                    case Message:
                        return void(SendMessageW(WindowOf(opened), WM_CLOSE, 0, 0));
                    case Popups:
                        return uiMgr.CloseAllPopups();
                    case Everything:
                        return uiMgr.CloseAllFrames();
                    case Question:
                        return Ask();
                    default:
                        return IDataContext::Destroy(std::exchange(document, nullptr));
                }
            };
            Open(static_cast<Place>(place));
            Use();
            Run();
            EXPECT_TRUE(ClosingTestDS::kept.BeginsWith(L"kept"));
            if (way == Everything && hasActed) {
                EXPECT_FALSE(uiMgr.GetMainFrame());
                EXPECT_TRUE(uiMgr.GetOpenFrames().empty());
            } else {
                EXPECT_TRUE(uiMgr.GetMainFrame() && IsWindowVisible(uiMgr.GetMainFrameHandle().GetWindow()));
            }
            EXPECT_FALSE(way <= Destroy && hasActed && uiMgr.IsFrameOpen(closed, document));
            ClosingTestDS::act = nullptr;
            if (way == Everything && hasActed) {
                Start();
                EXPECT_TRUE(uiMgr.IsFrameOpen(L"other", root)) << "at the next start";
            }
            uiMgr.CloseAllFrames();
            if (document) IDataContext::Destroy(std::exchange(document, nullptr));
        }
    EXPECT_GT(actions, 0);
}

INSTANTIATE_TEST_SUITE_P(Callbacks, ClosingTest, testing::ValuesIn(callbacks),
                         [](const auto& info) { return TmsPlatform::ToUtf8(info.param); });
