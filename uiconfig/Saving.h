#pragma once

#include "platform/utils/string.h"

class _ICmnUI_FrameWrkMgr;

// For steps that would lose what is not stored. False: it could not be written, and the user was told so.
bool SaveOrTell(_ICmnUI_FrameWrkMgr& frameworkManager);          // with the arrangement on the screen
bool SaveDocumentOrTell(_ICmnUI_FrameWrkMgr& frameworkManager);  // the user's document as it is
bool TellUnsaved(const TmsStringT<wchar_t>& path);               // false

const TmsStringT<wchar_t>& GetLastLoadError();  // what `ShowLoadError` said
