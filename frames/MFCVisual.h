/*
 * Joins the visual interface to a temporary item bundle, so that an element without a window of
 * its own can be treated like other visuals. Several methods have neutral defaults here.
 */
#pragma once

#include "frames/Visual.h"
#include "items/TmpItemBundle.h"
#include "platform/mfc/window.h"

// Represents an element of a layout as an item in the window of the element's parent.
class WMFCVisual : public IVisual, public WCmnUI_TmpItemBundle {
public:
    explicit WMFCVisual(IElement* element);

    // IVisual
    bool Create() override;
    // Deletes the object, directly or through the parent's container window, so the pointer is
    // invalid afterwards.
    void Destroy() override;
    void Update() override {}
    void Focus() override;
    TmsStringT<wchar_t> GetFocusId() override;
    void SetWindowCaption(const TmsStringT<wchar_t>&) override {}
    Framework::ILayoutItem* GetLayoutItem() override;
    bool AreMnemonicsShown() override;
    void FocusItem(IElement* focused) override;
    void OnElementFocused(IElement* element) override;
    bool ReturnKeyThrowsFocus() override;
    bool FireDefaultButton() override { return false; }
    IElement* GetElement() override { return element; }
    Framework::PEHandle GetNativeHandle() override { return {}; }
    // Null, because the item lives in its parent's window; callers must check.
    CWnd* GetWindow() override { return nullptr; }

    IVisual* GetVisual() override { return this; }

protected:
    IVisual* GetParentVisual() const;

    IElement* element;
};
