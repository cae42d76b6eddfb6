#include "buttons/CheckButton.h"

#include "binding/ControlProp.h"
#include "core/PlatformCreators.h"
#include "items/ElementFactory.h"
#include "uiconfig/GlobalItemProperties.h"

namespace {

const ElementRegistration<ElementFactory<WCheckButton, WCheckButtonFactory>> checkButton_factoryfactory(
    L"checkButton");

Framework::IDataBind<int>& CheckBind(WCmnUI_GlobalItemProperties& properties) {
    return static_cast<Framework::IDataBind<int>&>(*properties._Binds().GetBind(L"check"));
}

}  // namespace

AbstractCheckButtonImpl::AbstractCheckButtonImpl(WCheckButton& control) : checkButton(&control) {}
AbstractCheckButtonImpl::~AbstractCheckButtonImpl() = default;

WCheckButton::WCheckButton(WCmnUI_GlobalItemProperties& properties)
    : WithBindings(properties),
      check(TmsUtils::MakeDelegate<&WCheckButton::OnCheckChanged>(this)),
      checkedIcon(TmsUtils::MakeDelegate<&WCheckButton::OnCheckedIconChanged>(this)),
      uncheckedIcon(TmsUtils::MakeDelegate<&WCheckButton::OnUncheckedIconChanged>(this)) {
    check.Tracker().Enable(true);
    check.Tracker().SetActivityProperty(L"control", L"checkButton");
}

BindingMap WCheckButton::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"check", &WCheckButton::check),
        Prop(L"checkedIcon", &WCheckButton::checkedIcon),
        Prop(L"uncheckedIcon", &WCheckButton::uncheckedIcon),
        Prop(L"sizeType", &WCheckButton::sizeType, L"normal"),
        Prop(L"appearance", &WCheckButton::appearance, L"toolbar"),
        Prop(L"shortLabelRef", &WCheckButton::shortLabelRef),
        Prop(L"longLabelRef", &WCheckButton::longLabelRef),
    };
    return map;
}

void WCheckButton::SetBinds(WBindCollection& binds) {
    WControl::SetBinds(binds);
    sizeType.InitValue();
    appearance.InitValue();
    shortLabelRef.InitValue();
    longLabelRef.InitValue();
}

void WCheckButton::CreateControlImpl(bool windowed) {
    const auto& creators = Framework::UI::Experimental::GetButtonImplCreators();
    const bool needsWindow = windowed || appearance.GetValue() == L"dialog";
    const auto& creator = needsWindow ? creators.windowedCheck : creators.windowlessCheck;
    checkImpl = creator ? creator(*this) : nullptr;
    SetControlImpl(checkImpl);
}

void WCheckButton::ApplyCheckState(int checked) {
    if (!checkImpl) return;
    if (const TmsStringT<wchar_t>& icon = checked ? checkedIcon : uncheckedIcon; !icon.IsEmpty())
        GetControlImpl()->SetControlIcon(icon);
    checkImpl->SetCheck(checked != 0);
}

int WCheckButton::GetCheck() const {
    return check.GetBindType() == Framework::OneTime ? ownCheck.value_or(check) : check.GetValue();
}

void WCheckButton::Toggle() {
    const int checked = GetCheck() == 0;
    ownCheck = checked;
    ApplyCheckState(checked);
    check.WriteAtOnce(checked);
}

// While "showAmbiguous" is set, changes of "check" are not shown.
void WCheckButton::OnCheckChanged() {
    if (!ShowAmbiguousBinding()) ApplyCheckState(GetCheck());
}

void WCheckButton::OnCheckedIconChanged() {
    if (GetCheck() && !checkedIcon.GetValue().IsEmpty() && GetControlImpl())
        GetControlImpl()->SetControlIcon(checkedIcon);
}
void WCheckButton::OnUncheckedIconChanged() {
    if (!GetCheck() && !uncheckedIcon.GetValue().IsEmpty() && GetControlImpl())
        GetControlImpl()->SetControlIcon(uncheckedIcon);
}

void WCheckButton::UpdateAvailableForShowAmbiguous() {
    if (!checkImpl) return;
    if (ShowAmbiguousBinding()) {
        // The selected objects have different values. So a click has to write its value even if that equals
        // the value that was read.
        check.DisableOnlyWriteNewValues();
        checkImpl->SetIndeterminate();
        return;
    }
    check.EnableOnlyWriteNewValues();
    uncheckedIcon.Update(true);
    checkedIcon.Update(true);
    check.Update(true);
}

bool WCheckButtonFactory::InvokeControl(WCmnUI_GlobalItemProperties& properties) {
    if (!WouldControlBeEnabled(properties)) return false;
    auto& bind = CheckBind(properties);
    int value = 0;
    bind.Read(value);
    const int checked = value == 0;
    bind.Write(checked);

    BindingTracker tracker;
    tracker.Enable(true);
    tracker.SetActivityProperty(L"control", L"checkButton");
    tracker.LoadActivity(bind);
    tracker.TrackSetValue(checked);
    return true;
}

void WCheckButtonFactory::UpdateCommandUI(WCmnUI_GlobalItemProperties& properties, CCmdUI& commandUI) {
    commandUI.Enable(WouldControlBeEnabled(properties));
    int value = 0;
    CheckBind(properties).Read(value);
    commandUI.SetCheck(value);
}
