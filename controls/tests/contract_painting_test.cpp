// What lists and grids look like when their state or their images change.

#include "controls/tests/contract_elements.h"
#include "platform/glazier/theme.h"

TEST_P(Contract, ADisabledListIsPaleInItsSelectedRowToo) {
    if (!(GetParam().traits & IsList)) return;
    ElementUser user(GetParam(), {panel, L"Immediate", L"enable='{Available}'"});
    user.source->selection = user.source->rows.GetNodes(L"itemData")[1].Clone(true);
    user.source->UpdateListeners(L"Selection");
    user.Run();
    const SkColor text = Glazier::SchemeColorAt(Glazier::Color_Text).ToSkColor();
    if (std::ranges::count(user.TakePicture(), text)) AddFault(user, "has text in the color of enabled rows");
}

// The program adds an image to the image list after the controls were shown without it.
TEST(ContractImages, AreShownWhenTheyArrive) {
    const Element elements[] = {
        {L"listBox", L"items='{Swatches}' iconSize='24' imageList='{Images}'"},
        {L"variableItemListBox", L"items='{Swatches}' imageList='{Images}'"},
        {L"treeControl", L"items='{Swatches}' imageList='{Images}'"},
        {L"wrappingGrid", L"items='{Swatches}' imageList='{Images}'"},
        {L"paletteGrid", L"items='{Swatches}' imageList='{Images}'"},
        {L"paletteGridEx", L"items='{Swatches}' columnsCount='8' imageList='{Images}'"},
        {L"oldMarkers", L"imageList='{Images}' image='b' radius='40'", nullptr, nullptr, FillsPlace},
        {L"staticImage", L"imageList='{Images}' content='b'", nullptr, nullptr, FillsPlace},
        {L"statusText", L"imageList='{Images}' icon='b'", nullptr, nullptr, FillsPlace},
    };
    for (const Element& element : elements) {
        ElementUser user(element, {panel});
        const auto expected = user.TakePicture();
        const Framework::ImageList images = user.source->images;
        const auto picture = images->GetItem(L"b");
        images->SetItem(L"b", nullptr);
        user.source->Reload(false);
        user.Run();
        EXPECT_FALSE(LooksAlike(user.TakePicture(), expected)) << element.type;
        images->SetItem(L"b", picture.get());
        user.Run();
        EXPECT_TRUE(LooksAlike(user.TakePicture(), expected)) << element.type;
    }
}

TEST(ContractImages, ScrollingHighlightsTheSwatchUnderThePointer) {
    const Element grid{L"paletteGrid", L"items='{Swatches}' imageList='{Images}' minRows='2' maxRows='2'"};
    ElementUser user(grid, {.place = panel});
    const WXmlNode swatches = user.source->swatches.Clone(true), line = swatches.GetNode(L"container");
    for (int i = 0; i < 100; ++i) line.Graft(line.GetNode(L"itemData").Clone(true));
    user.source->swatches = swatches;
    user.source->UpdateListeners(L"Swatches");
    user.Run();
    user.display.MovePointer(user.At({30, 12}));
    user.Run();
    const auto before = user.TakePicture();
    user.display.TurnWheel(-1);
    user.Run(1000);
    const auto turned = user.TakePicture();
    user.display.MovePointer(user.At({31, 12}));
    user.Run();
    EXPECT_FALSE(LooksAlike(turned, before));
    EXPECT_TRUE(LooksAlike(turned, user.TakePicture()));
}
