#pragma once

#include "binding/EventBinding.h"
#include "buttons/ButtonImpl.h"
#include "buttons/Control.h"
#include "items/ControlFactory.h"
#include "items/WithBindings.h"

class WButton : public WithBindings<WButton, WControl> {
public:
    explicit WButton(WCmnUI_GlobalItemProperties& properties);

    virtual void Invoke();  // called when the user has pressed the button

    void SetBinds(WBindCollection& binds) override;
    void CreateControlImpl(bool windowed) override;

    Text& AppearanceBinding() { return appearance; }
    Text& SizeTypeBinding() { return sizeType; }
    ITamsoBinding<CPoint>& ClickAtPosBinding() { return clickAtPos; }
    ITamsoBinding<int>& DepressableBinding() { return depressable; }
    ITamsoBinding<WCmnUI_Guid>& FlyoutBarRefBinding() { return flyoutBarRef; }
    ITamsoBinding<WCmnUI_Guid>& PopupRefBinding() { return popupRef; }

    static BindingMap GetBindingMap();

protected:
    // These functions are called when the value of their property may have changed.
    virtual void UpdateAvailableForAppearance() {}
    virtual void UpdateAvailableForHref() {}
    virtual void UpdateAvailableForSizeType() {}
    virtual void UpdateAvailableForClickAtPos() {}
    virtual void UpdateAvailableForDepressable() {}
    virtual void UpdateAvailableForFlyoutBarRef() {}
    virtual void UpdateAvailableForPopupRef() {}
    virtual void UpdateAvailableForCurrentActiveOfGroup();

    // Protected, so that IdentifierButton can list some of these members in its own binding map.
    IEventBinding onInvoke;
    Text appearance;
    Text href;
    Text sizeType;
    ITamsoBinding<CPoint> clickAtPos;
    ITamsoBinding<int> depressable;
    ITamsoBinding<WCmnUI_Guid> flyoutBarRef;
    ITamsoBinding<WCmnUI_Guid> pressAndHoldTouchBarRef;
    ITamsoBinding<int> allowPressAndHoldTouchBar;
    ITamsoBinding<WCmnUI_Guid> popupRef;
    Text currentActiveOfGroup;
    ITamsoBinding<WCmnUI_Guid> shortLabelRef;
    ITamsoBinding<WCmnUI_Guid> longLabelRef;
    IButtonImpl* buttonImpl = nullptr;
};

// Fires a button's "onInvoke" even if the button is not shown, for instance when its shortcut is pressed.
class WButtonFactory : public IControlFactory {
public:
    using IControlFactory::IControlFactory;
    bool InvokeControl(WCmnUI_GlobalItemProperties& properties) override;
};
