/*
 * Reads and writes numbers, compares text without regard to case, and converts between UTF-8 and
 * wchar_t, both for TmsKernel and for the Win32-style functions at the end, which are thin layers
 * over it. Parsing, comparison and letter tests use a fixed locale, so that their results do not
 * depend on the user's settings. Only ChangeCase follows the user's locale. Damaged text does not
 * make a conversion fail: a broken part turns into U+FFFD.
 */
#include "platform/kernel/text.h"

#include <langinfo.h>
#include <locale.h>
#include <wctype.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cwchar>
#include <limits>

namespace {

// Created on first use and never freed: texts are compared before main and until the very end.
locale_t NeutralLocale() {
    static const locale_t locale = newlocale(LC_ALL_MASK, "C.UTF-8", nullptr);
    return locale;
}

// Takes character rules from the environment, but only if its encoding is UTF-8. Otherwise, or if
// the locale cannot be loaded, the neutral one serves instead.
locale_t UserLocale() {
    static const locale_t locale = [] {
        const locale_t own = newlocale(LC_CTYPE_MASK, "", nullptr);
        const bool isUnicode = own && std::string_view(nl_langinfo_l(CODESET, own)) == "UTF-8";
        if (isUnicode) return own;
        if (own) freelocale(own);
        return NeutralLocale();
    }();
    return locale;
}

int DigitOf(wchar_t c) {
    if (c >= L'0' && c <= L'9') return c - L'0';
    if (c >= L'a' && c <= L'z') return c - L'a' + 10;
    if (c >= L'A' && c <= L'Z') return c - L'A' + 10;
    // Larger than any base up to 36, so the digit loop also stops here at the terminating null.
    return 99;
}

struct WholeNumber {
    uint64_t magnitude = 0;  // at most 2^32, even if the number is larger
    bool isNegative = false;
    const wchar_t* end = nullptr;  // null: there was no digit
};

WholeNumber ReadWhole(const wchar_t* text, int base) {
    // Just above the largest 32-bit number, so callers can still tell that a number was too large.
    // Capping after each digit also keeps the 64-bit product from overflowing.
    constexpr uint64_t tooLarge = uint64_t{1} << 32;
    WholeNumber number;
    while (TmsKernel::IsBlank(*text)) ++text;
    if (*text == L'-' || *text == L'+') number.isNegative = *text++ == L'-';

    // Counts as a prefix only if a hexadecimal digit follows. In "0xg", the number is "0" and ends
    // before the "x".
    const bool hasPrefix = text[0] == L'0' && text[1] == L'x' && DigitOf(text[2]) < 16;
    if (hasPrefix && (base == 0 || base == 16)) {
        text += 2;
        base = 16;
    }
    if (base == 0) base = 10;
    for (; DigitOf(*text) < base; ++text) {
        number.magnitude = std::min(number.magnitude * base + DigitOf(*text), tooLarge);
        // Moves on with each digit, so it stays null if there is none. For " -15x" it ends up at
        // the "x", 4 characters from the start.
        number.end = text + 1;
    }
    return number;
}

wchar_t* ChangeCase(wchar_t* text, wint_t (*change)(wint_t, locale_t)) {
    const auto value = reinterpret_cast<uintptr_t>(text);
    // Such a small value is a character rather than an address, and the result is returned in the
    // same form. A null pointer also lands here and is not read.
    if (value < 0x10000)
        return reinterpret_cast<wchar_t*>(uintptr_t{change(static_cast<wint_t>(value), UserLocale())});
    for (wchar_t* c = text; *c; ++c) *c = static_cast<wchar_t>(change(static_cast<wint_t>(*c), UserLocale()));
    return text;
}

}  // namespace

namespace TmsKernel {

int32_t ReadLong(const wchar_t* text, const wchar_t** end, int base) {
    const WholeNumber number = ReadWhole(text, base);
    // Without a digit, `end` is the original start, before any blanks and sign.
    if (end) *end = number.end ? number.end : text;
    // The negative side reaches one further: -2147483648 is possible, but 2147483648 becomes
    // 2147483647.
    constexpr uint64_t limit = uint64_t{1} << 31;
    if (number.isNegative)
        return static_cast<int32_t>(-static_cast<int64_t>(std::min(number.magnitude, limit)));
    return static_cast<int32_t>(std::min(number.magnitude, limit - 1));
}

uint32_t ReadUnsignedLong(const wchar_t* text, const wchar_t** end, int base) {
    const WholeNumber number = ReadWhole(text, base);
    if (end) *end = number.end ? number.end : text;
    if (number.magnitude > 0xFFFFFFFF) return 0xFFFFFFFF;
    const auto value = static_cast<uint32_t>(number.magnitude);
    // A minus sign wraps around, so "-15" gives 0xFFFFFFF1. A number that is too large gives the
    // maximum whatever its sign, because the line above returns first.
    return number.isNegative ? 0u - value : value;
}

double ReadDouble(const wchar_t* text, const wchar_t** end) {
    // Set before the early return below, which thereby reports that nothing was read.
    if (end) *end = text;
    const wchar_t* start = text;
    while (IsBlank(*start)) ++start;
    // The sign is taken off here and put back at the end, because from_chars does not accept a
    // "+".
    const bool isNegative = *start == L'-';
    if (*start == L'-' || *start == L'+') ++start;

    // Finds the end of the number, so that from_chars and strtod_l only get digits, ".", "e" and signs.
    const auto isDigit = [](wchar_t c) { return c >= L'0' && c <= L'9'; };
    const wchar_t* c = start;
    while (isDigit(*c)) ++c;
    if (*c == L'.') ++c;
    while (isDigit(*c)) ++c;
    // Needs a digit at the start or right after the point, which rejects "." as well as "inf".
    if (!isDigit(start[0]) && !(start[0] == L'.' && isDigit(start[1]))) return 0;
    // The exponent belongs to the number only if it has a digit. In "2em", the number ends after
    // the "2".
    if (*c == L'e' || *c == L'E') {
        const wchar_t* exponent = c + 1;
        if (*exponent == L'-' || *exponent == L'+') ++exponent;
        if (isDigit(*exponent)) {
            while (isDigit(*exponent)) ++exponent;
            c = exponent;
        }
    }
    const std::string digits(start, c);
    double value = 0;
    const auto result = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    if (result.ec != std::errc())
        // The number is out of range, so from_chars has not set `value`. strtod_l returns infinity or a
        // number near zero.
        value = strtod_l(digits.c_str(), nullptr, NeutralLocale());
    if (end) *end = c;
    return isNegative ? -value : value;
}

int32_t TruncateToInt(double value) {
    // The lower limit is one further out because the fraction is cut off: -2147483648.5 still
    // fits. Written as a negation, the test also catches NaN, for which both comparisons are
    // false.
    if (!(value > -2147483649.0 && value < 2147483648.0)) return std::numeric_limits<int32_t>::min();
    return static_cast<int32_t>(value);
}

std::wstring DoubleToText(double value) {
    // Covers negative zero too, which would otherwise come out as "-0".
    if (value == 0) return L"0";
    char buffer[64];
    const double size = std::abs(value);
    // Left to itself, to_chars picks the shorter form and would write 1000000 as "1e+06". Within
    // these bounds the fixed form stays well below the 64 characters of the buffer.
    const bool readsWellWithoutExponent = size >= 1e-5 && size < 1e15;
    const auto result = readsWellWithoutExponent
                            ? std::to_chars(buffer, std::end(buffer), value, std::chars_format::fixed)
                            : std::to_chars(buffer, std::end(buffer), value);
    return std::wstring(buffer, result.ptr);
}

bool IsBlank(wchar_t c) { return c == L' ' || (c >= L'\t' && c <= L'\r'); }

bool IsLetter(wchar_t c) { return iswalpha_l(static_cast<wint_t>(c), NeutralLocale()); }

static wchar_t FoldOther(wchar_t c) {
    if (c == 0x131) return c;  // the dotless i is a letter of its own
    const locale_t locale = NeutralLocale();
    // Going to upper case first brings together letters with two lower-case forms: both "ς" and
    // "σ" become "Σ" and then "σ".
    return static_cast<wchar_t>(towlower_l(towupper_l(static_cast<wint_t>(c), locale), locale));
}
static inline wchar_t Fold(wchar_t c) {
    if (c >= 0x80) return FoldOther(c);
    return c >= L'A' && c <= L'Z' ? c + (L'a' - L'A') : c;
}
wchar_t FoldCase(wchar_t c) { return Fold(c); }

// Orders by the folded characters. If one text is the beginning of the other, the shorter one
// comes first.
int CompareNoCase(std::wstring_view a, std::wstring_view b) {
    const size_t common = std::min(a.size(), b.size());
    for (size_t i = 0; i < common; ++i) {
        if (a[i] == b[i]) continue;
        const wchar_t left = Fold(a[i]), right = Fold(b[i]);
        if (left != right) return left < right ? -1 : 1;
    }
    return a.size() == b.size() ? 0 : a.size() < b.size() ? -1 : 1;
}

// Copies the ASCII characters at the beginning. Does so in groups of eight, which the compiler turns into a
// single step.
template <class From, class To>
static size_t CopyAscii(std::basic_string_view<From> text, To* copy) {
    // Without the unsigned cast, a char from 0x80 on could be negative and pass as ASCII.
    const auto isPlain = [](From c) { return static_cast<std::make_unsigned_t<From>>(c) < 0x80; };
    const From* const from = text.data();
    size_t done = 0;
    for (constexpr size_t step = 8; done + step <= text.size(); done += step) {
        From all = 0;
        // A bit above the lowest seven in any of the eight characters survives in `all`. The group
        // is then left to the loop below, which finds the exact place.
        for (size_t i = 0; i < step; ++i) all = static_cast<From>(all | from[done + i]);
        if (!isPlain(all)) break;
        for (size_t i = 0; i < step; ++i) copy[done + i] = static_cast<To>(from[done + i]);
    }
    for (; done < text.size() && isPlain(from[done]); ++done) copy[done] = static_cast<To>(from[done]);
    return done;
}

size_t CopyAsciiPrefix(std::string_view text, wchar_t* copy) { return CopyAscii(text, copy); }

std::string ToUtf8(std::wstring_view text) {
    std::string result(text.size(), '\0');  // long enough if the whole text is ASCII, as usual
    const size_t plain = CopyAscii(text, result.data());
    if (plain == text.size()) return result;
    // Drops the unused zeros, so that the rest can be appended.
    result.resize(plain);
    result.reserve(text.size() * 2);
    const auto isLow = [](uint32_t c) { return c >= 0xDC00 && c < 0xE000; };
    for (size_t i = plain; i < text.size(); ++i) {
        auto c = static_cast<uint32_t>(text[i]);
        if (c < 0x80) {
            result += static_cast<char>(c);
            continue;
        }
        if (c >= 0xD800 && c < 0xE000) {
            const bool isPair =
                c < 0xDC00 && i + 1 < text.size() && isLow(static_cast<uint32_t>(text[i + 1]));
            // For 0xD83D 0xDE00 this is 0x10000 + 0xF400 + 0x200 = 0x1F600. The second half is
            // skipped by ++i. A half without its partner becomes U+FFFD.
            c = isPair ? 0x10000 + ((c - 0xD800) << 10) + (static_cast<uint32_t>(text[++i]) - 0xDC00)
                       : 0xFFFD;
        }
        if (c > 0x10FFFF) c = 0xFFFD;
        // The first byte tells the length, and the following ones carry six bits each: 0xE9
        // becomes C3 A9, and 0x20AC becomes E2 82 AC.
        if (c < 0x800) {
            result += static_cast<char>(0xC0 | (c >> 6));
        } else {
            if (c < 0x10000) {
                result += static_cast<char>(0xE0 | (c >> 12));
            } else {
                result += static_cast<char>(0xF0 | (c >> 18));
                result += static_cast<char>(0x80 | ((c >> 12) & 0x3F));
            }
            result += static_cast<char>(0x80 | ((c >> 6) & 0x3F));
        }
        result += static_cast<char>(0x80 | (c & 0x3F));
    }
    return result;
}

std::wstring FromUtf8(std::string_view text) {
    // Long enough in any case, because each character takes at least one byte.
    std::wstring result(text.size(), L'\0');
    const size_t plain = CopyAscii(text, result.data());
    if (plain == text.size()) return result;
    result.resize(plain);
    for (size_t i = plain; i < text.size();) {
        const auto lead = static_cast<unsigned char>(text[i++]);
        if (lead < 0x80) {
            result += static_cast<wchar_t>(lead);
            continue;
        }
        // The number of bytes that must follow. 0xC0 and 0xC1 could only start a needlessly long
        // spelling, and from 0xF5 on the number would exceed 0x10FFFF.
        const int more = lead >= 0xC2 && lead < 0xE0   ? 1
                         : lead >= 0xE0 && lead < 0xF0 ? 2
                         : lead >= 0xF0 && lead < 0xF5 ? 3
                                                       : 0;
        uint32_t c = more == 1 ? lead & 0x1F : more == 2 ? lead & 0x0F : lead & 0x07;
        int read = 0;
        // Stops before a byte that does not continue the character. That byte is then read as a
        // new start, so an intact character after a broken one is kept.
        while (read < more && i < text.size() && (text[i] & 0xC0) == 0x80) {
            c = (c << 6) | (text[i++] & 0x3F);
            ++read;
        }
        // Rejects characters spelled with more bytes than they need. For two bytes, the test of
        // the lead has already done so.
        const bool isTooShort = (more == 2 && c < 0x800) || (more == 3 && c < 0x10000);
        const bool isBroken =
            more == 0 || read < more || isTooShort || c > 0x10FFFF || (c >= 0xD800 && c < 0xE000);
        result += isBroken ? L'\xFFFD' : static_cast<wchar_t>(c);
    }
    return result;
}

}  // namespace TmsKernel

int _wtoi(const wchar_t* text) { return text ? TmsKernel::ReadLong(text) : 0; }
double _wtof(const wchar_t* text) { return text ? TmsKernel::ReadDouble(text) : 0; }

int CompareStringOrdinal(const wchar_t* a, int lengthA, const wchar_t* b, int lengthB, BOOL ignoreCase) {
    // 0 differs from the three results of a comparison and means failure.
    if (!a || !b) return 0;
    const std::wstring_view left = lengthA < 0 ? a : std::wstring_view(a, static_cast<size_t>(lengthA));
    const std::wstring_view right = lengthB < 0 ? b : std::wstring_view(b, static_cast<size_t>(lengthB));
    const int order = ignoreCase ? TmsKernel::CompareNoCase(left, right) : left.compare(right);
    return order < 0 ? CSTR_LESS_THAN : order > 0 ? CSTR_GREATER_THAN : CSTR_EQUAL;
}

wchar_t* CharLowerW(wchar_t* text) { return ChangeCase(text, towlower_l); }
wchar_t* CharUpperW(wchar_t* text) { return ChangeCase(text, towupper_l); }

int wcsncpy_s(wchar_t* target, size_t size, const wchar_t* source, size_t count) {
    constexpr int truncated = 80, outOfRange = 34;
    if (!target || size == 0) return EINVAL;
    // From here on, a failing call leaves an empty text in the target.
    target[0] = 0;
    if (!source) return EINVAL;
    // Looks at no more than `size` characters, so a longer source need not be read to its end.
    // With size 4 and "abcdef" the length is 4, which does not fit: _TRUNCATE then copies "abc"
    // and returns 80.
    const size_t length = wcsnlen(source, std::min(count, size));
    const bool fits = length < size;
    if (!fits && count != _TRUNCATE) return outOfRange;
    const size_t copied = fits ? length : size - 1;
    std::wmemcpy(target, source, copied);
    target[copied] = 0;
    return fits ? 0 : truncated;
}
