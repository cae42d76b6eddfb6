#pragma once

#include "platform/kernel/types.h"

class ICmnUI_FrameWrkMgr;
class IEventBinding;
class IPopupDialogOwner;
class _ICmnUI_UIItem;
class _ICmnUI_UIItemContainer;

// The functions below decide which menus and pop-ups close after the user has used an item, and which window
// gets the focus. Unless the focusStyle of the item or its container says otherwise, bars, panels and pages
// return the focus to the document, and dialogs and open pop-ups keep it. In a panel or page, a native button
// that was pressed by a key keeps the focus, too. When a pop-up closes, the same rules apply to the item that
// opened it.
enum class Use {
    Chosen,   // a command or a row was chosen: may close the menus and pop-ups that contain the item
    Changed,  // a value was set, or a press or drag ended without a choice: closes no menu or pop-up
    Moved,    // a slider was moved or a cell chosen: keeps the focus for the arrow keys, except on a bar
    Missed,   // a press on a bar gave none of its items the focus
    Escaped,  // Escape, or Alt in a bar: returns the focus to the document, except from a dialog or pop-up
};

void ReturnFocusAfterUse(_ICmnUI_UIItem& item, Use use);
// To be called when the container was used as a whole, not one of its items.
void ReturnFocusAfterUse(_ICmnUI_UIItemContainer& place, Use use);
// Returns the focus to the document, without regard to the item or container that was used.
void ReturnFocusAfterUse(ICmnUI_FrameWrkMgr* framework);

// To be called after a click or drag in a grid of swatches or cells. If `onDelete` is bound, the grid keeps
// the focus for the Delete key. Otherwise, this function calls ReturnFocusAfterUse with `Use::Changed`.
void ReturnFocusAfterGridUse(_ICmnUI_UIItem& grid, const IEventBinding& onDelete);

// To be called after the control with the focus was hidden, disabled or destroyed. By then, the focus has
// moved to a window around the control. If keys would do nothing in that window, this function may move the
// focus on to a neighbor of the control, or to the document.
void MoveFocusFromUnusableControl(HWND control, ICmnUI_FrameWrkMgr* framework);

// To be called when a pop-up closes. False: the focus has already moved to a window that needs it. True: the
// pop-up has to return the focus once it is hidden, see `ReturnFocusAfterPopup`.
bool IsFocusUnclaimed(HWND popup, IPopupDialogOwner& owner, ICmnUI_FrameWrkMgr* framework);
void ReturnFocusAfterPopup(IPopupDialogOwner& owner, ICmnUI_FrameWrkMgr* framework);
