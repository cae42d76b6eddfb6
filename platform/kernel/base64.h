/*
 * Encodes bytes as Base64 text, four digits for three bytes, with "=" filling up the last group.
 */
#pragma once

#include <string>
#include <string_view>

namespace TmsKernel {

inline std::string ToBase64(std::string_view bytes) {
    constexpr char digits[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (size_t i = 0; i < bytes.size(); i += 3) {
        const auto at = [&](size_t n) {
            // Without the cast, a byte above 127 could become negative and spoil the whole group.
            return i + n < bytes.size() ? static_cast<unsigned char>(bytes[i + n]) : 0u;
        };
        // The single byte 77 gives the digits 19 and 16, so "TQ==".
        const unsigned group = at(0) << 16 | at(1) << 8 | at(2);
        text += digits[group >> 18];
        text += digits[group >> 12 & 63];
        text += i + 1 < bytes.size() ? digits[group >> 6 & 63] : '=';
        text += i + 2 < bytes.size() ? digits[group & 63] : '=';
    }
    return text;
}

}  // namespace TmsKernel
