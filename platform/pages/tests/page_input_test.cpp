// Input in pages with scripts: keys, input methods, mouse, touch, and drag and drop.
#include "platform/host.h"
#include "platform/pages/tests/engine.h"
#include "platform/windows/desktop.h"

namespace {

// Tests drive the simulated display and then read the title of the page's body, where scripts in
// the page write what they saw.
class PageInputTest : public EngineTest {
protected:
    // Returns a script that adds each event of these kinds to the title of the page's body.
    static std::string LogEvents(const std::string& kinds, const std::string& what) {
        // The listeners sit on the window, so events that bubble up from a field arrive there too.
        // `what` is a script expression that may use `event`; an array is joined by commas, so
        // `[event.key, event.code]` gives "keydown a,KeyA;".
        return "<script>for (const kind of '" + kinds +
               "'.split(' ')) addEventListener(kind, event => document.body.title += kind + ' ' + " + what +
               " + ';')</script>";
    }
    // Drags from `from` over all `places` and releases the button at the last of them.
    void Drag(CPoint from, std::vector<CPoint> places) {
        // The page handles the press before the pointer moves.
        display.MovePointer(from), display.PressButton(), display.Run();
        // The steps are queued before the move below that starts the drag, so they are ready once
        // it is under way. `place` is copied, which keeps a step independent of the loop.
        for (const CPoint& place : places) display.QueueStep([this, place] { display.MovePointer(place); });
        display.QueueStep([this] { display.ReleaseButton(); });
        // Moving 12 pixels with the button held turns the press into a drag.
        display.MovePointer(from + CSize(12, 0)), display.Run(), display.Run();
        // Lets enough time pass that the next press does not count as a further click at the same
        // place.
        display.AdvanceTime(1000);
    }
    // Executes a script in the page that is shown now, then lets the page react.
    void Run(const wchar_t* script) {
        const auto document = TmsUtils::comlike_ptr<IDispatch>::Attach(view.GetHtmlDocument());
        IHTMLWindow2* window = nullptr;
        // The cast relies on the view's document being an `IHTMLDocument2`. The window comes with
        // a reference of its own, hence the `Release` below.
        static_cast<IHTMLDocument2*>(document.get())->get_parentWindow(&window);
        window->execScript(BSTR(script), nullptr, nullptr);
        window->Release();
        display.Run();
    }
};

TEST_F(PageInputTest, PageGetsEachKeyOnceAndInOrder) {
    // `key` follows the modifiers while `code` names the physical key, so D with Shift reports
    // "D,KeyD".
    Show("<body><input autofocus>" + LogEvents("keydown keypress keyup", "[event.key, event.code]") +
         "</body>");
    view.SetFocus();
    const struct {
        std::function<void()> press;
        // What this case adds to the title. Keys that yield no character, such as the left arrow
        // or C with Control, have no keypress.
        std::string expected;
    } cases[] = {
        {[&] { display.Key('A'); }, "keydown a,KeyA;keypress a,KeyA;keyup a,KeyA;"},
        {[&] { display.Key(VK_LEFT); }, "keydown ArrowLeft,ArrowLeft;keyup ArrowLeft,ArrowLeft;"},
        {[&] { display.Key(VK_OEM_2); }, "keydown /,Slash;keypress /,Slash;keyup /,Slash;"},
        {[&] {
             // C goes down before B comes up, so each release must be matched with its own key.
             display.PressKey('B'), display.PressKey('C'), display.ReleaseKey('B'), display.ReleaseKey('C');
         },
         "keydown b,KeyB;keypress b,KeyB;keydown c,KeyC;keypress c,KeyC;keyup b,KeyB;keyup c,KeyC;"},
        {[&] { display.Key('D', {VK_SHIFT}); },
         "keydown Shift,ShiftLeft;keydown D,KeyD;keypress D,KeyD;keyup D,KeyD;keyup Shift,ShiftLeft;"},
        {[&] { display.Key('C', {VK_CONTROL}); },
         "keydown Control,ControlLeft;keydown c,KeyC;keyup c,KeyC;keyup Control,ControlLeft;"},
        {[&] { display.Type(L"e"); }, "keydown e,KeyE;keypress e,KeyE;keyup e,KeyE;"},
    };
    // The title keeps growing from case to case, so the expected texts are added up. Comparing the
    // whole also reveals events that arrive twice or late.
    std::string all;
    for (const auto& [press, expected] : cases) {
        press(), display.Run();
        all += expected;
        EXPECT_EQ(GetBodyTitle(), all);
    }
}

TEST_F(PageInputTest, InputMethodsComposeInFields) {
    // The field in the frame starts at (50 + 10, 40 + 20) = (60, 60) of the page, the field `f` at
    // (10, 200).
    Show(
        "<body style='margin:0'><iframe style='position:absolute;left:50px;top:40px;border:0' srcdoc=\""
        "<input style='position:absolute;left:10px;top:20px;width:200px;height:20px'>\"></iframe>"
        "<input id=f style='position:absolute;left:10px;top:200px;width:200px'>" +
        LogEvents("compositionstart compositionend", "event.data") + "</body>");
    display.Click(At(70, 70)), display.Run();
    // Stops here without an area, because the next line dereferences it.
    ASSERT_TRUE(display.GetTextInputArea());
    // The area must be given in coordinates of the page. If the offset of the frame were missing,
    // its centre would lie near (20, 30), outside this square from 60 to 80.
    EXPECT_TRUE(CRect(At(60, 60), CSize(20, 20)).PtInRect(display.GetTextInputArea()->CenterPoint()));
    // The listeners belong to the outer page and hear nothing from the frame, so the composing is
    // done in `f`.
    display.Click(At(20, 210)), display.Run();
    display.Compose(L"ㅎ", 1), display.Run();
    display.Compose(L"하", 1), display.Run();
    // The input method first empties its composition and then sends the final text. The page must
    // see both as one end that carries the text.
    display.Compose(L"", 0), display.Type(L"한"), display.Run();
    EXPECT_EQ(GetBodyTitle(), "compositionstart ;compositionend 한;");
    // Here no text follows the emptied composition, so it ends with empty data.
    display.Compose(L"x", 1), display.Run();
    display.Compose(L"", 0), display.Run(100);
    EXPECT_EQ(GetBodyTitle(), "compositionstart ;compositionend 한;compositionstart ;compositionend ;");
}

TEST_F(PageInputTest, ComposedTextIsKeptWhenFocusMoves) {
    // The timer copies both values into the title as "f|g", so text that is still being composed
    // is visible as well.
    Show(
        "<body style='margin:0'><input id=f style='position:absolute;left:10px;top:10px;width:200px'>"
        "<input id=g style='position:absolute;left:10px;top:100px;width:200px'>"
        "<script>setInterval(() => document.body.title = f.value + '|' + g.value, 1)</script></body>");
    display.Click(At(20, 20)), display.Run();
    display.Compose(L"한", 1), display.Run();
    // The composition is still open when the click moves the focus to `g`.
    display.Click(At(20, 110)), display.Run();
    EXPECT_EQ(GetBodyTitle(), "한|") << "the composed text is kept";
    display.Compose(L"nihao", 5), display.Run();
    display.Click(At(20, 20)), display.Run();
    EXPECT_EQ(GetBodyTitle(), "한|nihao") << "the complete text";
    display.Compose(L"zaijian", 7), display.Run();
    parent.SetFocus(), display.Run();
    // The text joins the 한 that is already in `f`, before or after it depending on the caret, so
    // the test looks for the part alone.
    EXPECT_TRUE(GetBodyTitle().find("zaijian") != std::string::npos)
        << "also if the focus leaves the page: " << GetBodyTitle();
    // Without focus there is no place for an input method to write. The area must come back with
    // the focus.
    EXPECT_FALSE(display.GetTextInputArea());
    view.SetFocus(), display.Run();
    EXPECT_TRUE(display.GetTextInputArea());
}

TEST_F(PageInputTest, DragsTextsLinksAndPicturesToOtherPrograms) {
    const std::string picture =
        "data:image/"
        "png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+"
        "M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";
    // The paragraph is selected on loading, so a press on it drags the selected text instead of
    // starting a new selection.
    Show(
        "<body style='margin:0;font:20px monospace'><a href='http://localhost/help'>A link</a><p id=p>A "
        "text</p><img src='" +
        picture +
        "' style='position:absolute;left:0;top:100px;width:40px;height:40px'><script>onload = () => "
        "getSelection().selectAllChildren(p)</script></body>");
    const struct {
        CPoint from;
        // A null `data` means that the type must be present but its content is not compared.
        const char *type, *data;
    } cases[] = {{{20, 55}, "text/plain", "A text"},
                 {{20, 10}, "text/uri-list", "http://localhost/help"},
                 {{20, 120}, "image/png", nullptr}};
    for (const auto& [from, type, data] : cases) {
        // 1 is the effect for copying, as if the other program accepted the data.
        display.SetOutsideDropEffect(1);
        Drag(At(from.x, from.y), {At(700, 600), At(710, 600)});
        const std::string* const taken = TmsDisplay::FindData(display.GetDroppedData(), type);
        ASSERT_TRUE(taken) << type;
        // Without an expected text, the data is compared with itself and passes.
        EXPECT_EQ(*taken, data ? data : *taken);
        display.SwitchBack(), display.Run();
    }
    // The second case starts on the link to `help`, and a click there would have been logged.
    EXPECT_EQ(std::ranges::count(view.log, "link help"), 0) << "a drag is no click";
}

TEST_F(PageInputTest, DragsTextWithinPage) {
    // Offsets 4 to 8 select "two " with the space after it, so the moved word brings its own
    // separator.
    Show(
        "<body style='margin:0;font:20px monospace' contenteditable>one two three<script>onload = () => {"
        "const text = document.body.firstChild; getSelection().setBaseAndExtent(text, 4, text, 8) "
        "}</script></body>");
    // A character is 12 pixels wide, so x = 60 lies within the selection, which covers 48 to 96. x
    // = 1 is in front of the first letter.
    Drag(At(60, 10), {At(30, 12), At(1, 12)});
    EXPECT_NE(GetBodyHtml().find(">two one three<"), std::string::npos) << GetBodyHtml();
}

TEST_F(PageInputTest, PagesDecideWhatDropsDo) {
    // The zone handles its drops itself and writes "types|text|files" to the title. The field
    // leaves drops to the engine, and its missing border and padding let the test compute
    // positions of characters.
    Show(
        "<body style='margin:0'><div id=zone "
        "style='position:absolute;top:100px;width:100px;height:50px'></div>"
        "<input id=field style='position:absolute;left:0;top:0;width:200px;border:0;padding:0;font:20px "
        "monospace' value='one two'>"
        "<script>zone.ondragover = event => { event.preventDefault(); event.dataTransfer.dropEffect = 'copy' "
        "};"
        "zone.ondrop = event => { event.preventDefault(); const data = event.dataTransfer;"
        "Promise.all([...data.files].map(async file => file.name + '=' + await file.text())).then(files => "
        "document.body.title = "
        "[data.types, data.getData('text/plain'), files].join('|')) };"
        "field.oninput = () => document.body.title = field.value</script></body>");
    // Neither the zone nor the field is at this place, so nothing accepts the data and the effect
    // is 0.
    EXPECT_EQ(display.DragOver(At(20, 200), {{"text/plain", "x"}}), 0);
    EXPECT_EQ(display.DragOver(At(20, 120), {{"text/plain", "x"}}), 1);
    EXPECT_EQ(display.DropThere(), 1);
    // The title is set when the promise is fulfilled, which is after the drop itself.
    display.Run();
    EXPECT_EQ(GetBodyTitle(), "text/plain|x|");
    // 4 * 12 + 1 = 49 is just behind "one ", so the text lands between the two words.
    EXPECT_EQ(display.DragOver(At(4 * 12 + 1, 10), {{"text/plain", "and "}}), 1);
    display.DropThere(), display.Run();
    EXPECT_EQ(GetBodyTitle(), "one and two");

    // A page that is not trusted gets the name and the content of the file, but not its path.
    std::ofstream(folder / "a b.txt") << "content";
    // Both entries reveal the path, one as an escaped address and the other as plain text, so both
    // have to be withheld from an untrusted page.
    ExchangeData file = {{"text/uri-list", "file://" + (folder / "a%20b.txt").string() + "\r\n"},
                         {"text/plain", (folder / "a b.txt").string()}};
    // The copy has the same scripts. It differs in how it is opened: by a script of the page, not
    // by the program.
    std::filesystem::copy(folder / "page.htm", folder / "strange.htm");
    // `file` is captured by reference, so the change further down applies to the last drop.
    const auto drop = [&] {
        EXPECT_EQ(display.DragOver(At(20, 120), file), 1);
        display.DropThere(), display.Run(), display.Run();
        return GetBodyTitle();
    };
    // The page that the program opened itself does get the path.
    EXPECT_NE(drop().find(folder.string()), std::string::npos);
    Run(L"location = 'strange.htm'");
    display.Run();
    EXPECT_EQ(drop(), "Files||a b.txt=content");

    // Files that are too large for one drop are left out, and a message names them.
    std::ofstream(folder / "film") << "";
    // Makes the file 33 MiB long without writing that much content.
    std::filesystem::resize_file(folder / "film", 33 << 20);
    auto& messages = TmsComponent::MessageMgr::ShownTexts();
    // Messages of earlier steps would disturb the count below.
    messages.clear();
    const std::string place = "file://" + folder.string();
    // The large file comes first, which shows that leaving it out does not end the reading of the
    // list.
    file[0].second = place + "/film\r\n" + place + "/a%20b.txt\r\n";
    EXPECT_EQ(drop(), "Files||a b.txt=content");
    // Stops here if there is no message, since the next line reads the first one.
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_NE(messages[0].Find(L": film"), -1);
}

// A page that names a file in a drag onto itself must not get the content of the file.
TEST_F(PageInputTest, PagesCannotDragFilesToThemselves) {
    std::ofstream(folder / "secret.txt") << "content";
    // The script writes the path with a zero after each character, which is the form of UTF-16
    // text, and ends the list with further zeros. The plain text is there to show that the drag
    // took place.
    Show(
        "<body style='margin:0'><div id=from draggable=true style='height:50px'></div>"
        "<div id=to style='height:50px'></div><script>"
        "from.ondragstart = event => { const path = '" +
        (folder / "secret.txt").string() +
        "'; event.dataTransfer.setData('cf_hdrop', [...path].map(c => c + '\\0').join('') + '\\0\\0');"
        "event.dataTransfer.setData('text/plain', 'x') };"
        "to.ondragover = event => event.preventDefault();"
        "to.ondrop = event => { const data = event.dataTransfer; document.body.title = "
        "[data.types, data.files.length].join('|') }</script></body>");
    Drag(At(20, 20), {At(20, 60), At(20, 70)});
    // The file type is missing from the list of types too, and no file is offered.
    EXPECT_EQ(GetBodyTitle(), "text/plain|0");
}

TEST_F(PageInputTest, FramesCannotDragFilePathsOut) {
    // Three types that can name files for other programs, and plain text for comparison. The text
    // has no double quotes, because it is also put into a `srcdoc` attribute that uses them.
    const std::string part =
        "<body style='margin:0'><div draggable=true style='height:50px'></div><script>"
        "document.querySelector('div').ondragstart = event => { for (const [type, text] of "
        "[['text/uri-list', 'file:///etc/passwd'], ['application/x-kde4-urilist', 'file:///etc/passwd'], "
        "['text/x-moz-url', 'f\\0i\\0l\\0e\\0:\\0/\\0/\\0/\\0e\\0t\\0c\\0'], "
        "['text/plain', 'x']]) event.dataTransfer.setData(type, text) }</script></body>";
    // The same content is tested first inside a frame and then as the page itself.
    for (const bool isOwn : {false, true}) {
        Show(isOwn ? part
                   : "<body style='margin:0'><iframe style='border:0' srcdoc=\"" + part +
                         "\"></iframe></body>");
        display.SetOutsideDropEffect(1);
        RunUntil([&] {  // repeats the drag, since a busy engine may handle the press too late
            Drag(At(20, 20), {At(700, 600), At(710, 600)});
            display.SwitchBack(), display.Run();
            // Waits for a type that must arrive in either case. From a frame the list of addresses
            // is not expected, so waiting for it would be in vain.
            return TmsDisplay::FindData(display.GetDroppedData(), isOwn ? "text/uri-list" : "text/plain");
        });
        EXPECT_TRUE(TmsDisplay::FindData(display.GetDroppedData(), "text/plain"));
        // Plain text may leave from both, but the types that can name files leave only from the
        // page itself.
        for (const char* const type : {"text/uri-list", "application/x-kde4-urilist", "text/x-moz-url"})
            EXPECT_EQ(TmsDisplay::FindData(display.GetDroppedData(), type) != nullptr, isOwn) << type;
    }
}

TEST_F(PageInputTest, CopyWithoutSelectionKeepsClipboard) {
    // Fields of type email do not tell scripts their selection, so `b` checks that copying does
    // not depend on that. `c` is empty, but its listener supplies data of its own.
    Show(
        "<body><input id=a value=first><input id=b type=email value=second><p id=p>third</p><input id=c>"
        "<script>c.oncopy = event => { event.preventDefault(); event.clipboardData.setData('text/plain', "
        "'own') }</script></body>");
    view.SetFocus();
    // The order matters: the cases with `setSelectionRange` rely on the focus that the first case
    // gave to `a`, and `b.blur()` follows the focus on `b`.
    const struct {
        const wchar_t* select;
        UINT key;
        // "before" means that the clipboard was left alone.
        const char* copied;
    } cases[] = {{L"a.focus(); a.select()", 'C', "first"},
                 {L"a.setSelectionRange(2, 2)", 'C', "before"},
                 {L"a.setSelectionRange(2, 2)", 'X', "before"},
                 {L"b.focus(); b.select()", 'C', "second"},
                 {L"b.blur(); getSelection().selectAllChildren(p)", 'C', "third"},
                 {L"c.focus()", 'C', "own"}};
    for (const auto& [select, key, copied] : cases) {
        display.SetClipboardData({{"text/plain", "before"}});
        Run(select);
        display.Key(key, {VK_CONTROL}), display.Run();
        EXPECT_EQ(display.GetClipboardData("text/plain").value_or(""), copied) << copied;
    }
}

TEST_F(PageInputTest, UndoFiresInputEvent) {
    // The value is a text, so `value + 1` appends the digit. Typing adds "51", and undoing leaves
    // an empty value and adds "1", which gives "511".
    Show("<body><input type=number autofocus oninput='document.body.title += value + 1'></body>");
    view.SetFocus();
    display.Type(L"5"), display.Run();
    display.Key('Z', {VK_CONTROL}), display.Run();
    EXPECT_EQ(GetBodyTitle(), "511");
}

TEST_F(PageInputTest, SeveralClicksSelectWordsAndParagraphs) {
    Show(
        "<body style='margin:0;font:20px monospace'><p style='margin:0'>One two three</p><p>Four</p></body>");
    // Copies the selection and returns at most 13 characters, the length of "One two three". This
    // cuts off line breaks that come with a whole paragraph.
    const auto copied = [&] {
        display.Run();
        display.Key('C', {VK_CONTROL}), display.Run();
        return display.GetClipboardData("text/plain").value_or("").substr(0, 13);
    };
    // x = 60 is within the second word, which covers 48 to 84.
    display.DoubleClick(At(5 * 12, 10));
    // The selection may include the space after the word, so only three letters are compared.
    EXPECT_EQ(copied().substr(0, 3), "two");
    // No time has passed, so this is the third click at the same place and selects the paragraph.
    display.PressButton(), display.ReleaseButton();
    EXPECT_EQ(copied(), "One two three");
    // Ends the series, so that the next click merely sets the caret.
    display.AdvanceTime(1000);
    display.Click(At(1, 10)), display.Run();
    // 7 * 12 + 1 = 85 is just behind "One two", and Shift extends the selection from the caret to
    // there.
    display.PressKey(VK_SHIFT), display.Click(At(7 * 12 + 1, 10)), display.ReleaseKey(VK_SHIFT);
    EXPECT_EQ(copied(), "One two");
}

TEST_F(PageInputTest, NewPageGetsPositionOfPointer) {
    // The title changes only when the page learns that the pointer is over it.
    std::ofstream(folder / "next.htm")
        << "<body style='cursor:wait' onmouseover='document.body.title = \"seen\"'>Next</body>";
    Show("<body style='margin:0;font:20px monospace'><a href='next.htm'>A link</a></body>");
    // The pointer stays where it is after the click, so the new page must be told its position
    // without a move.
    display.Click(At(20, 10)), display.Run();
    RunUntil([&] { return GetBodyTitle() == "seen"; });
    EXPECT_EQ(GetBodyTitle(), "seen");
    EXPECT_EQ(display.GetCursorName(), IDC_WAIT);
}

TEST_F(PageInputTest, TouchClicksScrollsAndOpensMenu) {
    // The log appends to the title, but scrolling replaces it.
    Show("<body style='margin:0'><div style='height:3000px'></div>" + LogEvents("click contextmenu", "''") +
         "<script>onscroll = () => document.body.title = 'scrolled'</script></body>");
    display.Touch(1, At(50, 50)), display.Run();
    display.LiftFinger(1), display.Run(), display.Run();
    EXPECT_EQ(GetBodyTitle(), "click ;");
    display.Touch(1, At(50, 50)), display.Run();
    // The menu opens while the finger rests. The key that closes it is therefore queued before the
    // wait.
    display.QueueStep([&] { display.Key(VK_ESCAPE); });
    display.Run(700);
    // Lifting the finger after a long touch must not add a click.
    display.LiftFinger(1), display.Run();
    EXPECT_EQ(GetBodyTitle(), "click ;contextmenu ;");
    display.Touch(1, At(50, 250)), display.Run();
    // The finger moves up in steps of 20, from 230 to 110, so the page scrolls down.
    for (int y = 230; y > 100; y -= 20) display.Touch(1, At(50, y)), display.Run();
    display.LiftFinger(1), display.Run();
    // A click on lifting the finger would have been appended to this text.
    EXPECT_EQ(GetBodyTitle(), "scrolled");
}

}  // namespace
