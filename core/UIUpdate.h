#pragma once

#include <optional>
#include <vector>

#include "platform/kernel/types.h"

class IBindingOwner;

namespace Framework {

// Asks for an update pass of the user interface; from any thread.
void MarkPending();
void MarkPendingOnMainThread();  // far cheaper
void MarkUpdated();

// The same for a value that this control follows: the pass needs to go to such controls only, if nothing else
// has changed.
void MarkNews(IBindingOwner& owner);
std::optional<std::vector<IBindingOwner*>> TakeNews();  // nothing: there are others
// Containers with commands are updated in each pass: the program is asked for their state.
void MarkAsked(HWND container);
std::vector<HWND> TakeAsked();

// While one lives, changes of sources ask for no further pass: the present one still reads them.
class UpdateHold {
public:
    UpdateHold();
    ~UpdateHold();
    UpdateHold(const UpdateHold&) = delete;
    UpdateHold& operator=(const UpdateHold&) = delete;
};

}  // namespace Framework
