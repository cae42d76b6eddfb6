#include "platform/xml/search.h"

#include "platform/kernel/text.h"

using TmsXml::Detail::PathArgument;

namespace {

// In the quotes asked for when the text allows it, so that plain values read as they always did.
std::wstring MakeLiteral(std::wstring_view text, wchar_t quote) {
    const wchar_t other = quote == L'\'' ? L'"' : L'\'';
    const auto quoted = [](std::wstring_view part, wchar_t mark) {
        return std::wstring(1, mark).append(part).append(1, mark);
    };
    if (text.find(quote) == std::wstring_view::npos) return quoted(text, quote);
    if (text.find(other) == std::wstring_view::npos) return quoted(text, other);

    std::wstring parts;
    for (size_t start = 0; start < text.size();) {
        // Each run up to the next mark of the kind that it may not contain.
        const wchar_t mark = text[start] == quote ? other : quote;
        const size_t end = std::min(text.find(mark, start), text.size());
        parts.append(parts.empty() ? L"concat(" : L",").append(quoted(text.substr(start, end - start), mark));
        start = end;
    }
    return parts + L')';
}

class Formatter {
public:
    Formatter(const PathArgument* first, size_t count) : next(first), end(first + count) {}

    // Copies text and fills its placeholders.
    std::wstring Fill(std::wstring_view format) {
        std::wstring result;
        result.reserve(format.size() + 40);
        for (size_t i = 0; i < format.size(); ++i) {
            const wchar_t kind = format[i] == L'%' && i + 1 < format.size() ? format[i + 1] : L'\0';
            if (kind == L'%') {
                result += format[++i];
            } else if ((kind == L's' || kind == L'd' || kind == L'i' || kind == L'u') && next != end) {
                next->text ? result.append(next->text) : result.append(std::to_wstring(next->number));
                ++next;
                ++i;
            } else {
                result += format[i];
            }
        }
        return result;
    }

private:
    const PathArgument* next;
    const PathArgument* end;
};

}  // namespace

WXPath WXPath::FormatList(const wchar_t* format, const PathArgument* arguments, size_t count) {
    Formatter formatter(arguments, count);
    const std::wstring_view text = format;
    std::wstring result;
    result.reserve(text.size() + 80);
    for (size_t start = 0; start < text.size();) {
        const size_t open = std::min(text.find_first_of(L"'\"", start), text.size());
        result += formatter.Fill(text.substr(start, open - start));
        if (open == text.size()) break;
        const size_t close = std::min(text.find(text[open], open + 1), text.size());
        const std::wstring_view inside = text.substr(open + 1, close - open - 1);
        result += MakeLiteral(formatter.Fill(inside), text[open]);
        start = close + 1;
    }
    return WXPath(result.c_str());
}

TmsStringT<wchar_t> WXPath::Literal(const TmsStringT<wchar_t>& text) {
    return MakeLiteral(text.c_str(), L'\'').c_str();
}

WXPath& WXPath::Normalize() {
    const std::string text = TmsXml::Detail::Utf8(path);
    const size_t start = text.find_first_not_of(" \t\r\n");
    if (start == std::string::npos) {
        path = TmsStringT<wchar_t>();
        return *this;
    }
    const std::string_view trimmed =
        std::string_view(text).substr(start, text.find_last_not_of(" \t\r\n") + 1 - start);
    std::string result = trimmed.starts_with('/') ? "/" : "";
    for (const std::string_view step : TmsXml::Detail::SplitSteps(trimmed)) {
        if (step.empty() || step == ".") continue;
        if (!result.empty() && result != "/") result += '/';
        result += step;
    }
    path = TmsXml::Detail::Wide(result.empty() ? "." : result);
    return *this;
}

WXPath WXPath::GetParentOfLeaf() const {
    const std::string text = TmsXml::Detail::Utf8(path);
    const size_t leaf = TmsXml::Detail::SplitSteps(text).back().size();
    return leaf >= text.size() ? WXPath()
                               : WXPath(TmsXml::Detail::Wide(text.substr(0, text.size() - leaf - 1)));
}
