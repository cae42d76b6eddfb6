#pragma once

#include <optional>

#include "buttons/CheckButtonImpl.h"
#include "buttons/Control.h"
#include "items/ControlFactory.h"
#include "items/WithBindings.h"
#include "platform/mfc/message-map.h"

// A button with two states, and a third while its setting is ambiguous.
class WCheckButton : public WithBindings<WCheckButton, WControl>, public TmsUtils::LifetimeTracked {
public:
    explicit WCheckButton(WCmnUI_GlobalItemProperties& properties);

    // Shows the state with its icon; the value stays.
    void ApplyCheckState(int checked);
    // From the implementation, when it is clicked. It may go while the new value is written.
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
    std::optional<int> ownCheck;  // that the user has chosen, without a source
    Text checkedIcon;
    Text uncheckedIcon;
    Text sizeType;
    Text appearance;
    ITamsoBinding<WCmnUI_Guid> shortLabelRef;
    ITamsoBinding<WCmnUI_Guid> longLabelRef;
};

// Toggles and reads check buttons that are not on screen.
class WCheckButtonFactory : public IControlFactory {
public:
    using IControlFactory::IControlFactory;
    bool InvokeControl(WCmnUI_GlobalItemProperties& properties) override;
    void UpdateCommandUI(WCmnUI_GlobalItemProperties& properties, CCmdUI& commandUI) override;
};
