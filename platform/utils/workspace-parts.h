#pragma once

#include <functional>

#include "platform/utils/workspace.h"

namespace TmsUtils {

// Loads a workspace file without the user's changes. It takes the same time however many changes there are,
// and they may even be damaged. Returns and throws like WorkspaceFile::LoadFile.
bool LoadWithoutUIConfig(const WorkspaceFile& file, WXmlDoc& doc);

// Whether the file is intact, but has a format that only a later version of the program can read.
bool HasNewerFormat(const WorkspaceFile& file);
// Whether there is a file that must not be replaced, because it may be intact: only a later version of the
// program can read it, or this user has no right to.
bool MustNotBeReplaced(const WorkspaceFile& file);

// Calls `work` while no other program or thread can use the workspace. False: one does already, and `work`
// was not called. Exceptions of `work` are passed on.
bool UseUnlessBusy(const WorkspaceFile& file, const std::function<void()>& work);

// Renames a file that cannot be used; `why` becomes a part of its name. Returns the new path. Empty: the file
// cannot be renamed, or MustNotBeReplaced.
TmsStringT<wchar_t> SetAside(const WorkspaceFile& file, const wchar_t* why = L"damaged");

// Whether the user's changes in the file are word for word those in `doc`.
bool HasUIConfig(const WorkspaceFile& file, const WXmlDoc& doc);

}  // namespace TmsUtils
