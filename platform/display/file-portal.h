#pragma once
// The desktop's own file dialog. Another process shows it above our window, at our request over D-Bus. The
// code for that is in a separate library.

#include <memory>
#include <string>
#include <vector>

#include "platform/utils/string.h"

namespace TmsDisplay {

struct FileKind {
    TmsStringT<wchar_t> title;
    std::vector<TmsStringT<wchar_t>> patterns;
};

struct FileDialogOptions {
    bool open = true;  // false: save
    std::wstring title, folder, name;
    std::vector<FileKind> kinds;
};

class IFilePortal {
public:
    virtual ~IFilePortal() = default;  // closes a dialog that is still open

    // Missing: the desktop cannot show the dialog, or its portal service has ended.
    enum Answer { Waiting, Chosen, Cancelled, Missing };
    virtual Answer GetAnswer() = 0;  // does not block: call it repeatedly
    virtual std::wstring GetPath() const = 0;
};
// Null: the dialog is not available. `parentWindow`: from `IDisplay::ExportSurface`.
std::unique_ptr<IFilePortal> OpenFilePortal(const FileDialogOptions& options,
                                            const std::string& parentWindow);

}  // namespace TmsDisplay
