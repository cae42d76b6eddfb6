#pragma once

#include <memory>

#include "platform/bindery/provider.h"
#include "platform/mfc/values.h"

class CWnd;
class IOverlayWindow;
class WCmnUI_UIItem;
namespace Framework {
class IWindowMover;
}

// Decides whether an item is highlighted as new, and owns the overlay window that highlights it. Events only
// set flags; the next update of the item evaluates them.
class WItemHighlight : DataListener {
public:
    explicit WItemHighlight(WCmnUI_UIItem& owner);
    ~WItemHighlight() override;

    static void OnItemsCustomized() { ++customizations; }  // makes all items update their highlight
    void ListenForChanges();                               // to be called once the item has its properties
    void Update();
    void Reset();  // destroys the overlay; the next update evaluates the item again

    void SetContainerWindow(CWnd* window);
    // Places, shows or hides the overlay, depending on the SWP_ flags. Keeps it behind the other child
    // windows.
    void Move(unsigned flags, Framework::IWindowMover& mover);
    void InvalidateOverlay();
    bool IsCoveringItem() const;
    bool IsExcluded();  // whether the item is hidden until the user adds it

private:
    void OnSpecialHighlightChanged() { highlightDirty = true; }
    bool IsNew();
    void UpdateOverlay(bool isNew);

    WCmnUI_UIItem& owner;
    std::unique_ptr<IOverlayWindow> overlay;
    bool notApplicable = false;  // true for separators
    // How often items were customized, in any frame.
    static inline unsigned customizations = 1;
    unsigned updatedAt = 0;  // value of `customizations` at the last update
    bool highlightDirty = true;
    unsigned excludedAt = 0;  // value of `customizations` when `excluded` was read
    bool excluded = false;
};
