#pragma once

#include "buttons/Button.h"
#include "items/WithBindings.h"

// A question to a data source about one of its identifiers, passed inside a TmsUtils::Any.
struct ID_CString {
    TmsStringT<wchar_t> identifier;
    TmsStringT<wchar_t> answer;  // filled in by the data source

    bool operator==(const ID_CString&) const = default;
};

// A button that stands for an identifier. A data source provides the icon and the tooltip for this
// identifier.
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
    // Asks the data source about the identifier. False: `request` has no value or is not bound two-way, or
    // the source is still answering another request.
    bool Ask(Request& request, TmsStringT<wchar_t>& answer);

    Text identifier;
    Text activeIdentifier;
    Request idEnable;
    Request idIcon;
    Request idTooltip;
    Text onIdInvoke;
    bool asking = false;
};
