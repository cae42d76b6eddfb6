#pragma once

#include "items/Spacer.h"
#include "items/WithBindings.h"

// Base of the items that mark the start and end of a group of buttons. These marks are only visible if the
// platform has native elements for them.
class WGroupMark : public WSpacer {
public:
    using WSpacer::WSpacer;

    void ShowItem(int show, Framework::IWindowMover& mover) override;

protected:
    void PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) override;
};

class WGroupButtonBegin : public WithBindings<WGroupButtonBegin, WGroupMark> {
public:
    using WithBindings::WithBindings;

    static BindingMap GetBindingMap();

    void SetBinds(WBindCollection& binds) override;

protected:
    NativeElement CreateNativeElement(bool inToolbar, bool inTouchbar,
                                      const Framework::PEHandle& parent) override;

private:
    // The text that `reference` refers to. If `reference` is empty, the caption of the item.
    TmsStringT<wchar_t> GetLabel(const ITamsoBinding<WCmnUI_Guid>& reference) const;

    ITamsoBinding<WCmnUI_Guid> shortLabelRef;
    ITamsoBinding<WCmnUI_Guid> longLabelRef;
};
