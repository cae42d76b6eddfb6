#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "platform/utils/string.h"

class WXmlDoc;

// One of the user's workspaces, with the document of his changes.
class WorkspaceFile {
public:
    // Held around a load, a save, or both with a change in between; other processes wait. Re-entrant.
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

    TmsStringT<wchar_t> name;  // the file's: a copy made by hand still says that it is the original

    const TmsStringT<wchar_t>& GetPath() const { return path; }
    bool LoadUIConfigIntoXML(
        WXmlDoc& doc) const;  // false: it holds none; one that cannot be read throws a text
    // Names of workspaces, nearest first, the shipped one last. Throws likewise.
    std::vector<TmsStringT<wchar_t>> GetBasedOn() const;
    bool SaveUIConfigFromXML(const WXmlDoc& doc) const;
    bool LoadFile(WXmlDoc& doc) const;  // all of it; answers and throws likewise

private:
    TmsStringT<wchar_t> path;
};

// What an export offers and an import takes.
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
