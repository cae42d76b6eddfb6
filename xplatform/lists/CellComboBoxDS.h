#pragma once

#include <memory>

#include "platform/bindery/data-source.h"
#include "platform/mfc/values.h"

class IDataContext;
class IEventBinding;
class IUserInterfaceMgr;

// What the pop-up of a cell combo needs to know of the combo, which owns it.
struct CellComboPopup {
    TmsStringT<wchar_t> dialog;
    IUserInterfaceMgr* uiManager = nullptr;
    CSize cellSize;  // in units of 96 an inch
    CSize gridSize;  // columns, rows
    IEventBinding* onOtherButton = nullptr;
    IEventBinding* onApply = nullptr;
    IDataContext* context = nullptr;  // set while the pop-up is open
};

// The items in the pop-ups of all cell combos bind to it. It speaks for the combo that opened its pop-up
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

    std::weak_ptr<CellComboPopup> popup;  // gone with its combo
};
