#pragma once

#include "items/ClassicControl.h"
#include "items/LatePictures.h"
#include "items/WithBindings.h"
#include "platform/elements.h"
#include "xplatform/ItemBase.h"
#include "xplatform/lists/WindowLessItemMixinHost.h"

namespace Framework::UI::Experimental {

// The element "staticImage": a picture of the image list over a color. Drops and double clicks report
// whether the upper or the lower half was hit.
class WStaticImageControl : public ClassicControl<WStaticImageControl, WCmnUI_Control, WItemBase> {
public:
    using Base = ClassicControl<WStaticImageControl, WCmnUI_Control, WItemBase>;

    explicit WStaticImageControl(WCmnUI_GlobalItemProperties& properties);
    static BindingMap GetBindingMap();

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using Base::CreateItem;
    void DestroyItem() override;
    IPlatformElement* GetPlatformElement() override { return element ? element->GetElement() : nullptr; }
    Glazier::IMixinHost* GetMixinHost() override { return &mixinHost; }
    int DoesItemAcceptFocus() const override { return 0; }
    void OnItemCreated() override;

protected:
    CRect GetPadding() override { return CRect(); }
    using MouseEvent = IPlatformElement::MouseEvent;

    virtual void InitializeImageHandlers(IPlatformElement::EventHandlers& events);
    // Rectangles are in element coordinates.
    virtual CRect GetImageRect(const CRect& contentRect) const { return contentRect; }
    virtual CRect GetContentRect() const { return GetElementRect(); }
    virtual IImage::Placement GetImagePlacement() const { return IImage::Largest; }
    virtual void DrawBackground(SkCanvas* canvas);
    virtual void DrawOverlay(SkCanvas*) {}

    CRect GetElementRect() const { return element ? element->GetElement()->GetRect() : CRect(); }
    TmsUtils::comlike_ptr<IImage> FindImage();  // may be null
    void Repaint();
    // Cuts off the fraction. Limits the result to a range in which sums of coordinates cannot overflow.
    static int ToPixel(double coordinate);

    LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void UpdateAvailableForImageList() override {
        latePictures.Watch();
        Repaint();
    }
    void OnColorSchemeChanged() override;

private:
    CSize GetPreferredImageSize();
    bool Paint(SkCanvas* canvas);
    void WriteBgColor();  // writes the container's background color to the data source
    Str HalfAt(CPoint point) const;
    uint32_t FireDragEvent(IEventBinding& event, const IPlatformElement::DragEvent& drag);

    ITamsoBinding<Str> content;
    ITamsoBinding<TmsUtils::Any> bgColor;
    IEventBinding onDragEnter, onDragLeave, onDragOver, onDrop, onDblClick;
    CrossplatformWindowLessItemMixinHost mixinHost;
    std::unique_ptr<IPlatformImageControl> element;
    CSize preferredImageSize;
    LatePictures latePictures{ImageListBinding()};
};

// Base of the controls that extend a static image. Adds their properties to those of the image.
template <class Self>
class ImageBasedControl : public WithBindings<Self, WStaticImageControl> {
public:
    using WithBindings<Self, WStaticImageControl>::WithBindings;

protected:
    void VisitBindings(IBindingOwner::Visit visit) override { ImageBasedControl::IterateBindings(visit); }
    // Stretches the picture, because positions on it are fractions of the whole rectangle.
    IImage::Placement GetImagePlacement() const override { return IImage::Fill; }
};

}  // namespace Framework::UI::Experimental
