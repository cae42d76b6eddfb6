#include "xplatform/lists/NavigableListEntry.h"

#include <utility>

#include "buttons/IFlyoutConductor.h"
#include "core/IFrameWrkMgr.h"
#include "frames/Element.h"
#include "frames/Popup.h"
#include "frames/Visual.h"
#include "items/IUIItem.h"
#include "items/UIItemContainer.h"

using Framework::Internal::GetFlyoutConductor;
using Framework::Internal::IFlyoutConductor;

namespace {

IElement* GetFrameOf(_ICmnUI_UIItemContainer* container) {
    if (!container) return nullptr;
    IElement* const element =
        container->GetElement() ? container->GetElement() : container->GetParentElement();
    return element ? element->GetFrame() : nullptr;
}

IPopup* GetPopup(IElement* frame) { return frame ? dynamic_cast<IPopup*>(frame->GetVisual()) : nullptr; }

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
    ICmnUI_FrameWrkMgr* const manager = item.GetFrameWorkMgr();
    _ICmnUI_UIItemContainer* container = item.GetItemContainer();
    IFlyoutConductor* const conductor = GetFlyoutConductor(manager);
    if (!container || !conductor) return;

    IElement* frame = GetFrameOf(container);
    const bool isInFlyout = container->IsInFlyout();
    if (isInFlyout && frame) frame = GetFrameOf(conductor->GetLaunchContainer(frame->GetId()));
    if (!isInFlyout && !GetPopup(frame)) return;

    // The row goes with its list. The pop-up may be one of those that the conductor closes.
    const auto popupFrame = TmsUtils::GetWeak(frame);
    conductor->CloseAll(true);
    if (IPopup* const popup = GetPopup(popupFrame.Lock())) popup->Close(true);
    if (auto* const uiMgr = manager->GetInterface<IUserInterfaceMgr>())
        uiMgr->ActivateViewHostOf(L"view+document");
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
