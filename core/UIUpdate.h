#pragma once

namespace Framework {

// Asks for an update pass of the user interface; from any thread.
void MarkPending();
void MarkPendingOnMainThread();  // far cheaper
void MarkUpdated();

// While one lives, changes of sources ask for no further pass: the present one still reads them.
class UpdateHold {
public:
    UpdateHold();
    ~UpdateHold();
    UpdateHold(const UpdateHold&) = delete;
    UpdateHold& operator=(const UpdateHold&) = delete;
};

}  // namespace Framework
