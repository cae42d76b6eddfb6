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
    // Whether the user has made another text of the one that the program had shown.
    bool IsEdited() const { return SendMessage(TmsControls::WM_ISEDITED) != 0; }
    bool IsBeingTyped() const { return ::GetFocus() == m_hWnd && IsEdited(); }  // news must not replace it

protected:
    int OnCreate(CREATESTRUCT* create);
};

// A field for a number, whatever stands beside it.
class WNumberEdit : public WTamsoEdit {
protected:
    virtual std::optional<double> ReadText() const = 0;  // as a value; nothing: it says no number
    std::optional<double> ReadNumber(WUnit& reader, int unit, double resolution) const;
    // A question or another program has come in the middle of a number: "1." is on its way to another one. It
    // stays as it is, unless there is other news than the value of what stands there.
    bool IsHalfTyped(double value) const;
    // Whether the number was typed and not taken over yet. It may be the value already, while others have
    // another.
    bool IsNew(double typed, double value) const;
    void OnTaken() { takenText = GetWindowText(); }
    void ReplaceText(const TmsStringT<wchar_t>& text);  // and what is typed next replaces that

private:
    std::optional<std::wstring> takenText;  // which may stay as it was typed
};

// But for what is lost on the way through units and back.
bool IsSameNumber(double a, double b);
