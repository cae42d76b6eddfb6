/*
 * Keeps the list of module states and decides which one each thread works with. AfxClassInit adds
 * a class to the current state, AfxInitExtensionModule copies the unclaimed ones into a record,
 * and a CDynLinkLibrary built from that record offers them to the state that owns it, so the calls
 * must come in this order. AfxTermExtensionModule undoes all three. One global lock guards the
 * shared lists; it is recursive because functions that hold it create or delete objects that lock
 * it again.
 */
#include "platform/mfc/object.h"

#include <algorithm>

namespace {

// Runtime classes are registered during static construction and used until the last static object is
// destroyed. So this object is created on first use and never destroyed.
struct Modules {
    std::recursive_mutex lock;
    std::vector<AFX_MODULE_STATE*> states;
    std::vector<const CRuntimeClass*> claimed;  // classes that belong to an extension module already
};

Modules& GetModules() {
    static Modules& modules = *new Modules;
    return modules;
}

// Null while the thread uses the application's state.
thread_local AFX_MODULE_STATE* current = nullptr;

// The caller must hold the lock. `removed` must not be the same vector as `list`, because it is
// read while `list` is being compacted.
void RemoveClasses(std::vector<const CRuntimeClass*>& list,
                   const std::vector<const CRuntimeClass*>& removed) {
    std::erase_if(list,
                  [&](const CRuntimeClass* cls) { return std::ranges::find(removed, cls) != removed.end(); });
}

}  // namespace

std::recursive_mutex& AfxGlobalLock() { return GetModules().lock; }

AFX_MODULE_STATE::AFX_MODULE_STATE(HINSTANCE instance)
    : m_hCurrentInstanceHandle(instance), m_hCurrentResourceHandle(instance) {
    const std::lock_guard lock(AfxGlobalLock());
    GetModules().states.push_back(this);
}

// Each library's destructor takes the library out of m_libraryList, and that is what ends the
// loop.
AFX_MODULE_STATE::~AFX_MODULE_STATE() {
    const std::lock_guard lock(AfxGlobalLock());
    std::erase(GetModules().states, this);
    while (!m_libraryList.empty()) delete m_libraryList.back();
}

AFX_MODULE_STATE* AfxGetAppModuleState() {
    static AFX_MODULE_STATE& state = *new AFX_MODULE_STATE(nullptr);
    return &state;
}

AFX_MODULE_STATE* AfxGetModuleState() { return current ? current : AfxGetAppModuleState(); }

// The result is never null: a thread without a state of its own gets the application's, so the
// result can be passed back later to restore the lookup.
AFX_MODULE_STATE* AfxSetModuleState(AFX_MODULE_STATE* newState) {
    AFX_MODULE_STATE* former = AfxGetModuleState();
    current = newState;
    return former;
}

CDynLinkLibrary::CDynLinkLibrary(AFX_EXTENSION_MODULE& record, bool system)
    : m_hModule(record.hModule),
      m_hResource(record.hResource ? record.hResource : record.hModule),
      m_bSystem(system),
      m_classList(record.m_classList),
      owner(AfxGetModuleState()) {
    const std::lock_guard lock(AfxGlobalLock());
    // The newest library goes to the front: after A and then B the list is B, A, and lookups try B
    // first.
    owner->m_libraryList.insert(owner->m_libraryList.begin(), this);
}

CDynLinkLibrary::CDynLinkLibrary(HINSTANCE instance, HINSTANCE resources)
    : m_hModule(instance), m_hResource(resources), owner(AfxGetModuleState()) {
    const std::lock_guard lock(AfxGlobalLock());
    owner->m_libraryList.insert(owner->m_libraryList.begin(), this);
}

CDynLinkLibrary::~CDynLinkLibrary() {
    const std::lock_guard lock(AfxGlobalLock());
    std::erase(owner->m_libraryList, this);
}

void AfxClassInit(const CRuntimeClass* newClass) {
    const std::lock_guard lock(AfxGlobalLock());
    auto& list = AfxGetModuleState()->m_classList;
    if (std::ranges::find(list, newClass) == list.end()) list.push_back(newClass);
}

BOOL AfxInitExtensionModule(AFX_EXTENSION_MODULE& record, HMODULE module) {
    if (record.bInitialized) return TRUE;
    const std::lock_guard lock(AfxGlobalLock());
    record.bInitialized = true;
    record.hModule = module;
    if (!record.hResource) record.hResource = module;
    std::vector<const CRuntimeClass*>& claimed = GetModules().claimed;
    // Example: if A and B are registered when the first module is initialized, it claims both. If
    // C is registered before the second one, that module gets only C. So initialize a module
    // before the classes of the next one are registered.
    for (const CRuntimeClass* cls : AfxGetModuleState()->m_classList) {
        if (std::ranges::find(claimed, cls) != claimed.end()) continue;
        record.m_classList.push_back(cls);
        claimed.push_back(cls);
    }
    return TRUE;
}

void AfxTermExtensionModule(AFX_EXTENSION_MODULE& record) {
    if (!record.bInitialized) return;
    const std::lock_guard lock(AfxGlobalLock());
    for (AFX_MODULE_STATE* state : GetModules().states) {
        // The libraries are collected first, because deleting one changes m_libraryList and would
        // invalidate an iteration over it.
        std::vector<CDynLinkLibrary*> removed;
        std::ranges::copy_if(
            state->m_libraryList, std::back_inserter(removed),
            [&](const CDynLinkLibrary* library) { return library->m_hModule == record.hModule; });
        for (CDynLinkLibrary* library : removed) delete library;
        RemoveClasses(state->m_classList, record.m_classList);
    }
    RemoveClasses(GetModules().claimed, record.m_classList);
    // This comes last because the class list is needed above. It also clears bInitialized, so the
    // record can be initialized again.
    record = {};
}

HINSTANCE AfxGetInstanceHandle() { return AfxGetModuleState()->m_hCurrentInstanceHandle; }

HINSTANCE AfxFindResourceHandle(const wchar_t*, const wchar_t*) {
    const std::lock_guard lock(AfxGlobalLock());
    const AFX_MODULE_STATE& state = *AfxGetModuleState();
    if (state.m_hCurrentResourceHandle) return state.m_hCurrentResourceHandle;
    for (const CDynLinkLibrary* library : state.m_libraryList)
        if (library->m_hResource) return library->m_hResource;
    return nullptr;
}
