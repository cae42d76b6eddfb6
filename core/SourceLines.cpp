#include "core/SourceLines.h"

#include <algorithm>
#include <mutex>
#include <set>

#include "core/DocumentLog.h"
#include "platform/kernel/files.h"

namespace Framework {
namespace {

using Str = TmsStringT<wchar_t>;

struct Element {
    WXmlNode node;
    Str description;
    size_t start;  // offset in the text
};

struct Source {
    Str path;
    std::string text;
    std::vector<Element> elements;  // filled when the first fault is logged
    bool isRead = false;
};

std::mutex mutex;
Source& TheSource() {
    static auto& source = *new Source;  // never destroyed: static objects may still log faults
    return source;
}

// Finds the next "<" that begins an element. Skips comments, CDATA and closing tags.
size_t FindStart(const std::string& text, size_t from) {
    for (size_t at = text.find('<', from); at != text.npos; at = text.find('<', at + 1)) {
        const std::string_view rest = std::string_view(text).substr(at + 1);
        if (rest.starts_with("!--"))
            at = text.find("-->", at);
        else if (rest.starts_with("![CDATA["))
            at = text.find("]]>", at);
        else if (!rest.starts_with("/") && !rest.starts_with("?") && !rest.starts_with("!"))
            return at;
        if (at == text.npos) break;
    }
    return text.npos;
}

void Read(Source& source) {
    source.isRead = true;
    WXmlDoc doc;
    const auto text = TmsKernel::ReadFile(source.path.AsView());
    if (!text || !doc.Load(source.path)) return;
    // Gives up on documents with entities, which may stand for further elements, and on UTF-16, which cannot
    // be searched.
    if (text->find("<!ENTITY") != text->npos || text->find('\0') != text->npos) return;
    source.text = *text;
    size_t at = FindStart(source.text, 0);
    for (const WXmlNode& node : doc.GetRootNode().GetNodes(L"descendant-or-self::*")) {
        source.elements.push_back({node, DescribeElement(node), at});
        at = FindStart(source.text, at + 1);
    }
}

std::ptrdiff_t LineOf(const Source& source, size_t at) {
    return std::count(source.text.begin(), source.text.begin() + static_cast<std::ptrdiff_t>(at), '\n') + 1;
}

// Keeps only the elements that satisfy isPreferred, unless none does.
template <class F>
void Prefer(std::vector<const Element*>& found, const F& isPreferred) {
    std::vector<const Element*> better;
    std::ranges::copy_if(found, std::back_inserter(better), isPreferred);
    if (!better.empty()) found = better;
}

size_t FindAttribute(const Source& source, const Element& element, const Str& name) {
    if (name.IsEmpty()) return element.start;
    const std::string written = TmsPlatform::ToUtf8(name.AsView()) + "=";
    const size_t end = source.text.find('<', element.start + 1);
    for (size_t at = element.start; (at = source.text.find(written, at + 1)) < end;)
        if (std::string_view(" \t\r\n").find(source.text[at - 1]) != std::string_view::npos) return at;
    return element.start;
}

}  // namespace

void SetSourceFile(const Str& path) {
    const std::lock_guard lock(mutex);
    TheSource() = {.path = path};
}

Str FindInSource(const Str& where, const Str& what) {
    const std::lock_guard lock(mutex);
    Source& source = TheSource();
    if (source.path.IsEmpty() || where.IsEmpty()) return {};
    if (!source.isRead) Read(source);

    const int quote = where.EndsWith(L"\"") ? where.Find(L" \"") : -1;
    const Str described = quote < 0 ? where : where.Left(quote),
              attribute = quote < 0 ? Str() : where.Mid(quote + 2, where.GetLength() - quote - 3);
    // `where` may begin with the type of a control instead of the element's name. Then the GUID after it
    // identifies the element.
    const Str guid(described.AsView().substr(described.AsView().rfind(L' ') + 1));
    std::vector<const Element*> found;
    for (const Element& each : source.elements)
        if (each.description == described) found.push_back(&each);
    if (found.empty())
        for (const Element& each : source.elements)
            if (each.node.Attribute(L"@guid").GetString() == guid) found.push_back(&each);
    // If several elements match, prefers those whose parent or text is mentioned in the log message `what`.
    // Then prefers those that have the attribute `attribute`, and those whose value of this attribute is
    // mentioned in `what`.
    const auto isMentioned = [&](const Str& part) { return !part.IsEmpty() && what.Find(part) >= 0; };
    Prefer(found, [&](const Element* each) { return isMentioned(DescribeElement(each->node.GetParent())); });
    Prefer(found, [&](const Element* each) { return isMentioned(each->node.GetValue()); });
    const auto valueOf = [&](const Element* each) {
        return each->node.Attribute((L"@" + attribute).c_str());
    };
    Prefer(found, [&](const Element* each) { return valueOf(each).Exists(); });
    Prefer(found, [&](const Element* each) { return isMentioned(valueOf(each).GetString()); });

    std::set<std::ptrdiff_t> lines;
    for (const Element* const each : found)
        lines.insert(LineOf(source, FindAttribute(source, *each, attribute)));
    // If `where` names a member of a data source, adds the lines that bind to this member.
    if (where.BeginsWith(L"DataSource=")) {
        const std::string written = TmsPlatform::ToUtf8(where.AsView());
        for (size_t at = 0; (at = source.text.find(written, at)) != source.text.npos; ++at)
            lines.insert(LineOf(source, at));
    }
    if (lines.empty()) return {};
    Str numbers;
    for (const std::ptrdiff_t line : lines)
        numbers += Str(numbers.IsEmpty() ? L"" : L",") + std::to_wstring(line).c_str();
    return SystemIO::Path::GetFileName(source.path) + L":" + numbers + L": ";
}

}  // namespace Framework
