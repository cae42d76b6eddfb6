#pragma once
// What CFileDialog asks.

#include <optional>

#include "platform/display/file-portal.h"
#include "platform/kernel/types.h"

class CWnd;

struct FileRequest : TmsDisplay::FileQuestion {
    DWORD flags = 0;
    std::wstring extension;
    std::vector<TmsStringT<wchar_t>> patterns;  // what is listed at first
    CWnd* parent = nullptr;
};

// A full path, empty when the user cancelled; nothing where the desktop has no dialog of its own.
std::optional<std::wstring> AskDesktopDialog(const FileRequest& request);
