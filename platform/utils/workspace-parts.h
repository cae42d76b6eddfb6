#pragma once

#include <functional>

#include "platform/utils/workspace.h"

namespace TmsUtils {

// Loads a workspace file without the user's changes. These are skipped without being parsed, so they may even
// be damaged. Returns and throws like WorkspaceFile::LoadFile.
bool LoadWithoutUIConfig(const WorkspaceFile& file, WXmlDoc& doc);

// Whether the file has a format that only a later version of the program can read.
bool HasNewerFormat(const WorkspaceFile& file);
// Whether there is a file that must not be replaced, because it may be intact: only a later version of the
// program can read it, or this user may not read it.
bool MustNotBeReplaced(const WorkspaceFile& file);

// Locks the workspace against other programs and threads, and calls `work`. False: the lock is not
// available, and `work` was not called. Exceptions of `work` are passed on.
bool TryRunLocked(const WorkspaceFile& file, const std::function<void()>& work);

// Renames a file that cannot be used; `why` becomes a part of its name. Returns the new path, or an empty
// text if the file cannot be renamed or must not be replaced.
TmsStringT<wchar_t> RenameUnusableFile(const WorkspaceFile& file, const wchar_t* why = L"damaged");

// Whether the user's changes in the file are word for word those in `doc`.
bool HasUIConfig(const WorkspaceFile& file, const WXmlDoc& doc);

}  // namespace TmsUtils
