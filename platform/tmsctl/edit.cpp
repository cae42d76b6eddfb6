#include "platform/tmsctl/edit.h"

WTamsoEdit::WTamsoEdit() { AddPlugIn(std::make_unique<WWndAppearancePlugIn>(*this)); }

const AFX_MSGMAP* WTamsoEdit::GetMessageMap() const {
    static const AFX_MSGMAP map(CEdit::GetMessageMap(), {On<WM_CREATE, &WTamsoEdit::OnCreate>()});
    return &map;
}

void WTamsoEdit::ReplaceText(const TmsStringT<wchar_t>& text) {
    if (!GetModify() && text.AsView() == GetWindowText()) return;
    SetWindowText(text);
    if (::GetFocus() == m_hWnd) SetSel(0, -1);
}

int WTamsoEdit::OnCreate(CREATESTRUCT* create) {
    const int result = CEdit::OnCreate(create);
    WWndAppearancePlugIn& look = *GetPlugIn<WWndAppearancePlugIn>();
    look.SetWindowAppearance(look.GetWindowAppearance());
    return result;
}
