// Pages with scripts: painting, the program's object `external`, links, fields, dialogs and colors.
#include "platform/pages/tests/engine.h"
#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/clicks.h"
#include "platform/glazier/theme.h"
#include "platform/host.h"
#include "platform/kernel/shell.h"
#include "platform/mfc/file-dialog.h"
#include "platform/ole/counted.h"

#include <unistd.h>

#include <sstream>

namespace {

TEST_F(EngineTest, RunsScriptsAndPaintsPage) {
    Show("<body style='background:#102030'><p id=p>Text</p><script>p.textContent = 6 * 7</script></body>");
    // The log keeps just the last part of each address, so the expected lines do not depend on the
    // folder of the test.
    EXPECT_EQ(view.log, (std::vector<std::string>{"go page.htm", "navigated page.htm", "complete page.htm"}));
    EXPECT_NE(GetBodyHtml().find(">42<"), std::string::npos);
    // This point is far from the short paragraph, so it shows the bare background.
    EXPECT_EQ(display.GetPixel(At(300, 200)), SkColorSetRGB(0x10, 0x20, 0x30));
}

// An object that a program offers to scripts. It records what they pass to it.
class ExternalObject : public TmsOle::Counted<IDispatch> {
public:
    // Every argument of `Join` is added as text and followed by "|".
    std::string log;
    int width = 7;
    // Keeps the function that the page has passed to `Listen`, so that a test can call it after
    // the script has ended.
    TmsUtils::comlike_ptr<IDispatch> listener;

    HRESULT GetIDsOfNames(const wchar_t* const* names, UINT, DISPID* ids) override {
        static const std::wstring known[] = {L"Inner", L"Width", L"Join", L"Listen", L"Double"};
        const auto found = std::ranges::find(known, names[0]);
        // The ids are positions counted from 1: Inner is 1, Width 2, Join 3, Listen 4 and Double
        // 5. `Invoke` relies on this order. An unknown name would give 6, but the error code tells
        // the caller to ignore it.
        ids[0] = static_cast<DISPID>(found - known) + 1;
        return found == std::end(known) ? DISP_E_UNKNOWNNAME : S_OK;
    }
    HRESULT Invoke(DISPID member, WORD flags, DISPPARAMS* parameters, VARIANT* result) override {
        // Members above 2 are methods and can only be called, not read or assigned. The comparison
        // is exact, so a call that combines several flags is refused as well.
        if (member > 2 && flags != DISPATCH_METHOD) return DISP_E_MEMBERNOTFOUND;
        VARIANT* const arguments = parameters->rgvarg;
        switch (member) {
            case 1:
                result->vt = VT_DISPATCH;
                // The result holds a reference of its own, which its receiver releases.
                AddRef();
                result->pdispVal = this;
                return S_OK;
            case 2:
                if (flags == DISPATCH_PROPERTYPUT) {
                    // Thrown before the assignment, so a refused value leaves `width` as it was.
                    // The line break in the message checks that the text reaches the script
                    // unchanged.
                    if (arguments[0].lVal < 0) throw std::out_of_range("too\nnarrow");
                    return width = arguments[0].lVal, S_OK;
                }
                result->vt = VT_I4;
                result->lVal = width;
                return S_OK;
            case 3:
                // Arguments are stored in reverse order, so the loop starts at the end to log them
                // as the script wrote them. Decrementing inside the condition also makes it
                // correct for no arguments, although `i` is unsigned.
                for (UINT i = parameters->cArgs; i-- > 0;) {
                    VARIANT text;
                    // A null cannot be converted to text, which gives the script its error for
                    // `Join(null)`. Arguments that were logged before the failing one stay in the
                    // log.
                    if (FAILED(VariantChangeType(&text, &arguments[i], 0, VT_BSTR)))
                        return DISP_E_TYPEMISMATCH;
                    log += TmsPlatform::ToUtf8(text.bstrVal) + "|";
                    VariantClear(&text);
                }
                return S_OK;
            case 4:
                listener = arguments[0].pdispVal;
                return S_OK;
            default: {
                // Calls a function of the page while the page waits, and returns the doubled result.
                DISPPARAMS none;
                VARIANT value;
                // The script is still inside its call of `Double` when its function runs here.
                // With a width of 8, the function `() => o.Width + 1` returns 9 and the script
                // receives 18. A failure of the function is passed on to the script.
                const HRESULT outcome = arguments[0].pdispVal->Invoke(0, DISPATCH_METHOD, &none, &value);
                result->vt = VT_I4;
                result->lVal = 2 * value.lVal;
                return outcome;
            }
        }
    }
};

TEST_F(EngineTest, ScriptsUseObjectOfProgram) {
    // The plain pointer gives access to the recorded values. `view.external` takes over the first
    // reference, so the pointer is valid as long as that field is not replaced.
    auto* const external = new ExternalObject;
    view.external = TmsUtils::comlike_ptr<IDispatch>::Attach(external);
    // The script reads and writes a property, passes values of several types, hands over a
    // function, asks for an unknown member, provokes two errors and finally lets the program call
    // back into the page. Its answers replace the whole content of the body, including the script
    // element, so the HTML can be compared exactly.
    Show(R"(<body><script>
        const o = external.Inner;
        o.Width = o.Width + 1;
        o.Join('a\nb', 1.5, true, 'ü\\');
        o.Listen(value => { document.title = value; o.Join(document.title); });
        const answers = [typeof o.Nothing];
        for (const wrong of [() => o.Join(null), () => { o.Width = -1; }])
            try { wrong(); } catch (error) { answers.push(error.message); }
        document.body.textContent = [...answers, o.Double(() => o.Width + 1)].join();
    </script></body>)");
    EXPECT_EQ(GetBodyHtml(), "<body>undefined,Join: this value does not fit,Width: too\nnarrow,18</body>");
    // The width went from 7 to 8. The later attempt to set -1 must not have changed it.
    EXPECT_EQ(external->width, 8);
    // The number and the boolean arrive as typed values and become text in `Join`. The failed
    // `Join(null)` adds nothing.
    EXPECT_EQ(external->log, "a\nb|1.5|True|ü\\|");

    // Now the program calls the page outside any script. The function puts 5 into the title of the
    // document and passes the title back through `Join`, which gives "5|".
    external->log.clear();
    VARIANT value;
    value.vt = VT_I4;
    value.lVal = 5;
    DISPPARAMS parameters{.rgvarg = &value, .cArgs = 1};
    EXPECT_EQ(external->listener->Invoke(0, DISPATCH_METHOD, &parameters, nullptr), S_OK);
    display.Run();
    EXPECT_EQ(external->log, "5|");
    Show("<body>Another</body>");
    // The listener still exists as an object, but the page that its function belonged to has been
    // replaced. The call has to fail instead of reaching the new page.
    EXPECT_EQ(external->listener->Invoke(0, DISPATCH_METHOD, &parameters, nullptr), E_FAIL)
        << "another page is shown";
}

TEST_F(EngineTest, LinkedPagesGetNoObjectOfProgram) {
    view.external = TmsUtils::comlike_ptr<IDispatch>::Attach(new ExternalObject);
    std::ofstream(folder / "other.htm") << "<body><script>document.write(typeof external)</script></body>";
    // The first page is requested by the program and sees the number `Width`. The page behind its
    // link runs a similar script, but must find no `external` at all.
    Show(
        "<body><a href='other.htm'>A link to a page of somebody else</a><script>"
        "document.write(typeof external.Width)</script></body>");
    EXPECT_NE(GetBodyHtml().find("number"), std::string::npos);
    display.Click(At(30, 18)), display.Run();
    // The script writes its result right behind its own end tag, so the angle brackets tell the
    // result apart from the source of the script.
    EXPECT_NE(GetBodyHtml().find(">undefined<"), std::string::npos) << GetBodyHtml();
}

TEST_F(EngineTest, TrustsRequestedPageHoweverItsAddressIsWritten) {
    view.external = TmsUtils::comlike_ptr<IDispatch>::Attach(new ExternalObject);
    std::ofstream(folder / "own page.htm")
        << "<body><script>document.write(typeof external.Width)</script></body>";
    // Combines a scheme, a detour through `..` and a space in the name. Nothing here creates the
    // folder "x", so the detour has to be resolved in the text of the address and not by the file
    // system.
    view.Navigate2((L"file://" + (folder / "x" / ".." / "own page.htm").wstring()).c_str());
    display.Run();
    EXPECT_NE(GetBodyHtml().find(">number<"), std::string::npos) << GetBodyHtml();
}

// The program calls a function of the page, which shows a message. The call fails at once, without waiting
// for the user. The page continues when the user has answered.
TEST_F(EngineTest, FunctionsOfPageMayAskUser) {
    // Answers the message of the page. Assigning the list also drops answers that an earlier test
    // may have left.
    TmsComponent::MessageMgr::Answers() = {IDOK};
    auto* const external = new ExternalObject;
    view.external = TmsUtils::comlike_ptr<IDispatch>::Attach(external);
    Show(R"(<body><script>
        try { external.Double(() => { alert('Hello'); return 1; }); } catch { external.Join('refused'); }
        external.Join('on');
    </script></body>)");
    display.Run();
    EXPECT_EQ(external->log, "refused|on|");
}

TEST_F(EngineTest, ForeignPagesCannotUseFilesOrObjectOfProgram) {
    struct ForeignView : ScriptView {
        // The only difference from the ordinary view, so differing results in this test come from
        // this answer.
        bool IsForeign() const override { return true; }
    } page;
    page.external = TmsUtils::comlike_ptr<IDispatch>::Attach(new ExternalObject);
    page.Create(nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(0, 0, 400, 300), &parent, 1);
    std::vector<TmsKernel::ShellCall> calls;
    // Calls are recorded into a local vector, so recording has to end before this function
    // returns.
    TmsKernel::RecordShellCalls(&calls);
    std::ofstream(folder / "page.htm") << "<body>A file of the user</body>";
    // The script tries a message and a mail address without any click. Then it puts the type of
    // `external` into the fragment of its own address, where the log of the view can show it.
    std::ofstream(folder / "installed.htm") << "<body><script>setTimeout(() => { alert(1);"
                                               "location = 'mailto:x@y'; location.hash = typeof external; });"
                                               "</script></body>";
    // Returns a copy of the lines that this navigation alone has caused, up to the end of one run
    // of the desktop.
    const auto show = [&](const std::wstring& address) {
        page.log.clear();
        page.Navigate2(address.c_str());
        display.Run();
        return page.log;
    };
    const std::wstring file = (folder / "page.htm").wstring();
    // The working directory is remembered before it changes, since it belongs to the whole
    // process.
    const std::filesystem::path installed = folder / "installed", former = std::filesystem::current_path();
    std::filesystem::create_directories(installed / "help");
    std::filesystem::current_path(installed);
    // Makes the subfolder "installed" the folder of the program. The file page.htm lies beside it
    // and therefore outside.
    setenv("TMS_APP_DIR", installed.c_str(), 1);
    // Different spellings that lead to the same forbidden file. In the fourth, "help" stands where
    // a host is expected, and a folder of that name exists in the working directory. In the last
    // one, URL parsers drop the tab, so that `..` appears and leads out of the installed folder.
    // An empty log means that navigation did not even begin.
    for (const std::wstring& address : {file, L"file://" + file, L"FILE:" + file, L"file://help" + file,
                                        L"file://" + installed.wstring() + L"/.\t./page.htm"})
        EXPECT_EQ(show(address), std::vector<std::string>()) << "foreign pages must not read files";
    std::filesystem::current_path(former);
    // The program itself requests this address here. The check of `calls` below covers this as
    // well as the attempt by the script.
    show(L"mailto:x@y");
    auto& shown = TmsComponent::MessageMgr::ShownTexts();
    shown.clear();
    // Now the folder of the test counts as the folder of the program, so installed.htm lies inside
    // it.
    setenv("TMS_APP_DIR", folder.c_str(), 1);
    show((folder / "installed.htm").wstring());  // installed files are allowed
    // Loading the page logs three lines. More than four means that the timer of the script has run
    // and caused further navigation.
    RunUntil([&] { return page.log.size() > 4; });
    // "undefined" in the fragment proves both that the script ran and that it saw no object of the
    // program.
    EXPECT_EQ(std::ranges::count(page.log, "navigated installed.htm#undefined"), 1)
        << testing::PrintToString(page.log);
    // The environment also belongs to the whole process and would influence later tests.
    unsetenv("TMS_APP_DIR");
    TmsKernel::RecordShellCalls(nullptr);
    EXPECT_TRUE(calls.empty());
    EXPECT_TRUE(shown.empty()) << "foreign pages must not ask before the user clicks";
    page.DestroyWindow();

    std::ofstream(folder / "installed.htm")
        << "<body><script>document.write(typeof external.Width)</script></body>";
    // Loads the same address in the ordinary view, where the object is available. So it was the
    // view, and not the place of the file, that kept the object from the page.
    view.external = TmsUtils::comlike_ptr<IDispatch>::Attach(new ExternalObject);
    view.Navigate2((folder / "installed.htm").wstring().c_str()), display.Run();
    EXPECT_NE(GetBodyHtml().find(">number<"), std::string::npos)
        << "the same page is trusted if it is not foreign";
}

TEST_F(EngineTest, FunctionsOfPageFailAfterWindowIsClosed) {
    auto* const external = new ExternalObject;
    view.external = TmsUtils::comlike_ptr<IDispatch>::Attach(external);
    Show("<body><script>external.Listen(() => 1)</script></body>");
    // A pointer of its own, so the function can still be called after the window is gone.
    const auto listener = external->listener;
    view.DestroyWindow();
    DISPPARAMS none;
    // The call comes without running the desktop after the window was destroyed, so it must notice
    // the closed page by itself.
    EXPECT_EQ(listener->Invoke(0, DISPATCH_METHOD, &none, nullptr), E_FAIL);
}

TEST_F(EngineTest, AsksOwnerForEachLink) {
    std::ofstream(folder / "other.htm") << "<body>Other</body>";
    Show(
        "<body><a href='#here'>A link within the page</a><p><a id=here href='other.htm'>A link to "
        "another</a></body>");
    view.log.clear();
    // The first link is clicked twice: the second time, the page is already at this fragment.
    // Neither click may keep the later link from working.
    display.Click(At(30, 18)), display.Run();
    display.Click(At(30, 18)), display.Run();
    display.Click(At(30, 50)), display.Run();
    // Exactly one line: the owner is asked once for the click, not again while the page loads.
    EXPECT_EQ(std::ranges::count(view.log, "link other.htm"), 1) << testing::PrintToString(view.log);
}

TEST_F(EngineTest, GoesBackAndForwardInHistory) {
    std::ofstream(folder / "other.htm") << "<body>Other</body>";
    Show("<body>First</body>");
    view.Navigate2((folder / "other.htm").wstring().c_str());
    display.Run();
    // Drops the lines of the first two visits, so that the log shows just the two steps through
    // the history.
    view.log.clear();
    view.GoBack(), display.Run();
    EXPECT_EQ(GetBodyHtml(), "<body>First</body>");
    view.GoForward(), display.Run();
    EXPECT_EQ(GetBodyHtml(), "<body>Other</body>");
    // Steps through the history pass the owner like other navigation, as "go" and not as "link",
    // and load the page again completely.
    EXPECT_EQ(view.log,
              (std::vector<std::string>{"go page.htm", "navigated page.htm", "complete page.htm",
                                        "go other.htm", "navigated other.htm", "complete other.htm"}));
}

TEST_F(EngineTest, DesktopOpensFilesThatPagesCannotShow) {
    std::vector<TmsKernel::ShellCall> calls;
    TmsKernel::RecordShellCalls(&calls);
    std::ofstream(folder / "list.zip") << "PK\3\4";
    std::ofstream(folder / "run.zip") << "PK\3\4";
    // Gives the file the right to be executed. This is what distinguishes it from list.zip, which
    // has the same content.
    std::filesystem::permissions(folder / "run.zip", std::filesystem::perms::owner_all);
    Show(
        "<body style='margin:0'><a href='list.zip?x=1'>A list</a><p><a href='run.zip'>A program</a><script>"
        "setTimeout(() => location = 'list.zip')</script></body>");
    // Gives the timer of the script another chance to run before the check that nothing was
    // opened.
    display.Run();
    EXPECT_TRUE(calls.empty()) << "a script must not open files";
    display.Click(At(10, 8)), display.Run();
    display.Click(At(10, 42)), display.Run();
    // Recording ends before the assertion, which would leave the function at once and destroy
    // `calls`.
    TmsKernel::RecordShellCalls(nullptr);
    // Two links were clicked, but only the first may reach the desktop. The executable file must
    // not be opened.
    ASSERT_EQ(calls.size(), 1u);
    // The query "?x=1" of the link is not part of the file name and has to be gone.
    EXPECT_TRUE(calls[0].target.ends_with(L"/list.zip"));
}

TEST_F(EngineTest, FieldsGetKeysAndClicks) {
    // What a user types is not part of the HTML of an input. The timer therefore copies the value
    // into the title of the other element, where `GetBodyHtml` finds it.
    Show(
        "<body style='margin:0'><input id=f style='position:absolute;left:10px;top:10px;width:200px'>"
        "<div id=d style='position:absolute;top:100px;width:100px;height:50px' "
        "ondblclick='this.textContent=1'></div>"
        "<script>setInterval(() => d.title = f.value, 1)</script></body>");
    display.Click(At(50, 20)), display.Run();
    display.Type(L"aäß€"), display.Run();
    // Removes the last character as a whole, although the euro sign takes three bytes in UTF-8.
    display.Key(VK_BACK), display.Run();
    EXPECT_NE(GetBodyHtml().find("title=\"aäß\""), std::string::npos) << GetBodyHtml();
    // The desktop knows where text is entered as long as the field has the focus.
    EXPECT_TRUE(display.GetTextInputArea());
    display.DoubleClick(At(50, 120)), display.Run();
    EXPECT_NE(GetBodyHtml().find(">1</div>"), std::string::npos) << GetBodyHtml();
}

TEST_F(EngineTest, MouseSelectsTextAndWheelScrolls) {
    // The handlers report the selected text followed directly by the scroll position. The timer
    // lets them read both after the event has been handled.
    Show(
        "<body style='margin:0;font:20px monospace'>One two three<div style='height:2000px'></div><script>"
        "onmouseup = onscroll = () => setTimeout(() => document.body.title = getSelection() + "
        "scrollY)"
        "</script></body>");
    // Width of a letter in this font of 20 pixels. The word "two" takes the letters 4 to 6, that
    // is, the pixels from 48 to 84.
    const int letter = 12;
    display.MovePointer(At(4 * letter, 12)), display.PressButton(), display.Run();
    // Moves through 62 and 74 to 86, just past the end of the word, and lets the page handle each
    // position.
    for (int x = 5; x <= 7; ++x) display.MovePointer(At(x * letter + 2, 12)), display.Run();
    display.ReleaseButton(), display.Run();
    EXPECT_NE(GetBodyHtml().find("title=\"two0\""), std::string::npos) << GetBodyHtml();
    display.Key('C', {VK_CONTROL}), display.Run();
    EXPECT_EQ(display.GetClipboardData("text/plain"), "two");
    display.TurnWheel(-1), display.Run();
    // One step of the wheel scrolls by 120 pixels. The selection must survive it.
    EXPECT_NE(GetBodyHtml().find("title=\"two120\""), std::string::npos) << GetBodyHtml();
}

TEST_F(EngineTest, EditsTextWithUndoClipboardAndDrop) {
    Show("<body style='margin:0'>Text</body>");
    const auto document = TmsUtils::comlike_ptr<IDispatch>::Attach(view.GetHtmlDocument());
    static_cast<IHTMLDocument2*>(document.get())->put_designMode(BSTR(L"On"));
    // A click to the right of the text puts the caret behind its last letter, so that typing
    // continues the line.
    display.Click(At(200, 5)), display.Run();
    display.Type(L" more"), display.Run();
    EXPECT_NE(GetBodyHtml().find(">Text more<"), std::string::npos);
    // A single undo takes back everything that was typed, and a single redo restores it.
    display.Key('Z', {VK_CONTROL}), display.Run();
    EXPECT_NE(GetBodyHtml().find(">Text<"), std::string::npos);
    display.Key('Y', {VK_CONTROL}), display.Run();
    display.Key('A', {VK_CONTROL}), display.Run();
    display.Key('C', {VK_CONTROL}), display.Run();
    EXPECT_EQ(display.GetClipboardData("text/plain"), "Text more");
    display.CopyInOtherProgram({{"text/plain", "Pasted"}}), display.Run();
    // The whole text is still selected since Ctrl+A, so pasting replaces it instead of adding to
    // it.
    display.Key('V', {VK_CONTROL}), display.Run();
    EXPECT_NE(GetBodyHtml().find(">Pasted<"), std::string::npos) << GetBodyHtml();
    // The page has to accept the text while it is dragged over, before the drop can follow.
    EXPECT_TRUE(display.DragOver(At(2, 5), {{"text/plain", "Dropped"}}));
    display.DropThere(), display.Run();
    EXPECT_NE(GetBodyHtml().find("Dropped"), std::string::npos) << GetBodyHtml();
}

TEST_F(EngineTest, ShowsDialogsAndListsOfLibrary) {
    auto& shown = TmsComponent::MessageMgr::ShownTexts();
    shown.clear();
    // One answer for each dialog in order: OK for the alert, Cancel for the question. Thus
    // `confirm` returns false, which the page writes into its paragraph.
    TmsComponent::MessageMgr::Answers() = {IDOK, IDCANCEL};
    Show(
        "<body style='margin:0'><select id=s style='position:absolute;top:50px;width:100px;height:20px'>"
        "<option>One<option>Two<option>Three</select><p id=p></p><script>setTimeout(() => {"
        "alert('Hello'); p.textContent = confirm('Go on?') }, 1); s.onchange = () => p.textContent = "
        "s.value</script></body>");
    display.Run(100);
    EXPECT_EQ(shown, (std::vector<TmsStringT<wchar_t>>{L"Hello", L"Go on?"}));
    EXPECT_NE(GetBodyHtml().find("false</p>"), std::string::npos) << GetBodyHtml();
    // The arrow key moves on from the selected option.
    display.QueueStep([&] { display.Key(VK_DOWN), display.QueueStep([&] { display.Key(VK_RETURN); }); });
    // The keys were queued before this click because they are meant for the list that it opens.
    // The step for Enter is queued from within the step for the arrow key, so it comes after it.
    // From "One", the arrow key leads to "Two".
    display.Click(At(50, 60)), display.Run();
    display.Run();
    EXPECT_NE(GetBodyHtml().find("Two</p>"), std::string::npos) << GetBodyHtml();
}

TEST_F(EngineTest, SavesFileThatPageHasCreated) {
    const std::wstring file = (folder / "kept.txt").wstring();
    // The empty content checks that a download without any bytes still replaces the file.
    for (const std::string made : {"Made here", ""}) {
        Show(
            "<body style='margin:0'><a id=a download='made.txt' "
            "style='position:absolute;left:10px;top:10px'>Save</a>"
            "<script>a.href = URL.createObjectURL(new Blob(['" +
            made + "']))</script></body>");
        // The old text is longer than both new ones, so remains of it would show if the file were
        // only overwritten from its start.
        ASSERT_TRUE(TmsKernel::ReplaceFile(file, "a longer text that is replaced"));
        CFileDialog::QueueAnswer(file);
        display.Click(At(20, 18));
        // The download can end later than the click, so the test waits for the content and then
        // compares it once more to report a difference.
        RunUntil([&] { return TmsKernel::ReadFile(file) == made; });
        EXPECT_EQ(TmsKernel::ReadFile(file), made);
    }
}

TEST_F(EngineTest, DownloadKeepsItsNameOrReportsThatItFailed) {
    CFileDialog::QueueAnswer((folder / "first.txt").wstring());  // later dialogs begin in this folder
    // The argument completes the open tag and supplies the text of the link, so each case can
    // choose its own name and data.
    const auto download = [&](const std::string& link) {
        Show("<body style='margin:0'><a id=a style='position:absolute;left:10px;top:10px' " + link);
        display.Click(At(20, 18));
    };
    download("download='x.txt' href='data:text/plain,first'>Save</a>");
    // Waits for the first download to end before the next page replaces this one.
    RunUntil([&] { return TmsKernel::ReadFile((folder / "first.txt").wstring()) == "first"; });

    auto& messages = TmsComponent::MessageMgr::ShownTexts();
    messages.clear();
    // The data is not valid base64, so the download fails. No answer is queued for a file dialog
    // here, and the message has to name the file that the link suggests.
    download("download='lost.txt' href='data:text/plain;base64,@@@@@'>Save</a>");
    RunUntil([&] { return !messages.empty(); });
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_EQ(messages[0], L"lost.txt cannot be made");

    CFileDialog::QueueAnswer(L"?");  // the user accepts the suggested name
    // Queues itself again until a window other than the parent is in the foreground, which means
    // that the dialog has opened. A named `std::function` allows this recursion. It is captured by
    // reference, so it must outlive the queued steps.
    const std::function<void()> accept = [&] {
        if (GetForegroundWindow() == parent.m_hWnd) return display.QueueStep(accept);
        display.AdvanceTime(500);  // a new dialog ignores keys for a moment
        display.Key(VK_RETURN);
    };
    // Queued before the click, so that the step is ready when the dialog opens.
    display.QueueStep(accept);
    download("download='made.txt' href='data:text/plain,Made'>Save</a>");
    // The dialog was only confirmed, so the name comes from the link and the folder from the first
    // download.
    RunUntil([&] { return std::filesystem::exists(folder / "made.txt"); });
    EXPECT_EQ(TmsKernel::ReadFile((folder / "made.txt").wstring()), "Made");
}

TEST_F(EngineTest, ClosedPageLeavesNoPartialDownload) {
    // The path of this test's folder also becomes the beginning of the download, which makes the
    // partial file recognizable.
    const std::string mark = folder.string();  // other programs may be downloading at the same time
    // The file is large. Otherwise the download could end before this test sees the partial file.
    Show(
        "<body style='margin:0'><a id=a download style='position:absolute;left:10px;top:10px'>Save</a>"
        "<script>a.href = URL.createObjectURL(new Blob(['" +
        mark + "', new Uint8Array(2e8)]))</script></body>");
    display.Click(At(20, 18));
    std::filesystem::path partial;
    RunUntil([&] {
        for (const auto& each : std::filesystem::directory_iterator(std::filesystem::temp_directory_path())) {
            // Starts as zeros with the length of the mark. Files that are shorter or have another
            // name leave zeros in it and do not match.
            std::string start(mark.size(), 0);
            if (each.is_regular_file() && each.path().filename().string().starts_with("tms-"))
                std::ifstream(each.path()).read(start.data(), static_cast<std::streamsize>(start.size()));
            if (start == mark) partial = each.path();
        }
        return !partial.empty();
    });
    // Without this check, a timeout would leave the path empty, and the last expectation would
    // hold without testing anything.
    ASSERT_FALSE(partial.empty());
    view.DestroyWindow();
    // The desktop does not run in between, so the file must be gone when `DestroyWindow` returns.
    EXPECT_FALSE(std::filesystem::exists(partial));
}

TEST_F(EngineTest, FieldMayAskUserWhenItLosesFocus) {
    Show(
        "<body style='margin:0'><input style='position:absolute;left:10px;top:10px;width:200px' "
        "onblur='alert(1)'><input style='position:absolute;top:50px'></body>");
    // Gives the focus to the first field. Its loss is what triggers the message.
    display.Click(At(50, 20)), display.Run();
    IOleInPlaceActiveObject* page = nullptr;
    view.GetBrowser()->QueryInterface(IID_IOleInPlaceActiveObject, reinterpret_cast<void**>(&page));
    MSG tab{};
    ASSERT_EQ(page->GetWindow(&tab.hwnd), S_OK);
    tab.message = WM_KEYDOWN;
    tab.wParam = VK_TAB;
    // Passes the Tab key directly to the page, as a program does in its message loop. The focus
    // moves on to the second field, and the first one calls `alert` while it loses it.
    EXPECT_EQ(page->TranslateAccelerator(&tab), S_OK) << "the focus stays in the page";
    EXPECT_EQ(GetBodyHtml(), "") << "the page waits for the answer";
    // A silent page does not wait for an answer, so its content becomes available again without
    // anybody closing the message.
    view.GetBrowser()->put_Silent(VARIANT_TRUE);
    EXPECT_NE(GetBodyHtml(), "")
        << "a silent page can be read, for instance to save its text before it is closed";
}

TEST_F(EngineTest, PagesFollowColorScheme) {
    // Colors may change some time after the scheme does. `RunUntil` does not tell whether it timed
    // out, so the pixel is compared again for the result.
    const auto becomes = [&](SkColor color) {
        RunUntil([&] { return display.GetPixel(At(300, 200)) == color; });
        return display.GetPixel(At(300, 200)) == color;
    };
    const SkColor scheme = SkColorSetRGB(0x10, 0x10, 0x10);
    view.styles = L"body { background: #101010; color: #F0F0F0 }";
    Glazier::Schemes().Select(true);
    // The script reports whether the page itself regards the scheme as dark, independently of the
    // painted color.
    const std::string dark = "(prefers-color-scheme: dark)",
                      report = "<script>document.body.title = matchMedia('" + dark + "').matches</script>";
    // The page has its own rule for dark colors, which wins over the background of the host. In
    // the light scheme this rule does not apply, and the color from `view.styles` appears.
    Show("<body><style>@media " + dark + " { body { background: #102030 } }</style>" + report);
    EXPECT_TRUE(becomes(SkColorSetRGB(0x10, 0x20, 0x30)));
    EXPECT_EQ(GetBodyTitle(), "true");
    Glazier::Schemes().Select(false);
    EXPECT_TRUE(becomes(scheme));

    Glazier::Schemes().Select(true);
    // This page sets a light background for a box but no color for its letters. With the light
    // letters of the host, the box would be unreadable.
    Show("<body><p style='background:#FFFFC0'>A box that is written for black letters</p>");
    EXPECT_TRUE(becomes(SK_ColorWHITE))
        << "a page that cannot be read on a dark background is shown in light colors";
    // Fields, buttons and lists alone are no reason to fall back to light colors, so the
    // background of the host stays.
    Show("<body>Text <input value=x> <button>OK</button> <select><option>One</select>");
    EXPECT_TRUE(becomes(scheme));
    // The selected scheme is shared by all tests in the process, so the light one is restored.
    Glazier::Schemes().Select(false);
}

TEST_F(EngineTest, StylesOfHostFollowColorScheme) {
    view.styles = L"body { background: #102030 }";
    Show("<body><input value=x></body>");
    EXPECT_EQ(display.GetPixel(At(300, 200)), SkColorSetRGB(0x10, 0x20, 0x30));
    view.styles = L"body { background: #405060 }";
    // The change of scheme makes the page that is already shown take over the new styles, without
    // another navigation.
    Glazier::Schemes().Select(true), display.Run();
    EXPECT_EQ(display.GetPixel(At(300, 200)), SkColorSetRGB(0x40, 0x50, 0x60));
    // The point lies inside the input. With a white background, its red part would be 0xFF.
    EXPECT_LT(SkColorGetR(display.GetPixel(At(100, 20))), 0x80) << "fields, too";
    Glazier::Schemes().Select(false);
}

}  // namespace
