#include "controls/grids/UIItem_SpinBase.h"

#include "items/UIItem_Wnd.h"

void WCmnUI_UIItem_SpinBase::OnSpinUp(UINT flags) {
    const Alive alive(this);
    WUnitSpinBase::OnSpinUp(flags);
    if (!alive || GetFocus() != this) return;
    auto* item = dynamic_cast<WCmnUI_UIItem_Wnd*>(this);
    if (!item) item = dynamic_cast<WCmnUI_UIItem_Wnd*>(GetParent());
    if (item) item->ThrowFocusToDocumentIfRequired();
}

double KeepIfSame(double held, double shown) { return IsSameNumber(held, shown) ? held : shown; }
