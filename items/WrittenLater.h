#pragma once

#include "binding/TamsoBinding.h"

// Returns true if changes are not written to the source until the input ends: on a commit, or when the
// control loses the focus.
template <class T>
bool IsWrittenLater(const ITamsoBinding<T>& value) {
    const Framework::UpdateTypeEnum update = value.GetUpdateType();
    return update == Framework::OnLostFocus || update == Framework::OnCommit;
}

// A binding normally writes a value only if it differs from the binding's current value. While the selected
// objects have different values (`isAmbiguous`), each value that the user enters must be written: even if it
// equals the current value, it may be new to some of the objects.
template <class T>
void AllowWritingSameValue(ITamsoBinding<T>& value, bool isAmbiguous) {
    isAmbiguous ? value.DisableOnlyWriteNewValues() : value.EnableOnlyWriteNewValues();
}

// Reads again whether the selected objects have different values. If so, the control shows none of them.
inline void ShowIfStillAmbiguous(ITamsoBinding<int>& isAmbiguous) {
    if (isAmbiguous && isAmbiguous.InitValue()) isAmbiguous.Update(true);
}
