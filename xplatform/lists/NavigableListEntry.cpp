#include "xplatform/lists/NavigableListEntry.h"

#include <utility>

#include "buttons/IFlyoutConductor.h"
#include "core/IFrameWrkMgr.h"
#include "frames/Popup.h"
#include "items/AfterUse.h"
#include "items/IUIItem.h"
#include "items/UIItemContainer.h"

using Framework::Internal::GetFlyoutConductor;
using Framework::Internal::IFlyoutConductor;

namespace {

bool IsInPopup(_ICmnUI_UIItemContainer* container) {
    CWnd* const window = container ? container->GetContainerWnd() : nullptr;
    const HWND top = window ? GetAncestor(window->GetSafeHwnd(), GA_ROOT) : nullptr;
    return dynamic_cast<IPopup*>(CWnd::FromHandlePermanent(top)) != nullptr;
}

}  // namespace

// Activation

int WNavigableListEntryBase::OnItemLButtonDown(unsigned, CPoint) {
    QueueActivation();
    return true;
}

int WNavigableListEntryBase::OnItemKeyDown(unsigned key, unsigned, unsigned) {
    if (key == VK_RETURN) QueueActivation();
    return false;
}

void WNavigableListEntryBase::QueueActivation() {
    if (pendingActivation) return;
    auto* const uiMgr = InterfaceOf<IUserInterfaceMgr>(item.GetFrameWorkMgr());
    if (uiMgr) pendingActivation = uiMgr->QueueUITask(std::function<void()>([this] { OnActivated(); }));
}

void WNavigableListEntryBase::OnActivated() {
    const IUserInterfaceMgr::Task running = std::exchange(pendingActivation, nullptr);
    if (IsInPopup(item.GetItemContainer())) ReturnFocusAfterUse(item, Use::Chosen);
}

INavigableRows* WNavigableListEntryBase::GetRows() const { return dynamic_cast<INavigableRows*>(&item); }

void WNavigableListEntryBase::PaintEntry(const Framework::DCXCDC&, const Glazier::IMetrics&, const CRect&,
                                         std::optional<unsigned>, bool) {}

// Plain rows

int WNavigableListEntry::OnItemSetFocus() {
    const auto alive = TmsUtils::GetWeak(this);
    if (INavigableRows* const rows = GetRows()) rows->FocusRow(GetRow());
    _ICmnUI_UIItem* const list = alive ? GetNavigableUIItem() : nullptr;
    if (list && list->GetItemContainer()) list->GetItemContainer()->SetFocusItem(list, NavigateBy_Silent);
    return true;
}

int WNavigableListEntry::OnItemPianoModeMouseEnter(unsigned flags, CPoint) {
    _ICmnUI_UIItem* const list = GetNavigableUIItem();
    IFlyoutConductor* const conductor = GetFlyoutConductor(list->GetFrameWorkMgr());
    if (!conductor) return true;
    INavigableItem* const owner = conductor->GetFlyoutOwner(list->GetItemContainer());
    if (owner == static_cast<INavigableItem*>(this)) return true;
    conductor->OnItemPressed(list->GetItemContainer(), nullptr);
    if (owner) owner->OnItemPianoModeMouseLeave(flags);
    return true;
}
