// What lists and grids look like when their state or their images change.

#include "controls/tests/contract_elements.h"
#include "platform/glazier/theme.h"

TEST_P(Contract, ADisabledListIsPaleInItsSelectedRowToo) {
    if (!(GetParam().traits & IsList)) return;
    ElementUser user(GetParam(), {panel, L"Immediate", L"enable='{Available}'"});
    // The index counts from 0, so a copy of the second row is selected. The picture then holds
    // plain rows and a selected one, and both are checked at once.
    user.source->selection = user.source->rows.GetNodes(L"itemData")[1].Clone(true);
    user.source->UpdateListeners(L"Selection");
    user.Run();
    const SkColor text = Glazier::SchemeColorAt(Glazier::Color_Text).ToSkColor();
    // One pixel in exactly the text color of the theme is enough for a fault. Pixels at the
    // smoothed edges of letters have mixed colors and do not count.
    if (std::ranges::count(user.TakePicture(), text)) AddFault(user, "has text in the color of enabled rows");
}

// If the selected objects have different values, the value of the first one is not shown. Choosing it must
// change the others.
TEST(ContractSeveral, TheValueOfTheFirstIsNotShownButCanBeChosen) {
    const Element elements[] = {
        {L"cellCombo", L"items='{Cells}' currentItem='{Cell}'"},
        {L"cellComboEx", L"items='{Cells}' currentItem='{Cell}'"},
        {L"anchors", L"selectedAnchor='{Whole}'", ClickCorner},
        {L"imageSlider", L"value='{Fraction}'", ClickBehindMiddle, nullptr, FillsPlace},
    };
    for (const Element& element : elements)
        for (const int available : {0, 1}) {
            ElementUser user(element, {.place = panel, .more = L"showAmbiguous='1' enable='{Available}'"});
            user.SetAvailable(available);
            // This picture shows the ambiguous state while the source has its usual values. Then
            // the cell is emptied and `whole` becomes 8. An element that showed the value of the
            // first object would now look different.
            const auto expected = user.TakePicture();
            user.source->cell = {};
            user.source->Reload(true);
            user.source->whole = 8;
            user.source->UpdateListeners(L"Whole");
            user.Run();
            EXPECT_TRUE(LooksAlike(user.TakePicture(), expected)) << element.type << available;
            if (!available || !element.mouse) continue;
            for (int i = 0; i < 2; ++i) {
                element.mouse(user);
                // A written value is logged as a name, `=` and the value, so a log without `=`
                // means that the click changed nothing. The second click must write as well.
                EXPECT_NE(user.TakeLog().find(L'='), std::wstring::npos) << element.type << i;
                user.Run(1000);  // so that two clicks are no double click
            }
        }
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
        // The picture is kept here because the next line takes it out of the list, and the same
        // one is put back later.
        const auto picture = images->GetItem(L"b");
        images->SetItem(L"b", nullptr);
        user.source->Reload(false);
        user.Run();
        EXPECT_FALSE(LooksAlike(user.TakePicture(), expected)) << element.type;
        images->SetItem(L"b", picture.get());
        // Nothing but the image list has changed since the last picture, and the source sends no
        // update of its own. The element must notice the new image by itself.
        user.Run();
        EXPECT_TRUE(LooksAlike(user.TakePicture(), expected)) << element.type;
    }
}

TEST(ContractImages, ScrollingHighlightsTheSwatchUnderThePointer) {
    const Element grid{L"paletteGrid", L"items='{Swatches}' imageList='{Images}' minRows='2' maxRows='2'"};
    ElementUser user(grid, {.place = panel});
    const WXmlNode swatches = user.source->swatches.Clone(true), line = swatches.GetNode(L"container");
    // With 100 more swatches in the first container, the grid has far more rows than the 2 that
    // `maxRows` lets it show, so the wheel has something to scroll.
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
    // Moving by one pixel stays on the same swatch but makes the grid look again at what is under
    // the pointer. If the picture does not change, the highlight was already right after the wheel
    // had turned.
    user.display.MovePointer(user.At({31, 12}));
    user.Run();
    EXPECT_FALSE(LooksAlike(turned, before));
    EXPECT_TRUE(LooksAlike(turned, user.TakePicture()));
}
