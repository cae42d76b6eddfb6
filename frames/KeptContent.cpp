#include "frames/KeptContent.h"

#include "binding/IDataContext.h"
#include "buttons/BarItems.h"
#include "commandbars/ToolBarData.h"
#include "containers/CompositeItemBase.h"
#include "containers/DockItem.h"
#include "containers/IDockHost.h"
#include "containers/ViewContainer.h"
#include "containers/ViewHost.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "frames/Docker.h"
#include "frames/FrameWindow.h"
#include "frames/Item.h"
#include "frames/Toolbar.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"
#include "uiconfig/WorkspaceComparison.h"

using Str = TmsStringT<wchar_t>;

namespace {

WCompositeItemBase* WindowIn(WContainer& container) {
    return container.GetVisual() ? dynamic_cast<WCompositeItemBase*>(container.GetCompositeItem()) : nullptr;
}

// Returns the kind and GUID of a panel or bar, from its place in a layout or from its definition. Empty: the
// node is neither a panel nor a bar.
Str KeyOf(const WXmlNode& place) {
    const Str name = place.GetName();
    return name == L"dockerData" || IsCommandBarName(name)
               ? name + L" " + place.Attribute(L"@guidRef").GetString(place.Attribute(L"@guid").GetString())
               : Str();
}

bool IsPlaceShown(const WXmlNode& place) { return place.Attribute(L"@userVisibility").GetBool(true); }

// Finds out whether a panel or bar has the same content in the next workspace, so that it can be kept.
class Content {
public:
    Content(const WorkspaceComparison& comparison, const WXmlDoc& application, ICmnUI_FrameWrkMgr& manager)
        : comparison(comparison), application(application), manager(manager) {}

    bool IsSame(IElement& element) {
        bool isSame = true;
        element.Walk([&](IElement* each) {
            isSame = isSame && IsSameItself(*each);
            // Skips the items inside a bar, because IsBarSame compares them.
            return isSame && !IsCommandBarName(each->GetNode().GetName());
        });
        return isSame;
    }

    WKeptContent::Guids bars;

private:
    bool IsSameItself(IElement& element) {
        if (typeid(element) == typeid(WItem)) return IsItemSame(element.GetId());
        auto* const container = dynamic_cast<WContainer*>(&element);
        if (!container || !comparison.IsStateSame(element.GetId())) return false;
        if (IsCommandBarName(container->GetNode().GetName())) return IsBarSame(*container);
        // Ignores whether a panel or page is collapsed, because this only means that another tab was in
        // front.
        if (!dynamic_cast<WView*>(container) && !comparison.IsCollapseSame(element.GetId())) return false;
        const WXPath& definition = container->GetDefinition();
        if (!definition.IsEmpty() && !application.GetRootNode().DoesNodeExist(definition)) return false;
        const auto* const view = dynamic_cast<WViewContainer*>(container->GetCompositeItem());
        return !view || !view->HasLifecycleHandlers();
    }

    // Also compares the items that this item shows: a tool from a button's flyout bar, or the items that a
    // placeholder or tray takes from other bars.
    bool IsItemSame(const Str& guid) {
        if (!comparison.IsItemSame(guid)) return false;
        IDataContext& context = *manager.GetDataContext();
        WCmnUI_GlobalItemProperties* item = nullptr;
        if (!context.GetGIPMgr()->FindItemProperties(guid, item, true)) return true;
        const Str flyout = item->GetFlyoutBarRef(), prefill = item->GetPrefillBarGuid();
        if (!comparison.IsBarSame(flyout) || !comparison.IsBarSame(prefill)) return false;
        if (prefill.BeginsWith(L"*")) return false;  // a bind expression, whose value may be any bar
        if (item->GetType() == L"toolTray") return AreToolGroupsSame();
        if (item->GetType() != L"toolFlyout" && !item->HasAttribute(L"currentActiveOfGroup")) return true;
        return !FindInBar(FindBar(&manager, flyout, &context), [&](_ICmnUI_ItemBundle& tool) {
            return !comparison.IsItemSame(tool.GetPrimaryItemProperties().GetGuid().GetString());
        });
    }

    bool AreToolGroupsSame() {
        for (const WXmlNode& group :
             application.GetRootNode().GetNodes(L"items/itemData[@type='toolFlyout']")) {
            const Str guid = group.Attribute(L"@guid").GetString();
            if (!comparison.IsItemSame(guid) || !comparison.IsBarSame(guid) ||
                !comparison.IsBarSame(group.Attribute(L"@flyoutBarRef").GetString()))
                return false;
        }
        return true;
    }

    bool IsBarSame(WContainer& bar) {
        WCompositeItemBase* const window = WindowIn(bar);
        auto* const data = window ? dynamic_cast<WCmnUI_ToolBarData*>(window->GetContainerData()) : nullptr;
        _ICmnUI_ModeData* const list = data ? data->GetModeData(Str()) : nullptr;
        // A bar with modes is always created again, because most bars start in their first mode after a
        // change of workspace.
        if (!list || !data->GetCurrentMode().IsEmpty() ||
            data->GetState() == Framework::Internal::IBarData::TemporaryBar ||
            !comparison.IsBarSame(bar.GetId()))
            return false;
        _ICmnUI_ItemBundle* bundle = nullptr;
        for (unsigned i = 0; list->GetBundleAt(i, &bundle); ++i)
            if (!IsItemSame(bundle->IsApplicable()
                                ? Str(bundle->GetPrimaryItemProperties().GetGuid().GetString())
                                : bundle->GetNode().Attribute(L"@guidRef").GetString()))
                return false;
        bars.insert(bar.GetId());
        return true;
    }

    const WorkspaceComparison& comparison;
    const WXmlDoc& application;
    ICmnUI_FrameWrkMgr& manager;
};

}  // namespace

WKeptContent::WKeptContent(WContainer& layout, const FloatingPanels& floating,
                           const WorkspaceComparison& comparison) {
    const WXmlDoc& application = PrivOf(layout.GetFrameworkManager())->GetAppUIConfig().GetDoc();
    std::set<Str, LessNoCase> next;
    const auto addPlaces = [&](const WXmlNode& in) {
        for (const WXmlNode& place : in.GetNodes(L".//*[@guidRef]"))
            if (IsPlaceShown(place)) next.insert(KeyOf(place));
    };
    addPlaces(layout.GetChildNode());
    std::ranges::for_each(floating.next, addPlaces);
    const Framework::Internal::IDockHost* const documents = layout.FindDocumentDockHost();
    const auto keepSame = [&](IElement* element) {
        auto* const container = dynamic_cast<WContainer*>(element);
        if (!container) return false;
        ICompositeItem* const window = container->GetCompositeItem();
        if (documents && window && window->AsDockHost() == documents) return false;
        const Str key = KeyOf(container->GetSourceNode());
        if (key.IsEmpty()) return true;
        Content content(comparison, application, *layout.GetFrameworkManager());
        if (!next.contains(key) || !WindowIn(*container) || !content.IsSame(*container)) return false;
        waiting.emplace(key, TmsUtils::GetWeak(element));
        bars.merge(content.bars);
        return false;
    };
    layout.Walk(keepSame);
    for (WContainer* const content : floating.contents) content->Walk(keepSame);
}

bool WKeptContent::Keep(WContainer& content, const WorkspaceComparison& comparison) {
    ICmnUI_FrameWrkMgr& manager = *content.GetFrameworkManager();
    Content all(comparison, PrivOf(&manager)->GetAppUIConfig().GetDoc(), manager);
    if (!all.IsSame(content)) return false;
    bars.merge(all.bars);
    return true;
}

void WKeptContent::Collect(WContainer& layout) {
    Framework::Internal::IDockHost* const host = layout.FindDocumentDockHost();
    documentHost = host ? host->GetAbstractDockItem()->AsCompositeItem() : nullptr;
    auto* const documents = dynamic_cast<WCompositeItemBase*>(documentHost);
    auto* const above =
        documents ? dynamic_cast<WCompositeItemBase*>(documents->GetParentComposite()) : nullptr;
    if (above) {
        above->DetachItem(documents);
        ICompositeItem* const window = layout.GetCompositeItem();
        if (_ICmnUI_UIItemContainer* const own = window ? window->AsItemContainer() : nullptr) {
            documents->SetItemContainer(own);
            if (_ICmnUI_ItemBundle* const bundle = documents->GetItemBundle()) bundle->SetContainer(own);
        }
        if (auto* element = dynamic_cast<WContainer*>(documents->GetElement())) element->SetParent(&layout);
    }
    if (auto* const frame = dynamic_cast<WFrameWindow*>(layout.GetFrame()))
        activeView = frame->GetActiveViewId();
    layout.Walk([&](IElement* element) {
        auto* const view = dynamic_cast<WView*>(element);
        // Views that belong to the layout itself are created again with the next layout.
        if (view && view->GetVisual() && view->GetSourceNode().GetParent().GetName() == L"views")
            otherViews.push_back({TmsUtils::GetWeak(element), view->GetParent()->GetElement()->GetId()});
        return !view;
    });
    const auto moveOut = [&](const TmsUtils::Weak<IElement>& content) {
        auto* const container = static_cast<WContainer*>(content.Lock());
        if (!container) return;
        WCompositeItemBase::TransferItem(container->GetCompositeItem(), layout.GetCompositeItem(), -1);
        layout.RemoveChild(container);
        container->ForAll(&IElement::DropStateNode);
    };
    for (const auto& [key, content] : waiting) moveOut(content);
    for (const OpenView& view : otherViews) moveOut(view.element);
}

bool WKeptContent::Has(const WXmlNode& place) const {
    const auto found = waiting.find(KeyOf(place));
    return found != waiting.end() && found->second;
}

IElement* WKeptContent::Take(const WXmlNode& place, WContainer& parent) {
    const auto found = waiting.empty() || !IsPlaceShown(place) ? waiting.end() : waiting.find(KeyOf(place));
    if (found == waiting.end()) return nullptr;
    auto* const content = static_cast<WContainer*>(found->second.Lock());
    waiting.erase(found);
    if (!content) return nullptr;
    taken.push_back(TmsUtils::GetWeak<IElement>(content));
    content->MoveWhenShown(parent, place);
    return content;
}

WKeptContent::~WKeptContent() {
    for (const auto& [key, content] : waiting) delete content.Lock();
    // Destroys the former windows of elements that were not shown at their new place.
    for (const auto& content : taken)
        if (auto* const container = static_cast<WContainer*>(content.Lock())) container->EndMove();
}

// WContainer: how elements move from one layout to the next

void WContainer::MoveWhenShown(WContainer& newParent, const WXmlNode& place) {
    nextParent = &newParent;
    sourceNode = place;
}

void WContainer::EndMove() {
    if (!nextParent) return;
    Hide();
    userVisible = true;  // Hide() may have marked the element as closed by the user
    parent = std::exchange(nextParent, nullptr);
}

bool WContainer::MoveToNextParent() {
    WContainer& place = *nextParent;
    if (!place.visual && !place.Show()) return false;
    // place.Show() also shows the children of `place`. This element is one of them, so a nested call of this
    // function may already have moved the element.
    if (!nextParent) return true;
    const int index = place.IndexOfChild(this);
    const auto putInOrder = [&] {
        place.RemoveChild(this);
        place.InsertChild(this, index);
    };
    place.RemoveChild(this);
    if (!WCompositeItemBase::TransferItem(compositeItem, place.compositeItem, -1)) {
        EndMove();  // the window cannot be moved: EndMove destroys it, and Show() creates a new one
        putInOrder();
        return true;
    }
    nextParent = nullptr;
    putInOrder();
    // Moves the window to the bottom of the z-order, where a new window would be, too. The z-order is then
    // the same as if all windows of the layout had been created again.
    if (CWnd* const window = compositeItem->AsItemContainer()->GetContainerWnd())
        window->SetWindowPos(&CWnd::wndBottom, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    if (auto* const view = dynamic_cast<WViewContainer*>(compositeItem)) {
        view->SetHost(dynamic_cast<WViewHost*>(place.compositeItem));
    } else if (auto* const bar = dynamic_cast<Framework::IDockItem*>(compositeItem)) {
        const int former = std::exchange(dock, 0), next = GetDock();
        dock = former;
        bar->SetDockPosition(static_cast<DockPosition>(next));
    }
    return true;
}

void WContainer::ReadNextLayout() {
    DropStateNode();
    LoadState();
}

void WContainer::BuildNextLayout(WKeptContent& kept) {
    keptContent = &kept;
    BuildChildren();
    keptContent = nullptr;
}

void WContainer::DeleteFormerLayout(WKeptContent& kept) {
    kept.Collect(*this);
    TmsUtils::ForEachLiving(std::exchange(children, {}), [](IElement* child) {
        child->Hide();
        delete child;
    });
    initialized = childrenShown = false;
}
