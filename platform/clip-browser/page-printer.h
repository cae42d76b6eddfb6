#pragma once

#include <string>

#include "platform/clip-browser/engine.h"
#include "platform/host/printing.h"

namespace TmsBrowser {

// Puts a page on paper: at the paper's width, in its light colours, cut between lines. False: the page did
// not answer.
bool PrintPage(IEngine& engine, PrintJob& job, const std::string& html, const std::string& address);

}  // namespace TmsBrowser
