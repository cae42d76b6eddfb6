// Lists: inserting, iterating and comparing entries, and painting them.

#include "binding/List.h"
#include "include/core/SkBitmap.h"
#include "include/core/SkCanvas.h"
#include "platform/glazier/images.h"
#include "platform/glazier/theme.h"
#include "platform/kernel/text.h"
#include "platform/mfc/dc.h"

namespace {

using Str = TmsStringT<wchar_t>;

// Converts the entries, in iteration order, to narrow strings, which a failed comparison prints
// readably.
std::vector<std::string> Texts(const WCmnUI_List& list) {
    std::vector<std::string> texts;
    for (const WCmnUI_ListItem& item : list) texts.push_back(TmsPlatform::ToUtf8(item.GetString().AsView()));
    return texts;
}

// Stands for a picture that cannot be drawn. The test does not catch this exception, so `Paint`
// has to.
void Fail(const WCmnUI_ListItem&) { throw Str(L"no picture"); }

}  // namespace

TEST(List, InsertsInOrderAndCopiesItsEntries) {
    WCmnUI_List list;
    // Each text goes to its sorted place and duplicates stay: b, then a b, then a b c, then a b b
    // c.
    for (const wchar_t* text : {L"b", L"a", L"c", L"b"}) list.InsertItem(text);
    EXPECT_EQ(Texts(list), (std::vector<std::string>{"a", "b", "b", "c"}));
    WCmnUI_List copy = list;
    EXPECT_TRUE(copy == list);
    copy.AddItem(L"d", 4);
    EXPECT_FALSE(copy == list);
    EXPECT_EQ(list.FindByItemData(4, false), nullptr);
    // With `true`, a failed search gives the same pointer for both lists, whatever number was
    // searched for.
    EXPECT_EQ(list.FindByItemData(4, true), copy.FindByItemData(9, true));
    EXPECT_EQ(copy.GetIndexOf(L"d"), 4);
}

TEST(List, AnIteratorVisitsEntriesThatAreAppendedMeanwhile) {
    WCmnUI_List list;
    list.AddItem(L"0");
    WCmnUI_ListIter walk(list);
    WCmnUI_ListItem item;
    // The list already has an entry, but a new iterator gives nothing until `Initialize` is
    // called.
    EXPECT_FALSE(walk.GetNext(item));
    walk.Initialize();
    int count = 0;
    // Visiting entry 0 appends 1, and so on until entry 999 appends 1000. Entry 1000 appends
    // nothing, so 1001 entries are visited. The last, failed `GetNext` leaves `item` as it was.
    for (; walk.GetNext(item); ++count)
        if (count < 1000) list.AddItem(Str::Format(L"%d", count + 1));
    EXPECT_EQ(count, 1001);
    EXPECT_EQ(item.GetString(), L"1000");
}

TEST(List, ComparesOnlyWhatEntriesShow) {
    WCmnUI_ListItem a, b;
    b.SetDataString(L"x");
    b.SetCanStretch(false);
    b.SetPreviewAvail(true);
    EXPECT_TRUE(a == b);
    b.SetTooltipString(L"tip");
    EXPECT_FALSE(a == b);
    EXPECT_EQ(a.GetPreviewRect(), CRect(0, 0, 50, 13));
    a.SetSize(CSize(30, 20));
    EXPECT_EQ(a.GetRect_Deprecated_DoNotCall(nullptr), CRect(0, 0, 30, 20));
}

TEST(List, AFailedPaintRestoresTheDeviceContext) {
    SkBitmap bitmap;
    bitmap.allocN32Pixels(40, 20);
    SkCanvas canvas(bitmap);
    const Framework::DCXCDC dc(&canvas);
    const CRect all(0, 0, 40, 20);
    const auto paint = [&](const WCmnUI_ListItem& item) {
        item.Paint(dc, all, Glazier::MetricsOneToOne(), false, false, true, Framework::IImage::Plain);
    };
    // Saving returns the depth of the stack of saved states. The second save must give just one
    // more, for the save made here; a state left behind by the failed paint would make it two
    // more.
    const int level = DcxSaveDC(dc);
    WCmnUI_ListItem broken;
    broken.SetPaintItemCallback(&Fail);
    paint(broken);
    EXPECT_EQ(DcxSaveDC(dc), level + 1);

    // In an entry without text, an image painted after `BeginPaint(size, true)` is stretched to fill the
    // entry.
    WCmnUI_ListItem drawn;
    CDC* const picture = drawn.BeginPaint(CSize(8, 8), true);
    ASSERT_TRUE(picture);
    const CRect square(0, 0, 8, 8);
    SetBkColor(picture->GetSafeHdc(), RGB(255, 0, 0));
    // An opaque text without characters still fills its rectangle with the background color, here
    // red.
    ExtTextOutW(picture->GetSafeHdc(), 0, 0, ETO_OPAQUE, &square, L"", 0, nullptr);
    drawn.EndPaint(picture);
    paint(drawn);
    // The center of the 40 by 20 bitmap is outside an 8 by 8 image, so it is red only if the image
    // was stretched.
    EXPECT_EQ(bitmap.getColor(20, 10), SK_ColorRED);

    // Removes the red of the previous paint, which could otherwise be taken for the result of the
    // next one.
    bitmap.eraseColor(SK_ColorBLUE);
    drawn.Paint(dc, all, Glazier::MetricsOneToOne(), false, false, false, Framework::IImage::Plain);
    const SkColor gray = bitmap.getColor(20, 10);
    EXPECT_NE(gray, SK_ColorRED);
    EXPECT_NE(gray, Glazier::SchemeColorAt(Glazier::Color_Base).ToSkColor())
        << "a disabled entry shows its image, too";
}
