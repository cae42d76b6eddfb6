#pragma once

#include <memory>

#include "platform/bindery/data-source.h"
#include "platform/mfc/values.h"

class IDataContext;
class IEventBinding;
class IUserInterfaceMgr;

// Data that a cell combo shares with its pop-up. Owned by the combo.
struct CellComboPopup {
    TmsStringT<wchar_t> dialog;
    IUserInterfaceMgr* uiManager = nullptr;
    CSize cellSize;  // in pixels at 96 dpi
    CSize gridSize;  // columns, rows
    IEventBinding* onOtherButton = nullptr;
    IEventBinding* onApply = nullptr;
    IDataContext* context = nullptr;  // set while the pop-up is open
};

// Connects the element "cellComboEx" to the items in its pop-up. Serves the combo whose pop-up was opened
// last.
class CellComboBoxDS : public DataSource<CellComboBoxDS> {
public:
    void FillDataSourceMap();
    void SetPopup(const std::shared_ptr<CellComboPopup>& opened) { popup = opened; }

private:
    CSize GetPopupCellSize();
    CSize GetPopupGridSize();
    void PopUpOtherButtonClick() { Finish(&CellComboPopup::onOtherButton); }
    void PopUpItemSelected() { Finish(&CellComboPopup::onApply); }
    void Finish(IEventBinding* CellComboPopup::*event);

    std::weak_ptr<CellComboPopup> popup;  // expires with its combo
};
