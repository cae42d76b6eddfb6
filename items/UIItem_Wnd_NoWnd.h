#pragma once

#include <array>

#include "items/LabeledControlItem.h"
#include "items/UIItem.h"

// An item with a control of its own inside the container, and up to four labels beside it.
class WCmnUI_UIItem_Wnd_NoWnd : public WCmnUI_UIItem, public ILabeledControlItem {
public:
    void SetTextLabel(const wchar_t* text, CMNUI_UIITEM_LABEL_POSITION position) override;
    void SetBitmapLabel(const TmsStringT<wchar_t>& icon, CSize size,
                        CMNUI_UIITEM_LABEL_POSITION position) override;
    void ChangeBitmapLabelSize(CSize size, CMNUI_UIITEM_LABEL_POSITION position) override;
    void InvalidateLabelItem() override;
    bool HasAnyLabels() override;

    CMNUI_ITEM_CATEGORY GetItemCategory() const override { return CMNUI_ITEM_WINDOWED; }
    int IsSizeable() override { return 1; }
    unsigned GetCommandID() const override;
    unsigned GetMinItemLen() const override;
    unsigned GetLengthForWidth(int width) override;
    int IsMnemonicHandled(MSG* message) override;  // whether the caption or a label has this mnemonic
    void OnMnemonicFired() override;
    bool IgnoreContainerUpdate() const override;
    void InvalidateLayoutMetrics() override;
    void DestroyItem() override;

protected:
    bool IsLabelEnabled(CMNUI_UIITEM_LABEL_POSITION position) override;
    virtual int GetDefaultToolbarControlLength(const Glazier::IMetrics& metrics) const;
    virtual int GetControlHeight(const Glazier::IMetrics& metrics) const;  // without padding and labels
    int GetStackableItemHeight(const Glazier::IMetrics& metrics) const;
    virtual void UpdateWindowSize(CRect rect, Framework::IWindowMover& mover) = 0;
    virtual void FixupFonts() = 0;

    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) override;
    void DrawUIItem(const Framework::DCXCDC& dc) override;

    CSize leftLabelSize;
    CSize rightLabelSize;

private:
    bool IsLabelUsed(int position) const;
    void CalculateLabelSizes();
    int GetWidthBesideControl();
    void FitLabels(int width);   // shrinks the labels if the control would get too narrow
    int GetLabelHeight() const;  // height of two labels stacked beside the control; 0 if none are stacked
    CRect GetCaptionRect(CMNUI_UIITEM_LABEL_POSITION position);
    void DrawLabel(const Framework::DCXCDC& dc, CMNUI_UIITEM_LABEL_POSITION position);

    int leftLabelWidth = 0;  // as laid out, which may be less than measured
    int rightLabelWidth = 0;
    std::array<TmsStringT<wchar_t>, 4> textLabel;  // index: CMNUI_UIITEM_LABEL_POSITION - 1
    std::array<TmsStringT<wchar_t>, 4> bitmapLabel;
    std::array<CSize, 4> bitmapLabelSize;
};
