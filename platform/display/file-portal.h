#pragma once
// The desktop's own dialog for files. Another program shows it, above our window, and is asked over the
// session's bus. What speaks to the bus is a library of its own, loaded by the first dialog.

#include <memory>
#include <string>
#include <vector>

#include "platform/utils/string.h"

namespace TmsDisplay {

struct FileKind {
    TmsStringT<wchar_t> title;
    std::vector<TmsStringT<wchar_t>> patterns;
};

struct FileQuestion {
    bool open = true;  // else save
    std::wstring title, folder, name;
    std::vector<FileKind> kinds;
};

class IFilePortal {
public:
    virtual ~IFilePortal() = default;  // takes a dialog that is still open away

    enum Answer { Waiting, Chosen, Cancelled, Missing };  // missing: this desktop has none, or it has gone
    virtual Answer GetAnswer() = 0;                       // never waits: ask again from time to time
    virtual std::wstring GetPath() const = 0;
};
// Null without a bus. `parentWindow` as `IDisplay::ExportSurface` names it.
std::unique_ptr<IFilePortal> OpenFilePortal(const FileQuestion& question, const std::string& parentWindow);

}  // namespace TmsDisplay
