#pragma once

#include "platform/kernel/types.h"

class ICmnUI_FrameWrkMgr;
class IEventBinding;
class IPopupDialogOwner;
class _ICmnUI_UIItem;
class _ICmnUI_UIItemContainer;

// These functions decide which menus and pop-ups close after the user has used an item, and which window gets
// the focus. All controls call them. Bars, panels and pages return the focus to the document. Dialogs keep
// it, and so do items with focusStyle="noThrow" and, in a panel, a native button that was pressed by a key. A
// menu or pop-up counts as part of the item that opened it.
enum class Use {
    Chosen,   // a command ran, or a row was chosen: closes the menus and pop-ups that contain the item
    Changed,  // a value was set, a menu was left, or the mouse was released beside the item: closes nothing
    Moved,    // a slider or picker was moved: keeps the focus for the arrow keys, except on a bar
    Missed,   // a press on a bar hit none of its items
    Escaped,  // Escape was pressed: returns the focus even if the item usually keeps it, except in a dialog
};

void ReturnFocusAfterUse(_ICmnUI_UIItem& item, Use use);
// To be called when the container was used as a whole, not one of its items.
void ReturnFocusAfterUse(_ICmnUI_UIItemContainer& place, Use use);
// Only returns the focus to the document. For callers whose bar or panel may have been destroyed or moved.
void ReturnFocusAfterUse(ICmnUI_FrameWrkMgr* framework);

// To be called after a click or drag in a grid of swatches or cells. Counts as `Changed`. But if `onDelete`
// is bound, the grid keeps the focus for the Delete key.
void ReturnFocusAfterGridUse(_ICmnUI_UIItem& grid, const IEventBinding& onDelete);

// To be called after the control with the focus was hidden or disabled. A window around it has the focus
// then. If keys would do nothing there, moves the focus on to a neighbour of the control, or to the document.
void MoveFocusFromUnusableControl(HWND control, ICmnUI_FrameWrkMgr* framework);

// When a pop-up closes: returns whether the focus is still in it, in the field that opened it, or in a window
// that has no use for it. If so, the pop-up has to call `ReturnFocusAfterPopup` once it is hidden, to return
// the focus.
bool IsFocusUnclaimed(HWND popup, IPopupDialogOwner& owner, ICmnUI_FrameWrkMgr* framework);
void ReturnFocusAfterPopup(IPopupDialogOwner& owner, ICmnUI_FrameWrkMgr* framework);
