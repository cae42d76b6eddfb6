#pragma once
// Numbers, letter case and UTF-8. Only CharLowerW and CharUpperW depend on the locale.

#include "platform/kernel/types.h"

#include <string>
#include <string_view>

namespace TmsKernel {

// ReadLong and ReadUnsignedLong work like wcstol and wcstoul with a `long` of 32 bits, with two exceptions.
// The prefix of a hexadecimal number must be "0x", not "0X". And with base 0, a leading 0 does not mean
// octal: "010" is 10.
int32_t ReadLong(const wchar_t* text, const wchar_t** end = nullptr, int base = 10);
uint32_t ReadUnsignedLong(const wchar_t* text, const wchar_t** end = nullptr, int base = 10);
double ReadDouble(const wchar_t* text, const wchar_t** end = nullptr);  // the decimal point is always "."

int32_t TruncateToInt(double value);  // NaN and values out of range give -2147483648
// Writes only as many digits as are needed to read the same number again. The decimal point is always ".".
std::wstring DoubleToText(double value);

bool IsBlank(wchar_t c);   // tab, LF, VT, FF, CR, space
bool IsLetter(wchar_t c);  // of any script
wchar_t FoldCase(wchar_t c);
int CompareNoCase(std::wstring_view a, std::wstring_view b);

std::string ToUtf8(std::wstring_view text);
std::wstring FromUtf8(std::string_view text);  // broken sequences become U+FFFD
// Copies the characters up to the first one that is not ASCII. Returns how many.
size_t CopyAsciiPrefix(std::string_view text, wchar_t* copy);

}  // namespace TmsKernel

// Return the number at the beginning of the text, after blanks; 0: there is none.
int _wtoi(const wchar_t* text);
double _wtof(const wchar_t* text);

inline constexpr int CSTR_LESS_THAN = 1;
inline constexpr int CSTR_EQUAL = 2;
inline constexpr int CSTR_GREATER_THAN = 3;
int CompareStringOrdinal(const wchar_t* a, int lengthA, const wchar_t* b, int lengthB, BOOL ignoreCase);

// Change the text in place, by the rules of the user's locale, and return it. A pointer below 0x10000 is
// itself a character to convert.
wchar_t* CharLowerW(wchar_t* text);
wchar_t* CharUpperW(wchar_t* text);

inline constexpr size_t _TRUNCATE = static_cast<size_t>(-1);
int wcsncpy_s(wchar_t* target, size_t size, const wchar_t* source, size_t count);
