#pragma once

#include "items/Spacer.h"
#include "items/WithBindings.h"

// Invisible marks around buttons that belong together. Only a bar that the desktop draws shows the group.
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
    TmsStringT<wchar_t> GetLabel(
        const ITamsoBinding<WCmnUI_Guid>& reference) const;  // else the item's caption

    ITamsoBinding<WCmnUI_Guid> shortLabelRef;
    ITamsoBinding<WCmnUI_Guid> longLabelRef;
};
