#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "platform/utils/string.h"

class WXmlDoc;

// The file of a workspace, with the user's changes to the interface.
class WorkspaceFile {
public:
    // Excludes other threads and processes that lock a workspace in the same folder. Hold a lock from loading
    // the file to saving it, so that no change of theirs is lost. The constructor throws a text if it has
    // waited for a minute, or if the folder cannot be written. Re-entrant.
    class Lock {
    public:
        explicit Lock(const WorkspaceFile& file);
        ~Lock();
        Lock(const Lock&) = delete;
        Lock& operator=(const Lock&) = delete;

    private:
        void* mutex = nullptr;
    };

    explicit WorkspaceFile(const TmsStringT<wchar_t>& path);

    // The name of the file, without folder and extension. The name stored in the file may differ: a copy
    // still contains that of the original.
    TmsStringT<wchar_t> name;

    const TmsStringT<wchar_t>& GetPath() const { return path; }
    // Loads the user's changes. False: there is no file, or it contains no changes. Throws a text if the file
    // cannot be read.
    bool LoadUIConfigIntoXML(WXmlDoc& doc) const;
    // The names of the workspaces that this one is based on, the nearest first, the original one last. Throws
    // a text if the file cannot be read.
    std::vector<TmsStringT<wchar_t>> GetBasedOn() const;
    bool SaveUIConfigFromXML(const WXmlDoc& doc) const;
    // Loads the whole file. False: there is none. Throws a text if the file cannot be read.
    bool LoadFile(WXmlDoc& doc) const;

private:
    TmsStringT<wchar_t> path;
};

// What an export or import of a workspace contains.
class WorkspaceFileExportSettings {
public:
    struct Bar {
        bool selected = false;
        TmsStringT<wchar_t> guid;
        TmsStringT<wchar_t> caption;
    };

    TmsStringT<wchar_t> applicationName;
    TmsStringT<wchar_t> frameworkName;
    TmsStringT<wchar_t> version;
    std::vector<Bar> toolbars;
    std::vector<Bar> menuBars;
    std::vector<Bar> statusBars;
    std::vector<std::pair<TmsStringT<wchar_t>, TmsStringT<wchar_t>>> flyoutBars;  // GUID, type
    bool shortcutKeys = false;
    bool layout = false;
    bool applicationPart = false;
};

namespace AddOns {
bool ShouldLoadAddOn(const TmsStringT<wchar_t>& folder, const void*);
}
