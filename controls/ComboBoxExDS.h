#pragma once

#include "platform/bindery/data-source.h"
#include "xplatform/lists/ComboDropDown.h"

// Closes the drop-down list of the element "comboBoxEx" after a choice.
class ComboBoxExDS : public DataSource<ComboBoxExDS>, public IComboDropDownDS {
public:
    void FillDataSourceMap() { RegisterMethod<&ComboBoxExDS::PopupClose>(L"PopupClose"); }

private:
    void PopupClose();
};
