/*
 * Holds the rules by which number fields read their text, decide whether it is a new value, and
 * show a value without disturbing the user. acceptedText links these steps: RecordAcceptedText
 * sets it, MustBeAccepted compares the text with it, and ReplaceText clears it.
 */
#include "platform/tmsctl/edit.h"

#include "platform/utils/typing.h"
#include "platform/utils/units.h"

#include <algorithm>
#include <cmath>

WTamsoEdit::WTamsoEdit() { AddPlugIn(std::make_unique<WWndAppearancePlugIn>(*this)); }

const AFX_MSGMAP* WTamsoEdit::GetMessageMap() const {
    static const AFX_MSGMAP map(CEdit::GetMessageMap(), {On<WM_CREATE, &WTamsoEdit::OnCreate>()});
    return &map;
}

int WTamsoEdit::OnCreate(CREATESTRUCT* create) {
    const int result = CEdit::OnCreate(create);
    WWndAppearancePlugIn& look = *GetPlugIn<WWndAppearancePlugIn>();
    look.SetWindowAppearance(look.GetWindowAppearance());
    return result;
}

// Numbers

std::optional<double> WNumberEdit::ReadNumber(WUnit& reader, int unit, double resolution) const {
    const TmsStringT<wchar_t> text = TmsStringT<wchar_t>(GetWindowText()).Trim();
    double number = 0.0;
    if (text.IsEmpty() || !reader.GetValueFromText(unit, text, number, 0xFFF, resolution)) return {};
    return number;
}

bool WNumberEdit::IsHalfTyped(double value) const {
    if (!m_hWnd || !IsFocusLossTemporary(m_hWnd) || !IsEdited()) return false;
    const std::optional<double> typed = ReadText();
    return !typed || IsSameNumber(*typed, value);
}

bool WNumberEdit::MustBeAccepted(double typed, double value) const {
    // Text with an unchanged number is stored only once: after RecordAcceptedText it compares
    // equal here. An empty acceptedText differs from any text.
    return typed != value || (IsEdited() && !IsHalfTyped(value) && acceptedText != GetWindowText());
}

void WNumberEdit::ReplaceText(const TmsStringT<wchar_t>& text) {
    acceptedText.reset();
    if (!GetModify() && text.AsView() == GetWindowText()) return;
    SetWindowText(text);
    if (::GetFocus() == m_hWnd) SetSel(0, -1);
}

void WNumberEdit::KeepText(const TmsStringT<wchar_t>& replacement) {
    if (ReadText())
        SendMessage(TmsControls::WM_SETWRITTENTEXT, 0, reinterpret_cast<LPARAM>(replacement.c_str()));
}

bool IsSameNumber(double a, double b) {
    // The tolerance is relative: around 1000 it is 1e-9, while zero equals only zero.
    return std::abs(a - b) <= 1e-12 * std::max(std::abs(a), std::abs(b));
}
