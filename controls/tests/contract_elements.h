/*
 * Supplies the simulated user actions and the table of elements on which the parameterized
 * Contract tests run. Each row joins a type, attributes bound to the data source, a mouse action,
 * an optional keyboard action and traits. Tests read the traits to skip rows that do not apply or
 * to adapt a step, so a wrong trait silently drops a test or aims a click badly. The actions are
 * plain functions taking an ElementUser, which lets the table store them as pointers. Suffixes
 * such as ".stepped" or ".editable" give one control several rows with different attributes or
 * actions.
 */
#pragma once
// The table of the tested elements, and the actions of a user in them.

#include "controls/tests/contract.h"

inline void ClickInside(ElementUser& user) { user.Click(user.At({12, 10})); }
inline void ClickCorner(ElementUser& user) { user.Click(user.At({7, 7})); }
// The point is fixed, so a change of the row height or of a header can make it hit another row.
inline void ClickSecondRow(ElementUser& user) { user.Click(user.At({40, 30})); }
// Opens the editor of the second row and types the letters, without confirming them.
inline void EditSecondRow(ElementUser& user, const wchar_t* letters) {
    ClickSecondRow(user);
    user.Run(1000);
    user.Key(VK_F2);
    user.Type(letters);
}
// With the cell size (24,16) of gridPickerEx, x 30 lies beyond the width of the first column while
// y 10 is still within the height of the first row.
inline void ClickCell(ElementUser& user) { user.Click(user.At({30, 10})); }
inline void ClickMarker(ElementUser& user) {
    // Seven tenths of the way along both sides, so the point follows the size of an element that
    // fills its place. A rectangle of 200 by 100 gives a click 140 right of and 70 below its top
    // left corner.
    const CRect rect = user.RectOf();
    user.Click({rect.left + rect.Width() * 7 / 10, rect.top + rect.Height() * 7 / 10});
}
inline void ClickBehindMiddle(ElementUser& user) {
    const CRect rect = user.RectOf();
    // Lands three quarters of the way across, at half the height. For a width of 200 that is 100 +
    // 50 = 150 from the left edge. The distance from the middle matters, because a click on the
    // middle could select the value that a slider already has.
    user.Click(rect.CenterPoint() + CSize(rect.Width() / 4, 0));
}
// Hits the button at the end of scroll bars and spin controls, so the value changes by the mouse
// alone, without typing.
inline void ClickEnd(ElementUser& user) { user.Click(user.At({-8, 10})); }
// One 7 is valid as text, as a number and as part of a date, so the same action serves all these
// fields. The text is left unconfirmed: the test decides whether to press Return, move on or
// cancel.
inline void ClickAndType(ElementUser& user) {
    user.Click(user.At({12, 10}));
    user.Type(L"7");
}
// Has no click, so the focus must already be in the field.
inline void Type(ElementUser& user) { user.Type(L"7"); }
inline void ClickFieldAndType(ElementUser& user) {
    // For the slider, whose text field lies at the end beside the track. The row slider.bare turns
    // that field off with showEdit='0' and therefore uses ClickCell.
    user.Click(user.At({-12, 10}));
    user.Type(L"7");
}
inline void OpenDropDown(ElementUser& user) {
    // Spin buttons beside the drop-down take up the outer end, where ClickEnd hits them at -8. The
    // drop-down button then lies further in, so the click moves from -10 to -24.
    user.Click(user.At({user.element.traits & HasSpinBesideDropDown ? -24 : -10, 10}));
}
inline void ClickInDropDown(ElementUser& user) {
    const CRect rect = user.RectOf();
    // The point is below the element, not in it, so it relies on the drop-down being open and
    // lying under the left part of the element.
    user.Click({rect.left + 20, rect.bottom + 30});
}
inline void OpenAndClick(ElementUser& user) { OpenDropDown(user), ClickInDropDown(user); }
// The fold over the comma operator presses the keys from left to right. Since the keys are
// template arguments, each combination is a function of its own that fits into the table without a
// capture. PressKeys<VK_DOWN, VK_RETURN>, for example, first moves and then confirms.
template <int... keys>
void PressKeys(ElementUser& user) {
    (user.Key(keys), ...);
}

// To add an element, bind its attributes to properties of ContractDS that have the right type.
inline const Element elements[] = {
    // Fields
    {L"editBox", L"text='{Text*}' onEnter='{OnEvent}'", ClickAndType, Type, HasTextField},
    {L"editBox.lines", L"multiLine='1' text='{Text*}' onEnter='{OnEvent}'", ClickAndType, Type, HasTextField},
    {L"dateTime", L"editable='1' curSel='{Date*}'", ClickAndType, Type, HasTextField | HasDateParts},
    {L"dateTimeEx", L"editable='1' curSel='{Date*}'", ClickAndType, Type, HasTextField | HasDateParts},
    {L"spinner", L"value='{Number*}' onEnter='{OnEvent}'", ClickAndType, Type, HasTextField},
    {L"stackedSpinCtrl", L"bottomValue='{Second}' topValue='{Number*}' onEnter='{OnEvent}'", ClickAndType,
     Type, HasTextField},
    {L"popupSlider", L"value='{Number*}'", ClickAndType, Type,
     HasTextField | HasDropDown | HasSpinBesideDropDown | HasThumb},
    {L"popupSliderEx", L"value='{Number*}'", ClickAndType, Type,
     HasTextField | HasDropDown | HasSpinBesideDropDown | HasThumb},
    {L"spinner.stepped", L"value='{Number*}'", ClickEnd},
    {L"stackedSpinCtrl.stepped", L"bottomValue='{Second}' topValue='{Number*}'", ClickEnd},
    {L"popupSlider.stepped", L"value='{Number*}'", ClickEnd},
    {L"popupSliderEx.stepped", L"value='{Number*}'", ClickEnd},
    {L"slider", L"value='{Number*}'", ClickFieldAndType, Type, HasTextField | HasThumb},
    {L"slider.bare", L"showEdit='0' value='{Number*}'", ClickCell, PressKeys<VK_RIGHT>, HasThumb},
    {L"scrollbar", L"value='{Number*}'", ClickEnd, nullptr, HasThumb},

    // Combos
    {L"comboBox", L"items='{Words}' currentItem='{Word*}' onCommit='{OnEvent}'", OpenAndClick,
     PressKeys<VK_DOWN, VK_DOWN>, HasDropDown},
    {L"comboBox.editable", L"items='{Words}' editable='1' currentItem='{Word*}' onCommit='{OnEvent}'",
     ClickAndType, Type, HasTextField | HasDropDown},
    {L"comboBoxEx", L"items='{Rows}' currentItem='{Row*}' onCommit='{OnEvent}'", OpenAndClick,
     PressKeys<VK_DOWN, VK_DOWN>, HasDropDown},
    {L"comboBoxEx.editable", L"items='{Rows}' editable='1' currentItem='{Row*}' onCommit='{OnEvent}'",
     ClickAndType, Type, HasTextField | HasDropDown},
    {L"comboBoxExEx", L"items='{Rows}' currentItem='{Row*}' onCommit='{OnEvent}'", OpenAndClick,
     PressKeys<VK_DOWN, VK_DOWN>, HasDropDown},
    {L"comboBoxExEx.editable", L"items='{Rows}' editable='1' currentItem='{Row*}' onCommit='{OnEvent}'",
     ClickAndType, Type, HasTextField | HasDropDown},
    {L"cellCombo", L"items='{Cells}' gridSize='(4,2)' currentItem='{Cell*}' onApply='{OnEvent}'",
     OpenAndClick, PressKeys<VK_DOWN, VK_RIGHT>, HasDropDown},
    {L"cellComboEx",
     L"items='{Cells}' gridSize='(4,2)' cellSize='(24,16)' currentItem='{Cell*}' onApply='{OnEvent}'",
     OpenAndClick, PressKeys<VK_DOWN, VK_RIGHT>, HasDropDown},

    // Lists and trees
    {L"listBox",
     L"items='{Rows}' minHeight='90' currentSelection='{Selection*}' onItemClick='{OnEvent}' "
     L"onItemActivate='{OnEvent}'",
     ClickSecondRow, PressKeys<VK_DOWN>, IsList},
    {L"listBoxEx",
     L"items='{Rows}' headerItems='{Columns}' minHeight='90' currentSelection='{Selection*}' "
     L"onItemClick='{OnEvent}' onItemActivate='{OnEvent}'",
     ClickSecondRow, PressKeys<VK_DOWN>, IsList},
    {L"contentListBox",
     L"navigableItemMode='composite' items='{Rows}' virtualSize='{RowCount}' "
     L"virtualIndexToItem='{RowDelegate}' "
     L"minHeight='90' iconSize='24' currentSelection='{Selection*}' onItemActivate='{OnEvent}'",
     ClickSecondRow, PressKeys<VK_DOWN>, IsList},
    {L"variableItemListBox",
     L"items='{Rows}' minHeight='90' currentSelection='{Selection*}' onItemActivate='{OnEvent}'",
     ClickSecondRow, PressKeys<VK_DOWN>, IsList},
    {L"treeControl", L"items='{Rows}' currentSelection='{Selection*}' onItemActivate='{OnEvent}'",
     ClickSecondRow, PressKeys<VK_DOWN>, IsList},

    // Grids
    {L"gridPicker", L"items='{Cells}' gridSize='(4,2)' selectedItems='{ChosenCells*}'", ClickCell,
     PressKeys<VK_RIGHT>},
    {L"gridPickerEx",
     L"items='{Cells}' gridSize='(4,2)' cellSize='(24,16)' currentItem='{Cell*}' onItemSelected='{OnEvent}'",
     ClickCell, PressKeys<VK_RIGHT>, SelectsOnReturn},
    {L"wrappingGrid", L"items='{Swatches}' imageList='{Images}' minRows='2' selectedItems='{Selection*}'",
     ClickCell},
    {L"paletteGrid", L"items='{Swatches}' imageList='{Images}' minRows='2' onClick='{OnEvent}'", ClickCell},
    {L"paletteGridEx",
     L"items='{Swatches}' imageList='{Images}' maxRows='2' columnsCount='8' selectedItems='{Selection*}' "
     L"onClick='{OnEvent}'",
     ClickCell, PressKeys<VK_RIGHT>},
    {L"anchors", L"selectedAnchor='{Whole*}'", ClickCorner},
    {L"imageSlider", L"value='{Fraction*}' onCommit='{OnEvent}'", ClickBehindMiddle, nullptr,
     FillsPlace | HasThumb},
    {L"oldMarkers",
     L"imageList='{Images}' image='a' radius='40' markers='{WheelMarkers}' selectedMarker='{Selection*}'",
     ClickMarker, nullptr, FillsPlace},
    {L"markers", L"markers='{Markers}' multiSelect='1' selectedMarkers='{SelectedMarkers*}'", ClickMarker,
     nullptr, FillsPlace | HasThumb},

    // Buttons
    {L"button", L"caption='Go' onInvoke='{OnEvent}'", ClickInside, PressKeys<VK_SPACE>},
    {L"buttonFlyoutPair", L"caption='Go' onInvoke='{OnEvent}'", ClickInside},
    {L"checkButton", L"caption='Go' check='{Whole*}'", ClickInside, PressKeys<VK_SPACE>},
    {L"groupedRadioButton", L"caption='Go' identifier='pen' currentActiveOfGroup='{Tool*}'", ClickInside,
     PressKeys<VK_SPACE>},
};

// Attributes of a list that asks the data source for each row instead of reading all of them
#define ROWS_OF_SOURCE                                                             \
    L"items='{Rows}' virtualSize='{RowCount}' virtualIndexToItem='{RowDelegate}' " \
    L"virtualIndexToKey='{KeyDelegate}' virtualKeyToIndex='{NumberDelegate}' "

// Moves the pointer over several rows of an open drop-down list.
inline void PointAtRow(ElementUser& user) {
    const CRect rect = user.RectOf();
    // Ends at 30 below the element, the same spot that ClickInDropDown clicks, after passing a
    // higher and a lower one. Run follows each move so that the list handles every position
    // separately.
    for (const int y : {20, 50, 30}) user.display.MovePointer({rect.left + 20, rect.bottom + y}), user.Run();
}

// Whether the Return key selects the row under the pointer in an open drop-down.
inline bool SelectsHoveredRow(const Element& element) {
    // As string views, the names are compared by their characters and not by address. Whole names
    // must match: comboBox.editable is listed, but comboBoxEx.editable is not and gives false.
    constexpr std::wstring_view combos[] = {L"comboBox", L"comboBox.editable", L"comboBoxEx", L"comboBoxExEx",
                                            L"cellCombo"};
    return std::ranges::count(combos, element.type) != 0;
}

// Counts the visible top-level windows of the whole desktop, including those of other programs.
// The number alone says little, so callers compare the counts before and after a step.
inline int CountWindows() {
    int count = 0;
    for (HWND each = GetTopWindow(nullptr); each; each = GetWindow(each, GW_HWNDNEXT))
        count += IsWindowVisible(each) != 0;
    return count;
}
