#pragma once

#include "platform/bindery/data-source.h"
#include "xplatform/lists/ComboDropDown.h"

// Of the element "comboBoxEx".
class ComboBoxExDS : public DataSource<ComboBoxExDS>, public IComboDropDownDS {
public:
    void FillDataSourceMap() { RegisterMethod<&ComboBoxExDS::PopupClose>(L"PopupClose"); }

private:
    void PopupClose();
};
