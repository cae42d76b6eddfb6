/*
 * Holds the table of languages for texts, finds entries in it, and reads the user's preferred
 * languages from the environment. Both searches go through the table from the start and fall back
 * to its first entry. GetDesktopLanguages picks the locale variable that counts, lets LANGUAGE
 * replace it, and splits the result into names.
 */
#include "platform/utils/languages.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>

#include "platform/kernel/text.h"

namespace TmsUtl {
namespace {

// English must stay first, because both searches return entry 0 if nothing matches.
constexpr Language kLanguages[] = {
    {L"EN", L"English", 0x0409},  // also the default for unknown languages
    {L"AR", L"العربية", 0x0401},     {L"BG", L"Български", 0x0402},  {L"CA", L"Català", 0x0403},
    {L"CS", L"Čeština", 0x0405},     {L"DA", L"Dansk", 0x0406},      {L"DE", L"Deutsch", 0x0407},
    {L"EL", L"Ελληνικά", 0x0408},    {L"ES", L"Español", 0x0C0A},    {L"ET", L"Eesti", 0x0425},
    {L"FI", L"Suomi", 0x040B},       {L"FR", L"Français", 0x040C},   {L"HE", L"עברית", 0x040D},
    {L"HR", L"Hrvatski", 0x041A},    {L"HU", L"Magyar", 0x040E},     {L"ID", L"Indonesia", 0x0421},
    {L"IT", L"Italiano", 0x0410},    {L"JA", L"日本語", 0x0411},     {L"KO", L"한국어", 0x0412},
    {L"LT", L"Lietuvių", 0x0427},    {L"LV", L"Latviešu", 0x0426},   {L"NB", L"Norsk bokmål", 0x0414},
    {L"NL", L"Nederlands", 0x0413},  {L"PL", L"Polski", 0x0415},     {L"PT", L"Português", 0x0416},
    {L"RO", L"Română", 0x0418},      {L"RU", L"Русский", 0x0419},    {L"SK", L"Slovenčina", 0x041B},
    {L"SL", L"Slovenščina", 0x0424}, {L"SV", L"Svenska", 0x041D},    {L"TH", L"ไทย", 0x041E},
    {L"TR", L"Türkçe", 0x041F},      {L"UK", L"Українська", 0x0422}, {L"VI", L"Tiếng Việt", 0x042A},
    {L"ZH", L"中文", 0x0804},
};

}  // namespace

const Language& FindLanguage(unsigned id) {
    for (const Language& language : kLanguages)
        if ((language.id & 0x3FF) == (id & 0x3FF)) return language;
    return kLanguages[0];
}

const Language& FindLanguage(const wchar_t* key) {
    for (const Language& language : kLanguages)
        if (TmsKernel::CompareNoCase(language.key, key) == 0) return language;
    return kLanguages[0];
}

std::vector<std::wstring> GetDesktopLanguages() {
    const auto read = [](const char* name) {
        const char* const value = std::getenv(name);
        return std::string_view(value ? value : "");
    };
    std::string_view wanted;
    for (const char* const name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (wanted.empty()) wanted = read(name);
    // Returns no language for the locale "C", which scripts set to get texts in plain English.
    if (wanted == "C" || wanted == "POSIX" || wanted.starts_with("C.")) return {};
    // Read only after the test for "C", so that LC_ALL=C also switches off this list.
    if (const std::string_view list = read("LANGUAGE"); !list.empty()) wanted = list;
    std::vector<std::wstring> languages;
    while (!wanted.empty()) {
        const std::string_view one = wanted.substr(0, wanted.find(':'));
        // Removes the entry and its colon. The last entry has no colon, and the minimum keeps
        // remove_prefix within the text. "de_AT.UTF-8:en" loses 12 characters, then 2, and yields
        // "de_AT" and "en".
        wanted.remove_prefix(std::min(one.size() + 1, wanted.size()));
        // Cuts off the encoding and the modifier; empty entries, as in "de::en", are skipped.
        if (const std::string_view name = one.substr(0, one.find_first_of(".@")); !name.empty())
            languages.push_back(TmsKernel::FromUtf8(name));
    }
    return languages;
}

}  // namespace TmsUtl
