#pragma once

#include <memory>

#include "frames/IUserInterfaceMgr.h"

// The drop-down window of a combo, which owns this.
struct ComboDropDown {
    TmsStringT<wchar_t> item;    // GUID of the list, or of a dialog of the document
    TmsStringT<wchar_t> dialog;  // GUID of the dialog around the list
    IUserInterfaceMgr* uiManager = nullptr;
    IDataContext* context = nullptr;  // in which it was opened
    bool hasChosen = false;           // closes after a choice, which is written already
};

// The data source by which a drop-down list closes its window. Serves the combo that opened its list last.
class IComboDropDownDS {
public:
    virtual ~IComboDropDownDS() = default;
    void SetDropDown(const std::shared_ptr<ComboDropDown>& opened) { dropDown = opened; }

protected:
    std::weak_ptr<ComboDropDown> dropDown;  // expires with its combo
};
