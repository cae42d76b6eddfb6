// Items in a container: visibility, texts, size, placement and labels.

#include <gtest/gtest.h>

#include "items/UIItemCmdUpdate.h"
#include "items/UIItem_Spacer.h"
#include "items/UIItem_Wnd.h"
#include "items/WindowMover.h"
#include "items/tests/fakes.h"

using Framework::LayoutProperties;

namespace {

// Every test gets its own container, so counters and recorded commands don't carry over from one
// test to the next.
class ItemTest : public testing::Test {
protected:
    FakeContainer container;
    Framework::WWindowMover mover;
};

// An item with a window of its own.
class Field : public CWnd, public WCmnUI_UIItem_Wnd {
public:
    // The window is created without WS_VISIBLE, so that a later check can tell whether ShowItem
    // made it visible.
    bool Make(CWnd* parent) {
        window = this;
        return CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_CHILD, CRect(), parent, 1);
    }
    using WCmnUI_UIItem_Wnd::CreateItem;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        // The font is noted here and the message still handled as usual, which lets a test see
        // which font CreateItem chose.
        if (message == WM_SETFONT) font = reinterpret_cast<HFONT>(wParam);
        return CWnd::WindowProc(message, wParam, lParam);
    }
    HFONT font = nullptr;
};

}  // namespace

TEST_F(ItemTest, ItemIsVisibleOnlyWithoutAnyReasonToHideIt) {
    Placed<PlainItem> item(&container);
    EXPECT_TRUE(item->IsItemVisible());
    // A plain item starts visible but disabled, and it takes the focus only when it is both
    // visible and enabled.
    EXPECT_FALSE(item->IsItemEnabled() || item->DoesItemAcceptFocus());
    // The result tells whether the state changed, so enabling the item a second time gives 0.
    EXPECT_EQ(item->EnableItem(1), 1);
    EXPECT_EQ(item->EnableItem(1), 0);
    EXPECT_TRUE(item->DoesItemAcceptFocus());
    item->ShowItem(1, mover);

    // The result tells whether the visibility changed, not whether the list of reasons did. Adding
    // "overflow" hides the item and gives true. Adding "redundant_spacer" gives false, as the item
    // is hidden already. Removing "overflow" gives false too, and removing the last reason shows
    // the item again and gives true.
    EXPECT_TRUE(item->SetForcedHidden(L"overflow", true, true));
    EXPECT_FALSE(item->SetForcedHidden(L"overflow", true, true)) << "the item has this reason already";
    EXPECT_FALSE(item->IsItemVisible() || item->DoesItemAcceptFocus());
    EXPECT_FALSE(item->SetForcedHidden(L"redundant_spacer", true, true));
    EXPECT_FALSE(item->SetForcedHidden(L"Overflow", false, true)) << "reasons compare with case";
    EXPECT_FALSE(item->SetForcedHidden(L"overflow", false, true)) << "the other reason still hides it";
    EXPECT_TRUE(item->SetForcedHidden(L"redundant_spacer", false, true));
    EXPECT_TRUE(item->IsItemVisible());

    // Hiding a hidden item must not cause another layout, so two calls count as one.
    const int before = container.layoutInvalidations;
    item->SetItemVisibility(0);
    item->SetItemVisibility(0);
    EXPECT_EQ(container.layoutInvalidations, before + 1);
    EXPECT_FALSE(item->IsItemVisible());
}

TEST_F(ItemTest, ExclusionAppliesFromTheNextUpdate) {
    Placed<PlainItem> item(&container);
    ASSERT_TRUE(item->IsItemVisible());
    // The flag and the visibility differ until the item reads its placement again.
    item->SetExcluded(true);
    EXPECT_TRUE(item->IsExcluded() && item->IsItemVisible());
    item->DestroyItem();  // makes the item read "@excluded" again
    EXPECT_FALSE(item->IsItemVisible());
}

TEST_F(ItemTest, TextsComeFromTheDefinition) {
    // The line break divides the tooltip into a header and a text. It is written as a character
    // reference because XML turns a plain line break in an attribute into a space.
    Placed<PlainItem> item(&container,
                           L"<itemData userCaption='C&amp;ut\tCtrl+X' userToolTip='Cut&#10;Removes it'/>");
    TmsStringT<wchar_t> text;
    EXPECT_TRUE(item->GetToolTipHeaderText(text));
    EXPECT_STREQ(text.c_str(), L"Cut");
    EXPECT_TRUE(item->GetToolTipText(text));
    EXPECT_STREQ(text.c_str(), L"Removes it");

    const int before = container.layoutInvalidations;
    CWnd window;
    window.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP, CRect(0, 0, 10, 10), nullptr, 0);
    container.window = &window;
    item->SetCaptionText(L"Paste");
    EXPECT_TRUE(item->GetCaptionText(text));
    EXPECT_STREQ(text.c_str(), L"Paste");
    // The number of invalidations isn't fixed here. It is enough that a new caption causes at
    // least one.
    EXPECT_GT(container.layoutInvalidations, before);
    // The container belongs to the fixture and outlives the local window, so it must not keep the
    // pointer.
    container.window = nullptr;
}

TEST_F(ItemTest, FaceIsTurnedOnVerticalBars) {
    container.appearance.faceFlags = ItemFace_Image;
    Placed<PlainItem> item(&container);
    EXPECT_EQ(item->GetLayoutProperties(CMNUI_DOCK_TOP).preferred, CSize(26, 26));
    item->SetCaptionText(L"Save the document");
    item->InvalidateLayout();
    EXPECT_GT(item->GetLayoutProperties(CMNUI_DOCK_TOP).preferred.cx, 100)
        << "an item without an icon shows its caption";

    container.appearance.faceFlags = ItemFace_Text;
    // The test changes the container's appearance directly and the item isn't told, so its layout
    // has to be invalidated by hand.
    item->InvalidateLayout();
    const CSize horizontal = item->GetLayoutProperties(CMNUI_DOCK_TOP).preferred;
    EXPECT_GT(horizontal.cx, 100);
    EXPECT_EQ(horizontal.cy, 26);
    // At the left side the face is turned: width and height change places, and the caption now
    // runs along the bar.
    EXPECT_EQ(item->GetLayoutProperties(CMNUI_DOCK_LEFT).preferred, CSize(26, horizontal.cx));
    EXPECT_EQ(item->GetLayoutProperties(CMNUI_DOCK_NONE).preferred, horizontal);
    // Without a dock side the container's own direction decides. The same call gave the unturned
    // size while the container was horizontal.
    container.horizontal = false;
    item->InvalidateLayout();
    EXPECT_EQ(item->GetLayoutProperties(CMNUI_DOCK_NONE).preferred, CSize(26, horizontal.cx));

    // A hidden item takes no room at all, whatever its face.
    item->SetItemVisibility(0);
    EXPECT_TRUE(item->GetLayoutProperties(CMNUI_DOCK_TOP).IsEmpty());
}

TEST_F(ItemTest, FaceStyleIsStoredInThePlacement) {
    Placed<PlainItem> item(&container);
    // The style goes into the item's placement node as a name, and GetItemAppearance reads it back
    // from there in place of the container's face.
    item->SetButtonBasicStyle(ItemFace_TextBelowImage);
    EXPECT_STREQ(item.bundle.GetNode().Attribute(L"@itemFace").GetString().c_str(), L"textBelowImage");
    CMNUI_ITEM_APPEARANCE appearance;
    item->GetItemAppearance(appearance);
    EXPECT_EQ(appearance.faceFlags, 11u);
    // Style 0 removes the attribute instead of writing a value for it, so the item follows its
    // container again.
    item->SetButtonBasicStyle(0);
    EXPECT_FALSE(item.bundle.GetNode().Attribute(L"@itemFace").Exists());

    // The definition takes the image flag away from the face and leaves the other two flags as
    // they are.
    Placed<PlainItem> plain(&container, L"<itemData noBmpOnMenu='true'/>");
    container.appearance.faceFlags = ItemFace_Text | ItemFace_Image | ItemFace_OnMenu;
    plain->GetItemAppearance(appearance);
    EXPECT_EQ(appearance.faceFlags, static_cast<uint32_t>(ItemFace_Text | ItemFace_OnMenu));
}

TEST_F(ItemTest, DockPositionComesFromThePlacement) {
    Placed<PlainItem> item(&container);
    // A placement without a dock attribute counts as docked at the left.
    EXPECT_EQ(item->GetDockPanelPosition().side, CMNUI_DOCK_LEFT);
    item.bundle.GetNode().Attribute(L"@dock").SetString(L"rightCenter");
    // The name holds both a side and a centring. At the right side the free direction is the
    // vertical one, so that is where the item is centred.
    const CMNUI_DOCK_POSITION position = item->GetDockPanelPosition();
    EXPECT_EQ(position.side, CMNUI_DOCK_RIGHT);
    EXPECT_TRUE(position.centerVertically && !position.centerHorizontally);
}

TEST_F(ItemTest, CommandsArePostedByTheContainer) {
    struct Button : PlainItem {
        void Click() { FireCommand(57600, 0xFFFF, nullptr); }
    };
    Placed<Button> first(&container), second(&container);
    first->Click();
    // This check ends the test on failure, because the next line reads the first element.
    ASSERT_EQ(container.commands.size(), 1u);
    EXPECT_EQ(container.commands[0], (std::pair<unsigned short, unsigned short>(57600, 0xFFFF)));

    // The update object writes through to the item: Enable changes the item's state, and SetText
    // ends up in the caption of its properties.
    WCmnUI_UIItemCmdUpdate update(*first);
    update.Enable(TRUE);
    update.SetText(L"Undo typing");
    EXPECT_TRUE(first->IsItemEnabled() && update.m_bEnableChanged);
    EXPECT_STREQ(first.properties.GetCaption().c_str(), L"Undo typing");
}

TEST_F(ItemTest, SeparatorsStretchAcrossTheirBar) {
    Placed<WCmnUI_UIItem_Spacer> separator(&container);
    // On a horizontal bar the separator is 5 wide and asks for a height of just 1, but it may grow
    // to any height the bar has.
    LayoutProperties measured = separator->GetLayoutProperties(CMNUI_DOCK_TOP);
    EXPECT_EQ(measured.preferred, CSize(5, 1));
    EXPECT_EQ(measured.maximum, CSize(5, 65535));
    EXPECT_EQ(measured.stretchFlags, Framework::Stretch_Vertical);

    // The forced orientation wins over the dock side that is passed in. The bar is still measured
    // as docked at the top, yet the sizes change places from (5, 1) to (1, 5).
    separator->ForceVerticalItemOrientation(1);
    measured = separator->GetLayoutProperties(CMNUI_DOCK_TOP);
    EXPECT_EQ(measured.preferred, CSize(1, 5));
    EXPECT_EQ(measured.stretchFlags, Framework::Stretch_Horizontal);
    EXPECT_FALSE(separator->IsHorizontal());
}

TEST_F(ItemTest, ControlsReserveRoomForLabels) {
    CWnd window;
    ASSERT_TRUE(window.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_VISIBLE,
                                CRect(0, 0, 400, 100), nullptr, 0));
    container.window = &window;
    Placed<Field> field(&container, L"<itemData length='120'/>");
    // CreateItem reports failure with 0 as long as there is no window, and can be called again
    // once Make has succeeded.
    EXPECT_EQ(field->CreateItem(&window), 0) << "the field has no window yet";
    ASSERT_TRUE(field->Make(&window));
    EXPECT_EQ(field->CreateItem(&window), 1);
    EXPECT_TRUE(field->IsItemEnabled());

    LayoutProperties measured = field->GetLayoutProperties(CMNUI_DOCK_TOP);
    // The length of 120 applies to the window. One pixel on either side of it makes 122.
    EXPECT_EQ(measured.preferred, CSize(122, 26));
    EXPECT_EQ(measured.maximum.cx, 65535);
    field->SetTextLabel(L"A long label", CMNUI_LABEL_LEFT);
    field->SetBitmapLabel(L"guid://x", {16, 16}, CMNUI_LABEL_LOWER_LEFT);
    container.horizontal = false;
    // Both labels are set already, but the width is the same as without them.
    EXPECT_EQ(field->GetLayoutProperties(CMNUI_DOCK_LEFT).preferred.cx, 122)
        << "vertical bars show no labels";
    container.horizontal = true;
    field->InvalidateLayout();
    measured = field->GetLayoutProperties(CMNUI_DOCK_TOP);
    // The label column is 22 wide because of the icon of 16. The text at the upper left adds
    // nothing to the width.
    EXPECT_EQ(measured.preferred.cx, 122 + 22) << "beside an icon the text needs no room of its own";
    // Two labels stand one above the other, so the item must be at least two lines of text high.
    EXPECT_GE(measured.preferred.cy, 2 * container.GetMetrics().TextHeight(Glazier::Font_Default));

    field->LayoutInRect({10, 10, 210, 36}, mover);
    field->ShowItem(1, mover);
    CRect place;
    field->GetItemWindow()->GetWindowRect(&place);
    window.ScreenToClient(&place);
    // The left edge is 10 + 22 for the labels + 1, and the other three edges are one pixel inside
    // the rectangle.
    EXPECT_EQ(place, CRect(33, 11, 209, 35));
    EXPECT_TRUE(field->GetItemWindow()->IsWindowVisible());
    field->SetBitmapLabel(L"", {}, CMNUI_LABEL_LOWER_LEFT);
    // The measured size isn't needed here. The call makes the item measure itself with its changed
    // labels before it is laid out.
    field->GetLayoutProperties(CMNUI_DOCK_TOP);
    // The item is 80 wide now. With 48 for the window and 2 for its edges, 30 remain for the
    // label.
    field->LayoutInRect({10, 10, 90, 36}, mover);
    field->GetItemWindow()->GetWindowRect(&place);
    EXPECT_EQ(place.Width(), 48) << "the label is narrowed before the field";
    field->ShowItem(0, mover);
    EXPECT_FALSE(field->GetItemWindow()->IsWindowVisible());

    container.itemFont = Glazier::Font_Upwards;
    // Calling CreateItem again on an existing window succeeds and sets the font once more.
    EXPECT_EQ(field->CreateItem(&window), 1);
    EXPECT_EQ(field->font, container.GetMetrics().FontHandle(Glazier::Font_Default))
        << "fields on vertical bars keep the horizontal font";

    const unsigned first = field->GetCommandID();
    EXPECT_TRUE(first >= 26494 && first <= 30014);
    // The range holds 30014 - 26494 + 1 = 3521 ids. Setting the id to 0 makes the next
    // GetCommandID generate one, so 3520 rounds use up the others and the one after them starts
    // over.
    for (int i = 0; i < 3520; ++i) {
        field->SetCommandID(0);
        field->GetCommandID();
    }
    field->SetCommandID(0);
    EXPECT_EQ(field->GetCommandID(), first) << "generated ids are reused in turn";
    field->DestroyItem();
    container.window = nullptr;
}
