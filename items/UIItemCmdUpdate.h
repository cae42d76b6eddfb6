#pragma once

#include "platform/mfc/message-map.h"
#include "platform/utils/lifetime.h"

class _ICmnUI_UIItem;

// The notification code of commands that are sent by a button, a shortcut key or a data source.
inline constexpr unsigned short CN_FROMITEM = 0xFFFF;

// Gives an item the state that the update handler of its command reports.
class WCmnUI_UIItemCmdUpdate : public CCmdUI {
public:
    explicit WCmnUI_UIItemCmdUpdate(_ICmnUI_UIItem& item);

    void Enable(BOOL on = TRUE) override;
    void SetCheck(int check = 1) override;
    void SetRadio(BOOL on = TRUE) override;
    void SetText(const wchar_t* text) override;

    _ICmnUI_UIItem* GetItem() const { return item.Lock(); }  // null once a handler has destroyed it

private:
    TmsUtils::Weak<_ICmnUI_UIItem> item;
};
