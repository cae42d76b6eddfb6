#pragma once

#include <memory>

#include "platform/mfc/image-list.h"
#include "platform/ole/data.h"

class _ICmnUI_UIItem;
namespace Framework {
class IImage;
}

// The drop effect over a window that refuses the dragged item.
inline constexpr DROPEFFECT DROPEFFECT_ITEM_REFUSED = 0x08000000;

namespace Framework::UI {

// Shows the picture of a dragged item, and decides what happens if it is dropped outside of all targets.
class IDropSource {
public:
    virtual ~IDropSource() = default;
    // `fromOutside`: whether the item is dragged from a list of commands, not from a bar.
    virtual void SetDragImage(IImage& image, bool fromOutside) = 0;
    // Takes the picture of an item from its window. `rect`: the item's rectangle on the screen.
    virtual void PrepareDrag(CWnd* window, const CRect& rect, CPoint point, CSize offset,
                             bool fromOutside) = 0;
    virtual void EndDrag() = 0;
    virtual bool WantsNewBar() = 0;  // true: a drop outside of all bars puts a copy on a new bar
    virtual bool WantsRemove() = 0;  // true: a drop outside of all bars removes the item from its bar
};

}  // namespace Framework::UI

class WCmnUIDropSource : public COleDropSource, public Framework::UI::IDropSource {
public:
    ~WCmnUIDropSource() override { EndDrag(); }

    void SetDragImage(Framework::IImage& image, bool isFromOutside) override;
    void PrepareDrag(CWnd* window, const CRect& rect, CPoint point, CSize offset,
                     bool isFromOutside) override;
    void EndDrag() override;
    bool WantsNewBar() override { return wantsNewBar; }
    bool WantsRemove() override { return wantsRemove; }

    BOOL OnBeginDrag(CWnd* window) override;
    HRESULT QueryContinueDrag(BOOL escapePressed, DWORD keyState) override;
    HRESULT GiveFeedback(DROPEFFECT effect) override;

    bool WasCancelled() const { return cancelled; }

private:
    std::unique_ptr<CImageList> dragImage;
    CPoint lastPosition;  // on the screen
    CPoint hotSpot;
    bool fromOutside = false;
    bool wantsNewBar = false;
    bool wantsRemove = false;
    bool cancelled = false;
};
