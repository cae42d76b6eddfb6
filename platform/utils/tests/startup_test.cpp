/*
 * Checks that services work while static objects are still being constructed, and that startup and
 * shutdown hooks run once and in order. BeforeMain stores what it gets before main for a test to
 * compare later, and the hooks each add a letter to a shared log whose final text shows their
 * order.
 */
#include <gtest/gtest.h>

#include "platform/bindery/provider.h"
#include "platform/ole/data.h"
#include "platform/utils/hooks.h"
#include "platform/utils/keyboard.h"
#include "platform/utils/preferences.h"

using Str = TmsStringT<wchar_t>;

namespace {

Str& Log() {
    // Created on first use, because static objects may need it in any order, and never deleted, so
    // that a late hook can still write to it.
    static auto& log = *new Str;
    return log;
}
template <wchar_t letter>
TmsUtils::Delegate<bool()> Write() {
    return {nullptr, [](void*) { return !(Log() += letter).IsEmpty(); }};
}

// Static objects use these services in any order, before main and after it.
const struct BeforeMain {
    wchar_t apostrophe = GetKeyContext().GetChar(0xDE, false);
    wchar_t exclamation = GetKeyContext().GetChar('1', true);
    Str keyName = GetKeyContext().GetName('E');
    bool hasManagers =
        !CAppPrefManager::GetInstance().GetStore() && !CBoxPrefManager::GetInstance().GetStore();
    bool hasRegistrar = IDataSourceRegistrar::GetInstance().GetRootProvider();
    bool hasTypes = TypeOf<int()>().IsFunction() && TypeOf<const int>().IsConst();
    unsigned format = RegisterClipboardFormatW(L"StartupTest");
    ~BeforeMain() { CAppPrefManager::GetInstance(), IDataSourceRegistrar::GetInstance().GetRootProvider(); }
} beforeMain;

// Declared out of order on purpose. Startup goes from low numbers to high, and equal ones keep the
// order of declaration: a, b, c. Shutdown goes from high to low: y, then z.
TmsUtl::StartupHook last(Write<L'c'>(), 2);
TmsUtl::InitHook first(Write<L'a'>(), Write<L'z'>(), 0);
TmsUtl::StartupHook second(Write<L'b'>(), 0);
TmsUtl::ShutdownHook lateEnd(Write<L'y'>(), 2);

TEST(Startup, WorksBeforeMain) {
    EXPECT_EQ(beforeMain.apostrophe, L'\'');
    EXPECT_EQ(beforeMain.exclamation, L'!');
    EXPECT_EQ(beforeMain.keyName, L"e");
    EXPECT_TRUE(beforeMain.hasManagers && beforeMain.hasRegistrar && beforeMain.hasTypes);
    EXPECT_EQ(beforeMain.format, RegisterClipboardFormatW(L"startuptest"));
}

TEST(Startup, RunsEachHookOnceInOrder) {
    { const TmsUtl::StartupHook destroyed(Write<L'!'>()); }
    UTLInitialize();
    TmsUtl::DelayInitRegistrar::RunStartup();
    EXPECT_EQ(Log(), L"abc");
    UTLUninitialize();
    UTLInitialize();  // must not run the startup hooks a second time
    UTLUninitialize();
    TmsUtl::DelayInitRegistrar::RunShutdown();
    TmsUtl::DelayInitRegistrar::RunShutdown();
    EXPECT_EQ(Log(), L"abcyz");
}

}  // namespace
