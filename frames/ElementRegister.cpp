#include "frames/ElementRegister.h"

#include "core/AppFramework.h"
#include "frames/AbsentPanel.h"
#include "frames/Container.h"
#include "frames/FrameWindow.h"
#include "frames/MFCPopupDialogVisual.h"
#include "frames/MainFrame.h"
#include "frames/SDIFrameDS.h"
#include "frames/SubFrame.h"
#include "frames/View.h"
#include "frames/Visual.h"
#include "platform/mfc/handling.h"
#include "platform/tmsctl/application.h"
#include "platform/utils/exceptions.h"

using Str = TmsStringT<wchar_t>;

// The lists

IElement* ElementRegister::Find(const Str& id, IDataContext* context) const {
    const auto [first, last] = elements.equal_range(id);
    if (first == last) return nullptr;
    // Prefers an element that is not closing. Otherwise a dialog that opens while a dialog with the same id
    // is closing could not be closed by its buttons.
    const auto isClosing = [&](IElement* element) { return element->IsClosing() || GetClosing(element); };
    const auto find = [&](auto isMeant) {
        IElement* found = nullptr;
        for (auto entry = first; entry != last && (!found || isClosing(found)); ++entry)
            if (isMeant(entry->second) && !(found && isClosing(entry->second))) found = entry->second;
        return found;
    };
    if (!WCmnUI_AppFramework::IsSingleDocumentMode()) return find([](IElement*) { return true; });
    if (!context) return std::next(first) == last ? first->second : nullptr;
    const SDIFrameDS* source = FindSDIFrameDS(context);
    const Str owner = EqualsNoCase(id, MainFrameId) ? id : source ? source->GetFrameId() : Str();
    return find([&](IElement* element) { return EqualsNoCase(element->GetFrameSourceText(), owner); });
}

void ElementRegister::Add(IElement* element) {
    // Compares the elements, not only their ids: while an element closes, its successor may already be
    // registered under the same id.
    const auto [first, last] = elements.equal_range(element->GetId());
    if (std::none_of(first, last, [&](const auto& entry) { return entry.second == element; }))
        elements.emplace(element->GetId(), element);
}

void ElementRegister::Remove(IElement* element) {
    std::erase_if(elements, [&](const auto& entry) { return entry.second == element; });
    Keep(element);
}

bool ElementRegister::IsOpen(const Str& id, IDataContext* context) const {
    IElement* element = Find(id, context);
    return element && element->IsShown() && !GetClosing(element);
}

void ElementRegister::AddOpenFrame(WFrameWindow* frame) {
    if (std::find(openFrames.begin(), openFrames.end(), frame) == openFrames.end())
        openFrames.push_back(frame);
}

WFrameWindow* ElementRegister::FindOpenFrame(const Str& id) const {
    const auto found = std::ranges::find_if(
        openFrames, [&](WFrameWindow* frame) { return EqualsNoCase(frame->IElement::GetId(), id); });
    return found == openFrames.end() ? nullptr : *found;
}

// Closing

static IElement* GetParentElement(const IElement* element) {
    return element->GetParent() ? element->GetParent()->GetElement() : nullptr;
}

ElementRegister::Closing ElementRegister::GetUsual(IElement* element) {
    return element->IsDestroyedOnClose() ? Destroys : Hides;
}

std::optional<ElementRegister::Closing> ElementRegister::GetClosing(const IElement* element) const {
    const auto found = std::ranges::find(closing, element, &std::pair<IElement*, Closing>::first);
    return found == closing.end() ? std::nullopt : std::optional(found->second);
}

bool ElementRegister::RecordRequest(IElement* element, Closing way) {
    if (GetClosing(element) >= way) return false;
    Keep(element);
    closing.emplace_back(element, way);
    return true;
}

void ElementRegister::Keep(IElement* element) {
    std::erase_if(closing, [&](const auto& entry) { return entry.first == element; });
}

// Returns true if the element cannot be closed yet, because an inner element must be destroyed first, because
// code of the element or of an inner element is running, or because the element is being updated.
bool ElementRegister::HasToWait(IElement* element) const {
    const bool isAroundOthers = std::ranges::any_of(closing, [&](const auto& entry) {
        const IElement* above = entry.second == Hides ? nullptr : GetParentElement(entry.first);
        while (above && above != element) above = GetParentElement(above);
        return above;
    });
    return isAroundOthers || element->IsAtWork() || element->IsUpdating();
}

void ElementRegister::CloseAfterMessage(IElement* element) {
    IVisual* const visual = element->GetVisual();
    const HWND window = visual ? visual->GetNativeHandle().GetWindow() : nullptr, dragging = ::GetCapture();
    if (AfxIsDestroyedWith(dragging, window)) {
        ::SendMessageW(dragging, WM_CANCELMODE, 0, 0);
        // Wakes the message loop of the canceled drag. Otherwise the loop may wait until the mouse moves.
        if (::GetCapture() != dragging) TmsCtl::UIUpdate::MarkPending();
    }
    if (std::exchange(isWorkAwaited, true)) return;
    AfxCallAfterMessage([self = TmsUtils::GetWeak(this)] {
        ElementRegister* const standing = self.Lock();
        if (!standing) return;
        standing->isWorkAwaited = false;
        standing->CloseWaiting();
        // Requests an idle pass, which updates the remaining elements.
        if (!standing->isWorkAwaited) TmsCtl::UIUpdate::MarkPending();
    });
}

bool ElementRegister::Close(IElement* element, Closing way) {
    const bool isNew = RecordRequest(element, way);
    auto* const frame = dynamic_cast<WFrameWindow*>(element);
    if ((frame && frame->EndModalLoop()) || HasToWait(element)) {
        if (auto* const popup = dynamic_cast<WMFCPopupDialogVisual*>(element->GetVisual()); popup && isNew) {
            // Frees the id of the pop-up, since its owner may open the next pop-up before this one is
            // destroyed.
            std::erase_if(elements, [&](const auto& entry) { return entry.second == element; });
            popup->DetachFromOwner();
        }
        CloseAfterMessage(element);
        return false;
    }
    way = *GetClosing(element);
    Keep(element);
    const IElement::Busy ending(element, IElement::Busy::Closing);
    // Prevents the owner of this window from closing while the code below runs. Otherwise closing the owner
    // would destroy this window, which the code still uses.
    const AfxHandling closingWindow(element->GetVisual() ? element->GetVisual()->GetNativeHandle().GetWindow()
                                                         : nullptr);
    TmsPlatform::CallProgram(L"Closing a frame or panel", [&] {
        element->Hide();
        if (way == Hides) return;
        if (way == StaysClosed) WAbsentPanel::KeepPlaceOf(*element);
        if (auto* above = dynamic_cast<WContainer*>(element->GetParent())) above->RemoveChild(element);
        delete element;
    });
    return true;
}

void ElementRegister::CloseLater(IElement* element) {
    // Requests an idle pass, in which the element is closed if possible. If the element is already waiting to
    // be closed, requests no further pass. Without this check, repeated calls would cause one needless pass
    // after another while the element cannot be closed yet.
    if (RecordRequest(element, GetUsual(element))) TmsCtl::UIUpdate::MarkPending();
}

void ElementRegister::CloseWaiting() {
    // Closes inner elements first. Closing one element may also delete others.
    const auto depth = [](const IElement* element) {
        int count = 0;
        while ((element = GetParentElement(element))) ++count;
        return count;
    };
    for (const bool destroys : {true, false}) {
        std::vector<IElement*> next;
        for (const auto& [element, way] : closing)
            if ((way != Hides) == destroys) next.push_back(element);
        if (next.empty()) continue;
        std::ranges::stable_sort(next, std::greater(), depth);
        TmsUtils::ForEachLiving(next, [this](IElement* element) {
            if (GetClosing(element)) Close(element, Hides);
        });
    }
}

bool ElementRegister::WillBeDestroyed(HWND window) const {
    return std::ranges::any_of(closing, [&](const auto& entry) {
        IVisual* const visual = entry.second == Hides ? nullptr : entry.first->GetVisual();
        return visual && AfxIsDestroyedWith(window, visual->GetNativeHandle().GetWindow());
    });
}

void ElementRegister::OnDataContextEnding(IDataContext* context, const std::shared_ptr<void>& owner) {
    std::vector<TmsUtils::Weak<IElement>> users;
    const auto addUser = [&](IElement* element) {
        // A view whose frame uses the same data context closes with that frame.
        IElement* const frame = element->GetFrame();
        const bool isOutermost =
            element == frame || (dynamic_cast<WView*>(element) && frame && !frame->UsesDataContext(context));
        if (isOutermost && element->UsesDataContext(context)) users.push_back(TmsUtils::GetWeak(element));
    };
    for (const auto& [id, element] : elements) addUser(element);
    // Includes pop-ups that wait to be closed: these are no longer in `elements`.
    for (const auto& [element, way] : closing) addUser(element);
    // Frames of documents are closed first, because they save their floating panels, which must still be open
    // then.
    std::ranges::stable_partition(users, [](const TmsUtils::Weak<IElement>& user) {
        auto* const frame = dynamic_cast<WFrameWindow*>(user.Lock());
        return frame && frame->GetWindowKind() == WFrameWindow::DocumentFrame;
    });
    for (const auto& user : users) {
        IElement* element = user.Lock();
        if (!element) continue;
        if (Close(element, Destroys)) continue;
        if (auto* const frame = dynamic_cast<WSubFrame*>(element)) frame->ClosePanels();
        static_cast<WFrameWindow*>(element->GetFrame())->KeepDataContext(owner);
        element->Walk([&](IElement* below) {
            below->ReleaseDataContext(context);
            return true;
        });
    }
}
