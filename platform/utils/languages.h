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

// Finds a language by the identifier of any of its variants, such as Swiss German, or by its key in any
// letter case. Returns English for an unknown language.
const Language& FindLanguage(unsigned id);
const Language& FindLanguage(const wchar_t* key);

// The languages in the user's desktop settings, best first, with the country if there is one: "de_AT". Empty
// for the locale "C".
std::vector<std::wstring> GetDesktopLanguages();

}  // namespace TmsUtl
