#pragma once
// Keeps the marks of a list, such as the focused row, on the same rows when rows are inserted, removed or
// read again. Lists, trees and grids share this.

#include <algorithm>

namespace TmsControls {

// The rows of a list on which the effect of the next key or click depends; -1: none.
struct RowMarks {
    int current = -1;             // focused row
    int placeWithoutCurrent = 0;  // without a focused row, Down leads to this row, and Up to the row before
    int anchor = -1;              // where a selection with Shift begins
    int pressed = -1;             // row that was pressed last
    bool operator==(const RowMarks&) const = default;

    // If `row` is -1, no row is focused any more. `placeWithoutCurrent` then still holds the place of the row
    // that was focused last, for the next arrow key.
    void SetCurrent(int row) {
        current = row;
        if (row >= 0) placeWithoutCurrent = row;
    }
    // Returns the row from which a key moves the focus. If no row is focused, a key that moves forward starts
    // one row before `placeWithoutCurrent`, so that one step leads to `placeWithoutCurrent`. A key that moves
    // back starts at `placeWithoutCurrent` itself.
    int Start(bool goesBack) const { return current >= 0 ? current : placeWithoutCurrent - !goesBack; }
    // The other end of the selection when the user extends it to `row` with Shift.
    int GetAnchor(int row) const {
        return anchor >= 0    ? anchor
               : current >= 0 ? current
                              : placeWithoutCurrent - (row < placeWithoutCurrent);
    }

    // `count` rows were inserted before `row`.
    void OnInserted(int row, int count = 1) {
        for (int* const mark : {&current, &anchor, &pressed})
            if (*mark >= row) *mark += count;
        placeWithoutCurrent = current >= 0                ? current
                              : placeWithoutCurrent > row ? placeWithoutCurrent + count
                                                          : placeWithoutCurrent;
    }
    // `count` rows were removed, beginning with `row`.
    void OnErased(int row, int count = 1) {
        for (int* const mark : {&current, &anchor, &pressed})
            if (*mark >= row) *mark = *mark >= row + count ? *mark - count : -1;
        placeWithoutCurrent = placeWithoutCurrent >= row + count ? placeWithoutCurrent - count
                                                                 : std::min(placeWithoutCurrent, row);
    }

    // Adapts the marks after all rows were read again. `find` returns the new index of a former row; -1: it
    // does not exist any more. `find` is only called for the former rows from `first` to `last` - 1; the
    // others count as removed.
    template <class Find>
    void MapToNewRows(int first, int last, const Find& find) {
        const auto newIndexOf = [&](int row) { return row < first || row >= last ? -1 : find(row); };
        const int place = std::min(current >= 0 ? current : placeWithoutCurrent, last);
        const bool isAtTop = current < 0 && placeWithoutCurrent == 0;
        anchor = newIndexOf(anchor), pressed = newIndexOf(pressed);
        SetCurrent(newIndexOf(current));
        if (current >= 0 || isAtTop) return;
        for (int row = std::max(place, first); row < last; ++row)
            if ((placeWithoutCurrent = find(row)) >= 0) return;
        for (int row = place - 1; row >= first; --row)
            if ((placeWithoutCurrent = find(row) + 1) > 0) return;
        placeWithoutCurrent = 0;  // none of the old rows exists any more: the next key starts at the top
    }
    // Adapts the marks after all rows were read again. Former rows are found by their values.
    template <class Rows>
    void MapToNewRows(const Rows& former, const Rows& now) {
        const int count = static_cast<int>(now.size());
        MapToNewRows(0, static_cast<int>(former.size()), [&](int row) {
            const auto& value = former.begin()[row];
            // Prefers the same index, because several rows may be equal.
            if (row < count && now.begin()[row] == value) return row;
            const auto found = std::find(now.begin(), now.end(), value);
            return found == now.end() ? -1 : static_cast<int>(found - now.begin());
        });
    }
};

}  // namespace TmsControls
