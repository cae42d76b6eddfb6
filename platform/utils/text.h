#pragma once
// GUIDs, splitting, and texts in several languages.

#include <compare>
#include <cstdint>
#include <map>
#include <vector>

#include "platform/utils/string.h"

namespace TmsUtils {

struct Guid {
    uint8_t bytes[16] = {};

    static Guid Generate();
    TmsStringT<wchar_t> ToString() const;  // 36 characters, lower case, no braces
    auto operator<=>(const Guid&) const = default;
};

namespace String {

using Str = TmsStringT<wchar_t>;

// An empty text gives no parts.
std::vector<Str> Split(const Str& text, const Str& separator, bool trim = false, bool dropEmpty = false);
int IntFromString(const Str& text);  // reads blanks, a sign and digits, ignores the rest; 0: no digits

}  // namespace String

class MultiLanguageString {
public:
    void SetLangString(const TmsStringT<wchar_t>& language, const TmsStringT<wchar_t>& text);
    // If there is no text in this language, returns the text that was set first.
    TmsStringT<wchar_t> GetLangString(const TmsStringT<wchar_t>& language) const;
    const std::map<TmsStringT<wchar_t>, TmsStringT<wchar_t>>& GetTexts() const { return texts; }
    static TmsStringT<wchar_t> GetLanguageFromLANGID(unsigned id);

private:
    std::map<TmsStringT<wchar_t>, TmsStringT<wchar_t>> texts;
    TmsStringT<wchar_t> firstLanguage;
};

}  // namespace TmsUtils

template <>
struct std::hash<TmsUtils::Guid> {
    size_t operator()(const TmsUtils::Guid& guid) const noexcept;
};
