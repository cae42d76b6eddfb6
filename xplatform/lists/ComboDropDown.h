#pragma once

#include <memory>

#include "frames/IUserInterfaceMgr.h"

// The window in which a combo's list drops down. The combo owns it.
struct ComboDropDown {
    TmsStringT<wchar_t> item;    // the list, or a dialog of the document's own
    TmsStringT<wchar_t> dialog;  // around the list
    IUserInterfaceMgr* uiManager = nullptr;
    IDataContext* context = nullptr;  // in which it was opened
    bool hasChosen = false;           // it closes because of a choice, which the source has
};

// The list closes its window through a data source, which speaks for the combo that opened its list last.
class IComboDropDownDS {
public:
    virtual ~IComboDropDownDS() = default;
    void SetDropDown(const std::shared_ptr<ComboDropDown>& opened) { dropDown = opened; }

protected:
    std::weak_ptr<ComboDropDown> dropDown;  // gone with its combo
};
