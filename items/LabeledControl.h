#pragma once

#include "items/Control.h"
#include "items/LabeledControlItem.h"
#include "items/WithBindings.h"

enum LegacyIconSize : int {
    LegacyIconSize_Automatic = 0,
    LegacyIconSize_Stacked = 1,
    LegacyIconSize_Legacy = 2,
    LegacyIconSize_Modern = 3,
};

// Base of controls with labels: small texts or icons at their sides.
class WCmnUI_LabeledControl : public WithBindings<WCmnUI_LabeledControl, WCmnUI_Control> {
public:
    using Text = ITamsoBinding<TmsStringT<wchar_t>>;

    WCmnUI_LabeledControl(WCmnUI_GlobalItemProperties& properties, ILabeledControlItem& labelItem);

    void SetBinds(WBindCollection& binds) override;
    void OnItemCreated() override;

    static BindingMap GetBindingMap();

private:
    template <CMNUI_UIITEM_LABEL_POSITION position>
    void OnTextChanged();
    template <CMNUI_UIITEM_LABEL_POSITION position>
    void OnIconChanged();
    // Whether the label has to be set or removed. Updates its bit in `shown`.
    static bool MustApplyLabel(const Text& value, unsigned& shown, CMNUI_UIITEM_LABEL_POSITION position);
    void ShowText(const Text& text, CMNUI_UIITEM_LABEL_POSITION position);
    void ShowIcon(CMNUI_UIITEM_LABEL_POSITION position);
    const Text& IconAt(CMNUI_UIITEM_LABEL_POSITION position) const;
    CSize IconSizeAt(CMNUI_UIITEM_LABEL_POSITION position) const;

    ILabeledControlItem& labelItem;
    Text leftLabelText;
    Text rightLabelText;
    Text lowerLeftLabelText;
    Text lowerRightLabelText;
    Text legacyLeftLabelIconSize;
    Text leftLabelIcon;
    Text rightLabelIcon;
    Text lowerLeftLabelIcon;
    Text lowerRightLabelIcon;
    unsigned shownTexts = 0;  // a bit for each position
    unsigned shownIcons = 0;
};
