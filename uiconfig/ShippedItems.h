#pragma once

#include "platform/utils/string.h"

class WXmlDoc;

// The user's document contains a complete copy of each bar that the user has changed. This attribute of the
// copy lists the items that the application's original bar had when the copy was last compared with it.
// Without this attribute, an item that the application has added since would look like an item that the user
// has removed.
constexpr wchar_t kShippedItems[] = L"@shippedItems";
// Placeholder in the user's bar for an item that the application has taken out of its own bar. It keeps the
// item's position in case the application adds the item again.
constexpr wchar_t kFormerItem[] = L"formerItem";

// Adds new items of the application to the user's bars. Also removes items that the application has taken out
// of a bar but still contains elsewhere, unless the user has added or hidden them. Items that the application
// does not contain at all are kept, because they may belong to a missing add-on.
void AddNewItems(const WXmlDoc& users, const WXmlDoc& application);
// For each bar that is in both documents: if the user's bar lacks the attribute kShippedItems, adds it with a
// list of the items in the application's bar.
void RecordShippedItems(const WXmlDoc& users, const WXmlDoc& application);
// Whether `attribute` is kShippedItems, and `value` contains no mark of a change by the user.
bool IsRecordWithoutChanges(const TmsStringT<wchar_t>& attribute, const TmsStringT<wchar_t>& value);

// Whether the bar contains an item that the user has added and that still exists.
bool HasItemsAddedByUser(const TmsStringT<wchar_t>& bar, const WXmlDoc& users, const WXmlDoc& application);
// Whether the bar is a leftover: the user had changed it, but the application no longer has it, for instance
// because its add-on was removed. Bars with items that the user has added are no leftovers.
bool IsLeftoverBar(const TmsStringT<wchar_t>& guid, const WXmlDoc& users, const WXmlDoc& application);
