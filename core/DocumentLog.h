#pragma once

#include "platform/xml.h"

namespace Framework {

// Logs a fault of a document, such as an unknown GUID, a value of the wrong type, or a missing picture.
// `where` names the element with its GUID, or the document. Logs the same text only once, even if each update
// finds the fault again.
void LogDocumentFault(const TmsStringT<wchar_t>& where, const TmsStringT<wchar_t>& what);

// For catch blocks: logs the exception, unless it was logged already.
void LogDocumentFault(const TmsStringT<wchar_t>& where);

// Returns "DataSource=...;Path=...", as written in bindings. The log searches the document for this text, to
// name the lines that use the property or method.
TmsStringT<wchar_t> DescribeMember(const TmsStringT<wchar_t>& dataSource, const TmsStringT<wchar_t>& path);

// Returns a text like: expected a number, found "wide"
TmsStringT<wchar_t> DescribeUnfit(const TmsStringT<wchar_t>& right, const TmsStringT<wchar_t>& written);
TmsStringT<wchar_t> JoinNames(const std::vector<TmsStringT<wchar_t>>& names);  // "top, left or right"

// Texts of faults that several functions may find. If each function had its own text, the log would contain
// the same fault several times.
inline constexpr wchar_t kNoItem[] = L"there is no itemData with this GUID";
TmsStringT<wchar_t> DescribeUnknownType(const TmsStringT<wchar_t>& type);

// Logs that the parent of an element ignores it, and why.
void LogLeftOut(const WXmlNode& element, const TmsStringT<wchar_t>& reason);

// An attribute for copies of elements. It contains the description of the original, which `DescribeElement`
// then returns for the copy.
inline constexpr wchar_t kDescription[] = L"@describedAs";
// Names an element for the log: by its GUID, or by the element around it.
TmsStringT<wchar_t> DescribeElement(const WXmlNode& element);
TmsStringT<wchar_t> DescribeAttribute(const WXmlNode& element, const TmsStringT<wchar_t>& name);

// Remembers which attribute or text of a document is being read, so that `LogFault` can name it. Functions
// that find a fault need not know where the text comes from.
class DocumentPlace {
public:
    DocumentPlace(const TmsStringT<wchar_t>& text) : text(text) { Enter(); }
    DocumentPlace(const WXmlNode& element, const TmsStringT<wchar_t>& attribute)
        : element(element), text(attribute) {
        Enter();
    }
    ~DocumentPlace();
    DocumentPlace(const DocumentPlace&) = delete;
    DocumentPlace& operator=(const DocumentPlace&) = delete;

    // Logs a fault, and names the attribute or text of the outermost `DocumentPlace`.
    static void LogFault(const TmsStringT<wchar_t>& what);
    // To be called before a failure that is no fault of the document, so that it is not logged.
    static void MarkAsExpected();
    bool HasFault() const { return hasFault; }

private:
    void Enter();

    const WXmlNode element;
    const TmsStringT<wchar_t> text;
    DocumentPlace* outer = nullptr;
    bool hasFault = false;
};

}  // namespace Framework
