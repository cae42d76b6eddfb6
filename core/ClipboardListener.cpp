#include "core/ClipboardListener.h"

#include "platform/ole/data.h"

WClipboardListener::WClipboardListener(TmsUtils::Delegate<void()> callback) : callback(callback) {
    CreateEx(0, AfxRegisterWndClass(0), L"WClipboardListener", 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr);
    AddClipboardFormatListener(m_hWnd);
}

WClipboardListener::~WClipboardListener() {
    RemoveClipboardFormatListener(m_hWnd);
    DestroyWindow();
}

const AFX_MSGMAP* WClipboardListener::GetMessageMap() const {
    static const AFX_MSGMAP map(CWnd::GetMessageMap(),
                                {On<WM_CLIPBOARDUPDATE, &WClipboardListener::OnClipboardUpdate>()});
    return &map;
}

LRESULT WClipboardListener::OnClipboardUpdate() {
    if (callback) callback();
    return 0;
}
