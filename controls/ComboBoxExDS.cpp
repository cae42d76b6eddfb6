/*
 * Marks the drop-down as chosen, then hides or destroys its frame; does nothing if none is open.
 */
#include "controls/ComboBoxExDS.h"

#include "platform/bindery/provider.h"

static DataSourceFactory<ComboBoxExDS> comboBoxExDS_factory(L"root");

void ComboBoxExDS::PopupClose() {
    const auto open = dropDown.lock();
    if (!open || !open->uiManager) return;
    open->hasChosen = true;
    open->uiManager->HideOrDestroyFrame(open->dialog, nullptr);
}
