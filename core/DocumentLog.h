#pragma once

#include "platform/xml.h"

namespace Framework {

// Names in the log what a document got wrong: a GUID that nobody has, a value of another type, a missing
// picture. `where` is the element with its GUID, or the document. The same text is written once, however
// often an update comes across it.
void LogDocumentFault(const TmsStringT<wchar_t>& where, const TmsStringT<wchar_t>& what);

void LogDocumentFault(const TmsStringT<wchar_t>& where);  // in a handler: what was caught

// A property or method of a data source. The log tells who binds to it.
TmsStringT<wchar_t> DescribeMember(const TmsStringT<wchar_t>& dataSource, const TmsStringT<wchar_t>& path);

// "takes a number, not "wide"", for an attribute.
TmsStringT<wchar_t> DescribeUnfit(const TmsStringT<wchar_t>& right, const TmsStringT<wchar_t>& written);
TmsStringT<wchar_t> JoinNames(const std::vector<TmsStringT<wchar_t>>& names);  // "top, left or right"

void LogLeftOut(const WXmlNode& element, const TmsStringT<wchar_t>& reason);  // of what it stands in

// An element as the log names it: with its GUID, or with what it stands in. A copy may carry the description
// of its original.
inline constexpr wchar_t kDescription[] = L"@describedAs";
TmsStringT<wchar_t> DescribeElement(const WXmlNode& element);
TmsStringT<wchar_t> DescribeAttribute(const WXmlNode& element, const TmsStringT<wchar_t>& name);

// The attribute or text that is being read, and all that is read for it. Who finds a fault deep inside need
// not know whose it is.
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

    static void LogFault(const TmsStringT<wchar_t>& what);  // of that place
    static void Excuse();  // what fails there now is no fault of the document
    bool HasFault() const { return hasFault; }

private:
    void Enter();

    const WXmlNode element;
    const TmsStringT<wchar_t> text;
    DocumentPlace* outer = nullptr;
    bool hasFault = false;
};

}  // namespace Framework
