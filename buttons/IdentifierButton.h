#pragma once

#include "buttons/Button.h"
#include "items/WithBindings.h"

// Asked of a data source inside a TmsUtils::Any: something about one of its identifiers.
struct ID_CString {
    TmsStringT<wchar_t> identifier;
    TmsStringT<wchar_t> answer;  // empty when it is sent

    bool operator==(const ID_CString&) const = default;
};

// Stands for one identifier among many of one data source, which knows its icon and tooltip.
class IdentifierButton : public WithBindings<IdentifierButton, WButton> {
public:
    using Request = ITamsoBinding<TmsUtils::Any>;

    explicit IdentifierButton(WCmnUI_GlobalItemProperties& properties);

    void ActivateIdentifier();

    void SetBinds(WBindCollection& binds) override;
    void CreateControlImpl(bool windowed) override;

    static BindingMap GetBindingMap();

protected:
    virtual void UpdateAvailableForIdentifier() {}
    virtual void UpdateAvailableForActiveIdentifier() {}
    virtual void UpdateAvailableForIdEnable() {}
    virtual void UpdateAvailableForIdIcon();
    virtual void UpdateAvailableForOnIdInvoke() {}
    virtual void UpdateAvailableForIdTooltip();

private:
    bool Ask(Request& request, TmsStringT<wchar_t>& answer);  // false: the source has nothing to say

    Text identifier;
    Text activeIdentifier;
    Request idEnable;
    Request idIcon;
    Request idTooltip;
    Text onIdInvoke;
    bool asking = false;
};
