/*
 * Wraps a std::deque whose iterators serve as list positions, so entries are reached by position,
 * by index or through the deque itself. The rules of the deque apply to callers: inserting
 * invalidates positions they hold, even at the ends, while references to entries survive insertion
 * at the ends. Searches return the end position when nothing matches.
 */
#pragma once

#include <algorithm>
#include <deque>
#include <memory>

// A list without move operations: moving it copies its entries.
template <class T>
class WCmnUI_BaseList {
public:
    using Queue = std::deque<T>;
    using iterator = typename Queue::iterator;
    using const_iterator = typename Queue::const_iterator;
    using POSITION = iterator;

    WCmnUI_BaseList() = default;
    // Declaring the copy operations suppresses the implicit move operations, so a moved-from list
    // keeps its entries.
    WCmnUI_BaseList(const WCmnUI_BaseList&) = default;
    WCmnUI_BaseList& operator=(const WCmnUI_BaseList&) = default;

    // Always false, because not every entry type can be compared. WCmnUI_List has a comparison of its own.
    bool operator==(const WCmnUI_BaseList&) const { return false; }

    Queue& GetList() { return entries; }
    const Queue& GetList() const { return entries; }
    Queue& operator()() { return entries; }
    long long GetCount() const { return static_cast<long long>(entries.size()); }
    long long GetSize() const { return GetCount(); }
    size_t size() const { return entries.size(); }
    bool IsEmpty() const { return entries.empty(); }

    iterator begin() { return entries.begin(); }
    iterator end() { return entries.end(); }
    const_iterator begin() const { return entries.begin(); }
    const_iterator end() const { return entries.end(); }
    // The position must come from this list. The end position does not count as contained.
    bool Contains(POSITION position) { return position >= entries.begin() && position < entries.end(); }

    T& GetAt(POSITION position) { return *position; }
    T& GetAtIndex(long long index) { return entries[static_cast<size_t>(index)]; }
    const T& GetAtIndex(long long index) const { return entries[static_cast<size_t>(index)]; }

    POSITION AddTail(const T& entry) { return entries.insert(entries.end(), entry); }
    POSITION InsertBefore(POSITION position, const T& entry) { return entries.insert(position, entry); }
    // Copies the entry before pop_front destroys it. The list must not be empty.
    T RemoveHead() {
        T entry = entries.front();
        entries.pop_front();
        return entry;
    }
    void RemoveAt(POSITION position) { entries.erase(position); }
    // Swapping with a temporary, unlike clear(), also gives up the memory of the deque.
    void RemoveAll() { Queue().swap(entries); }
    POSITION Find(const T& entry) { return Find(entry, entries.begin()); }
    // Tests `start` itself too, so a repeated search must begin one position behind the last hit.
    POSITION Find(const T& entry, POSITION start) { return std::find(start, entries.end(), entry); }

    // Called by programs that use this library, never by the library itself.
    const_iterator cbegin() const { return entries.cbegin(); }
    const_iterator cend() const { return entries.cend(); }
    POSITION GetHeadPosition() { return entries.begin(); }
    POSITION GetTailPosition() { return entries.end() - 1; }
    T& GetHead() { return entries.front(); }
    T& GetTail() { return entries.back(); }
    // With 3 entries, the indexes -1 and 3 both give the end position.
    POSITION FindIndex(long long index) {
        return index >= 0 && index < GetCount() ? entries.begin() + index : entries.end();
    }
    POSITION AddHead(const T& entry) { return entries.insert(entries.begin(), entry); }
    POSITION InsertAfter(POSITION position, const T& entry) { return entries.insert(position + 1, entry); }
    T RemoveTail() {
        T entry = entries.back();
        entries.pop_back();
        return entry;
    }

private:
    Queue entries;
};
