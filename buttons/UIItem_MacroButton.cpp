/*
 * Runs a command that belongs to a dynamic category, and asks that category for texts and state.
 * Texts from the base class come first; the command's name is the last resort. UpdateItem stores
 * the category once it is found; until then FindCategory searches anew on each call. OnClick posts
 * the command through the commands manager after the base class has done its part.
 */
#include "buttons/UIItem_MacroButton.h"

#include "core/DynamicCommandsMgr.h"
#include "core/IFrameWrkMgr.h"
#include "items/AbstractItemVisitor.h"
#include "items/ReadableCCmdUI.h"
#include "platform/utils/exceptions.h"
#include "platform/windows/queue.h"
#include "uiconfig/GlobalItemProperties.h"

using Str = TmsStringT<wchar_t>;

const Str& WCmnUI_UIItem_MacroButton::GetCommandName() const {
    return const_cast<WCmnUI_GlobalItemProperties&>(GetGlobalProperties()).GetDynamicCommand();
}

_ICmnUI_DynamicCommandsMgr* WCmnUI_UIItem_MacroButton::GetCommandsMgr() const {
    return InterfaceOf<_ICmnUI_DynamicCommandsMgr>(GetFrameWorkMgr());
}

WCmnUI_DynamicCategory* WCmnUI_UIItem_MacroButton::FindCategory() const {
    if (category) return category;
    auto* const commands = GetCommandsMgr();
    return commands ? commands->FindCategory(
                          const_cast<WCmnUI_GlobalItemProperties&>(GetGlobalProperties()).DynamicCategory())
                    : nullptr;
}

int WCmnUI_UIItem_MacroButton::GetCaptionText(Str& text) const {
    if (WCmnUI_UIItem_Button::GetCaptionText(text)) return 1;
    if (WCmnUI_DynamicCategory* const found = FindCategory())
        text = found->GetCommandCaption(GetCommandName());
    // The name also covers a category that returns an empty caption for this command.
    if (text.IsEmpty()) text = GetCommandName();
    return 1;
}

int WCmnUI_UIItem_MacroButton::GetToolTipText(Str& text) const {
    if (WCmnUI_UIItem_Button::GetToolTipText(text)) return 1;
    if (WCmnUI_DynamicCategory* const found = FindCategory())
        text = found->GetCommandToolTip(GetCommandName());
    if (text.IsEmpty()) text = GetCommandName();
    return 1;
}

int WCmnUI_UIItem_MacroButton::GetLongPromptText(Str& text) const {
    if (!WCmnUI_UIItem_Button::GetLongPromptText(text)) text = GetCommandName();
    return 1;
}

void WCmnUI_UIItem_MacroButton::UpdateItem() {
    TmsWindows::RecordActivity();  // makes the next idle pass ask again for the command's state
    TmsPlatform::CallProgram(L"A command's category", [this] {
        WCmnUI_ReadableCCmdUI state;
        // The layout is invalidated only on the update that first finds the category; later ones
        // skip this.
        if (!category && (category = FindCategory())) InvalidateParentLayout();  // the caption may change
        if (category) {
            // Starts from the button's current state, so a category that changes nothing leaves
            // the button as it is.
            state.enabled = IsItemEnabled();
            state.check = GetCheckState();
            category->OnCommandUpdate(state, GetCommandName());
        }
        if (state.enabled != IsItemEnabled()) EnableItem(state.enabled);
        if (state.check != GetCheckState()) CheckItem(state.check);
    });
}

void WCmnUI_UIItem_MacroButton::OnClick() {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    WCmnUI_UIItem_Button::OnClick();
    // The base click can destroy this button, and then neither the category nor the command name
    // may be read.
    WCmnUI_DynamicCategory* const found = self ? FindCategory() : nullptr;
    if (found) GetCommandsMgr()->PostCommand(found, GetCommandName());
}

void WCmnUI_UIItem_MacroButton::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitMacroButton(*this);
}
