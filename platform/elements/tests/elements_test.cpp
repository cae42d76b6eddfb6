// Native elements on the headless display, with input from a simulated user.
#include "platform/elements.h"
#include "platform/display.h"
#include "platform/elements/touch.h"
#include "platform/glazier/clicks.h"
#include "platform/glazier/images.h"
#include "platform/glazier/theme.h"
#include "platform/kernel/text.h"
#include "platform/mfc/date-time.h"
#include "platform/tmsctl/application.h"
#include "platform/windows/desktop.h"
#include "platform/windows/pens.h"
#include "tests/support/folder.h"

#include <gtest/gtest.h>

#include "include/core/SkCanvas.h"
#include "tests/support/user.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace {

using namespace Framework;
using namespace Framework::UI;
using namespace Framework::UI::ElementCreation;
using Element = IPlatformElement;
using Log = std::vector<std::string>;

// The parent of the elements under test. It fills its own background, so that the pixels beside an
// element have a known color.
class Frame : public CWnd {
protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != WM_ERASEBKGND) return CWnd::WindowProc(message, wParam, lParam);
        CRect rect;
        GetClientRect(rect);
        // For this message, wParam is the DC to paint in. It belongs to the sender, so it is
        // borrowed here and not deleted.
        AfxBorrowedDC dc(reinterpret_cast<HDC>(wParam));
        static_cast<CDC*>(dc)->FillSolidRect(rect, Glazier::SchemeColorAt(Glazier::Color_Base).ToColorRef());
        return 1;
    }
};

// Gives a test a visible frame on a fresh display, and a log in which handlers note what they were
// told. The frame is a popup without border or caption, so its client area starts at (100, 100) on
// the screen. The helpers below add that offset and take client coordinates, while direct calls of
// `display` take screen coordinates.
class ElementsTest : public UserTest {
protected:
    ElementsTest() {
        display.Reset();
        frame.CreateEx(0, AfxRegisterWndClass(0), L"Frame", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN,
                       CRect(100, 100, 500, 400), nullptr, 0);
        frame.SetForegroundWindow();
        display.Run();
    }
    // The locals of a test and the members of derived fixtures are gone before this body runs, so
    // the elements are destroyed before their parent window.
    ~ElementsTest() override {
        frame.DestroyWindow();
        display.Reset();
    }

    PEHandle Parent() const { return PEHandle(frame.m_hWnd); }
    void Show(Element* element, CRect rect) {
        element->SetRect(rect);
        element->SetVisible(true);
        // Stays the last step, because a paint handler may destroy the element while the display
        // runs.
        display.Run();
    }
    void Move(int x, int y) { display.MovePointer({100 + x, 100 + y}), display.Run(); }
    void Click(int x, int y, int button = 1) { display.Click({100 + x, 100 + y}, button), display.Run(); }
    SkColor Pixel(int x, int y) const { return display.GetPixel({100 + x, 100 + y}); }
    // Does nothing unless the environment variable TMS_PICTURES names a folder. The pictures are
    // for people to look at; no test compares them.
    void SavePicture(const char* name) {
        if (const char* const folder = std::getenv("TMS_PICTURES")) {
            display.Run();
            display.SavePng(std::string(folder) + "/" + name + ".png", 0);
        }
    }
    // Empties the log as well, so that each expectation covers just the events since the previous
    // call.
    Log TakeLog() { return std::exchange(log, {}); }
    // The handler holds its own copy of the name but refers to the fixture, so it must not run
    // after the fixture is gone.
    auto Record(const std::string& name) {
        return [this, name] { log.push_back(name); };
    }
    // Records pointer, key and size events with their main values.
    void RecordInput(Element::EventHandlers& events) {
        // An entry has the form "name button/buttonState x,y". For example, "down 1/1 5,5" is a
        // press of button 1 at (5, 5) within the element, with that button held. The lambda keeps
        // just the pointer to the name, which is enough for the string literals passed below.
        const auto mouse = [this](const char* name) {
            return [this, name](const Element::MouseEvent& e, EventResult& result) {
                log.push_back(std::string(name) + " " + std::to_string(e.button) + "/" +
                              std::to_string(e.buttonState) + " " + std::to_string(e.x) + "," +
                              std::to_string(e.y));
                result.SetHandled();
            };
        };
        events.onMouseEnter = mouse("enter");
        events.onMouseMove = mouse("move");
        events.onMouseLeave = mouse("leave");
        events.onButtonDown = mouse("down");
        events.onButtonUp = mouse("up");
        events.onDoubleClick = mouse("double");
        events.onSize = [this](int w, int h, EventResult&) {
            log.push_back("size " + std::to_string(w) + "x" + std::to_string(h));
        };
        events.onKey = [this](const Element::KeyEvent& e, EventResult& result) {
            // Tab stays unhandled, so that the element can turn it into a request to focus the
            // next or previous item.
            if (e.key != VK_TAB) result.SetHandled();
            log.push_back("key " + std::to_string(e.key) + (e.type == 1 ? " down " : " up ") +
                          TmsPlatform::ToUtf8(e.text.AsView()));
        };
    }

    Frame frame;
    Log log;
};

// The handlers destroy the element while its window is still processing the message that led to
// them. The element must not touch its members after such a handler returns.
TEST_F(ElementsTest, AHandlerMayCloseItsElement) {
    std::unique_ptr<IPlatformImageControl> image;
    IPlatformImageControl::EventHandlers events;
    events.element.onIme = [&](const Element::ImeEvent&, EventResult&) { image.reset(); };
    events.element.onContextMenu = [&](const Element::ContextMenuEvent&, EventResult&) { image.reset(); };
    // Sent directly to the window of the element, which is the first child of the frame. Just two
    // handlers reset `image`, so the expectation also shows that WM_CHAR reaches one of them.
    for (const UINT message :
         {WM_IME_STARTCOMPOSITION, WM_IME_ENDCOMPOSITION, UINT(WM_CHAR), UINT(WM_CONTEXTMENU)}) {
        image = CreatePlatformImageControl(Parent(), {}, events);
        ::SendMessageW(::GetWindow(frame.m_hWnd, GW_CHILD), message, 'x', 0);
        EXPECT_FALSE(image) << message;
    }
}

// The mouse button is released while the focus handler runs, as happens if the handler shows a message box.
TEST_F(ElementsTest, APressThatEndsInAnotherWindowDoesNothing) {
    IPlatformImageControl::RequestHandlers requests;
    IPlatformImageControl::EventHandlers events;
    RecordInput(events.element);
    requests.acceptsFocus = [] { return true; };
    // Runs the display inside the handler, so that the release is processed before the handling of
    // the press has ended.
    events.onFocusGained = [this] { display.ReleaseButton(), display.Run(); };
    const auto image = CreatePlatformImageControl(Parent(), requests, events);
    Show(image->GetElement(), {20, 30, 70, 70});
    Move(25, 35);
    // Drops the size, enter and move events that came before the press.
    TakeLog();
    display.PressButton(), display.Run();
    // The release has been reported, so a "down" after it would leave the owner waiting for a
    // second release. The element therefore has to look at the button again after the focus
    // handler, and must neither report the press nor take the capture.
    EXPECT_EQ(TakeLog(), Log{"up 1/0 5,5"});
    EXPECT_EQ(::GetCapture(), nullptr);
}

TEST_F(ElementsTest, AnImageReportsPointerAndKeysInOrder) {
    IPlatformImageControl::RequestHandlers requests;
    IPlatformImageControl::EventHandlers events;
    RecordInput(events.element);
    requests.paint = [](SkCanvas* canvas) {
        // The canvas covers the element and not the frame: 70 - 20 = 50 pixels wide and 70 - 30 =
        // 40 high.
        EXPECT_EQ(canvas->getBaseLayerSize(), SkISize::Make(50, 40));
        canvas->clear(SK_ColorRED);
        return true;
    };
    requests.acceptsFocus = [] { return true; };
    requests.focusNextItem = Record("next");
    requests.focusPreviousItem = Record("previous");
    events.onFocusGained = Record("gained");
    events.onFocusLost = Record("lost");
    const auto image = CreatePlatformImageControl(Parent(), requests, events);
    Element& element = *image->GetElement();
    EXPECT_FALSE(element.IsVisible());
    EXPECT_TRUE(element.IsEnabled());
    Show(&element, {20, 30, 70, 70});
    // The size is reported once, although the element is first placed and then shown.
    EXPECT_EQ(TakeLog(), Log{"size 50x40"});
    // The element begins at x = 20, so x = 21 is inside it, while x = 19 in the next line still
    // belongs to the frame.
    EXPECT_EQ(Pixel(21, 31), SK_ColorRED);
    EXPECT_NE(Pixel(19, 31), SK_ColorRED);

    Move(25, 35);
    EXPECT_EQ(TakeLog(), (Log{"enter 0/0 5,5", "move 0/0 5,5"}));
    display.PressButton(), display.Run();
    // The focus comes first, so that a handler for the press can rely on the element having it.
    EXPECT_EQ(TakeLog(), (Log{"gained", "down 1/1 5,5"}));
    Move(300, 200);  // while a button is held, the element gets all moves
    // Coordinates stay relative to the element even outside it: 300 - 20 = 280 and 200 - 30 = 170.
    // No "leave" is reported yet.
    EXPECT_EQ(TakeLog(), Log{"move 0/1 280,170"});
    display.ReleaseButton(), display.Run();
    // The "leave" that was due when the pointer went outside follows the release.
    EXPECT_EQ(TakeLog(), (Log{"up 1/0 280,170", "leave 0/0 280,170"}));

    Key('A');
    Key(VK_TAB);
    Key(VK_TAB, {VK_SHIFT});
    const Log keys = TakeLog();
    // The key is the virtual key, 65 for A, but the text is a small letter because Shift is not
    // held. The Tab keys add entries of their own, so the requests are counted below instead of
    // comparing the whole log.
    EXPECT_EQ(keys[0], "key 65 down a");
    EXPECT_EQ(std::ranges::count(keys, "next"), 1);
    EXPECT_EQ(std::ranges::count(keys, "previous"), 1);
    element.KillFocus();
    // Taking the focus away by program is not reported to the owner as a loss.
    EXPECT_EQ(TakeLog(), Log());
    EXPECT_FALSE(element.HasFocus());
}

TEST_F(ElementsTest, HandlersMayDestroyTheElement) {
    // Declared before the cases, whose handlers refer to it and reset it.
    std::unique_ptr<IPlatformImageControl> image;
    const std::function<void(IPlatformImageControl::RequestHandlers&, IPlatformImageControl::EventHandlers&)>
        cases[] = {
            [&](auto&, auto& events) { events.element.onButtonDown = [&](auto&, auto&) { image.reset(); }; },
            [&](auto&, auto& events) { events.element.onMouseEnter = [&](auto&, auto&) { image.reset(); }; },
            [&](auto&, auto& events) { events.element.onButtonUp = [&](auto&, auto&) { image.reset(); }; },
            [&](auto&, auto& events) { events.onFocusGained = [&] { image.reset(); }; },
            [&](auto& requests, auto&) { requests.paint = [&](SkCanvas*) { return image.reset(), true; }; },
        };
    // Each round installs one handler that destroys the element. Show and Click together lead to a
    // paint, an enter, a focus change, a press and a release, so each of the handlers gets its
    // turn.
    for (const auto& prepare : cases) {
        IPlatformImageControl::RequestHandlers requests;
        IPlatformImageControl::EventHandlers events;
        requests.acceptsFocus = [] { return true; };
        prepare(requests, events);
        image = CreatePlatformImageControl(Parent(), requests, events);
        Show(image->GetElement(), {0, 0, 50, 50});
        Click(10, 10);
        // Shows that the handler really ran; otherwise the round would prove nothing.
        EXPECT_FALSE(image);
        // Any hover or capture state that still referred to the destroyed element would be used
        // here. The move also takes the pointer off the place where the next element appears.
        Move(200, 200);
    }
}

TEST_F(ElementsTest, ContentListScrollsInPixels) {
    int rows = 100;
    IPlatformContentListBoxControl::RequestHandlers requests;
    IPlatformContentListBoxControl::EventHandlers events;
    // Refers to the variable, so that the test can change the number of rows later. The list
    // learns of the change by Refresh.
    requests.getRowCount = [&] { return rows; };
    requests.getRowHeight = [] { return 20; };
    requests.getContentWidth = [] { return 0; };
    events.onScrollbarChanged = [this](ScrollbarOrientation) { log.push_back("scrolled"); };
    const auto list = CreatePlatformContentListBoxControl(Parent(), requests, events);
    requests.paint = nullptr;
    Show(list->GetElement(), {0, 0, 200, 100});
    list->Refresh();
    constexpr auto vertical = ScrollbarOrientation::Vertical;
    EXPECT_TRUE(list->HasScrollBar(vertical));
    EXPECT_FALSE(list->HasScrollBar(ScrollbarOrientation::Horizontal));
    // 100 rows of 20 pixels are 2000 pixels, of which 100 are visible.
    EXPECT_EQ(list->GetScrollMax(vertical), 1900);
    // The rectangle of the element leaves out the scroll bar, so it is narrower than the 200
    // pixels that were set.
    EXPECT_LT(list->GetElement()->GetRect().Width(), 200);
    list->SetScrollPos(vertical, 30);
    // Row 2 starts at 2 * 20 = 40, less the 30 pixels scrolled. The offset in rows is 30 / 20 =
    // 1.5.
    EXPECT_EQ(list->GetRowRect(2).top, 10);
    EXPECT_FLOAT_EQ(list->GetScrollRowOffset(), 1.5f);
    list->GetElement()->SetFocus(0);
    Move(50, 50);
    display.TurnWheel(-1), display.Run();
    EXPECT_EQ(list->GetScrollPos(vertical), 30) << "the control scrolls vertically, not the element";
    // The log has not been emptied since the start, so this one entry stands for everything from
    // the creation to the turn of the wheel.
    EXPECT_EQ(TakeLog(), Log{"scrolled"});
    // Two rows need 40 of the 100 pixels. The position has to return to 0, and the element gets
    // back the width of the scroll bar.
    rows = 2;
    list->Refresh();
    EXPECT_EQ(list->GetScrollPos(vertical), 0);
    EXPECT_EQ(list->GetElement()->GetRect().Width(), 200);
}

// A document view whose paint handler draws nothing but `pending`, and that just once. If the
// screen is right although nothing was pending, the pixels came from the view itself. Tests fill
// in `events` and further `requests` before they call Make, which passes them on.
class DocumentViewTest : public ElementsTest {
protected:
    std::unique_ptr<IPlatformDocumentView> Make() {
        requests.paint = [this](SkCanvas* canvas) {
            // Returns without a log entry, so "paint" stands for real drawing and not for each
            // call of the handler.
            if (pending.IsRectEmpty()) return;
            log.push_back("paint");
            SkPaint paint;
            paint.setColor(color);
            canvas->drawIRect(SkiaUtility::CRectToSkIRect(pending), paint);
            pending = {};
        };
        return CreatePlatformDocumentViewGivenPEHParent(Parent(), requests, events);
    }

    IPlatformDocumentView::RequestHandlers requests;
    IPlatformDocumentView::EventHandlers events;
    // The whole client area of the frame, so the first paint fills the view.
    CRect pending{0, 0, 400, 300};
    SkColor color = SK_ColorGREEN;
};

TEST_F(DocumentViewTest, KeepsItsPixels) {
    events.onSize = [this](int w, int h) { log.push_back(std::to_string(w) + "x" + std::to_string(h)); };
    const auto view = Make();
    display.Run();
    // Nobody has set a rectangle: the view takes the 400 x 300 pixels of its parent by itself, and
    // it reports the size before it asks for a paint.
    EXPECT_EQ(TakeLog(), (Log{"400x300", "paint"}));
    EXPECT_EQ(Pixel(5, 5), SK_ColorGREEN);

    CRect all;
    view->RepaintFromCanvas(&all);
    // Covers the upper left 100 x 100 pixels of the view, including the pixel that is checked, and
    // then goes away.
    Frame cover;
    cover.CreateEx(0, AfxRegisterWndClass(0), L"", WS_POPUP | WS_VISIBLE, CRect(100, 100, 200, 200), nullptr,
                   0);
    display.Run();
    cover.DestroyWindow();
    display.Run();
    EXPECT_EQ(Pixel(5, 5), SK_ColorGREEN);
    // The green pixel is back and the handler has drawn nothing, so the view has restored it from
    // its own copy.
    EXPECT_EQ(TakeLog(), Log());

    color = SK_ColorBLUE;
    pending = {0, 0, 10, 10};
    view->UpdateNow(pending);
    // There is no display.Run() after UpdateNow: the paint must have happened before the call
    // returned.
    EXPECT_EQ(TakeLog(), Log{"paint"});
    view->ScrollWindow(20, 30, nullptr, nullptr);
    display.Run();
    // The blue square at 0 to 10 has moved by (20, 30) and now covers x = 20 to 30 and y = 30 to
    // 40. The pixel at x = 31 is just beside it.
    EXPECT_EQ(Pixel(25, 35), SK_ColorBLUE);
    EXPECT_EQ(Pixel(31, 35), SK_ColorGREEN);
    // Draws into the view's canvas without the paint handler. The screen shows the result after
    // the next run of the display.
    view->GetCanvas()->clear(SK_ColorYELLOW);
    view->ReleaseCanvas(view->GetCanvas());
    display.Run();
    EXPECT_EQ(Pixel(25, 35), SK_ColorYELLOW);
    view->GetElement()->SetRect({0, 0, 200, 100});
    view->GetElement()->SetRect({0, 0, 350, 280});
    display.Run();
    // This pixel is outside the 200 x 100 pixels that the view had for a moment. It is still
    // yellow, so making the view smaller must not discard what lies beyond its new edges.
    EXPECT_EQ(Pixel(340, 270), SK_ColorYELLOW);
}

TEST_F(DocumentViewTest, SendsKeysKeepsTheCaptureAndZooms) {
    // Logs the code, repeat count and flags as the handlers get them, without any translation.
    const auto key = [this](const char* name) {
        return [this, name](UINT code, UINT count, UINT flags) {
            log.push_back(name + std::to_string(code) + "," + std::to_string(count) + "," +
                          std::to_string(flags));
        };
    };
    events.messages.onKeyDown = key("down ");
    events.messages.onChar = key("char ");
    events.messages.onKeyUp = key("up ");
    events.messages.onSysKeyDown = key("sysdown ");
    // Doubles the size, whatever the argument. Being constant, it makes the combined matrix below
    // predictable.
    requests.getZoomPanMatrix = [](double) { return MATRIX{2, 0, 0, 2, 0, 0}; };
    events.onZoomPanFrame = Record("frame");
    const auto view = Make();
    Click(50, 50);
    EXPECT_TRUE(view->GetElement()->HasFocus());
    TakeLog();
    Key('X');
    // 88 is the virtual key X and 120 the character x. The flags are the upper half of the
    // message's lParam: 49152 is 0xC000, the two bits that say that the key was down before and is
    // being released.
    EXPECT_EQ(TakeLog(), (Log{"down 88,1,0", "char 120,1,0", "up 88,1,49152"}));
    Key(VK_F10);
    // Windows sends F10 as a system key. Further entries may follow, so just the first is
    // compared.
    EXPECT_EQ(TakeLog()[0], "sysdown 121,1,0");
    // Ends a capture that the F10 key may have left behind, so that the checks below start without
    // one.
    if (GetCapture()) ReleaseCapture();

    view->SetCapture();
    EXPECT_TRUE(view->HasMouseCapture());
    Click(10, 10);
    EXPECT_TRUE(view->HasMouseCapture());  // a click does not end the capture
    view->ReleaseMouseCapture();
    EXPECT_FALSE(view->HasMouseCapture());

    view->GetCanvas()->clear(SK_ColorWHITE);
    SkPaint dot;
    dot.setColor(SK_ColorBLACK);
    view->GetCanvas()->drawIRect(SkIRect::MakeXYWH(10, 10, 10, 10), dot);
    // The matrix given here moves the content 5 pixels to the right, and the one from the request
    // then doubles it.
    EXPECT_GT(view->StartLiquidZoomPan(MATRIX{1, 0, 0, 1, 5, 0}), 0);
    display.Run(40);
    // Traced back, the pixel is at 35 / 2 - 5 = 12.5 and 35 / 2 = 17.5, inside the dot that covers
    // 10 to 20 in both directions.
    EXPECT_EQ(Pixel(35, 35), SK_ColorBLACK);
    // The offset is doubled along with the content: 5 * 2 = 10.
    EXPECT_EQ(view->GetLiquidZoomPanMatrix(), (MATRIX{2, 0, 0, 2, 10, 0}));
    // The zoom asks for a matrix repeatedly while the display runs, so there are at least two
    // frames. The upper bound depends on timing and is left open.
    EXPECT_GE(TakeLog().size(), 2u);
    view->EndLiquidZoomPan();
    display.Run();
    // Without the matrix the dot is back at 10 to 20, so this pixel shows the white background
    // again.
    EXPECT_EQ(Pixel(35, 35), SK_ColorWHITE);
}

TEST_F(ElementsTest, WheelTurnsBecomeAPanGesture) {
    MouseWheelToPanGestureConverter converter;
    Element::MouseEvent wheel;
    wheel.wheelY = 120;
    // Without a gesture handler the converter refuses the turn, and it does not save it up: the
    // sum at the end contains just the two later turns.
    EXPECT_FALSE(converter.DoPan(wheel));
    CSize moved;
    // The handler is called for each step of the gesture and passes its visitor to it. `Gesture`
    // is a view of a function, so it must be used within the call and not stored.
    converter.SetGestureHandler([&](Gesture gesture) {
        return gesture(
            {.panStart = [&](const PanGestureStart&) { return log.push_back("start"), true; },
             .panContinue = [&](const PanGestureContinue& pan) { return moved += pan.offset, true; },
             .panEnd = [&](const PanGestureEnd&) { return log.push_back("end"), true; }});
    });
    converter.SetPanUpdateInterval(7);
    EXPECT_TRUE(converter.DoPan(wheel));
    EXPECT_TRUE(converter.DoPan(wheel));
    display.Run(1000);
    // The second turn comes while the first is still moving the content. It extends the running
    // gesture and does not start another.
    EXPECT_EQ(TakeLog(), (Log{"start", "end"}));
    // The offsets are movements since the last step, so their sum is the whole distance: 48 pixels
    // for each of the two notches.
    EXPECT_EQ(moved, CSize(0, 96));
}

TEST_F(ElementsTest, PensAndFingersAreReportedBeforeTheMouse) {
    IPlatformImageControl::RequestHandlers requests;
    IPlatformImageControl::EventHandlers events;
    PenFakeMouse answer = PenFakeMouse::None;
    bool handlesTouch = false;
    // The answer decides whether the pen event is followed by a mouse event. It is read from the
    // variable at the time of the event, so the rounds below can change it.
    events.element.onPen = [&](const Element::PenEvent& event) {
        const PenState* const pen = FindPen(event.wParam);
        log.push_back("pen " + std::to_string(pen ? std::lround(pen->pressure * 100) : -1));
        return answer;
    };
    events.element.onPenProximity = [&](const Element::PenProximityEvent& event) {
        log.push_back(FindPen(event.wParam)->isInRange ? "near" : "away");
    };
    events.element.onTouch = [&](const Element::TouchEvent& touches) {
        for (const auto& [finger, touch] : touches)
            log.push_back("finger " + std::to_string(finger) + "/" + std::to_string(touch.phase));
        // False leaves the touches to the element, which then tries to recognize a gesture in
        // them.
        return handlesTouch;
    };
    events.element.onGesture = [&](Gesture gesture) {
        // Just the zoom has handlers. The empty ones for its end and for pans count as refusals
        // and must not be called.
        return gesture({.zoomStart = [](const ZoomGestureStart&) { return true; },
                        .zoomContinue =
                            [&](const ZoomGestureContinue& zoom) {
                                return log.push_back("zoom " + std::to_string(std::lround(zoom.scale * 100))),
                                       true;
                            }});
    };
    events.element.onButtonDown = [&](const Element::MouseEvent&, EventResult&) { log.push_back("mouse"); };
    const auto control = CreatePlatformImageControl(Parent(), requests, events);
    Show(control->GetElement(), {0, 0, 100, 50});

    // None suppresses the mouse event, while both other answers let it through, after the pen
    // event that it belongs to.
    const struct {
        PenFakeMouse answer;
        Log expected;
    } pens[] = {{PenFakeMouse::None, {"near", "pen 50", "pen 0", "away"}},
                {PenFakeMouse::Fake, {"near", "pen 50", "mouse", "pen 0", "away"}},
                {PenFakeMouse::Default, {"near", "pen 50", "mouse", "pen 0", "away"}}};
    for (const auto& each : pens) {
        answer = each.answer;
        display.MovePen({.device = 1, .x = 110, .y = 110, .pressure = 0.5, .buttons = 1});
        // Pressure and buttons are left out and so are zero. Leaving the range thus first reports
        // a pen without pressure, "pen 0", and then "away".
        display.MovePen({.device = 1, .x = 110, .y = 110, .isInRange = false});
        display.Run();
        EXPECT_EQ(TakeLog(), each.expected);
        display.AdvanceTime(1000);  // so that the presses are not double clicks
    }

    // The fingers start 10 pixels apart, at 110 and 120, and end 20 apart, at 110 and 130. This is
    // a zoom by the factor 2.
    const auto spread = [&] {
        display.Touch(1, {110, 110});
        display.Touch(2, {120, 110});
        display.Touch(2, {130, 110});
        for (const int finger : {1, 2}) display.LiftFinger(finger);
        display.Run();
    };
    // Each report lists all fingers on the screen, not just the one that changed. When finger 2
    // goes down, finger 1 is therefore listed too, as a move. The five steps give 1 + 2 + 2 + 2 +
    // 1 entries. There is no "mouse" among them.
    const Log touches = {"finger 1/0", "finger 1/1", "finger 2/0", "finger 1/1",
                         "finger 2/1", "finger 1/2", "finger 2/1", "finger 2/2"};
    Log zoomed = touches;
    // The first three reports make five entries. The zoom follows the third one, the move, because
    // a gesture is tried after the touch handler has declined.
    zoomed.insert(zoomed.begin() + 5, "zoom 200");
    spread();
    EXPECT_EQ(TakeLog(), zoomed);
    handlesTouch = true;
    spread();
    // Now the touch handler accepts the touches, so no gesture is made of them.
    EXPECT_EQ(TakeLog(), touches);
    display.MovePointer({110, 110});
    // A pinch that the display delivers as a gesture involves no touches, so it is reported
    // although the touch handler would accept those.
    display.Pinch(1.5);
    display.Run();
    EXPECT_EQ(TakeLog(), (Log{"zoom 150"}));
}

TEST_F(ElementsTest, ATooltipClosesWhenThePointerLeavesItsRectangle) {
    WTamsoWinApp app(nullptr);
    const auto tip = CreatePlatformTooltip(Parent());
    Move(20, 20);
    // The point is in screen coordinates, but the rectangle is relative to the parent: 10 to 50
    // becomes 110 to 150 on the screen. The pointer, at (120, 120), is inside it.
    tip->Show(L"Header", L"<p style='white-space:pre'>a &lt; b</p>", {120, 120}, {10, 10, 50, 50});
    // A second object without an owner gives the same answer, because all of them ask the one
    // tooltip controller.
    EXPECT_TRUE(CreatePlatformTooltip({})->IsShowing());
    Move(30, 30);
    EXPECT_TRUE(tip->IsShowing());
    Move(100, 100);
    EXPECT_FALSE(tip->IsShowing());
}

TEST_F(ElementsTest, AComboReportsKeysAndTheEditsOfTheUser) {
    IPlatformComboBoxExControl::RequestHandlers requests;
    IPlatformComboBoxExControl::EventHandlers events;
    events.onDropDown = Record("drop");
    // Logs the low four bits of the key, which are enough to tell the keys of this test apart: 5
    // for Space and 1 for Backspace.
    events.onKey = [this](const KeyboardButton& key) { log.push_back("key " + std::to_string(key & 0xF)); };
    events.onEditChanged = [this](const TmsStringT<wchar_t>& text) {
        log.push_back("edit " + TmsPlatform::ToUtf8(text.AsView()));
    };
    events.common.onFocusGained = Record("gained");
    events.common.onFocusLost = Record("lost");
    const auto combo = CreatePlatformComboBoxExControl(Parent(), requests, events);
    Show(combo->GetElement(), {10, 10, 130, 34});
    combo->SetItemText(0, L"Entry");
    combo->SetCurrentIndex(0);
    SavePicture("combo");
    Click(60, 20);
    Key(VK_SPACE);
    // The click first brings the focus and then opens the list.
    EXPECT_EQ(TakeLog(), (Log{"gained", "drop", "key 5"}));

    combo->SetEditable(true);
    combo->SetEditText(L"by program");
    // Neither the switch to an editable field nor the text set by program counts as an edit of the
    // user.
    EXPECT_EQ(TakeLog(), Log());
    combo->BeginEdit();
    display.Type(L"ab"), display.Run();
    Key(VK_BACK);
    // The first letter gives "a", so BeginEdit must have let typing replace the former text. A
    // Backspace is reported as a key before the edit that it causes.
    EXPECT_EQ(TakeLog(), (Log{"edit a", "edit ab", "key 1", "edit a"}));
    TmsStringT<wchar_t> text;
    combo->GetEditText(text);
    EXPECT_EQ(text, L"a");
    Click(122, 20);  // the drop-down button
    EXPECT_EQ(TakeLog(), Log{"drop"});
    combo->GetElement()->KillFocus();
    EXPECT_EQ(TakeLog(), Log());
    combo->GetElement()->SetFocus(0);
    frame.SetFocus();
    // If the focus moves to another window, the loss is reported, unlike with KillFocus above.
    EXPECT_EQ(TakeLog(), (Log{"gained", "lost"}));

    combo->SetEditable(false);
    combo->GetElement()->SetFocus(0);
    // Alt+F4 comes last, because it closes the window that the following steps would need.
    for (const int key : {VK_DOWN, VK_UP, VK_F4}) display.Key(key, {VK_MENU}), display.Run();
    EXPECT_EQ(TakeLog(), (Log{"gained", "drop", "drop", "lost"}))
        << "Alt+F4 closes the window and does not open the list";
}

TEST_F(ElementsTest, DatesAndSlidersReportNewValues) {
    IPlatformDateTimeControl::EventHandlers dateEvents;
    dateEvents.onValueChanged = [this](const ATL::COleDateTime& time) {
        // Logs the whole days of the date, which are enough to see by how much a key has changed
        // it.
        log.push_back("date " + std::to_string(static_cast<int>(time.m_dt)));
    };
    const auto date = CreatePlatformDateTimeControl(Parent(), {}, dateEvents);
    Show(date->GetElement(), {10, 10, 150, 34});
    date->SetState(false, true, L"yyyy-MM-dd", ATL::COleDateTime(2024, 5, 6, 0, 0, 0));
    date->GetElement()->SetFocus(0);
    Key(VK_UP);
    // May 6, 2024 is day 45418, and the result is 365 days later. The Up key has changed the year,
    // the first field of the format.
    EXPECT_EQ(TakeLog(), Log{"date 45783"});
    date->SetState(false, true, L"", {});
    date->SetState(false, true, L"", 45000.0);
    // Values set by program are not reported.
    EXPECT_EQ(TakeLog(), Log());

    IPlatformPopupSliderControl::EventHandlers sliderEvents;
    sliderEvents.onValueChanged = [this](double value) {
        log.push_back("value " + std::to_string(std::lround(value)));
    };
    const auto slider = CreatePlatformPopupSliderControl(Parent(), {}, sliderEvents);
    Show(slider->GetElement(), {10, 50, 110, 74});
    slider->SetState({.rangeMax = 50, .value = 20, .increment = 5});
    slider->GetElement()->SetFocus(0);
    Key(VK_UP);
    // One increment above the old value: 20 + 5, within the maximum of 50.
    EXPECT_EQ(TakeLog(), Log{"value 25"});
}

// Two groups of three rows.
class Model : public ITmsItemModel {
public:
    // A node of the tree: the root holds the groups, and the groups hold the rows. A parent owns
    // its children through pointers, so an item keeps its address when siblings are added. The
    // indices depend on that, because they carry the plain address.
    struct Item {
        std::wstring text;
        Item* parent = nullptr;
        std::vector<std::unique_ptr<Item>> children;
        ItemCheckState check = ItemCheckState::Unchecked;
        // Counts the rows across the groups: 0 to 2 in the first and 3 to 5 in the second. It
        // stays -1 for the root, the groups and rows added later.
        int leaf = -1;
    };
    Model() {
        int leaf = 0;
        for (const wchar_t* const name : {L"Fruit", L"Roots"}) {
            Item& group = Add(root, name);
            for (int i = 0; i < 3; ++i) Add(group, L"Row " + std::to_wstring(leaf)).leaf = leaf, ++leaf;
        }
    }
    // Notifies nobody. A test that adds rows to a model in use puts the calls between BeginReset
    // and EndReset.
    static Item& Add(Item& parent, const std::wstring& text) {
        parent.children.push_back(std::make_unique<Item>());
        parent.children.back()->text = text, parent.children.back()->parent = &parent;
        return *parent.children.back();
    }
    // A null index, or one without a pointer, stands for the root.
    const Item& Of(const Index& index) const {
        return index && index->GetInternalPointer() ? *static_cast<Item*>(index->GetInternalPointer()) : root;
    }

    Index GetIndex(const std::vector<int>&) override { return {}; }
    // Gives row 0 and no parent for any item. Such an index identifies the item by its pointer
    // alone, so its row must not be relied on.
    Index GetItemIndex(void* item) override { return CreateIndex(0, {}, item); }
    // The row has to be within the children of the parent, because it is not checked here.
    Index GetChildIndex(int row, const Index& parent) override {
        return CreateIndex(row, parent, Of(parent).children[static_cast<size_t>(row)].get());
    }
    Index GetParentIndex(const Index&) override { return {}; }
    Index GetRoot() override { return CreateIndex(0, {}, &root); }
    TmsUtils::Any GetData(const Index& index, int column, int role) override {
        const Item& item = Of(index);
        switch (role) {
            case HasHeader:
                return true;
            case CheckState:
                return item.check;
            case HasImage:
                return true;
            case Text:
                // The text of the item belongs to column 0; each other column shows the same word.
                return TmsStringT<wchar_t>(column ? L"more" : item.text.c_str());
            case LeafIndex:
                return item.leaf;
            default:
                return {};
        }
    }
    TmsUtils::Any GetHeaderData(int, int) override { return {}; }
    int GetRowCount(const Index& parent) override { return static_cast<int>(Of(parent).children.size()); }
    bool HasChildren(const Index& parent) override { return !Of(parent).children.empty(); }
    std::deque<Index> GetChildIndices(const Index& parent) override {
        std::deque<Index> indices;
        for (int i = 0; i < GetRowCount(parent); ++i) indices.push_back(GetChildIndex(i, parent));
        return indices;
    }
    // Ignores the role and expects a check state. The cast is allowed because the items themselves
    // are not const; just `Of` returns them so.
    bool SetData(const Index& index, const TmsUtils::Any& value, int) override {
        const_cast<Item&>(Of(index)).check = value.Get<ItemCheckState>();
        return true;
    }
    // Calling an empty std::function throws, so the two reset functions need their handlers to be
    // set. The tests call them after the model has been given to a list.
    void BeginReset() override { begin(); }
    void EndReset() override { end(); }
    void SetBeginResetHandler(std::function<void()> handler) override { begin = std::move(handler); }
    void SetEndResetHandler(std::function<void()> handler) override { end = std::move(handler); }

    Item root;
    std::function<void()> begin, end;
};

TEST_F(ElementsTest, AListSelectsChecksAndCollapsesItsRows) {
    IPlatformListBoxControl::RequestHandlers requests;
    IPlatformListBoxControl::EventHandlers events;
    requests.paintItemImage = [](SkCanvas* canvas, int row) {
        // The canvas for a picture has the size from SetIconSize below.
        EXPECT_EQ(canvas->getBaseLayerSize(), SkISize::Make(20, 20));
        SkPaint paint;
        paint.setColor(SkColorSetRGB(static_cast<U8CPU>(40 * row), 120, 90));
        canvas->drawCircle(10, 10, 7, paint);
        return CRect(0, 0, 20, 20);
    };
    const auto name = [](const TmsItemIndex& index) {
        return index.IsValid()
                   ? TmsPlatform::ToUtf8(static_cast<Model::Item*>(index.GetInternalPointer())->text)
                   : "-";
    };
    events.onItemClicked = [&](const TmsItemIndex& index, int column, CPoint,
                               IPlatformListBoxControl::Click click) {
        // A click on the row that was already the current one may start editing, and the log marks
        // it with "edit".
        const bool mayEdit = click == IPlatformListBoxControl::Click::OnCurrent;
        log.push_back("click " + name(index) + "," + std::to_string(column) + (mayEdit ? " edit" : ""));
    };
    events.onItemActivated = [&](const TmsItemIndex& index, int) {
        log.push_back("activate " + name(index));
    };
    events.onClicked = Record("beside");
    events.onSelectionChanged = Record("selection");
    const auto list = CreatePlatformListBoxControl(Parent(), 1, true, requests, events);
    const auto model = std::make_shared<Model>();
    model->hasCheckBoxes = true;
    list->SetIconSize({20, 20});
    list->SetColumns({L"Name", L"Notes"});
    list->SetColumnWidth(0, 120);
    list->SetColumnWidth(1, 80);
    list->SetHeaderVisible(true);
    list->SetModel(model);
    list->SetCollapsibleGroups(true, model);
    Show(list->GetElement(), {10, 10, 250, 250});
    // The list starts at y = 10, its column header takes 24 pixels and the group header 20. The
    // first row therefore covers 54 to 74, and the click at 64 hits its middle.
    Click(80, 10 + 24 + 30);  // the first row, below the header of its group
    EXPECT_EQ(TakeLog(), (Log{"selection", "click Row 0,0"}));
    // Lets enough time pass for the next click not to count as the second half of a double click.
    display.Run(1000);
    // 150 - 10 = 140 is beyond the 120 pixels of the first column, so this hits the second one.
    Click(150, 10 + 24 + 30);
    EXPECT_EQ(TakeLog(), Log{"click Row 0,1 edit"});
    // In screen coordinates: y = 174 is 74 in the frame, where the second row begins.
    display.DoubleClick({190, 174}), display.Run();
    // The second click is on the current row but is not marked with "edit", because it belongs to
    // a double click. The activation comes after both clicks.
    EXPECT_EQ(TakeLog(), (Log{"selection", "click Row 1,0", "click Row 1,0", "activate Row 1"}));
    // The same row again, but at its left edge, where the check box is.
    Click(20, 174 - 100);
    EXPECT_EQ(model->root.children[0]->children[1]->check, ItemCheckState::Checked);
    display.Run(1000);
    TakeLog();
    display.DoubleClick({120, 174}), display.Run();
    EXPECT_EQ(TakeLog(), (Log{"click Row 1,0", "click Row 1,0"}))
        << "two clicks on a check box do not activate the row";
    Key(VK_DOWN);
    Key(VK_DOWN);  // skips the header of the next group
    std::vector<TmsItemIndex> selected;
    list->GetSelectedItems(selected, 0);
    ASSERT_EQ(selected.size(), 1u);
    EXPECT_EQ(name(selected[0]), "Row 3");
    EXPECT_FALSE(list->IsAtLastItem());
    TakeLog();
    SavePicture("list-element");
    Click(60, 10 + 24 + 10);  // the header of the first group
    TmsItemIndex hit;
    // The collapsed group leaves just its header, at 24 to 44 below the top of the list. The
    // second header has moved up to 44 to 64, so y = 54 hits it.
    list->HitTest(hit, {60, 24 + 30});
    EXPECT_EQ(name(hit), "Roots");
    Click(60, 235);
    // The click is below the last row. As the log also covers the click on the group header, that
    // one has reported neither a click nor a selection.
    EXPECT_EQ(TakeLog(), Log{"beside"});
    model->BeginReset();
    model->EndReset();
    list->GetSelectedItems(selected, 0);
    // A reset clears the selection, and GetSelectedItems replaces the former content of the
    // vector.
    EXPECT_TRUE(selected.empty());
}

// A list or grid that shows the model. In a list, rows are 20 pixels high, and the first one is below the
// header of its group.
class ListElementTest : public ElementsTest {
protected:
    // Creates the list with the current `events`, so a test fills them in first.
    IPlatformListBoxControl& Make(int viewClass, CRect rect) {
        list = CreatePlatformListBoxControl(Parent(), viewClass, true, {}, events);
        list->SetIconSize({20, 20});
        list->SetMultipleSelect(true);
        list->SetModel(model);
        Show(list->GetElement(), rect);
        return *list;
    }
    // Joins the numbers of the selected rows: "013" means rows 0, 1 and 3. This is clear just as
    // long as the numbers have one digit, as those of the six original rows do.
    std::string Selected() const {
        std::vector<TmsItemIndex> items;
        list->GetSelectedItems(items, 0);
        std::string names;
        for (const TmsItemIndex& item : items)
            names += std::to_string(static_cast<Model::Item*>(item.GetInternalPointer())->leaf);
        return names;
    }
    // The index comes from GetItemIndex and identifies its item by the pointer. Tests use it to
    // see that the list does not depend on the row in an index.
    TmsItemIndex Row(size_t group, size_t row) const {
        return *model->GetItemIndex(model->root.children[group]->children[row].get());
    }
    CRect GetRowRect(size_t group, size_t row) const {
        CRect rect;
        list->GetItemRect(rect, Row(group, row), 0);
        return rect;
    }

    IPlatformListBoxControl::EventHandlers events;
    const std::shared_ptr<Model> model = std::make_shared<Model>();
    std::unique_ptr<IPlatformListBoxControl> list;
};

TEST_F(ListElementTest, KeysMoveTheSelectionEvenIfTheOwnerHandlesThem) {
    bool movesFocus = false;
    events.element.onKey = [&](const Element::KeyEvent& e, EventResult& result) {
        // Claims the key in any case. The list must move its selection all the same.
        result.SetHandled();
        if (movesFocus && e.type == 1) frame.SetFocus();
    };
    CPoint menu;
    events.element.onContextMenu = [&](const Element::ContextMenuEvent& e, EventResult& result) {
        menu = {e.x, e.y};
        result.SetHandled();
    };
    Make(1, {10, 10, 200, 250});
    Click(50, 10 + 30);
    Key(VK_DOWN);
    EXPECT_EQ(Selected(), "1");
    Key(VK_F10, {VK_SHIFT});
    // The menu of the keyboard has no pointer position. Row 1 covers 40 to 60 in the list, and the
    // list starts at (110, 110) on the screen.
    EXPECT_EQ(menu, CPoint(110, 110 + 60));  // below the row
    movesFocus = true;
    Key(VK_DOWN);
    // The handler has given the focus to the frame, so the list no longer acts on this key.
    EXPECT_EQ(Selected(), "1");
}

TEST_F(ListElementTest, TheFirstRowShowsTheFocus) {
    Make(1, {10, 10, 200, 250});
    // The upper left corner of the first row: the list starts at (10, 10), and the group header
    // takes 20 pixels.
    const auto corner = [&] { return Pixel(10, 30); };
    const auto former = corner();
    list->TakeFocus();
    display.Run();
    EXPECT_NE(corner(), former);
    // The focus mark alone selects nothing. Space then selects the marked row.
    EXPECT_EQ(Selected(), "");
    Key(VK_SPACE);
    EXPECT_EQ(Selected(), "0");
}

TEST_F(ListElementTest, APressOnASelectedRowKeepsTheSelectionForADrag) {
    Make(1, {10, 10, 200, 250});
    Click(50, 10 + 30);
    display.PressKey(VK_SHIFT), Click(50, 10 + 70), display.ReleaseKey(VK_SHIFT);
    EXPECT_EQ(Selected(), "012");
    Move(50, 10 + 50);
    display.PressButton(), display.Run();
    // The press could begin a drag of all three rows, so the selection must not change yet. The
    // release without a movement makes it an ordinary click, which selects just row 1.
    EXPECT_EQ(Selected(), "012");
    display.ReleaseButton(), display.Run();
    EXPECT_EQ(Selected(), "1");
}

TEST_F(ListElementTest, TheSelectionCanBeExtendedAndIncludesCollapsedRows) {
    Make(1, {10, 10, 200, 250});
    Click(50, 10 + 30);
    display.PressKey(VK_CONTROL), display.PressKey(VK_SHIFT);
    Click(50, 10 + 50);
    display.ReleaseKey(VK_SHIFT);
    EXPECT_EQ(Selected(), "01");
    list->CollapseGroup(*model->GetItemIndex(model->root.children[0].get()));
    // With the first group collapsed, its header takes 0 to 20 and the second header 20 to 40. The
    // same point now hits row 3, which Ctrl adds to the hidden rows 0 and 1.
    Click(50, 10 + 50);
    EXPECT_EQ(Selected(), "013");
    Key(VK_DOWN);
    EXPECT_EQ(Selected(), "013") << "with Ctrl, only the current row changes";
    display.ReleaseKey(VK_CONTROL);
    Key(VK_SPACE);
    // The Down key had made row 4 the current one. Without Ctrl, Space selects it in place of all
    // others.
    EXPECT_EQ(Selected(), "4");
}

TEST_F(ListElementTest, ARowThatAppearsUnderARestingPointerIsNotHot) {
    // The pointer is in place before the list exists, so the list appears below it without any
    // movement.
    Move(50, 10 + 30);
    Make(1, {10, 10, 200, 250});
    display.Run();
    TmsItemIndex hot;
    list->GetHotItem(hot);
    EXPECT_FALSE(hot.IsValid());
    // One pixel is enough, as the user has now really moved the pointer.
    Move(51, 10 + 30);
    list->GetHotItem(hot);
    EXPECT_TRUE(hot.IsValid());
}

TEST_F(ListElementTest, GridsShowAsManyCellsAsTheyWereMeasuredFor) {
    Make(2, {0, 0, 98, 52});  // 4 x 2 cells of 16 pixels with their margins
    list->SetSpacingIsDistance(false);
    list->SetIconSize({16, 16});
    list->SetItemSpacing({16, 16});
    // A cell is 22 pixels wide and the next one starts 23 pixels further on. The fourth cell is at
    // 3 + 3 * 23 = 72, and the fifth starts the second line at 3 + 23 = 26. The numbering runs on
    // across the groups.
    EXPECT_EQ(GetRowRect(1, 0), CRect(72, 3, 94, 25));
    EXPECT_EQ(GetRowRect(1, 1).top, 26);
    EXPECT_EQ(list->GetExtraWidth(), 0);

    // The scroll bar is hidden again when it is no longer needed.
    list->GetElement()->SetRect({0, 0, 98, 30});
    // With a height of 30 the second line no longer fits, and the scroll bar takes some of the
    // width.
    EXPECT_GT(list->GetExtraWidth(), 0);
    list->GetElement()->SetRect({0, 0, 98, 52});
    EXPECT_EQ(list->GetExtraWidth(), 0);
}

TEST_F(ListElementTest, PicturesHaveTheirNamesBelowThem) {
    Make(2, {0, 0, 300, 200});  // a list of pictures; no handler paints them, so only the names appear
    const CRect cell = GetRowRect(0, 0);
    bool hasName = false;
    // The list is at (0, 0) in the frame, so its coordinates can be used for Pixel directly. Any
    // pixel that differs from the corner of the cell must belong to the name.
    for (int y = cell.top; y < cell.bottom; ++y)
        for (int x = cell.left; x < cell.right; ++x) hasName |= Pixel(x, y) != Pixel(cell.left, cell.top);
    EXPECT_TRUE(hasName);
}

TEST_F(ListElementTest, RowsMoveUpBelowACollapsedGroupAndColumnsShareTheWidth) {
    Make(1, {0, 0, 200, 250});
    list->SetColumns({L"One", L"Two", L"Three"});
    list->SetColumnWidth(0, 100);
    list->SelectItem(Row(1, 1));
    EXPECT_EQ(GetRowRect(0, 0), CRect(0, 20, 100, 40));
    CRect cell;
    list->GetItemRect(cell, Row(0, 0), 2);
    // The two columns without a width of their own share what the first leaves: (200 - 100) / 2 =
    // 50 each. The third one is thus at 150 to 200.
    EXPECT_EQ(cell, CRect(150, 20, 200, 40));
    list->CollapseGroup(*model->GetItemIndex(model->root.children[0].get()));
    // Above the row are now two headers and one row of 20 pixels each.
    EXPECT_EQ(GetRowRect(1, 1).top, 60);
    TmsItemIndex current;
    list->GetCurrentItem(current);
    // Compares the items, because the two indices may differ in row and parent.
    EXPECT_EQ(current.GetInternalPointer(), Row(1, 1).GetInternalPointer());
}

TEST_F(ListElementTest, ARowIsScrolledIntoViewAsSoonAsTheListHasASize) {
    Make(1, {0, 0, 0, 0});
    // There is no room to scroll in yet, so the list has to remember the request until it gets a
    // size.
    list->EnsureVisible(Row(0, 1));
    list->GetElement()->SetRect({0, 0, 100, 60});
    EXPECT_EQ(GetRowRect(0, 1).top, 40) << "the row was visible without scrolling";
    list->GetElement()->SetRect({0, 0, 0, 0});
    list->EnsureVisible(Row(1, 1));
    list->GetElement()->SetRect({0, 0, 100, 60});
    // The row is at 120 to 140 in the content. The list scrolls by 80, just far enough for the
    // bottom of the row to meet its lower edge.
    EXPECT_EQ(GetRowRect(1, 1).bottom, 60);
}

TEST_F(ListElementTest, AVisibleSelectedRowStaysVisible) {
    Make(1, {0, 0, 100, 60});
    const auto isRowVisible = [&] {
        display.Run();
        return GetRowRect(1, 1).top >= 0 && GetRowRect(1, 1).bottom <= 60;
    };
    // Uses an index with the real row and parent, unlike `Row`. It is made anew for each call, so
    // it also fits the model after the reset.
    const auto select = [&] {
        list->SelectItem(*model->GetChildIndex(1, model->GetItemIndex(model->root.children[1].get())));
    };
    select();
    list->EnsureVisible(Row(1, 1));
    EXPECT_TRUE(isRowVisible());
    // Every row above gets higher and pushes the selected one down, so the old position in pixels
    // would show other rows.
    list->SetIconSize({50, 50});
    EXPECT_TRUE(isRowVisible()) << "higher rows";
    // The reset drops the selection, so the row is selected again afterwards. EnsureVisible is not
    // called again: the list must follow the row by itself.
    model->BeginReset();
    for (int i = 0; i < 9; ++i) Model::Add(*model->root.children[0], L"New");
    model->EndReset();
    select();
    EXPECT_TRUE(isRowVisible()) << "new rows above";
}

TEST_F(ListElementTest, ColumnsThatDoNotFitCanBeScrolledIntoView) {
    int clicked = -1;
    events.onItemClicked = [&](const TmsItemIndex&, int column, CPoint, auto) { clicked = column; };
    Make(1, {0, 0, 100, 250});
    list->SetColumns({L"One", L"Two"});
    list->SetColumnWidth(0, 90);
    list->SetColumnWidth(1, 60);
    Click(50, 30);
    EXPECT_EQ(clicked, 0);
    // More key presses than needed, to show that scrolling stops at the end: 90 + 60 - 100 = 50
    // pixels.
    for (int i = 0; i < 9; ++i) Key(VK_RIGHT);
    EXPECT_EQ(GetRowRect(0, 0).left, -50);
    // The same point is now at 50 + 50 = 100 in the content, beyond the 90 pixels of the first
    // column.
    Click(50, 30);
    EXPECT_EQ(clicked, 1);
    list->EnsureVisible(Row(0, 0), 0);
    EXPECT_EQ(GetRowRect(0, 0).left, 0);
    list->EnsureVisible(Row(0, 0), 1);
    EXPECT_EQ(GetRowRect(0, 0).left, -50);
    list->SetColumnWidth(1, 10);
    // The columns now need 90 + 10 = 100 pixels and fit, so the position returns to 0.
    EXPECT_EQ(GetRowRect(0, 0).left, 0);
}

TEST_F(ElementsTest, FieldsMayBeDestroyedWhileTheyHaveTheFocus) {
    IPlatformComboBoxExControl::EventHandlers comboEvents;
    comboEvents.onEditChanged = [this](auto&) { log.push_back("edit"); };
    comboEvents.common.onFocusLost = Record("lost");
    auto combo = CreatePlatformComboBoxExControl(Parent(), {}, comboEvents);
    combo->SetEditable(true);
    Show(combo->GetElement(), {10, 10, 130, 34});
    combo->BeginEdit();
    display.Type(L"a"), display.Run();
    EXPECT_EQ(TakeLog(), Log{"edit"});
    // Destroys the field while it is being edited. The window loses the focus as it goes, but the
    // owner must not be told, since its handlers may already be partly gone.
    combo.reset();

    IPlatformPopupSliderControl::EventHandlers sliderEvents;
    sliderEvents.onValueChanged = [this](double) { log.push_back("value"); };
    auto slider = CreatePlatformPopupSliderControl(Parent(), {}, sliderEvents);
    Show(slider->GetElement(), {10, 50, 110, 74});
    slider->GetElement()->SetFocus(0);
    display.Type(L"7"), display.Run();
    // The typed 7 has not been reported yet, and it must not be reported during or after the
    // destruction.
    slider.reset();
    display.Run();
    // Covers both fields, as the log was last emptied before the combo box was destroyed.
    EXPECT_EQ(TakeLog(), Log());
}

TEST_F(ElementsTest, TypingReplacesANumberAndNewValuesKeepTypedText) {
    IPlatformPopupSliderControl::EventHandlers events;
    events.onValueChanged = [this](double value) { log.push_back(std::to_string(std::lround(value))); };
    const auto slider = CreatePlatformPopupSliderControl(Parent(), {}, events);
    Show(slider->GetElement(), {10, 50, 110, 74});
    slider->SetState({.value = 20});
    slider->GetElement()->SetFocus(0);
    display.Type(L"3"), display.Run();
    // The user is in the middle of typing. Neither the same value nor a new one may replace the 3,
    // or the 5 that follows would not make 35.
    slider->SetState({.value = 20});
    slider->SetState({.value = 60, .increment = 5});
    display.Type(L"5"), display.Run();
    frame.SetFocus(), display.Run();
    // A typed number is reported once, when the field loses the focus, and not after each digit.
    EXPECT_EQ(TakeLog(), Log{"35"});
    slider->GetElement()->SetFocus(0);
    Key(VK_UP);
    // The increment from the last SetState is in force, although its value of 60 has given way to
    // the typed one: 35 + 5.
    EXPECT_EQ(TakeLog(), Log{"40"});
    display.Type(L"500"), display.Run();
    Key(VK_RETURN);
    // The Return key reports the number at once. 500 is limited to 100, although no SetState in
    // this test gives a maximum.
    EXPECT_EQ(TakeLog(), Log{"100"});
}

TEST_F(ElementsTest, ABrowserAsksBeforeNavigatingAndReportsThePageSource) {
    const TestFolder folder;
    // The temporary stream closes the file at the end of this statement, so the page is complete
    // before the browser reads it.
    std::ofstream(folder.Path("page.htm")) << "<body><a href='http://localhost/'>Away</a></body>";
    IPlatformBrowserControl::RequestHandlers requests;
    IPlatformBrowserControl::EventHandlers events;
    events.onNavigate = [this](const TmsStringT<wchar_t>& address) {
        log.push_back("to " + std::filesystem::path(address.ToStdString()).filename().string());
        // True stops the navigation. The page from the folder may load, but its link may not, so
        // the test needs no server.
        return address.AsView().starts_with(L"http:");
    };
    events.onCompleted = [this](const TmsStringT<wchar_t>&) { log.push_back("completed"); };
    events.onPageSource = [this](const TmsStringT<wchar_t>& text) {
        log.push_back(text.Find(L"Away") >= 0 ? "source" : "nothing");
    };
    const auto browser = CreatePlatformBrowserControl(Parent(), requests, events);
    Show(browser->GetElement(), {0, 0, 300, 200});
    browser->Navigate(folder.Wide("page.htm").c_str(), {});
    display.Run();
    EXPECT_EQ(TakeLog(), (Log{"to page.htm", "completed", "source"}));
    Click(20, 16);
    // The address of the link ends in a slash and has no file name, so nothing follows "to ".
    // Neither "completed" nor a source appears, because the navigation was stopped, and there is
    // no page to go back to.
    EXPECT_EQ(TakeLog(), Log{"to "});
    EXPECT_FALSE(browser->CanGoBack());
}

}  // namespace
