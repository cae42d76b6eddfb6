#include <gtest/gtest.h>

#include "core/Customize.h"
#include "datasources/MessageBoxW.h"
#include "tests/support/program.h"

TEST(StandardDialogs, WorkWhereTheDocumentHoldsNothingButAFrame) {
    Program program(programInfo + std::string("<frame><container guid='main'/></frame>"));
    HeadlessDisplay& display = HeadlessDisplay::Get();
    display.Then([&] {
        display.Then([&] { display.Type(L"N"); });
        constexpr unsigned yesOrNo = 0x24;
        EXPECT_EQ(Framework::MessageBoxW::Show(L"They are lost otherwise.", L"Save them?", yesOrNo), IDNO);

        display.Then([&] {
            display.Type(L"Sketching");
            display.Key(VK_RETURN);
        });
        Framework::Internal::Customize().NewWorkspace();
        EXPECT_TRUE(program.workspaces.FindWorkspaceFile(L"Sketching"));
        IAppFramework::GetInstance().ExitApp();
    });
    EXPECT_EQ(program.Run(), 0);
    std::filesystem::remove_all(TmsPlatform::ToUtf8(TmsKernel::GetProfileRoot()) + "/Workspaces");
}
