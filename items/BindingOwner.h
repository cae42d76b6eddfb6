#pragma once

#include "platform/utils/delegate.h"

#include <optional>
#include <vector>

class ControlBinding;
class IBindingOwner;

namespace Framework {
void RequestControlUpdate(IBindingOwner& owner);
std::optional<std::vector<IBindingOwner*>> TakeControlsToUpdate();
}  // namespace Framework

// An object with members that are updated by binds.
class IBindingOwner {
public:
    using Visit = TmsUtils::function_view<void(const ControlBinding&)>;

    void SetForceRefresh(bool force) { forceRefresh = force; }
    bool GetForceRefresh() const { return forceRefresh; }
    virtual void UpdateFromBindings(bool /*force*/) {}
    // Writes the values that the user has set, but that wait for their update type. Called before an event,
    // so that its handler finds these values in the data sources. False: this has destroyed the control.
    virtual bool WritePending() { return true; }
    static void IterateBindings(Visit) {}

protected:
    ~IBindingOwner();

private:
    friend void Framework::RequestControlUpdate(IBindingOwner& owner);
    friend std::optional<std::vector<IBindingOwner*>> Framework::TakeControlsToUpdate();

    size_t updateListPosition = 0;  // index in the list of `RequestControlUpdate`, from 1 on; 0: not in it
    bool forceRefresh = false;
};
