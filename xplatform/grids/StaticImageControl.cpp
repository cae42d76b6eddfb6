/*
 * Draws a named picture over a background color and reports double clicks and drags together with
 * the half that was hit. The constructor attaches the drag handlers to `mixinHost`, and
 * `CreateItem` hands the root handlers of that host, the paint request and the double-click
 * handler to the platform element. A change of `content` or `bgColor` leads to `Repaint`, which
 * also asks for a new layout if the preferred size differs. `element` is null before `CreateItem`
 * and after `DestroyItem`, so `Repaint` and `GetElementRect` check it first.
 */
#include "xplatform/grids/StaticImageControl.h"

#include "binding/DropData.h"
#include "core/PlatformCreators.h"
#include "items/OwnActions.h"
#include "items/UIItemContainer.h"
#include "platform/utils/text.h"
#include "platform/windows/desktop.h"

using TmsUtils::MakeDelegate;

namespace Framework::UI::Experimental {
namespace {

const ElementRegistration<ElementFactory<WStaticImageControl>> staticImage_factoryfactory(L"staticImage");

constexpr double maxPreferredSize = 64;

}  // namespace

WStaticImageControl::WStaticImageControl(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      content(MakeDelegate<&WStaticImageControl::Repaint>(this)),
      bgColor(MakeDelegate<&WStaticImageControl::Repaint>(this)),
      mixinHost(*this) {
    content.DisableOnlyReadNewValues();  // the same name may stand for a new picture

    // `event` refers to a member of this control, so the returned handler may keep the reference
    // after `makeHandler` has returned.
    const auto makeHandler = [this](IEventBinding& event) {
        return [this, &event](const IPlatformElement::DragEvent& drag, EventResult& result) {
            result.value = FireDragEvent(event, drag);
        };
    };
    IPlatformElement::EventHandlers drags;
    drags.onDragEnter = makeHandler(onDragEnter);
    drags.onDragOver = makeHandler(onDragOver);
    drags.onDrop = makeHandler(onDrop);
    drags.onDragLeave = [this](EventResult& result) {
        result.value = 0;
        onDragLeave.Fire();
    };
    mixinHost.AttachEventListeners(TmsUtils::Guid::Generate().ToString(), drags);
}

static const OwnActions staticImage_ownActions{L"@bgColor"};

BindingMap WStaticImageControl::GetBindingMap() {
    using Self = WStaticImageControl;
    // Built at the first call and shared by all instances, so it holds pointers to members and
    // nothing of a single control.
    static const BindingMapDestructor map{
        Prop(L"content", &Self::content),
        Prop(L"bgColor", &Self::bgColor),
        PassiveEvent<void(DropDataPtr)>(L"onDragEnter", &Self::onDragEnter),
        PassiveEvent<void()>(L"onDragLeave", &Self::onDragLeave),
        PassiveEvent<void(DropDataPtr)>(L"onDragOver", &Self::onDragOver),
        Event<void(DropDataPtr)>(L"onDrop", &Self::onDrop),
        Event<void(Str)>(L"onDblClick", &Self::onDblClick),
    };
    return map;
}

int WStaticImageControl::CreateItem(_ICmnUI_UIItemContainer& container) {
    WriteBgColor();
    IPlatformImageControl::RequestHandlers requests;
    IPlatformImageControl::EventHandlers events;
    InitializeCommonHandlers(events, requests);
    requests.paint = [this](SkCanvas* canvas) { return Paint(canvas); };
    events.element = mixinHost.RootEventHandlers();
    // Must follow the assignment above, which replaces the whole set and would wipe out the
    // double-click handler.
    InitializeImageHandlers(events.element);

    PEHandle window;
    container.GetPlatformWindow(window);
    const auto& create = GetPlatformElementCreators().imageControl;
    element = create ? create(window, requests, events) : nullptr;
    if (!element) return 0;
    // `element` is set by now, so a repaint caused by the first value of `content` can reach it.
    OnItemCreated();
    return Base::CreateItem(container);
}

void WStaticImageControl::OnItemCreated() {
    Base::OnItemCreated();
    content.InitValue();
}

void WStaticImageControl::DestroyItem() {
    element.reset();
    Base::DestroyItem();
}

LayoutProperties WStaticImageControl::CalculateLayoutProperties(CMNUI_DOCK_POSITION) {
    LayoutProperties properties;
    if (!IsItemVisible()) return properties;
    // Remembers the size, so that `Repaint` can tell whether another picture needs a new layout.
    properties.preferred = preferredImageSize = GetPreferredImageSize();
    properties.maximum = CSize(LayoutProperties::endless, LayoutProperties::endless);
    properties.StretchHorizontally();
    properties.StretchVertically();
    return properties;
}

// The size of the picture, but at most 64 x 64 pixels at 96 dpi. The container can show it larger.
CSize WStaticImageControl::GetPreferredImageSize() {
    const ImageList images = GetImageList();
    const auto image = images ? images->GetItem(content) : TmsUtils::comlike_ptr<IImage>();
    const double width = image ? image->GetWidth(nullptr) : 0, height = image ? image->GetHeight(nullptr) : 0;
    if (width < 1 || height < 1) return {};
    // The 1.0 keeps small pictures from growing: 32 x 16 stays as it is, while 128 x 32 gets the
    // share 0.5 and becomes 64 x 16.
    const double share = std::min({1.0, maxPreferredSize / width, maxPreferredSize / height});
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    return {metrics.ScaleH(ToPixel(width * share)), metrics.ScaleV(ToPixel(height * share))};
}

// Painting

void WStaticImageControl::Repaint() {
    if (!element) return;
    element->Update();
    // Stores the new size and keeps the old one for the comparison. A new picture of the same size
    // is thus only repainted.
    const CSize former = std::exchange(preferredImageSize, GetPreferredImageSize());
    if (preferredImageSize != former) InvalidateParentLayout();
}

bool WStaticImageControl::Paint(SkCanvas* canvas) {
    if (!canvas) return true;
    DrawBackground(canvas);
    const CRect contentRect = GetContentRect();
    if (contentRect.IsRectEmpty()) return true;
    const CRect imageRect = GetImageRect(contentRect);
    const auto image = FindImage();
    // An empty content rectangle has ended the method above, but a missing picture does not: the
    // overlay is still drawn.
    if (image && !imageRect.IsRectEmpty())
        image->Draw(DCXCDC(canvas), {.bounds = contentRect,
                                     .imageRect = imageRect,
                                     .metrics = &GetLayoutMetrics(),
                                     .placement = GetImagePlacement(),
                                     .effect = IsItemEnabled() ? IImage::Plain : IImage::Disabled});
    DrawOverlay(canvas);
    return true;
}

TmsUtils::comlike_ptr<IImage> WStaticImageControl::FindImage() {
    const Str& name = content.GetValue();
    if (name.IsEmpty()) return {};
    const ImageList images = GetImageList();
    auto image = images ? images->GetItem(name) : TmsUtils::comlike_ptr<IImage>();
    // `Paint` looks the picture up each time, so an unknown name is logged again at each painting.
    // An empty name means no picture and is not logged.
    if (!image) LogFault(L"there is no picture \"" + name + L"\"");
    return image;
}

void WStaticImageControl::DrawBackground(SkCanvas* canvas) {
    // A value that yields `Theme::ARGB()` counts as not set, and the container's color is used.
    const auto own = ValueOf<Theme::ARGB>(bgColor, L"bgColor");
    const Theme::ARGB color = own == Theme::ARGB() ? ItemGetBackgroundColor() : own;
    // `kSrc` replaces the old pixels. Blending would let earlier paintings show through a
    // translucent color.
    canvas->drawColor(color.ToSkColor(), SkBlendMode::kSrc);
}

// A one-way binding only sets the color. Writing to it would log that the user's input is lost.
void WStaticImageControl::WriteBgColor() {
    if (bgColor.IsWritable()) bgColor = TmsUtils::Any(ItemGetBackgroundColor());
}

void WStaticImageControl::OnColorSchemeChanged() {
    Base::OnColorSchemeChanged();
    WriteBgColor();
}

int WStaticImageControl::ToPixel(double coordinate) {
    // 2 to the power of 29: the sum of three such coordinates, 1610612736, still fits into an int.
    // The limit has to come before the cast, because casting a double beyond the range of int is
    // undefined.
    constexpr double limit = 1 << 29;
    return static_cast<int>(
        std::max(-limit, std::min(limit, coordinate)));  // in this order, NaN becomes `limit`
}

// Drops and double clicks

void WStaticImageControl::InitializeImageHandlers(IPlatformElement::EventHandlers& events) {
    events.onDoubleClick = [this](const MouseEvent& event, EventResult&) {
        if (event.button == 1) onDblClick.Fire(HalfAt({event.x, event.y}));
    };
}

// Returns "top" or "bottom", or an empty text for a point outside. With an odd height, the middle row belongs
// to the upper half.
WItemBase::Str WStaticImageControl::HalfAt(CPoint point) const {
    const CRect rect = GetElementRect();
    if (!rect.PtInRect(point)) return {};
    // With top 0 and bottom 41, the half height is 20, so rows 0 to 20 are the top and 21 to 40
    // the bottom. `PtInRect` has excluded row 41.
    return point.y < rect.bottom - rect.Height() / 2 ? L"top" : L"bottom";
}

// Fires the event and returns the drop effect that the data source has set. If the binding calls the data
// source only after a delay, the effect is still 0 here, and the drop is refused.
uint32_t WStaticImageControl::FireDragEvent(IEventBinding& event, const IPlatformElement::DragEvent& drag) {
    if (!drag.data) return 0;
    const auto data =
        std::make_shared<DropData>(TmsClip::DataPtr(*drag.data), WXmlNode(), HalfAt({drag.x, drag.y}), 0);
    event.FireAs<void(DropDataPtr)>(data);
    return data->effect;
}

}  // namespace Framework::UI::Experimental
