/*
 * Looks up the description in the tag table of an ICC profile and decodes it from its plain or its
 * translated form, limiting offsets and lengths from the data to the size of the data.
 */
#include "platform/drawing/color-profile.h"

#include "platform/kernel/text.h"

#include <algorithm>

namespace TmsDrawing {
namespace {

// Reads a big-endian number. Bytes beyond the end of the data count as 0.
uint32_t NumberAt(std::string_view data, size_t at, size_t bytes = 4) {
    uint32_t number = 0;
    for (size_t i = 0; i < bytes; ++i)
        number = number << 8 | (at + i < data.size() ? static_cast<unsigned char>(data[at + i]) : 0);
    return number;
}

}  // namespace

std::wstring ReadProfileName(std::string_view profile) {
    constexpr size_t tags = 128;
    constexpr uint32_t description = 0x64657363, translated = 0x6D6C7563;  // "desc", "mluc"
    // The limit keeps a damaged count from causing a long search. Entries have 12 bytes and begin
    // after the count, the first at 132.
    const uint32_t count = std::min<uint32_t>(NumberAt(profile, tags), 100);
    for (size_t tag = tags + 4; tag < tags + 4 + 12 * count; tag += 12) {
        if (NumberAt(profile, tag) != description) continue;
        // An offset beyond the end gives an empty view, whose numbers all read as 0.
        const std::string_view content =
            profile.substr(std::min<size_t>(NumberAt(profile, tag + 4), profile.size()));
        if (NumberAt(content, 0) != translated) {
            // `substr` throws if the start lies beyond the end, but shortens a length that is too
            // large, so only the start is limited. `c_str` drops the terminating null that the
            // length includes.
            const std::string text(
                content.substr(std::min<size_t>(12, content.size()), NumberAt(content, 8)));
            return TmsKernel::FromUtf8(text.c_str());
        }
        std::wstring name;
        // Takes the first translation, whatever its language. Its length is in bytes, and two
        // bytes make one character.
        const size_t length = std::min<size_t>(NumberAt(content, 20), content.size()),
                     start = NumberAt(content, 24);
        for (size_t i = 0; i + 1 < length; i += 2)
            name += static_cast<wchar_t>(NumberAt(content, start + i, 2));
        return name;
    }
    return {};
}

}  // namespace TmsDrawing
