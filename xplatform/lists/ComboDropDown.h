#pragma once

#include <memory>

#include "frames/IUserInterfaceMgr.h"

// Describes the drop-down window of a combo. Owned by the combo.
struct ComboDropDown {
    TmsStringT<wchar_t> item;    // GUID of the item that drops down, usually a list, or of a dialog
    TmsStringT<wchar_t> dialog;  // GUID of the dialog that drops down; equals `item` if that is a dialog
    IUserInterfaceMgr* uiManager = nullptr;
    IDataContext* context = nullptr;  // the data context in which the window was opened
    bool hasChosen = false;           // the user has chosen a row, which is already written
};

// The data source by which a drop-down list closes its window. Serves the combo that opened its list last.
class IComboDropDownDS {
public:
    virtual ~IComboDropDownDS() = default;
    void SetDropDown(const std::shared_ptr<ComboDropDown>& opened) { dropDown = opened; }

protected:
    std::weak_ptr<ComboDropDown> dropDown;  // expires with its combo
};
