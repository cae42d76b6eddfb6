// Measures the variableItemListBox with 10,000 items of one to ten lines. Scrolling, and changing the width,
// must be painted within one frame, 16 ms.

#include "bench/own-dialog.h"
#include "bench/report.h"
#include "controls/grids/VariableItemListBox.h"

#include <cstdio>

namespace {

using Str = TmsStringT<wchar_t>;

class NotesDS : public DataSource<NotesDS> {
public:
    void FillDataSourceMap() { RegisterProperty<&NotesDS::GetItems>(L"Items"); }
    WXmlNode GetItems() { return items.GetRootNode(); }

    WXmlDoc items;
};
DataSourceFactory<NotesDS> notesFactory(L"frame");

}  // namespace

int main() {
    constexpr double frame = 16;
    OwnDialog program(
        L"<itemData guid='list' type='variableItemListBox' items='*Bind(DataSource=NotesDS;Path=Items)'/>",
        L"<item guidRef='list' dock='fill'/>");
    program.Open();
    auto& list = program.GetItem<WVariableItemListBox>(L"list");
    auto& source = program.GetSource<NotesDS>(L"NotesDS");
    CWnd& dialog = *list.GetTopLevelParent();
    // Runs the dialog until it is painted, so each measured change of width includes the new
    // layout and its painting.
    const auto setWidth = [&](int width) {
        dialog.SetWindowPos(nullptr, 0, 0, width, 860, SWP_NOZORDER);
        program.Run();
    };
    setWidth(320);

    Str notes;
    // Adds `i % 60` words, every third one longer, so neighbouring items differ in length and
    // height. Item 62 becomes "Note 62 watercolor paper", while item 60 has no extra words.
    for (int i = 0; i < 10'000; ++i) {
        notes += Str::Format(L"<itemData guid='%d' text='Note %d", i, i);
        for (int word = 0; word < i % 60; ++word)
            notes += Str::Format(L" %s", word % 3 ? L"paper" : L"watercolor");
        notes += L"'/>";
    }
    source.items.LoadFromString(L"<items>" + notes + L"</items>");
    source.UpdateListeners(L"Items");
    Measure("10,000 items filled", 1, 500, [&](int) { program.Run(); });

    list.SetFocus();
    program.Run();
    // Calls the key handler of the list directly, then paints the result.
    const auto press = [&](unsigned key) {
        list.OnItemKeyDown(key, 1, 0);
        program.Run();
    };
    // The count is odd on purpose: even runs press End, so the last one, run 20, leaves the list
    // at its end. The check below and the paging upwards both start from there.
    Measure("a jump to the end or back", 21, frame, [&](int i) { press(i % 2 ? VK_HOME : VK_END); });
    // At the end of the list the first item must lie above the visible area. If it does not, the
    // jumps have not scrolled and their times mean nothing.
    if (list.GetItemRect(0).top >= 0) std::puts("the end is out of sight"), areLimitsKept = false;
    Measure("a page by key", 20, frame, [&](int) { press(VK_PRIOR); });
    // The widths go from 321 to 380, so each run differs from the one before and lines may have to
    // be broken anew.
    Measure("a pixel wider", 60, frame, [&](int i) { setWidth(321 + i); });
    // Run 0 goes from 380 to 640; from then on the width alternates between 320 and 640.
    Measure("twice as wide or half", 40, frame, [&](int i) { setWidth(i % 2 ? 320 : 640); });
    return areLimitsKept ? 0 : 1;
}
