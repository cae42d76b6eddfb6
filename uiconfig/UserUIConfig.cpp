#include "uiconfig/UserUIConfig.h"

#include <algorithm>
#include <filesystem>

#include "commandbars/BarDataMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "items/KnownGuids.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/kernel/quick-writes.h"
#include "platform/resources.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/workspace-parts.h"
#include "platform/xml/content.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/ApplySheet.h"
#include "uiconfig/ExportStyleSheetBuilder.h"
#include "uiconfig/MergeArrangements.h"
#include "uiconfig/Saving.h"
#include "uiconfig/ShippedItems.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr wchar_t kApplicationInfo[] = L"//applicationInfo";
constexpr wchar_t kSetAsideText[] = L"5e1cf0d3-7a0b-4b6e-9d0c-2f6a8d13b7c4";
constexpr wchar_t kBar[] = L"commandBars/commandBarData[@guid='%s']";

// Older documents count versions in hundreds.
double ReadVersion(const Str& text) {
    const double version = TmsKernel::ReadDouble(text);
    return version > 1000 ? version / 100 : version;
}

bool TellUnsaved(_ICmnUI_FrameWrkMgr& frameworkManager) {
    return ::TellUnsaved(frameworkManager.GetWorkspaceManagerCore()->GetCurrentWorkspaceFile().GetPath());
}

// A bar that is shown gets these in the user's document without his doing.
bool IsAddedByShowing(const Str& attribute, const Str& value) {
    constexpr wchar_t unlimitedWidth[] = L"2147483647";
    return attribute == L"type" || attribute == L"dock" || (attribute == L"itemFace" && value == L"notSet") ||
           (attribute == L"floatWidth" && value == unlimitedWidth) ||
           (attribute == L"userCreated" && value == L"false");
}

bool IsNoteOfOurs(const Str& attribute) { return L"@" + attribute == kShippedItems; }

// Both of a "commandBarData", or of what stands in one. It and the element of its items lie over the
// application's, so what they don't say is as shipped; their items are read from one document alone.
bool SaysTheSame(const WXmlNode& users, const WXmlNode& shipped, int depth = 0) {
    if (depth > 1 && users.GetXml() == shipped.GetXml()) return true;  // as nearly all items
    if (users.GetName() != shipped.GetName()) return false;
    for (const WXmlNode& attribute : users.GetNodes(L"@*")) {
        const Str name = attribute.GetName(), value = attribute.GetValue();
        if (IsNoteOfOurs(name)) continue;
        const WXmlValueAccessor other = shipped.Attribute((L"@" + name).c_str());
        if (other.Exists() && other.GetString() == value) continue;
        const bool isList = users.GetName() != L"item";
        if (!isList || (other.Exists() && name != L"dock") || !IsAddedByShowing(name, value)) return false;
    }
    if (depth > 1)
        for (const WXmlNode& attribute : shipped.GetNodes(L"@*"))
            if (!IsNoteOfOurs(attribute.GetName()) &&
                !users.Attribute((L"@" + attribute.GetName()).c_str()).Exists())
                return false;
    const WXmlNodeList own = users.GetNodes(L"*"), theirs = shipped.GetNodes(L"*");
    if (!own.Count() && !depth) return true;
    if (own.Count() != theirs.Count()) return false;
    if (!own.Count()) return users.GetValue() == shipped.GetValue();
    for (size_t i = 0; i < own.Count(); ++i)
        if (!SaysTheSame(own[i], theirs[i], depth + 1)) return false;
    return true;
}

bool AreEqual(const WXmlNode& a, const WXmlNode& b) {
    return a.GetXml() == b.GetXml() ||
           (a.GetName() == L"commandBarData" && SaysTheSame(a, b) && SaysTheSame(b, a));
}

// What a list of the user's document holds, by name. Shortcuts are named by their keys: two programs that
// give the same keys away would leave them to nobody.
using Entries = std::map<Str, std::vector<WXmlNode>>;
Entries EntriesOf(const WXmlNode& list) {
    Entries entries;
    for (const WXmlNode& entry : list.GetNodes(L"*")) {
        Str name, keys;
        for (const wchar_t* id : {L"@guid", L"@tableID", L"@installFile"})
            name += entry.Attribute(id).GetString();
        for (const WXmlNode& key : entry.GetNodes(L"key")) keys += key.GetXml();
        entries[entry.GetName() + L" " + (name.IsEmpty() ? keys : name)].push_back(entry);
    }
    return entries;
}

// What this program has not changed in the list since it knew it becomes as the other one left it. The list
// is made where only that one has it, and goes when nothing of it is left.
void TakeOverList(const WXmlNode& parent, WXmlNode ours, const WXmlNode& known, const WXmlNode& theirs) {
    const bool bothHaveIt = ours.IsValid() && theirs.IsValid();
    if (!ours.IsValid()) ours = parent.Graft(theirs.Clone(false));
    Entries mine = EntriesOf(ours), before = EntriesOf(known), others = EntriesOf(theirs), all = mine;
    all.insert(others.begin(), others.end());
    for (const auto& [name, entries] : all) {
        const auto &own = mine[name], &former = before[name], &other = others[name];
        const auto areEqual = [](const auto& a, const auto& b) {
            return std::equal(a.begin(), a.end(), b.begin(), b.end(), AreEqual);
        };
        const auto first = [](const auto& nodes) { return nodes.empty() ? WXmlNode() : nodes.front(); };
        const Str kind = entries.front().GetName();
        if (kind == L"table" || kind == L"replaced") {  // of keys
            TakeOverList(ours, first(own), first(former), first(other));
        } else if (!areEqual(own, other) && areEqual(own, former)) {
            for (const WXmlNode& entry : own) entry.Prune();
            for (const WXmlNode& entry : other) ours.Graft(entry.Clone(true));
        }
    }
    if (!bothHaveIt && !ours.DoesNodeExist(L"*")) ours.Prune();
}

// Where the file stands now; empty when it cannot be moved.
Str SetAside(const WorkspaceFile& file) {
    const Str& path = file.GetPath();
    const int dot = path.ReverseFind(L'.');
    Str kept;
    for (int i = 1; kept.IsEmpty() || SystemIO::File::Exists(kept); ++i)
        kept =
            path.Left(dot) + (i > 1 ? Str::Format(L" (damaged %d)", i) : Str(L" (damaged)")) + path.Mid(dot);
    std::error_code error;
    std::filesystem::rename(TmsKernel::NativePath(path.AsView()), TmsKernel::NativePath(kept.AsView()),
                            error);
    return error ? Str() : kept;
}

// Another program may have written the workspace since this one knew it. An add-on's content comes with the
// record that it is there.
void TakeOverOthersChanges(const WXmlDoc& ours, const WXmlDoc& known, const WorkspaceFile& file) try {
    WXmlDoc written;
    if (!file.LoadUIConfigIntoXML(written)) return;
    const WXmlNode root = ours.GetRootNode();
    for (const wchar_t* list :
         {L"items", L"commandBars", L"shortcutKeyTables", L"modifierKeyTables", L"Addons"})
        TakeOverList(root, root.GetNode(list), known.GetRootNode().GetNode(list),
                     written.GetRootNode().GetNode(list));
    MergeArrangements(ours, known, written);
} catch (const Str&) {  // the save says what is wrong with the file
}

}  // namespace

WXmlDoc& WUserUIConfig::GetAppDocument() {
    return frameworkManager->GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc();
}

bool WUserUIConfig::Load() {
    Str reason;
    if (Read(reason)) return true;
    ShowLoadError(frameworkManager->GetWorkspaceManagerCore()->GetCurrentWorkspaceFile().GetPath(), reason);
    return false;
}

bool WUserUIConfig::LoadOrSetAside() {
    Str reason;
    if (Read(reason)) return true;
    const WorkspaceFile file = frameworkManager->GetWorkspaceManagerCore()->GetCurrentWorkspaceFile();
    Str kept;
    try {
        const WorkspaceFile::Lock lock(file);
        if (Read(reason)) return true;  // another program has been quicker
        kept = SetAside(file);
    } catch (const Str&) {  // nothing can be written there
    }
    if (kept.IsEmpty() || !Read(reason)) return Load();
    TmsComponent::MessageMgr::ShowWarning(
        Str::FormatTexts(Framework::Resources::GetString(kSetAsideText).c_str(),
                         {file.name, TmsPlatform::FromUtf8(TmsKernel::NativePath(kept.AsView()))}));
    return true;
}

bool WUserUIConfig::Read(Str& reason) {
    try {
        WXmlDoc loaded;
        bool isOlder = false, languageChanged = false;
        if (LoadOrCreate(loaded, isOlder, languageChanged) && doc.LoadFromNode(loaded.GetRootNode())) {
            FixShortcutKeys();
            FixMenus();
            Remember(loaded);
            if (languageChanged && !isOlder) ApplyLanguageStyleSheet();
            return true;
        }
        const Str owner = loaded.GetRootNode().GetNode(kApplicationInfo).Attribute(L"@name").GetString();
        if (!owner.IsEmpty() && owner != frameworkManager->GetAppName())
            reason = Str::FormatTexts(L"belongs to \"%s\"", {owner});
    } catch (...) {  // whoever reads the file again learns why
    }
    return false;
}

bool WUserUIConfig::LoadOrCreate(WXmlDoc& loaded, bool& isOlder, bool& languageChanged) {
    if (!frameworkManager->GetWorkspaceManagerCore()->GetCurrentWorkspaceFile().LoadUIConfigIntoXML(loaded)) {
        loaded.LoadFromString(
            L"<?xml version='1.0' encoding='UTF-8'?><uiConfig><applicationInfo/></uiConfig>");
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
        } catch (const Str&) {  // counts as missing
        }
    }
    WXmlValueAccessor language = doc.GetRootNode().GetNode(kApplicationInfo).Attribute(L"@localizedLang");
    const TmsKernel::QuickWrites quickWrites(
        !language.Exists());  // it is new, and holds nothing of the user's
    language.SetString(IGLB_UILanguage::GetInst().GetLanguageText());
    Save();
}

// Ctrl+Alt+E types a letter on some keyboards.
void WUserUIConfig::FixShortcutKeys() {
    if (frameworkManager->GetAppName() != L"Brevanto") return;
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
    if (!menu.IsValid() || menu.DoesNodeExist(WXPath::Format(L"item[@guidRef='%s']", item))) return;
    const WXmlNode added = menu.CreateChild(L"item");
    added.Attribute(L"@guidRef").SetString(item);
    const WXmlNode behind = menu.GetNode(L"item[@guidRef='fbc046c4-da74-4f4a-a12a-a671e7e99bde']");
    if (behind.IsValid()) menu.Graft(added, behind);
}

bool WUserUIConfig::Save() {
    const size_t state = HashState();
    const Str current = frameworkManager->GetWorkspaceManagerCore()->GetCurrentWorkspaceFile().GetPath();
    if (state == savedState && current == knownPath && savedAt == SystemIO::File::GetLastWriteTime(current))
        return true;
    saving = 1;
    bool saved = false;
    try {
        const WorkspaceFile file = frameworkManager->GetWorkspaceManagerCore()->GetCurrentWorkspaceFile();
        const WorkspaceFile::Lock lock(file);
        WXmlDoc stored = GetUsersOwn(), ours = stored;
        NoteShippedItems(stored, GetAppDocument());
        if (file.GetPath() == knownPath && !TmsUtils::HasUIConfig(file, known)) {
            ours = WXmlDoc();
            ours.LoadFromNode(stored.GetRootNode());
            TakeOverOthersChanges(stored, known, file);
        }
        saved = file.SaveUIConfigFromXML(stored);
        if (saved) {
            Remember(ours);
            savedState = state;
            savedAt = SystemIO::File::GetLastWriteTime(knownPath);
        }
    } catch (...) {
        TmsPlatform::LogCaught();
    }
    saving = 0;
    return saved;
}

bool TellUnsaved(const Str& path) {
    TmsComponent::MessageMgr::ShowError(
        Str::FormatTexts(L"The workspace could not be saved: %s",
                         {TmsPlatform::FromUtf8(TmsKernel::NativePath(path.AsView()))}));
    return false;
}
bool SaveOrTell(_ICmnUI_FrameWrkMgr& frameworkManager) {
    return frameworkManager.SaveUserConfig() || TellUnsaved(frameworkManager);
}
bool SaveDocumentOrTell(_ICmnUI_FrameWrkMgr& frameworkManager) {
    return frameworkManager.GetFrameWorkMgrPriv()->GetUserUIConfig().Save() || TellUnsaved(frameworkManager);
}

void WUserUIConfig::Remember(const WXmlDoc& document) {
    known = document;
    savedState = 0;
    knownPath = frameworkManager->GetWorkspaceManagerCore()->GetCurrentWorkspaceFile().GetPath();
}

void WUserUIConfig::TakeOverBar(const WXmlNode& former, const Str& guid) {
    const WXPath path = WXPath::Format(kBar, guid);
    const WXmlNode live = former.GetNode(path), own = doc.GetRootNode().GetNode(path);
    if (!live.IsValid()) return;
    if (!own.IsValid()) {
        doc.GetRootNode().EnsureDescendantExists(L"commandBars").Graft(live);
        return;
    }
    own.GetParent().Graft(live, own);
    own.Prune();
}

// It is of our version then.
void WUserUIConfig::AddNewItems() {
    ::AddNewItems(doc, GetAppDocument());
    WXmlValueAccessor version = doc.GetRootNode().GetNode(kApplicationInfo).Attribute(L"@version");
    const Str ours = frameworkManager->GetFrameWrkVersion();
    if (ReadVersion(ours) > ReadVersion(version.GetString())) version.SetString(ours);
}

// What equals the copy that this program knew would else give way to the file's.
void WUserUIConfig::MarkAsChanged(const WXPath& entry) {
    known.GetRootNode().EnsureDescendantExists(entry).Attribute(L"@isReplaced").SetBool(true);
    savedState = 0;
}

// A menu that is open now has its bar in the document.
std::vector<Str> WUserUIConfig::GetTemporaryBars() {
    WCmnUI_BarDataMgr* const bars = frameworkManager->GetBarDataMgr();
    return bars ? bars->GetTemporaryBarGuids() : std::vector<Str>();
}

size_t WUserUIConfig::HashState() {
    std::string text = TmsXml::ToSavedText(doc.GetRootNode());
    for (const Str& guid : GetTemporaryBars()) text += TmsPlatform::ToUtf8(guid.AsView());
    return std::hash<std::string>()(text);
}

// Each bar that has been shown stands whole in the document. Those that the user left as they are follow the
// next release.
WXmlDoc WUserUIConfig::GetUsersOwn() {
    const std::vector<Str> temporary = GetTemporaryBars();
    const auto isUsers = [&](const WXmlNode& bar) {
        const Str guid = bar.Attribute(L"@guid").GetString();
        if (std::find(temporary.begin(), temporary.end(), guid) != temporary.end()) return false;
        const WXmlNode shipped = GetAppDocument().GetRootNode().GetNode(WXPath::Format(kBar, guid));
        return !shipped.IsValid() || !SaysTheSame(bar, shipped);
    };
    WXmlDoc own;
    own.LoadFromNode(doc.GetRootNode().Clone(false));
    for (const WXmlNode& part : doc.GetRootNode().GetNodes(L"node()")) {
        const bool isBars = part.GetName() == L"commandBars";
        const WXmlNode copy = own.GetRootNode().Graft(part.Clone(!isBars));
        if (!isBars) continue;
        for (const WXmlNode& bar : part.GetNodes(L"node()"))
            if (isUsers(bar)) copy.Graft(bar.Clone(true));
    }
    return own;
}

void WUserUIConfig::GetUserConfigFileName(Str& name) {
    std::wstring prefix = frameworkManager->GetConfigFilePrefix().ToStdString();
    std::erase_if(prefix, [](wchar_t c) { return c == L' ' || c == L'.'; });
    while (!prefix.empty() && prefix.back() >= L'0' && prefix.back() <= L'9') prefix.pop_back();
    name = Str(prefix).MakeUpper();
    if (name.BeginsWith(L"TAMSO")) name = name.Mid(5);
    name += L"UIConfig.xml";
}
void WUserUIConfig::GetUserConfigFilePath(Str& path) {
    Str name;
    GetUserConfigFileName(name);
    path = frameworkManager->GetWorkspaceManagerCore()->GetWorkspaceFolder() + L"\\" + name;
}

bool WUserUIConfig::RestoreSectionFromFile(const Str& sectionPath) {
    try {
        Str path;
        GetUserConfigFilePath(path);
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
        return builder.BuildExportStyleSheet(stored) &&
               builder.AddSectionTemplate(L"uiConfig/" + sectionPath) && doc.ApplyXSLT(builder.GetSheet());
    } catch (...) {
        TmsPlatform::LogCaught();
        return false;
    }
}

bool WUserUIConfig::ApplyXsltFile(const Str& path) {
    try {
        WXmlDoc sheet;
        if (sheet.Load(path)) return ApplySheet(doc, sheet);
        ShowLoadError(path);
    } catch (...) {
        TmsPlatform::LogCaught();
    }
    return false;
}
