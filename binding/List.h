#pragma once

#include "binding/BaseList.h"
#include "binding/ListItem.h"

class WCmnUI_List : public WCmnUI_BaseList<WCmnUI_ListItem> {
public:
    WCmnUI_ListItem* AddItem();
    WCmnUI_ListItem* AddItem(const WCmnUI_ListItem& item);
    WCmnUI_ListItem* AddItem(const TmsStringT<wchar_t>& text);
    WCmnUI_ListItem* AddItem(const TmsStringT<wchar_t>& text, unsigned long long itemData);
    WCmnUI_ListItem* AddItem(const TmsStringT<wchar_t>& text, unsigned long long itemData,
                             const TmsStringT<wchar_t>& dataString);
    // Inserts a new item before the first one with a greater text.
    WCmnUI_ListItem* InsertItem(const TmsStringT<wchar_t>& text);

    long long GetIndexOf(const WCmnUI_ListItem& item) const;  // -1: not in the list
    long long GetIndexOf(const TmsStringT<wchar_t>& text) const;

    // If nothing matches: null, or with `orEmpty` an empty item that all callers share.
    WCmnUI_ListItem* FindByItemData(unsigned long long itemData, bool orEmpty);
    WCmnUI_ListItem* FindByDataString(const TmsStringT<wchar_t>& dataString, bool orEmpty);

    bool operator==(const WCmnUI_List& other) const;

    // Called by programs that use this library, never by the library itself.
    WCmnUI_ListItem* FindByChunkData(const WCmnUI_ChunkData& data, bool orEmpty);
};

// Iterates over a list, which has to outlive the iterator. Also visits entries that are appended meanwhile.
class WCmnUI_ListIter {
public:
    explicit WCmnUI_ListIter(const WCmnUI_List& list) : list(&list) {}

    void Initialize() { next = 0; }
    bool GetNext(WCmnUI_ListItem& item) {  // false: at the end, or not initialized
        if (next < 0 || next >= list->GetCount()) return false;
        item = list->GetAtIndex(next++);
        return true;
    }

private:
    const WCmnUI_List* list;
    long long next = -1;
};
