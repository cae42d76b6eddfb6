#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>

#include "items/Guid.h"
#include "platform/mfc/values.h"
#include "platform/utils/workspace.h"
#include "platform/xml.h"

class WorkspaceFileExportSettings;
class _ICmnUI_FrameWrkMgr;
namespace Glazier {
class IMetrics;
}

// Where an older workspace had a floating frame, in pixels of the screen.
struct FloatingFramePlacement {
    CPoint position;
    CSize size;
};

// What the user has changed. It lies over the application's document and lives in the current workspace.
class WUserUIConfig {
public:
    using Str = TmsStringT<wchar_t>;
    using FloatingFrames = std::map<WCmnUI_Guid, FloatingFramePlacement>;  // the first of a frame stays
    class DefaultStatesDocument;
    class StatusBarConverter;

    explicit WUserUIConfig(_ICmnUI_FrameWrkMgr* frameworkManager);
    virtual ~WUserUIConfig();
    WUserUIConfig(const WUserUIConfig&) = delete;
    WUserUIConfig& operator=(const WUserUIConfig&) = delete;

    virtual bool Load();  // says what went wrong; the document in use stays when the new one is refused
    virtual bool Save();
    virtual int IsSaving() { return saving; }
    // Puts one section back to the workspace's stored copy, or takes it out when there is none.
    virtual bool RestoreSectionFromFile(const Str& sectionPath);
    virtual bool ImportLegacyWorkspace(const WorkspaceFileExportSettings& settings, const Str& path);
    virtual bool ImportWorkspace(const WorkspaceFileExportSettings& settings,
                                 WXmlDoc incoming);  // changes it
    virtual WXmlDoc& GetDoc() { return doc; }

    // As `Load`, but a file that cannot be read is kept under another name, and the user begins anew.
    bool LoadOrSetAside();
    // Writes what has changed while the program goes on. `noteArrangement` puts into the document how things
    // stand.
    void SaveInBackground(const std::function<void()>& noteArrangement);
    // In a new workspace: else each of several programs would seem to have arranged everything.
    void RememberFirstArrangement(const std::function<void()>& noteArrangement);
    void AddNewItems();  // of the application, to bars that the user has changed
    // The very element that a live bar works with, of a former state of the document.
    void TakeOverBar(const WXmlNode& former, const Str& guid);
    WXmlNode GetSavedRoot();  // of what was read or written last
    void GetUserConfigFileName(Str& name);
    void GetUserConfigFilePath(Str& path);
    FloatingFrames& GetFloatingFrames() { return floatingFrames; }

    // For programs; the library itself never calls these.
    virtual bool ApplyXsltFile(const Str& path);

private:
    bool Read(Str& reason);  // why it cannot be used, where the file itself does not tell
    bool LoadOrCreate(WXmlDoc& loaded, bool& isOlder, bool& languageChanged);
    bool CheckApplicationInfo(const WXmlDoc& loaded, bool& isOlder, bool& languageChanged);
    void ApplyLanguageStyleSheet();
    void FixShortcutKeys();
    void FixMenus();
    struct Writing;
    std::unique_ptr<Writing> PrepareWriting();
    void FinishWriting();                     // waits for it
    void Remember(const WXmlDoc& document);   // which nobody changes any more
    void MarkAsChanged(const WXPath& entry);  // whatever another program does with it

    // Import
    void PreImportFixups(const WorkspaceFileExportSettings& settings, WXmlDoc& incoming);
    static void CollectRelatedBars(const WXmlCompositeNode& bars, const WXmlCompositeNode& items,
                                   std::set<Str>& barGuids, std::set<Str>& itemGuids, const Str& guid);
    void AddNewForVersionItems(const WXmlDoc& incoming);
    void ImportBar(const WXmlDoc& incoming, const WXPath& path);
    void ImportItems(const WXmlDoc& incoming);
    void ImportStates(const WorkspaceFileExportSettings& settings, const WXmlDoc& incoming);
    WXmlDoc& GetAppDocument();
    WXmlNode Section(const wchar_t* path);  // of the user's document; made when missing

    _ICmnUI_FrameWrkMgr* frameworkManager;
    WXmlDoc doc;
    WXmlDoc known;  // as it was read or written last, there
    Str knownPath;
    size_t savedState = 0;  // 0: not since it was read
    FILETIME savedAt;
    int saving = 0;
    std::unique_ptr<Writing> writing;  // on a thread of its own
    // When a quiet moment came last.
    uint64_t seenChange = 0;
    size_t seenArrangement = 0;
    FloatingFrames floatingFrames;
};
