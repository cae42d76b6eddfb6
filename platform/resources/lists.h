#pragma once
// What is known by identifier, from all lists.

#include <memory>
#include <string>

#include "platform/resources.h"

namespace TmsResources {

TmsStringT<wchar_t> DataFolder();  // beside the library: its texts, pictures and standard dialogs

struct Entry {
    std::optional<TmsStringT<wchar_t>> text;
    Framework::IconId icon;
    std::shared_ptr<const std::string> picture;  // read already: its file may be gone
};
// Later lists first; each half on its own. Null: unknown.
std::optional<TmsStringT<wchar_t>> FindText(const TmsStringT<wchar_t>& id);
std::optional<Entry> FindIcon(const TmsStringT<wchar_t>& id);

}  // namespace TmsResources
