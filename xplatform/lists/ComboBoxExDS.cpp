#include "xplatform/lists/ComboBoxExDS.h"

#include "platform/bindery/provider.h"

static DataSourceFactory<WComboBoxExDS> comboBoxExExDS_factory(L"root");

void WComboBoxExDS::PopupClose() {
    const auto open = dropDown.lock();
    if (!open || !open->uiManager) return;
    open->hasChosen = true;
    open->uiManager->CloseDialog(open->dialog, IUserInterfaceMgr::CloseWithOK, open->context);
}
