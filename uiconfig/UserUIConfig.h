#pragma once

#include <map>

#include "platform/mfc/values.h"
#include "platform/utils.h"
#include "platform/xml.h"

class WCmnUI_FrameWrkMgr;
class _ICmnUI_FrameWrkMgr;

// Where a floating frame of an older workspace stood.
struct FloatingFramePlacement {
    CRect rect;
    bool visible = false;
    TmsStringT<wchar_t> dock;
};

// What the user has changed. It lies over the application's document and lives in the current workspace.
class WUserUIConfig {
public:
    using Str = TmsStringT<wchar_t>;
    using FloatingFrames = std::map<Str, FloatingFramePlacement>;

    explicit WUserUIConfig(_ICmnUI_FrameWrkMgr* frameworkManager) : frameworkManager(frameworkManager) {}
    virtual ~WUserUIConfig() = default;

    virtual bool Load();  // the document in use stays when the new one is refused
    virtual bool Save();
    virtual int IsSaving() { return saving; }
    virtual bool RestoreSectionFromFile(const Str& path);
    virtual bool ApplyXsltFile(const Str& path);
    virtual bool ImportLegacyWorkspace(const Str& path, const class WorkspaceFileExportSettings& settings);
    virtual bool ImportWorkspace(const Str& path, const class WorkspaceFileExportSettings& settings);
    virtual WXmlDoc& GetDoc() { return doc; }

    void GetUserConfigFileName(Str& name);
    void GetUserConfigFilePath(Str& path);
    FloatingFrames& GetFloatingFrames() { return floatingFrames; }

private:
    class DefaultStatesDocument;
    class StatusBarConverter;

    bool LoadOrCreate(WXmlDoc& loaded, bool& isOlder, bool& languageChanged);
    bool CheckApplicationInfo(WXmlDoc& loaded, bool& isOlder, bool& languageChanged);
    void ApplyLanguageStyleSheet();
    void FixShortcutKeys();
    void FixMenus();

    _ICmnUI_FrameWrkMgr* frameworkManager;
    WXmlDoc doc;
    int saving = 0;
    FloatingFrames floatingFrames;
};
