#pragma once

#include "platform/mfc/object.h"

namespace Framework {

// As long as the current module state lives, it also knows the classes of another module.
class CAddRuntimeClassToApplicationModule {
public:
    explicit CAddRuntimeClassToApplicationModule(AFX_MODULE_STATE* target)
        : library(AddRuntimeClassToApplicationModule(target)) {}
    CDynLinkLibrary* GetLibrary() const { return library; }

private:
    static CDynLinkLibrary* AddRuntimeClassToApplicationModule(
        AFX_MODULE_STATE* target);  // null: nothing to add

    CDynLinkLibrary* library;  // the module state owns it
};

}  // namespace Framework
