#pragma once

#include "platform/utils/string.h"

namespace Framework {

// The application's document as its author wrote it. It is read again with the first fault that the log
// names.
void SetSourceFile(const TmsStringT<wchar_t>& path);

// "WriterUI.xml:12: " for what the log names so; with more lines where that stands several times, and empty
// where it stands elsewhere.
TmsStringT<wchar_t> FindInSource(const TmsStringT<wchar_t>& where, const TmsStringT<wchar_t>& what);

}  // namespace Framework
