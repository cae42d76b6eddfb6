/*
 * Checks three services from outside: the dynamic command categories with their delayed execution,
 * the icon lookup of the customization object, and the start of an application that has no
 * platform creator. The first two tests build a local manager, which the shared customization
 * object then answers from. Each manager must be gone when its test ends, because the second test
 * starts by expecting that none exists.
 */
#include <gtest/gtest.h>

#include "core/AppFrameWrkMgr.h"
#include "core/Application.h"
#include "core/Customize.h"
#include "core/DataboundAppHost.h"
#include "core/DynamicCommandsMgr.h"
#include "core/PlatformCreators.h"
#include "platform/display.h"

using Str = TmsStringT<wchar_t>;

namespace {

class Category : public WCmnUI_DynamicCategory {
public:
    Category(const wchar_t* name, const wchar_t* id) : name(name), id(id) {}
    Str GetCategoryName() override { return name; }
    Str GetCategoryId() override { return id; }
    Str GetCommandCaption(const wchar_t*) override { return {}; }
    Str GetCommandToolTip(const wchar_t*) override { return {}; }
    Str GetCommandText(const wchar_t*) override { return {}; }
    void OnCommandUpdate(CCmdUI&, const wchar_t*) override {}
    void OnCommandExecute(const wchar_t* command) override { run += command; }

    std::wstring run;

private:
    const wchar_t* name;
    const wchar_t* id;
};

}  // namespace

TEST(DynamicCommands, OnlyTheLastPostedCommandRuns) {
    WAppFrameWrkMgr manager(nullptr);
    manager.SetAvailableFeatures(CMNUI_DYNAMIC_COMMANDS_MGR);
    CWnd frame;
    ASSERT_TRUE(frame.CreateEx(0, AfxRegisterWndClass(0), L"", WS_OVERLAPPEDWINDOW, CRect(0, 0, 100, 100),
                               nullptr, 0));
    manager.SetFrameWnd(&frame);
    auto* commands =
        dynamic_cast<_ICmnUI_DynamicCommandsMgr*>(manager.GetInterface(CMNUI_DYNAMIC_COMMANDS_MGR));
    ASSERT_TRUE(commands);
    Category macros(L"Macros", L"id1"), others(L"MACROS", L"Scripts");
    for (Category* category : {&macros, &others}) commands->AddCategory(category);
    // The lookup ignores case and matches names as well as ids. Both names equal "macros" without
    // case, and the category added first wins; "Scripts" is found only as the id of the second.
    EXPECT_EQ(commands->FindCategory(L"macros"), &macros);
    EXPECT_EQ(commands->FindCategory(L"Scripts"), &others);
    EXPECT_FALSE(commands->FindCategoryByName(L"Scripts"));
    EXPECT_EQ(Framework::Internal::Customize().FindDynamicCategory(L"macros"), &macros);

    commands->PostCommand(&macros, L"first ");
    commands->PostCommand(&macros, L"second ");
    EXPECT_EQ(macros.run, L"");
    HeadlessDisplay::Get().Run(50);
    // The category appends each command it runs, so running both would give "first second ".
    EXPECT_EQ(macros.run, L"second ");
    manager.SetFrameWnd(nullptr);
    frame.DestroyWindow();
}

TEST(Customization, FindsAnIconForEveryItem) {
    auto& customize = Framework::Internal::Customize();
    Str uri = L"old", bar;
    // The text starts as "old", so an empty result proves that the call clears it.
    customize.GetIconUri(uri, L"", L"x", L"y");
    customize.CreateUserBar(bar);
    EXPECT_TRUE(uri.IsEmpty() && bar.IsEmpty()) << "there is no manager";

    const WAppFrameWrkMgr manager(nullptr);
    const wchar_t* known = L"06a175cb-64af-78a1-4ab6-5e8c1d9a184a";
    // The icon's own GUID comes first, then the item's GUID, and last the default icon for the
    // type, here "button".
    const struct {
        Str icon;
        const wchar_t *item, *found;
    } cases[] = {
        {L"guid://" + Str(known), L"x", L"guid://06a175cb-64af-78a1-4ab6-5e8c1d9a184a"},
        {L"", known, L"guid://06a175cb-64af-78a1-4ab6-5e8c1d9a184a"},
        {L"guid://missing", L"missing", L"guid://default_icon:button"},
    };
    for (const auto& [icon, item, found] : cases) {
        customize.GetIconUri(uri, icon, item, L"button");
        EXPECT_EQ(uri, found);
    }
}

TEST(Application, CannotStartWithoutACreator) {
    auto& create = Framework::UI::Experimental::GetPlatformElementCreators().application;
    // The reference points into the shared table of creators, so the former entry must be put back
    // for later tests.
    const auto former = std::exchange(create, nullptr);
    const DATABOUNDAPP_INITDATA data;
    WApplication application(data);
    int exitCode = 0;
    EXPECT_FALSE(application.CreatePlatformApplication(exitCode));
    EXPECT_EQ(exitCode, 1);
    EXPECT_FALSE(application.GetPlatformApplication());
    create = former;
}
