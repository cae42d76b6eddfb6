#pragma once
// The elements that the tests work with, and what a user does in them.

#include "controls/tests/contract.h"

// What many elements have in common
inline void ClickInside(Stage& user) { user.Click(user.At({12, 10})); }
inline void ClickCorner(Stage& user) { user.Click(user.At({7, 7})); }
inline void ClickSecond(Stage& user) { user.Click(user.At({40, 30})); }  // row
inline void BeginName(Stage& user, const wchar_t* letters) {             // of that row
    ClickSecond(user);
    user.Run(1000);
    user.Key(VK_F2);
    user.Type(letters);
}
inline void ClickCell(Stage& user) { user.Click(user.At({30, 10})); }
inline void ClickMarker(Stage& user) {
    const CRect rect = user.RectOf();
    user.Click({rect.left + rect.Width() * 7 / 10, rect.top + rect.Height() * 7 / 10});
}
inline void ClickBehindMiddle(Stage& user) {
    const CRect rect = user.RectOf();
    user.Click(rect.CenterPoint() + CSize(rect.Width() / 4, 0));
}
inline void ClickEnd(Stage& user) { user.Click(user.At({-8, 10})); }
inline void ClickAndType(Stage& user) {
    user.Click(user.At({12, 10}));
    user.Type(L"7");
}
inline void Type(Stage& user) { user.Type(L"7"); }
inline void ClickFieldAndType(Stage& user) {
    user.Click(user.At({-12, 10}));
    user.Type(L"7");
}
inline void Open(Stage& user) { user.Click(user.At({user.element.traits & Steps ? -24 : -10, 10})); }
inline void ClickBelow(Stage& user) {  // in what has dropped down
    const CRect rect = user.RectOf();
    user.Click({rect.left + 20, rect.bottom + 30});
}
inline void OpenAndClick(Stage& user) { Open(user), ClickBelow(user); }
template <int... keys>
void Keys(Stage& user) {
    (user.Key(keys), ...);
}

// Elements of one type that are used in two ways differ by what stands behind the point.
inline const Element elements[] = {
    // Fields
    {L"editBox", L"text='{Text*}' onEnter='{OnTold}'", ClickAndType, Type, Types},
    {L"editBox.lines", L"multiLine='1' text='{Text*}' onEnter='{OnTold}'", ClickAndType, Type, Types},
    {L"dateTime", L"editable='1' curSel='{Date*}'", ClickAndType, Type, Types | Parts},
    {L"dateTimeEx", L"editable='1' curSel='{Date*}'", ClickAndType, Type, Types | Parts},
    {L"spinner", L"value='{Number*}' onEnter='{OnTold}'", ClickAndType, Type, Types},
    {L"stackedSpinCtrl", L"bottomValue='{Second}' topValue='{Number*}' onEnter='{OnTold}'", ClickAndType,
     Type, Types},
    {L"popupSlider", L"value='{Number*}'", ClickAndType, Type, Types | Opens | Steps | Drags},
    {L"popupSliderEx", L"value='{Number*}'", ClickAndType, Type, Types | Opens | Steps | Drags},
    {L"spinner.stepped", L"value='{Number*}'", ClickEnd},
    {L"stackedSpinCtrl.stepped", L"bottomValue='{Second}' topValue='{Number*}'", ClickEnd},
    {L"popupSlider.stepped", L"value='{Number*}'", ClickEnd},
    {L"popupSliderEx.stepped", L"value='{Number*}'", ClickEnd},
    {L"slider", L"value='{Number*}'", ClickFieldAndType, Type, Types | Drags},
    {L"slider.bare", L"showEdit='0' value='{Number*}'", ClickCell, Keys<VK_RIGHT>, Drags},
    {L"scrollbar", L"value='{Number*}'", ClickEnd, nullptr, Drags},

    // Combos
    {L"comboBox", L"items='{Words}' currentItem='{Word*}' onCommit='{OnTold}'", OpenAndClick,
     Keys<VK_DOWN, VK_DOWN>, Opens},
    {L"comboBox.editable", L"items='{Words}' editable='1' currentItem='{Word*}' onCommit='{OnTold}'",
     ClickAndType, Type, Types | Opens},
    {L"comboBoxEx", L"items='{Rows}' currentItem='{Row*}' onCommit='{OnTold}'", OpenAndClick,
     Keys<VK_DOWN, VK_DOWN>, Opens},
    {L"comboBoxEx.editable", L"items='{Rows}' editable='1' currentItem='{Row*}' onCommit='{OnTold}'",
     ClickAndType, Type, Types | Opens},
    {L"comboBoxExEx", L"items='{Rows}' currentItem='{Row*}' onCommit='{OnTold}'", OpenAndClick,
     Keys<VK_DOWN, VK_DOWN>, Opens},
    {L"comboBoxExEx.editable", L"items='{Rows}' editable='1' currentItem='{Row*}' onCommit='{OnTold}'",
     ClickAndType, Type, Types | Opens},
    {L"cellCombo", L"items='{Cells}' gridSize='(4,2)' currentItem='{Cell*}' onApply='{OnTold}'", OpenAndClick,
     Keys<VK_DOWN, VK_RIGHT>, Opens},
    {L"cellComboEx",
     L"items='{Cells}' gridSize='(4,2)' cellSize='(24,16)' currentItem='{Cell*}' onApply='{OnTold}'",
     OpenAndClick, Keys<VK_DOWN, VK_RIGHT>, Opens},

    // Lists and trees
    {L"listBox",
     L"items='{Rows}' minHeight='90' currentSelection='{Selection*}' onItemClick='{OnTold}' "
     L"onItemActivate='{OnTold}'",
     ClickSecond, Keys<VK_DOWN>, Lists},
    {L"listBoxEx",
     L"items='{Rows}' headerItems='{Columns}' minHeight='90' currentSelection='{Selection*}' "
     L"onItemClick='{OnTold}' onItemActivate='{OnTold}'",
     ClickSecond, Keys<VK_DOWN>, Lists},
    {L"contentListBox",
     L"navigableItemMode='composite' items='{Rows}' virtualSize='{RowCount}' "
     L"virtualIndexToItem='{RowDelegate}' "
     L"minHeight='90' iconSize='24' currentSelection='{Selection*}' onItemActivate='{OnTold}'",
     ClickSecond, Keys<VK_DOWN>, Lists},
    {L"variableItemListBox",
     L"items='{Rows}' minHeight='90' currentSelection='{Selection*}' onItemActivate='{OnTold}'", ClickSecond,
     Keys<VK_DOWN>, Lists},
    {L"treeControl", L"items='{Rows}' currentSelection='{Selection*}' onItemActivate='{OnTold}'", ClickSecond,
     Keys<VK_DOWN>, Lists},

    // Grids
    {L"gridPicker", L"items='{Cells}' gridSize='(4,2)' selectedItems='{ChosenCells*}'", ClickCell,
     Keys<VK_RIGHT>},
    {L"gridPickerEx",
     L"items='{Cells}' gridSize='(4,2)' cellSize='(24,16)' currentItem='{Cell*}' onItemSelected='{OnTold}'",
     ClickCell, Keys<VK_RIGHT>, Picks},
    {L"wrappingGrid", L"items='{Swatches}' imageList='{Images}' minRows='2' selectedItems='{Selection*}'",
     ClickCell},
    {L"paletteGrid", L"items='{Swatches}' imageList='{Images}' minRows='2' onClick='{OnTold}'", ClickCell},
    {L"paletteGridEx",
     L"items='{Swatches}' imageList='{Images}' maxRows='2' columnsCount='8' selectedItems='{Selection*}' "
     L"onClick='{OnTold}'",
     ClickCell, Keys<VK_RIGHT>},
    {L"anchors", L"selectedAnchor='{Whole*}'", ClickCorner},
    {L"imageSlider", L"value='{Fraction*}' onCommit='{OnTold}'", ClickBehindMiddle, nullptr, Fills | Drags},
    {L"oldMarkers",
     L"imageList='{Images}' image='a' radius='40' markers='{WheelMarkers}' selectedMarker='{Selection*}'",
     ClickMarker, nullptr, Fills},
    {L"markers", L"markers='{Markers}' multiSelect='1' selectedMarkers='{SelectedMarkers*}'", ClickMarker,
     nullptr, Fills | Drags},

    // Buttons
    {L"button", L"caption='Go' onInvoke='{OnTold}'", ClickInside, Keys<VK_SPACE>},
    {L"buttonFlyoutPair", L"caption='Go' onInvoke='{OnTold}'", ClickInside},
    {L"checkButton", L"caption='Go' check='{Whole*}'", ClickInside, Keys<VK_SPACE>},
    {L"groupedRadioButton", L"caption='Go' identifier='pen' currentActiveOfGroup='{Tool*}'", ClickInside,
     Keys<VK_SPACE>},
};

#define ROWS_OF_SOURCE                                                             \
    L"items='{Rows}' virtualSize='{RowCount}' virtualIndexToItem='{RowDelegate}' " \
    L"virtualIndexToKey='{KeyDelegate}' virtualKeyToIndex='{NumberDelegate}' "

inline void PointAtRow(Stage& user) {
    const CRect rect = user.RectOf();
    for (const int y : {20, 50, 30}) user.display.MovePointer({rect.left + 20, rect.bottom + y}), user.Run();
}

// Who points at a row and presses Return wants it, unless he is typing.
inline bool TakesPointedRow(const Element& element) {
    constexpr std::wstring_view combos[] = {L"comboBox", L"comboBox.editable", L"comboBoxEx", L"comboBoxExEx",
                                            L"cellCombo"};
    return std::ranges::count(combos, element.type) != 0;
}

inline int CountWindows() {
    int count = 0;
    for (HWND each = GetTopWindow(nullptr); each; each = GetWindow(each, GW_HWNDNEXT))
        count += IsWindowVisible(each) != 0;
    return count;
}
