#pragma once

#include <memory>

#include "frames/IUserInterfaceMgr.h"

// Describes the drop-down window of a combo. Owned by the combo.
struct ComboDropDown {
    TmsStringT<wchar_t> item;    // GUID of the list, other item or dialog that drops down
    TmsStringT<wchar_t> dialog;  // GUID of the dialog around `item`, or `item` itself if it is a dialog
    IUserInterfaceMgr* uiManager = nullptr;
    IDataContext* context = nullptr;  // the data context in which the window was opened
    bool hasChosen = false;           // the user has closed the window by choosing a row
};

// Data source that the drop-down list of a combo calls after a choice, to close the drop-down. Many combos
// share one such data source, which therefore closes the drop-down that was opened last.
class IComboDropDownDS {
public:
    virtual ~IComboDropDownDS() = default;
    void SetDropDown(const std::shared_ptr<ComboDropDown>& opened) { dropDown = opened; }

protected:
    std::weak_ptr<ComboDropDown> dropDown;  // expires with its combo
};
