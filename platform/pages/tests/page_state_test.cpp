// Pages with scripts: their visibility and focus, tooltips, and the keys for undo.
#include "platform/pages/tests/engine.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/display-link.h"
#include "platform/windows/system.h"

namespace {

TEST_F(EngineTest, PagesKnowTheirVisibilityAndFocus) {
    // The script appends each event to the title, but skips one that repeats the last. The events
    // "focus" and "blur" do not bubble, so these listeners hear only those of the window, not
    // those of the input field.
    Show(
        "<body><input autofocus><script>let last; const tell = what => { if (what !== last) "
        "document.body.title += what + ';'; last = what; };"
        "document.addEventListener('visibilitychange', () => tell(document.visibilityState));"
        "for (const kind of ['focus', 'blur']) addEventListener(kind, () => tell(kind))</script></body>");
    CWnd cover;
    const uint64_t surface = TmsWindows::SurfaceId(*TmsWindows::Find(parent.m_hWnd));
    const struct {
        const char* what;
        std::function<void()> act;
        // Only what this step adds to the title. The steps build on each other: after "minimized"
        // the page has lost the focus and nothing gives it back, so the later steps expect no
        // "focus;" or "blur;".
        std::string expected;
    } cases[] = {
        {"focused", [&] { view.SetFocus(); }, "focus;"},
        {"another program is active", [&] { display.SwitchAway(); }, "blur;"},
        {"back again", [&] { display.SwitchBack(); }, "focus;"},
        {"hidden with its parent", [&] { parent.ShowWindow(SW_HIDE); }, "blur;hidden;"},
        {"shown", [&] { parent.ShowWindow(SW_SHOW), view.SetFocus(); }, "focus;visible;"},
        {"minimized", [&] { parent.ShowWindow(SW_MINIMIZE); }, "blur;hidden;"},
        {"restored", [&] { parent.ShowWindow(SW_RESTORE); }, "visible;"},
        {"hidden by the desktop",
         [&] { display.PutEvent({.type = DisplayEvent::Hidden, .surface = surface}); }, "hidden;"},
        {"back", [&] { display.PutEvent({.type = DisplayEvent::Exposed, .surface = surface}); }, "visible;"},
        {"covered",
         [&] {
             cover.CreateEx(0, AfxRegisterWndClass(0), L"", WS_CHILD | WS_VISIBLE, CRect(0, 0, 400, 300),
                            &parent, 2);
             // The cover is a sibling of the view, so it must be above the view in the Z order to
             // hide it.
             cover.SetWindowPos(&CWnd::wndTop, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
         },
         "hidden;"},
        {"uncovered", [&] { cover.DestroyWindow(); }, "visible;"}};
    std::string before = GetBodyTitle();
    // The whole title is compared, so an unexpected event fails the test just like a missing one.
    // For example, "focus;" must become exactly "focus;blur;" in the second step.
    for (const auto& [what, act, expected] : cases) {
        act();
        display.Run(100);
        std::string now;
        RunUntil(
            [&] { return (now = GetBodyTitle()) == before + expected; });  // the page may get the event late
        EXPECT_EQ(now, before + expected) << what;
        // Continues from the actual title, so that one wrong step does not make all later ones
        // fail.
        before = now;
    }
}

TEST_F(EngineTest, TitlesOfElementsAreTooltips) {
    Show(
        "<body style='margin: 0'><p style='margin: 0; height: 50px'>Plain</p>"
        "<p title='Outer' style='margin: 0; height: 50px; width: 100px'>Titled</p>"
        "<iframe style='border: 0; width: 200px; height: 50px' srcdoc=\"<body style='margin: 0'>"
        "<p title='Inner' style='margin: 0; height: 20px; width: 80px'>Framed\"></iframe></body>");
    // Points and rectangles are relative to the page. The frame begins at y = 100, so the point at
    // y = 110 is 10 pixels inside it and hits the "Inner" paragraph, which is 20 pixels high. The
    // last case returns to the plain paragraph, where the former tooltip must be gone.
    const struct {
        CPoint point;
        std::string text;
        CRect rect;
    } cases[] = {{{10, 10}, "", {}},
                 {{10, 60}, "Outer", {0, 50, 100, 100}},
                 {{10, 110}, "Inner", {0, 100, 80, 120}},
                 {{10, 20}, "", {}}};
    for (const auto& [point, text, rect] : cases) {
        display.MovePointer(At(point.x, point.y));
        display.Run();
        // A new query for each point, so no text or rectangle of the former one can remain.
        ToolTipQuery query;
        const auto ask = [&](ToolTipRequest request) {
            return SendMessageW(WindowFromPoint(At(point.x, point.y)), WM_TAMSOTOOLTIP,
                                static_cast<WPARAM>(request), reinterpret_cast<LPARAM>(&query));
        };
        EXPECT_EQ(ask(ToolTipRequest::MayShow) != 0, !text.empty()) << point.y;
        ask(ToolTipRequest::Texts);
        EXPECT_EQ(TmsPlatform::ToUtf8(query.text.AsView()), text);
        // Adding At(0, 0) moves the rectangle from the page's coordinates to those of the pointer.
        EXPECT_EQ(query.rect, text.empty() ? CRect() : rect + At(0, 0)) << text;
    }
}

TEST_F(EngineTest, ProgramGetsUndoKeysThatPageDoesNotUse) {
    Show("<body><input autofocus></body>");
    view.SetFocus();
    const auto uses = [&](unsigned key) { return IsKeyUsedInside(GetParent(GetFocus()), key); };
    const auto getUnusedKeys = [&] {
        // The question is asked while Ctrl is held, and the display runs first so that the page
        // can process the key.
        display.PressKey(VK_CONTROL), display.Run();
        const std::string left = std::string(uses('Z') ? "" : "undo ") + (uses('Y') ? "" : "redo");
        display.ReleaseKey(VK_CONTROL), display.Run();
        return left;
    };
    // Nothing has been typed, so both keys are left to the program. After the "a" the page needs
    // undo itself, and once that is undone it needs redo instead.
    EXPECT_EQ(getUnusedKeys(), "undo redo");
    display.Type(L"a"), display.Run();
    EXPECT_EQ(getUnusedKeys(), "redo");
    display.Key('Z', {VK_CONTROL}), display.Run();
    EXPECT_EQ(getUnusedKeys(), "undo ");
}

}  // namespace
