#pragma once

#include "platform/utils.h"

namespace Framework {

// Names in the log what a document got wrong: a GUID that nobody has, a value of another type, a missing
// picture. `where` is the element with its GUID, or the document. The same text is written once, however
// often an update comes across it.
void LogDocumentFault(const TmsStringT<wchar_t>& where, const TmsStringT<wchar_t>& what);

// The element or text that is being read, and all that is read for it. Who finds a fault deep inside need not
// know whose it is.
class DocumentPlace {
public:
    explicit DocumentPlace(const TmsStringT<wchar_t>& newWhere);
    ~DocumentPlace();
    DocumentPlace(const DocumentPlace&) = delete;
    DocumentPlace& operator=(const DocumentPlace&) = delete;

    static void LogFault(const TmsStringT<wchar_t>& what);  // of that place
    bool HasFault() const { return hasFault; }

private:
    const TmsStringT<wchar_t> where;
    DocumentPlace* const outer;
    bool hasFault = false;
};

}  // namespace Framework
