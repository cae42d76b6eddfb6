#pragma once

#include "platform/utils.h"

class ControlBinding;

// Something whose members follow binds.
class IBindingOwner {
public:
    using Visit = TmsUtils::function_view<void(const ControlBinding&)>;

    void SetForceRefresh(bool force) { forceRefresh = force; }
    bool GetForceRefresh() const { return forceRefresh; }
    virtual void UpdateFromBindings(bool /*force*/) {}
    static void IterateBindings(Visit) {}

protected:
    ~IBindingOwner() = default;

private:
    bool forceRefresh = false;
};
