#pragma once

#include <string>
#include <vector>

namespace TmsUtl {

// A language that texts may come in.
struct Language {
    const wchar_t* key;  // in documents and folder names
    const wchar_t* name;
    unsigned id;
};

// By the primary language of the identifier or by key, in any letter case; English when unknown.
const Language& FindLanguage(unsigned id);
const Language& FindLanguage(const wchar_t* key);

// What the person has set for the desktop, best first and with the country, if any: "de_AT".
std::vector<std::wstring> GetDesktopLanguages();

}  // namespace TmsUtl
