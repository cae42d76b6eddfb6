/*
 * Keeps the workspaces of one program as folders below `programFolder`, where a folder and the
 * document in it share the workspace's name. The constructor first fetches workspaces from the
 * common folder, then decides which one is current and creates it if it has no content.
 * Afterwards, lookups turn a name into a file, readers load that file anew, and changes to the
 * current document go through ChangeCurrent, which locks, loads, changes and saves it in one step.
 * SwitchTo replaces the current name between two calls to the framework manager, and stores the
 * name on disk once both have succeeded.
 */
#include "platform/host/workspaces.h"

#include "platform/host/framework.h"
#include "platform/kernel/base64.h"
#include "platform/kernel/files.h"
#include "platform/kernel/process.h"
#include "platform/kernel/quick-writes.h"
#include "platform/kernel/text.h"
#include "platform/resources.h"
#include "platform/utils/log.h"
#include "platform/utils/services.h"
#include "platform/utils/workspace-parts.h"
#include "platform/xml.h"

#include <algorithm>
#include <filesystem>

using Str = TmsStringT<wchar_t>;

namespace {

constexpr wchar_t kExtension[] = L".tmws";
constexpr wchar_t kFirstWorkspace[] = L"Default";
constexpr wchar_t kFirstWorkspaceText[] = L"tmsfrmwk_first_workspace";
// This file and the next lie directly in `programFolder`, beside the folders of the workspaces.
// Their names contain a dot, which IsWorkspaceName rejects, so no workspace can take the same
// path.
constexpr wchar_t kCurrentWorkspaceFile[] = L"current.txt";
constexpr wchar_t kFilesFolderFile[] = L"files-folder.txt";
constexpr wchar_t kIconFolder[] = L"Icons";
constexpr size_t kLargestIcon = 1024 * 1024;

// A missing, unreadable or empty file gives the same result, an empty text. Callers therefore need
// one check to fall back to a default.
Str ReadTextFile(const Str& path) {
    const auto bytes = TmsKernel::ReadFile(path.AsView());
    return bytes ? TmsPlatform::FromUtf8(*bytes).Trim() : Str();
}
void WriteTextFile(const Str& path, const Str& text) {
    // Does not wait for the disk: a power cut may leave the file empty, but an empty file is treated like a
    // missing one.
    const TmsKernel::QuickWrites quickWrites;
    TmsKernel::CreateFolders(SystemIO::Path::GetFolderName(path).AsView());
    TmsKernel::ReplaceFile(path.AsView(), TmsPlatform::ToUtf8(text.AsView()));
}

// An empty file counts as missing: a power cut may leave a new file empty.
bool HasContent(const Str& path) { return SystemIO::File::Exists(path) && SystemIO::File::GetSize(path) > 0; }

Str CurrentLanguage() { return IGLB_UILanguage::GetInst().GetLanguageText(); }

// Appends one element per language and leaves existing ones alone, so the caller must first delete
// the old elements, as CreateWorkspace does.
void WriteTexts(const WXmlNode& root, const wchar_t* element, const TmsUtils::MultiLanguageString& texts) {
    for (const auto& [language, text] : texts.GetTexts()) {
        const WXmlNode node = root.CreateChild(element);
        node.Attribute(L"@lang").SetString(language);
        node.SetValue(text);
    }
}

// The bytes of an icon. Empty: there are none, or too many for an icon.
std::string ReadIcon(const WXmlNode& icon) {
    const auto length = static_cast<size_t>(icon.GetValue().GetLength());
    // Base64 needs 4 characters for 3 bytes, so the largest icon of 1,048,576 bytes takes
    // 1,398,104 characters. The limit of 1,572,864 leaves room for line breaks, and refuses longer
    // texts before memory is reserved for them.
    if (length > kLargestIcon * 3 / 2) return {};
    // Decoded bytes are fewer than the characters of their Base64 text, so a buffer of the text's
    // length is large enough. It is then cut to the number of bytes that were decoded.
    std::string bytes(length, '\0');
    bytes.resize(icon.GetBytes(bytes.data(), bytes.size()));
    // Needed besides the check of the length: 1,572,864 characters without line breaks pass that
    // check but give 1,179,648 bytes.
    return bytes.size() > kLargestIcon ? std::string() : bytes;
}

WXmlNode FindIcon(const WXmlNode& root, const Str& name) {
    return root.GetNode(WXPath::Format(L"icon[@name='%s']", name));
}

// Export settings

using Bars = std::vector<WorkspaceFileExportSettings::Bar>;
// Pairs an element name with the list that it fills. WriteSettings and ReadSettings both go
// through the table below, so a kind of bar added there is written and read alike.
struct BarKind {
    const wchar_t* element;
    Bars WorkspaceFileExportSettings::*bars;
};
constexpr BarKind barKinds[] = {{L"toolbar", &WorkspaceFileExportSettings::toolbars},
                                {L"menubar", &WorkspaceFileExportSettings::menuBars},
                                {L"statusbar", &WorkspaceFileExportSettings::statusBars}};
// Export replaces this element, ReadExportSettings looks for it, and CreateWorkspace removes it
// from a copied document.
constexpr wchar_t kSettings[] = L"exportSettings";

void WriteSettings(const WXmlNode& node, const WorkspaceFileExportSettings& settings) {
    node.Attribute(L"@application").SetString(settings.applicationName);
    node.Attribute(L"@framework").SetString(settings.frameworkName);
    node.Attribute(L"@version").SetString(settings.version);
    node.Attribute(L"@shortcutKeys").SetBool(settings.shortcutKeys);
    node.Attribute(L"@layout").SetBool(settings.layout);
    node.Attribute(L"@applicationPart").SetBool(settings.applicationPart);
    for (const auto& [element, bars] : barKinds)
        for (const auto& bar : settings.*bars) {
            const WXmlNode child = node.CreateChild(element);
            child.Attribute(L"@guid").SetString(bar.guid);
            child.Attribute(L"@caption").SetString(bar.caption);
            child.Attribute(L"@selected").SetBool(bar.selected);
        }
    // Flyout bars are not in the table, because they have a type instead of a caption and a
    // selection.
    for (const auto& [guid, type] : settings.flyoutBars) {
        const WXmlNode child = node.CreateChild(L"flyoutBar");
        child.Attribute(L"@guid").SetString(guid);
        child.Attribute(L"@type").SetString(type);
    }
}

WorkspaceFileExportSettings ReadSettings(const WXmlNode& node) {
    WorkspaceFileExportSettings settings;
    settings.applicationName = node.Attribute(L"@application").GetString();
    settings.frameworkName = node.Attribute(L"@framework").GetString();
    settings.version = node.Attribute(L"@version").GetString();
    settings.shortcutKeys = node.Attribute(L"@shortcutKeys").GetBool();
    settings.layout = node.Attribute(L"@layout").GetBool();
    settings.applicationPart = node.Attribute(L"@applicationPart").GetBool();
    // The values in braces must follow the order of the members of Bar: `selected`, `guid`,
    // `caption`. The two texts could be swapped without an error from the compiler.
    for (const auto& [element, bars] : barKinds)
        for (const WXmlNode& child : node.GetNodes(element))
            (settings.*bars)
                .push_back({child.Attribute(L"@selected").GetBool(), child.Attribute(L"@guid").GetString(),
                            child.Attribute(L"@caption").GetString()});
    for (const WXmlNode& child : node.GetNodes(L"flyoutBar"))
        settings.flyoutBars.emplace_back(child.Attribute(L"@guid").GetString(),
                                         child.Attribute(L"@type").GetString());
    return settings;
}

// False: there is no such file, or it cannot be read.
bool Open(const WorkspaceFile& file, WXmlDoc& doc) {
    // LoadFile can fail in two ways, by returning false or by throwing a text. Both become false
    // here, so that callers have one case to handle.
    try {
        return file.LoadFile(doc);
    } catch (const Str&) {
        return false;
    }
}
// For callers that need only icons, texts, export settings or the application part. Code that
// reads `uiConfig`, or that saves the whole document again, uses Open or LoadFile instead.
bool OpenWithoutChanges(const WorkspaceFile& file, WXmlDoc& doc) {
    try {
        return TmsUtils::LoadWithoutUIConfig(file, doc);
    } catch (const Str&) {
        return false;
    }
}

// Protection of either the file or its folder is enough.
bool IsProtected(const WorkspaceFile& file) {
    const Str& path = file.GetPath();
    return TmsKernel::IsWriteProtected(path.AsView()) ||
           TmsKernel::IsWriteProtected(SystemIO::Path::GetFolderName(path).AsView());
}

// Null if there is no application or it has no framework manager. SwitchTo then changes the
// workspace without notifying anyone.
ICmnUI_FrameWrkMgr* FrameworkManager() {
    ITamsoCmn_App* const app = TmsComponent::GetAppInterface();
    return app ? app->GetFrameworkManager() : nullptr;
}

}  // namespace

// The name becomes part of a path, so characters that separate folders or act as wildcards are
// refused. Refusing the dot also excludes the entries "." and ".." of a folder listing. "My view
// 2" is allowed; "a.b", "_a" and a name with a space at either end are not.
bool IsWorkspaceName(const Str& name) {
    return !name.IsEmpty() && !name.BeginsWith(L"_") && Str(name).Trim() == name &&
           std::ranges::all_of(name.AsView(), [](wchar_t c) {
               return c >= L' ' && std::wstring_view(L".\\/:*?\"<>|").find(c) == std::wstring_view::npos;
           });
}

WorkspaceManager::WorkspaceManager(const Str& applicationKey) : WorkspaceManager(applicationKey, Options()) {}

WorkspaceManager::WorkspaceManager(const Str& applicationKey, Options newOptions)
    : programFolder(GetUserProfileWorkspaceDir() + applicationKey + L"\\"), options(std::move(newOptions)) {
    // Must come before the stored name is read, because the move may bring both the file with that
    // name and the workspace itself.
    MoveFromCommonFolder(options.applicationName.IsEmpty() ? applicationKey : options.applicationName);
    const Str storedName = ReadTextFile(programFolder + kCurrentWorkspaceFile);
    // The stored name comes from a text file, so it is checked before a path is built from it. If
    // it is not allowed or its workspace is gone, the first workspace is used.
    current = IsWorkspaceName(storedName) && SystemIO::File::Exists(FileOf(storedName))
                  ? storedName
                  : Str(kFirstWorkspace);
    // If the workspace that was used last needs a later version of the program, or this user may not read it,
    // this process uses another one. The stored name stays as it is, so that a later start can use that
    // workspace again.
    for (int i = 1; TmsUtils::MustNotBeReplaced(WorkspaceFile(FileOf(current))); ++i) {
        TmsPlatform::LogOnce(L"The workspace \"" + current.ToStdString() +
                             L"\" is not used, because it cannot be read or is from a newer version");
        // Tries "Default", then "Default 2", "Default 3" and so on, until a name is found whose
        // file may be replaced. If "Default" itself was the stored name, it is tested twice, which
        // does no harm.
        current = i == 1 ? Str(kFirstWorkspace) : Str::Format(L"%ls %d", kFirstWorkspace, i);
    }
    // Tests for content, not just existence, so that a document left empty is created again.
    if (HasContent(FileOf(current))) return;
    TmsUtils::MultiLanguageString name, description;
    // GetWorkspaceDisplayName recognizes the text "Default" and shows a translated one from the
    // resources instead.
    name.SetLangString(L"EN", current);
    description.SetLangString(L"EN", L"As shipped");
    CreateWorkspace(current, {}, name, description);
}

WorkspaceManager::~WorkspaceManager() = default;

// Despite the name, the file holds no sections or keys, just the name of the current workspace.
Str WorkspaceManager::GetIniFile() { return programFolder + kCurrentWorkspaceFile; }

// Moves the workspaces of this program from the common folder to the folder of this program, unless a
// workspace with the same name is already there. The common folder has a subfolder for each program, and one
// for each workspace that has not been moved yet. If a program and a workspace have the same name, they share
// one subfolder. Only the files of the workspace are then moved.
void WorkspaceManager::MoveFromCommonFolder(const Str& applicationName) {
    const Str common = GetUserProfileWorkspaceDir();
    const auto fileIn = [](const Str& folder, const Str& name) {
        return folder + name + L"\\" + name + kExtension;
    };
    const auto move = [](const Str& from, const Str& to) {
        std::error_code error;  // ignored: another process of this program may have moved `from` already
        std::filesystem::rename(TmsKernel::NativePath(from.AsView()), TmsKernel::NativePath(to.AsView()),
                                error);
    };
    for (const TmsKernel::FolderEntry& entry : TmsKernel::ListFolder(common.AsView(), L"*")) {
        const Str name(entry.name), file = fileIn(common, name);
        WXmlDoc doc;
        // The cheap checks come first, so that a document is loaded only if its name is allowed
        // and not yet taken here. Workspaces of other programs stay where they are.
        if (!entry.isFolder || !IsWorkspaceName(name) || SystemIO::File::Exists(FileOf(name)) ||
            !Open(WorkspaceFile(file), doc) ||
            doc.GetRootNode().Attribute(L"uiConfig/applicationInfo/@name").GetString() != applicationName)
            continue;
        const Str from = common + name + L"\\", to = programFolder + name + L"\\";
        TmsKernel::CreateFolders(to.AsView());
        for (const TmsKernel::FolderEntry& content : TmsKernel::ListFolder(from.AsView(), L"*")) {
            const Str part(content.name);
            // In a shared subfolder, these entries belong to the program: its two text files, the
            // folders of workspaces already moved, and the target folder just created. Without the
            // last test, the target would be moved into itself.
            const bool isOfProgram = part == kCurrentWorkspaceFile || part == kFilesFolderFile ||
                                     SystemIO::File::Exists(fileIn(from, part)) || from + part + L"\\" == to;
            if (part != L"." && part != L".." && part != name + kExtension && !isOfProgram)
                move(from + part, to + part);
        }
        move(file, FileOf(name));  // last, so that the next start continues an interrupted move
        std::error_code isStillUsed;
        // Deletes the folder only if it is empty. A folder shared with a program still has
        // content, and the error is then ignored.
        std::filesystem::remove(TmsKernel::NativePath((common + name).AsView()), isStillUsed);
        // Copies instead of moving, since other programs may still need the common files, and
        // keeps files that this program already has. The copied name may belong to another
        // program's workspace; the constructor then falls back to the first workspace.
        for (const wchar_t* textFile : {kCurrentWorkspaceFile, kFilesFolderFile})
            if (!SystemIO::File::Exists(programFolder + textFile))
                WriteTextFile(programFolder + textFile, ReadTextFile(common + textFile));
    }
}

// Only joins texts: "Default" gives Default\Default.tmws below `programFolder`. Names from outside
// must pass IsWorkspaceName first.
Str WorkspaceManager::FileOf(const Str& name) const {
    return programFolder + name + L"\\" + name + kExtension;
}

std::vector<WorkspaceFile> WorkspaceManager::GetWorkspaceFiles() {
    std::vector<WorkspaceFile> files;
    for (const TmsKernel::FolderEntry& entry : TmsKernel::ListFolder(programFolder.AsView(), L"*")) {
        const Str name(entry.name);
        if (entry.isFolder && IsWorkspaceName(name) && SystemIO::File::Exists(FileOf(name)))
            files.emplace_back(FileOf(name));
    }
    // Sorts by the internal name, not by the display name. GetWorkspaceNameFromDisplayName depends
    // on this order when two display names are equal.
    std::ranges::sort(files, [](const WorkspaceFile& a, const WorkspaceFile& b) {
        return a.name.CollateNoCase(b.name.AsView()) < 0;
    });
    return files;
}

WorkspaceFile WorkspaceManager::GetCurrentWorkspaceFile() { return WorkspaceFile(FileOf(GetCurrent())); }

// Checks the name before building a path from it, so callers may pass any text, such as user
// input.
std::optional<WorkspaceFile> WorkspaceManager::FindWorkspaceFile(const Str& name) {
    if (!IsWorkspaceName(name) || !SystemIO::File::Exists(FileOf(name))) return {};
    return WorkspaceFile(FileOf(name));
}

// Unlike `programFolder`, the result has no separator at its end.
Str WorkspaceManager::GetWorkspaceFolder() { return programFolder + GetCurrent(); }

Str WorkspaceManager::GetCurrent() {
    const std::lock_guard guard(mutex);
    return current;
}

void WorkspaceManager::SetCurrent(Str name) {
    const std::lock_guard guard(mutex);
    // The two names trade places on Restore: with A current and B previous, it makes B current and
    // A previous. A second Restore would thus return to A.
    previous = std::exchange(current, name);
}

bool WorkspaceManager::ChangeCurrent(const std::function<bool(const WXmlNode&)>& change) {
    // Determined once, so that locking, loading and saving concern the same document even if
    // another thread switches workspaces meanwhile.
    const WorkspaceFile file = GetCurrentWorkspaceFile();
    Str reason = L"The workspace could not be changed: " + file.GetPath();
    try {
        // Held until the document is saved. Otherwise, a change that another process saves between
        // loading and saving here would be overwritten.
        const WorkspaceFile::Lock lock(file);
        WXmlDoc doc;
        // If `change` returns false, nothing is saved and the document on disk stays as it was.
        if (file.LoadFile(doc) && change(doc.GetRootNode()) && doc.Save(file.GetPath())) return true;
    } catch (const Str& why) {  // for instance because another program keeps the file locked
        reason = why;
    }
    OutputDebugStringW((reason + L"\n").c_str());
    return false;
}

// Icons. To be shown, an icon is written to a file. The file's name is calculated from the icon's content,
// never taken from the document.

std::vector<std::pair<Str, Str>> WorkspaceManager::GetIcons() {
    std::vector<std::pair<Str, Str>> icons;
    WXmlDoc doc;
    if (!OpenWithoutChanges(GetCurrentWorkspaceFile(), doc)) return icons;
    const Str folder = GetWorkspaceFolder() + L"\\" + kIconFolder;
    for (const WXmlNode& icon : doc.GetRootNode().GetNodes(L"icon")) {
        const std::string bytes = ReadIcon(icon);
        if (bytes.empty()) continue;
        // Equal content gives the same file name, so icons with the same bytes share a file, and
        // later calls find it instead of writing it again.
        const Str path =
            folder + L"\\" +
            Str::Format(L"%I64u", static_cast<unsigned long long>(std::hash<std::string_view>()(bytes))) +
            L".ico";
        if (!SystemIO::File::Exists(path)) {
            TmsKernel::CreateFolders(folder.AsView());
            if (!TmsKernel::ReplaceFile(path.AsView(), bytes)) continue;
        }
        icons.emplace_back(icon.Attribute(L"@name").GetString(), path);
    }
    return icons;
}

Str WorkspaceManager::StoreIcon(const Str& path) {
    if (!SystemIO::File::Exists(path) || SystemIO::File::GetSize(path) > kLargestIcon) return {};
    const auto bytes = TmsKernel::ReadFile(path.AsView());
    // The length 4 is necessary: without it, the text would end at its first zero byte and be
    // empty, and every file starts with an empty text.
    if (!bytes || !std::string_view(*bytes).starts_with(std::string_view("\0\0\1\0", 4))) return {};
    const Str name = TmsUtils::Guid::Generate().ToString();
    const bool isStored = ChangeCurrent([&](const WXmlNode& root) {
        const WXmlNode icon = root.CreateChild(L"icon");
        icon.Attribute(L"@name").SetString(name);
        icon.SetValue(TmsPlatform::FromUtf8(TmsKernel::ToBase64(*bytes)));
        return true;
    });
    // The name is returned only if the icon was saved, so that the caller does not refer to an
    // icon that the document lacks.
    return isStored ? name : Str();
}

void WorkspaceManager::ImportHostData(const WorkspaceFile& file) {
    WXmlDoc doc;
    if (!OpenWithoutChanges(file, doc)) return;
    std::vector<WXmlNode> icons;
    for (const WXmlNode& icon : doc.GetRootNode().GetNodes(L"icon"))
        if (!ReadIcon(icon).empty()) icons.push_back(icon);
    // Avoids locking and saving the current document when there is nothing to add.
    if (icons.empty()) return;
    const bool isDone = ChangeCurrent([&](const WXmlNode& root) {
        // An icon whose name already exists is kept: importing A and B into a document with A adds
        // only B. Copies are inserted, because the originals belong to the other document.
        for (const WXmlNode& icon : icons)
            if (!FindIcon(root, icon.Attribute(L"@name").GetString()).IsValid()) root.Graft(icon.Clone(true));
        return true;
    });
    if (!isDone)
        TmsComponent::MessageMgr::ShowWarning(Str::FormatTexts(
            Framework::Resources::GetString(L"tmsfrmwk_icons_unread").c_str(), {file.GetPath()}));
}

// Exports

int WorkspaceManager::ReadExportSettings(const Str& path, WorkspaceFileExportSettings& settings) {
    WXmlDoc doc;
    if (!OpenWithoutChanges(WorkspaceFile(path), doc)) return 1;
    const WXmlNode node = doc.GetRootNode().GetNode(kSettings);
    if (!node.IsValid()) return 1;
    // Reached only on success, so `settings` stays unchanged when 1 is returned.
    settings = ReadSettings(node);
    return 0;
}

int WorkspaceManager::Export(const Str& path, const WorkspaceFileExportSettings& settings) {
    WXmlDoc doc;
    if (!Open(GetCurrentWorkspaceFile(), doc)) return 1;
    const WXmlNode root = doc.GetRootNode();
    // Changes only the document in memory, which is then saved to `path`. Removing old settings
    // first leaves exactly one element for ReadExportSettings to find.
    root.DeleteNodes(kSettings);
    WriteSettings(root.CreateChild(kSettings), settings);
    return doc.Save(path) ? 0 : 1;
}

int WorkspaceManager::ImportApplicationPart(const Str& file) {
    WXmlDoc doc;
    if (!OpenWithoutChanges(WorkspaceFile(file), doc)) return 1;
    const WXmlNode part = doc.GetRootNode().GetNode(L"applicationPart");
    if (!part.IsValid()) return 1;
    return ChangeCurrent([&](const WXmlNode& root) {
        // If the new part cannot be inserted, the result is false and ChangeCurrent does not save,
        // so the old part survives on disk.
        root.DeleteNodes(L"applicationPart");
        return root.Graft(part.Clone(true)).IsValid();
    })
               ? 0
               : 1;
}

// Changes and switches

void WorkspaceManager::BeginChange(int, bool) {
    // Only the outermost call takes the lock, and nested calls just count: after two calls, the
    // first EndChange leaves 1 and the second releases the lock. If locking throws, the count
    // stays 0.
    if (!changes) changeLock = std::make_unique<WorkspaceFile::Lock>(GetCurrentWorkspaceFile());
    ++changes;
}
void WorkspaceManager::EndChange(int, bool) {
    // An EndChange without a matching BeginChange is ignored, so the count cannot become negative.
    if (changes > 0 && --changes == 0) changeLock.reset();
}

void WorkspaceManager::Restore() {
    // `previous` is empty until the first switch, because the constructor sets `current` directly.
    // The stored name needs no change here, since SwitchTo writes it only after a success.
    if (!previous.IsEmpty()) SetCurrent(previous);
}

int WorkspaceManager::SwitchTo(const Str& name, int, int) {
    const auto file = FindWorkspaceFile(name);
    if (!file) return 1;
    // The two calls below report failure in opposite ways: WorkSpaceChanging by a value other than
    // 0, WorkSpaceChanged by 0.
    ICmnUI_FrameWrkMgr* const framework = FrameworkManager();
    // The switch fails if the present workspace could not be saved, because its changes would be lost. A
    // write-protected workspace does not prevent the switch: its changes are not meant to be saved.
    isUnsaved =
        framework && framework->WorkSpaceChanging(1, 0) != 0 && !IsProtected(GetCurrentWorkspaceFile());
    if (isUnsaved) return 1;
    // Comes before WorkSpaceChanged, so that during that call GetCurrent gives the new name and
    // Restore can return to the former one.
    SetCurrent(name);
    // On failure, the framework has already restored the former workspace.
    if (framework && framework->WorkSpaceChanged(0, 1) == 0) return 1;
    // Written last, so that after a failed switch the next start still uses the former workspace.
    WriteTextFile(programFolder + kCurrentWorkspaceFile, GetCurrent());
    if (options.onSwitched) options.onSwitched();
    return 0;
}

void WorkspaceManager::OnSwitchFailed(const Str& name) {
    // Names the workspace that caused the failure: the present one if it could not be saved,
    // otherwise the requested one.
    TmsComponent::MessageMgr::ShowWarning(
        Str::FormatTexts(Framework::Resources::GetString(isUnsaved ? L"tmsfrmwk_workspace_unsaved"
                                                                   : L"tmsfrmwk_workspace_unopened")
                             .c_str(),
                         {isUnsaved ? GetCurrent() : name}));
}

int WorkspaceManager::CreateWorkspace(const Str& name, const Str& base,
                                      const TmsUtils::MultiLanguageString& displayName,
                                      const TmsUtils::MultiLanguageString& description) {
    // Never overwrites a workspace that has content; an empty file does not block its name.
    if (!IsWorkspaceName(name) || HasContent(FileOf(name))) return 1;
    WXmlDoc doc;
    if (base.IsEmpty()) {
        doc.LoadFromNode(doc.CreateNode(L"workspace"));
    } else {
        const auto source = FindWorkspaceFile(base);
        if (!source || !Open(*source, doc)) return 1;
    }
    const WXmlNode root = doc.GetRootNode();
    // A copied document still has the texts and export settings of `base`. They would otherwise
    // remain beside the new ones.
    for (const wchar_t* const element : {L"displayName", L"description", kSettings})
        root.DeleteNodes(element);
    root.Attribute(L"@format").SetInt(1);
    root.Attribute(L"@name").SetString(name);
    WriteTexts(root, L"displayName", displayName);
    WriteTexts(root, L"description", description);
    // The document, copied from `base`, already lists the workspaces from which `base` was made. Puts `base`
    // at the front of that list.
    if (!base.IsEmpty()) {
        // If B is made from A, and A was made from Default, the list in B reads A, Default.
        const WXmlNode basedOn = doc.CreateNode(L"basedOn");
        basedOn.Attribute(L"@name").SetString(base);
        const WXmlNode next = root.GetNode(L"basedOn");
        next.IsValid() ? root.Graft(basedOn, next) : root.Graft(basedOn);
    }
    // The folder must exist before the document can be saved into it.
    TmsKernel::CreateFolders((programFolder + name).AsView());
    // If `base` is empty, the new workspace contains no changes of the user yet. A power cut could then
    // destroy nothing of value, so saving does not wait for the disk.
    const TmsKernel::QuickWrites quickWrites(base.IsEmpty());
    return doc.Save(FileOf(name)) ? 0 : 1;
}

// Texts

Str WorkspaceManager::ReadText(const Str& workspace, const wchar_t* element) {
    const auto file = FindWorkspaceFile(workspace);
    WXmlDoc doc;
    if (!file || !OpenWithoutChanges(*file, doc)) return {};
    TmsUtils::MultiLanguageString texts;
    for (const WXmlNode& node : doc.GetRootNode().GetNodes(element))
        texts.SetLangString(node.Attribute(L"@lang").GetString(), node.GetValue());
    return texts.GetLangString(CurrentLanguage());
}

Str WorkspaceManager::GetDescription(const Str& workspace) { return ReadText(workspace, L"description"); }

Str WorkspaceManager::GetWorkspaceDisplayName(const Str& name) {
    const Str text = ReadText(name, L"displayName");
    // Returns a text that the workspace really has, or the empty text of an unknown workspace.
    // What remains is a workspace without a text or with the untranslated text "Default".
    if (!FindWorkspaceFile(name) || (!text.IsEmpty() && text != kFirstWorkspace)) return text;
    const Str first = name == kFirstWorkspace ? Framework::Resources::GetString(kFirstWorkspaceText) : Str();
    // A workspace "Foo" without a text is shown as "Foo". "Default" is shown with the text from
    // the resources, or under its own name if there is none.
    return first.IsEmpty() ? name : first;
}

bool WorkspaceManager::GetWorkspaceNameFromDisplayName(const Str& text, Str& name) {
    for (const WorkspaceFile& file : GetWorkspaceFiles()) {
        // Loads a document for each workspace until one matches. If several have the same display
        // name, the first in the sorted list wins; without a match, `name` stays unchanged.
        if (GetWorkspaceDisplayName(file.name) != text) continue;
        name = file.name;
        return true;
    }
    return false;
}

bool WorkspaceManager::GetBaseValue(const Str& name, Str& value) {
    // Accepts an internal name or a display name. The internal name takes precedence if the text
    // could be either.
    if (!FindWorkspaceFile(name)) return GetWorkspaceNameFromDisplayName(name, value);
    value = name;
    return true;
}

Str WorkspaceManager::GetFilesFolder() {
    const Str remembered = ReadTextFile(programFolder + kFilesFolderFile);
    return remembered.IsEmpty() ? BOXIDGetUserProductDir() : remembered;
}

void WorkspaceManager::RememberFilesFolder(const Str& folder) {
    // Storing an empty text makes GetFilesFolder return the product folder again.
    WriteTextFile(programFolder + kFilesFolderFile, folder);
}
