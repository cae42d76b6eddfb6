#pragma once

#include "items/ItemAppearance.h"
#include "platform/utils/string.h"

class WCmnUI_Control;
namespace Framework {
class ILayoutItem;
}

// An item that shows a control, such as a button, implements this interface. Through the interface, the
// control updates the item. The item owns the control.
class IControlImpl {
public:
    explicit IControlImpl(WCmnUI_Control& control) : control(&control) {}
    virtual ~IControlImpl() = default;

    virtual void EnableControl(bool enable) = 0;
    virtual void ShowControl(bool show) = 0;
    virtual int SetControlIcon(const TmsStringT<wchar_t>&) { return 1; }
    virtual int SetCaption(const TmsStringT<wchar_t>&) { return 1; }
    virtual void SetToolTip(const TmsStringT<wchar_t>& text) = 0;
    virtual void RefreshControl();  // updates the item from all bindings, changed or not
    virtual Framework::ILayoutItem* GetLayoutItem() = 0;
    virtual int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const = 0;

    WCmnUI_Control& GetControl() const { return *control; }

private:
    WCmnUI_Control* control;
};
