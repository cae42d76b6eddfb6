/*
 * Connects bound controls to items that have no window. Through the IControlImpl methods the
 * control can set the item's state, while the item hands updates to the control. The second
 * template adds what push buttons need: clicks that end in the control's Invoke, and a layout that
 * follows the size type.
 */
#pragma once

#include "buttons/Button.h"
#include "buttons/ButtonMargins.h"
#include "buttons/UIItem_Button.h"
#include "items/UIItemContainer.h"
#include "uiconfig/GlobalItemProperties.h"

// Base of items that show a WCmnUI_Control without a window of its own. The control object, not the item,
// holds the bindings.
template <class T>
class WBaseWindowlessButtonImpl : public T, public IControlImpl {
public:
    explicit WBaseWindowlessButtonImpl(WCmnUI_Control& control) : IControlImpl(control) {}

    void UpdateItem() override { GetControl().UpdateFromBindings(GetControl().GetForceRefresh()); }
    Framework::ImageList GetImageList() override { return GetControl().GetImageList(); }
    int ForceTooltipOn() const override { return GetControl().ForceToolTipOnBinding(); }
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const override {
        const int result = T::GetItemAppearance(appearance);
        // This only adds a flag to the appearance that T filled in; the result stays T's.
        if (GetControl().FocusStyleBinding().GetValue() == L"noThrow")
            appearance.faceFlags |= ItemFace_KeepFocus;
        return result;
    }
    void ShowItem(int show, Framework::IWindowMover& mover) override {
        // Hiding goes through in any case. Showing is dropped while the visible binding is false,
        // so a caller cannot reveal an item that its binding hides.
        if (!show || GetControl().VisibleBinding()) T::ShowItem(show, mover);
    }

    // IControlImpl
    void EnableControl(bool enable) override { this->EnableItem(enable); }
    void ShowControl(bool show) override { this->SetItemVisibility(show); }
    int SetControlIcon(const TmsStringT<wchar_t>& icon) override { return this->SetIcon(icon); }
    int SetCaption(const TmsStringT<wchar_t>& text) override { return this->SetCaptionText(text); }
    void SetToolTip(const TmsStringT<wchar_t>& text) override { this->SetToolTipText(text); }
    Framework::ILayoutItem* GetLayoutItem() override { return this; }

protected:
    int CreateBoundItem(_ICmnUI_UIItemContainer& container) {
        // Set before T creates the item, so that an update during creation would already see the
        // flag.
        GetControl().SetForceRefresh(true);
        return T::CreateItem(container);
    }
};

// T must derive from WCmnUI_UIItem, because the using-declaration below names that base.
template <class T>
class WWindowlessButtonImpl : public WBaseWindowlessButtonImpl<T>, public AbstractButtonImpl {
public:
    explicit WWindowlessButtonImpl(WButton& control)
        : WBaseWindowlessButtonImpl<T>(control), AbstractButtonImpl(control) {}

    int CreateItem(_ICmnUI_UIItemContainer& container) override {
        // Brought up to date before creation, because the layout reads the size type.
        Button().SizeTypeBinding().Update(true);
        return this->CreateBoundItem(container);
    }
    using WCmnUI_UIItem::CreateItem;
    void SetClickPosition(const CPoint& point) override { Button().ClickAtPosBinding().WriteAtOnce(point); }

protected:
    // The command arguments are ignored; the control decides what a click does.
    void FireCommand(unsigned short, unsigned short, HWND) override { Button().Invoke(); }
    bool LooksPressed() override { return Button().DepressableBinding() && T::LooksPressed(); }
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override {
        auto properties = T::CalculateLayoutProperties(dock);
        // Margins would give a size to an item that has none.
        if (HasNoSize(properties)) return properties;

        // Kept because ApplySizeType may change the height. If T measured 80 and the size type
        // made it 22, a stretched vertical caption would still get at least 80, before margins.
        const int measuredHeight = properties.preferred.cy;
        const Glazier::IMetrics& metrics = this->GetLayoutMetrics();
        const TmsStringT<wchar_t>& sizeType = Button().SizeTypeBinding();
        ApplySizeType(properties, metrics, sizeType);

        CMNUI_ITEM_APPEARANCE appearance;
        // Asks T directly: the focus flag that the override adds does not matter for the layout.
        T::GetItemAppearance(appearance);
        if (WCmnUI_UIItem_Button::IsStretchedText(appearance) && !this->IsHorizontal())
            properties.HeightAtLeast(measuredHeight);  // otherwise a vertical caption would be cut off
        else if (WCmnUI_UIItem_Button::IsStretchedText(appearance))
            FitCaption(properties, metrics, this->GlobalProperties().GetCaption(), this->GetItemFont());
        AddButtonMargins(properties, CRect(), sizeType);
        return properties;
    }
};
