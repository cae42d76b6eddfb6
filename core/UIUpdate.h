#pragma once

#include <vector>

#include "platform/kernel/types.h"

class IBindingOwner;

namespace Framework {

// Asks for an update pass of the user interface; from any thread.
void MarkPending();
void MarkUpdated();

// The same for values alone, on the main thread: the pass needs to go to the controls that follow them only,
// if nothing else has changed.
void MarkNews(IBindingOwner& owner);
std::vector<IBindingOwner*> TakeNews();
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
