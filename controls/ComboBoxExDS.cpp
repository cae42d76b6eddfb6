#include "controls/ComboBoxExDS.h"

#include "platform/bindery/provider.h"

static DataSourceFactory<ComboBoxExDS> comboBoxExDS_factory(L"root");

void ComboBoxExDS::PopupClose() {
    if (const auto open = dropDown.lock(); open && open->uiManager)
        open->uiManager->HideOrDestroyFrame(open->dialog, nullptr);
}
