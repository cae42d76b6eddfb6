/*
 * Reads and writes preferences as text values in the registry. Read and Write split the key with
 * Locate, open the registry key in the same view, and return false if a step fails. Write creates
 * a missing registry key; a failed Read leaves `text` unchanged.
 */
#include "core/RegistryIoPolicy.h"

#include <vector>

#include "platform/utils/preferences.h"

namespace TmsPref {
namespace {

using Str = TmsStringT<wchar_t>;

struct Place {
    HKEY hive;
    Str subKey;
    Str name;
};

// With the root "HKEY_CURRENT_USER\Software\" and the key "A/B/Name", the sub-key is
// "Software\A\B" and the name "Name". Without a slash in the key, `slash` is -1 and the whole key
// is the name.
Place Locate(const Str& root, const Str& key) {
    const int slash = key.ReverseFind(L'/');
    Str category = key.Left(slash + 1);
    category.Replace(L"/", L"\\");
    const Str path = root + category;
    const int hiveEnd = path.Find(L'\\');
    Str subKey = path.Mid(hiveEnd + 1);
    while (subKey.EndsWith(L"\\")) subKey = subKey.Left(subKey.GetLength() - 1);
    return {TmsKernel::RegistryHive(path.Left(hiveEnd).AsView()), subKey, key.Mid(slash + 1)};
}

// Closes the handle on every return, early ones included.
class OpenKey {
public:
    ~OpenKey() {
        if (key) PREFUTILS::IRegistry::GetInstance().CloseKey(key);
    }
    HKEY key = nullptr;
};

}  // namespace

// Locate relies on the final backslash to append the category and to find the end of the hive.
RegistryIoPolicy::RegistryIoPolicy(const Str& root) : root(root.EndsWith(L"\\") ? root : root + L"\\") {}

bool RegistryIoPolicy::Read(const Str& key, Str& text) const {
    auto& registry = PREFUTILS::IRegistry::GetInstance();
    const Place place = Locate(root, key.BeginsWith(L"/") ? key.Mid(1) : key);
    const REGSAM access = KEY_READ | (view == 1 ? KEY_WOW64_64KEY : KEY_WOW64_32KEY);
    OpenKey open;
    if (registry.OpenKey(place.hive, place.subKey, access, &open.key) != ERROR_SUCCESS || !open.key)
        return false;
    DWORD size = 0;
    if (registry.QueryValue(open.key, place.name, nullptr, nullptr, &size) != ERROR_SUCCESS) return false;
    // `size` is in bytes. The spare zeros end the text even if it was stored without a terminator.
    std::vector<wchar_t> characters(size / sizeof(wchar_t) + 2);
    if (registry.QueryValue(open.key, place.name, nullptr, characters.data(), &size) != ERROR_SUCCESS)
        return false;
    text = characters.data();
    return true;
}

bool RegistryIoPolicy::Write(const Str& key, const Str& text) {
    auto& registry = PREFUTILS::IRegistry::GetInstance();
    const Place place = Locate(root, key);
    const REGSAM access = KEY_ALL_ACCESS | (view == 1 ? KEY_WOW64_64KEY : KEY_WOW64_32KEY);
    OpenKey open;
    if (registry.CreateKey(place.hive, place.subKey, access, &open.key) != ERROR_SUCCESS || !open.key)
        return false;
    // In bytes and with the terminator: 8 for "abc".
    const DWORD size = static_cast<DWORD>((text.GetLength() + 1) * sizeof(wchar_t));
    return registry.SetValue(open.key, place.name, REG_SZ, text.c_str(), size) == ERROR_SUCCESS;
}

}  // namespace TmsPref
