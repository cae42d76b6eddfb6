#pragma once
// The string class of the suite. Copies share one buffer until one of them changes. One wchar_t is one
// Unicode character.

#include "platform/kernel/references.h"

#include <atomic>
#include <compare>
#include <cstdint>
#include <cstring>
#include <cwchar>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

template <class C>
class TmsStringT;
template <class C>
using TmsStringViewT = std::basic_string_view<C>;

namespace TmsPlatform {
TmsStringT<wchar_t> FromUtf8(std::string_view text);  // broken sequences become U+FFFD
}

namespace TmsPlatform::Detail {

// One argument of a format, with its type.
struct FormatArgument {
    enum Kind { Signed, Unsigned, Double, WideText, NarrowText, Character, Pointer } kind;
    union {
        long long number;
        unsigned long long magnitude;
        double real;
        const wchar_t* wide;
        const char* narrow;
        const void* pointer;
    };

    template <class T>
    requires(std::is_integral_v<T> || std::is_enum_v<T>) FormatArgument(T value)
        : kind(std::is_signed_v<T> ? Signed : Unsigned), number(static_cast<long long>(value)) {}
    FormatArgument(wchar_t value) : kind(Character), number(value) {}
    FormatArgument(double value) : kind(Double), real(value) {}
    FormatArgument(const wchar_t* value) : kind(WideText), wide(value ? value : L"") {}
    FormatArgument(const char* value) : kind(NarrowText), narrow(value ? value : "") {}
    FormatArgument(const std::wstring& value) : kind(WideText), wide(value.c_str()) {}
    inline FormatArgument(const TmsStringT<wchar_t>& value);
    template <class T>
    requires(!std::is_same_v<std::remove_cv_t<T>, wchar_t> && !std::is_same_v<std::remove_cv_t<T>, char>)
        FormatArgument(T* value)
        : kind(Pointer), pointer(value) {}
};

// A parameter that accepts every kind of wide text.
struct AnyText {
    AnyText(std::wstring_view text) : view(text) {}
    AnyText(const std::wstring& text) : view(text) {}
    AnyText(const wchar_t* text) : view(text ? text : L"") {}
    AnyText(const wchar_t* text, size_t length) : view(text, length) {}
    inline AnyText(const TmsStringT<wchar_t>& text);

    const std::wstring_view view;
};

}  // namespace TmsPlatform::Detail

template <>
class TmsStringT<wchar_t> {
public:
    using View = std::wstring_view;
    using AnyText = TmsPlatform::Detail::AnyText;
    static constexpr size_t npos = static_cast<size_t>(-1);

    TmsStringT() noexcept = default;
    TmsStringT(const wchar_t* text) : TmsStringT(text ? View(text) : View()) {}
    TmsStringT(const wchar_t* text, size_t length) : TmsStringT(View(text, length)) {}
    explicit TmsStringT(View text);
    TmsStringT(const std::wstring& text) : TmsStringT(View(text)) {}
    TmsStringT(const TmsStringT& other) noexcept : buffer(other.buffer) {
        if (buffer) TmsKernel::AddReference(buffer->references);
    }
    TmsStringT(TmsStringT&& other) noexcept : buffer(std::exchange(other.buffer, nullptr)) {}
    TmsStringT& operator=(const TmsStringT& other) noexcept {
        TmsStringT copy(other);
        std::swap(buffer, copy.buffer);
        return *this;
    }
    TmsStringT& operator=(TmsStringT&& other) noexcept {
        std::swap(buffer, other.buffer);
        return *this;
    }
    TmsStringT& operator=(const wchar_t* text) { return *this = TmsStringT(text); }
    ~TmsStringT() {
        if (buffer) Release();
    }

    const wchar_t* c_str() const { return buffer ? buffer->text : L""; }
    operator const wchar_t*() const { return c_str(); }
    View AsView() const { return buffer ? View(buffer->text, buffer->length) : View(); }
    std::wstring ToStdString() const { return std::wstring(AsView()); }
    int GetLength() const { return buffer ? static_cast<int>(buffer->length) : 0; }
    bool IsEmpty() const { return !buffer; }
    wchar_t GetAt(int index) const { return c_str()[index]; }

    TmsStringT& operator+=(View text);
    TmsStringT& operator+=(const wchar_t* text) { return *this += View(text ? text : L""); }
    TmsStringT& operator+=(const TmsStringT& text);
    TmsStringT& operator+=(wchar_t c) { return *this += View(&c, 1); }

    // Positions count characters; -1 means not found.
    int Find(AnyText text, int start = 0) const;
    int Find(wchar_t c, int start = 0) const { return Find(View(&c, 1), start); }
    int ReverseFind(wchar_t c) const;
    TmsStringT Left(int count) const;
    TmsStringT Mid(int start) const { return Mid(start, GetLength()); }
    TmsStringT Mid(int start, int count) const;
    TmsStringT Right(int count) const;
    TmsStringT& Replace(AnyText what, AnyText with);  // replaces every occurrence
    bool BeginsWith(AnyText text) const { return AsView().starts_with(text.view); }
    bool EndsWith(AnyText text) const { return AsView().ends_with(text.view); }
    bool Contains(AnyText text) const { return Find(text) >= 0; }
    TmsStringT& MakeLower();
    TmsStringT& MakeUpper();
    TmsStringT& Trim();  // removes white space at both ends

    int Compare(AnyText other) const { return AsView().compare(other.view); }
    int CompareNoCase(AnyText other) const;  // folds each character; independent of the locale
    int CollateNoCase(AnyText other) const;  // display order: accented letters beside their base letter

    // "%s" wide text, "%S" narrow, "%c", "%d", "%i", "%u", "%x", "%X", "%f", "%p", "%I64d", "%I64u", "%%",
    // with widths, precisions, and the flags "0", "-" and "+". "%d" prints 32 bits. "%2$s" takes the second
    // argument, for translations that need another order.
    template <class... A>
    static TmsStringT Format(const wchar_t* format, const A&... arguments) {
        const TmsPlatform::Detail::FormatArgument list[] = {TmsPlatform::Detail::FormatArgument(arguments)...,
                                                            0};
        return FormatList(format, list, sizeof...(arguments));
    }
    // Replaces "%1" to "%9" by the inserts. A marker without an insert stays.
    template <class... A>
    static TmsStringT FormatMessage(const wchar_t* format, const A&... inserts) {
        const TmsStringT list[] = {TmsStringT(inserts)..., TmsStringT()};
        return FormatInserts(format, list, sizeof...(inserts));
    }
    // For formats that are not part of the source code, such as translated texts: replaces each "%s" by the
    // next text and "%%" by "%".
    static TmsStringT FormatTexts(const wchar_t* format, std::initializer_list<TmsStringT> texts);

    friend bool operator==(const TmsStringT& a, const TmsStringT& b) {
        return a.buffer == b.buffer || a.AsView() == b.AsView();
    }
    friend bool operator==(const TmsStringT& a, const wchar_t* b) { return a.AsView() == View(b ? b : L""); }
    friend std::strong_ordering operator<=>(const TmsStringT& a, const TmsStringT& b) {
        return a.AsView() <=> b.AsView();
    }
    friend std::strong_ordering operator<=>(const TmsStringT& a, const wchar_t* b) {
        return a.AsView() <=> View(b ? b : L"");
    }
    friend TmsStringT operator+(const TmsStringT& a, const TmsStringT& b) {
        return Concat(a.AsView(), b.AsView());
    }
    friend TmsStringT operator+(const TmsStringT& a, const wchar_t* b) {
        return Concat(a.AsView(), b ? b : L"");
    }
    friend TmsStringT operator+(const wchar_t* a, const TmsStringT& b) {
        return Concat(a ? a : L"", b.AsView());
    }
    friend TmsStringT operator+(const TmsStringT& a, wchar_t b) { return Concat(a.AsView(), View(&b, 1)); }

    // Called by programs that use this library, never by the library itself.
    bool ContainsNoCase(AnyText text) const;

private:
    friend TmsStringT TmsPlatform::FromUtf8(std::string_view text);
    struct Buffer {
        std::atomic<unsigned> references;
        unsigned length;
        unsigned capacity;
        wchar_t text[1];
    };

    static Buffer* Allocate(size_t length, size_t capacity);
    static TmsStringT Concat(View a, View b);
    static TmsStringT FormatList(const wchar_t* format, const TmsPlatform::Detail::FormatArgument* arguments,
                                 size_t count);
    static TmsStringT FormatInserts(const wchar_t* format, const TmsStringT* inserts, size_t count);
    void Release() noexcept;
    template <class F>
    TmsStringT& ChangeEach(F change);  // character by character

    Buffer* buffer = nullptr;  // null: the empty text
};

inline bool EqualsNoCase(const TmsStringT<wchar_t>& a, const TmsStringT<wchar_t>& b) {
    return a.CompareNoCase(b.AsView()) == 0;
}
inline bool EqualsNoCase(const TmsStringT<wchar_t>& a, const wchar_t* b) { return a.CompareNoCase(b) == 0; }
struct LessNoCase {
    bool operator()(const TmsStringT<wchar_t>& a, const TmsStringT<wchar_t>& b) const {
        return a.CompareNoCase(b.AsView()) < 0;
    }
};

inline TmsPlatform::Detail::AnyText::AnyText(const TmsStringT<wchar_t>& text) : view(text.AsView()) {}
inline TmsPlatform::Detail::FormatArgument::FormatArgument(const TmsStringT<wchar_t>& value)
    : kind(WideText), wide(value.c_str()) {}

template <>
struct std::hash<TmsStringT<wchar_t>> {
    // Not noexcept on purpose: hash tables then store the hash of each key instead of computing it again.
    size_t operator()(const TmsStringT<wchar_t>& text) const {
        uint64_t hash = 0;
        for (const wchar_t c : text.AsView()) hash = (hash ^ static_cast<uint32_t>(c)) * 0x9E3779B97F4A7C15;
        return hash ^ (hash >> 32);
    }
};

namespace TmsPlatform {

// Invalid characters become U+FFFD, and a pair of surrogates becomes one character. ToUtf16 copies surrogates
// unchanged.
std::string ToUtf8(std::wstring_view text);
std::u16string ToUtf16(std::wstring_view text);
TmsStringT<wchar_t> FromUtf16(std::u16string_view text);

}  // namespace TmsPlatform
