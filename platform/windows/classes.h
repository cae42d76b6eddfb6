#pragma once

#include "platform/windows/system.h"

#include <string_view>

namespace TmsWindows {

std::shared_ptr<WindowClass> FindClass(const wchar_t* name);  // `name`: the name or the atom of the class
std::wstring Fold(std::wstring_view text);  // for names that are compared without regard to case
int CopyText(std::wstring_view text, wchar_t* buffer, int size);  // truncates, adds NUL; returns the length

}  // namespace TmsWindows
