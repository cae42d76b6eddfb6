#include "platform/tmsctl/edit.h"

WTamsoEdit::WTamsoEdit() { AddPlugIn(std::make_unique<WWndAppearancePlugIn>(*this)); }

const AFX_MSGMAP* WTamsoEdit::GetMessageMap() const {
    static const AFX_MSGMAP map(CEdit::GetMessageMap(), {On<WM_CREATE, &WTamsoEdit::OnCreate>(),
                                                         On<WM_SETTEXT, &WTamsoEdit::OnSetText>(),
                                                         On<EM_SETMODIFY, &WTamsoEdit::OnSetModify>()});
    return &map;
}

int WTamsoEdit::OnCreate(CREATESTRUCT* create) {
    const int result = CEdit::OnCreate(create);
    WWndAppearancePlugIn& look = *GetPlugIn<WWndAppearancePlugIn>();
    look.SetWindowAppearance(look.GetWindowAppearance());
    return result;
}

LRESULT WTamsoEdit::OnSetText(WPARAM, LPARAM text) {
    shownText = text ? reinterpret_cast<const wchar_t*>(text) : L"";
    return Default();
}

LRESULT WTamsoEdit::OnSetModify(WPARAM isModified, LPARAM) {
    if (!isModified) shownText = GetWindowText();
    return Default();
}
