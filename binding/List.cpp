/*
 * Adds entries to a list of items and searches it from front to back. The longer AddItem overloads
 * build on the shorter ones, and the searches share two templates, one that yields an index and
 * one that yields a pointer. Returned pointers refer to the entries themselves, so changes made
 * through them change the list.
 */
#include "binding/List.h"

using Str = TmsStringT<wchar_t>;

WCmnUI_ListItem* WCmnUI_List::AddItem() { return AddItem(WCmnUI_ListItem()); }
WCmnUI_ListItem* WCmnUI_List::AddItem(const WCmnUI_ListItem& item) { return &*AddTail(item); }
WCmnUI_ListItem* WCmnUI_List::AddItem(const Str& text) {
    WCmnUI_ListItem* const item = AddItem();
    item->SetString(text);
    return item;
}
WCmnUI_ListItem* WCmnUI_List::AddItem(const Str& text, unsigned long long itemData) {
    WCmnUI_ListItem* const item = AddItem(text);
    item->SetItemData(itemData);
    return item;
}
WCmnUI_ListItem* WCmnUI_List::AddItem(const Str& text, unsigned long long itemData, const Str& dataString) {
    WCmnUI_ListItem* const item = AddItem(text, itemData);
    item->SetDataString(dataString);
    return item;
}

WCmnUI_ListItem* WCmnUI_List::InsertItem(const Str& text) {
    // Entries with an equal text stay in front of the new one: inserting "b" into "a", "b", "c"
    // gives position 2. If no text is greater, the position is the end. The order is only kept if
    // the list is already sorted.
    const auto position =
        std::find_if(begin(), end(), [&](const WCmnUI_ListItem& item) { return item.GetString() > text; });
    WCmnUI_ListItem item;
    item.SetString(text);
    return &*InsertBefore(position, item);
}

template <class Match>
static long long IndexOf(const WCmnUI_List& list, Match&& match) {
    const auto found = std::find_if(list.begin(), list.end(), match);
    return found == list.end() ? -1 : found - list.begin();
}
// Prefers the item with the same data string, which == does not compare.
long long WCmnUI_List::GetIndexOf(const WCmnUI_ListItem& item) const {
    const auto isEqual = [&](const WCmnUI_ListItem& own) { return own == item; };
    const long long same = IndexOf(*this, [&](const WCmnUI_ListItem& own) {
        return isEqual(own) && own.GetDataString() == item.GetDataString();
    });
    // The second search runs only if the first finds nothing. If two equal entries have the data
    // strings "x" and "y", an item with "y" gives 1, and one with "z" gives 0.
    return same >= 0 ? same : IndexOf(*this, isEqual);
}
long long WCmnUI_List::GetIndexOf(const Str& text) const {
    return IndexOf(*this, [&](const WCmnUI_ListItem& own) { return own.GetString() == text; });
}

template <class Match>
static WCmnUI_ListItem* FindBy(WCmnUI_List& list, WCmnUI_ListItem* empty, Match&& match) {
    const auto found = std::find_if(list.begin(), list.end(), match);
    return found == list.end() ? empty : &*found;
}
WCmnUI_ListItem* WCmnUI_List::FindByItemData(unsigned long long itemData, bool orEmpty) {
    // Lives until the program ends, so callers may keep the pointer but must not delete it. They
    // must not change the item either, since the next failed search would return the change.
    static WCmnUI_ListItem empty;
    return FindBy(*this, orEmpty ? &empty : nullptr,
                  [&](const WCmnUI_ListItem& item) { return item.GetItemData() == itemData; });
}
WCmnUI_ListItem* WCmnUI_List::FindByDataString(const Str& dataString, bool orEmpty) {
    static WCmnUI_ListItem empty;
    return FindBy(*this, orEmpty ? &empty : nullptr,
                  [&](const WCmnUI_ListItem& item) { return item.GetDataString() == dataString; });
}
WCmnUI_ListItem* WCmnUI_List::FindByChunkData(const WCmnUI_ChunkData& data, bool orEmpty) {
    static WCmnUI_ListItem empty;
    return FindBy(*this, orEmpty ? &empty : nullptr,
                  [&](const WCmnUI_ListItem& item) { return item.GetData() == data; });
}

bool WCmnUI_List::operator==(const WCmnUI_List& other) const {
    // Lists of different length are unequal, and the order counts. Data strings are not compared,
    // because == of the items ignores them.
    return std::equal(begin(), end(), other.begin(), other.end());
}
