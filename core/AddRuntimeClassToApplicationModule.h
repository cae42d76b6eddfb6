#pragma once

#include "platform/mfc/object.h"

namespace Framework {

// Adds the runtime classes of the module state `target` to the current module state.
class CAddRuntimeClassToApplicationModule {
public:
    explicit CAddRuntimeClassToApplicationModule(AFX_MODULE_STATE* target)
        : library(AddRuntimeClassToApplicationModule(target)) {}
    CDynLinkLibrary* GetLibrary() const { return library; }

private:
    // Returns null if `target` is null, is the current module state, or has no classes.
    static CDynLinkLibrary* AddRuntimeClassToApplicationModule(AFX_MODULE_STATE* target);

    CDynLinkLibrary* library;  // owned by the module state that was current in the constructor
};

}  // namespace Framework
