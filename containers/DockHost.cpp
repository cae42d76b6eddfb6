#include "containers/DockHost.h"

#include <algorithm>

#include "binding/ControlProp.h"
#include "binding/IDataContext.h"
#include "containers/DockItem.h"
#include "containers/TrackerWnd.h"
#include "containers/ViewHost.h"
#include "core/DpiScale.h"
#include "frames/DockHostElement.h"
#include "frames/FrameWindow.h"
#include "frames/UserInterfaceMgr.h"
#include "items/AttributeNames.h"
#include "items/ElementFactory.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "items/IUIItemContainerData.h"
#include "platform/utils/text.h"

using Framework::IDockItem;
using Framework::Internal::IAbstractDockItem;
using Str = TmsStringT<wchar_t>;

static ElementRegistration<ElementFactory<WDockHost>> dockHost_factoryfactory(L"dockHost");
static const AttributeForm ofCategories(
    L"categories",
    L"\"toolbar\", \"toolbar+palette\" or names that begin with \"host+\", separated by commas",
    [](const Str& text) {
        return std::ranges::all_of(TmsUtils::String::Split(text, L",", true, true), [](const Str& each) {
            return each == L"toolbar" || each == L"toolbar+palette" ||
                   (each.BeginsWith(L"host+") && !each.Contains(L";"));
        });
    });

namespace {

constexpr const wchar_t* toolbarCategory = L"toolbar";

// Adapts a dock position to a host. In a vertical host, children are docked at the top or bottom, in a
// horizontal one at the left or right. In a row of toolbars, it is the other way round.
DockPosition MapPosition(bool vertical, bool toolbarRow, DockPosition position) {
    const bool isStacked = vertical != toolbarRow;
    switch (position) {
        case DockPosition_Left:
            return isStacked ? DockPosition_Top : position;
        case DockPosition_Right:
            return isStacked ? DockPosition_Bottom : position;
        case DockPosition_Top:
            return isStacked ? position : DockPosition_Left;
        case DockPosition_Bottom:
            return isStacked ? position : DockPosition_Right;
        default:
            return position;
    }
}

void SetDockOf(ICompositeItem* child, DockPosition position) {
    _ICmnUI_UIItemContainer* container = child->AsItemContainer();
    if (IElement* element = container->GetElement()) element->SetDock(position);
    container->ContainerSetDockPosition(position);
    child->SetDock(position);
}

// Adds a new node to the layout and creates its element and window, as the parent's child at `index`.
void AddChild(ICompositeItem* parent, const WXmlNode& newNode, int index) {
    WContainer* container = AsContainer(parent->AsItemContainer()->GetElement());
    const int place = WCompositeItemBase::IndexOfElementAt(*parent->AsItemContainer(), index);
    const WXmlNode node = container->GetChildNode().Graft(newNode, place);
    parent->SetPendingInsertIndex(index);
    IElement* child = container->CreateChildElement(node);
    if (!child) return;
    container->InsertChild(child, place);
    child->Show();
}

// Copies the mark "contentNode" from `former` to `outermost`, the host that takes the place of `former`. A
// floating frame closes when nothing is left in the marked host.
void MarkAsContentLike(const IElement& former, const IElement& outermost) {
    if (former.Attribute(L"@contentNode").GetBool()) outermost.Attribute(L"@contentNode").SetBool(true);
}

}  // namespace

WDockHost::WDockHost(WCmnUI_GlobalItemProperties& properties)
    : WithBindings(properties), WDragSourceMixin(this), axis(&CoordinateSystem::Get(0)) {
    onDragOver.DisableOnlyWriteNewValues();
    onDrop.DisableOnlyWriteNewValues();
    mixins.Add(static_cast<WDragSourceMixin*>(this));
}

WDockHost::~WDockHost() {
    DestroyWindow();
    TearDownContainerData();
}

BindingMap WDockHost::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"orientation", &WDockHost::orientation, L"horizontal"),
        Prop(L"categories", &WDockHost::categories),
        Prop(L"onDragOver", &WDockHost::onDragOver),
        Prop(L"onDrop", &WDockHost::onDrop),
    };
    return map;
}

WXmlNode WDockHost::GetXmlTemplate(IDataContext* context, const WXmlNode& node) {
    auto* manager = UIMgrOf(context);
    return manager ? manager->FindHostTemplate(WXPath::Format(L"dockHost[@categories='%s']",
                                                              node.Attribute(L"@categories").GetString()))
                   : WXmlNode();
}

bool WDockHost::CreateItem(CWnd* parent, IVisual* parentVisual) {
    if (orientation.IsEstablished()) orientation.InitValue();
    if (categories.IsEstablished()) categories.InitValue();
    axis = &CoordinateSystem::Get(GetHostOrientation() == Orientation_Vertical ? 7 : 0);
    return WCompositeItemBase::CreateItem(parent, parentVisual);
}

void WDockHost::GetWindowClassName(Str& name) {
    name = Str(L"DockHost-") + OrientationToString(GetHostOrientation()) + L"-" + categories.GetValue();
}

Orientation WDockHost::GetHostOrientation() { return OrientationFromString(orientation); }

// An empty host is hidden, unless it is the outermost one or accepts a category that the host around it does
// not.
int WDockHost::IsItemVisible() const {
    if (WCompositeItemBase::IsItemVisible()) return true;
    if (!WCmnUI_UIItem_Wnd::IsItemVisible()) return false;
    const auto* above = dynamic_cast<const WDockHost*>(GetItemContainer());
    return !above || !std::ranges::all_of(TmsUtils::String::Split(GetCategories(), L",", true, true),
                                          [above](const Str& each) { return above->AcceptsCategory(each); });
}

// Accepted categories, parent host and children

bool WDockHost::AcceptsCategory(Str category) const {
    if (category.BeginsWith(L"view+")) category = L"host+" + category;
    const std::vector<Str> accepted = TmsUtils::String::Split(categories.GetValue(), L",", true, true);
    return std::ranges::find(accepted, category) != accepted.end();
}

WDockHost* WDockHost::GetParentHost() {
    return GetSafeHwnd() ? dynamic_cast<WDockHost*>(GetParent()) : nullptr;
}

bool WDockHost::IsCategoryRoot() {
    const WDockHost* above = GetParentHost();
    return !above || above->categories.GetValue() != categories.GetValue();
}

Framework::Internal::IDockHost* WDockHost::GetDocumentParentHost() {
    WDockHost* above = GetParentHost();
    return above && above->AcceptsCategory(L"view+document") ? above : nullptr;
}

DockPosition WDockHost::MapDockPosition(DockPosition position) {
    return MapPosition(GetHostOrientation() == Orientation_Vertical, IsToolbarRow(), position);
}

_ICmnUI_UIItem* WDockHost::GetItemAt(int index) {
    _ICmnUI_ModeData* list = containerData && index >= 0 ? containerData->GetCurrentModeData() : nullptr;
    _ICmnUI_ItemBundle* bundle = nullptr;
    return list && list->GetBundleAt(index, &bundle) ? bundle->GetItem(ContainerIsHorizontal(), true)
                                                     : nullptr;
}

int WDockHost::IndexOfGuid(const Str& guid) {
    const std::vector<_ICmnUI_UIItem*> items = GetItems();
    const auto found =
        std::ranges::find_if(items, [&](const _ICmnUI_UIItem* item) { return item->GetGUID() == guid; });
    return found == items.end() ? -1 : IndexOfItem(*found);
}

IAbstractDockItem* WDockHost::GetChildAt(int index) {
    return dynamic_cast<ICompositeItem*>(GetItemAt(index));
}

std::vector<IAbstractDockItem*> WDockHost::GetChildren() {
    std::vector<IAbstractDockItem*> children;
    for (_ICmnUI_UIItem* item : GetItems())
        if (auto* child = item->IsItemVisible() ? dynamic_cast<ICompositeItem*>(item) : nullptr)
            children.push_back(child);
    return children;
}

// Sizes

CSize WDockHost::ToUnits(CSize pixels) {
    const Glazier::IMetrics& metrics = GetMetrics();
    return {DpiScale::UnscaleHorizontal(metrics, pixels.cx), DpiScale::UnscaleVertical(metrics, pixels.cy)};
}
CSize WDockHost::ToPixels(CSize units) { return DpiScale::ScaleSize(GetMetrics(), units.cx, units.cy); }

CSize WDockHost::GetStoredChildSize(const Str& guid) {
    if (const auto found = childSizes.find(guid); found != childSizes.end()) return found->second;
    auto* own = dynamic_cast<WDockHostElement*>(element);
    const CSize size = own ? own->TakeSavedSize(guid) : CSize();
    if (size != CSize()) childSizes[guid] = size;
    return size;
}
CSize WDockHost::GetChildSize(const Str& guid) { return ToPixels(GetStoredChildSize(guid)); }
void WDockHost::SetChildSize(const Str& guid, CSize pixels, bool relayout) {
    SetStoredChildSize(guid, ToUnits(pixels), relayout);
}
void WDockHost::SetStoredChildSize(const Str& guid, CSize size, bool relayout) {
    if (size == CSize())
        childSizes.erase(guid);
    else
        childSizes[guid] = size;
    if (relayout) InvalidateLayout();
}

CSize WDockHost::GetOwnSizeInParent() {
    WDockHost* above = GetParentHost();
    return above ? above->GetChildSize(GetGUID().GetString()) : CSize();
}

void WDockHost::RememberSize(const Str& guid, const Str& dock, IDockItem* item, int size) {
    // A newly docked bar in a row of toolbars is as long as its items. A "fill" child without a given size
    // gets the remaining room. Neither needs a stored size.
    if (IsToolbarRow() || (!size && dock == L"fill")) return;
    if (!size) {
        CRect rect;
        item->GetScreenRect(rect);
        size = std::min(rect.Width(), rect.Height());
    }
    SetStoredChildSize(guid, ToUnits(OnAxis(size)), false);
}

// New nodes

Str WDockHost::CreateViewHostNode(int index, const Str& category, const Str& dock) {
    const Str guid = WCmnUI_Guid::NewGuid();
    const WXmlNode node = element->GetNode().GetOwnerDocument().CreateNode(L"viewHost");
    node.Attribute(L"@guid").SetString(guid);
    node.Attribute(L"@category").SetString(category);
    node.Attribute(L"@dock").SetString(dock);
    WUserInterfaceMgr* manager = GetUIManager();
    if (const WXmlNode model =
            manager ? manager->FindHostTemplate(WXPath::Format(L"viewHost[@category='%s']", category))
                    : WXmlNode();
        model.IsValid())
        for (const wchar_t* name :
             {L"@onDragOver", L"@onDrop", L"@titleBar", L"@onAddButton", L"@onWelcomeButton", L"@hidden"})
            if (model.Attribute(name).Exists()) node.CopyAttributeFrom(model, name);
    AddChild(this, node, index);
    return guid;
}

Str WDockHost::CreateDockHostNode(ICompositeItem* parent, int index, Orientation orientation, const Str& dock,
                                  const Str& categories) {
    const IElement* above =
        parent && parent->AsItemContainer() ? parent->AsItemContainer()->GetElement() : nullptr;
    if (!above) return {};
    const Str guid = WCmnUI_Guid::NewGuid();
    const WXmlNode node = above->GetNode().GetOwnerDocument().CreateNode(L"dockHost");
    node.Attribute(L"@guid").SetString(guid);
    node.Attribute(L"@orientation").SetString(OrientationToString(orientation));
    node.Attribute(L"@dock").SetString(dock);
    node.Attribute(L"@categories").SetString(categories);
    AddChild(parent, node, index);
    return guid;
}

// Docking

bool WDockHost::DockItem(int index, const Str& dock, IDockItem* item, int size) {
    const int count = static_cast<int>(GetItems().size());
    if (index < 0 || index > count) index = count;
    Str category;
    item->GetCategory(category);
    category.MakeLower();
    if (category.BeginsWith(L"view+")) {
        const Str guid = CreateViewHostNode(index, category, dock);
        RememberSize(guid, dock, item, size);
        auto* host = dynamic_cast<WViewHost*>(GetItemAt(IndexOfGuid(guid)));
        return host && host->AttachView(-1, item);
    }
    if (!category.BeginsWith(L"host+") && !category.BeginsWith(toolbarCategory)) return false;

    Framework::IDockSource* source = item->GetDockSource();
    if (!source) return false;
    const bool isOwnChild = source == static_cast<Framework::IDockSource*>(this);
    if (isOwnChild && item->AsUIItem()->GetDockPanelPosition().side == CMNUI_DOCK_FILL) {
        Str guid;
        item->GetGuid(guid);
        // A "fill" child had a share of the remaining room. In its new position, it may need a length of its
        // own.
        RememberSize(guid, dock, item, size);
    }
    if (!(isOwnChild ? MoveItem(item->AsUIItem(), index) >= 0 : MoveFromSource(index, dock, item, size)))
        return false;
    item->SetDockPosition(DockPositionFromString(dock, DockPosition_NotRead));
    InvalidateLayout();
    Invalidate();
    return true;
}

bool WDockHost::MoveFromSource(int index, const Str& dock, IDockItem* item, int size) {
    auto* window = dynamic_cast<WCompositeItemBase*>(item->AsUIItem());
    Str guid;
    item->GetGuid(guid);
    RememberSize(guid, dock, item, size);
    if (!window || !item->GetDockSource()->ReleaseDockItem(item) || !TransferItem(window, this, index))
        return false;
    item->SetDockTarget(this);
    return true;
}

Framework::Internal::IDockHost* WDockHost::DockBeside(int index, bool before, IDockItem* item) {
    _ICmnUI_UIItem* child = GetItemAt(index);
    auto* childWindow = dynamic_cast<WCompositeItemBase*>(child);
    const CMNUI_DOCK_POSITION childDock = child ? child->GetDockPanelPosition() : CMNUI_DOCK_POSITION();
    Str category;
    item->GetCategory(category);
    const bool makesRow = category == toolbarCategory && childWindow && childWindow->AsBarInstance();
    const Orientation other =
        GetHostOrientation() == Orientation_Vertical ? Orientation_Horizontal : Orientation_Vertical;
    const Str guid = CreateDockHostNode(this, index, other,
                                        child ? DockPositionToString(childDock.GetDockPosition()) : L"",
                                        makesRow ? Str(toolbarCategory) : categories.GetValue());
    auto* host = dynamic_cast<WDockHost*>(GetItemAt(IndexOfGuid(guid)));
    if (!host || !childWindow) return nullptr;

    const Str childGuid = child->GetGUID().GetString();
    if (const CSize size = GetStoredChildSize(childGuid); size != CSize()) childSizes[guid] = size;
    int half = Across(GetLayoutRect().Size()) / 2;
    if (childDock.side == CMNUI_DOCK_FILL) {
        CRect rect;
        item->GetScreenRect(rect);
        half = std::min({half, rect.Width(), rect.Height()});
    }
    const auto map = [&](DockPosition position) {
        return MapPosition(other == Orientation_Vertical, makesRow || IsToolbarRow(), position);
    };

    DockPosition itemPosition;
    if (auto* childItem = dynamic_cast<IDockItem*>(child)) {
        static constexpr DockPosition L = DockPosition_Left, R = DockPosition_Right, F = DockPosition_Fill;
        static constexpr DockPosition positions[8][2] = {{L, L}, {R, F}, {F, L}, {F, F},
                                                         {L, L}, {L, F}, {F, R}, {F, F}};
        const auto& [dragged, old] =
            positions[(childItem->PrefersFill() ? 1 : 0) + (item->PrefersFill() ? 2 : 0) + (before ? 4 : 0)];
        itemPosition = map(dragged);
        const DockPosition childPosition = map(old);
        SetDockOf(childWindow, childPosition);
        if (!host->DockItem(0, DockPositionToString(childPosition), childItem, half)) return nullptr;
    } else {
        if (!dynamic_cast<WDockHost*>(child)) return nullptr;
        itemPosition = map(item->PrefersFill() ? DockPosition_Fill
                           : before            ? DockPosition_Left
                                               : DockPosition_Right);
        SetDockOf(childWindow, DockPosition_Fill);
        if (DetachItem(child) < 0 || !TransferItem(childWindow, host, 0)) return nullptr;
        host->SetChildSize(childGuid, host->OnAxis(half), false);
    }
    host->DockItem(before ? 0 : 1, DockPositionToString(itemPosition), item, half);
    return host;
}

Framework::Internal::IDockHost* WDockHost::WrapInNewDockHost() {
    auto* above = dynamic_cast<WCompositeItemBase*>(GetParentComposite());
    if (!above || above->IndexOfItem(this) < 0) return nullptr;
    const CSize ownSize = GetOwnSizeInParent();
    const Orientation other =
        GetHostOrientation() == Orientation_Horizontal ? Orientation_Vertical : Orientation_Horizontal;
    const Str dock = DockPositionToString(static_cast<DockPosition>(element->GetDock()));
    const Str guid = CreateDockHostNode(above, IndexInParent(), other, dock, categories.GetValue());
    const WContainer* created =
        above->GetElement() ? AsContainer(above->GetElement()->FindElement(guid, false, false)) : nullptr;
    auto* host = created ? dynamic_cast<WDockHost*>(created->GetCompositeItem()) : nullptr;
    if (!host || above->DetachItem(this) < 0 || !TransferItem(this, host, 0)) return nullptr;
    MarkAsContentLike(*element, *created);
    if (Across(ownSize)) host->SetChildSize(GetGUID().GetString(), ownSize, false);
    return host;
}

Framework::Internal::IDockHost* WDockHost::DockAtEdge(bool before, IDockItem* item) {
    IDockHost* host = WrapInNewDockHost();
    if (!host) return nullptr;
    const DockPosition position =
        MapPosition(host->GetHostOrientation() == Orientation_Vertical, IsToolbarRow(),
                    item->PrefersFill() ? DockPosition_Fill
                    : before            ? DockPosition_Left
                                        : DockPosition_Right);
    return host->DockItem(before ? 0 : 1, DockPositionToString(position), item, 0) ? host : nullptr;
}

WViewHost* WDockHost::FindViewHostFor(const Str& category) {
    const bool isDocker = category == L"view+docker";
    if (isDocker && GetHostOrientation() != Orientation_Horizontal) return nullptr;
    // Does not use `layout.children`: view hosts that were added since the last layout are missing there.
    const std::vector<_ICmnUI_UIItem*> items = GetItems();
    for (auto item = items.rbegin(); item != items.rend(); ++item)
        if (auto* host = dynamic_cast<WViewHost*>(*item); host && host->GetCategory() == category)
            return host;
    if (layout.children.empty()) MeasureDocked();

    const auto findGap = [&](auto accepts) {
        const auto found = std::find_if(layout.gaps.rbegin(), layout.gaps.rend(), accepts);
        return found == layout.gaps.rend() ? nullptr : &*found;
    };
    const DockHostLayout::Gap* gap = nullptr;
    if (isDocker) {
        gap = findGap([](const DockHostLayout::Gap& each) {
            auto* leading = dynamic_cast<WCompositeItemBase*>(each.leading);
            return each.position == DockPosition_Right && !(leading && leading->AsBarInstance());
        });
        if (!gap && !layout.gaps.empty()) gap = &layout.gaps.back();
    } else if (category == L"view+document") {
        const auto fills = [](const DockHostLayout::Gap& each) { return each.position == DockPosition_Fill; };
        // Without documents, a panel on the right fills the host. It must stay on the right of the documents.
        gap = findGap([&](const DockHostLayout::Gap& each) {
            const DockPosition leading =
                each.leading ? each.leading->GetDockPanelPosition().GetDockPosition() : DockPosition_Left;
            return fills(each) && leading != DockPosition_Right && leading != DockPosition_Bottom;
        });
        if (!gap) gap = findGap(fills);
    }
    if (!gap) return nullptr;
    const Str dock = DockPositionToString(gap->position);
    const Str guid = CreateViewHostNode(gap->leading ? IndexOfItem(gap->leading) + 1 : 0, category, dock);
    return dynamic_cast<WViewHost*>(GetItemAt(IndexOfGuid(guid)));
}

// Redundant hosts

bool WDockHost::UpdateItems() {
    const Alive alive(this);
    const bool result = WCompositeItemBase::UpdateItems();
    if (alive) RemoveIfRedundant();
    if (alive) ExpandMixedColumn();
    return result;
}

// Closes this host if it has no children and is not needed for docking, hides it if all children are hidden,
// and merges it with an only child where possible.
void WDockHost::RemoveIfRedundant() {
    WContainer* own = AsContainer(element);
    if (!own || !VisibleBinding().GetValue()) return;  // a hidden host's children may have no windows yet
    if (own->GetChildren().empty()) {
        // Keeps the empty host, so that items can still be docked into it. A host inside another one with the
        // same categories is not needed for this.
        if (IsCategoryRoot() && dockable && !IsToolbarRow()) return;
        if (WDockHost* above = GetParentHost(); above && above->GetFocusItem() == this)
            above->KillItemFocus();
        own->RequestClose();
        own->GetNode().Prune();
        return;
    }
    if (GetItems().empty()) return own->RequestHide();
    if (own->GetChildren().size() != 1) return;
    const WContainer* child = AsContainer(own->GetChildren().front());
    if (child && child->GetCompositeItem()) MergeWithOnlyChild(child->GetCompositeItem());
}

// Panels with tabs at the side become as narrow as their tabs when they are collapsed. In a column, all
// panels have the same width, so such panels must be collapsed together. If only some of them are collapsed,
// for example after an open panel was added, expands all panels. In a row, does the same for panels with tabs
// at the top or bottom, which are collapsed to the height of their tabs.
void WDockHost::ExpandMixedColumn() {
    const auto isMixed = [this](bool withSides) {
        bool isAny[2] = {};
        for (_ICmnUI_UIItem* item : GetItems()) {
            auto* host = dynamic_cast<WViewHost*>(item);
            if (!host || !host->IsItemVisible()) continue;
            if (withSides) host->UpdateTabSide();
            if (host->GetHostCoordinateSystem().IsTransposed() == IsTransposed())
                isAny[host->IsCollapsed()] = true;
        }
        return isAny[false] && isAny[true];
    };
    // If a floating frame has only collapsed panels left, expands them, because they would not fill the width
    // of the frame. This is not needed if IsWidthUserSized() is true: in spite of its name, this function
    // tells whether the frame adapts its width to the panels.
    auto* frame = !GetParentHost() && element ? dynamic_cast<WFrameWindow*>(element->GetFrame()) : nullptr;
    const bool isLeftOver =
        frame && frame->IsToolWindow() && !frame->IsWidthUserSized() && HasCollapsed() && !UsesRoom(false);
    if (isLeftOver || (isMixed(false) && isMixed(true))) SetViewHostCollapsed(nullptr, *axis, false);
}

void WDockHost::MergeWithOnlyChild(ICompositeItem* child) {
    const bool isRoot = IsCategoryRoot();
    auto* viewHost = dynamic_cast<WViewHost*>(child);
    if (viewHost && !isRoot) {
        WDockHost* above = GetParentHost();
        if (!above) return;
        const bool hadFocus = above->GetFocusItem() == this;
        if (above->stretched == this)
            // Stores the shown length of this host, so that the view host that replaces it gets the same
            // length.
            above->StoreShownLengths();
        const Str dock = DockPositionToString(static_cast<DockPosition>(element->GetDock()));
        if (above->DockItem(IndexInParent(), dock, viewHost, Across(GetOwnSizeInParent())) && hadFocus)
            above->SetFocusItem(viewHost, NavigateBy_Silent);
        InvalidateLayout();
        return;
    }
    auto* host = dynamic_cast<WDockHost*>(child);
    if (!host) return;
    const bool isSameKind = host->categories.GetValue() == categories.GetValue();
    if (isRoot) {
        if (isSameKind) MoveChildToParent(*host);
    } else if (isSameKind && host->GetHostOrientation() == GetHostOrientation() && host->dockable) {
        if (std::exchange(dockable, false)) InvalidateLayout();
    } else {
        MoveChildToParent(*host);
    }
}

// Moves the child to the place of this host. This host is empty then, and closes at the next update.
void WDockHost::MoveChildToParent(WDockHost& child) {
    auto* above = dynamic_cast<WCompositeItemBase*>(GetParentComposite());
    const int index = above ? above->IndexOfItem(this) : -1;
    if (index < 0) return;
    const CSize ownSize = GetOwnSizeInParent();
    const auto dock = static_cast<DockPosition>(element->GetDock());
    if (DetachItem(&child) < 0 || !TransferItem(&child, above, index)) return;
    MarkAsContentLike(*element, *child.GetElement());
    SetDockOf(&child, dock);
    if (WDockHost* host = dynamic_cast<WDockHost*>(above); host && ownSize != CSize())
        host->SetChildSize(child.GetGUID().GetString(), ownSize, false);
    dockable = false;
    InvalidateLayout();
}

// Collapsing

bool WDockHost::HasCollapsed() {
    return std::ranges::any_of(GetItems(), [](_ICmnUI_UIItem* item) {
        auto* host = dynamic_cast<WViewHost*>(item);
        return host && host->IsCollapsed();
    });
}

void WDockHost::SetViewHostCollapsed(WViewHost* viewHost, const CoordinateSystem& system, bool collapse) {
    auto* frame = element ? dynamic_cast<WFrameWindow*>(element->GetFrame()) : nullptr;
    const bool isFloating = frame && frame->GetWindowKind() == WFrameWindow::ToolWindow;
    // The frame may be fitted to the stored sizes of its panels, so these must be up to date.
    if (isFloating) StoreShownSizes();
    const bool isOnSameAxis = system.IsTransposed() == IsTransposed();
    for (_ICmnUI_UIItem* item : GetItems()) {
        auto* host = dynamic_cast<WViewHost*>(item);
        const bool isAffected =
            !viewHost || host == viewHost ||
            (isOnSameAxis && host && host->GetHostCoordinateSystem().IsTransposed() == IsTransposed());
        if (host && isAffected) host->SetCollapsedState(collapse);
    }
    if (isFloating && HasCollapsed()) {
        if (system.IsTransposed())
            frame->SetWidthUserSized(true);
        else
            frame->SetHeightUserSized(true);
    }
    InvalidateLayout();
}

// Whether the view host can collapse to its tabs. If the tabs are at the side of a column, the whole column
// becomes as narrow as the tabs. This is possible only under two conditions:
// - Every item of the column fits in this width.
// - If the column is inside another host, that host has other children, which take the freed width.
// The same applies to the height of a row with tabs at the top or bottom.
bool WDockHost::CanCollapse(WViewHost* viewHost, const CoordinateSystem& system) {
    const WContainer* own = AsContainer(element);
    if (system.IsTransposed() != IsTransposed()) return own && !own->GetChildren().empty();
    int minimum = 0;
    for (_ICmnUI_UIItem* item : GetItems()) {
        if (!item->IsItemVisible()) continue;
        auto* host = dynamic_cast<WViewHost*>(item);
        const bool collapsesToo = host && host->GetHostCoordinateSystem().IsTransposed() == IsTransposed();
        minimum =
            std::max(minimum, collapsesToo ? host->GetCollapsedThickness()
                                           : Across(item->GetLayoutProperties(CMNUI_DOCK_NONE).minimum));
    }
    if (minimum != viewHost->GetCollapsedThickness()) return false;
    const WDockHost* above = GetParentHost();
    const WContainer* aboveElement = above ? AsContainer(const_cast<WDockHost*>(above)->element) : nullptr;
    return !above || (above->IsTransposed() != system.IsTransposed() && aboveElement &&
                      aboveElement->GetChildren().size() > 1);
}

// Dropping data on an empty document area

bool WDockHost::TakesOutsideData() {
    const bool hasViewHost = std::ranges::any_of(layout.children, [](const DockHostLayout::Child& child) {
        return dynamic_cast<WViewHost*>(child.item) != nullptr;
    });
    return !hasViewHost && categories.GetValue().Contains(L"view+document");
}

unsigned long WDockHost::_GetDropEffect(CWnd*, TmsClip::DataPtr data, unsigned long keyState, CPoint) {
    if (!TakesOutsideData() || !onDragOver.IsEstablished()) return DROPEFFECT_NONE;
    const auto record =
        std::make_shared<Framework::DropData>(data, WXmlNode(), Str(), static_cast<uint32_t>(keyState));
    onDragOver.WriteAtOnce(record);
    return record->effect;
}

int WDockHost::DragEnd(TmsClip::DataPtr data, unsigned long effect, CPoint) {
    if (!TakesOutsideData() || !onDrop.IsEstablished()) return 0;
    const auto record = std::make_shared<Framework::DropData>(data, WXmlNode(), Str(), 0);
    record->effect = static_cast<uint32_t>(effect);
    onDrop.WriteAtOnce(record);
    return static_cast<int>(record->effect);
}
