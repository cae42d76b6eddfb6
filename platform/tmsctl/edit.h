#pragma once
#include "platform/comctl/native-control.h"
#include "platform/mfc/edit.h"
#include "platform/tmsctl/plug-ins.h"
#include "platform/utils/string.h"

#include <optional>

class WUnit;

class WTamsoEdit : public CEdit, public WWndPlugInClient {
public:
    WTamsoEdit();

    const AFX_MSGMAP* GetMessageMap() const override;
    // Whether the user has changed the text that the program had shown.
    bool IsEdited() const { return SendMessage(TmsControls::WM_ISEDITED) != 0; }
    // True: the user is typing, so a new value must not replace the text.
    bool IsBeingTyped() const { return ::GetFocus() == m_hWnd && IsEdited(); }

protected:
    int OnCreate(CREATESTRUCT* create);
};

// A field for a number: the base of spin edits and of the field beside a slider.
class WNumberEdit : public WTamsoEdit {
protected:
    virtual std::optional<double> ReadText() const = 0;  // the value of the text; nullopt: it is no number
    std::optional<double> ReadNumber(WUnit& reader, int unit, double resolution) const;
    // Whether a dialog or another program has interrupted the user's typing. The text then stays as it is,
    // for example "1.". False if the text is already a number other than `value`.
    bool IsHalfTyped(double value) const;
    // Whether a typed number must still be accepted. This may be necessary even if it equals `value`: if the
    // field shows several objects, `value` belongs to only one of them.
    bool MustBeAccepted(double typed, double value) const;
    void RecordAcceptedText() { acceptedText = GetWindowText(); }
    void ReplaceText(const TmsStringT<wchar_t>& text);  // selects the new text if the field has the focus

private:
    std::optional<std::wstring> acceptedText;  // nullopt: none since the program has set the text
};

// Ignores rounding errors from converting units.
bool IsSameNumber(double a, double b);
