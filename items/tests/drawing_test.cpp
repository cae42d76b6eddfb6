// Measuring and painting of items that have no window.

#include <gtest/gtest.h>

#include "items/ItemDrawingMgr.h"
#include "platform/glazier/images.h"
#include "platform/glazier/theme.h"
#include "platform/mfc/dc.h"

namespace {

const Glazier::IMetrics& metrics = Glazier::MetricsOneToOne();

// Fills in what the tests have in common, an enabled horizontal face with an arrow width of 16.
// `kind` decides whether that width is used.
CMNUI_DRAWINGMGR_BUTTONSTATE MakeState(uint32_t face, uint32_t kind, const wchar_t* caption) {
    CMNUI_DRAWINGMGR_BUTTONSTATE state;
    state.appearance = {.faceFlags = face, .textOrientation = 1, .imageSizeClass = 1, .kind = kind};
    state.caption = caption;
    state.dropDownArrowWidth = 16;
    state.enabled = 1;
    return state;
}

}  // namespace

TEST(ItemDrawingTest, FaceIsMeasuredFromItsParts) {
    // The tests measure "&Save\tCtrl+S", but the width is that of "Save" plus 12: the ampersand
    // and the part after the tab do not count as text.
    const int text = metrics.TextExtent(L"Save", 1).cx + 12;
    constexpr uint32_t row = ItemFace_Text | ItemFace_MenuRow;
    // Kind 1 adds the arrow width, so an image of 24 becomes 24 + 16 = 40; kind 5 adds nothing. An
    // image beside the text adds 28. With kind 6, an image with text is measured like the image
    // alone.
    const struct {
        uint32_t face, kind;
        CSize size;
    } cases[] = {
        {ItemFace_Image, 5, {24, 24}},
        {ItemFace_Image, 1, {40, 24}},
        {ItemFace_Image | ItemFace_Text, 6, {24, 24}},
        {ItemFace_Text, 5, {text, 24}},
        {ItemFace_Text | ItemFace_Image, 1, {text + 16 + 28, 24}},
        {ItemFace_Text | ItemFace_Compact, 5, {text + 9, 20}},
        {ItemFace_TextBelowImage, 5, {text, 40}},
        {row | ItemFace_Shortcut, 5, {text + 40 + 28, 22}},
        {ItemFace_MenuRow | ItemFace_Image, 5, {24, 24}},  // without text, this is no menu row
    };
    for (const auto& [face, kind, size] : cases) {
        CSize measured;
        WCmnUI_ItemDrawingMgr(nullptr, metrics).Measure(measured, MakeState(face, kind, L"&Save\tCtrl+S"));
        EXPECT_EQ(measured, size) << "face " << face << ", kind " << kind;
    }
}

// Draw corrects the state that it is given: as neither the icon nor the image list yields an
// image, the image flag is removed and only the text flag remains.
TEST(ItemDrawingTest, FaceWithoutItsIconShowsTheCaption) {
    CBitmap bitmap;
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    bitmap.CreateBitmap(100, 24, 1, 32, nullptr);
    dc.SelectObject(&bitmap);
    auto state = MakeState(ItemFace_Text | ItemFace_Image, 5, L"Save");
    state.rect = {0, 0, 100, 24};
    state.icon = L"guid://nowhere";
    // This list has no images, so it cannot stand in for the icon that is not found.
    state.imageList = Framework::ImageList(new Framework::ImageListBase);
    WCmnUI_ItemDrawingMgr(nullptr, metrics)
        .Draw(&dc, Glazier::Schemes().Style(Glazier::Style_ToolbarButton).colors, state);
    EXPECT_EQ(state.appearance.faceFlags, static_cast<uint32_t>(ItemFace_Text));
}

TEST(ItemDrawingTest, MenusUnderlineTheirMnemonics) {
    // Counts the pixels that are not black. Two captions with the same letters differ in this
    // number only by the underline.
    const auto countInk = [](uint32_t face, const wchar_t* caption) {
        CBitmap bitmap;
        CDC dc;
        dc.CreateCompatibleDC(nullptr);
        bitmap.CreateBitmap(200, 24, 1, 32, nullptr);
        dc.SelectObject(&bitmap);
        auto state = MakeState(ItemFace_Text | face, 5, caption);
        state.rect = {0, 0, 200, 24};
        WCmnUI_ItemDrawingMgr(nullptr, metrics)
            .Draw(&dc, Glazier::Schemes().Style(Glazier::Style_ToolbarButton).colors, state);
        int ink = 0;
        for (int x = 0; x < 200; ++x)
            for (int y = 0; y < 24; ++y) ink += dc.GetPixel(x, y) != 0;
        return ink;
    };
    for (const uint32_t face : {ItemFace_MenuRow, ItemFace_PlainMarkup})
        EXPECT_GT(countInk(face, L"Sa&ve"), countInk(face, L"Save"));
    // Without one of the two flags the ampersand is dropped but nothing is underlined.
    EXPECT_EQ(countInk(0, L"Sa&ve"), countInk(0, L"Save"));
    // A doubled ampersand is one visible character, not a mnemonic, so the menu row draws no extra
    // line.
    EXPECT_EQ(countInk(ItemFace_MenuRow, L"A&&B"), countInk(0, L"A&&B"));
    // The doubled ampersand must not end the search for a mnemonic: the C after it is still
    // underlined.
    EXPECT_GT(countInk(ItemFace_MenuRow, L"A&&B &C"), countInk(ItemFace_MenuRow, L"A&&B C"));
}

// In literal captions ampersands are shown, and tabs advance to the next multiple of ten characters.
TEST(ItemDrawingTest, LiteralCaptionsShowAmpersandsAndTabs) {
    // Returns the x of the rightmost pixel that is not white, or -1 if nothing was drawn. The
    // background is filled with white first, so that smoothed edges of the black text count too.
    const auto lastInk = [](uint32_t face, const wchar_t* caption) {
        CBitmap bitmap;
        CDC dc;
        dc.CreateCompatibleDC(nullptr);
        bitmap.CreateBitmap(300, 24, 1, 32, nullptr);
        dc.SelectObject(&bitmap);
        dc.FillSolidRect(0, 0, 300, 24, RGB(255, 255, 255));
        auto state = MakeState(ItemFace_Text | face, 5, caption);
        state.rect = {0, 0, 300, 24};
        state.textColor = 0;
        WCmnUI_ItemDrawingMgr(nullptr, metrics).DrawItemText(&dc, state);
        // The search runs from right to left, so the first hit is the result.
        for (int x = 299; x >= 0; --x)
            for (int y = 0; y < 24; ++y)
                if (dc.GetPixel(x, y) != RGB(255, 255, 255)) return x;
        return -1;
    };
    // Outside of literal captions, the ampersand and the part after the tab leave no trace.
    EXPECT_EQ(lastInk(0, L"A&B\tC"), lastInk(0, L"AB"));
    EXPECT_EQ(lastInk(0, L"A&&B"), lastInk(ItemFace_LiteralCaption, L"A&B"));
    EXPECT_GT(lastInk(ItemFace_LiteralCaption, L"A&B"), lastInk(0, L"AB"));
    // The tab moves B to the tenth character position, which is beyond the end of eight letters.
    EXPECT_GT(lastInk(ItemFace_LiteralCaption, L"A\tB"), lastInk(0, L"ABCDEFGH"));
}
