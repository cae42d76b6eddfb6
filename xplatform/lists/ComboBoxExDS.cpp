#include "xplatform/lists/ComboBoxExDS.h"

#include "platform/bindery/provider.h"

static DataSourceFactory<WComboBoxExDS> comboBoxExExDS_factory(L"root");

void WComboBoxExDS::PopupClose() {
    if (const auto open = dropDown.lock(); open && open->uiManager)
        open->uiManager->CloseDialog(open->dialog, IUserInterfaceMgr::CloseWithOK, open->context);
}
