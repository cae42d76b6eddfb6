#pragma once
// Prints pages as pictures on the printers of the desktop.

#include <memory>
#include <optional>
#include <string>

#include "include/core/SkBitmap.h"
#include "platform/mfc/window.h"

class PrintJob {
public:
    virtual ~PrintJob() = default;  // prints nothing unless the job was finished

    // Lets the user choose a printer in a dialog over `owner`. If the program runs without a screen, the
    // pages go to a PDF file instead, whose path was set by CFileDialog::QueueAnswer. Null: the dialog was
    // cancelled, or the user was told that there is no printer.
    static std::unique_ptr<PrintJob> Ask(CWnd* owner, const std::wstring& title);

    virtual CSize GetPageSize() const = 0;  // the printable area, in pixels at GetDpi()
    virtual int GetDpi() const = 0;
    virtual void Add(const SkBitmap& page) = 0;
    // Prints all pages. False: that failed, and a message has told the user why.
    bool Finish();

    // Like Finish, but without a message: returns the reason for a failure, otherwise nullopt. `Add` and
    // HandOver may take long and can be called on another thread.
    virtual std::optional<std::wstring> HandOver() = 0;
    static void ShowRefusal(const std::wstring& reason);
};
