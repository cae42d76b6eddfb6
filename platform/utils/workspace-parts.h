#pragma once

#include <functional>

#include "platform/utils/workspace.h"

namespace TmsUtils {

// Loads a workspace file without the user's changes. These are skipped without being parsed, so they may even
// be damaged. Returns and throws like WorkspaceFile::LoadFile.
bool LoadWithoutUIConfig(const WorkspaceFile& file, WXmlDoc& doc);

// Whether the file has a format that only a later version of the program can read.
bool HasNewerFormat(const WorkspaceFile& file);
// Whether the file exists and may be undamaged, although this program cannot read it: the file has the format
// of a later version, or the user lacks the permission to read it. Such a file must not be replaced.
bool MustNotBeReplaced(const WorkspaceFile& file);

// Locks the workspace against other programs and threads, and calls `work`. False: the lock is not
// available, and `work` was not called. Exceptions of `work` are passed on.
bool TryRunLocked(const WorkspaceFile& file, const std::function<void()>& work);

// Renames a workspace file that cannot be used, so that a new file can take its place. `why` becomes a part
// of the new name. Returns the new path, or an empty text if the file was not renamed: either renaming has
// failed, or MustNotBeReplaced is true for the file.
TmsStringT<wchar_t> RenameUnusableFile(const WorkspaceFile& file, const wchar_t* why = L"damaged");

// Whether the user's changes in the file are word for word those in `doc`.
bool HasUIConfig(const WorkspaceFile& file, const WXmlDoc& doc);

}  // namespace TmsUtils
