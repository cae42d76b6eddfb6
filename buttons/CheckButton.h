#pragma once

#include <optional>

#include "buttons/CheckButtonImpl.h"
#include "buttons/Control.h"
#include "items/ControlFactory.h"
#include "items/WithBindings.h"
#include "platform/mfc/message-map.h"

// A button that is checked or unchecked. A native check box also has a third, ambiguous state.
class WCheckButton : public WithBindings<WCheckButton, WControl>, public TmsUtils::LifetimeTracked {
public:
    explicit WCheckButton(WCmnUI_GlobalItemProperties& properties);

    // Shows the state and its icon, without writing the bound value.
    void ApplyCheckState(int checked);
    // Inverts the state and writes it. This may destroy the control and its item.
    void Toggle();

    void SetBinds(WBindCollection& binds) override;
    void CreateControlImpl(bool windowed) override;

    Text& SizeTypeBinding() { return sizeType; }

    static BindingMap GetBindingMap();

protected:
    void UpdateAvailableForShowAmbiguous() override;

private:
    int GetCheck() const;
    void OnCheckChanged();
    void OnCheckedIconChanged();
    void OnUncheckedIconChanged();

    ICheckButtonImpl* checkImpl = nullptr;
    ITamsoBinding<int> check;
    std::optional<int> ownCheck;  // the user's choice; only used if "check" is a constant or read only once
    Text checkedIcon;
    Text uncheckedIcon;
    Text sizeType;
    Text appearance;
    ITamsoBinding<WCmnUI_Guid> shortLabelRef;
    ITamsoBinding<WCmnUI_Guid> longLabelRef;
};

// Toggles and reads a check button even if the button is not shown, for instance when its shortcut is
// pressed.
class WCheckButtonFactory : public IControlFactory {
public:
    using IControlFactory::IControlFactory;
    bool InvokeControl(WCmnUI_GlobalItemProperties& properties) override;
    void UpdateCommandUI(WCmnUI_GlobalItemProperties& properties, CCmdUI& commandUI) override;
};
