#pragma once

#include <string>
#include <vector>

namespace TmsUtl {

// A language into which texts may be translated.
struct Language {
    const wchar_t* key;  // such as "EN", for documents and names of folders
    const wchar_t* name;
    unsigned id;
};

// Finds a language by the primary language of its identifier, or by its key in any letter case. English if
// there is none.
const Language& FindLanguage(unsigned id);
const Language& FindLanguage(const wchar_t* key);

// The languages in the user's desktop settings, best first, with the country if there is one: "de_AT". Empty
// for the locale "C".
std::vector<std::wstring> GetDesktopLanguages();

}  // namespace TmsUtl
