#pragma once

#include "platform/utils.h"

namespace Framework {

// Names in the log what a document got wrong: a GUID that nobody has, a value of another type, a missing picture.
// `where` is the element with its GUID, or the document. The same text is written once, however often an update
// comes across it.
void LogDocumentFault(const TmsStringT<wchar_t>& where, const TmsStringT<wchar_t>& what);

}  // namespace Framework
