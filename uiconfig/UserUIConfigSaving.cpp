// Saves the user's changes, at once or in the background.

#include <map>
#include <set>
#include <thread>

#include "commandbars/BarDataMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "platform/host.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/workspace-parts.h"
#include "platform/xml/content.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/MergeArrangements.h"
#include "uiconfig/MergeBars.h"
#include "uiconfig/ShippedItems.h"
#include "uiconfig/UserUIConfig.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr wchar_t kOneBar[] = L"commandBars/commandBarData[@guid='%s']";

// Whether merely showing a bar can add this attribute with this value to the user's UI document. If so, the
// attribute alone does not prove that the user has changed the bar.
bool IsAddedByShowing(const Str& attribute, const Str& value) {
    constexpr wchar_t unlimitedWidth[] = L"2147483647";
    return attribute == L"type" || attribute == L"dock" || (attribute == L"itemFace" && value == L"notSet") ||
           (attribute == L"floatWidth" && value == unlimitedWidth) ||
           (attribute == L"userCreated" && value == L"false");
}

// Whether a bar in the user's UI document contains no changes to the shipped bar. The user's "commandBarData"
// and its child elements may lack attributes of the shipped bar. This is no change, because the shipped
// attributes are then used.
bool IsEquivalent(const WXmlNode& users, const WXmlNode& shipped, int depth = 0) {
    if (depth > 1 && users.GetXml() == shipped.GetXml()) return true;  // most elements are the same
    if (users.GetName() != shipped.GetName()) return false;
    for (const WXmlNode& attribute : users.GetNodes(L"@*")) {
        const Str name = attribute.GetName(), value = attribute.GetValue();
        if (IsRecordWithoutChanges(name, value)) continue;
        const WXmlValueAccessor other = shipped.Attribute((L"@" + name).c_str());
        if (other.Exists() && other.GetString() == value) continue;
        const bool isList = users.GetName() != L"item";
        if (!isList || (other.Exists() && name != L"dock") || !IsAddedByShowing(name, value)) return false;
    }
    if (depth > 1)
        for (const WXmlNode& attribute : shipped.GetNodes(L"@*"))
            if (!IsRecordWithoutChanges(attribute.GetName(), attribute.GetValue()) &&
                !users.Attribute((L"@" + attribute.GetName()).c_str()).Exists())
                return false;
    const WXmlNodeList own = users.GetNodes(L"*"), theirs = shipped.GetNodes(L"*");
    if (!own.Count() && !depth) return true;
    if (own.Count() != theirs.Count()) return false;
    if (!own.Count()) return users.GetValue() == shipped.GetValue();
    for (size_t i = 0; i < own.Count(); ++i)
        if (!IsEquivalent(own[i], theirs[i], depth + 1)) return false;
    return true;
}

bool AreEqual(const WXmlNode& a, const WXmlNode& b) {
    return a.GetXml() == b.GetXml() ||
           (a.GetName() == L"commandBarData" && IsEquivalent(a, b) && IsEquivalent(b, a));
}

// The entries of a list in the user's UI document, by element name and id. A shortcut has no id, so its keys
// are used instead: if two programs have assigned the same keys, merging keeps only one of the shortcuts.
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

// Merges the list `theirs`, which another program has saved, into `ours`. Entries that only the other program
// has changed since `lastSaved` are taken over. Bars that both programs have changed are merged if possible.
// If one of the programs has no such list, and the merged list has no entries, the merged list is removed
// from `parent`.
void MergeList(const WXmlNode& parent, WXmlNode ours, const WXmlNode& lastSaved, const WXmlNode& theirs,
               const WXmlDoc& application) {
    const bool bothHaveIt = ours.IsValid() && theirs.IsValid();
    if (!ours.IsValid()) ours = parent.Graft(theirs.Clone(false));
    Entries mine = EntriesOf(ours), before = EntriesOf(lastSaved), others = EntriesOf(theirs), all = mine;
    all.insert(others.begin(), others.end());
    for (const auto& [name, entries] : all) {
        const auto &own = mine[name], &former = before[name], &other = others[name];
        const auto areEqual = [](const auto& a, const auto& b) {
            return std::equal(a.begin(), a.end(), b.begin(), b.end(), AreEqual);
        };
        const auto first = [](const auto& nodes) { return nodes.empty() ? WXmlNode() : nodes.front(); };
        const Str kind = entries.front().GetName();
        if (kind == L"table" || kind == L"replaced") {  // a list of shortcuts
            MergeList(ours, first(own), first(former), first(other), application);
        } else if (areEqual(own, other)) {
            continue;
        } else if (areEqual(own, former)) {
            for (const WXmlNode& entry : own) entry.Prune();
            for (const WXmlNode& entry : other) ours.Graft(entry.Clone(true));
        } else if (kind == L"commandBarData" && !own.empty() && !other.empty()) {
            const WXmlNode before = former.empty() ? application.GetRootNode().GetNode(WXPath::Format(
                                                         kOneBar, first(own).Attribute(L"@guid").GetString()))
                                                   : first(former);
            if (before.IsValid() && !before.Attribute(L"@isReplaced").GetBool())
                MergeBars(first(own), before, first(other));
        }
    }
    if (!bothHaveIt && !ours.DoesNodeExist(L"*")) ours.Prune();
}

// Merges the changes that another program has written to `file` since `lastSaved` into `ours`. This includes
// the record of applied add-ons, otherwise an add-on whose changes were merged would be applied again.
void MergeChangesOfOtherPrograms(const WXmlDoc& ours, const WXmlDoc& lastSaved, const WorkspaceFile& file,
                                 const WXmlDoc& application) try {
    WXmlDoc written;
    if (!file.LoadUIConfigIntoXML(written)) return;
    const WXmlNode root = ours.GetRootNode();
    for (const wchar_t* list :
         {L"items", L"commandBars", L"shortcutKeyTables", L"modifierKeyTables", L"Addons"})
        MergeList(root, root.GetNode(list), lastSaved.GetRootNode().GetNode(list),
                  written.GetRootNode().GetNode(list), application);
    MergeArrangements(ours, lastSaved, written);
} catch (const Str&) {  // if the file is damaged, `Write` replaces it
}

bool RenameIfDamaged(const WorkspaceFile& file) {
    const auto info = TmsKernel::GetFileInfo(file.GetPath().AsView());
    if (!info || info->isFolder) return false;
    try {
        WXmlDoc read;
        file.LoadFile(read);
        return false;
    } catch (const Str&) {
        return !TmsUtils::RenameUnusableFile(file).IsEmpty();
    }
}

}  // namespace

// One save of the user's document. Holds all it needs, so that the slow part can run on another thread.
struct WUserUIConfig::Writing {
    explicit Writing(const WorkspaceFile& file) : file(file) {}
    ~Writing() {
        if (thread.joinable()) thread.join();
    }
    Writing(const Writing&) = delete;
    Writing& operator=(const Writing&) = delete;
    bool Prepare();  // false: nothing to write, or failed
    void Write();    // the caller has to hold the lock of the file

    WorkspaceFile file;
    std::string text;
    std::vector<Str> temporaryBars;
    size_t state = 0;  // hash of `text` and `temporaryBars`, which tells whether anything has changed
    WXmlDoc application;
    // The document as last read from `file`, or saved to `file`, by this program. Empty if this program last
    // used another file.
    WXmlDoc lastSaved;
    WXmlDoc ours;  // the document of this program, without changes of other programs
    FILETIME writtenAt;
    bool isWritten = false;
    std::thread thread;

private:
    // Removes temporary bars, and bars that the user has not changed. Showing a bar copies it to the
    // document, and the copy would hide changes of the next release.
    void RemoveUnchangedBars() const;
    bool IsDeleted() const;  // whether another program has deleted the workspace's folder
};

void WUserUIConfig::Writing::RemoveUnchangedBars() const {
    for (const WXmlNode& bar : ours.GetRootNode().GetNodes(L"commandBars/*")) {
        const Str guid = bar.Attribute(L"@guid").GetString();
        const WXmlNode shipped = application.GetRootNode().GetNode(WXPath::Format(kOneBar, guid));
        const bool isTemporary = std::ranges::find(temporaryBars, guid) != temporaryBars.end();
        if (isTemporary || (shipped.IsValid() && IsEquivalent(bar, shipped))) bar.Prune();
    }
}

bool WUserUIConfig::Writing::IsDeleted() const {
    const Str folder = SystemIO::Path::GetFolderName(file.GetPath());
    return lastSaved.IsLoaded() && !SystemIO::File::Exists(folder) &&
           SystemIO::File::Exists(SystemIO::Path::GetFolderName(folder));
}

bool WUserUIConfig::Writing::Prepare() {
    TmsUtils::Stream stream = TmsUtils::Stream::FromMemory(std::move(text));
    if (!ours.Load(stream)) return false;
    RemoveUnchangedBars();
    RecordShippedItems(ours, application);
    // If another program has deleted the workspace, it is created again only for new changes. Without new
    // changes, the document counts as written.
    isWritten = IsDeleted() &&
                TmsXml::ToSavedText(ours.GetRootNode()) == TmsXml::ToSavedText(lastSaved.GetRootNode());
    return !isWritten;
}

void WUserUIConfig::Writing::Write() {
    WXmlDoc stored = ours;
    if (lastSaved.IsLoaded() && !TmsUtils::HasUIConfig(file, lastSaved)) {
        stored = WXmlDoc();
        stored.LoadFromNode(ours.GetRootNode());
        MergeChangesOfOtherPrograms(stored, lastSaved, file, application);
    }
    isWritten = file.SaveUIConfigFromXML(stored);
    // If the file was damaged since it was last read or saved, replaces it with this program's document.
    if (!isWritten && lastSaved.IsLoaded() && RenameIfDamaged(file))
        isWritten = file.SaveUIConfigFromXML(stored);
    writtenAt = SystemIO::File::GetLastWriteTime(file.GetPath());
}

WUserUIConfig::WUserUIConfig(_ICmnUI_FrameWrkMgr* frameworkManager) : frameworkManager(frameworkManager) {}
WUserUIConfig::~WUserUIConfig() = default;

bool WUserUIConfig::Save() {
    FinishWriting();
    std::unique_ptr<Writing> next = PrepareWriting();
    const Str& path = next->file.GetPath();
    if (next->state == savedState && path == lastSavedPath &&
        savedAt == SystemIO::File::GetLastWriteTime(path))
        return true;
    saving = 1;
    TmsPlatform::Guarded([&] {
        if (next->Prepare()) {
            const WorkspaceFile::Lock lock(next->file);
            next->Write();
        }
    });
    const bool isSaved = next->isWritten;
    writing = std::move(next);
    FinishWriting();
    saving = 0;
    return isSaved;
}

void WUserUIConfig::SaveInBackground(const std::function<void()>& storeArrangement) {
    const bool isEdited = TmsXml::GetContentVersion(doc) != lastChange;
    // `isEdited` must be determined before this call, because the call changes the content version even if
    // the layout is the same. Whether the layout has changed is found out below, by comparing hashes.
    storeArrangement();
    lastChange = TmsXml::GetContentVersion(doc);
    const size_t arrangement =
        std::hash<std::string>()(TmsXml::ToSavedText(doc.GetRootNode().GetNode(L"states")));
    if (std::exchange(lastArrangement, arrangement) == arrangement && !isEdited) return;
    FinishWriting();
    std::unique_ptr<Writing> next = PrepareWriting();
    if (next->state == savedState) return;
    writing = std::move(next);
    writing->thread = std::thread([job = writing.get()] {
        TmsPlatform::Guarded([job] {
            if (job->Prepare()) TmsUtils::TryRunLocked(job->file, [job] { job->Write(); });
        });
    });
}

std::unique_ptr<WUserUIConfig::Writing> WUserUIConfig::PrepareWriting() {
    auto prepared =
        std::make_unique<Writing>(frameworkManager->GetWorkspaceManagerCore()->GetCurrentWorkspaceFile());
    prepared->text = TmsXml::ToSavedText(doc.GetRootNode());
    // Temporary bars, such as that of an open menu, are in the document, too, but must not be saved.
    if (WCmnUI_BarDataMgr* const bars = frameworkManager->GetBarDataMgr())
        prepared->temporaryBars = bars->GetTemporaryBarGuids();
    prepared->state = std::hash<std::string>()(prepared->text);
    for (const Str& bar : prepared->temporaryBars)
        prepared->state = prepared->state * 31 + std::hash<Str>()(bar);
    prepared->application = GetAppDocument();
    if (prepared->file.GetPath() == lastSavedPath) prepared->lastSaved = lastSaved;
    return prepared;
}

void WUserUIConfig::FinishWriting() {
    const std::unique_ptr<Writing> done = std::move(writing);
    if (!done) return;
    if (done->thread.joinable()) done->thread.join();
    if (!done->isWritten) {
        lastChange = 0;  // lets SaveInBackground try again even if nothing else changes
        return;
    }
    lastSaved = done->ours;
    lastSavedPath = done->file.GetPath();
    savedState = done->state;
    savedAt = done->writtenAt;
}

WXmlNode WUserUIConfig::GetSavedRoot() {
    FinishWriting();
    return lastSaved.GetRootNode();
}

void WUserUIConfig::RememberFirstArrangement(const std::function<void()>& storeArrangement) {
    if (GetSavedRoot().DoesNodeExist(L"states")) return;
    storeArrangement();
    if (const WXmlNode states = doc.GetRootNode().GetNode(L"states"); states.IsValid())
        lastSaved.GetRootNode().Graft(states.Clone(true));
}

void WUserUIConfig::SetLastSaved(const WXmlDoc& document) {
    lastSaved = document;
    savedState = 0;
    lastSavedPath = frameworkManager->GetWorkspaceManagerCore()->GetCurrentWorkspaceFile().GetPath();
}

// Makes the entry in `lastSaved` differ from the same entry in `doc`. The next save then treats the entry as
// changed by this program, and does not replace it with another program's version.
void WUserUIConfig::MarkAsChanged(const WXPath& entry) {
    FinishWriting();
    lastSaved.GetRootNode().EnsureDescendantExists(entry).Attribute(L"@isReplaced").SetBool(true);
    savedState = 0;
}
