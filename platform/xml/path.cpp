/*
 * Builds and edits XPath texts. FormatList splits a format at its quotes and lets a Formatter fill
 * in the arguments, so that an argument inside quotes stays one literal whatever quotes it
 * contains. Literal uses the same quoting for a single text. Normalize and GetParentOfLeaf work on
 * the steps of a finished path.
 */
#include "platform/xml.h"
#include "platform/xml/plan.h"
#include "platform/xml/tree.h"

using TmsXml::Detail::PathArgument;

namespace {

std::wstring Quoted(std::wstring_view text, wchar_t mark) {
    return std::wstring(1, mark).append(text).append(1, mark);
}

// Makes an XPath literal of a text that contains the given quote.
std::wstring MakeOtherLiteral(std::wstring_view text, wchar_t quote) {
    const wchar_t other = quote == L'\'' ? L'"' : L'\'';
    // Without the other kind of quote in the text, that kind can enclose it as a whole.
    if (text.find(other) == std::wstring_view::npos) return Quoted(text, other);

    std::wstring parts;
    // With quote ', the text a'b"c becomes concat('a',"'b",'"c'). A part never starts with its own
    // mark, so each one has at least one character and the loop advances. Both kinds occur here,
    // so there are at least two parts, as concat() requires.
    for (size_t start = 0; start < text.size();) {
        // XPath cannot escape quotes, so a text with both kinds of quotes is split into parts. Each part is
        // enclosed in the kind of quotes that it does not contain.
        const wchar_t mark = text[start] == quote ? other : quote;
        const size_t end = std::min(text.find(mark, start), text.size());
        parts.append(parts.empty() ? L"concat(" : L",").append(Quoted(text.substr(start, end - start), mark));
        start = end;
    }
    return parts + L')';
}

class Formatter {
public:
    Formatter(const PathArgument* first, size_t count) : next(first), end(first + count) {}

    // Appends a text, with arguments in place of "%s", "%d" and the like.
    void Fill(std::wstring_view format) {
        // A "%" at the very end is not a placeholder and is appended after the loop. For an empty
        // format, size() - 1 wraps around to npos, which find() returns too, so the loop does not
        // start.
        for (size_t mark; (mark = format.find(L'%')) < format.size() - 1; format.remove_prefix(mark + 2)) {
            result.append(format, 0, mark);
            const wchar_t kind = format[mark + 1];
            if (kind == L'%') {
                result += kind;
            } else if ((kind == L's' || kind == L'd' || kind == L'i' || kind == L'u') && next != end) {
                // An argument without a text is a number. The letter after "%" does not decide
                // this, so "%s" accepts numbers too.
                next->text ? result.append(next->text) : result.append(std::to_wstring(next->number));
                ++next;
            } else {
                // Unknown placeholders, and those for which no argument is left, stay in the
                // result as they are.
                result.append(format, mark, 2);
            }
        }
        result.append(format);
    }

    // Appends an XPath literal in the given quotes. If its text contains such a quote, uses the other kind of
    // quotes, or concat() if the text contains both kinds.
    void FillLiteral(std::wstring_view format, wchar_t quote) {
        const size_t start = result.size();
        result += quote;
        Fill(format);
        // Looks only behind the opening quote, so earlier literals in the result do not matter.
        // The format part ends at its closing quote, so a quote found here comes from an argument.
        if (result.find(quote, start + 1) != std::wstring::npos) {
            // The literal is complete before the replacement starts, because the view points into
            // `result` itself.
            const std::wstring literal = MakeOtherLiteral(std::wstring_view(result).substr(start + 1), quote);
            result.replace(start, std::wstring::npos, literal);
        } else {
            result += quote;
        }
    }

    std::wstring result;

private:
    const PathArgument* next;
    const PathArgument* end;
};

}  // namespace

WXPath WXPath::FormatList(const wchar_t* format, const PathArgument* arguments, size_t count) {
    Formatter formatter(arguments, count);
    const std::wstring_view text = format;
    formatter.result.reserve(text.size() + 80);
    constexpr auto isQuote = [](wchar_t c) { return c == L'\'' || c == L'"'; };
    for (size_t start = 0; start < text.size();) {
        const auto open = static_cast<size_t>(
            std::find_if(text.begin() + static_cast<ptrdiff_t>(start), text.end(), isQuote) - text.begin());
        formatter.Fill(text.substr(start, open - start));
        if (open == text.size()) break;
        // If the closing quote is absent, the literal extends to the end of the format, and
        // FillLiteral closes it.
        const size_t close = std::min(text.find(text[open], open + 1), text.size());
        formatter.FillLiteral(text.substr(open + 1, close - open - 1), text[open]);
        start = close + 1;
    }
    return WXPath(formatter.result.c_str());
}

// Prefers single quotes, and chooses others only if the text contains one.
TmsStringT<wchar_t> WXPath::Literal(const TmsStringT<wchar_t>& text) {
    const std::wstring_view plain = text.c_str();
    const bool hasQuote = plain.find(L'\'') != std::wstring_view::npos;
    return (hasQuote ? MakeOtherLiteral(plain, L'\'') : Quoted(plain, L'\'')).c_str();
}

// Removes surrounding blanks, "." steps and a slash at the end: " a/./b/ " becomes "a/b". A blank
// path becomes empty, while "./" becomes ".".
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
        // The slash of an absolute path is already there, so its first step gets no second one.
        if (!result.empty() && result != "/") result += '/';
        result += step;
    }
    path = TmsXml::Detail::Wide(result.empty() ? "." : result);
    return *this;
}

WXPath WXPath::GetParentOfLeaf() const {
    const std::string text = TmsXml::Detail::Utf8(path);
    const size_t leaf = TmsXml::Detail::SplitSteps(text).back().size();
    // Cuts off the last step and the slash before it. "a/b/@c" has 6 characters and a leaf of 2,
    // so the first 3 remain: "a/b". A path with a single step gives an empty path.
    return leaf >= text.size() ? WXPath()
                               : WXPath(TmsXml::Detail::Wide(text.substr(0, text.size() - leaf - 1)));
}
