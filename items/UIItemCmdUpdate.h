#pragma once

#include "platform/mfc.h"

class _ICmnUI_UIItem;

// Writes what a command's update handler says into a live item.
class WCmnUI_UIItemCmdUpdate : public CCmdUI {
public:
    void Enable(BOOL on = TRUE) override;
    void SetCheck(int check = 1) override;
    void SetRadio(BOOL on = TRUE) override;
    void SetText(const wchar_t* text) override;

    _ICmnUI_UIItem* item = nullptr;
};
