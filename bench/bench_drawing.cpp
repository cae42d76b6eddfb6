// Measures drawing: mainly texts, but also copying and filling.
#include "platform/drawing/gdi.h"

#include <string>
#include <vector>

#include <benchmark/benchmark.h>

namespace {

constexpr int width = 1600, height = 1000;

// A bitmap in memory that can be drawn on through dc, with no window involved. Each benchmark
// creates it before its loop, so creating and clearing it are not measured.
class Picture {
public:
    // SelectObject returns the object that was selected before, which the destructor needs. The
    // members are initialized in the order of their declaration, so dc and bitmap must stay above
    // former.
    Picture() : former(SelectObject(dc, bitmap)) {
        const RECT all{0, 0, width, height};
        FillRect(dc, &all, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
        // Text is drawn without filling its background first, so only the glyphs are measured.
        SetBkMode(dc, TRANSPARENT);
    }
    ~Picture() {
        // A bitmap cannot be deleted while it is selected, so the former one is put back first.
        SelectObject(dc, former);
        DeleteDC(dc);
        DeleteObject(bitmap);
    }
    // A copy would delete the same handles a second time.
    Picture(const Picture&) = delete;
    Picture& operator=(const Picture&) = delete;

    const HDC dc = CreateCompatibleDC(nullptr);

private:
    const HBITMAP bitmap = CreateCompatibleBitmap(dc, width, height);
    const HGDIOBJ former;
};

// The number at the end makes each text unique; for example, text 7 is "Open file 7".
std::vector<std::wstring> ShortTexts(int count) {
    constexpr const wchar_t* words[] = {L"Rectangle",  L"Open file", L"100%",
                                        L"Fill color", L"Layer",     L"12.5 mm"};
    std::vector<std::wstring> texts;
    for (int i = 0; i < count; ++i) texts.push_back(words[i % 6] + (L" " + std::to_wstring(i)));
    return texts;
}

// Expected: 45 ms for 10,000 short texts.
void DrawShortTexts(benchmark::State& state) {
    const auto texts = ShortTexts(10'000);
    const Picture picture;
    for (auto _ : state)
        for (int i = 0; i < 10'000; ++i) {
            // Cells of 100 x 20 in 16 columns and 50 rows fill the picture with 800 texts, then
            // start again at the top. Text 817 is in column 1 and row 1, at (100, 20).
            RECT place{i % 16 * 100, i / 16 % 50 * 20, i % 16 * 100 + 100, i / 16 % 50 * 20 + 20};
            const auto& text = texts[static_cast<size_t>(i)];
            DrawTextW(picture.dc, text.c_str(), static_cast<int>(text.size()), &place,
                      DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS);
        }
}
BENCHMARK(DrawShortTexts)->Unit(benchmark::kMillisecond);

void MeasureShortTexts(benchmark::State& state) {
    const auto texts = ShortTexts(10'000);
    const Picture picture;
    for (auto _ : state)
        for (const auto& text : texts) {
            SIZE size;
            GetTextExtentPoint32W(picture.dc, text.c_str(), static_cast<int>(text.size()), &size);
            // Keeps the compiler from dropping a result that nobody reads.
            benchmark::DoNotOptimize(size);
        }
}
BENCHMARK(MeasureShortTexts)->Unit(benchmark::kMillisecond);

void WrapLongText(benchmark::State& state) {
    std::wstring text;
    for (const auto& word : ShortTexts(1000)) text += word + L" ";
    const Picture picture;
    for (auto _ : state) {
        // Reset in each iteration, because DT_CALCRECT writes the measured size into it. The width
        // of 400 is where lines wrap; nothing is drawn.
        RECT place{0, 0, 400, 0};
        DrawTextW(picture.dc, text.c_str(), -1, &place, DT_WORDBREAK | DT_CALCRECT);
    }
}
BENCHMARK(WrapLongText)->Unit(benchmark::kMillisecond);

// Copies a bitmap as large as a window, as a control with double buffering does when it is painted.
void CopyBitmap(benchmark::State& state) {
    const Picture from, to;
    for (auto _ : state) BitBlt(to.dc, 0, 0, width, height, from.dc, 0, 0, SRCCOPY);
}
BENCHMARK(CopyBitmap)->Unit(benchmark::kMillisecond);

void FillSmallRects(benchmark::State& state) {
    const Picture picture;
    for (auto _ : state)
        for (int i = 0; i < 10'000; ++i) {
            // The 100 x 100 cells of 16 x 10 pixels cover the picture exactly. Each rectangle is
            // one pixel smaller in both directions, so neighbours do not touch.
            const RECT place{i % 100 * 16, i / 100 * 10, i % 100 * 16 + 15, i / 100 * 10 + 9};
            FillRect(picture.dc, &place, static_cast<HBRUSH>(GetStockObject(GRAY_BRUSH)));
        }
}
BENCHMARK(FillSmallRects)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
