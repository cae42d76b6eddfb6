#include "items/AttributeNames.h"

AttributeNames::AttributeNames(const wchar_t* attribute, std::span<const wchar_t* const> names) {
    for (const wchar_t* const name : names)
        if (name != std::wstring_view(L"notRead")) All()[attribute].push_back(name);
}

std::map<TmsStringT<wchar_t>, AttributeNames::Names>& AttributeNames::All() {
    static std::map<TmsStringT<wchar_t>, Names> all;
    return all;
}
