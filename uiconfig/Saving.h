#pragma once

#include "platform/utils/string.h"

class _ICmnUI_FrameWrkMgr;

// To be called before steps that would lose unsaved changes. False: saving has failed, and the user was told.
bool SaveOrTell(_ICmnUI_FrameWrkMgr& frameworkManager);          // including the current layout of windows
bool SaveDocumentOrTell(_ICmnUI_FrameWrkMgr& frameworkManager);  // the user's document as it is
bool TellUnsaved(const TmsStringT<wchar_t>& path);               // shows an error; returns false

const TmsStringT<wchar_t>& GetLastLoadError();  // the text that `ShowLoadError` showed last
