#pragma once

#include "platform/mfc/object.h"

namespace Framework {

// Makes the runtime classes of another module known to the current module state.
class CAddRuntimeClassToApplicationModule {
public:
    explicit CAddRuntimeClassToApplicationModule(AFX_MODULE_STATE* target)
        : library(AddRuntimeClassToApplicationModule(target)) {}
    CDynLinkLibrary* GetLibrary() const { return library; }

private:
    // Null: `target` is null, the current state, or has no classes.
    static CDynLinkLibrary* AddRuntimeClassToApplicationModule(AFX_MODULE_STATE* target);

    CDynLinkLibrary* library;  // owned by the module state that was current in the constructor
};

}  // namespace Framework
