#pragma once

#include <functional>
#include <memory>
#include <unordered_map>
#include <vector>

namespace details {

// A set that keeps the order in which entries were added. Between BeginWalk and EndWalk no entry changes its
// position: new ones are appended, and a removed one leaves a hole, an entry that converts to false.
template <class Entry, class Hash = std::hash<Entry>>
class OrderedSet {
public:
    bool Add(const Entry& entry) {  // false: it is in the set already
        if (Find(entry) != kNone) return false;
        entries.push_back(entry);
        ++count;
        if (positions)
            positions->emplace(entry, entries.size() - 1);
        else if (count > kShort)
            UpdatePositions();
        return true;
    }
    bool Remove(const Entry& entry) {
        const size_t position = Find(entry);
        if (position == kNone) return false;
        if (positions) positions->erase(entry);
        entries[position] = {};
        --count;
        RemoveHoles();
        return true;
    }

    size_t GetCount() const { return count; }            // without the holes
    size_t GetLength() const { return entries.size(); }  // with the holes that removed entries have left
    const Entry& operator[](size_t position) const { return entries[position]; }

    void BeginWalk() { ++walks; }
    void EndWalk() {
        --walks;
        RemoveHoles();
    }

private:
    using Positions = std::unordered_map<Entry, size_t, Hash>;

    static constexpr size_t kNone = static_cast<size_t>(-1);
    static constexpr size_t kShort = 16;  // up to this size, searching is faster than hashing

    size_t Find(const Entry& wanted) const {
        if (positions) {
            const auto found = positions->find(wanted);
            return found == positions->end() ? kNone : found->second;
        }
        for (size_t i = 0; i < entries.size(); ++i)
            if (entries[i] == wanted) return i;
        return kNone;
    }
    // Removes the holes once they make up half of the entries, but not between BeginWalk and EndWalk. Doing
    // it for each removed entry would be slow in a long set.
    void RemoveHoles() {
        if (walks > 0 || entries.size() < 2 * count || entries.size() == count) return;
        std::erase_if(entries, [](const Entry& entry) { return !entry; });
        UpdatePositions();
    }
    void UpdatePositions() {
        positions.reset();
        if (count <= kShort) return;
        positions = std::make_unique<Positions>();
        for (size_t i = 0; i < entries.size(); ++i)
            if (entries[i]) positions->emplace(entries[i], i);
    }

    std::vector<Entry> entries;
    std::unique_ptr<Positions> positions;  // null: Find compares all entries
    size_t count = 0;
    int walks = 0;
};

}  // namespace details
