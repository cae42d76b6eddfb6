/*
 * Attaches an object to the edit field of an editable native combo as soon as the window exists,
 * and sends the limits for the height of the list each time it drops down.
 */
#include "platform/tmsctl/combo.h"

#include "platform/comctl/native-control.h"
#include "platform/windows/desktop.h"

WTamsoComboBox::WTamsoComboBox() { AddPlugIn(std::make_unique<WWndAppearancePlugIn>(*this)); }

LRESULT WTamsoComboBox::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    const Alive alive(this);
    const LRESULT result = CComboBox::WindowProc(message, wParam, lParam);
    // The low two bits of the style hold the kind of combo; the other kinds need no such object.
    // `alive` is tested first because a handler may have deleted the combo.
    if (message != WM_CREATE || result < 0 || !alive || (GetStyle() & 3) != CBS_DROPDOWN) return result;

    COMBOBOXINFO info;
    if (!GetComboBoxInfo(m_hWnd, &info)) return result;
    comboEdit = ConstructComboEdit();
    if (comboEdit) comboEdit->SubclassWindow(info.hwndItem);
    return result;
}

int WAutoSizeCombo::GetMaxDropHeight() { return GetSystemMetrics(SM_CYSCREEN) * 2 / 3; }
int WAutoSizeCombo::GetMinDropHeight() { return GetSystemMetrics(SM_CYSCREEN) / 3; }

BOOL WAutoSizeCombo::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    if (message == WM_COMMAND && HIWORD(wParam) == CBN_DROPDOWN)
        SendMessage(TmsControls::WM_SETDROPHEIGHTS, static_cast<WPARAM>(GetMinDropHeight()),
                    GetMaxDropHeight());
    return WTamsoComboBox::OnChildNotify(message, wParam, lParam, result);
}
