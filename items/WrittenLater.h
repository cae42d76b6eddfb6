#pragma once

#include "binding/TamsoBinding.h"

// Whether the source learns of a change only when the user is done with the control, and not at once.
template <class T>
bool IsWrittenLater(const ITamsoBinding<T>& value) {
    const Framework::UpdateTypeEnum update = value.GetUpdateType();
    return update == Framework::OnLostFocus || update == Framework::OnCommit;
}
