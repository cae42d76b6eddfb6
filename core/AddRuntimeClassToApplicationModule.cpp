#include "core/AddRuntimeClassToApplicationModule.h"

#include <algorithm>

namespace Framework {
namespace {

// Returns the runtime classes of the module. If its own list is empty, the classes may be in `m_libraryList`,
// in an entry for the module itself. This entry has the module's own handle.
std::vector<const CRuntimeClass*> ClassesOf(const AFX_MODULE_STATE& state) {
    std::lock_guard lock(AfxGlobalLock());
    if (!state.m_classList.empty()) return state.m_classList;
    const auto own = std::find_if(
        state.m_libraryList.begin(), state.m_libraryList.end(),
        [&](const auto* library) { return library->m_hModule == state.m_hCurrentInstanceHandle; });
    return own == state.m_libraryList.end() ? std::vector<const CRuntimeClass*>() : (*own)->m_classList;
}

}  // namespace

CDynLinkLibrary* CAddRuntimeClassToApplicationModule::AddRuntimeClassToApplicationModule(
    AFX_MODULE_STATE* target) {
    if (!target || target == AfxGetModuleState()) return nullptr;
    const auto classes = ClassesOf(*target);
    if (classes.empty()) return nullptr;
    auto* library = new CDynLinkLibrary(target->m_hCurrentInstanceHandle, target->m_hCurrentResourceHandle);
    std::lock_guard lock(AfxGlobalLock());
    if (library->m_classList.empty()) library->m_classList = classes;
    return library;
}

}  // namespace Framework
