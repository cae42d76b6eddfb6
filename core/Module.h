#pragma once
// The framework's own texts and icons, and the module state of the program that uses it.

#include "platform/kernel/types.h"

class AFX_MODULE_STATE;
class CWnd;

int DllInitLangRes();  // 0: the texts and icons are missing
HINSTANCE TmsFrmWkGetResInstance();
const wchar_t* CMNUIGetFrameworkIntlDll();

namespace TmsFrmWk {
AFX_MODULE_STATE*& HostModuleState();  // recorded when the first framework manager starts
}  // namespace TmsFrmWk

// Called by programs that use this library, never by the library itself.
void CMNUIInitFrameworkModule();  // for modules of the host that have their own module state
namespace TmsFrmWk {
CWnd*& GetLastMessageFrame();  // null, unless the program sets it
}
