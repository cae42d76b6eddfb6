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

// Decides whether an item is shown as new in this version, and owns the overlay that shows it. Events only
// leave marks; the item's next update does the work.
class WItemHighlight : DataListener {
public:
    explicit WItemHighlight(WCmnUI_UIItem& owner);
    ~WItemHighlight() override;

    static void OnItemsCustomized() { ++customizations; }  // every item looks again
    void Hook();                                           // once the item has its properties
    void Update();
    void Reset();  // the overlay goes, everything is evaluated anew

    void SetContainerWindow(CWnd* window);
    void Move(unsigned flags, Framework::IWindowMover& mover);  // onto the item, above its neighbours
    void InvalidateOverlay();
    bool IsCoveringItem() const;
    bool IsExcluded();  // as of the last change of the customisation

private:
    void OnSpecialHighlightChanged() { highlightDirty = true; }
    bool IsNew();
    void UpdateOverlay(bool isNew);

    WCmnUI_UIItem& owner;
    std::unique_ptr<IOverlayWindow> overlay;
    bool notApplicable = false;                 // separators
    static inline unsigned customizations = 1;  // of all frames: hundreds of items ask, and few change
    unsigned seenCustomizations = 0;
    bool highlightDirty = true;
    unsigned excludedAt = 0;  // as of which customisation
    bool excluded = false;
};
