#pragma once

#include "platform/utils/string.h"

class _ICmnUI_FrameWrkMgr;

// False: saving has failed, and an error was shown.
bool SaveOrShowError(_ICmnUI_FrameWrkMgr& frameworkManager);  // including the current layout of windows
// Saves only the document, not the current layout of windows.
bool SaveDocumentOrShowError(_ICmnUI_FrameWrkMgr& frameworkManager);
bool ShowSaveError(const TmsStringT<wchar_t>& path);  // always returns false

const TmsStringT<wchar_t>& GetLastLoadError();  // the text that `ShowLoadError` showed last
