// The application's frame inside the window of another program.

#include "containers/ViewHost.h"
#include "frames/InPlaceFrame.h"
#include "frames/tests/framework.h"
#include "platform/windows/desktop.h"

namespace {

// Places the application's frame in two plain windows that stand for the other program, and plays
// that program's part as the callback. A change of the document's rectangle goes from the frame to
// OnPosRectChange, which stores it in `place` and hands it back to the manager.
class InPlaceTest : public FramesTest, protected IInPlaceCallback {
protected:
    InPlaceTest() {
        Load(
            LR"xml(
<items><itemData guid="tool" type="button" userCaption="Tool"/></items>
<views><viewTemplate guid="drawing" category="document"><item guidRef="tool" dock="top"/></viewTemplate></views>
<frame><container guid="Framework_MainFrame-layout">
  <dockHost guid="documents" orientation="horizontal" categories="host+view+document" dock="fill">
    <viewHost guid="views" category="view+document" tabString="1" dock="fill"/></dockHost></container></frame>)xml");
        // The frame registers its window class, which must not exist yet.
        UnregisterClassW(Str::Format(L"%s22", manager.GetAppName()), nullptr);
        // The last argument is true here, which asks for the frame that can be activated in place;
        // the cast relies on it.
        frame = dynamic_cast<WInPlaceFrame*>(
            uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                  manager.GetDataContext(), nullptr, true));
        frame->Show();
        uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
        const auto make = [](CWnd& window, DWORD style, const CRect& rect, CWnd* parent) {
            window.CreateEx(0, AfxRegisterWndClass(0), nullptr, style | WS_VISIBLE | WS_CLIPCHILDREN, rect,
                            parent, 0);
        };
        make(program, WS_POPUP, CRect(100, 100, 900, 700), nullptr);
        make(site, WS_CHILD, CRect(20, 30, 780, 580), &program);
        Run();
        frame->InPlaceActivateFrame(&program, &site, nullptr, this);
        uiMgr.SetInPlacePosRect(place);
        Run();
    }
    // Runs before the member windows are destroyed, so the frame leaves them while they still
    // exist. The base class closes the frames too, but that would be too late. One test has
    // already deactivated the frame by then.
    ~InPlaceTest() override {
        frame->InPlaceDeactivateFrame();
        uiMgr.CloseAllFrames();
    }
    // Accepts each proposed rectangle unchanged. The assignment inside the call keeps `place`
    // equal to what the manager was given.
    void OnPosRectChange(const RECT& rect) override { uiMgr.SetInPlacePosRect(place = rect); }
    void OnBordersChanged() override {}

    WInPlaceFrame* frame = nullptr;
    CWnd program, site;
    CRect place{100, 80, 400, 280};  // in coordinates of `site`
};

}  // namespace

TEST_F(InPlaceTest, DraggingTheResizeBarResizesTheDocument) {
    // Takes a rectangle in coordinates of `site`. That window begins at (120, 130) on the screen,
    // so the initial `place` becomes (220, 210, 520, 410). The resize bar must surround it by the
    // size of one handle.
    const auto expectAround = [&](CRect document) {
        site.ClientToScreen(&document);
        CRect shown, bar;
        frame->FindDocumentViewHost()->CWnd::GetWindowRect(&shown);
        frame->GetResizeBar().GetWindowRect(&bar);
        EXPECT_EQ(shown, document);
        const int handle = frame->GetResizeBar().GetHandleSize();
        document.InflateRect(handle, handle);
        EXPECT_EQ(bar, document);
    };
    expectAround(place);
    CRect bar;
    frame->GetResizeBar().GetWindowRect(&bar);
    const CPoint corner = bar.BottomRight() - CSize(2, 2);
    EXPECT_EQ(display.GetPixel(corner), SK_ColorBLACK) << "a handle";
    const CRect before = place;
    display.MovePointer(corner);
    display.PressButton();
    // Queued before Run, so that the move and the release arrive during the drag that the press
    // starts.
    display.QueueStep([&] { display.MovePointer(corner + CSize(60, 40)); });
    display.QueueStep([&] { display.ReleaseButton(); });
    Run();
    // The top left corner stays, and the size grows from 300 x 200 to 360 x 240.
    EXPECT_EQ(place, CRect(before.TopLeft(), before.Size() + CSize(60, 40)));
    expectAround(place);
}

TEST_F(InPlaceTest, AFrameThatWasActivatedTwiceIsRestored) {
    // The window is already embedded at this second activation, so a state saved now would be the
    // wrong one to restore.
    frame->InPlaceActivateFrame(&program, &site, nullptr, this);
    uiMgr.InPlaceDeactivate();
    Run();
    const HWND window = frame->GetNativeHandle().GetWindow();
    EXPECT_FALSE(GetWindowLongPtrW(window, GWL_STYLE) & WS_CHILD);
    EXPECT_TRUE(IsChild(window, frame->FindDocumentViewHost()->m_hWnd));
}
