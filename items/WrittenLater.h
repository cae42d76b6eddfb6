#pragma once

#include "binding/TamsoBinding.h"

// Whether the source learns of a change only when the user is done with the control, and not at once.
template <class T>
bool IsWrittenLater(const ITamsoBinding<T>& value) {
    const Framework::UpdateTypeEnum update = value.GetUpdateType();
    return update == Framework::OnLostFocus || update == Framework::OnCommit;
}

// While several objects with different values are selected, a control shows none of them. Who then sets the
// one that it holds means it for all.
template <class T>
void WriteAlsoHeldValue(ITamsoBinding<T>& value, bool isAmbiguous) {
    isAmbiguous ? value.DisableOnlyWriteNewValues() : value.EnableOnlyWriteNewValues();
}
