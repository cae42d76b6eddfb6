#include "xplatform/lists/ComboBoxExDS.h"

#include "platform/bindery/provider.h"

static DataSourceFactory<WComboBoxExDS> comboBoxExExDS_factory(L"root");

void WComboBoxExDS::PopupClose() {
    const auto open = dropDown.lock();
    if (!open || !open->uiManager) return;
    open->hasChosen = true;
    // Closes the list at once. CloseDialog would wait until the program is idle, and the Return key that has
    // chosen the row would cancel the list before that.
    open->uiManager->HideOrDestroyFrame(open->dialog, open->context);
}
