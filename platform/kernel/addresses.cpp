#include "platform/kernel/addresses.h"

#include <algorithm>

#include "platform/kernel/text.h"

namespace TmsKernel {
namespace {

int HexDigit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    return c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1;
}

}  // namespace

std::wstring PathFromFileAddress(std::string_view address) {
    constexpr size_t start = std::string_view("file://").size();
    std::string path;
    // The path begins after the host name.
    for (size_t i = std::min(address.find('/', start), address.size()); i < address.size(); ++i) {
        // A "%" without two hexadecimal digits after it stays as it is. "%20" becomes 2 * 16 + 0 =
        // 32, a space.
        const bool coded = address[i] == '%' && i + 2 < address.size() && HexDigit(address[i + 1]) >= 0 &&
                           HexDigit(address[i + 2]) >= 0;
        path +=
            coded ? static_cast<char>(HexDigit(address[i + 1]) * 16 + HexDigit(address[i + 2])) : address[i];
        if (coded) i += 2;
    }
    // Converts the bytes only when all are decoded, because one character may be coded as several
    // of them.
    return FromUtf8(path);
}

std::vector<std::wstring> PathsFromAddressList(std::string_view list) {
    std::vector<std::wstring> paths;
    for (size_t start = 0; start < list.size();) {
        // A "\r\n" leaves an empty line between its two characters, which the check below skips.
        const size_t end = std::min(list.find_first_of("\r\n", start), list.size());
        const std::string_view line = list.substr(start, end - start);
        start = end + 1;
        if (!line.starts_with("file://")) continue;
        std::wstring path = PathFromFileAddress(line);
        if (!path.empty()) paths.push_back(std::move(path));
    }
    return paths;
}

std::wstring PathsToLines(const std::vector<std::wstring>& paths) {
    std::wstring lines;
    for (const std::wstring& path : paths) lines += (lines.empty() ? L"" : L"\n") + path;
    return lines;
}

std::vector<std::wstring> PathsFromLines(std::wstring_view lines) {
    std::vector<std::wstring> paths;
    for (size_t start = 0; start < lines.size();) {
        const size_t end = std::min(lines.find(L"\n/", start), lines.size());
        paths.emplace_back(lines.substr(start, end - start));
        // Skips only the line break, so that the next path keeps its "/": "/a\nb\n/c" gives
        // "/a\nb" and "/c".
        start = end + 1;
    }
    return paths;
}

}  // namespace TmsKernel
