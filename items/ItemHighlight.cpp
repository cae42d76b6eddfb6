/*
 * Marks an item with an overlay window if it is new or if a debug preference asks for it, and
 * hides the item if it is excluded. Update does the work, but only if customizations has changed
 * or highlightDirty is set; ListenForChanges decides beforehand whether the item takes part at
 * all. The overlay exists only after UpdateOverlay has found a reason for it, so the other methods
 * check that it is there.
 */
#include "items/ItemHighlight.h"

#include "binding/IDataContext.h"
#include "binding/PropertyAccessors.h"
#include "core/PrefObject.h"
#include "items/KnownGuids.h"
#include "items/OverlayWnd.h"
#include "items/UIItem.h"
#include "items/WindowMover.h"
#include "platform/kernel/text.h"
#include "platform/mfc/window.h"
#include "platform/windows/desktop.h"
#include "uiconfig/GlobalItemProperties.h"

namespace {

constexpr const wchar_t* whatsNewSource = L"WWhatsNewDataSource";

bool ShowsOutlines() {
    static CSecretAppPrefObject<bool> preference(L"Workspace", L"Debug.Outlines", false);
    return preference;
}
bool ShowsEveryOverlay() {
    static CSecretAppPrefObject<bool> preference(L"Workspace", L"Debug.CustCat", false);
    return preference;
}

double GetShownSinceVersion(IDataContext* context) {
    IDataSource* source = context ? context->GetDataSource(whatsNewSource) : nullptr;
    // Each missing link gives 0, as does text that is no number, and IsNew takes 0 to mean that
    // nothing is new.
    if (!source) return 0;
    const auto getter =
        Framework::FindPropertyGetter<TmsStringT<wchar_t>>(*source, L"ShowNewSinceVersion").plain;
    return getter ? _wtof(getter().c_str()) : 0;
}

}  // namespace

WItemHighlight::WItemHighlight(WCmnUI_UIItem& owner) : owner(owner) {}
// The listener's delegate refers to this object, so it must not outlive it.
WItemHighlight::~WItemHighlight() { RemoveDataListeners(); }

void WItemHighlight::ListenForChanges() {
    // Keeps a repeated call from listening twice.
    RemoveDataListeners();
    notApplicable = owner.GetGUID() == kSeparatorItem;
    IDataContext* context = notApplicable ? nullptr : owner.GetDataContext();
    if (!context || owner.GetNewForVersion().IsEmpty()) return;

    IDataSourceProvider* provider = context->GetDataSourceProvider();
    static const TmsStringT<wchar_t> special = L"SpecialHighlight";
    AddDataListener(provider, whatsNewSource, special,
                    TmsUtils::MakeDelegate<&WItemHighlight::OnSpecialHighlightChanged>(this));
}

bool WItemHighlight::IsExcluded() {
    // Asks the owner again only if customizations has changed since the last call: exchange stores
    // the new value and returns the former one.
    if (std::exchange(excludedAt, customizations) != customizations) excluded = owner.IsExcluded();
    return excluded;
}

bool WItemHighlight::IsNew() {
    const TmsStringT<wchar_t> version = owner.GetNewForVersion();
    if (version.IsEmpty()) return false;
    const double since = GetShownSinceVersion(owner.GetDataContext());
    // With since at 16.1, an item of version 16.2 is new and one of 16.1 is not.
    return since > 0 && _wtof(version.c_str()) > since;
}

void WItemHighlight::Update() {
    if (notApplicable || (updatedAt == customizations && !highlightDirty)) return;

    UpdateOverlay(IsNew());
    const bool isCustomized = std::exchange(updatedAt, customizations) != customizations;
    highlightDirty = false;
    Framework::WWindowMover mover;
    owner.ShowItem(!IsExcluded(), mover);
    // Not called if highlightDirty alone led here.
    if (isCustomized) owner.OnCustomizeModeChanged();
}

void WItemHighlight::UpdateOverlay(bool isNew) {
    if (!isNew && !ShowsOutlines() && !ShowsEveryOverlay()) {
        overlay.reset();
        owner.InvalidateItem(1);
        return;
    }
    if (!overlay) {
        overlay = std::make_unique<WOverlayWnd>(&owner, owner.GetParentContainerWnd());
        if (overlay->Create(owner.IsItemVisible())) {
            Framework::WWindowMover mover;
            // Move does nothing without a window, so it has to follow a successful Create.
            Move(SWP_NOACTIVATE, mover);
        }
        overlay->SetTakesClicks(false);
    }
    overlay->SetKind(isNew             ? IOverlayWindow::NewItem
                     : ShowsOutlines() ? IOverlayWindow::Outline
                                       : IOverlayWindow::Nothing);
    owner.InvalidateItem(1);
}

void WItemHighlight::Reset() {
    overlay.reset();
    // Gets the next Update past its test of updatedAt.
    highlightDirty = true;
    updatedAt = excludedAt = 0;
}

void WItemHighlight::SetContainerWindow(CWnd* window) {
    if (overlay && overlay->GetWindowHandle()) overlay->SetParentWindow(window);
}

void WItemHighlight::Move(unsigned flags, Framework::IWindowMover& mover) {
    if (!overlay || !overlay->GetWindowHandle()) return;
    // A control with a window of its own covers the overlay. So the overlay is a little larger, and looks
    // like a frame around the control.
    CRect place = owner.GetLayoutRect();
    if (owner.GetItemCategory() == CMNUI_ITEM_WINDOWED)
        place.InflateRect(IOverlayWindow::FieldFrame - 1, IOverlayWindow::FieldFrame - 1);
    // SWP_NOZORDER would make the window keep its place in the stack, so it is removed for the
    // move to the back.
    mover.SetWindowPosToBack(overlay->GetWindowHandle(), place, flags & ~SWP_NOZORDER);
}

void WItemHighlight::InvalidateOverlay() {
    CWnd* container = owner.GetParentContainerWnd();
    if (!overlay || !overlay->GetWindowHandle() || !container) return;
    CRect rect = owner.GetLayoutRect();
    // The layout rectangle is relative to the container's window, but the overlay takes screen
    // coordinates.
    container->ClientToScreen(&rect);
    overlay->InvalidateScreenRect(rect);
}

bool WItemHighlight::IsCoveringItem() const { return overlay && overlay->IsCoveringItem(); }
