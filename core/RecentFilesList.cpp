#include "core/RecentFilesList.h"

#include <algorithm>

#include "binding/IDataContext.h"
#include "core/HostDependencies.h"
#include "core/IFrameWrkMgr.h"
#include "core/PrefObject.h"

namespace {

using Str = TmsStringT<wchar_t>;

CAppPrefObject<Str> recentFiles(L"Framework", L"RecentFiles", Str());

// The separator of the stored list never stands in a path.
Str Encode(const Str& path) {
    Str encoded = path;
    return encoded.Replace(L"|", L"%7C");
}

}  // namespace

RecentFilesList::RecentFilesList(ICmnUI_FrameWrkMgr* manager, int maxCount)
    : files(TmsUtils::String::Split(recentFiles.Get(), L"|", false, true)), manager(manager), maxCount(maxCount) {}

int RecentFilesList::GetFileIndex(const Str& path) {
    if (path.IsEmpty()) return -1;
    const Str wanted = Encode(path);
    const auto found = std::find_if(files.begin(), files.end(), [&](const Str& file) { return file.CompareNoCase(wanted.AsView()) == 0; });
    return found == files.end() ? -1 : static_cast<int>(found - files.begin());
}

Str RecentFilesList::GetFileName(int index) { return index >= 0 && index < GetCount() ? files[index] : Str(); }

bool RecentFilesList::Erase(const Str& path) {
    return std::erase_if(files, [&](const Str& file) { return file.CompareNoCase(path.AsView()) == 0; }) > 0;
}

bool RecentFilesList::RemoveFile(const Str& path) {
    if (!Erase(Encode(path))) return false;
    OnFileListChanged();
    return true;
}

void RecentFilesList::AddFile(const Str& path) {
    if (path.IsEmpty() || INIIsDiscoveryFile(path)) return;
    const Str encoded = Encode(path);
    Erase(encoded);
    files.insert(files.begin(), encoded);
    if (GetCount() > maxCount) files.resize(maxCount);
    OnFileListChanged();
}

void RecentFilesList::ReplaceRecentFile(const Str& oldPath, const Str& newPath) {
    const int index = GetFileIndex(oldPath);
    if (index < 0) return;
    files[index] = Encode(newPath);
    OnFileListChanged();
}

void RecentFilesList::RemoveAll() {
    files.clear();
    OnFileListChanged();
}

void RecentFilesList::OnFileListChanged() {
    Str joined;
    for (const Str& file : files) {
        if (!joined.IsEmpty()) joined += L"|";
        joined += file;
    }
    recentFiles.Set(joined);
    IDataContext* context = manager ? manager->GetDataContext() : nullptr;
    if (const auto& changed = TmsFrmWk::WelcomeScreenDependencyStore().onRecentFilesChanged) changed(context, true);
    if (!context) return;
    if (IDataSource* frame = context->HasDataSource(L"FrameWndDataSource")) frame->UpdateListeners(L"RecentFilesList");
}
