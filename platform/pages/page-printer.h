#pragma once

#include <memory>
#include <string>

#include "platform/host/printing.h"
#include "platform/pages/engine.h"

namespace TmsBrowser {

// Asks the user for a printer and prints a page at the width of the paper, in light colours and with page
// breaks between lines. This goes on in the background, even while the program ends. Errors are shown to the
// user. `paper`: the answer of the page's script `tms.paper`, empty without an answer. `shown`: the page's
// address.
void PrintPaper(IEngine* engine, CWnd* owner, const std::string& paper, const std::string& shown);
// For a page whose window is being destroyed.
void PrintPaperLater(IEngine* engine, std::string paper, std::string shown);
void TellPageIsSilent();

}  // namespace TmsBrowser
