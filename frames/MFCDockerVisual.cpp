#include "frames/MFCDockerVisual.h"

#include "binding/ReadBind.h"
#include "frames/Docker.h"
#include "frames/Visitor.h"

WMFCDockerVisual::WMFCDockerVisual(WDocker* docker) : WMFCContainerVisual(docker), docker(docker) {}

TmsStringT<wchar_t> WMFCDockerVisual::GetDefaultButtonId() {
    const TmsStringT<wchar_t> text = docker->Attribute(L"@defaultPushButton").GetString();
    return text.IsEmpty()
               ? text
               : Framework::ReadBoundValue<TmsStringT<wchar_t>>(docker->ResolveDataContext(), text);
}

IElement* WMFCDockerVisual::FindDefaultButton() {
    const TmsStringT<wchar_t> id = GetDefaultButtonId();
    return id.IsEmpty() ? nullptr : docker->FindElement(id, false, false);
}

bool WMFCDockerVisual::Create() {
    buttons.defaultButton = TmsUtils::GetWeak(FindDefaultButton());
    return WMFCContainerVisual::Create();
}

void WMFCDockerVisual::OnElementFocused(IElement* focused) {
    buttons.OnElementFocused(focused, FindDefaultButton());
}

bool WMFCDockerVisual::FireDefaultButton() { return buttons.Fire(FindDefaultButton()); }
