/*
 * Finds three functions of a separate module by name and keeps them together with its handle in
 * one Library object. A hook calls Init and later Shutdown, and Interop hands out the object that
 * the module provides. The destructor calls Shutdown once more, which does nothing if the module
 * is already unloaded.
 */
#include "core/InteropLoader.h"

#include "platform/utils/files.h"
#include "platform/utils/hooks.h"

namespace {

// Loads the optional module for scripting when the program starts.
const TmsUtl::InitHook interopHook({nullptr, [](void*) { return InteropLoader::GetInstance().Init(); }},
                                   {nullptr, [](void*) { return InteropLoader::GetInstance().Shutdown(); }},
                                   2);

}  // namespace

struct InteropLoader::Library {
    TmsUtils::TmsLibrary module{L"AutomationInterop"};
    bool (*init)() = nullptr;
    IInterop* (*get)() = nullptr;
    void (*free)() = nullptr;
};

InteropLoader::InteropLoader() : library(std::make_unique<Library>()) {}
InteropLoader::~InteropLoader() { Shutdown(); }

bool InteropLoader::Init() {
    if (Initialized()) return true;
    if (!library->module.Load()) return false;
    library->init = reinterpret_cast<bool (*)()>(library->module.GetEntryPoint("AutomationInteropInit"));
    library->get = reinterpret_cast<IInterop* (*)()>(library->module.GetEntryPoint("AutomationInteropGet"));
    library->free = library->module.GetEntryPoint("AutomationInteropFree");
    // A missing AutomationInteropGet does not fail the load: the module stays loaded, and Interop
    // returns null.
    if (library->init && library->free && library->init()) return true;
    library->free = nullptr;  // free may only be called after a successful init
    Shutdown();
    return false;
}

bool InteropLoader::Shutdown() {
    if (!Initialized()) return true;
    if (library->free) library->free();
    library->module.Unload();
    const bool unloaded = !Initialized();
    // Drops the function pointers too, because they point into the unloaded module, and lets a
    // later Init start afresh.
    library = std::make_unique<Library>();
    return unloaded;
}

bool InteropLoader::Initialized() const { return library->module.IsLoaded(); }
IInterop* InteropLoader::Interop() const { return library->get ? library->get() : nullptr; }
