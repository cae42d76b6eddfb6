#pragma once

#include "platform/utils/string.h"

namespace Framework {

// Sets the file of the application's document, in which `FindInSource` looks up the line numbers for the log.
void SetSourceFile(const TmsStringT<wchar_t>& path);

// Finds the place of a fault in the application's document. The arguments are those of `LogDocumentFault`.
// Returns a text like "WriterUI.xml:12: ", with several numbers if several lines match. Returns an empty text
// if no line is found, for instance because the fault is in another document.
TmsStringT<wchar_t> FindInSource(const TmsStringT<wchar_t>& where, const TmsStringT<wchar_t>& what);

}  // namespace Framework
