#pragma once

#include <string>
#include <vector>

namespace TmsUtl {

// A language into which texts may be translated.
struct Language {
    const wchar_t* key;  // in documents and folder names
    const wchar_t* name;
    unsigned id;
};

// By the primary language of the identifier or by key, in any letter case; English when unknown.
const Language& FindLanguage(unsigned id);
const Language& FindLanguage(const wchar_t* key);

// The languages in the user's desktop settings, best first, with the country if there is one: "de_AT". Empty
// for the locale "C".
std::vector<std::wstring> GetDesktopLanguages();

}  // namespace TmsUtl
