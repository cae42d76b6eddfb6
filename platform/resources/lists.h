#pragma once
// Finds texts and icons by identifier, in all resource lists.

#include <memory>
#include <string>

#include "platform/resources.h"

namespace TmsResources {

TmsStringT<wchar_t> DataFolder();  // the folder with the library's texts, pictures and standard dialogs

// Adds a list. It is only read at the next look-up of a text or icon, so that the program can still choose
// its language. The list's translations are read even if the file `path` does not exist.
void AddListLater(const TmsStringT<wchar_t>& component, const TmsStringT<wchar_t>& path);

struct Entry {
    std::optional<TmsStringT<wchar_t>> text;
    Framework::IconId icon;
    std::shared_ptr<const std::string> picture;  // contents of the icon's file; null: read when needed
};
// Later lists override earlier ones, for text and icon independently. nullopt: there is no such text or icon.
std::optional<TmsStringT<wchar_t>> FindText(const TmsStringT<wchar_t>& id);
std::optional<Entry> FindIcon(const TmsStringT<wchar_t>& id);

}  // namespace TmsResources
