#pragma once

#include "platform/bindery/data-source.h"
#include "xplatform/lists/ComboDropDown.h"

// Closes the drop-down list of the element "comboBoxExEx" after a choice.
class WComboBoxExDS : public DataSource<WComboBoxExDS>, public IComboDropDownDS {
public:
    void FillDataSourceMap() { RegisterMethod<&WComboBoxExDS::PopupClose>(L"PopupClose"); }

private:
    void PopupClose();
};
