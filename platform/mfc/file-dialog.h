#pragma once

#include <string>

#include "platform/kernel/types.h"

class CWnd;

// Asks for a file. In tests, and without a screen, the answers come from a queue.
class CFileDialog {
public:
    // Filter: "text|pattern|...||".
    CFileDialog(BOOL open, const wchar_t* defaultExtension = nullptr, const wchar_t* fileName = nullptr,
                DWORD flags = 0, const wchar_t* filter = nullptr, CWnd* parent = nullptr);

    int DoModal();                                            // IDOK or IDCANCEL
    const std::wstring& GetPathName() const { return path; }  // after IDOK: the full path
    std::wstring GetFileName() const;
    std::wstring GetFileExt() const;

    // Queues the answer to a later dialog: a path, or an empty text to cancel. "?" shows CFileDialog's own
    // dialog, never the desktop's. Without a screen, a dialog is also cancelled if the queue is empty.
    static void QueueAnswer(std::wstring path);

private:
    BOOL open;
    std::wstring defaultExtension, path, filter;
    DWORD flags;
    CWnd* parent;
};
inline constexpr DWORD OFN_HIDEREADONLY = 0x4;
inline constexpr DWORD OFN_OVERWRITEPROMPT = 0x2;
inline constexpr DWORD OFN_PATHMUSTEXIST = 0x800;
inline constexpr DWORD OFN_FILEMUSTEXIST = 0x1000;
