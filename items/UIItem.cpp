/*
 * Implements the behaviour shared by items placed in a toolbar or menu: texts, visibility,
 * measuring, hover, focus and painting. Texts, icon and command id live in a global properties
 * object that the item does not own, placement attributes are read from the bundle's node, and the
 * container is looked up through the bundle on demand. SetGlobalProperties has to run before the
 * text and identity methods, because they use that pointer directly. A change that can alter the
 * size goes through InvalidateParentLayout, which drops the cached contentSize so that
 * CalculateLayoutProperties measures again. A change of looks alone ends in InvalidateItem, which
 * only repaints.
 */
#include "items/UIItem.h"

#include <algorithm>

#include "binding/IDataContext.h"
#include "commandbars/KeySequence.h"
#include "containers/GridContainer.h"
#include "core/EventMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "frames/Element.h"
#include "frames/UserInterfaceMgr.h"
#include "items/AbstractItemVisitor.h"
#include "items/AfterUse.h"
#include "items/IItemBundle.h"
#include "items/IUIItemContainerData.h"
#include "items/ItemHighlight.h"
#include "items/ItemIterator.h"
#include "items/Mnemonic.h"
#include "items/UIItemContainer.h"
#include "platform/resources.h"
#include "platform/utils/exceptions.h"
#include "platform/windows/desktop.h"
#include "uiconfig/GlobalItemProperties.h"

using Framework::LayoutProperties;
using Str = TmsStringT<wchar_t>;

namespace {

// Has to equal the initial value of basicStyle in the header, since GetButtonBasicStyle compares
// the two to decide whether the attribute still has to be read.
constexpr unsigned notRead = 0xFFFFFFFF;
constexpr unsigned noIndex = 0xFFFFFFFF;

struct FaceName {
    const wchar_t* name;
    unsigned style;
};
// Searched in both directions: by name in GetButtonBasicStyle and by style in SetButtonBasicStyle.
// Names and styles must therefore both stay unique, or a style would be written back under a
// different name.
constexpr FaceName faceStyles[] = {{L"imageOnly", ItemFace_ImageOnly},
                                   {L"textOnly", ItemFace_TextOnly},
                                   {L"textBelowImage", ItemFace_TextBelowImage},
                                   {L"textRightOfImage", ItemFace_TextRightOfImage}};

// Assigns even when the text is empty, so the caller's old string never survives. The result tells
// whether there is any text, which lets the tooltip methods try one source and then fall back to
// another.
int AssignText(Str& out, const Str& text) {
    out = text;
    return !text.IsEmpty();
}

void ShowCommandPrompt(ICmnUI_FrameWrkMgr* manager, unsigned commandId) {
    if (auto* internal = InternalMgrOf(manager)) internal->ShowCommandPrompt(static_cast<int>(commandId));
}

// Whether the container is a bar in a dialog with the attribute "dialUp". The tooltips of its items have only
// a header.
bool IsOnBarOfDialUpDialog(_ICmnUI_UIItemContainer* container) {
    if (!container || !container->IsCommandBarContainer()) return false;
    IElement* above = container->GetParentElement();
    return above && above->GetTypeName() == L"dialog" && above->GetNode().Attribute(L"@dialUp").GetBool();
}

}  // namespace

// The highlight receives a reference to an item that is still being built. contentSize and
// forcedHiddenReasons are declared after it and do not exist yet, so its constructor must not
// touch them.
WCmnUI_UIItem::WCmnUI_UIItem() : highlight(std::make_unique<WItemHighlight>(*this)) {}

WCmnUI_UIItem::~WCmnUI_UIItem() {
    // Ends the tracked lifetime before anything else is torn down. An item that never got global
    // properties has nothing to unregister and sends no event.
    EndLifetime();
    if (!globalProperties) return;

    // The delegates are rebuilt here and must name the same method, object and property as in
    // SetGlobalProperties in order to match. The properties object has to outlive the item, since
    // it is still used for the guid and the manager below.
    globalProperties->UnRegister(TmsUtils::MakeDelegate<&WCmnUI_UIItem::OnCaptionChanged>(this), L"Caption");
    globalProperties->UnRegister(TmsUtils::MakeDelegate<&WCmnUI_UIItem::OnBitmapChanged>(this), L"Bitmap");
    const WCmnUI_Guid& guid = globalProperties->GetGuid();
    ICmnUI_FrameWrkMgr* manager = globalProperties->GetFrameworkManager();
    auto* events = manager && !guid.IsEmpty() ? manager->GetInterface<_ICmnUI_EventMgr>() : nullptr;
    if (!events) return;
    // The record is a local variable and its guid points into the properties' string, so receivers
    // must not keep either. The derived parts of the item are already gone at this point, so the
    // item pointer serves to identify it, not to call into derived behaviour.
    const CMNUI_ITEM_DESTROYED record{guid.GetString(), 0, this};
    events->FireEvent(CMNUI_EVENT_ITEM_DESTROYED, reinterpret_cast<LPARAM>(&record));
}

// Identity

const WCmnUI_Guid& WCmnUI_UIItem::GetGUID() const { return globalProperties->GetGuid(); }
unsigned WCmnUI_UIItem::GetCommandID() const { return globalProperties->GetCommandId(); }
void WCmnUI_UIItem::SetCommandID(unsigned id) { globalProperties->SetCommandId(id); }
IDataContext* WCmnUI_UIItem::GetDataContext() const { return globalProperties->GetItemDataContext(); }
bool WCmnUI_UIItem::DoesItemSupportCustomization() const { return bundle && !bundle->IsTemporary(); }

ICmnUI_FrameWrkMgr* WCmnUI_UIItem::GetFrameWorkMgr() const {
    return bundle ? bundle->GetFrameWrkMgr() : nullptr;
}

const wchar_t* WCmnUI_UIItem::GetComponentName() const {
    const Str& component = globalProperties->Component();
    return component.IsEmpty() ? nullptr : component.c_str();
}
const Str& WCmnUI_UIItem::GetNewForVersion() const { return globalProperties->NewForVersion(); }

CWnd* WCmnUI_UIItem::GetParentContainerWnd() const {
    _ICmnUI_UIItemContainer* container = Container();
    return container ? container->GetContainerWnd() : nullptr;
}

// Asks the bundle on each call instead of caching the container, so the answer follows
// SetItemBundle. It is null while there is no bundle, which is why callers fetch it once into a
// local and test it.
_ICmnUI_UIItemContainer* WCmnUI_UIItem::Container() const {
    return TmsPlatform::Guarded([this] { return bundle ? bundle->GetContainer() : nullptr; });
}
_ICmnUI_UIItemContainer* WCmnUI_UIItem::GetItemContainer() { return Container(); }
const _ICmnUI_UIItemContainer* WCmnUI_UIItem::GetItemContainer() const { return Container(); }

// Does not store the container, because Container() gets it from the bundle. Only the highlight is
// told about the new window, and only if the container differs from the current one.
int WCmnUI_UIItem::SetItemContainer(_ICmnUI_UIItemContainer* container) {
    if (container && container != Container()) highlight->SetContainerWindow(container->GetContainerWnd());
    return 1;
}

int WCmnUI_UIItem::InitItem(CMNUI_ITEM_INIT_INFO*) {
    if (CWnd* window = GetParentContainerWnd()) highlight->SetContainerWindow(window);
    return 1;
}

int WCmnUI_UIItem::CreateItem(_ICmnUI_UIItemContainer& container) {
    return CreateItem(container.GetContainerWnd());
}

// Clears the transient state and notifies the container, but does not delete the object. The
// highlight is reset first, before the container reacts.
void WCmnUI_UIItem::DestroyItem() {
    highlight->Reset();
    mouseOver = keyboardFocus = 0;
    TmsPlatform::Guarded([this] {
        if (_ICmnUI_UIItemContainer* container = Container()) container->OnItemDestroyed(this);
    });
}

void WCmnUI_UIItem::SetGlobalProperties(WCmnUI_GlobalItemProperties& properties) {
    const auto onCaption = TmsUtils::MakeDelegate<&WCmnUI_UIItem::OnCaptionChanged>(this);
    const auto onBitmap = TmsUtils::MakeDelegate<&WCmnUI_UIItem::OnBitmapChanged>(this);
    static const Str caption = L"Caption", bitmap = L"Bitmap";
    // When the properties are replaced, the old object must drop its delegates first. Otherwise it
    // would go on calling this item, and the destructor, which knows only the newest object, could
    // not unregister them.
    if (globalProperties) {
        globalProperties->UnRegister(onCaption, caption);
        globalProperties->UnRegister(onBitmap, bitmap);
    }
    globalProperties = &properties;
    properties.Register(onCaption, caption);
    properties.Register(onBitmap, bitmap);
    highlight->ListenForChanges();
}

void WCmnUI_UIItem::OnCaptionChanged() {
    CWnd* window = GetParentContainerWnd();
    if (!window || !window->GetSafeHwnd()) return;
    // A contentSize of 0 x 0 means not measured, so nothing can be compared and
    // CaptionChangedAffectsLayout alone decides. If the new caption measures exactly as before,
    // the costlier layout of the parents is skipped and a repaint is enough.
    const bool hasSameSize = contentSize != CSize() && MeasureFace() == contentSize;
    if (!hasSameSize && CaptionChangedAffectsLayout()) InvalidateParentLayout();
    InvalidateItem(1);
}

void WCmnUI_UIItem::OnBitmapChanged() {
    CWnd* window = GetParentContainerWnd();
    if (!window || !window->GetSafeHwnd()) return;
    // Unlike a caption change, an item that has not been measured yet needs no new layout here:
    // there is no cached size that could be out of date.
    if (contentSize != CSize() && MeasureFace() != contentSize)
        InvalidateParentLayout();  // the size has changed, for instance if the caption replaces the picture
    InvalidateItem(1);
}

// Texts

int WCmnUI_UIItem::GetCaptionText(Str& text) const {
    return AssignText(text, globalProperties->GetCaption());
}
int WCmnUI_UIItem::GetLongPromptText(Str& text) const {
    return AssignText(text, globalProperties->GetPlainToolTip());
}

int WCmnUI_UIItem::GetToolTipText(Str& text) const {
    // Returns 0 with an empty text, before captionRef or the global properties are consulted.
    if (IsOnBarOfDialUpDialog(Container())) return AssignText(text, {});
    // A captionRef on the placing element takes precedence, so one command can have different
    // tooltips in different places. If the resource yields an empty text, the global tooltip
    // overwrites it below.
    if (const Str reference = GetPlacementText(L"@captionRef"); !reference.IsEmpty())
        if (AssignText(text, Framework::Resources::GetTooltipBody(reference))) return 1;
    return AssignText(text, globalProperties->GetToolTipBody());
}

int WCmnUI_UIItem::GetToolTipHeaderText(Str& text) const {
    if (const Str reference = GetPlacementText(L"@captionRef"); !reference.IsEmpty())
        if (AssignText(text, Framework::Resources::GetTooltipHeader(reference))) return 1;
    return AssignText(text, globalProperties->GetToolTipHeader());
}

int WCmnUI_UIItem::GetToolTipGuid(Str& text) const {
    return AssignText(text, globalProperties->GetToolTipGuid());
}
int WCmnUI_UIItem::GetFirstShortCutKeyText(Str& text) const {
    return AssignText(text, globalProperties->GetShortcutText());
}

int WCmnUI_UIItem::SetCaptionText(const wchar_t* text) {
    globalProperties->SetCaption(text);
    return 1;
}
int WCmnUI_UIItem::SetLongPromptText(const wchar_t* text) {
    // The comparison avoids writing a text that is already set.
    if (globalProperties->GetPlainToolTip() != text) globalProperties->SetLongPrompt(text);
    return 1;
}
int WCmnUI_UIItem::SetToolTipText(const wchar_t* text) {
    const bool usesDocumentText = !text || !*text;  // the tooltip is then read from the document when needed
    // Clearing a tooltip that has not been cached changes nothing, so this returns before
    // GetToolTipBody is called for the comparison.
    if (usesDocumentText && !globalProperties->IsToolTipCached()) return 1;
    if (globalProperties->GetToolTipBody() != text) globalProperties->NormalizeTipMarkup(text);
    return 1;
}

int WCmnUI_UIItem::GetIcon(Str& icon) const {
    icon = globalProperties->GetIcon();
    return 1;
}
int WCmnUI_UIItem::SetIcon(const Str& icon) {
    globalProperties->SetCurrentIcon(icon);
    return 1;
}

Glazier::Font WCmnUI_UIItem::GetItemFont() {
    _ICmnUI_UIItemContainer* container = Container();
    return container ? container->ContainerGetItemFont() : static_cast<Glazier::Font>(Glazier::Font_Default);
}
unsigned long WCmnUI_UIItem::GetItemTextColor() const {
    _ICmnUI_UIItemContainer* container = Container();
    return container ? container->ContainerGetItemTextColor()
                     : Glazier::SchemeColorAt(Glazier::Color_Text).ToColorRef();
}

// Visibility and state

int WCmnUI_UIItem::IsItemVisible() const { return visible && !IsItemFrameworkHidden(); }
bool WCmnUI_UIItem::IsItemFrameworkHidden() const { return highlight->IsExcluded() || IsForcedHidden(); }

void WCmnUI_UIItem::SetItemVisibility(int newVisible) {
    if (visible == newVisible) return;
    visible = newVisible;
    InvalidateParentLayout();
}

bool WCmnUI_UIItem::GetForcedHidden(Str reason) const {
    return std::find(forcedHiddenReasons.begin(), forcedHiddenReasons.end(), reason) !=
           forcedHiddenReasons.end();
}

// Several callers can hide the item independently, each under its own reason, and it stays hidden
// until the last reason is removed. The result tells whether the layout is affected, so a caller
// that passes relayout as false can collect several changes and lay out once.
bool WCmnUI_UIItem::SetForcedHidden(Str reason, bool hide, bool relayout) {
    // This check also keeps each reason in the list at most once.
    if (GetForcedHidden(reason) == hide) return false;

    const bool hadReasons = IsForcedHidden();
    // Must be computed before the list changes, because IsItemVisible depends on it. Example:
    // hiding a visible item for A returns true, adding B returns false as it is already hidden,
    // removing A returns false as B remains, and removing B returns true if the item is shown.
    const bool affectsLayout = hide ? IsItemVisible() : shown;
    if (hide)
        forcedHiddenReasons.push_back(reason);
    else
        std::erase(forcedHiddenReasons, reason);
    const bool changes = affectsLayout && IsForcedHidden() != hadReasons;
    if (relayout && changes) InvalidateParentLayout();
    return changes;
}

bool WCmnUI_UIItem::IsExcluded() const {
    return bundle && bundle->GetNode().Attribute(L"@excluded").GetBool();
}
// Writes only the attribute in the document node. It requests neither a layout nor a repaint.
void WCmnUI_UIItem::SetExcluded(bool excluded) {
    if (bundle) bundle->GetNode().Attribute(L"@excluded").SetBool(excluded);
}

void WCmnUI_UIItem::ShowItem(int show, Framework::IWindowMover& mover) {
    const bool hidden = IsItemFrameworkHidden();
    // Returns before shown is set, so a hidden item that was not shown stays recorded as not
    // shown.
    if (show && !shown && hidden) return;

    const bool wasShown = std::exchange(shown, show);
    // Compares the earlier state with what is effective now. Example: an item that was shown and
    // has since been hidden by a reason gives true against false when ShowItem(1) is called, so
    // the parents are laid out again.
    if (wasShown != (show && !hidden)) InvalidateParentLayout();
    highlight->Move(SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | (show ? SWP_SHOWWINDOW : SWP_HIDEWINDOW), mover);
}

// Items start disabled, so the first EnableItem(1) returns 1 and repaints; repeating it returns 0.
// Hover is dropped in both directions and returns with the next mouse enter.
int WCmnUI_UIItem::EnableItem(int enable) {
    if (enabled == enable) return 0;
    enabled = enable;
    mouseOver = 0;
    InvalidateItem(1);
    return 1;
}

int WCmnUI_UIItem::SetPlaceHolderParent(_ICmnUI_UIItem* parent) {
    placeHolderParent = parent;
    return 1;
}

void WCmnUI_UIItem::UpdateItemRepresentation() { highlight->Update(); }

// Layout

void WCmnUI_UIItem::InvalidateParentLayout() {
    // The item's own cache is cleared before the parent is told, so that the layout that follows
    // cannot reuse the old contentSize.
    InvalidateCachedLayout();
    if (Framework::ILayoutItem* parent = GetParentLayoutItem()) parent->InvalidateLayout();
}
void WCmnUI_UIItem::InvalidateCachedLayout() {
    contentSize = CSize();
    WLayoutItem::InvalidateCachedLayout();
}
Framework::ILayoutItem* WCmnUI_UIItem::GetParentLayoutItem() {
    _ICmnUI_UIItemContainer* container = Container();
    return container ? container->AsLayoutItem() : nullptr;
}
const Glazier::IMetrics& WCmnUI_UIItem::GetLayoutMetrics() const {
    _ICmnUI_UIItemContainer* container = Container();
    return container ? container->GetMetrics() : Glazier::MetricsPrimaryDisplay();
}

CSize WCmnUI_UIItem::MeasureFace() {
    CSize size;
    CMNUI_DRAWINGMGR_ITEMSTATE state(*this);
    if (GetItemCategory() == CMNUI_ITEM_INVISIBLE)
        state.properties = nullptr;  // otherwise the caption would replace a missing picture
    GetItemDrawingMgr()->Measure(size, state);
    return size;
}

LayoutProperties WCmnUI_UIItem::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    if (!IsItemVisible()) return {};
    // Measures once and keeps the result until InvalidateCachedLayout resets it. Windowed items
    // are not measured here, so with an empty contentSize they get empty properties from the next
    // check.
    if (contentSize == CSize() && GetItemCategory() != CMNUI_ITEM_WINDOWED) contentSize = MeasureFace();
    if (contentSize == CSize()) return {};

    const bool isVertical = dock.side == CMNUI_DOCK_LEFT || dock.side == CMNUI_DOCK_RIGHT ||
                            (dock.side == CMNUI_DOCK_NONE && IsVerticalByDefault());
    const CRect padding = GetPadding();
    LayoutProperties properties;
    // Bars docked at the left or right show captions vertically, so width and height are exchanged.
    properties.SetFixed(isVertical ? CSize(contentSize.cy, contentSize.cx) : contentSize);
    // The padding is added after the exchange, so it belongs to the final sides. With the default
    // padding of 1, a face of 40 x 20 becomes 42 x 22 on a horizontal bar and 22 x 42 on a
    // vertical one.
    properties.Inflate({padding.left + padding.right, padding.top + padding.bottom});
    return properties;
}

bool WCmnUI_UIItem::IsVerticalByDefault() const {
    CMNUI_ITEM_APPEARANCE appearance;
    GetItemAppearance(appearance);
    // An orientation of 0 is treated like Row_AsContainer, so both leave the decision to the
    // container. Without a container the item counts as horizontal.
    if (appearance.orientation != 0 && appearance.orientation != Row_AsContainer)
        return appearance.orientation == Row_Vertical;
    _ICmnUI_UIItemContainer* container = Container();
    return container && !container->ContainerIsHorizontal();
}

void WCmnUI_UIItem::PerformLayoutInRect(CRect, Framework::IWindowMover& mover) {
    PositionOverlay(SWP_NOZORDER | SWP_NOACTIVATE, mover);
}
void WCmnUI_UIItem::PositionOverlay(unsigned flags, Framework::IWindowMover& mover) {
    highlight->Move(flags, mover);
}

std::unique_ptr<_ICmnUI_ItemDrawingMgr> WCmnUI_UIItem::GetItemDrawingMgr() const {
    ICmnUI_FrameWrkMgr* manager = GetFrameWorkMgr();
    return std::make_unique<WCmnUI_ItemDrawingMgr>(manager ? manager->GetDrawingMgr() : nullptr,
                                                   GetLayoutMetrics());
}

unsigned WCmnUI_UIItem::GetMinItemLen() const {
    return static_cast<unsigned>(GetLayoutMetrics().IconSize(0));
}

int WCmnUI_UIItem::IsHorizontal() const {
    CMNUI_ITEM_APPEARANCE appearance;
    GetItemAppearance(appearance);
    if (appearance.orientation != Row_AsContainer) return appearance.orientation != Row_Vertical;
    _ICmnUI_UIItemContainer* container = Container();
    return !container || container->ContainerIsHorizontal();
}

CMNUI_DOCK_POSITION WCmnUI_UIItem::GetOrientation() {
    return static_cast<CMNUI_DOCK_POSITION_TYPE>(Container()->GetDockPosition().side);
}

CMNUI_DOCK_POSITION WCmnUI_UIItem::GetDockPanelPosition() {
    return TmsPlatform::Guarded(CMNUI_DOCK_POSITION(CMNUI_DOCK_NONE), [&] {
        const DockPosition own = DockPositionFromString(GetPlacementText(L"@dock"), DockPosition_NotRead);
        // A dock value of zero counts as missing and gives way to the default.
        return CMNUI_DOCK_POSITION::FromDockPosition(own ? own : GetDefaultDockPosition());
    });
}

// Without the attribute "dock", items are lined up from the left if their container is docked at the top or
// bottom, and from the top if it is docked at the left or right or fills its parent. Grids have a default of
// their own.
DockPosition WCmnUI_UIItem::GetDefaultDockPosition() {
    _ICmnUI_UIItemContainer* container = Container();
    if (!container) return DockPosition_NotRead;
    if (dynamic_cast<WGridContainer*>(container->GetItemLayoutMgr(1)))
        return GetDefaultGridContainerCellDockPosition();
    _ICmnUI_UIItemContainerData* data = container->GetContainerData();
    // A container without data is treated as docked at the top, so its items line up from the
    // left.
    switch (data ? data->GetDock() : DockPosition_Top) {
        case DockPosition_Top:
        case DockPosition_Bottom:
            return DockPosition_Left;
        case DockPosition_Left:
        case DockPosition_Right:
        case DockPosition_Fill:
            return DockPosition_Top;
        default:
            return DockPosition_NotRead;
    }
}

int WCmnUI_UIItem::SetLength(unsigned length) {
    // The length is stored only in customize mode; the layout is invalidated in either case.
    if (IsCustomizeModeOn()) globalProperties->SetLength(static_cast<int>(length));
    InvalidateParentLayout();
    return 1;
}

unsigned WCmnUI_UIItem::GetItemIndex() const {
    return TmsPlatform::Guarded(noIndex, [&] {
        _ICmnUI_UIItemContainer* container = Container();
        if (!container || !container->GetContainerData()) return noIndex;
        WCmnUI_ItemIterator items(container->GetContainerData(), container->GetCurrentModeGuid());
        items.Start();
        const int horizontal = container->ContainerIsHorizontal();
        _ICmnUI_ItemBundle* next = nullptr;
        // The index counts the bundles that the iterator yields for the container's current mode,
        // starting at 0. It is a position in that sequence, not on the screen, and it can change
        // with the mode.
        for (unsigned index = 0; items.Next(&next); ++index)
            if (next->GetItem(horizontal, true) == this) return index;
        return noIndex;
    });
}

// Appearance

int WCmnUI_UIItem::GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const {
    _ICmnUI_UIItemContainer* container = Container();
    // Without a container or draw info the caller gets a reset appearance and a result of 1. A
    // result of 0 means that there are no global properties, and the container's values are then
    // left as they were filled in.
    if (!container || !container->GetItemDrawInfo(GetItemCategory(), appearance)) {
        appearance = {};
        return 1;
    }
    if (!globalProperties) return 0;
    uint32_t& face = appearance.faceFlags;
    // An item whose icon was cleared shows its text instead, so that it does not end up blank.
    if (globalProperties->IsIconCleared()) face = (face & ~ItemFace_Image) | ItemFace_Text;

    if (face & ItemFace_OnMenu) {
        // The const_cast is safe: reading only fills the cache.
        auto& described =
            placeHolderParent
                ? const_cast<WCmnUI_GlobalItemProperties&>(placeHolderParent->GetGlobalProperties())
                : *globalProperties;
        if (described.HasNoBitmapOnMenu() || GetItemCategory() == CMNUI_ITEM_DROPDOWN)
            face &= ~ItemFace_Image;
    }
    // Comes last so that an explicit itemFace replaces the basic style bits left by the steps
    // above. A style of 0 means that nothing was set and leaves those bits alone.
    if (const auto style = static_cast<uint32_t>(GetButtonBasicStyle()))
        face = (face & ~ItemFace_BasicStyleMask) | style;
    return 1;
}

unsigned long WCmnUI_UIItem::GetButtonBasicStyle() const {
    // The first read settles the value until SetButtonBasicStyle changes it, so the bundle should
    // be set before anyone asks. A missing or unknown itemFace is cached as 0 and not searched for
    // again.
    if (basicStyle != notRead) return basicStyle;
    return TmsPlatform::Guarded([&] {
        const Str text = GetPlacementText(L"@itemFace");
        const auto* found =
            std::ranges::find_if(faceStyles, [&](const FaceName& face) { return text == face.name; });
        return basicStyle = found == std::end(faceStyles) ? 0 : found->style;
    });
}

void WCmnUI_UIItem::SetButtonBasicStyle(unsigned long style) {
    TmsPlatform::Guarded([&] {
        // Calling the getter also loads basicStyle. Without that, the next line would mix the new
        // style into the marker for not read.
        if ((GetButtonBasicStyle() & ItemFace_BasicStyleMask) == style) return;
        basicStyle = (basicStyle & ~ItemFace_BasicStyleMask) | static_cast<unsigned>(style);

        if (bundle) {
            WXmlValueAccessor attribute = bundle->GetNode().Attribute(L"@itemFace");
            const auto* found = std::ranges::find(faceStyles, basicStyle, &FaceName::style);
            // A style without a name in the table, such as 0, removes the attribute, so a later
            // read gives 0 again.
            if (found == std::end(faceStyles))
                attribute.Delete();
            else
                attribute.SetString(found->name);
        }
        _ICmnUI_UIItemContainer* container = Container();
        if (!container || !container->GetContainerData()) return;
        WCmnUI_ItemIterator items(container->GetContainerData(), Str());
        // Only items that already exist need a new layout, so the iterator must not create others
        // along the way. Entries without an item come back as null and are skipped.
        items.SetCreatesItems(false);
        items.Start();
        _ICmnUI_UIItem* item = nullptr;
        while (items.NextItem(&item, container->ContainerIsHorizontal()))
            if (item) item->InvalidateLayout();
    });
}

Str WCmnUI_UIItem::GetPlacementText(const wchar_t* attribute) const {
    return bundle ? bundle->GetNode().Attribute(attribute).GetString() : Str();
}

// Hover and focus

int WCmnUI_UIItem::OnItemMouseEnter() {
    mouseOver = 1;
    InvalidateItem(1);
    ShowCommandPrompt(GetFrameWorkMgr(), GetCommandID());
    return 1;
}
int WCmnUI_UIItem::OnItemMouseLeave() {
    // A leave without a matching enter does nothing, which avoids a needless repaint and keeps the
    // command prompt of another item.
    if (!mouseOver) return 1;
    mouseOver = 0;
    InvalidateItem(1);
    ShowCommandPrompt(GetFrameWorkMgr(), 0);
    return 1;
}
int WCmnUI_UIItem::DoesItemAcceptFocus() const { return IsItemVisible() && IsItemEnabled(); }

int WCmnUI_UIItem::OnItemSetFocus() {
    keyboardFocus = 1;
    if (ItemSetFocusInvalidatesItem()) InvalidateItem(1);
    ShowCommandPrompt(GetFrameWorkMgr(), GetCommandID());
    return 1;
}
int WCmnUI_UIItem::OnItemKillFocus() {
    keyboardFocus = 0;
    auto* conductor = Framework::Internal::GetFlyoutConductor(GetFrameWorkMgr());
    // In piano mode hover and focus move together, so losing the focus also ends the hover. This
    // has to happen before InvalidateItem so that the repaint shows both changes.
    if (conductor && conductor->IsPianoMode(Container())) mouseOver = 0;
    ShowCommandPrompt(GetFrameWorkMgr(), 0);
    InvalidateItem(1);
    return 1;
}
int WCmnUI_UIItem::OnItemNavigateIn(NavigateBy) { return OnItemSetFocus(); }

int WCmnUI_UIItem::OnItemPianoModeMouseEnter(unsigned flags, CPoint) {
    _ICmnUI_UIItemContainer* container = Container();
    if (auto* conductor = Framework::Internal::GetFlyoutConductor(container->GetFrameWrkMgr())) {
        // The owner is read before OnItemPressed, so that the check below refers to the flyout
        // that was open when the pointer arrived.
        INavigableItem* owner = conductor->GetFlyoutOwner(container);
        conductor->OnItemPressed(container, nullptr);
        // If the flyout of another item was open, tells that item that the pointer has moved on.
        if (owner && owner != static_cast<INavigableItem*>(this)) owner->OnItemPianoModeMouseLeave(flags);
    }
    // The item takes the focus first and the hover second, and OnItemMouseEnter supplies the
    // result. The item must be in a container when this is called.
    container->SetFocusItem(this, NavigateBy_NativeFocus);
    return OnItemMouseEnter();
}
int WCmnUI_UIItem::OnItemPianoModeMouseLeave(unsigned) {
    Container()->KillItemFocus();
    return OnItemMouseLeave();
}

// Keys

int WCmnUI_UIItem::DoesKeyShowFlyout(unsigned key) const {
    _ICmnUI_UIItemContainer* container = Container();
    return container && container->ContainerDoesKeyShowFlyout(key);
}
int WCmnUI_UIItem::DoesKeyHideFlyout(unsigned key) const {
    _ICmnUI_UIItemContainer* container = Container();
    return container && container->ContainerDoesKeyHideFlyout(key);
}

int WCmnUI_UIItem::IsMnemonicHandled(MSG* message) {
    Str caption;
    GetCaptionText(caption);
    return IsMnemonicOf(caption, message);
}

// Painting

int WCmnUI_UIItem::InvalidateItem(int erase) {
    _ICmnUI_UIItemContainer* container = Container();
    if (!container) return 0;
    CWnd* window = container->GetContainerWnd();
    // A container whose window does not exist yet counts as success, since there is nothing to
    // repaint. Only a missing container gives 0.
    if (!window || !window->GetSafeHwnd()) return 1;
    const CRect rect = GetLayoutRect();
    container->InvalidateRect(&rect, erase);
    highlight->InvalidateOverlay();
    return 1;
}
int WCmnUI_UIItem::RedrawItem() {
    CWnd* window = GetParentContainerWnd();
    if (!window) return 0;
    window->UpdateWindow();
    return 1;
}

void WCmnUI_UIItem::DrawEx(const Framework::DCXCDC& dc) {
    // While the highlight covers the item, nothing is painted here.
    if (highlight->IsCoveringItem()) return;
    const HDC target = dc.GetHDC();
    const HGDIOBJ former = SelectObject(target, GetLayoutMetrics().FontHandle(GetItemFont()));
    if (!former) return;
    // The state is saved after the item's font has been selected, so restoring it brings back that
    // font and not the former one. That is why the former font has to be selected again separately
    // at the end.
    const int level = DcxSaveDC(dc);
    DrawUIItem(dc);
    DcxRestoreDC(dc, level);
    SelectObject(target, former);
}

int WCmnUI_UIItem::DrawSelectionRect(CDC* dc) {
    CRect frame = GetLayoutRect();
    // Draws up to three nested frames, each one pixel further in, and stops when nothing is left:
    // a 4 x 4 item gets two. DrawFocusRect uses XOR, so a second call with the same rectangle
    // removes the frames again.
    for (int i = 0; i < 3 && !frame.IsRectEmpty(); ++i) {
        dc->DrawFocusRect(&frame);
        frame.DeflateRect(1, 1);
    }
    return 1;
}

// Customizing

int WCmnUI_UIItem::IsCustomizeModeOn() {
    _ICmnUI_UIItemContainer* container = Container();
    return container && container->ContainerIsCustomizeModeOn();
}
// By default an item accepts no drop: the effect is 0, and DragEnd reports 0 as well.
unsigned long WCmnUI_UIItem::_GetDropEffect(CWnd*, TmsClip::DataPtr, unsigned long, CPoint) { return 0; }
int WCmnUI_UIItem::DragEnd(TmsClip::DataPtr, unsigned long, CPoint) { return 0; }
void WCmnUI_UIItem::DragEnter(const WCmnUI_Guid&) { GetParentContainerWnd()->SetFocus(); }
void WCmnUI_UIItem::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) { visitor.VisitItem(*this); }

// Commands

void WCmnUI_UIItem::FireCommand(unsigned short id, unsigned short code, HWND window) {
    // The command goes through the container, so the item must be in one when it fires.
    Container()->PostCommand(id, code, window);
}

void WCmnUI_UIItem::ThrowFocusToDocumentIfRequired() { ReturnFocusAfterUse(*this, Use::Changed); }
