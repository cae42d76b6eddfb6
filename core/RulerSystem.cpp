/*
 * Prepares the fonts, images and lengths for drawing rulers, once per window. RulerSystem looks up
 * a set by its window and constructs it on first use; the constructor loads the images and fonts,
 * then derives the lengths from the height of the text. A set whose loading failed is kept too,
 * until ResetRulerSet removes it.
 */
#include "core/RulerSystem.h"

#include <algorithm>

#include "platform/comctl/image-list.h"
#include "platform/resources.h"

namespace {

constexpr int narrowStrip = 27973;
constexpr int wideStrip = 27974;
constexpr COLORREF maskColor = 0x0000FF;

HIMAGELIST LoadStrip(int number, int width, UINT flags) {
    const wchar_t* name = MAKEINTRESOURCEW(number);
    const HINSTANCE module = AfxFindResourceHandle(name, MAKEINTRESOURCEW(2));
    return ImageList_LoadImageW(module, name, width, 1, maskColor, IMAGE_BITMAP, flags);
}

}  // namespace

RulerSet::RulerSet(CWnd* window, const Glazier::IMetrics& metrics, int a, int b, int c, int d)
    : window(window) {
    const Glazier::IMetrics& display = Glazier::Metrics(window);
    // The units come before the loading, because they stay valid if it fails. 120 dpi gives 20;
    // the minimum prevents a unit of 0.
    horizontalUnit = std::max(1, display.DpiX() * 16 / 96);
    verticalUnit = std::max(1, display.DpiY() * 16 / 96);
    if (!LoadResources(metrics)) {
        CleanupResources();
        return;
    }

    textHeight = metrics.TextHeight(Glazier::Font_Ruler);
    widthOfW = metrics.TextExtent(L"W", Glazier::Font_Ruler).cx;
    const int descent = metrics.TextDescent(Glazier::Font_Ruler);
    halfHeightAboveDescent = textHeight / 2 - descent;
    gap = std::min(textHeight / 8, 1);
    markSize = (textHeight - gap) / 8;
    // The descent cancels out: a text height of 16 gives 24.
    heightAndHalf = textHeight + halfHeightAboveDescent + descent;
    innerExtent = textHeight + 3 * gap;
    // Adds two marks, each with a gap on both sides: for a text height of 16, `gap` and `markSize`
    // are 1, so 19 grows to 25.
    outerExtent = innerExtent + (markSize + 2 * gap) * 2;
    for (const int mark : {a, b, c})
        if (mark >= 0 && mark < static_cast<int>(marks.size())) marks[mark] = CSize(markSize, markSize);
    option = d;
}

bool RulerSet::LoadResources(const Glazier::IMetrics& metrics) {
    narrowImages = Images(LoadStrip(narrowStrip, 8, 0), ImageList_Destroy);
    wideImages = Images(LoadStrip(wideStrip, 12, 0x1000), ImageList_Destroy);
    font = metrics.FontHandle(Glazier::Font_Ruler);
    verticalFont = metrics.FontHandle(Glazier::Font_VerticalRuler);
    // A missing `verticalFont` does not count as a failure.
    return narrowImages && wideImages && font;
}

void RulerSet::CleanupResources() {
    // Gives up only this copy's share of the images. The font handles come from the metrics and
    // are not deleted here.
    narrowImages.reset();
    wideImages.reset();
}

RulerSet& RulerSystem::GetRulerSet(CWnd* window, const Glazier::IMetrics& metrics, int a, int b, int c,
                                   int d) {
    if (!window) {
        if (!defaultSet)
            defaultSet = std::make_unique<RulerSet>(nullptr, Glazier::MetricsPrimaryDisplay(), 0, 0, 0, 0);
        return *defaultSet;
    }
    const auto made =
        std::find_if(sets.begin(), sets.end(), [&](const auto& set) { return set->GetWindow() == window; });
    if (made != sets.end()) return **made;
    // Held by pointer, so that references returned earlier stay valid when the vector grows.
    return *sets.emplace_back(std::make_unique<RulerSet>(window, metrics, a, b, c, d));
}

void RulerSystem::ResetRulerSet(CWnd* window) {
    // References to the set of this window become invalid; the common set is not in `sets` and
    // stays.
    std::erase_if(sets, [&](const auto& set) { return set->GetWindow() == window; });
}
