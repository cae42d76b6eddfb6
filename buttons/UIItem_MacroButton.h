#pragma once

#include "buttons/UIItem_Button.h"

class WCmnUI_DynamicCategory;
class _ICmnUI_DynamicCommandsMgr;

// A button for a command that the host application creates at run time. The WCmnUI_DynamicCategory of the
// command runs it, and provides the caption and tooltip if the item has none.
class WCmnUI_UIItem_MacroButton : public WCmnUI_UIItem_Button {
public:
    int GetCaptionText(TmsStringT<wchar_t>& text) const override;
    int GetLongPromptText(TmsStringT<wchar_t>& text) const override;
    int GetToolTipText(TmsStringT<wchar_t>& text) const override;
    void UpdateItem() override;
    void OnClick() override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

private:
    const TmsStringT<wchar_t>& GetCommandName() const;
    _ICmnUI_DynamicCommandsMgr* GetCommandsMgr() const;
    WCmnUI_DynamicCategory* FindCategory() const;

    WCmnUI_DynamicCategory* category = nullptr;  // belongs to the host
};
