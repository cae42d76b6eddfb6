/*
 * Loads the user's configuration document, checks and repairs it, and keeps it in doc. Load and
 * LoadOrStartEmpty both go through Read, which lets LoadOrCreate fetch or build a document and
 * CheckApplicationInfo decide whether it belongs to this application, before anything reaches doc.
 * The fixes and the style sheet for the language then work on doc. The methods that replace a bar,
 * add new items or restore a section change doc without calling Save, so that is left to their
 * callers.
 */
#include "uiconfig/UserUIConfig.h"

#include <algorithm>

#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "items/KnownGuids.h"
#include "platform/host.h"
#include "platform/kernel/quick-writes.h"
#include "platform/kernel/text.h"
#include "platform/resources.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/services.h"
#include "platform/utils/workspace-parts.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/ApplySheet.h"
#include "uiconfig/ExportStyleSheetBuilder.h"
#include "uiconfig/Saving.h"
#include "uiconfig/ShippedItems.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr wchar_t kApplicationInfo[] = L"//applicationInfo";
constexpr wchar_t kFileRenamedText[] = L"5e1cf0d3-7a0b-4b6e-9d0c-2f6a8d13b7c4";
constexpr wchar_t kNewerText[] = L"tmsfrmwk_import_newer";
constexpr wchar_t kBar[] = L"commandBars/commandBarData[@guid='%s']";

// Older documents contain the version times 100.
double ReadVersion(const Str& text) {
    const double version = TmsKernel::ReadDouble(text);
    // So 1850 and 18.5 both give 18.5.
    return version > 1000 ? version / 100 : version;
}

bool ShowSaveError(_ICmnUI_FrameWrkMgr& frameworkManager) {
    return ::ShowSaveError(frameworkManager.GetWorkspaceManagerCore()->GetCurrentWorkspaceFile().GetPath());
}

}  // namespace

WXmlDoc& WUserUIConfig::GetAppDocument() {
    return frameworkManager->GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc();
}

bool WUserUIConfig::Load() {
    Str reason;
    if (Read(reason)) return true;
    const WorkspaceFile file = frameworkManager->GetWorkspaceManagerCore()->GetCurrentWorkspaceFile();
    if (TmsUtils::HasNewerFormat(file)) reason = Framework::Resources::GetString(kNewerText);
    ShowLoadError(file.GetPath(), reason);
    return false;
}

// Reads up to three times itself: without a lock, again under the lock, and after the unusable
// file has been renamed, when LoadOrCreate can build a new document. If that fails too, Load reads
// once more and shows the error.
bool WUserUIConfig::LoadOrStartEmpty() {
    Str reason;
    if (Read(reason)) return true;
    const WorkspaceFile file = frameworkManager->GetWorkspaceManagerCore()->GetCurrentWorkspaceFile();
    Str renamedFile;
    try {
        const WorkspaceFile::Lock lock(file);
        if (Read(reason)) return true;  // another program has replaced the file already
        // Read sets the reason when the document names another application. Otherwise it stays
        // empty, and the file counts as damaged.
        renamedFile = TmsUtils::RenameUnusableFile(file, reason.IsEmpty() ? L"damaged" : L"foreign");
    } catch (const Str&) {  // the file cannot be locked, so it is not renamed
    }
    if (renamedFile.IsEmpty() || !Read(reason)) return Load();
    TmsComponent::MessageMgr::ShowWarning(
        Str::FormatTexts(Framework::Resources::GetString(kFileRenamedText).c_str(),
                         {file.name, TmsPlatform::FromUtf8(TmsKernel::NativePath(renamedFile.AsView()))}));
    return true;
}

bool WUserUIConfig::Read(Str& reason) {
    FinishWriting();
    try {
        // A separate document, so that a file that fails the checks leaves doc unchanged.
        WXmlDoc loaded;
        bool isOlder = false, languageChanged = false;
        if (LoadOrCreate(loaded, isOlder, languageChanged) && doc.LoadFromNode(loaded.GetRootNode())) {
            FixShortcutKeys();
            FixMenus();
            SetLastSaved(loaded);
            // A new document has the current version and no language yet, so it comes this way too
            // and is saved here.
            if (languageChanged && !isOlder) ApplyLanguageStyleSheet();
            return true;
        }
        const Str owner = loaded.GetRootNode().GetNode(kApplicationInfo).Attribute(L"@name").GetString();
        if (!owner.IsEmpty() && owner != frameworkManager->GetAppName())
            reason = Str::FormatTexts(L"belongs to \"%s\"", {owner});
    } catch (...) {  // the caller reads the file again to find the reason
    }
    return false;
}

bool WUserUIConfig::LoadOrCreate(WXmlDoc& loaded, bool& isOlder, bool& languageChanged) {
    if (!frameworkManager->GetWorkspaceManagerCore()->GetCurrentWorkspaceFile().LoadUIConfigIntoXML(loaded)) {
        loaded.LoadFromString(
            L"<?xml version='1.0' encoding='UTF-8'?><uiConfig><applicationInfo/></uiConfig>");
        // CheckApplicationInfo tests the name, the framework and the mark as a user configuration,
        // and would reject the new document without them.
        const WXmlNode info = loaded.GetRootNode().GetNode(L"applicationInfo");
        info.Attribute(L"@name").SetString(frameworkManager->GetAppName());
        info.Attribute(L"@framework").SetString(frameworkManager->GetFrameWrkName());
        info.Attribute(L"@version").SetString(frameworkManager->GetFrameWrkVersion());
        info.Attribute(L"@userConfiguration").SetBool(true);
        WXmlCompositeNode(GetAppDocument(), loaded, L"userData").CreateReadWriteNode();
    }
    return CheckApplicationInfo(loaded, isOlder, languageChanged);
}

bool WUserUIConfig::CheckApplicationInfo(const WXmlDoc& loaded, bool& isOlder, bool& languageChanged) {
    isOlder = languageChanged = false;
    const WXmlNode info = loaded.GetRootNode().GetNode(kApplicationInfo);
    if (!info.IsValid()) return false;
    const Str version = info.Attribute(L"@version").GetString(),
              ours = frameworkManager->GetFrameWrkVersion();
    // Program version 18.5 finds a document with 1800 older, since that is read as 18. A document
    // from a newer version is not refused here.
    isOlder = version != ours && ReadVersion(ours) > ReadVersion(version);
    if (!info.Attribute(L"@userConfiguration").GetBool()) return false;
    if (info.Attribute(L"@name").GetString() != frameworkManager->GetAppName() ||
        info.Attribute(L"@framework").GetString() != frameworkManager->GetFrameWrkName())
        return false;
    languageChanged =
        info.Attribute(L"@localizedLang").GetString() != IGLB_UILanguage::GetInst().GetLanguageText();
    return true;
}

void WUserUIConfig::ApplyLanguageStyleSheet() {
    const Str path = SystemIO::Path::Combine(INIGetLangRelAppDir(),
                                             frameworkManager->GetConfigFilePrefix() + L"UserUIConfig.xslt");
    WXmlDoc sheet;
    if (SystemIO::File::Exists(path) && sheet.Load(path)) {
        try {
            ApplySheet(doc, sheet);
        } catch (const Str&) {  // ignored, as if there were no style sheet
        }
    }
    WXmlValueAccessor language = doc.GetRootNode().GetNode(kApplicationInfo).Attribute(L"@localizedLang");
    // Save normally waits until the data is on the disk, so that a power cut cannot destroy the user's
    // changes. A new document, which has no language yet, contains no such changes, so Save need not wait.
    const TmsKernel::QuickWrites quickWrites(!language.Exists());
    // Comes after quickWrites, whose argument tests whether the language is missing. Once the
    // language is stored, later loads skip the style sheet until the language changes.
    language.SetString(IGLB_UILanguage::GetInst().GetLanguageText());
    Save();
}

// Brevanto is a program that uses this library. Its users may have saved Ctrl+Alt+E as the shortcut of a
// command, which types a character on some keyboards. Replaces this shortcut with Alt+Shift+Y.
void WUserUIConfig::FixShortcutKeys() {
    if (frameworkManager->GetAppName() != L"Brevanto") return;
    // The corrected key no longer matches this path, so loading the document again does not change
    // it a second time.
    const WXmlNode key = doc.GetRootNode().GetNode(
        WXPath::Format(L"shortcutKeyTables/table[@tableID='%s']/"
                       L"keySequence[@itemRef='e5c0b36e-352a-4b63-961d-218dab137f39']/"
                       L"key[@alt='true' and @ctrl='true' and text()=\"e\"]",
                       kMainShortcutTable));
    if (!key.IsValid()) return;
    key.Attribute(L"@ctrl").Delete();
    key.Attribute(L"@alt").SetString(L"true");
    key.Attribute(L"@shift").SetString(L"true");
    key.SetValue(L"y");
}

void WUserUIConfig::FixMenus() {
    const Str& application = frameworkManager->GetAppName();
    if (application != L"Brevanto" && application != L"Tamso Draftovo") return;
    constexpr wchar_t item[] = L"42e27a61-091e-46b1-92a2-55afae3ad2a1";
    const WXmlNode menu = doc.GetRootNode().GetNode(
        L"commandBars/commandBarData[@guid='3a97999f-e1e6-4222-8168-873c504cdc02']/menu");
    // If the user's document has no copy of this menu, there is nothing to add to. The second test
    // prevents a duplicate at each load.
    if (!menu.IsValid() || menu.DoesNodeExist(WXPath::Format(L"item[@guidRef='%s']", item))) return;
    const WXmlNode added = menu.CreateChild(L"item");
    added.Attribute(L"@guidRef").SetString(item);
    const WXmlNode behind = menu.GetNode(L"item[@guidRef='fbc046c4-da74-4f4a-a12a-a671e7e99bde']");
    if (behind.IsValid()) menu.Graft(added, behind);
}

bool ShowSaveError(const Str& path) {
    TmsComponent::MessageMgr::ShowError(
        Str::FormatTexts(Framework::Resources::GetString(L"tmsfrmwk_settings_unsaved").c_str(),
                         {TmsPlatform::FromUtf8(TmsKernel::NativePath(path.AsView()))}));
    // The constant result lets callers join the save and this call with || and return the whole
    // expression.
    return false;
}
bool SaveOrShowError(_ICmnUI_FrameWrkMgr& frameworkManager) {
    return frameworkManager.SaveUserConfig() || ShowSaveError(frameworkManager);
}
// Saves the user's document through its own Save, whereas SaveOrShowError goes through the
// framework manager.
bool SaveDocumentOrShowError(_ICmnUI_FrameWrkMgr& frameworkManager) {
    return frameworkManager.GetFrameWorkMgrPriv()->GetUserUIConfig().Save() ||
           ShowSaveError(frameworkManager);
}

// Replaces the bar in doc with the one from former. If former lacks the bar, the one in doc stays.
void WUserUIConfig::TakeOverBar(const WXmlNode& former, const Str& guid) {
    const WXPath path = WXPath::Format(kBar, guid);
    const WXmlNode live = former.GetNode(path), own = doc.GetRootNode().GetNode(path);
    if (!live.IsValid()) return;
    if (!own.IsValid()) {
        doc.GetRootNode().EnsureDescendantExists(L"commandBars").Graft(live);
        return;
    }
    // The old bar marks the position, so it is removed only after the new one is in place.
    own.GetParent().Graft(live, own);
    own.Prune();
}

// Also raises the version in the document to the current one.
void WUserUIConfig::AddNewItems() {
    ::AddNewItems(doc, GetAppDocument());
    WXmlValueAccessor version = doc.GetRootNode().GetNode(kApplicationInfo).Attribute(L"@version");
    const Str ours = frameworkManager->GetFrameWrkVersion();
    // Does not lower the version of a newer document. A stored 1850 equals 18.5 and keeps its old
    // form.
    if (ReadVersion(ours) > ReadVersion(version.GetString())) version.SetString(ours);
}

void WUserUIConfig::GetUserConfigFileName(Str& name) {
    std::wstring prefix = frameworkManager->GetConfigFilePrefix().ToStdString();
    // Comes before the digits are removed: in a prefix that ends in 18.5, the period would stop
    // that loop after the 5.
    std::erase_if(prefix, [](wchar_t c) { return c == L' ' || c == L'.'; });
    while (!prefix.empty() && prefix.back() >= L'0' && prefix.back() <= L'9') prefix.pop_back();
    name = Str(prefix).MakeUpper();
    // The text is in capitals by now, so the case in the prefix does not matter. Tamso Draftovo
    // 18.5 gives DRAFTOVOUIConfig.xml.
    if (name.BeginsWith(L"TAMSO")) name = name.Mid(5);
    name += L"UIConfig.xml";
}
void WUserUIConfig::GetUserConfigFilePath(Str& path) {
    Str name;
    GetUserConfigFileName(name);
    path = frameworkManager->GetWorkspaceManagerCore()->GetWorkspaceFolder() + L"\\" + name;
}

bool WUserUIConfig::RestoreSectionFromFile(const Str& sectionPath) {
    return TmsPlatform::Guarded([&] {
        Str path;
        GetUserConfigFilePath(path);
        // Without a file there are no stored settings to restore, so the section is removed from
        // doc, which counts as success.
        if (!SystemIO::File::Exists(path)) {
            doc.GetRootNode().DeleteNodes(sectionPath);
            return true;
        }
        WXmlDoc stored;
        if (!stored.Load(path)) {
            ShowLoadError(path);
            return false;
        }
        WExportStyleSheetBuilder builder;
        // The first step that fails ends the chain, and the result is false without a message from
        // here. The template needs the path including uiConfig, unlike DeleteNodes above, which
        // starts at that element.
        return builder.BuildExportStyleSheet(stored) &&
               builder.AddSectionTemplate(L"uiConfig/" + sectionPath) && doc.ApplyXSLT(builder.GetSheet());
    });
}

// Shows a message if the file cannot be loaded. If ApplySheet returns false, that becomes the
// result without a message from here.
bool WUserUIConfig::ApplyXsltFile(const Str& path) {
    return TmsPlatform::Guarded([&] {
        WXmlDoc sheet;
        if (sheet.Load(path)) return ApplySheet(doc, sheet);
        ShowLoadError(path);
        return false;
    });
}
