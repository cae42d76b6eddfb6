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

// The place of a floating frame of an imported workspace, in pixels of the screen.
struct FloatingFramePlacement {
    CPoint position;
    CSize size;
};

// The user's changes to the application's document, stored in the current workspace.
class WUserUIConfig {
public:
    using Str = TmsStringT<wchar_t>;
    // If a frame has several placements, the first one is kept.
    using FloatingFrames = std::map<WCmnUI_Guid, FloatingFramePlacement>;
    class DefaultStatesDocument;
    class StatusBarConverter;

    explicit WUserUIConfig(_ICmnUI_FrameWrkMgr* frameworkManager);
    virtual ~WUserUIConfig();
    WUserUIConfig(const WUserUIConfig&) = delete;
    WUserUIConfig& operator=(const WUserUIConfig&) = delete;

    virtual bool Load();  // shows errors itself; if it fails, the current document stays
    virtual bool Save();
    virtual int IsSaving() { return saving; }
    // Replaces a section of the document by the one in the file at `GetUserConfigFilePath`. If there is no
    // such file, removes the section. False: the file cannot be read, or lacks the section.
    virtual bool RestoreSectionFromFile(const Str& sectionPath);
    virtual bool ImportLegacyWorkspace(const WorkspaceFileExportSettings& settings, const Str& path);
    // Also modifies the caller's document, because copies of a WXmlDoc share their content.
    virtual bool ImportWorkspace(const WorkspaceFileExportSettings& settings, WXmlDoc incoming);
    virtual WXmlDoc& GetDoc() { return doc; }

    // Like `Load`, but renames a file that is damaged or belongs to another application, and starts with an
    // empty document. Loading fails, and the file is kept, if a newer version has written it or if this user
    // may not read it.
    bool LoadOrStartEmpty();
    // Saves changes on another thread. `storeArrangement` writes the current layout of windows into the
    // document.
    void SaveInBackground(const std::function<void()>& storeArrangement);
    // If no layout has been saved yet, treats the current layout as the saved one. The next save can then
    // tell which parts of the layout have changed. Otherwise the save would overwrite the whole layout that
    // another program may have saved meanwhile.
    void RememberFirstArrangement(const std::function<void()>& storeArrangement);
    // Adds new items of the application to bars that the user has changed, and removes items that the
    // application has taken out of them. ShippedItems.h names the exceptions.
    void AddNewItems();
    // After the document was loaded again, moves a bar's element from the previous document `former` into the
    // new one. A bar that stays on the screen keeps using that element.
    void TakeOverBar(const WXmlNode& former, const Str& guid);
    WXmlNode GetSavedRoot();  // root of the document that was read or written last
    void GetUserConfigFileName(Str& name);
    void GetUserConfigFilePath(Str& path);
    FloatingFrames& GetFloatingFrames() { return floatingFrames; }

    // Called by programs that use this library, never by the library itself.
    virtual bool ApplyXsltFile(const Str& path);

private:
    bool Read(Str& reason);  // `reason`: set if the file belongs to another application
    bool LoadOrCreate(WXmlDoc& loaded, bool& isOlder, bool& languageChanged);
    bool CheckApplicationInfo(const WXmlDoc& loaded, bool& isOlder, bool& languageChanged);
    void ApplyLanguageStyleSheet();
    void FixShortcutKeys();
    void FixMenus();
    struct Writing;
    std::unique_ptr<Writing> PrepareWriting();
    void FinishWriting();                        // waits for a save in the background
    void SetLastSaved(const WXmlDoc& document);  // `document` must not be changed afterwards
    void MarkAsChanged(const WXPath& entry);     // protects the entry from changes of other programs

    // Import
    void PreImportFixups(const WorkspaceFileExportSettings& settings, WXmlDoc& incoming);
    static void CollectRelatedBars(const WXmlCompositeNode& bars, const WXmlCompositeNode& items,
                                   std::set<Str>& barGuids, std::set<Str>& itemGuids, const Str& guid);
    void AddNewForVersionItems(const WXmlDoc& incoming);
    void ImportBar(const WXmlDoc& incoming, const WXPath& path);
    void ImportItems(const WXmlDoc& incoming);
    void ImportStates(const WorkspaceFileExportSettings& settings, const WXmlDoc& incoming);
    WXmlDoc& GetAppDocument();
    WXmlNode EnsureSection(const wchar_t* path);  // finds or creates a section of the user's document

    _ICmnUI_FrameWrkMgr* frameworkManager;
    WXmlDoc doc;
    // The document that this program last read from the file `lastSavedPath` or saved there. If another
    // program has changed the file since then, the next save merges both versions in the file, but
    // `lastSaved` gets only this program's version.
    WXmlDoc lastSaved;
    Str lastSavedPath;
    // Hash of the document at the last save. A save may be skipped if the document still has this hash; 0
    // prevents that.
    size_t savedState = 0;
    FILETIME savedAt;
    int saving = 0;
    std::unique_ptr<Writing> writing;  // a save that may still run on its thread
    // Content version of the document and hash of its layout at the last call of SaveInBackground. It saves
    // nothing if both are still the same.
    uint64_t lastChange = 0;
    size_t lastArrangement = 0;
    FloatingFrames floatingFrames;
};
