/*
 * Checks that data wrapped in a MimeDataView or DataPtr keeps its formats and stays readable after
 * its source has been let go. The data comes from a data source, from outside objects, from bytes
 * in memory and from a bitmap. The last test sends a drag through a registered DropTarget and
 * reads the dropped text afterwards.
 */
#include "platform/clipboard.h"
#include "platform/mfc/tests/support.h"
#include "platform/ole/memory.h"
#include "tests/support/outside-data.h"

using namespace TmsClip;

TEST(MimeDataView, KeepsTheOrderOfFormatsAndOutlivesTheSource) {
    auto* source = new COleDataSource;
    // Number() registers the format, which is what lets the view find this very descriptor and the
    // address comparison below hold.
    source->CacheGlobalData(formats::Drovak().Number(), GlobalAlloc(GHND, 4));
    source->CacheGlobalData(CF_UNICODETEXT, TmsOle::BlockFromText(L"text"));
    DataPtr data;
    {
        COleDataObject object(source);
        data = DataPtr(&object);
        EXPECT_EQ(data.GetDataObject(), &object);
    }
    // The COleDataObject is already gone, so from here on only the readers inside `data` keep the
    // source alive.
    source->Release();
    const std::vector<FormatView> views = data.GetView()->GetViewsForAllFormats();
    ASSERT_EQ(views.size(), 2u);
    EXPECT_EQ(views[0].descriptor, &formats::Drovak());
    EXPECT_EQ(views[1].descriptor->Number(), CF_UNICODETEXT) << "standard formats keep their numbers";
    EXPECT_TRUE(data.Has(formats::Drovak()));
    EXPECT_FALSE(data.Has(formats::ObjectsPageTab()));
    EXPECT_EQ(data.Get(formats::Drovak()).size(), 4u);
    EXPECT_EQ(data.Text(), L"text");
}

TEST(MimeDataView, ReadsFilesAndCustomFormats) {
    IDataObject* const outside = MakeDataObject({L"/a/b c", L"/d"}, L"");
    const DataPtr data{MimeDataView(outside)};
    outside->Release();
    EXPECT_EQ(data.GetWord(), 0u);
    EXPECT_EQ(data.Files(), (std::vector<std::wstring>{L"/a/b c", L"/d"}));
    const MimeDataView own({{L"Own format", {1, 2, 3}}});
    EXPECT_EQ(own.Get(L"own FORMAT"), (std::vector<BYTE>{1, 2, 3}));
    // Registered formats have numbers from 0xC000 to 0xFFFF, above all predefined ones.
    EXPECT_GE(own.GetViewsForAllFormats()[0].descriptor->Number(), 0xC000);
}

TEST(MimeDataView, ReadsPictures) {
    SkBitmap red;
    red.allocN32Pixels(3, 2);
    red.eraseColor(SK_ColorRED);
    std::vector<BYTE> bytes = MimeDataView(red).Get(formats::Picture());
    const SkBitmap read = MimeDataView({{L"image/png", bytes}}).Picture();
    ASSERT_EQ(read.dimensions(), red.dimensions());
    EXPECT_EQ(read.getColor(2, 1), SK_ColorRED);
    // Twenty bytes hold the PNG signature (8), the length and type of the first chunk (8) and the
    // width (4). The height is already missing.
    bytes.resize(20);
    EXPECT_TRUE(MimeDataView({{L"image/png", bytes}}).Picture().drawsNothing()) << "damaged";
}

TEST(Clipboard, IsEmptyWithoutAnInstalledInterface) {
    EXPECT_FALSE(GetClipboardData());
    EXPECT_FALSE(IsClipboardOwner());
    EXPECT_TRUE(FAILED(ClearClipboard()));
}

class DropTargetTest : public DesktopTest {};

TEST_F(DropTargetTest, ReceivesDataThatStaysReadableAfterTheDrag) {
    struct Target : TmsClip::DropTarget {
        DataPtr dropped;
        DWORD OnDataEnter(CWnd*, DataPtr, DWORD, CPoint) override { return DROPEFFECT_MOVE; }
        bool OnDataDrop(CWnd*, DataPtr data, DWORD effect, CPoint) override {
            // Keeps the data beyond the drag and accepts only the effect that OnDataEnter chose.
            return dropped = data, effect == DROPEFFECT_MOVE;
        }
    } target;
    TestWnd window;
    ASSERT_TRUE(window.CreateTop({100, 100, 200, 200}) && target.Register(&window));
    IDataObject* const data = MakeDataObject({}, L"dropped");
    {
        TmsOle::DragSession session(data, 7);
        EXPECT_EQ(session.Move({150, 150}, MK_LBUTTON), DROPEFFECT_MOVE);
        EXPECT_EQ(session.Drop({150, 150}, MK_LBUTTON), DROPEFFECT_MOVE);
    }
    data->Release();
    EXPECT_EQ(target.dropped.Text(), L"dropped") << "the data can be read after the drag";
}
