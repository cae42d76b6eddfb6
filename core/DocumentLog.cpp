/*
 * Turns elements and faults of a document into text and writes each fault as a single log line.
 * Code that reads a document puts a DocumentPlace on the stack; functions called from there report
 * through LogFault, which finds the place in a chain kept for each thread. The reports end in
 * LogDocumentFault, which puts the result of FindInSource and the name of the element before the
 * message.
 */
#include "core/DocumentLog.h"

#include <algorithm>

#include "core/SourceLines.h"
#include "platform/kernel/log.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/log.h"

namespace Framework {

using Str = TmsStringT<wchar_t>;

void LogDocumentFault(const Str& where, const Str& what) {
    if (!TmsKernel::IsLogWanted()) return;
    const Str place = where.IsEmpty() ? Str() : FindInSource(where, what) + where + L": ";
    std::wstring line = (place + what).ToStdString();
    // Messages of style sheets and expressions may have several lines. On a terminal, a carriage return would
    // let the message overwrite the name of the faulty element.
    std::ranges::replace_if(
        line, [](wchar_t c) { return c == L'\n' || c == L'\r'; }, L' ');
    TmsPlatform::LogOnce(line);
}

Str DescribeMember(const Str& dataSource, const Str& path) {
    return L"DataSource=" + dataSource + L";Path=" + path;
}
void LogDocumentFault(const Str& where) {
    if (!TmsKernel::IsLogWanted()) return;
    if (TmsPlatform::IsUnlogged())
        LogDocumentFault(where, L"threw an exception: " + TmsPlatform::DescribeException());
    // An exception may pass several catch blocks. The mark keeps the outer ones from describing it
    // again.
    TmsPlatform::MarkAsLogged();
}

Str DescribeUnfit(const Str& right, const Str& written) {
    return L"expected " + right + L", found \"" + written + L"\"";
}

Str DescribeUnknownType(const Str& type) {
    return L"unknown type \"" + type + L"\"; docs/elements.md lists all types";
}

Str JoinNames(const std::vector<Str>& names) {
    Str all;
    // The last name is recognised by its value, so the names should differ from each other.
    for (const Str& name : names)
        all += (all.IsEmpty() ? L"" : name == names.back() ? L" or " : L", ") + name;
    return all;
}

void LogLeftOut(const WXmlNode& element, const Str& reason) {
    const Str where = DescribeElement(element), around = DescribeElement(element.GetParent());
    // The description of an element without a GUID may already end in its parent, as in "row in
    // grid 5". The parent is then not named a second time.
    const bool isNamed = where.EndsWith(L" in " + around);
    LogDocumentFault(where, (isNamed ? L"ignored: " : L"ignored in " + around + L": ") + reason);
}

// Climbs until an ancestor has a description or a GUID: a row without either, inside a grid with
// the guid 5, becomes "row in grid 5".
Str DescribeElement(const WXmlNode& element) {
    if (const Str original = element.Attribute(kDescription).GetString(); !original.IsEmpty())
        return original;
    const Str name = element.GetName();
    for (const wchar_t* const id : {L"@guid", L"@guidRef", L"@itemRef", L"@tableID"})
        if (const Str guid = element.Attribute(id).GetString(); !guid.IsEmpty()) return name + L" " + guid;
    const WXmlNode parent = element.GetParent();
    const Str parentName = parent.IsValid() ? parent.GetName() : Str();
    return parentName.IsEmpty() || parentName == L"uiConfig" ? name
                                                             : name + L" in " + DescribeElement(parent);
}

Str DescribeAttribute(const WXmlNode& element, const Str& name) {
    return DescribeElement(element) + L" \"" + name + L"\"";
}

static thread_local DocumentPlace* innermostPlace = nullptr;

void DocumentPlace::Enter() { outer = std::exchange(innermostPlace, this); }
// Places must end in the reverse order of their creation, as objects on the stack do. An outer
// place learns of a fault inside an inner one only here, when the inner one ends.
DocumentPlace::~DocumentPlace() {
    if (outer) outer->hasFault |= hasFault;
    innermostPlace = outer;
}

void DocumentPlace::MarkAsExpected() {
    if (innermostPlace) innermostPlace->hasFault = true;
}
void DocumentPlace::LogFault(const Str& what) {
    if (!innermostPlace) return LogDocumentFault(Str(), what);
    innermostPlace->hasFault = true;
    const DocumentPlace* place = innermostPlace;
    while (place->outer) place = place->outer;
    LogDocumentFault(place->element.IsValid() ? DescribeAttribute(place->element, place->text) : place->text,
                     what);
}

}  // namespace Framework
