#include "frames/ElementRegister.h"

#include "core/AppFramework.h"
#include "frames/AbsentPanel.h"
#include "frames/Container.h"
#include "frames/FrameWindow.h"
#include "frames/SDIFrameDS.h"
#include "frames/SubFrame.h"
#include "frames/View.h"
#include "platform/tmsctl/application.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/lifetime.h"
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

void ElementRegister::Add(Elements& list, IElement* element) {
    // One that goes may have its successor already.
    const auto [first, last] = list.equal_range(element->GetId());
    if (std::none_of(first, last, [&](const auto& entry) { return entry.second == element; }))
        list.emplace(element->GetId(), element);
}

void ElementRegister::Remove(IElement* element) {
    std::erase_if(elements, [&](const auto& entry) { return entry.second == element; });
    ForgetRequests(element);
}

void ElementRegister::ForgetRequests(IElement* element) {
    const auto isElement = [&](const auto& entry) { return entry.second == element; };
    std::erase_if(pendingHide, isElement);
    std::erase_if(pendingDestroy, isElement);
    std::erase_if(closing, isElement);
}

bool ElementRegister::IsOpen(const Str& id, IDataContext* context) const {
    IElement* element = Find(id, context);
    return element && element->IsShown() && !Find(pendingHide, id, context) &&
           !Find(pendingDestroy, id, context);
}

bool ElementRegister::IsToBeDestroyed(WFrameWindow& frame) const {
    return Find(pendingDestroy, frame.IElement::GetId(), frame.GetDataContext()) != nullptr;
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

void ElementRegister::Destroy(IElement* element, bool staysClosed) {
    try {
        const auto alive = TmsUtils::GetWeak(element);
        element->Hide();
        if (!alive) return;
        if (staysClosed) WAbsentPanel::StandInFor(*element);
        if (auto* above = dynamic_cast<WContainer*>(element->GetParent())) above->RemoveChild(element);
        delete element;
    } catch (...) {  // one that fails does not keep the others
        LogFailedClosing();
    }
}

// One that is at work goes with the next idle pass, and so does what lies in it while that is updated.
bool ElementRegister::ClosesLater(IElement* element) {
    auto* const frame = dynamic_cast<WFrameWindow*>(element);
    if (frame && frame->EndModalLoop()) return true;
    auto* const around = frame ? frame : dynamic_cast<WFrameWindow*>(element->GetFrame());
    if (!around || !(frame ? around->IsBusy() : around->IsUpdating())) return false;
    Add(pendingDestroy, element);
    around->CloseWhenDone();
    return true;
}

void ElementRegister::Destroy(const Str& id, IDataContext* context) {
    IElement* element = Find(id, context);
    if (!element) return;
    ForgetRequests(element);
    // What is not a frame would only be hidden later.
    if (!(dynamic_cast<WFrameWindow*>(element) && ClosesLater(element))) Destroy(element, true);
}

void ElementRegister::Close(const Str& id, IDataContext* context) {
    if (IElement* element = Find(id, context)) Close(element);
}

void ElementRegister::Close(IElement* element) {
    ForgetRequests(element);
    if (ClosesLater(element)) return;
    try {
        if (element->IsDestroyedOnClose())
            Destroy(element);
        else
            element->Hide();
    } catch (...) {  // an element that fails stays as it is
        LogFailedClosing();
    }
}

void ElementRegister::CloseLater(IElement* element) {
    Add(element->IsDestroyedOnClose() ? pendingDestroy : pendingHide, element);
    TmsCtl::UIUpdate::MarkPending();
}

void ElementRegister::CloseWaiting() {
    // One that goes with another leaves the list, and one that is at work waits for the next time.
    closing.merge(pendingDestroy);
    while (!closing.empty()) Close(closing.begin()->second);

    std::vector<IElement*> toHide;
    for (const auto& [id, element] : std::exchange(pendingHide, {})) toHide.push_back(element);
    TmsUtils::ForEachLiving(toHide, [this](IElement* element) {
        auto* const around = dynamic_cast<WFrameWindow*>(element->GetFrame());
        if (around && around->IsUpdating()) return Add(pendingHide, element);
        try {
            element->Hide();
        } catch (...) {  // the others go on
            LogFailedClosing();
        }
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
        if (!ClosesLater(element)) {
            Destroy(element);
            continue;
        }
        if (auto* const frame = dynamic_cast<WSubFrame*>(element)) frame->ClosePanels();
        static_cast<WFrameWindow*>(element->GetFrame())->KeepDataContext(owner);
        element->Walk([&](IElement* below) {
            below->LeaveDataContext(context);
            return true;
        });
    }
}
