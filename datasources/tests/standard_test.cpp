#include "core/Customize.h"
#include "datasources/MessageBoxW.h"
#include "tests/support/program.h"

TEST(StandardDialogs, WorkWhereTheDocumentHoldsNothingButAFrame) {
    Program program(programInfo + std::string("<frame><container guid='main'/></frame>"));
    const auto work = [&] {
        HeadlessDisplay& display = HeadlessDisplay::Get();
        constexpr unsigned yesOrNo = 0x24;
        display.Then([&] { display.Key('N'); });
        EXPECT_EQ(Framework::MessageBoxW::Show(L"They are lost otherwise.", L"Save them?", yesOrNo), IDNO);

        display.Then([&] { display.Type(L"Sketching"); });
        display.Then([&] { display.Key(VK_RETURN); });
        Framework::Internal::Customize().NewWorkspace();
        EXPECT_EQ(program.workspaces.GetCurrent(), L"Sketching");
    };
    EXPECT_EQ(program.Run(work), 0);
    std::filesystem::remove_all(TmsPlatform::ToUtf8(TmsKernel::GetProfileRoot()) + "/Workspaces");
}
