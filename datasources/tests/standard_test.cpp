/*
 * Runs the framework's message box, its prompt for a new workspace and its toolbar menu against a
 * headless display. Each test builds a Program from XML, puts its steps into a lambda and hands
 * that to RunOnce, which executes it inside the running program. Answers to a dialog are queued on
 * the display before the call that opens it, because that call returns only once the dialog is
 * over.
 */
#include "binding/IDataContext.h"
#include "core/Customize.h"
#include "datasources/MessageBoxW.h"
#include "platform/xml.h"
#include "tests/support/data-source.h"
#include "tests/support/program.h"

// Runs the program and then deletes the workspaces, so that the next test starts without any.
static void RunOnce(Program& program, std::function<void()> work) {
    // A wrong exit code is reported without leaving the function, so the workspaces are deleted in
    // that case too.
    EXPECT_EQ(program.Run(std::move(work)), 0);
    std::filesystem::remove_all(TmsPlatform::ToUtf8(TmsKernel::GetProfileRoot()) + "/Workspaces");
}

TEST(StandardDialogs, WorkIfTheDocumentOnlyHasAFrame) {
    Program program(programInfo + std::string("<frame><container guid='main'/></frame>"));
    const auto work = [&] {
        HeadlessDisplay& display = HeadlessDisplay::Get();
        constexpr unsigned yesOrNo = 0x24;
        display.QueueStep([&] { display.Key('N'); });
        EXPECT_EQ(Framework::MessageBoxW::Show(L"They are lost otherwise.", L"Save them?", yesOrNo), IDNO);

        // The name has to be queued before Return, which confirms whatever has been typed by then.
        display.QueueStep([&] { display.Type(L"Sketching"); });
        display.QueueStep([&] { display.Key(VK_RETURN); });
        Framework::Internal::Customize().NewWorkspace();
        EXPECT_EQ(program.workspaces.GetCurrent(), L"Sketching");
    };
    RunOnce(program, work);
}

// The program ends before the user has answered, so nothing may be deleted.
TEST(StandardDialogs, AnOpenQuestionIsDeclinedWhenTheProgramEnds) {
    const std::function<void(CWnd&)> ends[] = {
        [](CWnd&) { IAppFramework::GetInstance().ExitApp(); },
        [](CWnd& frame) { frame.PostMessage(WM_CLOSE); },
        [](CWnd&) { HeadlessDisplay::Get().PutEvent({.type = DisplayEvent::Quit}); },
    };
    for (const auto& end : ends) {
        // Each ending stops the program, so each gets a new one.
        Program program(programInfo + std::string("<frame><container guid='main'/></frame>"));
        // 0 is not IDNO, so the check below also fails if the message box never gave an answer.
        int answer = 0;
        const auto work = [&] {
            HeadlessDisplay::Get().QueueStep([&] { end(*program.GetMainWnd()); });
            constexpr unsigned yesOrNo = 0x24;
            answer = Framework::MessageBoxW::Show(L"They are lost.", L"Delete twelve photos?", yesOrNo);
        };
        RunOnce(program, work);
        // The index, 0 to 2, tells which way of ending failed.
        EXPECT_EQ(answer, IDNO) << &end - ends;
    }
}

TEST(StandardDialogs, TheMenuOfToolbarsListsWhatTheUserCanHide) {
    Program program(programInfo + std::string(R"(
        <commandBars>
          <commandBarData guid="tools" type="toolbar" userCaption="Tools"><toolbar/></commandBarData>
          <commandBarData guid="fixed" type="toolbar" userCaption="Fixed" noHiding="true"><toolbar/></commandBarData>
          <commandBarData guid="colors" type="toolbar" userCaption="Of a button" flyout="true"><toolbar/></commandBarData>
          <commandBarData guid="file" type="menu" userCaption="File"><menu/></commandBarData>
        </commandBars>
        <dockers><dockerData guid="layers" caption="Layers"><container/></dockerData></dockers>
        <frame><container guid="main"><toolbar guidRef="tools" dock="top"/></container></frame>)"));
    const auto work = [&] {
        std::wstring texts;
        IDataSource& source = *GetFrameworkManager()->GetDataContext()->GetDataSource(L"ToolbarMenuDS");
        // "Fixed" is left out because of noHiding, "Of a button" because of flyout, and "File"
        // because it is a menu. An entry without a text reads as "|", here the separator between
        // toolbars and dockers.
        for (const WXmlNode& entry : Read<WXmlNode>(source, L"Entries").GetNodes(L"*"))
            texts += entry.Attribute(L"@text").GetString(L"|").ToStdString() + L" ";
        EXPECT_EQ(texts, L"Tools | Layers ");
    };
    RunOnce(program, work);
}
