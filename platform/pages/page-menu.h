#pragma once
// The menu of a page that the engine runs, and the exchange with the clipboard.

#include "platform/pages/engine.h"

namespace TmsBrowser {

class EnginePage;

void ShowPageMenu(EnginePage& window, CPoint screen);  // (-1, -1): opened by a key

void CopyDesktopClipboardToPage(IEnginePage& page);  // must be called before each paste
void CopyPageClipboardToDesktop(IEnginePage& page);

}  // namespace TmsBrowser
