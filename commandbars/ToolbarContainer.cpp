/*
 * Implements a toolbar as a window whose items and settings come from a WCmnUI_ToolBarData object.
 * The constructor obtains that object and registers the bar with the bar manager, and CreateItem
 * later updates the bindings and creates the window. DropBarData and RecreateBarData exchange the
 * data of a living bar and carry its mode across in droppedMode. Handlers for input, painting and
 * dragging mostly do the toolbar's own part and leave the rest to the base class or the user
 * interface manager. Several calls can destroy the bar, so methods create an Alive object
 * beforehand and test it before they touch members again.
 */
#include "commandbars/ToolbarContainer.h"

#include "binding/ControlProp.h"
#include "binding/IDataContext.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/ToolBarData.h"
#include "core/IFrameWrkMgr.h"
#include "frames/Popup.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/Visual.h"
#include "items/AfterUse.h"
#include "items/ElementFactory.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "items/IUIItem.h"
#include "items/KnownGuids.h"
#include "items/UIDriver.h"
#include "items/WindowMover.h"
#include "platform/glazier/frame-chrome.h"
#include "platform/glazier/services.h"
#include "platform/resources.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/windows/desktop.h"
#include "uiconfig/GlobalItemProperties.h"

using Framework::Internal::IBarData;

namespace {

constexpr wchar_t endCap[] = L"tmsfrmwk_separator_toolbar_endcap";
constexpr wchar_t paletteCategory[] = L"toolbar+palette";
constexpr double glyphScale = 0.7;

// Makes the "toolbar" element of a document create a WToolbarContainer.
ElementRegistration<ElementFactory<WToolbarContainer>> toolbar_factoryfactory(L"toolbar");

// The result can be null, and the callers here check for that.
WCmnUI_BarDataMgr* RegistryOf(const WCmnUI_GlobalItemProperties& properties) {
    return BarDataMgrOf(properties.GetFrameworkManager());
}

}  // namespace

// The delegates run when a bound value changes: a new currentMode switches the items, while locked
// and hidden only affect the layout.
WToolbarContainer::WToolbarContainer(WCmnUI_GlobalItemProperties& properties)
    : WithBindings(properties),
      WDragSourceMixin(this),
      currentMode(TmsUtils::MakeDelegate<&WToolbarContainer::ApplyCurrentMode>(this)),
      locked(TmsUtils::MakeDelegate<&WToolbarContainer::OnLayoutPropertyChanged>(this)),
      hidden(TmsUtils::MakeDelegate<&WToolbarContainer::OnLayoutPropertyChanged>(this)),
      rowsLayoutMgr(*this, CSize(4, 0)),
      contextOwner(*this),
      overflowOwner(*this),
      quickCustomizeOwner(*this),
      mixinHost(this),
      gripper(&mixinHost),
      quickCustomizeButton(
          &mixinHost, [this] { OnQuickCustomize(); }, false, Glazier::Style_GlyphButton, Glazier::Glyph_Add,
          glyphScale),
      overflowButton(
          &mixinHost, [this] { OnShowOverflow(); }, false, Glazier::Style_GlyphButton, Glazier::Glyph_List,
          glyphScale) {
    SetGlobalProperties(properties);  // needed even before the bar is in a container
    TearDownContainerData();
    MakeBarData();
    // The owners are constructed with the toolbar alone, so they get the manager here. The context
    // owner needs it to fall back to the main frame window.
    for (WBasePopupDialogOwner* owner :
         std::initializer_list<WBasePopupDialogOwner*>{&contextOwner, &overflowOwner, &quickCustomizeOwner})
        owner->uiManager = GetUIManager();
    quickCustomizeButton.SetTooltip(Framework::Resources::GetString(kQuickCustomizeText));
    for (IMixin* mixin : std::initializer_list<IMixin*>{static_cast<WDragSourceMixin*>(this), &gripper,
                                                        &quickCustomizeButton, &overflowButton})
        mixins.Add(mixin);
    // Last, because this notifies listeners, which may call any function of the new bar.
    if (WCmnUI_BarDataMgr* const bars = RegistryOf(properties)) bars->RegisterBarInstance(this);
}

// The order matters. The bar is unregistered first, so that the manager no longer hands out a bar
// that is being destroyed. The window goes next, while the data and the mixins still exist,
// because destroying it sends messages to this object.
WToolbarContainer::~WToolbarContainer() {
    if (WCmnUI_BarDataMgr* const bars = RegistryOf(GlobalItemProps())) bars->UnregisterBarInstance(this);
    DestroyWindow();
    TearDownContainerData();
    mixins.Clear();
}

BindingMap WToolbarContainer::GetBindingMap() {
    using W = WToolbarContainer;
    // Built once and shared by the toolbars. Unless the document says otherwise, locked and hidden
    // are bound to application-wide sources, so one preference acts on many bars at once.
    static const BindingMapDestructor map{
        Prop(L"currentMode", &W::currentMode),
        Prop(L"customizable", &W::customizable, 1),
        Prop(L"supportsQuickCustomized", &W::supportsQuickCustomized, 0),
        Prop(L"supportsOverflow", &W::supportsOverflow, 1),
        Prop(L"locked", &W::locked, 0, L"*Bind(DataSource=AppPrefMgr;Path=Framework/LockToolbars)"),
        Prop(L"hidden", &W::hidden, 0, L"*Bind(DataSource=UIMgr;Path=HideToolbars)"),
        Prop(L"category", &W::category, L"toolbar"),
        Prop(L"buttonTheme", &W::buttonTheme),
    };
    return map;
}

// Data

void WToolbarContainer::MakeBarData() {
    WCmnUI_GlobalItemProperties& properties = GlobalItemProps();
    IDataContext* const context = properties.GetItemDataContext();
    WCmnUI_BarDataMgr* const bars = RegistryOf(properties);
    // A temporary bar uses the data object of the bar manager, since no other object has the bar's items.
    WCmnUI_ToolBarData* const shared =
        bars ? bars->FindCachedBarData(properties.GetGuid(), context) : nullptr;
    // The shared object belongs to the bar manager, so OwnContainerData is called only in the
    // other branch, for data that this bar has created itself.
    if (shared && shared->GetState() == IBarData::TemporaryBar) {
        containerData = shared;
    } else {
        // The last argument says that the node of this toolbar is the element with the items, so
        // the data object looks for the bar's settings in its parent.
        auto data = std::make_unique<WCmnUI_ToolBarData>(properties.GetFrameworkManager(), context,
                                                         properties.Node(), WXPath(), true);
        data->Load();
        containerData = data.release();
        OwnContainerData();
    }
    constexpr int asContainer = 1, vertical = 2;  // values of "@orientation"
    const int orientation = containerData->GetOrientation();
    // Translates the stored value into the override: 1 (as container) becomes 0, 2 (vertical)
    // stays 2, and anything else, such as 0, becomes 1.
    SetOrientationOverride(orientation == asContainer ? 0 : orientation == vertical ? 2 : 1);
}

// Returns null if there is no data or if it is of another type, so callers must check the result.
WCmnUI_ToolBarData* WToolbarContainer::GetToolBarData() {
    return dynamic_cast<WCmnUI_ToolBarData*>(containerData);
}
IBarData* WToolbarContainer::GetBarData() { return GetToolBarData(); }

void WToolbarContainer::DropBarData() {
    // The entries point to items, which do not outlive the data.
    measuredItems.clear();
    if (!containerData) return;
    // Must be read before the teardown, since the data knows the mode. If the data is already
    // gone, the early return above keeps the mode saved by an earlier call.
    droppedMode = GetCurrentModeGuid();
    Framework::WWindowMover mover;
    LeaveMode(GetCurrentModeGuid(), Str(), mover, true);
    TearDownContainerData();
}

void WToolbarContainer::RecreateBarData() {
    TearDownContainerData();
    MakeBarData();
    if (auto* const container = dynamic_cast<WContainer*>(element); container && containerData)
        containerData->LoadFromElement(*container);
    // The saved mode is restored only if the new data still has it. Otherwise the bar stays in the
    // mode that the new data has chosen.
    if (containerData && !droppedMode.IsEmpty() && containerData->GetModeData(droppedMode))
        containerData->SetCurrentModeGuid(droppedMode);
    AddEndCaps();
    if (WCmnUI_BarDataMgr* const bars = RegistryOf(GlobalItemProps())) bars->RegisterBarInstance(this);
    ApplyCurrentMode();
    NotifyCustomizeChanged();
}

// Adds the separator between the items and the quick-customize button, if the bar has this button.
void WToolbarContainer::AddEndCaps() {
    if (!supportsQuickCustomized.GetValue() || !containerData) return;
    // Iterates over a copy of the list, because inserting an item may change the original. A mode
    // that already has the separator is skipped, so repeated calls, from CreateItem and from
    // RecreateBarData, do not add a second one.
    for (_ICmnUI_ModeData* mode : WCmnUI_UIItemContainerData::Modes(containerData->GetModes(true)))
        if (mode->IndexOfGuid(endCap) < 0)
            InsertGeneratedItem(mode->GetGuid(), endCap, GetDataContext(),
                                static_cast<int>(mode->GetCount()));
}

void WToolbarContainer::ApplyCurrentMode() {
    // Both lists describe items of the mode that is about to be left.
    overflowList.clear();
    measuredItems.clear();
    if (!containerData) return;
    // If the mode is neither bound to a data source nor set in the document, the bar keeps its present one.
    const bool isBound = currentMode.IsEstablished() && currentMode.GetBindType() != Framework::OneTime;
    // A one-time binding does not count as bound. So an empty text from a live binding is passed
    // on as the mode, while an empty text from any other source keeps the present mode.
    const Str mode =
        isBound || !currentMode->IsEmpty() ? Str(currentMode->GetString()) : GetCurrentModeGuid();
    const Alive alive(this);
    SetCurrentMode(mode);
    if (alive) InvalidateLayout();
}

// Window

bool WToolbarContainer::CreateItem(CWnd* parent, IVisual* parentVisual) {
    // The bindings need their values before the window exists: AddEndCaps below already reads
    // supportsQuickCustomized.
    for (ITamsoBinding<Str>* text : {&category, &buttonTheme}) text->Update(false);
    for (ITamsoBinding<int>* flag : {&locked, &hidden, &supportsQuickCustomized, &supportsOverflow})
        flag->Update(false);
    SetSideOf(static_cast<DockPosition>(containerData->GetDock()));
    AddEndCaps();
    if (!WCompositeItemBase::CreateItem(parent, parentVisual)) return false;
    // The click that runs a command also closes the flyout, so the command must go to the main window.
    if (IsInFlyout()) SetOwner(GetFrameWrkMgr()->GetFrameWnd());
    if (element) gripper.text = element->GetCaption();
    UpdateFrameChrome();
    return true;
}

// The GUID makes the window class name specific to this bar.
void WToolbarContainer::GetWindowClassName(Str& name) { name = Str(L"Toolbar-") + GetGUID().GetString(); }

const AFX_MSGMAP* WToolbarContainer::GetMessageMap() const {
    // Messages that are not in this list go on to the map of the base class.
    static const AFX_MSGMAP map(WCompositeItemBase::GetMessageMap(),
                                {
                                    On<WM_CREATE, &WToolbarContainer::OnCreate>(),
                                    On<WM_DESTROY, &WToolbarContainer::OnDestroy>(),
                                    On<WM_NCHITTEST, &WToolbarContainer::OnNcHitTest>(),
                                    On<WM_SETCURSOR, &WToolbarContainer::OnSetCursor>(),
                                    On<WM_PAINT, &WToolbarContainer::OnPaint>(),
                                    On<WM_MOUSEMOVE, &WToolbarContainer::OnMouseMove>(),
                                    On<WM_LBUTTONDOWN, &WToolbarContainer::OnLButtonDown>(),
                                    On<WM_CONTEXTMENU, &WToolbarContainer::OnContextMenu>(),
                                    On<WM_TAMSOTOOLTIP, &WToolbarContainer::OnToolTipQuery>(),
                                });
    return &map;
}

int WToolbarContainer::OnCreate(CREATESTRUCT* create) {
    const int result = WCompositeItemBase::OnCreate(create);
    if (ContainerIsCustomizeModeOn()) createdFlag = true;
    return result;
}

BOOL WToolbarContainer::OnSetCursor(CWnd* window, UINT hit, UINT message) {
    if (window == this && hit == HTCLIENT) return TRUE;  // OnMouseMove sets the cursor
    return WCompositeItemBase::OnSetCursor(window, hit, message);
}

void WToolbarContainer::OnMouseMove(UINT flags, CPoint point) {
    // Testing IsDragging as well keeps the move cursor when the pointer leaves the gripper during
    // a drag.
    const bool moves = gripperRect.PtInRect(point) || IsDragging();
    Framework::SetCursor(moves ? L"IDC_SIZEALL" : L"IDC_ARROW", m_hWnd);
    WCompositeItemBase::OnMouseMove(flags, point);
}

LRESULT WToolbarContainer::OnLButtonDown(WPARAM wParam, LPARAM lParam) {
    const CPoint point(lParam);
    // Hides the focus marks, which are only shown while the user works with the keyboard.
    SendMessage(WM_UPDATEUISTATE, MAKEWPARAM(UIS_SET, UISF_HIDEFOCUS));
    // A press on the gripper only prepares a drag. It ends here, so the base class does not treat
    // it as a click on an item.
    if (HasGripper() && gripperRect.PtInRect(point)) {
        ArmDrag(point, true);
        return 0;
    }
    const Alive alive(this);
    const LRESULT result = WCompositeItemBase::OnLButtonDown(wParam, lParam);
    // If the press has only activated the frame, without giving the focus to an item, the focus may return to
    // the document.
    if (alive && ::GetFocus() == ::GetAncestor(m_hWnd, GA_ROOT))
        ReturnFocusAfterUse(static_cast<_ICmnUI_UIItemContainer&>(*this), Use::Missed);
    return result;
}

// Returns false for a press beside the items, or on an item that cannot take the focus, so that the focus
// stays where it is.
bool WToolbarContainer::TakesFocusAt(CPoint point, bool isTyping) {
    // Converts a copy, because the base class is given the original screen position below.
    CPoint inside = point;
    ScreenToClient(&inside);
    _ICmnUI_UIItem* const item = ItemFromPoint(inside, false);
    return item && CanTakeFocus(*item) && WCompositeItemBase::TakesFocusAt(point, isTyping);
}

_ICmnUI_UIItem* WToolbarContainer::GetToolTipItem(WPARAM request, LPARAM query) {
    // The query may be read as a ToolTipQuery only for this request, so the test must come before
    // the cast.
    if (static_cast<ToolTipRequest>(request) != ToolTipRequest::FindTool) return nullptr;
    CPoint point = reinterpret_cast<ToolTipQuery*>(query)->point;
    ScreenToClient(&point);
    return ItemFromPoint(point, true);
}

// Reports that no tool was found at this point. The query must belong to a FindTool request, which
// OnToolTipQuery ensures by calling this only after GetToolTipItem has returned an item.
LRESULT WToolbarContainer::RefuseToolTip(LPARAM query) {
    auto& answer = *reinterpret_cast<ToolTipQuery*>(query);
    answer.id = answer.itemPosition = -1;
    return 1;
}

bool WToolbarContainer::HasTextFace(_ICmnUI_UIItem& item) {
    CMNUI_ITEM_APPEARANCE appearance;
    return item.GetItemAppearance(appearance) && appearance.faceFlags & ItemFace_Text;
}

LRESULT WToolbarContainer::OnToolTipQuery(WPARAM request, LPARAM query) {
    if (_ICmnUI_UIItem* const item = GetToolTipItem(request, query)) {
        const int kind = item->GetItemCategory();
        const bool opensFlyout = kind == CMNUI_ITEM_DROPDOWN || kind == CMNUI_ITEM_TIMED_FLYOUT;
        // Only items that open a flyout lose their tooltip in piano mode. The other items, and
        // these items outside that mode, get the usual answer.
        if (opensFlyout && IsPianoMode()) return RefuseToolTip(query);
    }
    return OnTooltipRequest(request, query);
}

bool WToolbarContainer::UpdateItems() {
    const LookCache lookCache(*this);
    // An empty floating bar stays visible, since the user can drag items into it while holding Alt. This does
    // not apply to a bar that has only items of a missing add-on.
    WFrameWindow* const frame = GetFrameElement();
    bool isEmptyFloatingBar = frame && frame->IsToolWindow();
    if (isEmptyFloatingBar) {
        // Compares the separators that exist as items with the number of entries in the data. Two
        // separators and two entries make an empty bar. If a third entry belongs to an add-on that
        // is missing, 3 differs from 2 and the bar does not count as empty, although it shows
        // nothing else.
        unsigned separators = 0;
        ForEachItem(
            [&](_ICmnUI_UIItem& item) { separators += item.GetItemCategory() == CMNUI_ITEM_SEPARATOR; });
        _ICmnUI_ModeData* const list = containerData ? containerData->GetCurrentModeData() : nullptr;
        isEmptyFloatingBar = !list || list->GetCount() == separators;
    }
    const bool hasChanged =
        std::exchange(mayBeFilled, isEmptyFloatingBar || ContainerIsCustomizeModeOn()) != mayBeFilled;
    if (hasChanged && !WCompositeItemBase::IsItemVisible()) InvalidateLayout();
    return WCompositeItemBase::UpdateItems();
}

void WToolbarContainer::OnPaint() {
    // Painting asks for the look of many items, so the looks found are kept until the end of this
    // call.
    const LookCache lookCache(*this);
    WCompositeItemBase::OnPaint();
}

void WToolbarContainer::PaintBackground(const Framework::DCXCDC& dc) {
    using Glazier::WGlazier;
    CRect client;
    GetClientRect(&client);
    // A flyout gets a border on all four sides and a docked bar only on its inner edge. A bar that
    // has a pop-up owner without being in a flyout gets none.
    unsigned edges = 0;
    if (IsInFlyout()) {
        edges = WGlazier::Bottom | WGlazier::Top | WGlazier::Left | WGlazier::Right;
    } else if (!GetPopupOwner()) {
        edges = GetInnerEdge(GetBarSide());
    }
    WGlazier painter(GetMetrics());
    painter.DrawToolbarBackground(dc, client, edges);
    // The overflow button needs both the setting and items that did not fit, whereas the
    // quick-customize button depends on its setting alone.
    if (supportsOverflow.GetValue() && HasOverflow()) overflowButton.PaintThing(dc);
    if (supportsQuickCustomized.GetValue()) quickCustomizeButton.PaintThing(dc);
    if (HasGripper()) painter.DrawToolbarGripper(dc, gripperRect);
}

// Items

int WToolbarContainer::InsertItem(const Str& mode, const WCmnUI_Guid& item, const WXmlNode& node,
                                  int position, int hint, bool byNode) {
    const int inserted = WCompositeItemBase::InsertItem(mode, item, node, position, hint, byNode);
    // A negative result means that nothing was inserted, so the present layout remains valid.
    if (inserted >= 0) InvalidateLayout();
    return inserted;
}

// Adapts the other order of arguments to the overload above. The unnamed number is ignored.
int WToolbarContainer::InsertItem(const WXmlNode& node, const Str& mode, const WCmnUI_Guid& item,
                                  int position, int, int hint) {
    return InsertItem(mode, item, node, position, hint, false);
}

int WToolbarContainer::RemoveItem(const Str& mode, int position, int hint) {
    const int removed = WCompositeItemBase::RemoveItem(mode, position, hint);
    if (removed) InvalidateLayout();
    return removed;
}

void WToolbarContainer::OnItemDestroyed(_ICmnUI_UIItem* item) {
    // Must drop the entries of this item, or measuredItems would keep pointers to a destroyed
    // object.
    std::erase_if(measuredItems, [&](const MeasuredItem& measured) { return measured.item == item; });
    WCompositeItemBase::OnItemDestroyed(item);
}

void WToolbarContainer::OnItemRemoved(const Str&, int, int) {
    if (auto* const conductor = GetFlyoutConductor()) conductor->OnItemPressed(this, nullptr);
}

// Looks are the same for items of one kind, so the kind is the key of the cache. New results are
// stored only while cachedMetrics is set. Otherwise a look that is not in the cache is worked out
// on each call, so that changed settings show at once.
bool WToolbarContainer::GetItemDrawInfo(int kind, CMNUI_ITEM_APPEARANCE& info) {
    const auto known = std::ranges::find(cachedLooks, kind, &std::pair<int, CMNUI_ITEM_APPEARANCE>::first);
    if (known != cachedLooks.end()) {
        info = known->second;
        return true;
    }
    FindItemDrawInfo(kind, info);
    if (cachedMetrics) cachedLooks.emplace_back(kind, info);
    return true;
}

// Builds the look in layers, each overriding the one before: the base class, then rules for
// certain kinds of items, then the settings of this bar, and finally those of the launching bar.
void WToolbarContainer::FindItemDrawInfo(int kind, CMNUI_ITEM_APPEARANCE& info) {
    WCompositeItemBase::GetItemDrawInfo(kind, info);
    if (kind == CMNUI_ITEM_DROPDOWN || kind == CMNUI_ITEM_TIMED_FLYOUT) info.kind = Arrow_Corner;
    if (kind == CMNUI_ITEM_SEPARATOR && IsInFlyout()) {
        CRect flyout;
        ::GetWindowRect(GetAncestor(m_hWnd, GA_ROOT), &flyout);
        // The shape of the whole flyout window decides: one that is 200 wide and 300 high gives
        // Row_Vertical, and a square one gives Row_Horizontal.
        info.orientation = flyout.Height() > flyout.Width() ? Row_Vertical : Row_Horizontal;
    }
    // The launching bar comes last, because its settings override those of this bar.
    for (IBarData* data : {GetBarData(), GetLaunchingBar().GetBarData()}) {
        if (!data) continue;
        const IBarData::DisplayInfo& wanted = data->GetDisplayInfo();
        // Zero means that the bar has no wish, so the value of the previous layer stays. For the
        // face only the basic style is replaced, and the other bits survive.
        if (wanted.imageSize) info.imageSizeClass = wanted.imageSize;
        if (wanted.faceFlags) info.faceFlags = (info.faceFlags & ~ItemFace_BasicStyleMask) | wanted.faceFlags;
    }
}

void WToolbarContainer::GetDefaultItemDrawInfo(CMNUI_ITEM_APPEARANCE& info) {
    info.faceFlags = ItemFace_FixedWidth | ItemFace_ImageOnly;
    info.textOrientation = Text_Horizontal;
    info.imageSizeClass = Image_Small;
    info.kind = Arrow_None;
    info.orientation = Row_AsContainer;
    info.windowAppearance = 1;
}

// Any text other than "ToolbarButton", including an empty one, gives the item style.
int WToolbarContainer::GetButtonAppearance() {
    return buttonTheme.GetValue() == L"ToolbarButton" ? Glazier::Style_ToolbarButton : Glazier::Style_Item;
}

void WToolbarContainer::KillItemFocus() {
    const Alive alive(this);
    WCompositeItemBase::KillItemFocus();
    // WM_CHANGEUISTATE goes up to the top-level window, which then informs its children, so the
    // focus marks vanish in the whole window. The base call may have destroyed the bar or only its
    // window, hence the two tests.
    if (alive && m_hWnd) SendMessage(WM_CHANGEUISTATE, MAKEWPARAM(UIS_SET, UISF_HIDEFOCUS), 0);
}

void WToolbarContainer::InvalidateItemLayouts() {
    ForEachItem([](_ICmnUI_UIItem& item) { item.InvalidateLayout(); });
}

// Asks the launching bar too, so that a bar opened from a flyout treats its disabled items in the
// same way as that flyout.
bool WToolbarContainer::HidesDisabledItems() {
    const auto hides = [](WToolbarContainer& bar) {
        return bar.containerData && bar.containerData->GetFlyoutFlag();
    };
    return hides(*this) || hides(GetLaunchingBar());
}

void WToolbarContainer::HideDisabledItems() {
    if (!containerData) return;
    // Also makes HidesDisabledItems return true from now on, both for this bar and for bars
    // launched from it.
    containerData->SetFlyoutFlag(true);
    Framework::Internal::WUIDriver driver;
    WCmnUI_BarDataMgr* const bars = RegistryOf(GlobalItemProps());
    // There are three cases. An item that owns a flyout bar must be enabled and, if its bar can be
    // found, have enabled content. A content holder is judged by its content alone, and any other
    // item by the state of its command.
    const auto isUsable = [&](_ICmnUI_UIItem& item) {
        if (item.IsFlyoutBarOwner()) {
            if (!item.IsItemEnabled()) return false;
            // Some items create their flyout bar only when they open it. So an item counts as usable if its
            // bar does not exist yet.
            const Str bar =
                item.GetItemBundle() ? item.GetItemBundle()->GetItemProperties().GetFlyoutBarRef() : Str();
            return bar.IsEmpty() || !bars || !bars->FindBarData(bar, GetDataContext()) ||
                   item.HasEnabledContent();
        }
        if (item.IsContentHolder()) return item.HasEnabledContent();
        return driver.IsEnabled(item.GetGUID(), GetDataContext());
    };
    // Hides the first separator that comes before any usable item, since it would separate
    // nothing. With a disabled item, a separator and an enabled item, both the first item and the
    // separator disappear. At most one separator is hidden this way.
    bool isAnyShown = false, isSeparatorHidden = false;
    ForEachItem([&](_ICmnUI_UIItem& item) {
        if (!(item.GetGUID() == kSeparatorItem)) {
            if (isUsable(item))
                isAnyShown = true;
            else
                item.SetForcedHidden(L"hideDisabledItems", true, false);
        } else if (!isAnyShown && !isSeparatorHidden) {
            item.SetForcedHidden(L"redundant_spacer", true, false);
            isSeparatorHidden = true;
        }
    });
    InvalidateLayout();
}

// Flyouts

WToolbarContainer::Str WToolbarContainer::OpenFlyoutBar(const WCmnUI_Guid& bar, IDataContext* context,
                                                        IPopupDialogOwner& owner,
                                                        const FlyoutBarOptions& options) {
    WCmnUI_BarDataMgr* const bars = RegistryOf(GlobalItemProps());
    // Without a bar manager no flyout can be prepared, and the result is an empty string.
    return bars ? bars->PrepareFlyoutBar(bar, context, &owner, options) : Str();
}

WToolbarContainer::Str WToolbarContainer::ShowItemDialog(const WCmnUI_Guid& bar, IDataContext* context,
                                                         IPopupDialogOwner& owner) {
    // A bar without an element is treated as docked at the top, and thus as horizontal.
    const int dock = element ? element->GetDock() : DockPosition_Top;
    const bool isHorizontal = dock != DockPosition_Left && dock != DockPosition_Right;
    // A mouse opening from a horizontal bar combines ByMouse with FromItem, and one from a bar at
    // the left or right combines it with ByKey. An opening by keyboard passes ByKey alone,
    // wherever the bar is.
    const unsigned byMouse =
        FlyoutBarOptions::ByMouse | (isHorizontal ? FlyoutBarOptions::FromItem : FlyoutBarOptions::ByKey);
    const Str dialog = OpenFlyoutBar(
        bar, context, owner,
        {.opening = lastInputMouse ? byMouse : FlyoutBarOptions::ByKey, .isFromHorizontalBar = isHorizontal});
    flyoutDialogGuid = dialog;
    return dialog;
}

// Decides whether the event at this client position stems from the last recorded touch or pen
// press. That press may be an older one elsewhere, so the positions are compared in screen
// coordinates. With a tolerance of 3, a press at (100, 50) matches (103, 47) but not (104, 50).
bool WToolbarContainer::IsTouchOrPenPress(CPoint point) {
    const TmsWindows::PointerPress& press = TmsWindows::GetLastPress();
    if (press.pointerType == 0) return false;
    ClientToScreen(&point);
    const int tolerance = GetMetrics().ScaleH(3);
    return std::abs(point.x - press.point.x) <= tolerance && std::abs(point.y - press.point.y) <= tolerance;
}

bool WToolbarContainer::ContainerIsCustomizeModeOn() {
    ICmnUI_FrameWrkMgr* const manager = GetFrameWrkMgr();
    return manager && manager->IsCustomizeModeOn();
}

// Handles Alt and F10. An empty result means that the message is not a press of these keys, false
// that it is an automatic repeat, and true that the focus has been given back.
std::optional<bool> WToolbarContainer::ReturnFocusByMenuKey(const MSG& message) {
    const bool isPress = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN;
    if (!isPress || (message.wParam != VK_MENU && message.wParam != VK_F10)) return {};
    // Windows sets bit 30 of lParam if the key was already down before this message.
    constexpr LPARAM isRepeat = 1 << 30;
    if (message.lParam & isRepeat) return false;
    const Alive alive(this);
    if (auto* const conductor = GetFlyoutConductor()) conductor->CloseAll(false);
    // Closing the flyouts may have destroyed this bar. The key still counts as handled, but no
    // member may be used any more.
    if (!alive) return true;
    if (auto* const popup = dynamic_cast<IPopup*>(GetParentVisual()))
        popup->Close(false);  // also gives the focus back
    else
        ActivateDocument();
    return true;
}

// Place in the frame

ICmnUI_FrameWrkMgr* WToolbarContainer::GetFrameWrkMgr() { return GlobalItemProps().GetFrameworkManager(); }

// Returns null for a bar without an element, so a frame that is not null also proves that element
// is set. GetParentVisual and GetBarSide rely on this.
WFrameWindow* WToolbarContainer::GetFrameElement() {
    return element ? dynamic_cast<WFrameWindow*>(element->GetFrame()) : nullptr;
}

bool WToolbarContainer::IsInFlyout() {
    WFrameWindow* const frame = GetFrameElement();
    return frame && frame->IsFlyout();
}

IVisual* WToolbarContainer::GetParentVisual() {
    WFrameWindow* const frame = GetFrameElement();
    // True if the bar lies directly in the frame, with no other container between them.
    const bool isWholeContent = frame && element->GetParent()->GetElement() == frame;
    return frame && (frame->IsFlyout() || isWholeContent) ? frame->GetVisual() : nullptr;
}

bool WToolbarContainer::IsInDialUpOrModelessDialog() {
    // False for a bar at the left or right edge of a dialog, so that the bar is laid out vertically, like a
    // docked one.
    const unsigned side = WCompositeItemBase::GetDockPosition().side;
    // Tested before the frame, because here the side decides whatever the window is.
    if (side == CMNUI_DOCK_LEFT || side == CMNUI_DOCK_RIGHT) return false;
    WFrameWindow* const frame = GetFrameElement();
    return frame && (frame->GetChromeKind() == Glazier::FrameType::DialUp ||
                     frame->GetWindowKind() == WFrameWindow::ToolWindow);
}

// IsWindowVisible is also false while a parent window is hidden, even if the bar itself is not.
bool WToolbarContainer::IsVisible() { return m_hWnd && IsWindowVisible(); }

void WToolbarContainer::MoveTo(POINT point) {
    // Moves the top-level window around the bar. For a docked bar that would be the window it is
    // docked in, hence the test.
    if (IsFloating())
        ::SetWindowPos(GetAncestor(m_hWnd, GA_ROOT), nullptr, point.x, point.y, 0, 0,
                       SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void WToolbarContainer::UpdateFrameChrome() {
    using Glazier::FrameType;
    WFrameWindow* const frame = IsInDialUpOrModelessDialog() ? GetFrameElement() : nullptr;
    // Only tool windows get past this line. Dial-up frames keep their chrome, and so do the frames
    // of palettes.
    if (!frame || frame->GetChromeKind() == FrameType::DialUp || category.GetValue() == paletteCategory)
        return;
    IBarData* const data = GetBarData();
    const FrameType kind = data && data->HasCaption() ? FrameType::Toolbar : FrameType::ToolbarWithoutCaption;
    // The kind is stored in the frame element and also applied to the window's chrome, if the
    // frame's visual supports that.
    frame->SetChromeKind(kind);
    if (auto* const chrome = dynamic_cast<WFrameChromeMixin*>(frame->GetVisual()))
        chrome->UpdateFrameType(kind);
}

// If the bar is docked in a container that is itself docked, such as a row of toolbars, returns the
// container's side, otherwise the bar's own dock position.
DockPosition WToolbarContainer::GetBarSide() {
    const int own = containerData ? containerData->GetDock() : DockPosition_Top;
    WFrameWindow* const frame = GetFrameElement();
    IElement* const around = frame ? element->GetParent()->GetElement() : nullptr;
    // A container that lies directly in the frame does not override the bar, so the bar's own
    // position counts.
    if (around && around != frame && around->GetParent()->GetElement() == frame)
        return static_cast<DockPosition>(own);
    _ICmnUI_UIItemContainer* const holder = GetItemContainer();
    _ICmnUI_UIItemContainerData* const data = holder ? holder->GetContainerData() : nullptr;
    const int above = data ? data->GetDock() : DockPosition_Fill;
    // The container wins only if both positions are real sides. A bar docked left in a container
    // docked at the top gives top. If the container is set to fill, the bar's left remains, and a
    // bar that fills stays at fill.
    return static_cast<DockPosition>(own != DockPosition_Fill && above != DockPosition_Fill ? above : own);
}

// Fill names no side, so the bar is laid out as if it were at the top.
void WToolbarContainer::SetSideOf(DockPosition position) {
    ContainerSetDockPosition(position == DockPosition_Fill ? DockPosition_Top : position);
}

// Returns null if the bar's parent is not a container, or if the item behind that container is not
// a dock source.
Framework::IDockSource* WToolbarContainer::GetDockSource() {
    auto* const parent = dynamic_cast<WContainer*>(GetParentElement());
    return parent ? dynamic_cast<Framework::IDockSource*>(parent->GetCompositeItem()) : nullptr;
}

// A palette matches no category, not even its own.
bool WToolbarContainer::MatchesCategory(const Str& other) {
    return category.GetValue() != paletteCategory && category.GetValue() == other;
}

void WToolbarContainer::SetDockPosition(DockPosition position) {
    // Text still being entered in an item is committed first. If that fails, the bar stays where
    // it is.
    if (!CommitInput()) return;
    if (element) element->SetDock(position);
    UpdateFrameChrome();
    SetSideOf(position);
    InvalidateLayout();
}

void WToolbarContainer::GetLayoutProperties(Framework::LayoutProperties& properties) {
    // Asks for the layout without a docked side.
    properties = GetLayoutProperties(CMNUI_DOCK_POSITION(CMNUI_DOCK_NONE));
}

// The drag callbacks receive client positions, but the manager works across windows and gets
// screen positions. A drag that has begun ends with either OnDragDrop or OnDragCancel.
void WToolbarContainer::OnDragStart(CPoint point) {
    ClientToScreen(&point);
    if (WUserInterfaceMgr* const manager = GetUIManager()) manager->BeginDockDrag(this, point);
}

void WToolbarContainer::OnDragMove(CPoint point) {
    ClientToScreen(&point);
    if (WUserInterfaceMgr* const manager = GetUIManager()) manager->DockDragOver(point);
}

void WToolbarContainer::OnDragDrop(CPoint point) {
    ClientToScreen(&point);
    // Dropping the bar at a new place may destroy this object, so the focus is handled only if it
    // still exists.
    const Alive alive(this);
    if (WUserInterfaceMgr* const manager = GetUIManager()) manager->DropDockDrag(point);
    if (alive) ThrowFocusToDocumentIfRequired();  // as after a click on a button
}

void WToolbarContainer::OnDragCancel() {
    const Alive alive(this);
    if (WUserInterfaceMgr* const manager = GetUIManager()) manager->CancelDockDrag();
    // Leaves the focus where it is if another window has taken it meanwhile.
    if (alive && GetFocus() == this) ThrowFocusToDocumentIfRequired();
}
