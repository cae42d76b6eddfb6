#pragma once
// The user's workspaces of one program as folders below his profile: one document each, and a note which one
// is current.

#include "platform/host.h"

#include <mutex>

class WXmlDoc;
class WXmlNode;

// Names become folders; a leading underscore marks shipped ones.
bool IsWorkspaceName(const TmsStringT<wchar_t>& name);

class WorkspaceManager : public IWorkspaceManager {
public:
    using Str = TmsStringT<wchar_t>;
    struct Options {
        std::function<void()> onSwitched;  // the framework has taken the other workspace
        bool startsMaximized = false;
        Str applicationName;  // as the documents have it; empty: the key
    };

    // Takes over those that all programs once had in one folder, and makes the first when there is none.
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
    void TakeOver(const WorkspaceFile& file) override;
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
    void TakeOverFromCommonFolder(const Str& applicationName);
    Str FileOf(const Str& name) const;
    void SetCurrent(Str name);  // may be one of the two below
    Str ReadText(const Str& workspace, const wchar_t* element);
    // The whole document of the current workspace, changed while no other process is at it.
    bool ChangeCurrent(const std::function<bool(const WXmlNode& root)>& change);

    const Str programFolder;  // ends with a separator
    Options options;
    std::mutex mutex;  // guards the two names: lists are also read on pool threads
    Str current, previous;
    bool isUnsaved = false;  // the current one, which could not be left for that
    int changes = 0;
    std::unique_ptr<WorkspaceFile::Lock> changeLock;
};
