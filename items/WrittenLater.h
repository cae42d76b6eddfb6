#pragma once

#include "binding/TamsoBinding.h"

// Whether a change is only written to the source on a commit, or when the control loses the focus.
template <class T>
bool IsWrittenLater(const ITamsoBinding<T>& value) {
    const Framework::UpdateTypeEnum update = value.GetUpdateType();
    return update == Framework::OnLostFocus || update == Framework::OnCommit;
}

// While several objects with different values are selected, a control shows no value, but its binding still
// holds one. If the user enters just this value, it is not new to the binding, but must be written for all
// objects.
template <class T>
void AllowWritingSameValue(ITamsoBinding<T>& value, bool isAmbiguous) {
    isAmbiguous ? value.DisableOnlyWriteNewValues() : value.EnableOnlyWriteNewValues();
}
