#pragma once

#include <functional>

#include "platform/utils/workspace.h"

namespace TmsUtils {

// All but the user's changes, which may be damaged then; as quick with many of them as with none. Answers and
// throws as `WorkspaceFile::LoadFile` does.
bool LoadWithoutUIConfig(const WorkspaceFile& file, WXmlDoc& doc);

// It is whole, but only a later version of the program can read it.
bool HasNewerFormat(const WorkspaceFile& file);
// There is one that may be whole, but only a later version can read it, or somebody who is allowed to.
bool IsForOthers(const WorkspaceFile& file);

// False, with nothing done, while another program or thread is at the workspace. `work` may throw.
bool UseUnlessBusy(const WorkspaceFile& file, const std::function<void()>& work);

// Under a name that says why, and where it stands now; empty when it cannot be moved, or is for others.
TmsStringT<wchar_t> SetAside(const WorkspaceFile& file, const wchar_t* why = L"damaged");

bool HasUIConfig(const WorkspaceFile& file, const WXmlDoc& doc);  // word for word

}  // namespace TmsUtils
