// Measures the window system: messages, creating windows, and painting small areas.
#include "platform/display.h"
#include "platform/drawing/gdi.h"
#include "platform/windows/messages.h"
#include "platform/windows/painting.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"

#include <vector>

#include <benchmark/benchmark.h>

namespace {

// `BeginPaint` marks the area as painted. Without it WM_PAINT would keep coming, and the loop in
// `SmallRepaint` that empties the queue would never end.
LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_PAINT) return DefWindowProcW(window, message, wParam, lParam);
    PAINTSTRUCT paint;
    const HDC dc = BeginPaint(window, &paint);
    FillRect(dc, &paint.rcPaint, GetSysColorBrush(COLOR_BTNFACE));
    EndPaint(window, &paint);
    return 0;
}

HWND Make(HWND parent, DWORD style, RECT rect) {
    // The class is registered once, by the first call, after the display has been requested. Later
    // calls only create windows.
    static const ATOM windowClass = [] {
        const WNDCLASSEXW c{.lpfnWndProc = Procedure, .lpszClassName = L"Bench"};
        HeadlessDisplay::Get();
        return RegisterClassExW(&c);
    }();
    (void)windowClass;
    // `rect` holds edges, while the call wants a width and height. An empty `rect` gives a window
    // of size 0 at the origin of its parent, to be arranged later.
    return CreateWindowExW(0, L"Bench", L"", style, rect.left, rect.top, rect.right - rect.left,
                           rect.bottom - rect.top, parent, nullptr, nullptr, nullptr);
}

// Expected: 8 million messages per second.
void PostAndDispatch(benchmark::State& state) {
    const HWND window = Make(nullptr, WS_POPUP, {0, 0, 100, 100});
    constexpr int batch = 1000;
    for (auto _ : state) {
        for (int i = 0; i < batch; ++i) PostMessageW(window, WM_APP);
        // The filter takes only WM_APP, so other messages stay in the queue and are not counted.
        // The loop ends when the batch is used up.
        for (MSG m; PeekMessageW(&m, nullptr, WM_APP, WM_APP, PM_REMOVE);) DispatchMessageW(&m);
    }
    state.SetItemsProcessed(state.iterations() * batch);
    DestroyWindow(window);
}
BENCHMARK(PostAndDispatch);

// Expected: 8 ms for creating, arranging and destroying 2,000 windows.
void TreeOf2000(benchmark::State& state) {
    // 40 bars with 49 children each make 2,000 windows below the frame. `items` holds each bar
    // directly before its children, so an index that is a multiple of 50 is a bar.
    for (auto _ : state) {
        const HWND frame = Make(nullptr, WS_POPUP, {0, 0, 1600, 1000});
        std::vector<HWND> items;
        for (int bar = 0; bar < 40; ++bar) {
            const HWND parent = Make(frame, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, {});
            items.push_back(parent);
            for (int i = 1; i < 50; ++i) items.push_back(Make(parent, WS_CHILD | WS_VISIBLE, {}));
        }
        // The frame is shown before the windows are arranged, so the moves below apply to visible
        // windows.
        ShowWindow(frame, SW_SHOWNOACTIVATE);
        for (size_t i = 0; i < items.size(); ++i) {
            // Item 123 is child 23 of bar 2: it goes to x = 690 within its bar, and the bar
            // itself, item 100, to y = 50.
            const int place = static_cast<int>(i % 50);
            if (place == 0)
                MoveWindow(items[i], 0, static_cast<int>(i / 50) * 25, 1600, 25, TRUE);
            else
                MoveWindow(items[i], place * 30, 0, 28, 24, TRUE);
        }
        // Destroys all windows below the frame too, so the handles in `items` need no separate
        // call.
        DestroyWindow(frame);
    }
}
BENCHMARK(TreeOf2000)->Unit(benchmark::kMillisecond);

// Puts 2,000 windows at similar places as `TreeOf2000`, but all as direct children of one frame
// that is visible from the start, so many siblings have to be dealt with. Item 123 again lands at
// (690, 50).
void FlatTreeOf2000(benchmark::State& state) {
    for (auto _ : state) {
        const HWND frame = Make(nullptr, WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, {0, 0, 1600, 1000});
        std::vector<HWND> items;
        for (int i = 0; i < 2000; ++i) items.push_back(Make(frame, WS_CHILD | WS_VISIBLE, {}));
        for (int i = 0; i < 2000; ++i)
            MoveWindow(items[static_cast<size_t>(i)], i % 50 * 30, i / 50 * 25, 28, 24, TRUE);
        DestroyWindow(frame);
    }
}
BENCHMARK(FlatTreeOf2000)->Unit(benchmark::kMillisecond);

// Expected: 0.05 ms for painting an area of 24 x 24 in a window with 300 children.
void SmallRepaint(benchmark::State& state) {
    const HWND frame = Make(nullptr, WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, {0, 0, 1600, 1000});
    for (int i = 0; i < 300; ++i)
        Make(frame, WS_CHILD | WS_VISIBLE, {i % 30 * 50, i / 30 * 50, i % 30 * 50 + 40, i / 30 * 50 + 40});
    // Paints everything once, so that the loop below measures only the small area.
    HeadlessDisplay::Get().Run();
    for (auto _ : state) {
        // The children are 40 wide and high and start every 50, so this area touches the corners
        // of four of them, in columns 14 and 15 of rows 4 and 5, and the gap between them.
        const RECT changed{730, 230, 754, 254};
        RedrawWindow(frame, &changed, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
        // Takes messages until none is left, which includes the WM_PAINT of each window that the
        // area touches.
        for (MSG m; PeekMessageW(&m, nullptr, 0, 0, PM_REMOVE);) DispatchMessageW(&m);
    }
    DestroyWindow(frame);
}
BENCHMARK(SmallRepaint)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
