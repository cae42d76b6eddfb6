#pragma once
// Pages to the desktop's printers, as pictures.

#include <memory>
#include <optional>
#include <string>

#include "include/core/SkBitmap.h"
#include "platform/mfc/window.h"

class PrintJob {
public:
    virtual ~PrintJob() = default;  // nothing is printed unless it was finished

    // Asks over `owner` which printer. Null: the user changed his mind, or there is none, which he was told.
    static std::unique_ptr<PrintJob> Ask(CWnd* owner, const std::wstring& title);

    virtual CSize GetPageSize() const = 0;  // where can be printed, in pixels of GetDpi()
    virtual int GetDpi() const = 0;
    virtual void Add(const SkBitmap& page) = 0;
    bool Finish();  // hands all pages over. False: the desktop refused, and the user was told.

    // `Add` takes some tenths of a second. Another thread may do that, and this, which tells nobody: what the
    // desktop says against it, or nothing.
    virtual std::optional<std::wstring> HandOver() = 0;
    static void TellRefusal(const std::wstring& reason);
};
