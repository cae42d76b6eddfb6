// The window messages that a document view sends to its host, and how it reports the start and end of a zoom.
#include <gtest/gtest.h>

#include "binding/ActiveViewDataContextDS.h"
#include "binding/IDataContext.h"
#include "core/AppFrameWrkMgr.h"
#include "core/PlatformCreators.h"
#include "items/tests/fakes.h"
#include "platform/host.h"
#include "xplatform/DocumentView.h"
#include "xplatform/DocumentViewDS.h"
#include "xplatform/ItemBase.h"
#include "xplatform/SimpleNativeElement.h"

namespace {

using namespace Framework;
using namespace Framework::UI;
using Experimental::GetPlatformElementCreators;
using Experimental::WDocumentView;
using Str = TmsStringT<wchar_t>;
using Element = IPlatformElement;

// A fake native view. The test sets whether StartLiquidZoomPan starts a zoom.
class NativeView : public IPlatformDocumentView {
public:
    // The callbacks are copied into the members, so a test can play the native side and fire them
    // whenever it likes after creation.
    NativeView(const RequestHandlers& requests, const EventHandlers& events)
        : requests(requests), events(events) {}

    Element* GetElement() override { return &element; }
    PEHandle GetViewHandle() const override { return {}; }
    CRect GetWindowRect() const override { return {}; }
    CRect GetClientRect() const override { return {0, 0, 100, 100}; }
    void GetMousePosition(CPoint&) const override {}
    void ScrollWindow(int, int, const RECT*, const RECT*) override {}
    IPlatformScrollbar* GetScrollbar(ScrollbarOrientation) override { return nullptr; }
    int GetScrollbarExtent() const override { return 0; }
    SkCanvas* GetCanvas() override { return nullptr; }
    void ReleaseCanvas(SkCanvas*) override {}
    bool SetPaintHelperLPtoDPMatrix(const MATRIX&) override { return false; }
    void RepaintFromCanvas(CRect*) override {}
    void UpdateNow(const CRect&) override {}
    bool HasMouseCapture() const override { return false; }
    void SetCapture() override {}
    void ReleaseMouseCapture() override {}
    PEDisplayType GetDisplayType() const override { return PEDisplayType::QtRaster; }
    // The return value is 2.5 even when the zoom is refused. A refusal shows only in the matrix
    // staying empty, so a 0 seen by a test must come from the view.
    double StartLiquidZoomPan(MATRIX matrix) override {
        if (acceptsZoom) zoom = matrix;
        return 2.5;
    }
    void EndLiquidZoomPan() override { zoom.reset(); }
    std::optional<MATRIX> GetLiquidZoomPanMatrix() const override { return zoom; }

    RequestHandlers requests;
    EventHandlers events;
    bool acceptsZoom = true;
    // Holds a matrix only while a zoom is underway. A test can also clear it directly, which looks
    // to the view like a zoom lost without a call to EndLiquidZoomPan.
    std::optional<MATRIX> zoom;

private:
    SimpleNativeElement element;
};

// Creates a view on top of the fake and turns each message it sends into text, so a test compares
// strings. The fixture is itself a host view, and a test that needs a data context passes it to
// Create.
class DocumentViewHost : public testing::Test, public ITamsoCmn_View {
protected:
    // The creator table is global, so the old entry is saved before it is replaced. The new one
    // captures this fixture and must not outlive it.
    DocumentViewHost() : former(GetPlatformElementCreators().documentView) {
        GetPlatformElementCreators().documentView = [this](const Element&, const auto& requests,
                                                           const auto& events) {
            auto created = std::make_unique<NativeView>(requests, events);
            // Ownership goes to the caller with the return value. This bare pointer is good only
            // while the view keeps its element.
            native = created.get();
            return created;
        };
        auto& handlers = view.messageHandlers;
        const auto mouse = [this](const char* name) {
            return [this, name](UINT flags, CPoint point) {
                Record("%s %u %d,%d", name, flags, int(point.x), int(point.y));
            };
        };
        // Flags are logged in hex, so the bits of a Windows key message can be read off: 2000 is
        // Alt held, 4000 the previous key state and 8000 a release.
        const auto key = [this](const char* name) {
            return [this, name](UINT code, UINT count, UINT flags) {
                Record("%s %u %u %x", name, code, count, flags);
            };
        };
        const auto scroll = [this](const char* name) {
            return [this, name](UINT code, UINT position, CScrollBar*) {
                Record("%s %u %u", name, code, position);
            };
        };
        handlers.onLButtonDown = mouse("left"), handlers.onMButtonDown = mouse("middle"),
        handlers.onRButtonDown = mouse("right");
        // Both buttons log the same word and differ only in their flags. The middle button gets no
        // double-click handler, hence the empty string in its test row.
        handlers.onLButtonDblClk = mouse("double"), handlers.onRButtonDblClk = mouse("double");
        handlers.onKeyDown = key("down"), handlers.onKeyUp = key("up"), handlers.onChar = key("char");
        handlers.onSysKeyDown = key("sysdown"), handlers.onSysChar = key("syschar");
        handlers.onHScroll = scroll("h"), handlers.onVScroll = scroll("v");
        handlers.onSize = [this](UINT kind, int width, int height) {
            Record("size %u %d %d", kind, width, height);
        };
        handlers.onImeChar = key("ime");
        handlers.onImeFirst = [this] { Record("first"); };
        handlers.onImeSecond = [this] { Record("second"); };
    }
    ~DocumentViewHost() override { GetPlatformElementCreators().documentView = former; }

    template <class... A>
    void Record(const char* format, A... values) {
        // Longer text is cut at 99 characters. The values pass through C varargs, so their types
        // must match the format, which is why the mouse handler casts its coordinates to int.
        char text[100];
        std::snprintf(text, sizeof(text), format, values...);
        log += (log.empty() ? "" : "; ") + std::string(text);
    }
    // A failed assertion leaves only this helper, not the test that called it, and native may then
    // still be null.
    void Create(ITamsoCmn_View* host = nullptr) {
        ASSERT_TRUE(view.CreatePlatformElement(SimpleNativeElement(), host));
    }
    // Emptying the log lets each expectation see only the messages sent since the previous call.
    std::string TakeLog() { return std::exchange(log, ""); }
    // Null until the zoom test sets the context, which it does before passing the fixture as host.
    IDataContext* GetDataContext() override { return context; }

    decltype(GetPlatformElementCreators().documentView) former;
    IDataContext* context = nullptr;
    NativeView* native = nullptr;
    std::string log;
    // Declared last, so it is destroyed first, while the log and the other members its handlers
    // use still exist.
    WDocumentView view;
};

}  // namespace

TEST_F(DocumentViewHost, GetsMouseMessages) {
    Create();
    const Element::EventHandlers& events = native->events.element;
    // The logged flags are the Windows MK_ bits. In the right-button row, state 4 gives MK_RBUTTON
    // (2), 0x02000000 gives MK_SHIFT (4) and 0x10000000 gives MK_CONTROL (8), 14 in all. In the
    // middle row 0x04000000 adds nothing to MK_MBUTTON (16).
    const struct {
        uint32_t button, modifiers, state;
        const char *pressed, *doubled;
    } cases[] = {
        {1, 0x02000000, 1, "left 5 10,20", "double 5 10,20"},
        {2, 0x04000000, 2, "middle 16 10,20", ""},
        {4, 0x12000000, 4, "right 14 10,20", "double 14 10,20"},
        {8, 0, 0, "", ""},
    };
    for (const auto& [button, modifiers, state, pressed, doubled] : cases) {
        const Element::MouseEvent event{
            .button = button, .modifiers = modifiers, .buttonState = state, .x = 10, .y = 20};
        EventResult down, twice;
        events.onButtonDown(event, down);
        EXPECT_EQ(TakeLog(), pressed);
        events.onDoubleClick(event, twice);
        EXPECT_EQ(TakeLog(), doubled);
        // Button events count as handled even when no message results, as with button 8. The
        // context menu below differs: it is handled only if a handler is set.
        EXPECT_TRUE(down.handled && twice.handled);
    }

    EventResult menu;
    events.onContextMenu({-5, 40}, menu);
    EXPECT_FALSE(menu.handled) << "there is no handler";
    // The point arrives packed, x in the low 16 bits and y in the high ones: -5,40 is 0x0028FFFB.
    // Casting to short brings back the sign. Setting the handler after Create also shows that it
    // is looked up when the event comes.
    view.messageHandlers.onContextMenu = [this](CWnd*, uint32_t point) {
        Record("menu %d,%d", static_cast<short>(point), static_cast<short>(point >> 16));
    };
    events.onContextMenu({-5, 40}, menu);
    EXPECT_TRUE(menu.handled);
    EXPECT_EQ(TakeLog(), "menu -5,40");
}

TEST_F(DocumentViewHost, GetsKeyScrollAndSizeMessages) {
    Create();
    const Element::EventHandlers& events = native->events.element;
    const auto press = [&](Element::KeyEvent event) {
        EventResult result;
        events.onKey(event, result);
        EXPECT_TRUE(result.handled);
        return TakeLog();
    };
    // Only the first character of the text is sent, and the count goes into both messages.
    EXPECT_EQ(press({.key = 'A', .type = 1, .repeated = 1, .text = L"ab", .count = 2}),
              "down 65 2 0; char 97 2 0");
    EXPECT_EQ(press({.key = 'A', .type = 1, .repeated = 0}), "down 65 1 4000");
    EXPECT_EQ(press({.key = 'A', .type = 2}), "up 65 1 c000");
    // F10 is a system key on Windows even without Alt.
    EXPECT_EQ(press({.key = VK_F10, .type = 1, .repeated = 1}), "sysdown 121 1 0");
    // Type 0 is neither press nor release here: handled, but no message is sent.
    EXPECT_EQ(press({.key = 'A', .type = 0}), "");
    // The key event has no modifier field, so Alt and Ctrl are set through the thread's keyboard
    // state, where 0x80 marks a key as down.
    BYTE keys[256] = {};
    keys[VK_MENU] = 0x80;
    SetKeyboardState(keys);
    EXPECT_EQ(press({.key = 'Q', .type = 1, .repeated = 1, .text = L"q"}),
              "sysdown 81 1 2000; syschar 113 1 0");
    keys[VK_CONTROL] = 0x80;  // AltGr sets both Ctrl and Alt
    SetKeyboardState(keys);
    // With Ctrl down as well, Alt no longer makes this a system key, so the typed character
    // reaches onChar.
    EXPECT_EQ(press({.key = 'Q', .type = 1, .repeated = 1, .text = L"@"}), "down 81 1 0; char 64 1 0");
    // The keyboard state belongs to the thread and would otherwise leak into later tests.
    std::ranges::fill(keys, BYTE());
    SetKeyboardState(keys);

    EventResult result;
    // Actions are translated to Windows scroll codes: 4 becomes 6 (SB_TOP), 6 becomes 5
    // (SB_THUMBTRACK) and 9 becomes 8 (SB_ENDSCROLL). Further down, an orientation that is neither
    // vertical nor horizontal sends nothing.
    for (const int action : {0, 4, 6, 9})
        events.onScroll({action, ScrollbarOrientation::Vertical, 7}, result);
    events.onScroll({1, ScrollbarOrientation::Horizontal, 3}, result);
    events.onScroll({1, static_cast<ScrollbarOrientation>(2), 3}, result);
    EXPECT_EQ(TakeLog(), "v 0 7; v 6 7; v 5 7; v 8 7; h 1 3");

    // A repeated size is dropped, so three events give two messages.
    for (const int width : {50, 50, 60}) native->events.onSize(width, 40);
    EXPECT_EQ(TakeLog(), "size 0 50 40; size 0 60 40");
    // Each character gets its own message, and the two callbacks follow after the text.
    events.onIme({L"xy", true, true}, result);
    EXPECT_EQ(TakeLog(), "ime 120 1 0; ime 121 1 0; first; second");
}

TEST_F(DocumentViewHost, ALiquidZoomReportsItsStatus) {
    WAppFrameWrkMgr manager(nullptr);
    context = manager.GetDataContext()->CreateChildDataContext(L"drawing", L"sdiView");
    Create(this);
    auto* source = FindDataSource<WDocumentViewDS>(context);
    ASSERT_TRUE(source);
    EXPECT_EQ(source->displayType, L"QtRaster");
    const MATRIX& matrix = TmsMath::IdentityMatrix;

    native->acceptsZoom = false;
    EXPECT_EQ(view.StartLiquidZoomPan(matrix), 0);
    EXPECT_EQ(source->liquidZoomPanStatus, L"not-started");
    native->acceptsZoom = true;
    EXPECT_EQ(view.StartLiquidZoomPan(matrix), 2.5);
    EXPECT_EQ(source->liquidZoomPanStatus, L"started");
    // The fake still reports a matrix, so this notice does not change the status.
    native->events.onZoomPanEnded();
    EXPECT_EQ(source->liquidZoomPanStatus, L"started") << "the zoom is still underway";
    native->zoom.reset();
    native->events.onZoomPanEnded();
    EXPECT_EQ(source->liquidZoomPanStatus, L"error-cancelled");
    // An explicit end sets the status even after a cancelled zoom.
    view.EndLiquidZoomPan();
    EXPECT_EQ(source->liquidZoomPanStatus, L"stopped");
    // The fake would still accept a zoom, so the 0 and the unchanged status come from this switch.
    source->enableLiquidZoomPan = false;
    EXPECT_EQ(view.StartLiquidZoomPan(matrix), 0);
    EXPECT_EQ(source->liquidZoomPanStatus, L"stopped");
    // The element goes before the context that holds its data source, and both go before the local
    // manager is destroyed.
    view.DestroyPlatformElement();
    IDataContext::Destroy(std::exchange(context, nullptr));
}

namespace {

class BareControl : public Experimental::WItemBase {
public:
    Element* GetPlatformElement() override { return &element; }
    using WItemBase::HideTooltip;
    using WItemBase::ShowTooltip;

    SimpleNativeElement element;
};

}  // namespace

TEST(ControlOnAnElement, WorksWithoutAContainerAndWithoutTooltips) {
    auto& tooltip = GetPlatformElementCreators().tooltip;
    // Without a creator no tooltip can be made, and the calls below pass simply by returning. The
    // entry is global and is put back at the end.
    const auto former = std::exchange(tooltip, nullptr);
    FakeContainer container;
    BareControl control;
    // A made-up handle that is only compared, to show that attaching and detaching a container
    // leaves the element's parent alone.
    control.element.parent = PEHandle(reinterpret_cast<HWND>(1));
    const PEHandle parent = control.element.parent;
    EXPECT_EQ(control.SetItemContainer(&container), 1);
    EXPECT_EQ(control.SetItemContainer(nullptr), 1);
    EXPECT_EQ(control.element.parent, parent);
    control.ShowTooltip(L"Copy", L"Copies", CPoint(), CRect());
    control.HideTooltip();
    tooltip = former;
}
