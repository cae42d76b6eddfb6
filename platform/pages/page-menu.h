#pragma once
// The menu of a page that the engine runs, and its way to the clipboard.

#include "platform/pages/engine.h"

namespace TmsBrowser {

class EnginePage;

void ShowPageMenu(EnginePage& window, CPoint screen);  // at (-1, -1) a key has asked for it

void OfferClipboard(IEnginePage& page);  // before it pastes
void TakeCopied(IEnginePage& page);

}  // namespace TmsBrowser
