#pragma once

#include "binding/EventBinding.h"
#include "buttons/Control.h"
#include "buttons/RadioImpl.h"
#include "items/ControlFactory.h"
#include "items/WithBindings.h"
#include "platform/mfc/message-map.h"

// A radio button. All buttons of a group are bound to the same property of a data source, which holds the
// identity of the chosen button.
class WRadioButton : public WithBindings<WRadioButton, WControl>, public TmsUtils::LifetimeTracked {
public:
    explicit WRadioButton(WCmnUI_GlobalItemProperties& properties);
    ~WRadioButton() override { EndLifetime(); }

    // Called by the item that shows this control.
    void Activate();  // chooses this button, which may destroy it
    void SetPreview();
    void FirePreview();
    void CancelPreview();
    void FireDoubleClick();

    void SetBinds(WBindCollection& binds) override;
    void CreateControlImpl(bool windowed) override;

    Text& ActivateOnBinding() { return activateOn; }
    Text& SizeTypeBinding() { return sizeType; }

    static BindingMap GetBindingMap();

protected:
    virtual void UpdateAvailableForAppearance() {}
    virtual void UpdateAvailableForIdentifier();
    virtual void UpdateAvailableForCurrentActiveOfGroup();
    virtual void UpdateAvailableForCurrentPreviewOfGroup() {}
    virtual void UpdateAvailableForActivateOn() {}
    virtual void UpdateAvailableForSendRedundantSelection();
    virtual void UpdateAvailableForSizeType() {}
    void UpdateAvailableForShowAmbiguous() override;

private:
    void WriteChoice();
    bool IsPreviewed() const;
    void EndPreview();

    IRadioImpl* radioImpl = nullptr;
    Text identifier;
    Text currentActiveOfGroup;
    Text activateOn;
    Text appearance;
    IEventBinding onDoubleClick;
    Text currentPreviewOfGroup;
    IEventBinding onPreview;
    IEventBinding onApplyPreview;
    IEventBinding onCancelPreview;
    ITamsoBinding<int> sendRedundantSelection;
    Text sizeType;
    ITamsoBinding<WCmnUI_Guid> shortLabelRef;
    ITamsoBinding<WCmnUI_Guid> longLabelRef;
    TmsStringT<wchar_t> ownIdentity;  // "identifier", or the item's GUID if that is empty
    bool isPreviewSet = false;
    bool isCancelingPreview = false;
};

// Chooses a grouped radio button, and tells whether it is enabled and chosen. This also works for a button
// that is not shown, for instance when its shortcut is pressed.
class WGroupedRadioButtonFactory : public IControlFactory {
public:
    using Str = TmsStringT<wchar_t>;

    using IControlFactory::IControlFactory;
    bool InvokeControl(WCmnUI_GlobalItemProperties& properties) override;
    void UpdateCommandUI(WCmnUI_GlobalItemProperties& properties, CCmdUI& commandUI) override;

    // Returns the GUID of the member with this identity in the group of `groupMember`. Empty: none was found.
    Str FindGroupGuid(const Str& identifier, WCmnUI_GlobalItemProperties& groupMember);
    // "identifier", or the item's GUID when that is empty.
    static Str GetIdentity(WCmnUI_GlobalItemProperties& member);
};

// Whether two items name the same group: the same property of the same data source.
bool AreInSameGroup(WCmnUI_GlobalItemProperties& a, WCmnUI_GlobalItemProperties& b);
