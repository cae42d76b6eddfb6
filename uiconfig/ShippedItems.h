#pragma once

class WXmlDoc;

// A bar that the user has changed stands whole in his document, beside the items that the application had by
// then. What it got since is new, what else he has not he took out.
constexpr wchar_t kShippedItems[] = L"@shippedItems";

// Gives his bars what is new, where it stands in the application's.
void AddNewItems(const WXmlDoc& users, const WXmlDoc& application);
void NoteShippedItems(const WXmlDoc& users, const WXmlDoc& application);  // beside bars without such a note
