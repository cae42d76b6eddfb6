#pragma once
// Where the marks of a list stand after its rows have changed: every list and tree asks here.

#include <algorithm>

namespace TmsControls {

// The rows that one has the hand on, -1 for none. They stay the same rows whatever comes and goes around
// them.
struct RowMarks {
    int current = -1;  // has the keyboard
    int gap = 0;       // without a current one, the keys go on from before this row
    int anchor = -1;   // where a choice with Shift begins
    int pressed = -1;  // the release will report it
    bool operator==(const RowMarks&) const = default;

    // Without one, the former place is the gap.
    void SetCurrent(int row) {
        current = row;
        if (row >= 0) gap = row;
    }
    // What a key counts from. Behind a gap stands the first row that it can reach, before it the other one.
    int Start(bool goesBack) const { return current >= 0 ? current : gap - !goesBack; }
    // Where the choice begins that a key extends to a row
    int GetAnchor(int row) const { return anchor >= 0 ? anchor : current >= 0 ? current : gap - (row < gap); }

    // So many rows have come before this one, or gone from there on.
    void OnInserted(int row, int count = 1) {
        for (int* const mark : {&current, &anchor, &pressed})
            if (*mark >= row) *mark += count;
        gap = current >= 0 ? current : gap > row ? gap + count : gap;
    }
    void OnErased(int row, int count = 1) {
        for (int* const mark : {&current, &anchor, &pressed})
            if (*mark >= row) *mark = *mark >= row + count ? *mark - count : -1;
        gap = gap >= row + count ? gap - count : std::min(gap, row);
    }

    // All rows were read anew. `find` tells where each of the former ones stands now, -1: it has gone. It
    // knows those from `first` to before `last`.
    template <class Find>
    void Follow(int first, int last, const Find& find) {
        const auto follow = [&](int row) { return row < first || row >= last ? -1 : find(row); };
        const int place = std::min(current >= 0 ? current : gap, last);
        const bool isAtTop = current < 0 && gap == 0;
        anchor = follow(anchor), pressed = follow(pressed);
        SetCurrent(follow(current));
        if (current >= 0 || isAtTop) return;
        for (int row = std::max(place, first); row < last; ++row)
            if ((gap = find(row)) >= 0) return;
        for (int row = place - 1; row >= first; --row)
            if ((gap = find(row) + 1) > 0) return;
        gap = 0;  // all are new: from the top
    }
    // The same for rows that are values, of which equal ones are the same.
    template <class Rows>
    void Follow(const Rows& former, const Rows& now) {
        const int count = static_cast<int>(now.size());
        Follow(0, static_cast<int>(former.size()), [&](int row) {
            const auto& value = former.begin()[row];
            if (row < count && now.begin()[row] == value) return row;  // others may be equal
            const auto found = std::find(now.begin(), now.end(), value);
            return found == now.end() ? -1 : static_cast<int>(found - now.begin());
        });
    }
};

}  // namespace TmsControls
