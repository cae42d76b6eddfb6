#pragma once
// The context menu of a page that the browser engine runs, and copying between its clipboard and the
// desktop's.

#include "platform/pages/engine.h"

namespace TmsBrowser {

class EnginePage;

void ShowPageMenu(EnginePage& window, CPoint screen);  // (-1, -1): opened by a key

void CopyDesktopClipboardToPage(IEnginePage& page);  // must be called before each paste
void CopyPageClipboardToDesktop(IEnginePage& page);

}  // namespace TmsBrowser
