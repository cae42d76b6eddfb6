#pragma once

#include "platform/mfc/values.h"

class _ICmnUI_UIItem;
class WNavigableListEntry;
namespace Framework {
class IWindowMover;
}

// How the focus arrived at an item.
enum NavigateBy : int {
    NavigateBy_Next = 0,
    NavigateBy_Previous = 1,
    NavigateBy_Press = 2,
    NavigateBy_Silent = 3,       // the item is not notified
    NavigateBy_NativeFocus = 4,  // in any other way, for instance because its window got the focus
};

// Anything in a container that the focus and the pointer can move to: an item, or a row of a list.
class INavigableItem {
public:
    virtual ~INavigableItem() = default;
    virtual void ShowItem(int show, Framework::IWindowMover& mover) = 0;
    virtual void DestroyItem() = 0;
    virtual int IsItemEnabled() const = 0;
    virtual int DoesItemAcceptFocus() const = 0;
    virtual int OnItemSetFocus() = 0;
    virtual int OnItemPianoModeMouseEnter(unsigned flags, CPoint point) = 0;
    virtual int OnItemPianoModeMouseLeave(unsigned flags) = 0;
    virtual int OnItemLButtonDown(unsigned flags, CPoint point) = 0;
    virtual int OnItemLButtonUp(unsigned flags, CPoint point) = 0;
    virtual int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) = 0;
    virtual int DoesKeyShowFlyout(unsigned key) const = 0;
    virtual int DoesKeyHideFlyout(unsigned key) const = 0;
    virtual _ICmnUI_UIItem* GetNavigableUIItem() { return nullptr; }

    // Called by programs that use this library, never by the library itself.
    virtual WNavigableListEntry* GetNavigableListEntry() { return nullptr; }
};
