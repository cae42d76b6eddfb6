#pragma once
// The menu of a page that the engine runs, and the exchange with the clipboard.

#include "platform/pages/engine.h"

namespace TmsBrowser {

class EnginePage;

void ShowPageMenu(EnginePage& window, CPoint screen);  // (-1, -1): opened by a key

void OfferClipboard(IEnginePage& page);  // must be called before the page pastes
void TakeCopied(IEnginePage& page);

}  // namespace TmsBrowser
