/*
 * An interface to a list that callers address by path or by position: GetFileIndex turns a path
 * into the index that GetFileName takes. Adding or removing a file can shift the others, so look
 * up an index again after a change.
 */
#pragma once

#include "platform/utils/files.h"

// The documents opened last, the latest first.
class IRecentFilesList {
public:
    virtual ~IRecentFilesList() = default;
    virtual int GetFileIndex(const TmsStringT<wchar_t>& path) = 0;  // -1: not listed
    virtual TmsStringT<wchar_t> GetFileName(int index) = 0;
    virtual int GetCount() = 0;
    virtual bool RemoveFile(const TmsStringT<wchar_t>& path) = 0;
    virtual void AddFile(const TmsStringT<wchar_t>& path) = 0;
    virtual void ReplaceRecentFile(const TmsStringT<wchar_t>& oldPath,
                                   const TmsStringT<wchar_t>& newPath) = 0;
    virtual void RemoveAll() = 0;
};
