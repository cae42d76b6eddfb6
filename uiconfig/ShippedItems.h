#pragma once

#include "platform/utils/string.h"

class WXmlDoc;

// A bar that the user has changed is stored completely in the user's document. This attribute lists the items
// that the application's bar had when the two bars were last compared. Without it, new items of the
// application would look like items that the user has removed.
constexpr wchar_t kShippedItems[] = L"@shippedItems";
// Placeholder in the user's bar for an item that the application has taken out of its own bar. It keeps the
// item's position in case the application adds the item again.
constexpr wchar_t kFormerItem[] = L"formerItem";

// Adds new items of the application to the user's bars, and removes items that the application has taken out
// of a bar. Items stay if the user has added or hidden them, or if the application lacks them altogether,
// like those of a missing add-on.
void AddNewItems(const WXmlDoc& users, const WXmlDoc& application);
// Records the application's present items in those of the user's bars that have no kShippedItems yet.
void RecordShippedItems(const WXmlDoc& users, const WXmlDoc& application);
// Whether `attribute` is kShippedItems, and `value` contains no mark of a change by the user.
bool IsRecordWithoutChanges(const TmsStringT<wchar_t>& attribute, const TmsStringT<wchar_t>& value);

// Whether the bar contains an item that the user has added and that still exists.
bool HasItemsAddedByUser(const TmsStringT<wchar_t>& bar, const WXmlDoc& users, const WXmlDoc& application);
// Whether the bar is a leftover: the user had changed it, but the application no longer has it, for instance
// because its add-on was removed. Bars with items that the user has added are no leftovers.
bool IsLeftoverBar(const TmsStringT<wchar_t>& guid, const WXmlDoc& users, const WXmlDoc& application);
