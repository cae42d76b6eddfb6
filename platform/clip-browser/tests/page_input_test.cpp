// What a person does in pages that run: keys, input methods, mouse, fingers and drags.
#include "platform/clip-browser/tests/engine.h"

namespace {

class PageInputTest : public EngineTest {
protected:
    // Tells the events of these kinds in the order in which the page hears of them.
    static std::string Log(const std::string& kinds, const std::string& what) {
        // The listeners sit on the window and append to the title, so the record grows through the
        // whole test. An array passed as `what` is joined by commas: the key A gives "keydown
        // a,KeyA;".
        return "<script>for (const kind of '" + kinds +
               "'.split(' ')) addEventListener(kind, event => document.body.title += kind + ' ' + " + what +
               " + ';')</script>";
    }
};

TEST_F(PageInputTest, KeysAreHeardOnceAndInOrder) {
    Show("<body><input autofocus>" + Log("keydown keypress keyup", "[event.key, event.code]") + "</body>");
    view.SetFocus();
    // An arrow key produces no character, so its case expects keydown and keyup without a
    // keypress.
    const struct {
        std::function<void()> press;
        std::string told;
    } cases[] = {
        {[&] { display.Key('A'); }, "keydown a,KeyA;keypress a,KeyA;keyup a,KeyA;"},
        {[&] { display.Key(VK_LEFT); }, "keydown ArrowLeft,ArrowLeft;keyup ArrowLeft,ArrowLeft;"},
        {[&] { display.Key(VK_OEM_2); }, "keydown /,Slash;keypress /,Slash;keyup /,Slash;"},
        {[&] {
             // The second key goes down before the first is up, as in fast typing. Each keypress
             // must still follow its own keydown directly.
             display.PressKey('B'), display.PressKey('C'), display.ReleaseKey('B'), display.ReleaseKey('C');
         },
         "keydown b,KeyB;keypress b,KeyB;keydown c,KeyC;keypress c,KeyC;keyup b,KeyB;keyup c,KeyC;"},
        {[&] { display.Key('D', {VK_SHIFT}); },
         "keydown Shift,ShiftLeft;keydown D,KeyD;keypress D,KeyD;keyup D,KeyD;keyup Shift,ShiftLeft;"},
        {[&] { display.Type(L"e"); }, "keydown e,KeyE;keypress e,KeyE;keyup e,KeyE;"},
    };
    // The title is never cleared, so each case is compared with everything told so far. A late or
    // repeated event of an earlier case fails here, too.
    std::string all;
    for (const auto& [press, told] : cases) {
        press(), display.Run();
        all += told;
        EXPECT_EQ(Told(), all);
    }
}

TEST_F(PageInputTest, InputMethodsComposeInFields) {
    Show(
        "<body style='margin:0'><iframe style='position:absolute;left:50px;top:40px;border:0' srcdoc=\""
        "<input style='position:absolute;left:10px;top:20px;width:200px;height:20px'>\"></iframe>"
        "<input id=f style='position:absolute;left:10px;top:200px;width:200px'>" +
        Log("compositionstart compositionend", "event.data") + "</body>");
    // The frame at (50, 40) holds a field at (10, 20), so the field begins at (60, 60) in the
    // page. The input area must include the offset of the frame.
    display.Click(At(70, 70)), display.Run();
    ASSERT_TRUE(display.GetTextInputArea());
    EXPECT_TRUE(CRect(At(60, 60), CSize(20, 20)).PtInRect(display.GetTextInputArea()->CenterPoint()));
    display.Click(At(20, 210)), display.Run();
    display.Compose(L"ㅎ", 1), display.Run();
    display.Compose(L"하", 1), display.Run();
    display.Compose(L"", 0), display.Type(L"한"), display.Run();
    EXPECT_EQ(Told(), "compositionstart ;compositionend 한;");
    display.Compose(L"x", 1), display.Run();
    // No text is typed after this empty composition, so compositionend carries no data.
    display.Compose(L"", 0), display.Run(100);
    EXPECT_EQ(Told(), "compositionstart ;compositionend 한;compositionstart ;compositionend ;");
}

}  // namespace
