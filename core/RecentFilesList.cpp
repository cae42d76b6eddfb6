/*
 * Keeps a list of paths, newest first, in memory and in one preference that other programs may
 * change too. AddFile, RemoveFile and ReplaceRecentFile first take over such changes, then edit
 * `files`, and finish with OnFileListChanged, which stores and announces the list. The queries use
 * only the copy in memory. Paths are compared without regard to case.
 */
#include "core/RecentFilesList.h"

#include <algorithm>
#include <regex>

#include "binding/IDataContext.h"
#include "core/HostDependencies.h"
#include "core/IFrameWrkMgr.h"
#include "core/PrefObject.h"
#include "datasources/FrameWndDataSource.h"
#include "platform/utils/services.h"
#include "platform/utils/text.h"

namespace {

using Str = TmsStringT<wchar_t>;

CAppPrefObject<Str> recentFiles(L"Framework", L"RecentFiles", Str());

// The list is stored as one text, with "|" between the paths. Encode writes a "|" within a path as "%7C", a
// "%7C" as "%257C", a "%257C" as "%25257C", and so on. Decode reverses this.
Str Encode(const Str& path) {
    // The existing escapes have to be handled before "|". In the other order, "a|b" would become
    // "a%7Cb" and then "a%257Cb".
    static const std::wregex escaped(L"%((25)*7C)");
    return Str(std::regex_replace(path.ToStdString(), escaped, L"%25$1")).Replace(L"|", L"%7C");
}
Str Decode(Str path) {
    static const std::wregex escapedTwice(L"%25((25)*7C)");
    // Here "|" is restored first; otherwise "%257C" would turn into "%7C" and then into "|".
    return std::regex_replace(path.Replace(L"%7C", L"|").ToStdString(), escapedTwice, L"%$1");
}

}  // namespace

RecentFilesList::RecentFilesList(ICmnUI_FrameWrkMgr* manager, int maxCount)
    : manager(manager), maxCount(maxCount) {
    Read();
}

void RecentFilesList::Read() {
    files.clear();
    // Split before decoding, because a decoded path may contain "|".
    for (const Str& path : TmsUtils::String::Split(recentFiles.Get(), L"|", false, true))
        files.push_back(Decode(path));
}

void RecentFilesList::ReadChangesOfOtherPrograms() {
    if (recentFiles.Reload()) Read();
}

int RecentFilesList::GetFileIndex(const Str& path) {
    if (path.IsEmpty()) return -1;
    const auto found =
        std::find_if(files.begin(), files.end(), [&](const Str& file) { return EqualsNoCase(file, path); });
    return found == files.end() ? -1 : static_cast<int>(found - files.begin());
}

Str RecentFilesList::GetFileName(int index) {
    return index >= 0 && index < GetCount() ? files[index] : Str();
}

bool RecentFilesList::Erase(const Str& path) {
    return std::erase_if(files, [&](const Str& file) { return EqualsNoCase(file, path); }) > 0;
}

bool RecentFilesList::RemoveFile(const Str& path) {
    ReadChangesOfOtherPrograms();
    if (!Erase(path)) return false;
    OnFileListChanged();
    return true;
}

void RecentFilesList::AddFile(const Str& path) {
    if (path.IsEmpty() || INIIsDiscoveryFile(path)) return;
    ReadChangesOfOtherPrograms();
    // A path that is already listed moves to the front instead of appearing twice.
    Erase(path);
    files.insert(files.begin(), path);
    if (GetCount() > maxCount) files.resize(maxCount);
    OnFileListChanged();
}

void RecentFilesList::ReplaceRecentFile(const Str& oldPath, const Str& newPath) {
    ReadChangesOfOtherPrograms();
    // Looked up after the reload, which may rebuild `files` and shift the indices.
    const int index = GetFileIndex(oldPath);
    if (index < 0) return;
    files[index] = newPath;
    OnFileListChanged();
}

void RecentFilesList::RemoveAll() {
    // Needs no reload, as the result is empty either way.
    files.clear();
    OnFileListChanged();
}

void RecentFilesList::OnFileListChanged() {
    Str joined;
    for (const Str& file : files) {
        if (!joined.IsEmpty()) joined += L"|";
        joined += Encode(file);
    }
    recentFiles.Set(joined);
    // Set alone would leave the writing for later, and another program could change the stored
    // list in between.
    recentFiles.Save();
    IDataContext* context = manager ? manager->GetDataContext() : nullptr;
    if (const auto& changed = TmsFrmWk::WelcomeScreenDependencyStore().onRecentFilesChanged)
        changed(context, true);
    // The callback above also runs without a context, but the data source can only be reached
    // through one.
    if (!context) return;
    if (auto* frame = dynamic_cast<FrameWndDataSource*>(context->HasDataSource(L"FrameWndDataSource")))
        frame->InvalidateRecentFiles();
}
