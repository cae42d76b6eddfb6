#include "platform/utils/languages.h"

#include "platform/kernel/text.h"

namespace TmsUtl {
namespace {

constexpr Language kLanguages[] = {
    {L"EN", L"English", 0x0409},  // also stands in for those that are missing here
    {L"CS", L"Čeština", 0x0405},   {L"DE", L"Deutsch", 0x0407},    {L"ES", L"Español", 0x0C0A},
    {L"FR", L"Français", 0x040C},  {L"IT", L"Italiano", 0x0410},   {L"JA", L"日本語", 0x0411},
    {L"KO", L"한국어", 0x0412},    {L"NL", L"Nederlands", 0x0413}, {L"PL", L"Polski", 0x0415},
    {L"PT", L"Português", 0x0416}, {L"RU", L"Русский", 0x0419},    {L"SV", L"Svenska", 0x041D},
    {L"TR", L"Türkçe", 0x041F},    {L"ZH", L"中文", 0x0804},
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

}  // namespace TmsUtl
