#pragma once
// What is known by identifier, from all lists.

#include <memory>
#include <string>

#include "platform/resources.h"

namespace TmsResources {

TmsStringT<wchar_t> DataFolder();  // beside the library: its texts, pictures and standard dialogs

// A list that is read at the first question, which also settles the language. Its translations count even
// where there is no such file.
void AddLater(const TmsStringT<wchar_t>& component, const TmsStringT<wchar_t>& path);

struct Entry {
    std::optional<TmsStringT<wchar_t>> text;
    Framework::IconId icon;
    std::shared_ptr<const std::string> picture;  // read already: its file may be gone
};
// Later lists first; each half on its own. Null: unknown.
std::optional<TmsStringT<wchar_t>> FindText(const TmsStringT<wchar_t>& id);
std::optional<Entry> FindIcon(const TmsStringT<wchar_t>& id);

}  // namespace TmsResources
