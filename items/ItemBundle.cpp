/*
 * Fills one place in a container with either of two items: the primary one, or a flyout button,
 * the buddy, that stands in for it in vertical containers. Load must succeed before CreateItem
 * does anything; CreateItem then stores the container, lets GetItem choose or make the item for
 * the orientation, and has PlaceItem create it there. IsApplicable looks the GUID up once and
 * leaves the answer in primaryProperties. After that, setting this pointer to null switches the
 * bundle off for good, and several failure paths do so.
 */
#include "items/ItemBundle.h"

#include "binding/IDataContext.h"
#include "core/DocumentCheck.h"
#include "core/DocumentLog.h"
#include "core/IFrameWrkMgr.h"
#include "core/IUIItemFactory.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/BoundTexts.h"
#include "items/Exception.h"
#include "items/IUIItem.h"
#include "items/UIItemContainer.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr unsigned kInPlaceFrame = 32;

CMNUI_DOCK_POSITION ToDockPosition(const CMNUI_DOCK_FLAGS& flags) {
    return {static_cast<CMNUI_DOCK_POSITION_TYPE>(flags.side), (flags.alignment & 1) != 0,
            (flags.alignment & 256) != 0};
}

// Returns the header and the body on separate lines, as CreateTemporaryItem expects them.
Str GetWholeToolTip(const _ICmnUI_UIItem& item) {
    Str header, body;
    item.GetToolTipHeaderText(header);
    item.GetToolTipText(body);
    return header.IsEmpty() ? body : header + L"\n" + body;
}

}  // namespace

WCmnUIItemBundle::WCmnUIItemBundle(const WXmlNode& node, IDataContext* dataContext,
                                   ICmnUI_FrameWrkMgr* frameworkManager)
    : node(node), dataContext(dataContext), frameworkManager(frameworkManager) {}

WCmnUIItemBundle::~WCmnUIItemBundle() {
    // The items go through DestroyItem and lose their container before they are deleted.
    Guarded([this] { return WCmnUIItemBundle::DestroyItems(true); });
    DeleteItem(primaryItem);
    DeleteItem(buddyItem);
    VariantClear(&value);
}

// The slot is null before the item's destructor runs, so nothing can find the dying item through
// it. Pass the field itself or Slot(), since only the variable passed is cleared. An empty slot is
// fine.
void WCmnUIItemBundle::DeleteItem(_ICmnUI_UIItem*& item) { delete std::exchange(item, nullptr); }

// Availability

bool WCmnUIItemBundle::IsApplicable() {
    if (applicabilityKnown) return primaryProperties != nullptr;
    applicabilityKnown = true;  // first, so that a failure is remembered, too
    try {
        const Str& guid = GetGuidRef();
        WCmnUI_GlobalItemProperties* properties = nullptr;
        if (guid.IsEmpty() || !dataContext->GetGIPMgr()->FindItemProperties(guid, properties, true) ||
            !properties || (properties->GetType().IsEmpty() && !properties->GetCreator())) {
            if (!guid.IsEmpty() || !IsTemporary()) Framework::LogInvalidPlacedItem(node, properties);
            return false;
        }
        // Saves memory: all bundles of the same item then share the buffer of this string.
        guidRef = static_cast<const Str&>(properties->GetGuid());
        auto* const uiMgr = InterfaceOf<IUserInterfaceMgr>(frameworkManager);
        // Refused only if all three hold: there is a UI manager, the item is excluded from this
        // frame, and in-place activation is on. The answer is kept, so the state at the first call
        // decides for the life of the bundle.
        if (!uiMgr || !properties->IsExcludedFrom(kInPlaceFrame) || !uiMgr->IsInPlaceActive())
            primaryProperties = properties;
    } catch (...) {
        TmsPlatform::LogCaught();
        primaryProperties = nullptr;
    }
    return primaryProperties != nullptr;
}

WCmnUI_GlobalItemProperties& WCmnUIItemBundle::GetPrimaryItemProperties() {
    if (IsApplicable()) return *primaryProperties;
    ThrowItemException<WCmnUI_ExceptionItemNotAvailable>(Str::Format(L"Item %s not available.", GetGuidRef()),
                                                         L"WCmnUIItemBundle::GetPrimaryItemProperties()");
}
Framework::Internal::IItemProperties& WCmnUIItemBundle::GetItemProperties() {
    return GetPrimaryItemProperties();
}

// An empty attribute is remembered in guidRefEmpty, because an empty string alone would look as if
// the node had not been read yet. Load clears the flag, so the attribute is then read once more.
const Str& WCmnUIItemBundle::GetGuidRef() {
    if (guidRef.IsEmpty() && !guidRefEmpty) {
        guidRef = node.Attribute(L"@guidRef").GetString();
        guidRefEmpty = guidRef.IsEmpty();
    }
    return guidRef;
}

// Controls that are too wide for vertical bars are replaced there by a button that opens them.
const Str& WCmnUIItemBundle::GetBuddyGuid() {
    if (!buddyGuid.IsEmpty() || buddyEmpty || !IsApplicable()) return buddyGuid;
    buddyEmpty = true;  // otherwise a failing GetItem would call this function again and again
    // The button borrows caption, tooltip and icon from the primary item, so asking for the buddy
    // creates that item first. GetItem can also clear primaryProperties, which is why the pointer
    // is tested again after IsApplicable.
    const _ICmnUI_UIItem* const item = GetItem(1, true);
    const bool isWanted = item && primaryProperties &&
                          (item->IsUsingAutoBuddy() || primaryProperties->HasAttribute(L"usingAutoBuddy"));
    if (auto* const factory = isWanted ? frameworkManager->GetInterface<_ICmnUI_UIItemFactory>() : nullptr) {
        Str caption, icon;
        ReadBoundTexts(*primaryProperties);
        item->GetCaptionText(caption);
        item->GetIcon(icon);
        buddyGuid =
            factory
                ->CreateTemporaryItem(Framework::UI::Experimental::GetUIItemCreators().flyoutBuddyButton,
                                      kMadeInCodeCommand, caption, GetWholeToolTip(*item), icon,
                                      primaryProperties->NewForVersion())
                .GetString();
    }
    buddyEmpty = buddyGuid.IsEmpty();
    return buddyGuid;
}

// Items

bool WCmnUIItemBundle::CreateVariant(int wanted) {
    const WCmnUI_Guid guid = wanted ? GetGuidRef() : GetBuddyGuid();
    if (guid.IsEmpty()) return Slot(wanted) != nullptr;
    auto* const factory = InterfaceOf<_ICmnUI_UIItemFactory>(frameworkManager);
    if (!factory) return false;
    try {
        _ICmnUI_UIItem* const item = factory->CreateItemControl(guid, dataContext, false, Str());
        if (!item) return false;
        // The old item goes only after the factory has delivered a new one. The new one is stored
        // before InitItem, so that both failure paths can delete it through its slot.
        DeleteItem(Slot(wanted));
        Slot(wanted) = item;
        item->SetItemBundle(this);
        if (!item->InitItem(&initInfo)) DeleteItem(Slot(wanted));
    } catch (const WCmnUI_Exception&) {
        DeleteItem(Slot(wanted));
        // A failing buddy leaves the primary item usable; a failing primary item switches off the
        // bundle.
        if (wanted) primaryProperties = nullptr;
    }
    return Slot(wanted) != nullptr;
}

// Prefers the wanted item, made on demand, and falls back to the other one. For a vertical
// container without a buddy, GetItem(0, true) calls CreateVariant(0), GetBuddyGuid creates the
// primary item but finds no buddy, and the primary item is returned. If the bundle is not
// applicable, the primary item is deleted even with create false, so do not keep the pointer
// across calls.
_ICmnUI_UIItem* WCmnUIItemBundle::GetItem(int wanted, bool create) try {
    wanted = wanted != 0;
    if (!IsApplicable()) {
        DeleteItem(primaryItem);
        return nullptr;
    }
    if (Slot(wanted)) return Slot(wanted);
    if (!create || IsLoadPending()) return Slot(!wanted);
    if (CreateVariant(wanted)) return Slot(wanted);
    if (Slot(!wanted)) return Slot(!wanted);
    if (CreateVariant(!wanted)) return Slot(!wanted);
    primaryProperties = nullptr;
    return primaryItem;
} catch (...) {
    Framework::LogDocumentFault(L"item " + guidRef, L"not shown: " + TmsPlatform::DescribeException());
    return nullptr;
}

int WCmnUIItemBundle::Load(CMNUI_ITEM_INIT_INFO* info) try {
    // Cleared even if the bundle is already loaded, so that an empty GUID is looked for again.
    guidRefEmpty = buddyEmpty = false;
    if (loaded) return 1;
    if (!container) {
        DeleteItem(primaryItem);
        DeleteItem(buddyItem);
    }
    if (info) initInfo = *info;
    // Set before InitItem runs: meanwhile IsLoadPending is false, and an item that calls GetItem
    // back is not held up.
    loaded = 1;
    for (_ICmnUI_UIItem** const item : {&primaryItem, &buddyItem}) {
        if (!*item || (*item)->InitItem(&initInfo)) continue;
        DeleteItem(*item);
        loaded = 0;  // so that the next call tries again
    }
    return loaded;
} catch (...) {
    TmsPlatform::LogCaught();
    return loaded = 0;
}

// Placing

int WCmnUIItemBundle::ShowItem(Framework::IWindowMover* mover) {
    return Guarded([&] {
        if (!placed && !CreateItem(container)) return 0;
        _ICmnUI_UIItem* const item = GetItem(horizontal, false);
        if (item) item->ShowItem(1, *mover);
        return item ? 1 : 0;
    });
}

int WCmnUIItemBundle::HideItem(Framework::IWindowMover* mover) {
    return Guarded([&] {
        _ICmnUI_UIItem* const item = GetItem(horizontal, false);
        if (item) item->ShowItem(0, *mover);
        return item ? 1 : 0;
    });
}

// Whether the container is inside the item with this GUID. The item cannot be shown in that container,
// because it would contain itself.
static bool IsInside(_ICmnUI_UIItemContainer* container, const WCmnUI_Guid& guid) {
    while (container) {
        _ICmnUI_UIItem* const item = container->AsUIItem();
        // A container that is no item ends the chain.
        if (!item) return false;
        if (item->GetGUID() == guid) return true;
        container = item->GetItemContainer();
    }
    return false;
}

int WCmnUIItemBundle::CreateItem(_ICmnUI_UIItemContainer* newContainer) {
    return Guarded([&] {
        if (!loaded) return 0;
        if (!placed && !GetGuidRef().IsEmpty() && IsInside(newContainer, GetGuidRef())) {
            Framework::LogDocumentFault(L"item " + GetGuidRef(),
                                        L"not shown, because it would contain itself");
            primaryProperties = nullptr;
            return 0;
        }
        Framework::PEHandle window{};
        if (newContainer) newContainer->GetPlatformWindow(window);
        // A null container and one without a window end here alike, so newContainer may be
        // dereferenced below.
        if (!window) {
            DestroyItems(true);
            return 0;
        }
        if (!container) DestroyItems(true);
        SetContainer(newContainer);
        horizontal = newContainer->ContainerIsHorizontal();
        _ICmnUI_UIItem* item = GetItem(horizontal, true);
        if (!item || !PlaceItem(item)) return 0;
        return placed = 1;
    });
}

int WCmnUIItemBundle::PlaceItem(_ICmnUI_UIItem*& item) {
    if (!container || !item) return 0;
    if (!Guarded([&] { return item->CreateItem(*container); })) {
        // The slot must be cleared, not just the caller's variable, or the field would keep
        // pointing to a deleted item.
        DeleteItem(item == buddyItem ? buddyItem : primaryItem);
        item = nullptr;
        primaryProperties = nullptr;
        return 0;
    }
    item->InvalidateCachedLayout();
    if (Framework::ILayoutItem* const parent = item->GetParentLayoutItem()) parent->InvalidateLayout();
    item->SetOrientation(ToDockPosition(container->GetDockPosition()));
    return 1;
}

// The item objects survive, so a later CreateItem can reuse them. With detach false the container
// stays as well, and ShowItem can place the bundle there again.
int WCmnUIItemBundle::DestroyItems(bool detach) {
    for (_ICmnUI_UIItem* const item : {primaryItem, buddyItem})
        if (item) Guarded([item] { item->DestroyItem(); });
    if (detach) SetContainer(nullptr);
    placed = 0;
    return 1;
}

int WCmnUIItemBundle::SetContainer(_ICmnUI_UIItemContainer* newContainer) {
    container = newContainer;
    for (_ICmnUI_UIItem* const item : {primaryItem, buddyItem})
        if (item) item->SetItemContainer(newContainer);
    return 1;
}

int WCmnUIItemBundle::OnOrientationChanged(unsigned dockFlags, bool recreate) {
    return Guarded([&] {
        if (!container) return 0;
        const int now = dockFlags == CMNUI_DOCK_NONE
                            ? container->ContainerIsHorizontal()
                            : dockFlags != CMNUI_DOCK_LEFT && dockFlags != CMNUI_DOCK_RIGHT;
        // Only notes the new orientation. DestroyItems resets placed, so the next ShowItem creates
        // the right item.
        if (!recreate) {
            DestroyItems(false);
            horizontal = now;
            return 1;
        }
        if (now == horizontal) return 1;
        // The former item is not deleted: if there is no buddy, GetItem returns the same object
        // for the new orientation and PlaceItem creates it anew.
        if (_ICmnUI_UIItem* const former = GetItem(horizontal, false)) former->DestroyItem();
        horizontal = now;
        _ICmnUI_UIItem* item = GetItem(horizontal, true);
        if (!item) return 1;
        item->InvalidateLayout();
        return PlaceItem(item);
    });
}

void WCmnUIItemBundle::GetValue(VARIANT* out) { VariantCopy(out, &value); }
void WCmnUIItemBundle::SetValue(const VARIANT* in) { VariantCopy(&value, in); }
