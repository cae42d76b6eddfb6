#include "frames/ElementRegister.h"

#include "core/AppFramework.h"
#include "frames/AbsentPanel.h"
#include "frames/Container.h"
#include "frames/FrameWindow.h"
#include "frames/MFCPopupDialogVisual.h"
#include "frames/SDIFrameDS.h"
#include "frames/SubFrame.h"
#include "frames/View.h"
#include "frames/Visual.h"
#include "platform/mfc/handling.h"
#include "platform/tmsctl/application.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/log.h"

using Str = TmsStringT<wchar_t>;

static void LogFailedClosing() {
    TmsPlatform::LogOnce(L"A frame or panel fails while it closes: " + TmsPlatform::DescribeException());
}

// The lists

IElement* ElementRegister::Find(const Elements& list, const Str& id, IDataContext* context) {
    const auto [first, last] = list.equal_range(id);
    if (first == last) return nullptr;
    if (!WCmnUI_AppFramework::IsSingleDocumentMode()) return first->second;
    if (!context) return std::next(first) == last ? first->second : nullptr;
    const SDIFrameDS* source = FindSDIFrameDS(context);
    const Str owner = EqualsNoCase(id, MainFrameId) ? id : source ? source->GetFrameId() : Str();
    const auto found = std::find_if(first, last, [&](const auto& entry) {
        return EqualsNoCase(entry.second->GetFrameSourceText(), owner);
    });
    return found == last ? nullptr : found->second;
}

bool ElementRegister::Has(const Elements& list, const IElement* element) {
    const auto [first, last] = list.equal_range(element->GetId());
    return std::any_of(first, last, [&](const auto& entry) { return entry.second == element; });
}

void ElementRegister::Add(Elements& list, IElement* element) {
    if (!Has(list, element)) list.emplace(element->GetId(), element);  // one that goes may have its successor
}

void ElementRegister::Remove(IElement* element) {
    std::erase_if(elements, [&](const auto& entry) { return entry.second == element; });
    Keep(element);
}

void ElementRegister::Keep(IElement* element) {
    for (Elements* const list : {&pendingHide, &pendingDestroy, &toStayClosed})
        std::erase_if(*list, [&](const auto& entry) { return entry.second == element; });
}

bool ElementRegister::IsOpen(const Str& id, IDataContext* context) const {
    IElement* element = Find(id, context);
    return element && element->IsShown() && !Has(pendingHide, element) && !Has(pendingDestroy, element);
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

static IElement* GetAbove(const IElement* element) {
    return element->GetParent() ? element->GetParent()->GetElement() : nullptr;
}

// What is at work, and what it lies in. Modal dialogs end their loops first, and what lies in a frame stays
// while that is updated.
bool ElementRegister::Waits(IElement* element, Elements& pending) {
    auto* const frame = dynamic_cast<WFrameWindow*>(element);
    const bool isAroundOthers = std::ranges::any_of(pendingDestroy, [&](const auto& entry) {
        const IElement* above = GetAbove(entry.second);
        while (above && above != element) above = GetAbove(above);
        return above;
    });
    if (!(frame && frame->EndModalLoop()) && !isAroundOthers && !element->IsAtWork() &&
        !element->IsUpdating())
        return false;
    IVisual* const visual = element->GetVisual();
    if (auto* const popup = dynamic_cast<WMFCPopupDialogVisual*>(visual); popup && !Has(pending, element)) {
        // Its owner may open the next one already.
        std::erase_if(elements, [&](const auto& entry) { return entry.second == element; });
        Add(pending, element);
        popup->LeaveOwner();
    }
    Add(pending, element);
    const HWND window = visual ? visual->GetNativeHandle().GetWindow() : nullptr, dragging = ::GetCapture();
    if (AfxGoesWith(dragging, window)) {
        ::SendMessageW(dragging, WM_CANCELMODE, 0, 0);
        if (::GetCapture() != dragging) TmsCtl::UIUpdate::MarkPending();  // a loop may wait for the mouse
    }
    if (!std::exchange(isWorkAwaited, true))
        AfxCallAfterMessage([self = TmsUtils::GetWeak(this)] {
            ElementRegister* const standing = self.Lock();
            if (!standing) return;
            standing->isWorkAwaited = false;
            standing->CloseWaiting();
            if (!standing->isWorkAwaited) TmsCtl::UIUpdate::MarkPending();  // for what stood around it
        });
    return true;
}

bool ElementRegister::Destroy(IElement* element, bool staysClosed) {
    if (staysClosed) Add(toStayClosed, element);
    if (Waits(element, pendingDestroy)) return false;
    staysClosed = Has(toStayClosed, element);
    Keep(element);
    const IElement::Busy closing(element, IElement::Busy::Closing);
    try {
        element->Hide();
        if (staysClosed) WAbsentPanel::StandInFor(*element);
        if (auto* above = dynamic_cast<WContainer*>(element->GetParent())) above->RemoveChild(element);
        delete element;
    } catch (...) {  // one that fails does not keep the others
        LogFailedClosing();
    }
    return true;
}

void ElementRegister::Hide(IElement* element) {
    if (Waits(element, pendingHide)) return;
    Keep(element);
    try {
        element->Hide();
    } catch (...) {  // an element that fails stays as it is
        LogFailedClosing();
    }
}

void ElementRegister::Close(IElement* element) {
    element->IsDestroyedOnClose() || IsToBeDestroyed(element) ? void(Destroy(element)) : Hide(element);
}

void ElementRegister::CloseLater(IElement* element) {
    Elements& pending = element->IsDestroyedOnClose() ? pendingDestroy : pendingHide;
    if (Has(pending, element)) return;  // it may be at work for long
    Add(pending, element);
    TmsCtl::UIUpdate::MarkPending();
}

void ElementRegister::CloseWaiting() {
    // One may go with another, and the inner ones go first.
    const auto closeAll = [](const Elements& waiting, auto close) {
        std::vector<IElement*> closing;
        for (const auto& [id, element] : waiting) closing.push_back(element);
        const auto depth = [](const IElement* element) {
            int count = 0;
            while ((element = GetAbove(element))) ++count;
            return count;
        };
        if (closing.size() > 1) std::ranges::stable_sort(closing, std::greater(), depth);
        if (!closing.empty()) TmsUtils::ForEachLiving(closing, close);
    };
    closeAll(pendingDestroy, [this](IElement* element) { Destroy(element); });
    closeAll(pendingHide, [this](IElement* element) { Hide(element); });
}

bool ElementRegister::IsLeaving(HWND window) const {
    return std::ranges::any_of(pendingDestroy, [&](const auto& entry) {
        IVisual* const visual = entry.second->GetVisual();
        return visual && AfxGoesWith(window, visual->GetNativeHandle().GetWindow());
    });
}

void ElementRegister::OnDataContextGone(IDataContext* context, const std::shared_ptr<void>& owner) {
    std::vector<TmsUtils::Weak<IElement>> users;
    for (const auto& [id, element] : elements) {
        // Of a view with its own frame that frame goes.
        IElement* const frame = element->GetFrame();
        const bool isOutermost =
            element == frame || (dynamic_cast<WView*>(element) && frame && !frame->UsesDataContext(context));
        if (isOutermost && element->UsesDataContext(context)) users.push_back(TmsUtils::GetWeak(element));
    }
    // The document's own frame remembers the panels that float around it, while they do.
    std::ranges::stable_partition(users, [](const TmsUtils::Weak<IElement>& user) {
        auto* const frame = dynamic_cast<WFrameWindow*>(user.Lock());
        return frame && frame->GetWindowKind() == WFrameWindow::DocumentFrame;
    });
    for (const auto& user : users) {
        IElement* element = user.Lock();
        if (!element) continue;
        if (Destroy(element)) continue;
        if (auto* const frame = dynamic_cast<WSubFrame*>(element)) frame->ClosePanels();
        static_cast<WFrameWindow*>(element->GetFrame())->KeepDataContext(owner);
        element->Walk([&](IElement* below) {
            below->LeaveDataContext(context);
            return true;
        });
    }
}
