#pragma once

#include "platform/utils/workspace.h"

namespace TmsUtils {

// All but the user's changes, which may be damaged then; as quick with many of them as with none. Answers and
// throws as `WorkspaceFile::LoadFile` does.
bool LoadWithoutUIConfig(const WorkspaceFile& file, WXmlDoc& doc);

bool HasUIConfig(const WorkspaceFile& file, const WXmlDoc& doc);  // word for word

}  // namespace TmsUtils
