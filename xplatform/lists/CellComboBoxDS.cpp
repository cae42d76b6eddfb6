/*
 * Lets the items in an open pop-up read the cell and grid sizes of their combo and report that the
 * user is done. Once the combo is gone, the stored weak pointer no longer locks: sizes are then
 * default ones, and a click does nothing.
 */
#include "xplatform/lists/CellComboBoxDS.h"

#include <utility>

#include "binding/EventBinding.h"
#include "frames/IUserInterfaceMgr.h"
#include "platform/bindery/provider.h"

static DataSourceFactory<CellComboBoxDS> cellComboBoxDS_factory(L"root");

void CellComboBoxDS::FillDataSourceMap() {
    RegisterProperty<&CellComboBoxDS::GetPopupCellSize>(L"PopupCellSize");
    RegisterProperty<&CellComboBoxDS::GetPopupGridSize>(L"PopupGridSize");
    RegisterMethod<&CellComboBoxDS::PopUpOtherButtonClick>(L"PopUpOtherButtonClick");
    RegisterMethod<&CellComboBoxDS::PopUpItemSelected>(L"PopUpItemSelected");
}

CSize CellComboBoxDS::GetPopupCellSize() {
    const auto open = popup.lock();
    return open ? open->cellSize : CSize();
}
CSize CellComboBoxDS::GetPopupGridSize() {
    const auto open = popup.lock();
    return open ? open->gridSize : CSize();
}

void CellComboBoxDS::Finish(IEventBinding* CellComboPopup::*event) {
    // This copy keeps the call tied to one pop-up, even if the event opens another and SetPopup
    // replaces the member.
    const std::weak_ptr<CellComboPopup> finished = popup;
    if (const auto open = finished.lock(); open && (*open).*event) ((*open).*event)->Fire();
    const auto open = finished.lock();  // the event may have destroyed the combo
    if (open && open->uiManager && open->context)
        open->uiManager->CloseDialog(open->dialog, IUserInterfaceMgr::CloseAtOnce,
                                     std::exchange(open->context, nullptr));
}
