#pragma once

#include <memory>

#include "frames/IUserInterfaceMgr.h"

// Describes the drop-down window of a combo. Owned by the combo.
struct ComboDropDown {
    TmsStringT<wchar_t> item;    // GUID of the list, or of a dialog of the document
    TmsStringT<wchar_t> dialog;  // GUID of the dialog around the list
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
