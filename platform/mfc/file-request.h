#pragma once
// The options of a CFileDialog.

#include <optional>

#include "platform/display/file-portal.h"
#include "platform/kernel/types.h"

class CWnd;

struct FileRequest : TmsDisplay::FileDialogOptions {
    DWORD flags = 0;
    std::wstring extension;
    std::vector<TmsStringT<wchar_t>> patterns;  // the filter when the dialog opens, such as "*.txt"
    CWnd* parent = nullptr;
};

// The full path; empty: the user cancelled; nullopt: the desktop's file dialog is not available.
std::optional<std::wstring> AskDesktopDialog(const FileRequest& request);
