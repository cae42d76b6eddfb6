#pragma once

#include "platform/mfc/message-map.h"
#include "platform/utils/string.h"

// Stores the state that the update handler of a command reports, instead of applying it to an item.
class WCmnUI_ReadableCCmdUI : public CCmdUI {
public:
    void Enable(BOOL on = TRUE) override {
        m_bEnableChanged = TRUE;
        enabled = on;
    }
    void SetCheck(int newCheck = 1) override { check = newCheck; }
    void SetRadio(BOOL on = TRUE) override { radio = on; }
    void SetText(const wchar_t* newText) override { text = newText; }

    int enabled = 0;
    int check = 0;
    int radio = 0;
    TmsStringT<wchar_t> text;
};
