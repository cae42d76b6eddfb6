/*
 * Makes random GUIDs and writes them as text, splits strings, and keeps one text for each
 * language. A GUID's 16 bytes are its whole value: text, comparison and hash all come from them.
 * MultiLanguageString remembers the language that was set first, and looks there when the
 * requested one has no text.
 */
#include "platform/utils/text.h"

#include <unistd.h>

#include <cstdlib>

#include "platform/kernel/text.h"
#include "platform/utils/languages.h"

namespace TmsUtils {

Guid Guid::Generate() {
    Guid guid;
    // Not with std::random_device: its generator may need 50 µs for each number.
    if (getentropy(guid.bytes, sizeof guid.bytes) != 0) std::abort();
    guid.bytes[6] = static_cast<uint8_t>((guid.bytes[6] & 0x0F) | 0x40);  // version 4: random
    // The two top bits become 10, the variant of RFC 4122: 0xFF turns into 0xBF, so the fourth
    // group of the text starts with 8, 9, a or b.
    guid.bytes[8] = static_cast<uint8_t>((guid.bytes[8] & 0x3F) | 0x80);
    return guid;
}

TmsStringT<wchar_t> Guid::ToString() const {
    std::wstring text;
    for (size_t i = 0; i < sizeof bytes; ++i) {
        if (i == 4 || i == 6 || i == 8 || i == 10) text += L'-';
        text += L"0123456789abcdef"[bytes[i] >> 4];
        text += L"0123456789abcdef"[bytes[i] & 15];
    }
    return TmsStringT<wchar_t>(text);
}

namespace String {

std::vector<Str> Split(const Str& text, const Str& separator, bool trim, bool dropEmpty) {
    std::vector<Str> parts;
    if (text.IsEmpty()) return parts;
    const auto add = [&](std::wstring_view part) {
        Str made(part);
        if (trim) made.Trim();
        // Runs after trimming, so a part of blanks alone also counts as empty.
        if (!dropEmpty || !made.IsEmpty()) parts.push_back(std::move(made));
    };
    std::wstring_view rest = text.AsView();
    if (!separator.IsEmpty())
        for (size_t found; (found = rest.find(separator.AsView())) != rest.npos;) {
            add(rest.substr(0, found));
            rest.remove_prefix(found + separator.AsView().size());
        }
    // The text after the last separator is a part too: "a,b," gives "a", "b" and an empty one,
    // unless `dropEmpty` is set.
    add(rest);
    return parts;
}

int IntFromString(const Str& text) { return TmsKernel::ReadLong(text.c_str()); }

}  // namespace String

void MultiLanguageString::SetLangString(const TmsStringT<wchar_t>& language,
                                        const TmsStringT<wchar_t>& text) {
    // Must come before the insertion below, which ends the empty state.
    if (texts.empty()) firstLanguage = language;
    texts[language] = text;
}

TmsStringT<wchar_t> MultiLanguageString::GetLangString(const TmsStringT<wchar_t>& language) const {
    auto found = texts.find(language);
    if (found == texts.end()) found = texts.find(firstLanguage);
    return found == texts.end() ? TmsStringT<wchar_t>() : found->second;
}

TmsStringT<wchar_t> MultiLanguageString::GetLanguageFromLANGID(unsigned id) {
    return TmsUtl::FindLanguage(id).key;
}

}  // namespace TmsUtils

size_t std::hash<TmsUtils::Guid>::operator()(const TmsUtils::Guid& guid) const noexcept {
    return std::hash<std::string_view>()({reinterpret_cast<const char*>(guid.bytes), sizeof guid.bytes});
}
