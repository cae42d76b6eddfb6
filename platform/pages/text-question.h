#pragma once

#include <optional>
#include <string>

#include "platform/mfc/window.h"

namespace TmsBrowser {

// Asks the user for a text. nullopt: cancelled.
std::optional<std::wstring> AskForText(CWnd* owner, const std::wstring& question, const std::wstring& text,
                                       bool isPassword = false);

}  // namespace TmsBrowser
