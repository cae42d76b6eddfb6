/*
 * Checks number parsing, number output, UTF-8 conversion, comparison and copying against tables
 * and literals. The expected values pin down the edges: clamping to 32 bits, where reading stops,
 * broken UTF-8 or surrogates, and truncation.
 */
#include "platform/kernel/text.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

using namespace TmsKernel;

TEST(TextTest, NumbersHave32BitsInEveryLocale) {
    const struct {
        const wchar_t* text;
        int base;
        int32_t number;
        uint32_t unsignedNumber;
        // Characters consumed, counted from the start and including blanks and sign. It is 0 if
        // there is no digit, as for "+".
        int read;
    } cases[] = {
        {L" -15x", 10, -15, 0xFFFFFFF1, 4},
        {L"2147483648", 10, 2147483647, 2147483648, 10},
        {L"-99999999999999999999", 10, -2147483647 - 1, 4294967295, 21},
        {L"0x1F", 10, 0, 0, 1},
        {L"0x1F", 0, 31, 31, 4},
        {L"0X1F", 0, 0, 0, 1},
        {L"1f", 16, 31, 31, 2},
        {L"+", 10, 0, 0, 0},
        {L"", 10, 0, 0, 0},
    };
    // "2147483648" is one too large for ReadLong, which returns its maximum, but fits
    // ReadUnsignedLong. An upper-case "0X" is no prefix, so only its "0" is read.
    for (const auto& [text, base, number, unsignedNumber, read] : cases) {
        const wchar_t* end = nullptr;
        EXPECT_EQ(ReadLong(text, &end, base), number) << ToUtf8(text);
        EXPECT_EQ(end - text, read) << ToUtf8(text);
        EXPECT_EQ(ReadUnsignedLong(text, &end, base), unsignedNumber) << ToUtf8(text);
    }
    EXPECT_EQ(_wtoi(L"\t12abc"), 12);
    EXPECT_EQ(_wtof(L" -1.5e2,7"), -150);
    EXPECT_EQ(_wtof(L"inf"), 0);
    EXPECT_TRUE(std::isinf(ReadDouble(L"1e999")));
}

TEST(TextTest, DoublesReadBackAndTruncate) {
    const struct {
        double number;
        const wchar_t* text;
    } cases[] = {{0.1, L"0.1"},      {-2.5, L"-2.5"}, {1000000, L"1000000"},
                 {1e300, L"1e+300"}, {-0.0, L"0"},    {1.0 / 3, L"0.3333333333333333"}};
    for (const auto& [number, text] : cases) {
        EXPECT_EQ(DoubleToText(number), text);
        EXPECT_EQ(ReadDouble(text), number);
    }
    EXPECT_EQ(TruncateToInt(-3.9), -3);
    EXPECT_EQ(TruncateToInt(2147483647.5), 2147483647);
    // NaN and numbers outside the range give the smallest int32_t.
    EXPECT_EQ(TruncateToInt(NAN), -2147483647 - 1);
    EXPECT_EQ(TruncateToInt(3e9), -2147483647 - 1);
}

TEST(TextTest, ConvertsAndComparesCharacters) {
    const std::wstring text = L"aé€\x1F600";
    EXPECT_EQ(ToUtf8(text), "a\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80");
    EXPECT_EQ(FromUtf8(ToUtf8(text)), text);
    // A whole surrogate pair, which becomes one character of four bytes, and then half a pair,
    // which becomes U+FFFD.
    const wchar_t pair[] = {0xD83D, 0xDE00, 0xD83D, 0};
    EXPECT_EQ(ToUtf8(pair), "\xF0\x9F\x98\x80\xEF\xBF\xBD");
    EXPECT_EQ(FromUtf8("a\xFFz\xC3"), L"a\xFFFDz\xFFFD");
    EXPECT_EQ(FromUtf8("\xC0\x80"), L"\xFFFD\xFFFD") << "no second spelling of a character";

    EXPECT_EQ(CompareNoCase(L"ÄRGER Σ", L"ärger ς"), 0);
    EXPECT_LT(CompareNoCase(L"A", L"b"), 0);
    // A length of -1 means up to the terminating null, while 4 leaves out the "x".
    EXPECT_EQ(CompareStringOrdinal(L"Guid", -1, L"gUIDx", 4, TRUE), CSTR_EQUAL);
    EXPECT_EQ(CompareStringOrdinal(L"a", -1, L"B", -1, FALSE), CSTR_GREATER_THAN);
    // A small pointer value is taken as a character and comes back the same way.
    EXPECT_EQ(reinterpret_cast<uintptr_t>(CharUpperW(reinterpret_cast<wchar_t*>(L'q'))), uintptr_t{L'Q'});

    wchar_t buffer[4];
    EXPECT_EQ(wcsncpy_s(buffer, 4, L"abcdef", _TRUNCATE), 80);
    EXPECT_STREQ(buffer, L"abc");
}

}  // namespace
