/*
 * Declares a list of recent files that works on a copy in memory and refreshes it from the stored
 * list before adding, removing or replacing a path.
 */
#pragma once

#include <vector>

#include "core/IRecentFilesList.h"

class ICmnUI_FrameWrkMgr;

// Every change is stored and announced at once.
class RecentFilesList : public IRecentFilesList {
public:
    RecentFilesList(ICmnUI_FrameWrkMgr* manager, int maxCount);

    // Returns -1 if the path is empty or not listed.
    int GetFileIndex(const TmsStringT<wchar_t>& path) override;
    TmsStringT<wchar_t> GetFileName(int index) override;
    int GetCount() override { return static_cast<int>(files.size()); }
    bool RemoveFile(const TmsStringT<wchar_t>& path) override;
    void AddFile(const TmsStringT<wchar_t>& path) override;
    void ReplaceRecentFile(const TmsStringT<wchar_t>& oldPath, const TmsStringT<wchar_t>& newPath) override;
    void RemoveAll() override;

private:
    void Read();
    void ReadChangesOfOtherPrograms();
    bool Erase(const TmsStringT<wchar_t>& path);
    void OnFileListChanged();

    std::vector<TmsStringT<wchar_t>> files;
    ICmnUI_FrameWrkMgr* manager;
    // Applied only by AddFile; a longer stored list is read in full.
    int maxCount;
};
