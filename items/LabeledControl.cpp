/*
 * Keeps the labels of an item in line with its bound properties. SetBinds reads the icon values,
 * and OnItemCreated updates the properties in the binding map. Changes reach OnTextChanged or
 * OnIconChanged, whose template argument is the position, and go on to ShowText or ShowIcon. Both
 * ask MustApplyLabel, which remembers in a bit mask the labels set from properties. Since icon
 * sizes depend on one another, ShowIcon also resizes the other icons.
 */
#include "items/LabeledControl.h"

#include "binding/ControlProp.h"
#include "items/AttributeNames.h"
#include "platform/resources.h"

using TmsUtils::MakeDelegate;

namespace {

constexpr std::pair<LegacyIconSize, const wchar_t*> iconSizes[] = {
    {LegacyIconSize_Automatic, L"automatic"},
    {LegacyIconSize_Stacked, L"stacked"},
    {LegacyIconSize_Legacy, L"legacy"},
    {LegacyIconSize_Modern, L"modern"},
};
const AttributeNames ofIconSize(L"legacyLeftLabelIconSize", iconSizes,
                                &std::pair<LegacyIconSize, const wchar_t*>::second);

}  // namespace

// The callbacks take no argument, so each is tied to its position at compile time.
// `legacyLeftLabelIconSize` shares the callback of the left icon, whose size it sets.
WCmnUI_LabeledControl::WCmnUI_LabeledControl(WCmnUI_GlobalItemProperties& properties,
                                             ILabeledControlItem& labelItem)
    : WithBindings(properties),
      labelItem(labelItem),
      leftLabelText(MakeDelegate<&WCmnUI_LabeledControl::OnTextChanged<CMNUI_LABEL_LEFT>>(this)),
      rightLabelText(MakeDelegate<&WCmnUI_LabeledControl::OnTextChanged<CMNUI_LABEL_RIGHT>>(this)),
      lowerLeftLabelText(MakeDelegate<&WCmnUI_LabeledControl::OnTextChanged<CMNUI_LABEL_LOWER_LEFT>>(this)),
      lowerRightLabelText(MakeDelegate<&WCmnUI_LabeledControl::OnTextChanged<CMNUI_LABEL_LOWER_RIGHT>>(this)),
      legacyLeftLabelIconSize(MakeDelegate<&WCmnUI_LabeledControl::OnIconChanged<CMNUI_LABEL_LEFT>>(this)),
      leftLabelIcon(MakeDelegate<&WCmnUI_LabeledControl::OnIconChanged<CMNUI_LABEL_LEFT>>(this)),
      rightLabelIcon(MakeDelegate<&WCmnUI_LabeledControl::OnIconChanged<CMNUI_LABEL_RIGHT>>(this)),
      lowerLeftLabelIcon(MakeDelegate<&WCmnUI_LabeledControl::OnIconChanged<CMNUI_LABEL_LOWER_LEFT>>(this)),
      lowerRightLabelIcon(
          MakeDelegate<&WCmnUI_LabeledControl::OnIconChanged<CMNUI_LABEL_LOWER_RIGHT>>(this)) {}

BindingMap WCmnUI_LabeledControl::GetBindingMap() {
    using Self = WCmnUI_LabeledControl;
    // Built once and shared by all controls, which works because it holds pointers to members
    // rather than values.
    static const BindingMapDestructor map{
        Prop(L"leftLabelText", &Self::leftLabelText),
        Prop(L"rightLabelText", &Self::rightLabelText),
        Prop(L"lowerLeftLabelText", &Self::lowerLeftLabelText),
        Prop(L"lowerRightLabelText", &Self::lowerRightLabelText),
        Prop(L"legacyLeftLabelIconSize", &Self::legacyLeftLabelIconSize, L"automatic"),
        Prop(L"leftLabelIcon", &Self::leftLabelIcon),
        Prop(L"rightLabelIcon", &Self::rightLabelIcon),
        Prop(L"lowerLeftLabelIcon", &Self::lowerLeftLabelIcon),
        Prop(L"lowerRightLabelIcon", &Self::lowerRightLabelIcon),
    };
    return map;
}

// The texts need no such preparation, since ShowText reads no value but its own.
void WCmnUI_LabeledControl::SetBinds(WBindCollection& binds) {
    WCmnUI_Control::SetBinds(binds);
    // The size of an icon may depend on the icon below it, so all values are needed before the first label is
    // set.
    for (Text* const text : {&legacyLeftLabelIconSize, &leftLabelIcon, &rightLabelIcon, &lowerLeftLabelIcon,
                             &lowerRightLabelIcon})
        text->InitValue();
}

void WCmnUI_LabeledControl::OnItemCreated() {
    WCmnUI_Control::OnItemCreated();
    for (const auto& entry : GetBindingMap()) entry->Update(*this, true);
}

// Labels. A label is removed when its property becomes empty. If the property was never set, a label that the
// program has set itself stays.

bool WCmnUI_LabeledControl::MustApplyLabel(const Text& value, unsigned& shown,
                                           CMNUI_UIITEM_LABEL_POSITION position) {
    // Positions start at 1, so bit 0 stays unused: the mask for left is 2, for lower right 16.
    const unsigned bit = 1u << position;
    // Must be read before the bit changes. For a text that goes from "A" to empty, the first call
    // sets the bit, and the second clears it but still returns true, so that the label is removed.
    // Another call with an empty text returns false.
    const bool wasShown = shown & bit;
    shown = value->IsEmpty() ? shown & ~bit : shown | bit;
    return wasShown || !value->IsEmpty();
}

template <CMNUI_UIITEM_LABEL_POSITION position>
void WCmnUI_LabeledControl::OnTextChanged() {
    // Must be in the order of the enumeration, as the index is the distance from the left
    // position: lower left is 3 - 1 = 2.
    constexpr Text WCmnUI_LabeledControl::*texts[] = {
        &WCmnUI_LabeledControl::leftLabelText, &WCmnUI_LabeledControl::rightLabelText,
        &WCmnUI_LabeledControl::lowerLeftLabelText, &WCmnUI_LabeledControl::lowerRightLabelText};
    ShowText(this->*texts[position - CMNUI_LABEL_LEFT], position);
}
template <CMNUI_UIITEM_LABEL_POSITION position>
void WCmnUI_LabeledControl::OnIconChanged() {
    // The property that changed may be the icon size, so ShowIcon looks up the icon by position.
    ShowIcon(position);
}

void WCmnUI_LabeledControl::ShowText(const Text& text, CMNUI_UIITEM_LABEL_POSITION position) {
    if (!MustApplyLabel(text, shownTexts, position)) return;
    // In texts of the document, "&" marks the mnemonic. In values that a data source can change, it is an
    // ordinary character.
    const bool isData = text.GetBindType() != Framework::OneTime;
    labelItem.SetTextLabel((isData ? ToMenuText(text) : text.GetValue()).c_str(), position);
    labelItem.InvalidateLabelItem();
}

void WCmnUI_LabeledControl::ShowIcon(CMNUI_UIITEM_LABEL_POSITION position) {
    const Text& icon = IconAt(position);
    if (!MustApplyLabel(icon, shownIcons, position)) return;
    labelItem.SetBitmapLabel(icon, IconSizeAt(position), position);
    // The other sizes may change as well: with an automatic size, the upper left icon shrinks from
    // 16 to 13 when the lower left one is set, and grows back when that is removed.
    for (const auto other :
         {CMNUI_LABEL_LEFT, CMNUI_LABEL_RIGHT, CMNUI_LABEL_LOWER_LEFT, CMNUI_LABEL_LOWER_RIGHT})
        if (other != position) labelItem.ChangeBitmapLabelSize(IconSizeAt(other), other);
    labelItem.InvalidateLabelItem();
}

const WCmnUI_LabeledControl::Text& WCmnUI_LabeledControl::IconAt(CMNUI_UIITEM_LABEL_POSITION position) const {
    switch (position) {
        case CMNUI_LABEL_RIGHT:
            return rightLabelIcon;
        case CMNUI_LABEL_LOWER_LEFT:
            return lowerLeftLabelIcon;
        case CMNUI_LABEL_LOWER_RIGHT:
            return lowerRightLabelIcon;
        default:
            return leftLabelIcon;
    }
}

// Lower icons are small. An upper icon is small if there is a lower icon below it. For the upper left icon,
// `legacyLeftLabelIconSize` can set the size instead.
CSize WCmnUI_LabeledControl::IconSizeAt(CMNUI_UIITEM_LABEL_POSITION position) const {
    constexpr CSize stacked(13, 13), alone(16, 16);
    if (position == CMNUI_LABEL_LOWER_LEFT || position == CMNUI_LABEL_LOWER_RIGHT) return stacked;
    if (position == CMNUI_LABEL_RIGHT) return lowerRightLabelIcon->IsEmpty() ? alone : stacked;
    // `stacked` gives 13 even without a lower icon, and the two later styles give 16 even with
    // one. `automatic` and unknown names fall through to the check of the lower icon.
    for (const auto& [style, name] : iconSizes)
        if (style != LegacyIconSize_Automatic && legacyLeftLabelIconSize.GetValue() == name)
            return style == LegacyIconSize_Stacked ? stacked : alone;
    return lowerLeftLabelIcon->IsEmpty() ? alone : stacked;
}
