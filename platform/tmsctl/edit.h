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
    // Returns true if a dialog or another program has interrupted the user's typing, and the typed text is
    // either no number or equal to `value`, such as "1." for 1. The field then keeps this text as it is.
    bool IsHalfTyped(double value) const;
    // Whether `typed` must still be stored as the new value. This may be necessary even if `typed` equals
    // `value`: if the field belongs to several objects, `value` is that of only one of them, and the others
    // must get the number, too.
    bool MustBeAccepted(double typed, double value) const;
    void RecordAcceptedText() { acceptedText = GetWindowText(); }
    void ReplaceText(const TmsStringT<wchar_t>& text);  // selects the new text if the field has the focus
    // Call it in place of ReplaceText if IsHalfTyped returns true. Records the text that ReplaceText would
    // show. Otherwise, if the user adds digits and the field is then disabled for a moment, they would be
    // lost.
    void KeepText(const TmsStringT<wchar_t>& replacement);

private:
    std::optional<std::wstring> acceptedText;  // nullopt: no text was accepted after the last ReplaceText
};

// Ignores rounding errors from converting units.
bool IsSameNumber(double a, double b);
