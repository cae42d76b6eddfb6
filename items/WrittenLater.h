#pragma once

#include "binding/TamsoBinding.h"

// Whether the source learns of a change only when the user is done with the control, and not at once.
template <class T>
bool IsWrittenLater(const ITamsoBinding<T>& value) {
    const Framework::UpdateTypeEnum update = value.GetUpdateType();
    return update == Framework::OnLostFocus || update == Framework::OnCommit;
}

// While several objects with different values are selected, a control shows no value, but still holds one. If
// the user sets that value, it has to be written for all objects, though it is not new.
template <class T>
void WriteAlsoHeldValue(ITamsoBinding<T>& value, bool isAmbiguous) {
    isAmbiguous ? value.DisableOnlyWriteNewValues() : value.EnableOnlyWriteNewValues();
}
