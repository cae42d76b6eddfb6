/*
 * Measures and paints an item that holds either a picture or a caption. Bound properties call
 * change handlers, which set the caption or flags such as hasItem and ask for a repaint or a new
 * layout. Layout starts in CalculateLayoutProperties, which sizes pictures itself and leaves
 * captions to MeasureSingleLine or MeasureLines. Painting starts in DrawUIItem, which hands over
 * to DrawIcon, DrawListItem or the drawing manager. Both paths share GetPadding, HasBorder and
 * GetTextWidth, so a change to one of these affects the measured size and the painted result
 * together.
 */
#include "controls/StatusText.h"

#include <algorithm>

#include "binding/ControlProp.h"
#include "containers/ViewContainer.h"
#include "core/DpiScale.h"
#include "core/IFrameWrkMgr.h"
#include "core/PrefObject.h"
#include "frames/FrameVisual.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/AfterUse.h"
#include "items/AttributeNames.h"
#include "items/ElementFactory.h"
#include "platform/drawing/text.h"
#include "platform/resources.h"
#include "platform/utils/typing.h"
#include "platform/windows/desktop.h"
#include "uiconfig/GlobalItemProperties.h"

using Framework::DCXCDC;
using Framework::IImage;
using Framework::LayoutProperties;
using TmsUtils::MakeDelegate;
using Str = TmsStringT<wchar_t>;

namespace {

const ElementRegistration<ElementFactory<WCmnUI_StatusText>> statusText_factoryfactory(L"statusText");
const AttributeNames ofHeight(L"appearance of statusText", {L"tight", L"loose"}),
    ofBorder(L"border", {L"none", L"solid"}),
    ofJustification(L"justification", {L"notSet", L"left", L"center", L"right", L"fill"});

CBoxPrefObject<bool> cachesExtents(L"Framework", L"CacheStatusTextHeightForWidth", true);

constexpr int endless = 65535;
// A COLORREF has a zero high byte (white is 0x00FFFFFF), so this value cannot be mistaken for a
// color.
constexpr unsigned long noBackground = 0xFFFFFFFF;
constexpr int readableWidth = 320;    // preferred length of wrapped lines if no width is set
constexpr int uncutWidth = 100;       // a value from a data source may be cut off, but not below this width
constexpr int maxRefreshDepth = 100;  // a refresh may lay out other texts, which refresh in turn

struct TextStyle {
    const wchar_t* name;
    Glazier::Font font;
    int dialogColor;  // -1: the item's own color
};
constexpr TextStyle styles[] = {{L"maininstruction", Glazier::Font_Instruction, 0},
                                {L"emphasized", Glazier::Font_Bold, 1},
                                {L"slightlyEmphasized", Glazier::Font_Cue, 2},
                                {L"body", Glazier::Font_Default, -1}};
const AttributeNames ofTextStyle(L"style", styles, &TextStyle::name), ofPlainText(L"style", {L"normal"});

// Returns null for "normal" and for any other name outside the table; the callers then fall back
// to the base class.
const TextStyle* FindStyle(const Str& name) {
    const auto* found =
        std::ranges::find_if(styles, [&](const TextStyle& style) { return name == style.name; });
    return found == std::end(styles) ? nullptr : found;
}

// A size larger than the area sticks out evenly: a width of 20 within 10 starts 5 to the left of
// it.
CRect Centered(CSize size, const CRect& within) {
    const CPoint corner(within.left + (within.Width() - size.cx) / 2,
                        within.top + (within.Height() - size.cy) / 2);
    return {corner, size};
}

}  // namespace

// contextMenu has no handler, because it is read when the menu is asked for and affects neither
// size nor look.
WCmnUI_StatusText::WCmnUI_StatusText(WCmnUI_GlobalItemProperties& properties)
    : WItemControl(properties),
      text(MakeDelegate<&WCmnUI_StatusText::OnTextChanged>(this)),
      item(MakeDelegate<&WCmnUI_StatusText::OnListItemChanged>(this)),
      xmlItem(MakeDelegate<&WCmnUI_StatusText::OnXmlItemChanged>(this)),
      multiLine(MakeDelegate<&WCmnUI_StatusText::OnLooksChanged>(this)),
      multiLineFixed(MakeDelegate<&WCmnUI_StatusText::OnLooksChanged>(this)),
      appearance(MakeDelegate<&WCmnUI_StatusText::OnLooksChanged>(this)),
      style(MakeDelegate<&WCmnUI_StatusText::OnStyleChanged>(this)),
      justification(MakeDelegate<&WCmnUI_StatusText::OnLooksChanged>(this)),
      border(MakeDelegate<&WCmnUI_StatusText::OnLooksChanged>(this)),
      background(MakeDelegate<&WCmnUI_StatusText::OnLooksChanged>(this)),
      iconSize(MakeDelegate<&WCmnUI_StatusText::OnLooksChanged>(this)),
      iconTightFit(MakeDelegate<&WCmnUI_StatusText::OnLooksChanged>(this)),
      wrapWidth(MakeDelegate<&WCmnUI_StatusText::OnLooksChanged>(this)),
      fillAvailWidth(MakeDelegate<&WCmnUI_StatusText::OnLooksChanged>(this)),
      contentSize(MakeDelegate<&WCmnUI_StatusText::OnLooksChanged>(this)),
      preserveAspectRatio(MakeDelegate<&WCmnUI_StatusText::OnLooksChanged>(this)),
      iconSupportsEffect(MakeDelegate<&WCmnUI_StatusText::OnLooksChanged>(this)) {}

WCmnUI_StatusText::~WCmnUI_StatusText() = default;

BindingMap WCmnUI_StatusText::GetBindingMap() {
    using Self = WCmnUI_StatusText;
    static const BindingMapDestructor map{
        Prop(L"contentSize", &Self::contentSize),
        Prop(L"text", &Self::text, L"useCaption"),
        Prop(L"item", &Self::item),
        Prop(L"xmlItem", &Self::xmlItem),
        Prop(L"multiLine", &Self::multiLine),
        Prop(L"multiLineFixed", &Self::multiLineFixed),
        Prop(L"appearance", &Self::appearance, L"tight"),
        Prop(L"style", &Self::style, L"normal"),
        Prop(L"justification", &Self::justification, L"notSet"),
        Prop(L"border", &Self::border, L"none"),
        Prop(L"background", &Self::background, noBackground),
        Prop(L"iconSize", &Self::iconSize, 16),
        Prop(L"iconTightFit", &Self::iconTightFit),
        Prop(L"wrapWidth", &Self::wrapWidth),
        Prop(L"contextMenu", &Self::contextMenu),
        Prop(L"fillAvailWidth", &Self::fillAvailWidth),
        Prop(L"preserveAspectRatio", &Self::preserveAspectRatio),
        Prop(L"iconSupportsEffect", &Self::iconSupportsEffect, 1),
        Event<void(unsigned)>(L"onClick", &Self::onClick),
        Event<void(unsigned)>(L"onDoubleClick", &Self::onDoubleClick),
    };
    return map;
}

// Already reads some properties, because the first layout needs them.
int WCmnUI_StatusText::CreateItem(_ICmnUI_UIItemContainer& container) {
    OnItemCreated();
    multiLineFixed.Update(false);
    contentSize.Update(false);
    item.Update(true);
    wrapWidth.Update(false);
    fillAvailWidth.Update(false);
    border.Update(true);
    iconTightFit.Update(false);
    iconSupportsEffect.Update(false);
    xmlItem.Update(false);
    // Layout and painting test this flag and not the property, so it has to be right before the
    // base class goes on.
    hasXmlItem = xmlItem.GetValue().IsValid();
    return WCmnUI_UIItem::CreateItem(container);
}

// Property changes

void WCmnUI_StatusText::UpdateFromBindings(bool force) {
    // Without this flag each property that changes during the refresh would ask for a new layout,
    // although the refresh may itself be part of one: CalculateLayoutProperties calls this method
    // before it measures a caption.
    isRefreshing = force;
    WItemControl::UpdateFromBindings(force);
    isRefreshing = false;
}

void WCmnUI_StatusText::OnLooksChanged() {
    // During a forced refresh the layout reads the values itself, so a further request would be
    // pointless.
    if (isRefreshing || GetForceRefresh()) return;
    InvalidateItem(1);
    InvalidateParentLayout();
}

void WCmnUI_StatusText::OnStyleChanged() {
    // The style decides through IsLiteral whether "&" has to be converted, so the caption is set
    // again from its source: the item if it supplies the text, otherwise the text property.
    hasItemText ? ShowText(item.GetValue().GetString(), true) : OnTextChanged();
    OnLooksChanged();
}

void WCmnUI_StatusText::OnTextChanged() {
    // "useCaption" is a marker and not a text to show; with it the caption that the item already
    // has stays. A one-time binding counts as text of the UI document, any other kind as data.
    if (text.GetValue() != L"useCaption") ShowText(text, text.GetBindType() != Framework::OneTime);
}

// In a text of the UI document, "&" marks the mnemonic letter. In a bound value it is a plain character.
void WCmnUI_StatusText::ShowText(const Str& shown, bool isData) {
    // A bound "A&B" is converted so that B does not become a mnemonic. The literal styles need no
    // conversion, since they show the character anyway.
    SetCaptionText((isData && !IsLiteral() ? ToMenuText(shown) : shown).c_str());
}

bool WCmnUI_StatusText::IsLiteral() const {
    // These styles show "&" as it is, for example in file names.
    return style.GetValue() == L"body" || style.GetValue() == L"maininstruction";
}

void WCmnUI_StatusText::OnListItemChanged() {
    const CSize& size = contentSize.GetValue();
    // The item counts as present if contentSize reserves at least 1 by 1 for it, even while the
    // item itself has no size yet.
    const bool had =
        std::exchange(hasItem, (size.cx >= 1 && size.cy >= 1) ||
                                   !item.GetValue().GetRect(GetLayoutMetrics(), nullptr).IsRectEmpty());
    // An item without a bitmap supplies the caption instead of a picture.
    const bool hadText = std::exchange(hasItemText, hasItem && !item.GetValue().HasBitmap());
    // hadText is tested as well, because an item that loses its text or turns into a picture would
    // otherwise leave the old caption behind.
    if (hasItemText || hadText) ShowText(item.GetValue().GetString(), true);
    // Reached when a picture appears, changes or goes, or when the item is gone. Changes of the
    // text are left to ShowText.
    if (!hasItemText && (hasItem || had)) {
        InvalidateItem(1);
        InvalidateParentLayout();
    }
}

void WCmnUI_StatusText::OnXmlItemChanged() {
    const bool had = std::exchange(hasXmlItem, xmlItem.GetValue().IsValid());
    // Going from one valid node to another only repaints, because CalculateLayoutProperties gives
    // all these pictures the same sizes.
    if (had != hasXmlItem) InvalidateParentLayout();
    if (had || hasXmlItem) InvalidateItem(1);
}

void WCmnUI_StatusText::UpdateAvailableForIcon() {
    const bool had = std::exchange(hasIcon, !GetIconName().IsEmpty());
    if (had != hasIcon) InvalidateParentLayout();  // otherwise an icon has only the space of the text
    InvalidateItem(1);
}

// The mouse

int WCmnUI_StatusText::OnItemLButtonDown(unsigned flags, CPoint) { return FireMouseEvent(onClick, flags); }
int WCmnUI_StatusText::OnItemLButtonDblClk(unsigned flags, CPoint) {
    return FireMouseEvent(onDoubleClick, flags);
}

// Before the event, commits text that was typed in another control. Otherwise the program could read the old
// value.
int WCmnUI_StatusText::FireMouseEvent(IEventBinding& event, unsigned flags) {
    if (!event.GetEventBind()->IsBound()) return 0;
    // Committing the typed text and moving the focus can lead to the destruction of this item. The
    // weak pointer is therefore tested before each later use of the item; "event" is one of its
    // members and would be gone too.
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    FinishTyping();
    if (alive) ReturnFocusAfterUse(*this, Use::Chosen);
    if (alive) event.Fire(flags);
    return 1;
}

// Only answers whether there is a menu; OnItemContextMenu opens it.
int WCmnUI_StatusText::OnItemRButtonUp(unsigned, CPoint) { return !contextMenu.GetValue().IsEmpty(); }

int WCmnUI_StatusText::OnItemContextMenu(CWnd*, CPoint point) {
    if (contextMenu.GetValue().IsEmpty()) return 0;
    if (auto* const windows = InterfaceOf<IUserInterfaceMgr>(GetFrameWorkMgr()))
        windows->ShowFlyoutMenu(contextMenu, point, GetDataContext(), CRect());
    return 1;
}

// A tooltip that only repeats the visible caption is not shown, unless the caption is cut off. A caption that
// is cut off also becomes the tooltip if there is no other.
int WCmnUI_StatusText::GetToolTipText(Str& tip) const {
    Str caption;
    GetCaptionText(caption);
    caption = StripMenuText(caption);
    // Compares the width of the caption on one line with the width of the item: a caption of 120
    // in an item of 100 is cut off. With multiLine the text wraps, so it does not count as cut
    // off.
    const bool isCutOff =
        !multiLine.GetValue() &&
        GetLayoutMetrics().TextExtent(caption, const_cast<WCmnUI_StatusText*>(this)->GetItemFont()).cx >
            GetLayoutRect().Width();
    if (WCmnUI_UIItem_StatusText::GetToolTipText(tip)) {
        // Beside a picture the caption is not visible, so a tip that equals it still tells the
        // user something.
        if (ShowsListItemImage() || tip != caption || isCutOff) return 1;
    } else if (isCutOff) {
        tip = caption;
        return 1;
    }
    // Removes what the base class may have filled in, so that the answer 0 comes with an empty
    // tip.
    tip = Str();
    return 0;
}

// Appearance and painting

const Str& WCmnUI_StatusText::GetIconName() const {
    return const_cast<WCmnUI_StatusText*>(this)->IconBinding().GetValue();
}

Glazier::Font WCmnUI_StatusText::GetItemFont() {
    const TextStyle* const found = FindStyle(style.GetValue());
    return found ? found->font : WCmnUI_UIItem_StatusText::GetItemFont();
}

unsigned long WCmnUI_StatusText::GetItemTextColor() const {
    // "body" is in the table with the color -1, so it takes its font from the table but its color
    // from the base class.
    const TextStyle* const found = FindStyle(style.GetValue());
    return found && found->dialogColor >= 0
               ? Glazier::Schemes().GetDialogFontColor(found->dialogColor).ToColorRef()
               : WCmnUI_UIItem_StatusText::GetItemTextColor();
}

int WCmnUI_StatusText::GetItemAppearance(CMNUI_ITEM_APPEARANCE& result) const {
    const int answer = WCmnUI_UIItem_StatusText::GetItemAppearance(result);
    const Str& side = justification.GetValue();
    const bool isAtRight =
        const_cast<WCmnUI_StatusText*>(this)->GetDockPanelPosition().side == CMNUI_DOCK_RIGHT;
    // An explicit justification wins. "notSet" and "fill" follow the docking: an item docked at
    // the right is aligned right, any other left.
    result.textAlignment = side == L"center"                                    ? Text_Centered
                           : side == L"right" || (side != L"left" && isAtRight) ? Text_AtRight
                                                                                : Text_AtLeft;
    // Sizes below 24, such as the default 16, keep the class chosen by the base class; 24 gives
    // medium and 32 gives large.
    if (iconSize.GetValue() >= 24)
        result.imageSizeClass = iconSize.GetValue() > 24 ? Image_Large : Image_Medium;
    // With neither an item nor an icon there is only text to show, so the face is set to text
    // whatever the base class chose.
    if (!hasItem && GetIconName().IsEmpty())
        result.faceFlags = (result.faceFlags & ~ItemFace_Image) | ItemFace_Text;
    // MeasureCaption reads this flag too: a literal caption keeps its "&" and gets room for tabs,
    // while other text is stripped of its menu marks.
    if (IsLiteral()) result.faceFlags |= ItemFace_LiteralCaption;
    return answer;
}

CRect WCmnUI_StatusText::GetPadding() {
    // An icon gets no padding, so its layout size is exactly the scaled iconSize plus the border.
    return GetIconName().IsEmpty() ? WCmnUI_UIItem_StatusText::GetPadding() : CRect();
}

TmsUtils::comlike_ptr<IImage> WCmnUI_StatusText::GetXmlItemImage() const {
    // The result is null without an image list, so the callers test it before use.
    const Framework::ImageList images = WCmnUI_Control::GetImageList();
    return images ? images->GetItem(xmlItem.GetValue().Attribute(L"@icon").GetString()) : nullptr;
}

void WCmnUI_StatusText::DrawUIItem(const DCXCDC& dc) {
    // The picture of xmlItem takes the place of everything else. If it cannot be found, nothing is
    // painted, neither caption nor border nor background.
    if (hasXmlItem) {
        const auto image = GetXmlItemImage();
        if (!image) return;
        CRect rect = GetLayoutRect();
        const int height = image->GetHeight(nullptr);
        // Narrows the area to the width that the picture has at full height, so that it stays at
        // the left edge. A picture of 40 by 20 in an item of 200 by 30 gets 40 * 30 / 20 = 60. The
        // test of the height avoids a zero divisor.
        if (justification.GetValue() == L"left" && height > 0)
            rect.right = std::min<int>(rect.right,
                                       rect.left + MulDiv(image->GetWidth(nullptr), rect.Height(), height));
        image->Draw(dc, rect, GetLayoutMetrics(), IImage::Fit, IImage::Plain);
        return;
    }
    WCmnUI_ItemAppearanceState state(*this);
    GetCaptionText(state.caption);
    state.font = GetItemFont();
    state.wordWrap = IsMultiLine();
    CDC* const target = CDC::FromHandle(dc.GetHDC());
    // The frame takes one pixel on each side, which matches the 2 that the layout adds to width
    // and height. Everything painted later stays inside it.
    if (target && HasBorder()) {
        target->FrameRect(&state.rect, CBrush::FromHandle(GetSysColorBrush(COLOR_BTNSHADOW)));
        state.rect.DeflateRect(1, 1);
    }
    if (target && background.GetValue() != noBackground)
        target->FillSolidRect(&state.rect, static_cast<COLORREF>(background.GetValue()));

    if (!GetIconName().IsEmpty()) return DrawIcon(dc, state);
    if (ShowsListItemImage()) return DrawListItem(dc, state);
    const bool isAtReadingSide =
        state.appearance.textAlignment == Text_AtLeft && justification.GetValue() != L"left";
    // Wraps the text at the width for which its height was measured, even if the item is wider.
    if (wrapWidth > 0 && !multiLineFixed && !fillAvailWidth &&
        state.appearance.textAlignment == Text_AtLeft) {
        // If the item is 300 wide and the text was measured for 200, the spare 100 is taken off
        // the right, or off the left for text that reads from the right, which so keeps to its own
        // side. In an item narrower than the text width, the maximum with 0 keeps the area from
        // growing.
        const int spare = std::max(state.rect.Width() - GetTextWidth(), 0);
        if (isAtReadingSide &&
            TmsDrawing::FindReading(state.caption.AsView()) == TmsDrawing::Reading::FromRight)
            state.rect.left += spare;
        else
            state.rect.right -= spare;
    }
    // Must come after the wrapping step, which tests for Text_AtLeft and would be skipped
    // otherwise. An explicit "left" is excluded, so it stays left for every script.
    if (isAtReadingSide) state.appearance.textAlignment = Text_AtReadingSide;
    GetItemDrawingMgr()->DrawItemText(dc, state);
}

void WCmnUI_StatusText::DrawIcon(const DCXCDC& dc, const WCmnUI_ItemAppearanceState& state) {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    // A tight fit takes iconSize exactly. Otherwise the size class decides, less a margin on each
    // side: a class of 16 pixels with a margin of 1 leaves 14.
    const int side = iconTightFit
                         ? metrics.ScaleH(iconSize)
                         : metrics.IconSize(state.appearance.IconSizeIndex()) - 2 * metrics.ScaleH(1);
    const CRect rect = Centered({side, side}, state.rect);
    const int placement = iconTightFit ? IImage::Largest : IImage::Natural;
    const IImage::Effect effect = !state.enabled       ? IImage::Disabled
                                  : iconSupportsEffect ? IImage::Icon
                                                       : IImage::Plain;
    const Framework::ImageList images = WCmnUI_Control::GetImageList();
    // Without an image list the name is drawn by the framework. With one, a name that the list
    // does not contain draws nothing.
    if (!images) return Framework::DrawIcon(dc, GetIconName(), rect, placement, effect);
    if (const auto image = images->GetItem(GetIconName())) image->Draw(dc, rect, metrics, placement, effect);
}

CSize WCmnUI_StatusText::GetListItemSize() const {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const CRect own = item.GetValue().GetRect(metrics, nullptr);
    // The item's own size wins. contentSize is only the fallback, and it still has to be scaled
    // for the dpi.
    if (!own.IsRectEmpty()) return own.Size();
    const CSize& size = contentSize.GetValue();
    return {metrics.ScaleH(size.cx), metrics.ScaleV(size.cy)};
}

void WCmnUI_StatusText::DrawListItem(const DCXCDC& dc, const WCmnUI_ItemAppearanceState& state) {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    // Passes the area that is really available, which GetListItemSize cannot do during layout.
    const CRect own = item.GetValue().GetRect(metrics, &state.rect);
    const CSize size = own.IsRectEmpty() ? GetListItemSize() : own.Size();
    item.GetValue().Paint(dc, Centered(size, state.rect), metrics, false, false, state.enabled != 0,
                          IImage::Plain);
}

// Layout

bool WCmnUI_StatusText::IsMultiLine() const {
    // A line break in the caption also makes the item multi-line, so a new bound text can switch
    // between the two ways of measuring.
    if (multiLine.GetValue() || wrapWidth.GetValue() > 0) return true;
    Str caption;
    GetCaptionText(caption);
    return caption.Find(L'\n') >= 0 || caption.Find(L'\r') >= 0;
}

bool WCmnUI_StatusText::CaptionChangedAffectsLayout() const {
    // Only a single line that fills the available width keeps its place whatever it says. In the
    // other cases the width or the number of lines can follow the text.
    return IsMultiLine() || !fillAvailWidth.GetValue();
}

// Returns the size of the caption with its padding. Callers on the way through
// CalculateLayoutProperties pass false for withBorder, because the border is added there;
// GetHeightForSpecificWidth has no such step and passes true.
CSize WCmnUI_StatusText::MeasureCaption(int widthLimit, bool withBorder) {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const CRect padding = GetPadding();
    const int borders = withBorder && HasBorder() ? 2 : 0, spare = metrics.ScaleH(2);
    // Takes off what the text cannot use, and the same amounts are added to the result at the end.
    // A limit of 100 with 6 of padding, a border and a spare of 2 goes to 94, 92 and 90. A limit
    // of 0 means no limit, so each step stops at 1.
    if (widthLimit > 0)
        for (const int taken : {static_cast<int>(padding.left + padding.right), borders, spare})
            widthLimit = std::max(widthLimit - taken, 1);

    Str caption;
    GetCaptionText(caption);
    CMNUI_ITEM_APPEARANCE face;
    GetItemAppearance(face);
    if (face.faceFlags & ItemFace_LiteralCaption)
        caption.Replace(L"\t", L"0000000000");  // as wide as a tab can get
    else if (face.faceFlags & ItemFace_Text)
        caption = StripMenuText(caption);

    const Glazier::Font font = GetItemFont();
    const std::array key{static_cast<int>(font), metrics.DpiX(), widthLimit};
    const bool usesCache = cachesExtents;
    // The cache holds the sizes of one caption only, compared after tabs and menu marks were
    // replaced. A different caption empties it, as the key does not contain the text.
    if (usesCache && measuredText != caption) {
        measuredText.reset();
        extents.clear();
    }
    CSize extent;
    if (const auto known = extents.find(key); usesCache && known != extents.end()) {
        extent = known->second;
    } else {
        extent = metrics.TextExtent(caption, font, widthLimit);
        // A zero extent is returned without padding or border, so such a caption takes no room,
        // and it is not cached.
        if (extent == CSize()) return {};
        if (usesCache) {
            measuredText = caption;
            extents[key] = extent;
        }
    }
    return {extent.cx + padding.left + padding.right + borders + spare,
            extent.cy + padding.top + padding.bottom + borders};
}

int WCmnUI_StatusText::GetHeightForSpecificWidth(int width, bool) {
    // A picture of 40 by 20 at a width of 100 gets the height 20 * 100 / 40 = 50. If there is no
    // picture, or a side is below 1 and the division impossible, the height of the caption is
    // used.
    if (preserveAspectRatio && hasXmlItem)
        if (const auto image = GetXmlItemImage())
            if (const int w = image->GetWidth(nullptr), h = image->GetHeight(nullptr); w >= 1 && h >= 1)
                return h * width / w;
    return MeasureCaption(width, true).cy;
}

LayoutProperties WCmnUI_StatusText::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    if (!IsItemVisible()) return {};
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    LayoutProperties result;
    if (hasXmlItem) {
        // The picture itself is not asked for its size: 80 by 16 is the least it gets, and it can
        // stretch from there in both directions.
        result.preferred = result.minimum = {metrics.ScaleH(80), metrics.ScaleV(16)};
        result.maximum = {endless, endless};
        result.heightDependsOnWidth = preserveAspectRatio != 0;
        result.stretchFlags = Framework::Stretch_Both;
        return result;
    }
    const CRect padding = GetPadding();
    const CSize around(padding.left + padding.right, padding.top + padding.bottom);
    const int borders = HasBorder() ? 2 : 0;
    if (ShowsListItemImage()) {
        result.SetFixed(GetListItemSize() + around + CSize(borders, borders));
        // With "fill" the size of the picture remains the minimum, and only the upper limit is
        // lifted.
        if (justification.GetValue() != L"fill") return result;
        result.maximum = {endless, endless};
        result.stretchFlags = Framework::Stretch_Both;
        return result;
    }

    static int depth = 0;
    // Reads the values again first, so that the size belongs to the current text. The counter is
    // static and thus shared by all texts; at the limit an item is measured with the values it
    // has.
    if (GetForceRefresh() && depth < maxRefreshDepth) {
        ++depth;
        UpdateFromBindings(true);
        --depth;
    }
    if (!GetIconName().IsEmpty()) {
        const int side = metrics.ScaleH(iconSize);
        result.SetFixed(CSize(side, side) + around);
    } else {
        result = IsMultiLine() ? MeasureLines() : MeasureSingleLine(dock);
    }
    // The border is added here once for icons and captions, which is why the functions above
    // measure without it.
    for (CSize* const size : {&result.preferred, &result.minimum, &result.maximum})
        *size += CSize(borders, borders);
    if (multiLineFixed) return result;
    if (IsHorizontal()) {
        result.stretchFlags |= Framework::Stretch_Horizontal;
        result.MaximumWidthAtLeast(endless);
    } else {
        result.stretchFlags |= Framework::Stretch_Vertical;
        result.MaximumHeightAtLeast(endless);
    }
    return result;
}

LayoutProperties WCmnUI_StatusText::MeasureSingleLine(CMNUI_DOCK_POSITION dock) {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    LayoutProperties result = WCmnUI_UIItem_StatusText::CalculateLayoutProperties(dock);
    // In a bar at the left or right, the text is turned by 90 degrees.
    const bool isVertical = dock.side == CMNUI_DOCK_LEFT || dock.side == CMNUI_DOCK_RIGHT ||
                            (dock.side == CMNUI_DOCK_NONE && !IsHorizontal());
    // "along" is the direction in which the text runs and "across" its line height, so the steps
    // below serve both orientations.
    const auto along = isVertical ? &SIZE::cy : &SIZE::cx, across = isVertical ? &SIZE::cx : &SIZE::cy;
    // A negative length means that none is set. With a limit of 200, a preferred length of 260
    // becomes 200, while a minimum of 50 stays.
    if (const int length = static_cast<int>(GlobalItemProps().GetLength().cx); length >= 0) {
        const LONG limit = metrics.ScaleH(length);
        result.maximum.*along = limit;
        result.preferred.*along = std::min(result.preferred.*along, limit);
        result.minimum.*along = std::min(result.minimum.*along, limit);
    }
    // "tight" replaces the height from the base class by exactly one line of text plus padding.
    if (appearance.GetValue() == L"tight") {
        const CRect padding = GetPadding();
        result.preferred.*across = result.minimum.*across =
                                       result.maximum.*across =
                                           metrics.TextHeight(GetItemFont()) + padding.top + padding.bottom;
    }
    if (fillAvailWidth) {
        result.stretchFlags |= Framework::Stretch_Horizontal;
        result.MaximumWidthAtLeast(endless);
    }
    const bool isData =
        hasItemText || (text.GetValue() != L"useCaption" && text.GetBindType() != Framework::OneTime);
    // Lets the user make the surroundings narrower than a long bound value: a minimum of 300 drops
    // to the scaled 100, while one of 60 stays. Texts of the UI document keep their full minimum.
    if (isData && IsWidthSetByUser())
        result.minimum.*along = std::min<LONG>(result.minimum.*along, metrics.ScaleH(uncutWidth));
    return result;
}

// Whether the user determines the width of the surroundings, as for frames, panels, documents and docked
// bars. Dialogs grow with the text instead.
bool WCmnUI_StatusText::IsWidthSetByUser() {
    _ICmnUI_UIItemContainer* const container = GetItemContainer();
    // For a toolbar the container alone decides; the items and windows above it are not looked at.
    if (container && container->GetContainerKind() == _ICmnUI_UIItemContainer::Toolbar)
        return !container->IsInDialUpOrModelessDialog();
    for (Framework::ILayoutItem* above = GetParentLayoutItem(); above; above = above->GetParentLayoutItem())
        if (const auto* view = dynamic_cast<WViewContainer*>(above);
            view && view->GetViewCategory() != L"view+tab")
            return true;
    const HWND window = container ? AfxSafeHwnd(container->GetContainerWnd()) : nullptr;
    // FromHandlePermanent gives null for a window that has no lasting MFC object, and the cast of
    // null is null, so the answer is then false.
    return dynamic_cast<IFrameVisual*>(CWnd::FromHandlePermanent(::GetAncestor(window, GA_ROOT)));
}

int WCmnUI_StatusText::GetTextWidth() {
    // The larger of the two settings counts. A length of -1 with a wrapWidth of 200 gives the
    // scaled 200, and if neither is positive the result is 0.
    const int length = std::max<int>(static_cast<int>(GlobalItemProps().GetLength().cx), wrapWidth);
    return length > 0 ? GetLayoutMetrics().ScaleH(length) : 0;
}

LayoutProperties WCmnUI_StatusText::MeasureLines() {
    LayoutProperties result;
    if (multiLineFixed) {
        // A limit of 0 means that only line breaks in the text itself start a new line.
        result.SetFixed(MeasureCaption(0, false));
        return result;
    }
    const int width = GetTextWidth();
    if (fillAvailWidth) {
        const CSize extent = MeasureCaption(0, false);
        // A text 500 wide with a text width of 200 prefers 200. The height given is that of the
        // unwrapped text; the one for the real width comes from GetHeightForSpecificWidth.
        result.preferred = {std::min<LONG>(extent.cx, width), extent.cy};
        result.maximum = {std::max(width, endless), extent.cy};
        result.stretchFlags = Framework::Stretch_Horizontal;
        result.heightDependsOnWidth = true;
        return result;
    }
    // "wrapWidth" is the width of the text alone, so the padding is added. Otherwise the text would be
    // measured at a smaller width than it is painted at, and perhaps get one line too many.
    const CRect padding = GetPadding();
    // MeasureCaption takes the same amounts off again: with 200, a padding of 6 and a spare of 2
    // it gets 208 and wraps at 200.
    const int around =
        width > 0 && wrapWidth ? padding.left + padding.right + GetLayoutMetrics().ScaleH(2) : 0;
    CSize extent = MeasureCaption(width + around, false);
    // Without a given width the text is first measured unwrapped, and only one that is too long to
    // read comfortably is measured again with a limit.
    if (const int readable = GetLayoutMetrics().ScaleH(readableWidth); width == 0 && extent.cx > readable)
        extent = MeasureCaption(readable, false);
    result.SetFixed(extent);
    // With wrapWidth the measured size stays fixed. Otherwise the item may shrink, and its height
    // then follows its width.
    if (wrapWidth) return result;
    result.minimum = {};
    result.heightDependsOnWidth = true;
    return result;
}
