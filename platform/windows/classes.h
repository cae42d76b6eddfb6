#pragma once

#include "platform/windows/system.h"

#include <string_view>

namespace TmsWindows {

std::shared_ptr<WindowClass> FindClass(const wchar_t* name);      // or its number
std::wstring Fold(std::wstring_view text);                        // names that compare without regard to case
int CopyText(std::wstring_view text, wchar_t* buffer, int size);  // cut off and ended; the length written

}  // namespace TmsWindows
