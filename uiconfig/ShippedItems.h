#pragma once

#include "platform/utils/string.h"

class WXmlDoc;

// A bar that the user has changed stands whole in his document, beside the items that the application had by
// then. What it got since is new, what else he has not he took out.
constexpr wchar_t kShippedItems[] = L"@shippedItems";
// Keeps his place of an item that the application has elsewhere by now, in case it comes back.
constexpr wchar_t kFormerItem[] = L"formerItem";

// Gives his bars what is new, where it stands in the application's.
void AddNewItems(const WXmlDoc& users, const WXmlDoc& application);
void NoteShippedItems(const WXmlDoc& users, const WXmlDoc& application);  // beside bars without such a note
// Whether an attribute of a list tells nothing that the user changed.
bool IsOnlyNote(const TmsStringT<wchar_t>& attribute, const TmsStringT<wchar_t>& value);

// Whether the user has put something on this bar that can be used.
bool HoldsUsersItems(const TmsStringT<wchar_t>& bar, const WXmlDoc& users, const WXmlDoc& application);
// Whether it is only what the user had changed of a bar that has gone with an add-on or an older release.
// What he had put there himself stays, and the bar with it.
bool IsLeftoverBar(const TmsStringT<wchar_t>& guid, const WXmlDoc& users, const WXmlDoc& application);
