// Flexible spacers in a toolbar.

#include "items/UIItemContainer.h"
#include "items/WindowMover.h"
#include "tests/support/window.h"

class SpacerTest : public WindowTest {
protected:
    SpacerTest()
        : WindowTest(
              L"<itemData guid='one' type='button' userCaption='One'/><itemData guid='two' type='button' "
              L"userCaption='Two'/><itemData guid='three' type='button' userCaption='Three'/>"
              L"<itemData guid='gap' type='spacer' sizeType='flexible'/><itemData guid='other' type='spacer' "
              L"sizeType='flexible'/>",
              L"<commandBarData guid='bar' type='toolbar'><toolbar itemFace='textOnly'><item guidRef='one'/>"
              L"<item guidRef='gap'/><item guidRef='two'/><item guidRef='other'/><item guidRef='three'/>"
              L"</toolbar></commandBarData>") {}
};

TEST_F(SpacerTest, FlexibleSpacersShareTheRemainingWidth) {
    _ICmnUI_UIItemContainer* const bar = Get(L"one")->GetItemContainer();
    auto* const item = bar->AsLayoutItem();
    CRect room = item->GetLayoutRect();
    room.right = room.left + 600;
    Framework::WWindowMover mover;
    item->LayoutInRect(room, mover);
    const auto place = [](const wchar_t* guid) { return Get(guid)->GetLayoutRect(); };
    EXPECT_NEAR(place(L"gap").Width(), place(L"other").Width(), 1);
    EXPECT_GT(place(L"gap").Width(), 60);
    EXPECT_LE(place(L"three").right, 600);
    EXPECT_GT(place(L"three").right, 580);
}
