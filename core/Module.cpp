/*
 * Registers this DLL with MFC and the language service, loads the DLL with the localized texts on
 * request, and keeps its handle for TmsFrmWkGetResInstance, which returns null until
 * DllInitLangRes has succeeded.
 */
#include "core/Module.h"

#include "platform/kernel/modules.h"
#include "platform/mfc/window.h"
#include "platform/resources.h"
#include "platform/utils/services.h"

namespace {

AFX_EXTENSION_MODULE extensionModule;
HINSTANCE resources = nullptr;

}  // namespace

extern "C" BOOL DllMain(HINSTANCE module, DWORD reason, void*) {
    if (reason == DLL_PROCESS_ATTACH) {
        if (!AfxInitExtensionModule(extensionModule, module)) return FALSE;
        IGLB_UILanguage::GetInst().RegisterModule(module);
    } else if (reason == DLL_PROCESS_DETACH) {
        AfxTermExtensionModule(extensionModule);
        if (resources) IGLB_UILanguage::GetInst().ReleaseModule(resources);
    }
    return TRUE;
}

int DllInitLangRes() {
    // The handle also tells that the work is done. After a failed load it is still null, so the
    // next call tries again.
    if (resources) return 1;
    resources = IGLB_UILanguage::GetInst().LoadLocalizedModule(CMNUIGetFrameworkIntlDll(), &extensionModule);
    if (!resources) return 0;
    new CDynLinkLibrary(extensionModule);  // the module state owns it
    Framework::Resources::AddLegacyComponent(L"TmsFrmWk", resources);
    return 1;
}

HINSTANCE TmsFrmWkGetResInstance() { return resources; }

const wchar_t* CMNUIGetFrameworkIntlDll() { return L"TMSFRMWKINTL.DLL"; }

void CMNUIInitFrameworkModule() {
    // A module that shares the application's state needs no further entry in the list that MFC
    // searches for resources.
    if (AfxGetModuleState() != AfxGetAppModuleState()) new CDynLinkLibrary(extensionModule);
}

// Returns a reference, so callers can both read and set the pointer.
AFX_MODULE_STATE*& TmsFrmWk::HostModuleState() {
    static AFX_MODULE_STATE* state = nullptr;
    return state;
}

CWnd*& TmsFrmWk::GetLastMessageFrame() {
    static CWnd* frame = nullptr;
    return frame;
}
