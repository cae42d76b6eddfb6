#pragma once

#include <optional>
#include <vector>

#include "platform/kernel/types.h"

class IBindingOwner;

namespace Framework {

// Requests an update pass of the user interface. May be called from any thread.
void MarkPending();
void MarkPendingOnMainThread();  // like `MarkPending`, but cheaper
void MarkUpdated();

// Requests an update pass because a value that the control `owner` is bound to may have changed. If nothing
// else has changed, the pass only has to update the containers that hold such controls or were passed to
// `MarkCommandContainer`, not all frames.
void RequestControlUpdate(IBindingOwner& owner);
// Returns the controls that were passed to `RequestControlUpdate`, and forgets them. nullopt: everything has
// to be updated.
std::optional<std::vector<IBindingOwner*>> TakeControlsToUpdate();
// Includes a container with commands in the next pass, even if none of its values has changed, since the
// program has to be asked for the state of the commands. This holds for one pass only, so each update of the
// container calls the function again.
void MarkCommandContainer(HWND container);
std::vector<HWND> TakeCommandContainers();

// While such an object exists, changes on the main thread request no further update pass. For values that
// each update writes: otherwise each pass would request the next one.
class UpdateHold {
public:
    UpdateHold();
    ~UpdateHold();
    UpdateHold(const UpdateHold&) = delete;
    UpdateHold& operator=(const UpdateHold&) = delete;
};

}  // namespace Framework
