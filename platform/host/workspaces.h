#pragma once
// The workspaces that a user has for one program: a folder with a document for each of them, and a file that
// names the current one.

#include "platform/host.h"

#include <mutex>

class WXmlDoc;
class WXmlNode;

// Whether a workspace, and thus its folder, may have this name. Names with a leading underscore are reserved.
bool IsWorkspaceName(const TmsStringT<wchar_t>& name);

class WorkspaceManager : public IWorkspaceManager {
public:
    using Str = TmsStringT<wchar_t>;
    struct Options {
        std::function<void()> onSwitched;  // called after a successful switch
        bool startsMaximized = false;
        Str applicationName;  // as it is stored in the documents; empty: same as `applicationKey`
    };

    // Moves the workspaces of this program out of a folder that all programs once shared, and creates the
    // current workspace if it does not exist.
    explicit WorkspaceManager(const Str& applicationKey);
    WorkspaceManager(const Str& applicationKey, Options options);
    ~WorkspaceManager() override;

    Str GetIniFile() override;
    std::vector<WorkspaceFile> GetWorkspaceFiles() override;
    WorkspaceFile GetCurrentWorkspaceFile() override;
    std::optional<WorkspaceFile> FindWorkspaceFile(const Str& name) override;
    Str GetWorkspaceFolder() override;
    Str GetDefaultBase() override { return GetCurrent(); }
    std::vector<std::pair<Str, Str>> GetIcons() override;
    int GetStartState() override { return options.startsMaximized ? 1 : 0; }

    int ReadExportSettings(const Str& path, WorkspaceFileExportSettings& settings) override;
    void ImportHostData(const WorkspaceFile& file) override;
    void BeginChange(int, bool) override;
    void EndChange(int, bool) override;
    void Restore() override;
    int SwitchTo(const Str& name, int, int) override;
    void OnSwitchFailed(const Str& name) override;
    int CreateWorkspace(const Str& name, const Str& base, const TmsUtils::MultiLanguageString& displayName,
                        const TmsUtils::MultiLanguageString& description) override;
    Str GetCurrent() override;
    Str GetDescription(const Str& workspace) override;
    bool GetBaseValue(const Str& name, Str& value) override;
    Str GetWorkspaceDisplayName(const Str& name) override;
    bool GetWorkspaceNameFromDisplayName(const Str& text, Str& name) override;
    Str GetFilesFolder() override;
    void RememberFilesFolder(const Str& folder) override;
    int Export(const Str& path, const WorkspaceFileExportSettings& settings) override;
    int ImportApplicationPart(const Str& file) override;
    Str StoreIcon(const Str& path) override;
    bool SetInteractionMode(int) override { return true; }

private:
    void MoveFromCommonFolder(const Str& applicationName);
    Str FileOf(const Str& name) const;
    void SetCurrent(Str name);
    Str ReadText(const Str& workspace, const wchar_t* element);
    // Changes the document of the current workspace while it is locked against other processes. False: it
    // could not be locked, read, changed or saved.
    bool ChangeCurrent(const std::function<bool(const WXmlNode& root)>& change);

    const Str programFolder;  // ends with a separator
    Options options;
    std::mutex mutex;  // guards `current` and `previous`; any thread may call GetCurrent
    Str current, previous;
    bool isUnsaved = false;  // the last switch failed because `current` could not be saved
    int changes = 0;
    std::unique_ptr<WorkspaceFile::Lock> changeLock;
};
