#pragma once

#include <optional>
#include <string>

#include "platform/mfc/window.h"

namespace TmsBrowser {

// Asks for a text, as scripts do. Nothing: cancelled.
std::optional<std::wstring> AskForText(CWnd* owner, const std::wstring& question, const std::wstring& text,
                                       bool isSecret = false);

}  // namespace TmsBrowser
