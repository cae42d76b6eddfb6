#pragma once

#include "platform/kernel/types.h"

class ICmnUI_FrameWrkMgr;
class IEventBinding;
class IPopupDialogOwner;
class _ICmnUI_UIItem;
class _ICmnUI_UIItemContainer;

// What closes once somebody has used something, and who has the keyboard then. Everybody asks here.
//
// Bars, panels and pages give the keyboard back to the document. Dialogs keep it, and so do what says
// focusStyle="noThrow" and, in a panel, a native button that is pressed by a key. A menu or pop-up counts as
// part of what opened it.
enum class Use {
    Chosen,   // a command ran, or a row was taken: one is done here, and what had opened for it closes
    Changed,  // a value was set, a press slipped off, a menu was left: menus and pop-ups stay open
    Moved,    // the same by a slider or picker, which the arrow keys may move on, except on a bar
    Missed,   // a press on a bar was for none of its items
    Left,     // by Escape: also what keeps the keyboard gives it back, unless it is in a dialog
};

void AfterUse(_ICmnUI_UIItem& item, Use use);
void AfterUse(_ICmnUI_UIItemContainer& place, Use use);  // where no item was used
void AfterUse(ICmnUI_FrameWrkMgr* framework);            // of a bar or panel that may have gone or moved

// A swatch or cell was clicked or dragged, which is "changed" unless the Delete key can do something to it.
void AfterMark(_ICmnUI_UIItem& grid, const IEventBinding& onDelete);

// A control that had the keyboard was hidden or disabled, which left it to the window around.
void AfterLoss(HWND control, ICmnUI_FrameWrkMgr* framework);

// A pop-up that closes asks first whether the keyboard is still there, or where nobody has a use for it. If
// so, it gives it back once it is hidden.
bool IsKeyboardLeftBy(HWND popup, IPopupDialogOwner& owner, ICmnUI_FrameWrkMgr* framework);
void AfterPopup(IPopupDialogOwner& owner, ICmnUI_FrameWrkMgr* framework);
