// The element "wpfhost", with a module of this test instead of the interop module.

#include <unordered_map>

#include "binding/IDataContext.h"
#include "controls/WPFHost.h"
#include "platform/bindery/provider.h"
#include "platform/kernel/modules.h"
#include "platform/mfc/window.h"
#include "tests/support/window.h"

namespace {

using ManagedText = TmsStringT<wchar_t>;

// Counts the calls that arrive through the binding of the event Tick.
class ClockTestDS : public DataSource<ClockTestDS> {
public:
    void FillDataSourceMap() { RegisterMethod<&ClockTestDS::OnTick>(L"OnTick"); }
    void OnTick() { ++ticks; }
    int ticks = 0;
};
DataSourceFactory<ClockTestDS> clockSourceFactory(L"frame");

// Stands in for the interop module: Register enters these functions under the names that the host
// looks up. They are plain functions without an object, so what they record is static. The tests
// read it, and change `wanted` to play a control that wants another size.
struct ClockModule {
    static void LookupProperties(const ManagedText& type,
                                 std::unordered_map<ManagedText, ManagedText>& properties) {
        if (type != L"Shop.Clock") return;
        // The names of the types decide what the host can bind: the test expects a binding of int
        // for "System.Boolean" and none for "System.Single".
        properties = {{L"Title", L"System.String"},
                      {L"Hour", L"System.Int32"},
                      {L"Running", L"System.Boolean"},
                      {L"Speed", L"System.Single"}};
    }
    static void LookupEvents(const ManagedText&, std::vector<ManagedText>& events) {
        events = {L"Tick", L"Alarm"};
    }
    static void QuerySizeInfo(HWND, WPFHostSizeInfo& info, const TmsUtils::Delegate<CSize(CSize)>& scale) {
        // Reads `wanted` at each call, so a test can change the size after the control was
        // created.
        info.desired = scale(wanted);
    }
    static void SetTransformScaleFactor(HWND, double newFactor) { factor = newFactor; }
    static HWND CreateChild(HWND parent, const RECT& rect, const ManagedText& type, WBindCollection& newBinds,
                            WPFHostSizeInfo& info, const TmsUtils::Delegate<CSize(CSize)>&, IDispatch*) {
        EXPECT_EQ(type, L"Shop.Clock");
        EXPECT_EQ(rect.right - rect.left, 0x1FFFFF);
        // Keeps the address of the host's own collection, so that Invoke can find the events
        // later. It is valid only as long as the host keeps the collection.
        binds = &newBinds;
        info.desired = wanted;
        info.maximum = CSize(150, 300);
        // The window starts with a width of 10, so any other width that a test measures was set by
        // the host.
        return window = CreateWindowExW(0, AfxRegisterWndClass(0), L"", WS_CHILD | WS_VISIBLE, 0, 0, 10, 10,
                                        parent, nullptr, nullptr, nullptr);
    }
    static void DestroyInterop(HWND hosted) {
        // `window` becomes null here, which is how the test sees that the host has destroyed the
        // control.
        EXPECT_EQ(hosted, window);
        ::DestroyWindow(std::exchange(window, nullptr));
    }
    static BOOL PreTranslateMessage(MSG* message) {
        keys.push_back(static_cast<int>(message->wParam));
        // TRUE tells the caller that the message is handled.
        return TRUE;
    }
    static void Register() {
        // The cast drops the signature. If a function above differs from what the host expects,
        // the compiler does not notice it, and the call goes wrong at run time.
        const auto entry = [](auto* function) { return reinterpret_cast<FARPROC>(function); };
        TmsKernel::RegisterModule(L"TmsInterop.dll",
                                  {{"LookupProperties", entry(&LookupProperties)},
                                   {"LookupEvents", entry(&LookupEvents)},
                                   {"QuerySizeInfo", entry(&QuerySizeInfo)},
                                   {"SetTransformScaleFactor", entry(&SetTransformScaleFactor)},
                                   {"CreateChild", entry(&CreateChild)},
                                   {"DestroyInterop", entry(&DestroyInterop)},
                                   {"PreTranslateMessage", entry(&PreTranslateMessage)}});
    }

    // Raises an event as the control would. The binding is connected before its target is
    // requested. A failed ASSERT_TRUE leaves only this function, and the test that called it goes
    // on.
    static void Invoke(const wchar_t* event) {
        auto* const bind = dynamic_cast<Framework::IEventBind*>(binds->Find(event));
        ASSERT_TRUE(bind) << event;
        bind->Connect();
        dynamic_cast<Framework::BindingHelpers::IInvokable<void()>&>(*bind->GetInvokable()).Invoke();
    }

    static inline HWND window = nullptr;
    static inline WBindCollection* binds = nullptr;
    static inline CSize wanted;
    static inline double factor = 0;
    static inline std::vector<int> keys;
};

// A base class of the fixture and not a member, because bases are constructed in their order: the
// module has to be there before WindowTest creates the element, and is removed after the window is
// gone.
struct InteropModuleOption {
    explicit InteropModuleOption(bool isThere) {
        if (isThere) ClockModule::Register();
        // The value is static, so it would otherwise keep what the test before has set.
        ClockModule::wanted = CSize(200, 20);
    }
    ~InteropModuleOption() { TmsKernel::UnregisterModule(L"TmsInterop.dll"); }
};

template <bool hasModule>
class WPFHostTest : InteropModuleOption, public WindowTest {
protected:
    WPFHostTest()
        : InteropModuleOption(hasModule),
          WindowTest(
              L"<itemData guid='clock' type='wpfhost' hostedType='Shop.Clock' Title='Noon' Running='1' "
              L"Speed='2' Tick='*Bind(DataSource=ClockTestDS;Path=OnTick;UpdateType=Immediate)'/>",
              L"<commandBarData guid='bar' type='toolbar'><toolbar><item guidRef='clock'/></toolbar>"
              L"</commandBarData>") {}
};
// The test without the module must run first, because a loaded module is never unloaded.
using WithoutModule = WPFHostTest<false>;
using WithModule = WPFHostTest<true>;

}  // namespace

// Both results are fine: no element at all, or an element without a window.
TEST_F(WithoutModule, TheElementStaysEmpty) {
    auto* const host = Get<WCmnUI_WPFHost>(L"clock");
    EXPECT_TRUE(!host || !host->GetSafeHwnd());
}

TEST_F(WithModule, HostsAControl) {
    ASSERT_TRUE(ClockModule::window);
    EXPECT_EQ(ClockModule::factor, 1);
    const WBindCollection& binds = *ClockModule::binds;
    TmsStringT<wchar_t> title;
    dynamic_cast<Framework::IDataBind<TmsStringT<wchar_t>>&>(*binds.Find(L"Title")).Read(title);
    EXPECT_EQ(title, L"Noon");
    EXPECT_TRUE(dynamic_cast<Framework::IDataBind<int>*>(binds.Find(L"Running")));
    // "Hour" and "Alarm" are offered by the module, but the definition does not set them. "Speed"
    // is set, but has a type for which no binding is made.
    for (const wchar_t* const unbound : {L"Hour", L"Speed", L"Alarm"}) EXPECT_FALSE(binds.Find(unbound));
    ClockModule::Invoke(L"Tick");
    auto& source =
        dynamic_cast<ClockTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"ClockTestDS"));
    EXPECT_EQ(source.ticks, 1);

    const auto width = [] {
        CRect rect;
        ::GetWindowRect(ClockModule::window, &rect);
        return rect.Width();
    };
    // The desired width, neither the 10 of the new window nor the 150 that CreateChild gives as
    // the maximum.
    EXPECT_EQ(width(), 200);
    ClockModule::wanted.cx = 240;
    // This event is not in the list of LookupEvents, so the host itself has to add it to the
    // collection.
    ClockModule::Invoke(L"OnInvalidateLayout");
    Run();
    EXPECT_EQ(width(), 240);
    ClockModule::wanted.cx = 260;  // as on a screen with another density
    Get<WCmnUI_WPFHost>(L"clock")->InvalidateLayoutMetrics();
    // Asks without Run() in between, so the new size has to be fetched during this call or the one
    // before.
    EXPECT_GE(Get<WCmnUI_WPFHost>(L"clock")->GetLayoutProperties(CMNUI_DOCK_NONE).preferred.cx, 260);

    ::SetFocus(ClockModule::window);
    display.Key('A');
    Run();
    EXPECT_EQ(ClockModule::keys.front(), 'A');
    Get<WCmnUI_WPFHost>(L"clock")->DestroyItem();
    EXPECT_FALSE(ClockModule::window) << "the module destroys the control";
}
