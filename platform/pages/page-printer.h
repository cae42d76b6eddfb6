#pragma once

#include <memory>
#include <string>

#include "platform/host/printing.h"
#include "platform/pages/engine.h"

namespace TmsBrowser {

// Asks the user for a printer and prints a page at the width of the paper, in the light color scheme.
// Printing continues in the background, even while the program ends. Errors are shown to the user.
// `pageCopy`: the result of the script `tms.paper`; empty: the page has not answered.
void PrintPage(IEngine* engine, CWnd* owner, const std::string& pageCopy, const std::string& shownAddress);
// Prints a page whose window is being destroyed. Asks for the printer when the window is gone.
void PrintPageLater(IEngine* engine, std::string pageCopy, std::string shownAddress);
void ReportUnresponsivePage();

}  // namespace TmsBrowser
