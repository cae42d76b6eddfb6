#pragma once

#include <memory>
#include <string>

#include "platform/host/printing.h"
#include "platform/pages/engine.h"

namespace TmsBrowser {

// Puts a page on paper: at the paper's width, in its light colours, cut between lines. That takes a while, in
// which the program goes on, and may even end. Who prints is asked for the printer, and told when it fails.
// `paper` is what the page's script has made for it, or nothing when it has not answered.
void PrintPaper(IEngine* engine, CWnd* owner, const std::string& paper, const std::string& shown);
void PrintPaperLater(IEngine* engine, std::string paper, std::string shown);  // the page's window is going
void TellPageIsSilent();

}  // namespace TmsBrowser
