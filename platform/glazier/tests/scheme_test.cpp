/*
 * Checks the color scheme and what is drawn with it, by comparing numbers or by painting into
 * bitmaps in memory and reading their pixels back. A painting test passes a callback to `Painted`,
 * which clears the bitmap to the base color, and then probes single pixels or asks
 * `GetPaintedBounds` where the result differs from that color. Both helpers read the scheme at the
 * time of the call, so the scheme must not change between them. Tests may select the dark scheme
 * or replace the monitors without cleaning up, since the fixture's destructor restores the
 * monitors and selects the light scheme.
 */
#include "platform/glazier/canvas.h"
#include "platform/glazier/painter.h"
#include "platform/glazier/tests/support.h"
#include "platform/resources.h"
#include "platform/windows/desktop.h"

using namespace Glazier;
using Framework::Theme::ARGB;

namespace {

// The canvas and the DC around it exist only during this call, so `paint` must not keep them. The
// pixels outlive the canvas because the returned bitmap shares ownership of them.
SkBitmap Painted(CSize size, const std::function<void(const Framework::DCXCDC&)>& paint) {
    SkBitmap bitmap;
    bitmap.allocN32Pixels(size.cx, size.cy);
    SkCanvas canvas(bitmap);
    canvas.clear(SchemeColorAt(Color_Base).ToSkColor());
    paint(Framework::DCXCDC(&canvas));
    return bitmap;
}

// Returns the bounds of all pixels that differ from the background.
SkIRect GetPaintedBounds(const SkBitmap& bitmap) {
    // Joining a rectangle to an empty one yields that rectangle, so the first differing pixel
    // starts the area, and a bitmap without such a pixel gives an empty result. Right and bottom
    // are exclusive: a single pixel at (3, 4) gives 3, 4, 4, 5.
    SkIRect area = SkIRect::MakeEmpty();
    const SkColor ground = SchemeColorAt(Color_Base).ToSkColor();
    for (int y = 0; y < bitmap.height(); ++y)
        for (int x = 0; x < bitmap.width(); ++x)
            if (bitmap.getColor(x, y) != ground) area.join(SkIRect::MakeXYWH(x, y, 1, 1));
    return area;
}

}  // namespace

class SchemeTest : public GlazierTest {};

// The table names colors by index, so renumbering the scheme colors requires new rows here. A
// failure prints both indices and the scheme.
TEST_F(SchemeTest, ColorsHaveEnoughContrast) {
    constexpr double text = 4.5, sign = 3;
    // A row holds a foreground color, the grounds it is checked on, and the least contrast
    // allowed. Color 25, for example, must reach 4.5 on eleven grounds. An index can have both
    // roles: 26 is a ground for 25 and is itself checked on 15.
    const struct {
        int color;
        std::vector<int> grounds;
        double least;
    } pairs[] = {{25, {0, 1, 2, 3, 4, 5, 6, 7, 13, 17, 26}, text},
                 {26, {15}, text},
                 {23, {11, 13}, text},
                 {14, {0, 6, 26}, text},
                 {16, {0, 1, 2, 6, 26}, text},
                 {30, {0}, text},
                 {19, {0, 6}, text},
                 {20, {0, 6}, text},
                 {12, {0, 6, 26}, sign},
                 {15, {0, 26}, sign},
                 {21, {0, 2, 26}, sign},
                 {27, {0}, sign}};
    // The whole table is checked once per scheme, because the same index stands for another color
    // after `Select`.
    for (const bool dark : {false, true}) {
        Schemes().Select(dark);
        for (const auto& pair : pairs)
            for (const int ground : pair.grounds)
                EXPECT_GE(Paint::Contrast(SchemeColorAt(static_cast<unsigned>(pair.color)),
                                          SchemeColorAt(static_cast<unsigned>(ground))),
                          pair.least)
                    << pair.color << " on " << ground << (dark ? ", dark" : ", light");
        // Looks both colors up at each call, so it measures the scheme selected in this pass of
        // the loop.
        const auto contrast = [](unsigned color) {
            return Paint::Contrast(SchemeColorAt(color), SchemeColorAt(Color_Base));
        };
        // Hot faces need only a slight difference from the base color, far less than the 3
        // required of signs.
        for (const unsigned hot : {Color_ButtonHot, Color_Highlighted}) EXPECT_GE(contrast(hot), 1.15) << hot;
        // Together with the next check this fixes an order of contrast to the base color: hot,
        // then checked, then pressed. Changing one of the three colors can therefore break its
        // relation to a neighbor even if it looks fine alone.
        EXPECT_GT(contrast(Color_CheckedFace), contrast(Color_ButtonHot))
            << "a checked tool must stand out more than a hot one";
        EXPECT_GT(contrast(Color_ButtonPressed), contrast(Color_CheckedFace))
            << "a checked tool must change under the pointer";
    }
}

TEST_F(SchemeTest, ChangeNotifiesFramesBeforeTheirChildWindows) {
    MixinWnd frame, child;
    ASSERT_TRUE(frame.CreatePopup({0, 0, 200, 100}));
    ASSERT_TRUE(child.CreateChild(&frame, {0, 0, 50, 50}));
    // Holds the order of the notifications and, with each, whether the theme was dark at that
    // moment. The value true in both expected entries proves that the switch is complete before
    // the first window hears of it.
    std::vector<std::pair<const char*, bool>> notified;
    struct Listener : IMixin {
        std::function<void()> notify;
        // Returns without touching the last parameter, so listening does not mark the message as
        // handled.
        LRESULT MixinWindowProc(UINT message, WPARAM, LPARAM, int&) override {
            if (message == Glazier::WM_COLORSCHEMECHANGED) notify();
            return 0;
        }
    } onFrame, onChild;
    onFrame.notify = [&] { notified.emplace_back("frame", Framework::Theme::IsCurrentThemeDark()); };
    onChild.notify = [&] { notified.emplace_back("child", Framework::Theme::IsCurrentThemeDark()); };
    frame.mixins.Add(&onFrame);
    child.mixins.Add(&onChild);

    Schemes().Select(true);
    Schemes().Select(true);  // must not notify again
    EXPECT_EQ(notified, (std::vector<std::pair<const char*, bool>>{{"frame", true}, {"child", true}}));
    // The system colors of the desktop must follow the scheme as well, so that code asking Windows
    // for a color matches the parts painted with scheme colors.
    EXPECT_EQ(GetSysColor(COLOR_WINDOW), SchemeColorAt(Color_Field).ToColorRef());
    // Compares the complete text, so a new value for one of these dark colors, or another font,
    // must be entered here too.
    EXPECT_STREQ(
        Schemes().GetStyleSheet().c_str(),
        L"body { background: #1E2022; color: #F0F2F4; font: 12px sans-serif; }\na { color: #93C3F5; }\n");
}

TEST_F(SchemeTest, LengthsAndFontsScaleWithTheDpi) {
    // At 144 dpi the factor is 1.5: 24 becomes 36, and 7 becomes 10.5, which is expected as 10. At
    // 48 dpi, 1 would become 0.5 but stays 1, so that a thin line does not vanish. Zero stays
    // zero, and -1 passes unscaled even at 192 dpi.
    const struct {
        int dpi, length, scaled;
    } cases[] = {{96, 7, 7},  {144, 7, 10},  {120, 1, 1},  {48, 1, 1},
                 {192, 0, 0}, {192, -1, -1}, {144, 24, 36}};
    for (const auto& c : cases)
        EXPECT_EQ(MetricsForDpi(c.dpi).ScaleH(c.length), c.scaled) << c.dpi << " " << c.length;

    // Compares addresses, not values: both calls must return the same object for 96 dpi.
    EXPECT_EQ(&MetricsOneToOne(), &MetricsForDpi(96));
    const IMetrics& metrics = MetricsForDpi(144);
    EXPECT_EQ(metrics.TextHeight(1), 24);
    EXPECT_EQ(metrics.TextHeight(12345), 24);  // counts as font 1
    EXPECT_EQ(MetricsOneToOne().TextDescent(9), 3);
    // The width of the text on one line is the reference for the checks below. With a limit one
    // pixel smaller the text wraps to two lines, 2 * 24 = 48 pixels high. A limit 50 pixels larger
    // must not widen the result.
    const CSize line = metrics.TextExtent(L"one two three", 1);
    EXPECT_EQ(metrics.TextExtent(L"one two three", 1, line.cx - 1).cy, 48);
    EXPECT_EQ(metrics.TextExtent(L"one two three", 1, line.cx + 50), line);
    // A turned font is measured along the text.
    EXPECT_EQ(metrics.TextExtent(L"one two three", 12).cx, line.cx);
    // An explicit line break gives two lines as well, and the width is that of the longer one.
    EXPECT_EQ(metrics.TextExtent(L"one two three\r\nfour", 1), CSize(line.cx, 48));
    // A word wider than the limit has to be broken inside. It must keep within 200 pixels and so
    // needs at least two lines of 24.
    const CSize broken = metrics.TextExtent(L"Onewordthatislongerthanthelinethatithastofit", 1, 200);
    EXPECT_LE(broken.cx, 200);
    EXPECT_GE(broken.cy, 48);
    // The space allowed is the width of a shorter text, so the name has to lose its middle. Only
    // the first three and the last two characters are checked, because the exact cut depends on
    // the widths of the letters.
    const std::wstring name =
        TmsDrawing::ShortenText(metrics.FontHandle(1), L"A very long name 12",
                                metrics.TextExtent(L"A very 12", 1).cx, TmsDrawing::Ellipsis::InMiddle);
    EXPECT_TRUE(name.starts_with(L"A v") && name.ends_with(L"12"));
    for (const int dpi : {96, 120, 144, 168, 192})
        for (const Font font : {Font_Default, Font_Instruction})
            EXPECT_LE(TmsDrawing::GetFontMetrics(MetricsForDpi(dpi).FontHandle(font)).GetHeight(),
                      MetricsForDpi(dpi).TextHeight(font))
                << "the last of several lines would be cut, font " << font << " at " << dpi;

    for (const int dpi : {96, 120, 144, 192}) {
        // Replaces the whole desktop by one monitor, so the system metrics queried below have to
        // follow its dpi.
        display.SetMonitors({{.bounds = {0, 0, 1920, 1080}, .dpi = dpi, .primary = true}});
        // The system metric is in device pixels. Converted back, it must give the same logical
        // width at each dpi; at 192 dpi, 34 device pixels correspond to 17.
        EXPECT_EQ(IMetrics::SystemDpiPixelsToLogical(GetSystemMetrics(SM_CXVSCROLL)), 17) << dpi;
        LOGFONTW desktopFont;
        // The second argument is the size of the structure in bytes: five LONGs, eight BYTEs and
        // 32 characters of two bytes make 20 + 8 + 64 = 92.
        SystemParametersInfoW(SPI_GETICONTITLELOGFONT, 92, &desktopFont, 0);
        // A negative `lfHeight` gives the height of the characters instead of the line cell, hence
        // the minus sign before comparing it with the font size.
        EXPECT_EQ(-desktopFont.lfHeight, MetricsPrimaryDisplay().FontSize(1)) << dpi;
    }
}

TEST_F(SchemeTest, LayoutSizesStayBetweenMinimumAndMaximum) {
    // Uses the same number for width and height, so a single value per case tests both axes.
    const auto record = [](int minimum, int preferred, int maximum) {
        Framework::LayoutProperties p;
        p.minimum = {minimum, minimum}, p.preferred = {preferred, preferred}, p.maximum = {maximum, maximum};
        return p;
    };
    // A positive amount raises the three sizes together, while a negative one is ignored. The
    // maximum 0x7FFFFFFF is the largest int; it must stay as it is, since adding 5 would overflow.
    const struct {
        Framework::LayoutProperties start;
        int add;
        Framework::LayoutProperties result;
    } cases[] = {{record(10, 20, 30), 5, record(15, 25, 35)},
                 {record(10, 20, 30), -5, record(10, 20, 30)},
                 {record(10, 20, 0x7FFFFFFF), 5, record(15, 25, 0x7FFFFFFF)}};
    for (const auto& c : cases) {
        Framework::LayoutProperties p = c.start;
        p.Inflate({c.add, c.add});
        EXPECT_EQ(p, c.result) << c.add;
    }

    // The sizes are 10, 20 and 30 in a square of 100. One edge per axis keeps the preferred 20 at
    // that edge, so right and bottom give 80 to 100. Both edges stretch to the maximum of 30 and
    // start at the left and top. No edge centers the preferred size: (100 - 20) / 2 = 40.
    const struct {
        uint32_t flags;
        CRect placed;
    } places[] = {{Framework::Stretch_Left | Framework::Stretch_Top, {0, 0, 20, 20}},
                  {Framework::Stretch_Right | Framework::Stretch_Bottom, {80, 80, 100, 100}},
                  {Framework::Stretch_Both, {0, 0, 30, 30}},
                  {Framework::Stretch_None, {40, 40, 60, 60}}};
    for (const auto& c : places) {
        Framework::LayoutProperties p = record(10, 20, 30);
        p.stretchFlags = c.flags;
        EXPECT_EQ(p.LayoutInRect({0, 0, 100, 100}), c.placed) << c.flags;
        // The minimum wins over the space available: in a square of 5 the result is still 10 by 10
        // and reaches beyond the rectangle.
        EXPECT_EQ(p.LayoutInRect({0, 0, 5, 5}).Size(), CSize(10, 10)) << c.flags;  // never below the minimum
    }
}

TEST_F(SchemeTest, PartsStayInsideTheirRectangles) {
    // Leaves 10 pixels free on each side of a bitmap of 100 by 44, so painting too far in any
    // direction shows up. The rectangle does not grow with the dpi, which makes the contents ever
    // larger in relation to it.
    const CRect rect(10, 10, 90, 34);
    for (const int dpi : {96, 144, 192}) {
        WGlazier painter(MetricsForDpi(dpi));
        // The callbacks refer to `painter` and `rect` by reference and therefore run within this
        // pass of the loop. The captions are deliberately too long, to force shortening or
        // clipping.
        const std::function<void(const Framework::DCXCDC&)> parts[] = {
            [&](const auto& dc) {
                painter.DrawButton(dc,
                                   WGlazier::Button{.content = {.caption = L"A caption far too long for it"},
                                                    .colors = Schemes().Style(0).colors,
                                                    .rect = rect});
            },
            [&](const auto& dc) {
                painter.DrawComboBox(dc, rect, Schemes().Style(Style_ComboFace), State_Focused);
            },
            [&](const auto& dc) {
                painter.DrawPopupMenuItem(dc, rect,
                                          {.caption = L"A caption far too long", .state = State_Hot},
                                          L"Ctrl+S", true, false);
            },
            [&](const auto& dc) { painter.DrawCheckbox(dc, rect, State_Focused, true, false); },
            [&](const auto& dc) {
                painter.DrawScrollBar(dc, rect, false, {30, 10, 60, 34}, State_Hot, 0, State_Hot);
            },
            [&](const auto& dc) {
                painter.DrawUIText(dc, L"Turned and too long as well", rect, Font_Upwards,
                                   SchemeColorAt(Color_Text), 48, 3);
            },
            [&](const auto& dc) { painter.DrawResizeGripper(dc, rect); }};
        for (size_t i = 0; i < std::size(parts); ++i) {
            // The first check tells a part that painted nothing from one that painted too far. The
            // number in a failure message is the position in `parts`, from 0 for the button to 6
            // for the resize gripper.
            const SkIRect paintedBounds = GetPaintedBounds(Painted({100, 44}, parts[i]));
            EXPECT_FALSE(paintedBounds.isEmpty()) << i;
            EXPECT_TRUE(SkIRect::MakeLTRB(10, 10, 90, 34).contains(paintedBounds)) << i << " at " << dpi;
        }
    }
    // Filling with a default-constructed color must leave the background untouched. The call after
    // it has no device context at all; nothing is compared there, it only has to return.
    const auto nothing = Painted({20, 20}, [](const auto& dc) {
        WGlazier::GetInstance().FillSolidRect(dc, {0, 0, 20, 20}, ARGB());
    });
    EXPECT_TRUE(GetPaintedBounds(nothing).isEmpty());
    WGlazier::GetInstance().FillSolidRect(HDC(), {0, 0, 20, 20}, SchemeColorAt(1));  // no target, no effect
}

TEST_F(SchemeTest, CapitalLettersAreCenteredVertically) {
    for (const int dpi : {96, 120, 144, 168, 192})
        for (const Font font : {Font_Default, Font_Bold, Font_Instruction}) {
            const IMetrics& metrics = MetricsForDpi(dpi);
            const int height = metrics.ScaleV(24);
            const SkIRect letters = GetPaintedBounds(Painted({200, height}, [&](const Framework::DCXCDC& dc) {
                WGlazier(metrics).DrawUIText(dc, L"HIE", {0, 0, 200, height}, font, SchemeColorAt(Color_Text),
                                             4, 3);
            }));
            // Compares the free rows above and below the letters. One row of difference is allowed
            // because an odd number of free rows cannot be halved: 13 rows of letters in a height
            // of 36 leave 23, thus 11 and 12.
            EXPECT_LE(std::abs(letters.top() - (height - letters.bottom())), 1) << font << " at " << dpi;
        }
}

TEST_F(SchemeTest, CheckedButtonsShowTheFocusRing) {
    for (const bool dark : {false, true}) {
        Schemes().Select(dark);
        // Adds `state` to the pressed state, so the two bitmaps below can differ only through the
        // focus.
        const auto face = [](unsigned state) {
            return Painted({60, 24}, [=](const Framework::DCXCDC& dc) {
                WGlazier::GetInstance().DrawButton(
                    dc, WGlazier::Button{.content = {.caption = L"A"},
                                         .colors = Schemes().Style(Style_ToolbarButton).colors,
                                         .rect = {0, 0, 60, 24},
                                         .state = State_Pressed | state,
                                         .face = WGlazier::Face_Check});
            });
        };
        const SkBitmap chosen = face(State_Normal), focused = face(State_Focused);
        // The probes lie in the middle row, away from the corners. Going inward from the left
        // edge, pixel 1 is the ring, pixel 2 belongs to the gap and so differs from the unfocused
        // button, and pixel 4 is the face again, equal in both.
        EXPECT_EQ(ARGB(focused.getColor(1, 12)), SchemeColorAt(Color_FocusRing));
        EXPECT_NE(focused.getColor(2, 12), chosen.getColor(2, 12))
            << "a gap separates the ring from the face";
        EXPECT_EQ(focused.getColor(4, 12), chosen.getColor(4, 12));
    }
}

TEST_F(SchemeTest, UnreadableTextColorsAreReplaced) {
    // Returns the lowest green value in the bitmap as a measure of the darkest pixel. For white
    // text on a light ground it stays high; one dark letter is enough to lower it.
    const auto darkest = [](const SkBitmap& bitmap) {
        int least = 255;
        for (int x = 0; x < bitmap.width(); ++x)
            for (int y = 0; y < bitmap.height(); ++y)
                least = std::min(least, static_cast<int>(SkColorGetG(bitmap.getColor(x, y))));
        return least;
    };
    const auto write = [](int width, bool legible) {
        // The returned callback runs after `write` has ended, so it must capture the parameters by
        // value.
        return [=](const Framework::DCXCDC& dc) {
            WGlazier::GetInstance().DrawUIText(dc, L"Header", {0, 0, width, 20}, 1, ARGB(0xFFFFFFFF), 4, 3,
                                               legible);
        };
    };
    // Without `legible` the white text stays white, and no pixel falls to 200 or below. With it
    // the text must turn dark. The last check writes into a rectangle of 400 pixels on a bitmap of
    // 60, so the ground has to be judged from the visible part.
    EXPECT_GT(darkest(Painted({60, 20}, write(60, false))), 200);
    EXPECT_LT(darkest(Painted({60, 20}, write(60, true))), 100);
    EXPECT_LT(darkest(Painted({60, 20}, write(400, true))), 100) << "most of the rectangle is clipped";
}

TEST_F(SchemeTest, IconsFollowTheScheme) {
    constexpr const wchar_t* gear = L"guid://2d448b19-1571-7c8b-4dfc-ba0652f86eb3";
    // Returns the green value of the most opaque pixel, or -1 if nothing was drawn. Smoothed edges
    // are partly transparent, so this finds the inside of a stroke. Clearing to transparent
    // instead of the base color is what lets alpha tell the icon from its ground.
    const auto brightness = [&](Framework::IImage::Effect effect, const wchar_t* icon = nullptr,
                                int size = 16) {
        SkBitmap bitmap;
        bitmap.allocN32Pixels(size, size);
        SkCanvas canvas(bitmap);
        canvas.clear(SK_ColorTRANSPARENT);
        Framework::DrawIcon(Framework::DCXCDC(&canvas), icon ? icon : gear, {0, 0, size, size}, 0, effect);
        int strongest = 0, result = -1;
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x)
                if (const SkColor c = bitmap.getColor(x, y); static_cast<int>(SkColorGetA(c)) > strongest)
                    strongest = static_cast<int>(SkColorGetA(c)), result = static_cast<int>(SkColorGetG(c));
        return result;
    };
    using Framework::IImage;
    EXPECT_LT(brightness(IImage::Icon), 110);
    EXPECT_GT(brightness(IImage::Selected), 240);
    // From here on the scheme is dark: the same icon must turn from below 110 to above 150.
    Schemes().Select(true);
    EXPECT_GT(brightness(IImage::Icon), 150);
    EXPECT_LT(brightness(IImage::Picture), 110);  // pictures keep their dark colors
    // This icon must become light, too, although one of its strokes is colored.
    for (const int size : {16, 20, 24, 32})
        EXPECT_GT(brightness(IImage::Icon, L"guid://06a175cb-64af-78a1-4ab6-5e8c1d9a184a", size), 150)
            << size;

    // Disabled icons are pale, but visible.
    for (const bool dark : {false, true}) {
        Schemes().Select(dark);
        // Gives the highest contrast to the base color that a pixel of the icon reaches. Unlike
        // `brightness`, it works for light icons on dark ground and for dark icons on light
        // ground.
        const auto strongest = [&](IImage::Effect effect) {
            const SkBitmap icon = Painted({24, 24}, [&](const Framework::DCXCDC& dc) {
                Framework::DrawIcon(dc, gear, {0, 0, 24, 24}, 0, effect);
            });
            double most = 1;
            for (int y = 0; y < 24; ++y)
                for (int x = 0; x < 24; ++x)
                    most =
                        std::max(most, Paint::Contrast(ARGB(icon.getColor(x, y)), SchemeColorAt(Color_Base)));
            return most;
        };
        const double disabled = strongest(IImage::Icon | IImage::Disabled);
        EXPECT_GE(disabled, 3) << dark;
        // A relative limit keeps the two states apart: if the disabled icon just reaches 3, the
        // normal one needs 4.5.
        EXPECT_GE(strongest(IImage::Icon), 1.5 * disabled) << dark;
    }

    // Nothing has been added to this list, so it must find known icon names by itself. The default
    // icon accepts any text after its colon, whereas an unknown icon or a plain name gives null.
    Framework::ImageListBase list;
    EXPECT_TRUE(list.GetItem(gear));
    EXPECT_FALSE(list.GetItem(L"guid://no-such-icon"));
    EXPECT_TRUE(list.GetItem(L"guid://default_icon:anything"));
    EXPECT_FALSE(list.GetItem(L"swatch"));
}

TEST_F(SchemeTest, ImageListsKeepPicturesThatTheProgramDraws) {
    // The capacity of two is reached by the second name set below, and the third pushes out the
    // first.
    Framework::ImageListBase list(2);
    std::vector<TmsStringT<wchar_t>> updated;
    list.GetImageUpdatedEvent().Subscribe(this, [&](const auto& name) { updated.push_back(name); });
    auto picture =
        TmsUtils::comlike_ptr<Framework::IBitmap>::Attach(Framework::ImageListBase::CreateNewBitmap());
    EXPECT_FALSE(picture->HasPicture());
    // The size passed here becomes the size of the picture. Its proportions of 2 to 1 matter for
    // the placements at the end.
    CDC* const dc = picture->OpenDC({8, 4});
    ASSERT_TRUE(dc);
    dc->FillSolidRect(0, 0, 8, 4, RGB(200, 10, 20));
    picture->CloseDC(dc);
    EXPECT_EQ(CSize(picture->GetWidth(nullptr), picture->GetHeight(nullptr)), CSize(8, 4));

    list.SetItem(L"Red", picture);
    // Names are found regardless of upper and lower case.
    EXPECT_EQ(list.GetItem(L"rED"), picture);
    for (const wchar_t* name : {L"a", L"b"}) list.SetItem(name, picture);
    EXPECT_FALSE(list.GetItem(L"red"));  // the list keeps only two pictures
    // There is one event for each of the three calls of `SetItem`, and none for the picture that
    // was dropped.
    EXPECT_EQ(updated.size(), 3u);

    // Only the placement Fill changes the proportions.
    const auto paintedBounds = [&](int placement) {
        return GetPaintedBounds(Painted({20, 20}, [&](const auto& target) {
            // The target is 16 by 16 and starts at (2, 2). Placement 0 doubles the picture to 16
            // by 8 and centers it, so it begins at 2 + (16 - 8) / 2 = 6. Placement 2 fills the
            // target. Placement 3 keeps 8 by 4 and centers it, which gives 6 and 8 as left and
            // top.
            static_cast<Framework::IImage*>(picture)->Draw(target, {2, 2, 18, 18}, MetricsOneToOne(),
                                                           placement, Framework::IImage::Picture);
        }));
    };
    EXPECT_EQ(paintedBounds(0), SkIRect::MakeLTRB(2, 6, 18, 14));
    EXPECT_EQ(paintedBounds(2), SkIRect::MakeLTRB(2, 2, 18, 18));
    EXPECT_EQ(paintedBounds(3), SkIRect::MakeLTRB(6, 8, 14, 12));
}

TEST_F(SchemeTest, HotSwatchesHaveAVisibleEdgeOnEveryColor) {
    using Framework::IImage;
    // An edge of one color would disappear on a swatch of the same color. The mark therefore has a
    // black line outside and a white one inside, at least one of which shows on black, gray or
    // white.
    for (const SkColor color : {SK_ColorBLACK, SK_ColorGRAY, SK_ColorWHITE}) {
        SkBitmap swatch;
        swatch.allocN32Pixels(16, 16);
        swatch.eraseColor(color);
        const auto image =
            TmsUtils::comlike_ptr<Framework::IBitmap>::Attach(Framework::ImageListBase::CreateNewBitmap());
        image->SetBitmap(swatch);
        const auto paint = [&](IImage::Effect effect) {
            return Painted({16, 16}, [&](const Framework::DCXCDC& dc) {
                image->Draw(dc, CRect(0, 0, 16, 16), MetricsOneToOne(), IImage::Fit, effect);
            });
        };
        // Unmarked, the swatch must keep its color up to the corner. Marked, pixel 0 is black,
        // pixel 1 white, and the middle unchanged.
        EXPECT_EQ(paint(IImage::Picture).getColor(0, 0), color);
        const SkBitmap marked = paint(static_cast<IImage::Effect>(IImage::Picture | IImage::Hot));
        EXPECT_EQ(marked.getColor(0, 0), SK_ColorBLACK);
        EXPECT_EQ(marked.getColor(1, 1), SK_ColorWHITE);
        EXPECT_EQ(marked.getColor(8, 8), color);
    }
}

// Opaque fills and texts are usually written directly into the pixels, which needs a rectangular clip. With
// another clip, Skia draws them. Both ways must look the same.
TEST_F(SchemeTest, ClippingChangesNoPixel) {
    const IMetrics& metrics = MetricsForDpi(96);
    for (const ARGB color : {ARGB(0xFF102030), ARGB(0xFFF0E0D0), ARGB(0x80FF0000)}) {
        const auto draw = [&](bool clips) {
            return Painted({90, 40}, [&](const Framework::DCXCDC& dc) {
                SkCanvas& canvas = *dc.getSkCanvas();
                // Cutting out the single pixel (0, 0) makes the clip no longer rectangular.
                // Nothing is painted there, so the results stay comparable. This comes before
                // `translate`, which would otherwise move the hole.
                if (clips) canvas.clipRect(SkRect::MakeWH(1, 1), SkClipOp::kDifference);
                canvas.translate(3, 2);
                Paint::Fill(canvas, {5, 4, 80, 30}, color, 6);
                Paint::Text(canvas, {9, 3, 80, 30}, L"Äj f_W", metrics.FontHandle(Font_Default),
                            ARGB(0xFF8090A0), 4);
            });
        };
        const SkBitmap written = draw(false), drawn = draw(true);
        for (int y = 0; y < drawn.height(); ++y)
            for (int x = 0; x < drawn.width(); ++x) {
                // The fill spans x from 5 + 3 = 8 to 80 + 3 = 83, and its corners take 6 pixels on
                // each side, hence 14 and 77. A change to the rectangle, the offset or the 6
                // requires new limits here.
                const bool isCorner = x < 14 || x >= 77;  // Skia smooths lower corners slightly differently
                // Compares the four channels one by one; the shift binds tighter than the mask.
                // The assertion ends the test at the first mismatch, so a failure does not print
                // thousands of pixels.
                for (int shift = 0; shift < 32; shift += 8)
                    ASSERT_NEAR(written.getColor(x, y) >> shift & 255, drawn.getColor(x, y) >> shift & 255,
                                isCorner ? 60 : 6)
                        << x << ", " << y;
            }
    }
}
