#include "frames/Visitor.h"

#include "frames/Element.h"
#include "frames/MFCVisual.h"
#include "frames/VisitableButton.h"
#include "items/IUIItem.h"
#include "platform/comctl/basic.h"
#include "platform/mfc/window.h"
#include "platform/utils/typing.h"

void WVisualVisitor::VisitElement(IElement* element) {
    if (IVisual* visual = element ? element->GetVisual() : nullptr) VisitVisual(visual);
}

void WMFCButtonVisitor::VisitVisual(IVisual* visual) {
    auto* bundle = dynamic_cast<WMFCVisual*>(visual);
    if (auto* button = dynamic_cast<IVisitableButton*>(bundle ? bundle->GetItem(1, true) : nullptr))
        VisitButton(button);
}

void WMFCSetDefButtonVisitor::VisitButton(IVisitableButton* button) {
    visited = true;
    CWnd* window = button->GetButtonWindow();
    if (!window) return;
    window->ModifyStyle(on ? 0 : BS_DEFPUSHBUTTON, on ? BS_DEFPUSHBUTTON : 0);
    window->InvalidateRect(nullptr, FALSE);
}

void WMFCFireDefButtonVisitor::VisitButton(IVisitableButton* button) { button->FireButton(); }

void WMFCEnabledButtonVisitor::VisitButton(IVisitableButton* button) {
    CWnd* const window = button->GetButtonWindow();
    visited = window && window->IsWindowEnabled();
}

void DefaultButtonTracker::OnElementFocused(IElement* element, IElement* declared) {
    IElement* const former = defaultButton.Lock();
    if (element == tracked.Lock() || element == former) return;
    if (former) WMFCSetDefButtonVisitor(false).VisitElement(former);
    WMFCSetDefButtonVisitor focused(true);
    focused.VisitElement(element);
    if (declared && declared != element)
        WMFCSetDefButtonVisitor(!focused.HasVisited()).VisitElement(declared);
    defaultButton = TmsUtils::GetWeak(focused.HasVisited() ? element : declared);
    tracked = TmsUtils::GetWeak(element);
}

bool DefaultButtonTracker::Fire(IElement* declared) {
    const auto self = TmsUtils::GetWeak(this);
    WriteChoice();
    if (!self) return true;  // the data source has closed the dialog
    WMFCEnabledButtonVisitor enabled;
    enabled.VisitElement(defaultButton.Lock());
    // If the default button is disabled, the button that "defaultPushButton" names replaces it.
    if (!enabled.HasVisited()) OnElementFocused(nullptr, declared);
    IElement* const button = defaultButton.Lock();
    if (button) WMFCFireDefButtonVisitor().VisitElement(button);
    return button != nullptr;
}
