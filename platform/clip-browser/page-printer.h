#pragma once

#include <memory>
#include <string>

#include "platform/clip-browser/engine.h"
#include "platform/host/printing.h"

namespace TmsBrowser {

// Puts a page on paper: at the paper's width, in its light colours, cut between lines. That takes a while, in
// which the program goes on, and may even end. Who prints is told when it fails.
void PrintPage(IEngine& engine, std::unique_ptr<PrintJob> job, std::string html, std::string address);
void TellPageIsSilent();

}  // namespace TmsBrowser
