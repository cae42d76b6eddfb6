#pragma once

#include "platform/bindery/data-source.h"
#include "xplatform/lists/ComboDropDown.h"

// Of the element "comboBoxExEx".
class WComboBoxExDS : public DataSource<WComboBoxExDS>, public IComboDropDownDS {
public:
    void FillDataSourceMap() { RegisterMethod<&WComboBoxExDS::PopupClose>(L"PopupClose"); }

private:
    void PopupClose();
};
