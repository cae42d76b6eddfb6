/*
 * Implements a wide text whose objects can share one reference-counted buffer, and the formats and
 * conversions that build on it. An empty text may have no buffer at all. A text is changed in
 * place only while its buffer has a single reference: += and ChangeEach check this and otherwise
 * move to a new buffer, while Replace and Trim build a new text and assign it. In FormatList,
 * ReadConversion reads the options after a percent sign, AppendArgument converts the argument by
 * its letter and its kind, and Field adds the padding.
 */
#include "platform/utils/string.h"

#include <wctype.h>

#include <algorithm>
#include <charconv>
#include <limits>
#include <new>

#include "platform/kernel/text.h"

using Str = TmsStringT<wchar_t>;
using TmsPlatform::Detail::FormatArgument;

// Returns a buffer with one reference, which belongs to the caller, who still has to fill in the
// characters. The capacity leaves out the final zero, so when length equals capacity, Buffer
// itself has to provide the room for it.
Str::Buffer* Str::Allocate(size_t length, size_t capacity) {
    if (capacity > std::numeric_limits<int>::max()) throw std::length_error("text");
    auto* buffer = static_cast<Buffer*>(::operator new(sizeof(Buffer) + capacity * sizeof(wchar_t)));
    new (&buffer->references) std::atomic<unsigned>(1);
    buffer->length = static_cast<unsigned>(length);
    buffer->capacity = static_cast<unsigned>(capacity);
    buffer->text[length] = 0;
    return buffer;
}

Str::TmsStringT(View text) {
    if (text.empty()) return;
    buffer = Allocate(text.size(), text.size());
    std::wmemcpy(buffer->text, text.data(), text.size());
}

void Str::Release() noexcept {
    if (buffer && TmsKernel::DropReference(buffer->references)) ::operator delete(buffer);
    buffer = nullptr;
}

Str Str::Concat(View a, View b) {
    Str result;
    if (a.empty() && b.empty()) return result;
    result.buffer = Allocate(a.size() + b.size(), a.size() + b.size());
    std::wmemcpy(result.buffer->text, a.data(), a.size());
    std::wmemcpy(result.buffer->text + a.size(), b.data(), b.size());
    return result;
}

Str& Str::operator+=(View text) {
    if (text.empty()) return *this;
    const size_t former = AsView().size(), length = former + text.size();
    // Writing in place needs a buffer, enough room, and no other owner, who would see its text
    // change.
    const bool fits =
        buffer && length <= buffer->capacity && buffer->references.load(std::memory_order_acquire) == 1;
    Str grown;
    // Appending "ef" to "abcd" gives the length 6 and the capacity 6 + 3 = 9, so three more
    // characters fit without another allocation. The first piece added to an empty text gets
    // exactly its own length.
    if (!fits) {
        // Appending to a text that is not empty leaves room for more, since texts are often put together
        // piece by piece.
        grown.buffer = Allocate(length, former ? length + length / 2 : length);
        std::wmemcpy(grown.buffer->text, c_str(), former);
    }
    Buffer* const target = fits ? buffer : grown.buffer;
    // `text` may be a part of the old buffer, which is therefore released only after this.
    std::wmemcpy(target->text + former, text.data(), text.size());
    target->text[length] = 0;
    target->length = static_cast<unsigned>(length);
    if (!fits) std::swap(buffer, grown.buffer);
    return *this;
}
Str& Str::operator+=(const Str& text) { return IsEmpty() ? *this = text : *this += text.AsView(); }

int Str::Find(AnyText text, int start) const {
    const size_t found = AsView().find(text.view, static_cast<size_t>(std::max(0, start)));
    return found == npos ? -1 : static_cast<int>(found);
}
int Str::ReverseFind(wchar_t c) const {
    const size_t found = AsView().rfind(c);
    return found == npos ? -1 : static_cast<int>(found);
}

Str Str::Left(int count) const { return Mid(0, count); }
Str Str::Mid(int start, int count) const {
    const int length = GetLength();
    // Values out of range are cut to the text rather than refused. The start comes first because
    // the limit of count depends on it: Mid(3, 10) of "DE_AT" has 2 characters left and gives
    // "AT".
    start = std::clamp(start, 0, length);
    count = std::clamp(count, 0, length - start);
    return count == length ? *this
                           : Str(AsView().substr(static_cast<size_t>(start), static_cast<size_t>(count)));
}
Str Str::Right(int count) const { return Mid(GetLength() - std::clamp(count, 0, GetLength())); }

Str& Str::Replace(AnyText anyWhat, AnyText with) {
    const View what = anyWhat.view;
    if (what.empty() || Find(what) < 0) return *this;
    const View text = AsView();
    std::wstring result;
    size_t start = 0;
    // Searches only the old text, after the last match, so inserted text is not replaced again:
    // "aa" to "b" turns "aaa" into "ba".
    for (size_t found; (found = text.find(what, start)) != npos; start = found + what.size())
        result.append(text, start, found - start).append(with.view);
    result.append(text, start);
    return *this = Str(result);
}

// A locale that knows the letters of all scripts, independent of the locale of the process.
static locale_t Letters() {
    static const locale_t letters = newlocale(LC_ALL_MASK, "C.UTF-8", nullptr);
    return letters;
}
static wchar_t ToLower(wchar_t c) {
    if (c < 0x80) return c >= L'A' && c <= L'Z' ? static_cast<wchar_t>(c + 32) : c;
    return static_cast<wchar_t>(towlower_l(static_cast<wint_t>(c), Letters()));
}
static wchar_t ToUpper(wchar_t c) {
    if (c < 0x80) return c >= L'a' && c <= L'z' ? static_cast<wchar_t>(c - 32) : c;
    return static_cast<wchar_t>(towupper_l(static_cast<wint_t>(c), Letters()));
}

static std::wstring Fold(std::wstring_view text) {
    std::wstring folded(text);
    for (wchar_t& c : folded) c = TmsKernel::FoldCase(c);
    return folded;
}
bool Str::ContainsNoCase(AnyText text) const { return Fold(AsView()).find(Fold(text.view)) != npos; }

template <class F>
Str& Str::ChangeEach(F change) {
    const View text = AsView();
    // Returns before the buffer is touched if no character would change, which covers the empty
    // text, whose buffer may be null. Since change is called again below, it has to give the same
    // result each time.
    if (std::all_of(text.begin(), text.end(), [&](wchar_t c) { return change(c) == c; })) return *this;
    if (buffer->references.load(std::memory_order_acquire) > 1) *this = Str(text);
    std::transform(buffer->text, buffer->text + buffer->length, buffer->text, change);
    return *this;
}
Str& Str::MakeLower() { return ChangeEach(ToLower); }
Str& Str::MakeUpper() { return ChangeEach(ToUpper); }
Str& Str::Trim() {
    View text = AsView();
    while (!text.empty() && TmsKernel::IsBlank(text.front())) text.remove_prefix(1);
    while (!text.empty() && TmsKernel::IsBlank(text.back())) text.remove_suffix(1);
    return text.size() == AsView().size() ? *this : *this = Str(text);
}

int Str::CompareNoCase(AnyText other) const { return TmsKernel::CompareNoCase(AsView(), other.view); }

// Returns a letter without its accent.
static wchar_t BaseLetter(wchar_t c) {
    // Holds small letters only, so the caller has to lower the case first. Each stands for a
    // single base letter, so "ß" counts as one "s".
    static constexpr std::pair<std::wstring_view, wchar_t> letters[] = {
        {L"àáâãäåāăąæ", L'a'}, {L"çćĉċč", L'c'},      {L"ďđð", L'd'}, {L"èéêëēĕėęě", L'e'}, {L"ĝğġģ", L'g'},
        {L"ĥħ", L'h'},         {L"ìíîïĩīĭįı", L'i'},  {L"ĵ", L'j'},   {L"ķ", L'k'},         {L"ĺļľŀł", L'l'},
        {L"ñńņňŉ", L'n'},      {L"òóôõöøōŏőœ", L'o'}, {L"ŕŗř", L'r'}, {L"śŝşšß", L's'},     {L"ţťŧþ", L't'},
        {L"ùúûüũūŭůűų", L'u'}, {L"ŵ", L'w'},          {L"ýÿŷ", L'y'}, {L"źżž", L'z'}};
    if (c < 0xC0 || c > 0x17F) return c;
    for (const auto& [accented, base] : letters)
        if (accented.find(c) != std::wstring_view::npos) return base;
    return c;
}

int Str::CollateNoCase(AnyText other) const {
    const auto toBase = [](View text) {
        std::wstring result(text);
        for (wchar_t& c : result) c = BaseLetter(ToLower(c));
        return result;
    };
    // Accents matter only between texts with equal base letters: "Äpfel" comes before "Birne"
    // because "apfel" is less than "birne", and CompareNoCase decides between "Äpfel" and "Apfel".
    const int letters = toBase(AsView()).compare(toBase(other.view));
    return letters ? letters : CompareNoCase(other);
}

// Formats

namespace {

struct Field {
    bool left = false, zeros = false, plus = false;
    int width = 0, precision = -1;

    void Append(std::wstring& out, std::wstring text, bool isNumber = false) const {
        const auto length = static_cast<int>(text.size());
        if (length >= width) {
            out += text;
            return;
        }
        const auto missing = static_cast<size_t>(width - length);
        // Left alignment wins over zeros, and zeros are used only for numbers. They go behind the
        // sign: "-5" with the width 4 becomes "-005".
        if (left)
            out.append(text).append(missing, L' ');
        else if (zeros && isNumber) {
            const size_t sign = !text.empty() && (text[0] == L'-' || text[0] == L'+') ? 1 : 0;
            out.append(text, 0, sign).append(missing, L'0').append(text, sign);
        } else
            out.append(missing, L' ').append(text);
    }
};

// Takes the digits from the lowest up and puts each in front. The loop runs at least once, so 0
// gives "0". For 255 with base 16, upper case and atLeast 4, "FF" becomes "00FF".
std::wstring Digits(unsigned long long number, unsigned base, bool upper, int atLeast) {
    const wchar_t* const digits = upper ? L"0123456789ABCDEF" : L"0123456789abcdef";
    std::wstring text;
    do {
        text.insert(text.begin(), digits[number % base]);
        number /= base;
    } while (number);
    if (static_cast<int>(text.size()) < atLeast)
        text.insert(0, static_cast<size_t>(atLeast) - text.size(), L'0');
    return text;
}

std::wstring RealText(double value, int precision) {
    char text[400];
    // The largest double has 309 digits before the point; with a sign, the point and at most 60
    // places that makes 371 characters, which fit into text. The result has a point in any locale.
    const auto end = std::to_chars(text, std::end(text), value, std::chars_format::fixed,
                                   std::min(precision < 0 ? 6 : precision, 60));
    return std::wstring(text, end.ptr);
}

bool IsNumber(const FormatArgument& a) {
    return a.kind == FormatArgument::Signed || a.kind == FormatArgument::Unsigned ||
           a.kind == FormatArgument::Character;
}

double ToReal(const FormatArgument& a) {
    return a.kind == FormatArgument::Double     ? a.real
           : a.kind == FormatArgument::Unsigned ? static_cast<double>(a.magnitude)
                                                : static_cast<double>(a.number);
}

std::wstring ToText(const FormatArgument& a) {
    switch (a.kind) {
        case FormatArgument::WideText:
            return a.wide;
        case FormatArgument::NarrowText:
            return TmsKernel::FromUtf8(a.narrow);
        case FormatArgument::Character:
            return std::wstring(1, static_cast<wchar_t>(a.number));
        case FormatArgument::Double:
            return RealText(a.real, -1);
        case FormatArgument::Unsigned:
            return std::to_wstring(a.magnitude);
        case FormatArgument::Signed:
            return std::to_wstring(a.number);
        case FormatArgument::Pointer:
            return Digits(reinterpret_cast<uintptr_t>(a.pointer), 16, true, 16);
    }
    return {};
}

// Formats an integer or character for "%d", "%i", "%u", "%x" or "%X". Other arguments, such as a text for
// "%d", are converted as for "%s".
std::wstring ConvertNumber(const FormatArgument& a, wchar_t conversion, bool wide, const Field& field) {
    if (!IsNumber(a)) return ToText(a);
    // Without "I64" or "ll", only the low 32 bits count: 4294967295 gives -1 for "%d", and itself
    // for "%I64d".
    const long long number = wide ? a.number : static_cast<int32_t>(a.number);
    const unsigned long long magnitude = wide ? a.magnitude : static_cast<uint32_t>(a.magnitude);
    switch (conversion) {
        case L'u':
            return Digits(magnitude, 10, false, field.precision);
        case L'x':
            return Digits(magnitude, 16, false, field.precision);
        case L'X':
            return Digits(magnitude, 16, true, field.precision);
        default:
            // The subtraction from 0 is done unsigned because the lowest long long has no positive
            // counterpart. The precision is the least number of digits: -5 with "%.3d" gives
            // "-005".
            return (number < 0   ? L"-"
                    : field.plus ? L"+"
                                 : L"") +
                   Digits(number < 0 ? 0 - static_cast<unsigned long long>(number)
                                     : static_cast<unsigned long long>(number),
                          10, false, field.precision);
    }
}

int ReadNumber(const wchar_t*& at) {
    int number = 0;
    // Stops growing at 1000, so a long row of digits can neither overflow nor ask for endless
    // padding. Without a digit the result is 0, which makes "%.f" round to whole numbers.
    for (; *at >= L'0' && *at <= L'9'; ++at) number = std::min(number * 10 + (*at - L'0'), 1000);
    return number;
}

// The options in a conversion such as "%-8.3f": everything between the percent sign and the last letter.
struct Conversion {
    size_t position = 0;  // number of the argument to insert, such as 2 in "%2$s"; 0: the next argument
    Field field;
    bool isWide = false;
};
// Moves the pointer to the conversion letter, or to the final zero if the format ends early.
// "%-8.3f" gives left, the width 8 and the precision 3.
Conversion ReadConversion(const wchar_t*& at) {
    Conversion read;
    // Has to be tested before the width, which would take the digit for itself. Only one digit is
    // read, so positions reach from 1 to 9.
    if (*at >= L'1' && *at <= L'9' && at[1] == L'$') {
        read.position = static_cast<size_t>(*at - L'0');
        at += 2;
    }
    // A zero here is an option, not the start of a width: "%08x" sets zeros and the width 8.
    for (;; ++at) {
        if (*at == L'-')
            read.field.left = true;
        else if (*at == L'0')
            read.field.zeros = true;
        else if (*at == L'+')
            read.field.plus = true;
        else
            break;
    }
    read.field.width = ReadNumber(at);
    if (*at == L'.') read.field.precision = ReadNumber(++at);
    if (std::wcsncmp(at, L"I64", 3) == 0) {
        read.isWide = true;
        at += 3;
        return read;
    }
    // A single "l" or an "h" is accepted without effect; only "ll" asks for 64 bits.
    for (; *at == L'l' || *at == L'h'; ++at) read.isWide |= *at == L'l' && at[1] == L'l';
    return read;
}

void AppendArgument(std::wstring& out, const FormatArgument& argument, wchar_t letter,
                    const Conversion& conversion) {
    const Field& field = conversion.field;
    switch (letter) {
        case L's':
        case L'S': {
            std::wstring text = ToText(argument);
            if (field.precision >= 0)
                text.resize(std::min(text.size(), static_cast<size_t>(field.precision)));
            return field.Append(out, std::move(text));
        }
        case L'c':
            return field.Append(out, IsNumber(argument)
                                         ? std::wstring(1, static_cast<wchar_t>(argument.number))
                                         : ToText(argument));
        case L'f': {
            if (argument.kind != FormatArgument::Double && !IsNumber(argument))
                return field.Append(out, ToText(argument));
            std::wstring text = RealText(ToReal(argument), field.precision);
            if (field.plus && text[0] != L'-') text.insert(0, 1, L'+');
            return field.Append(out, std::move(text), true);
        }
        case L'p':
            return field.Append(out, Digits(argument.magnitude, 16, true, 16));
        default:
            return field.Append(out, ConvertNumber(argument, letter, conversion.isWide, field), true);
    }
}

}  // namespace

Str Str::FormatList(const wchar_t* format, const FormatArgument* arguments, size_t count) {
    std::wstring out;
    size_t next = 0;
    for (const wchar_t* at = format ? format : L""; *at; ++at) {
        if (*at != L'%') {
            out += *at;
            continue;
        }
        const wchar_t* const start = at++;
        const Conversion conversion = ReadConversion(at);
        if (*at == L'%') {
            out += L'%';
            continue;
        }
        // Positions count from 1. A numbered argument also moves the place where the unnumbered
        // ones go on: after "%2$s", a plain "%s" takes the third.
        const size_t index = conversion.position ? conversion.position - 1 : next;
        // The character is tested first because wcschr also finds the final zero of its list.
        const bool isKnown = *at && std::wcschr(L"sScdiuxXfp", *at);
        if (isKnown && index < count) {
            AppendArgument(out, arguments[index], *at, conversion);
            next = index + 1;
            continue;
        }
        out.append(start, *at ? at + 1 : at);  // keeps an unknown conversion, or one without an argument
        // Without this, the loop would step past the final zero, as in a format that ends with
        // "%".
        if (!*at) break;
    }
    return Str(out);
}

Str Str::FormatInserts(const wchar_t* format, const Str* inserts, size_t count) {
    std::wstring out;
    for (const wchar_t* p = format ? format : L""; *p; ++p) {
        // An index equal to count means that there is no insert here. A marker has one digit, so
        // "%10" is the first insert followed by "0". A marker whose insert does not exist stays in
        // the text.
        const size_t index =
            *p == L'%' && p[1] >= L'1' && p[1] <= L'9' ? static_cast<size_t>(p[1] - L'1') : count;
        if (index < count) {
            out += inserts[index].AsView();
            ++p;
        } else {
            out += *p;
        }
    }
    return Str(out);
}

Str Str::FormatTexts(const wchar_t* format, std::initializer_list<Str> texts) {
    std::wstring out;
    auto text = texts.begin();
    for (const wchar_t* p = format ? format : L""; *p; ++p) {
        const bool marker = *p == L'%';
        if (marker && p[1] == L's' && text != texts.end())
            out += (text++)->AsView();
        else if (marker && p[1] == L'%')
            out += L'%';
        else {
            out += *p;
            continue;
        }
        ++p;
    }
    return Str(out);
}

namespace TmsPlatform {

std::string ToUtf8(std::wstring_view text) { return TmsKernel::ToUtf8(text); }

Str FromUtf8(std::string_view text) {
    Str result;
    if (text.empty()) return result;
    // Plain ASCII has one character per byte, so the size is exact and the filled buffer is
    // returned. Otherwise the buffer is only partly filled, and is given up for a full conversion
    // of the text.
    result.buffer = Str::Allocate(text.size(), text.size());
    const bool isPlain = TmsKernel::CopyAsciiPrefix(text, result.buffer->text) == text.size();
    return isPlain ? result : Str(TmsKernel::FromUtf8(text));
}

std::u16string ToUtf16(std::wstring_view text) {
    std::u16string units;
    units.reserve(text.size());
    for (const wchar_t c : text) {
        const auto letter = static_cast<uint32_t>(c);
        if (letter < 0x10000) {
            units += static_cast<char16_t>(letter);
        } else if (letter < 0x110000) {
            // Splits a letter beyond 0xFFFF in two: 0x1F600 less 0x10000 is 0xF600, whose upper
            // bits 0x3D give 0xD83D and whose lower ten bits 0x200 give 0xDE00.
            units += static_cast<char16_t>(0xD800 + ((letter - 0x10000) >> 10));
            units += static_cast<char16_t>(0xDC00 + ((letter - 0x10000) & 0x3FF));
        } else {
            units += u'\xFFFD';
        }
    }
    return units;
}

Str FromUtf16(std::u16string_view text) {
    std::wstring result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        const char16_t unit = text[i];
        const bool high = unit >= 0xD800 && unit < 0xDC00, low = unit >= 0xDC00 && unit < 0xE000;
        // Joins a pair and skips its second half: 0xD83D and 0xDE00 give 0x10000 + 0xF400 + 0x200
        // = 0x1F600. A half without its partner becomes 0xFFFD.
        if (high && i + 1 < text.size() && text[i + 1] >= 0xDC00 && text[i + 1] < 0xE000)
            result += static_cast<wchar_t>(0x10000 + ((unit - 0xD800) << 10) + (text[++i] - 0xDC00));
        else
            result += high || low ? L'\xFFFD' : static_cast<wchar_t>(unit);
    }
    return Str(result);
}

}  // namespace TmsPlatform
