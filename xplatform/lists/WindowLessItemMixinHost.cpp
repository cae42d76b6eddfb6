#include "xplatform/lists/WindowLessItemMixinHost.h"

#include <tuple>

namespace Framework::UI::Experimental {

template <class Handlers>
void ItemBaseMixinHost::Listeners<Handlers>::Attach(const Key& key, const Handlers& handlers) {
    byNumber.emplace_hint(byNumber.end(), ++lastNumber, std::make_shared<const Handlers>(handlers));
    numbersOfKey[key].push_back(lastNumber);
}

template <class Handlers>
void ItemBaseMixinHost::Listeners<Handlers>::Detach(const Key& key) {
    const auto found = numbersOfKey.find(key);
    if (found == numbersOfKey.end()) return;
    const Number oldest = found->second.front();
    found->second.pop_front();
    if (found->second.empty()) numbersOfKey.erase(found);
    // `extract` takes the listener out of the map, and the listener is destroyed only afterwards. This order
    // matters, because the handlers may own objects whose destructors call Detach again.
    const auto removed = byNumber.extract(oldest);
}

template <class Handlers>
template <class F>
void ItemBaseMixinHost::Listeners<Handlers>::ForEachNewestFirst(F&& call) const {
    for (auto next = byNumber.end(); next != byNumber.begin();) {
        --next;
        const Number number = next->first;
        const std::shared_ptr<const Handlers> handlers = next->second;
        if (!call(*handlers)) return;
        next = byNumber.lower_bound(number);
    }
}

template <class Handlers>
template <class F>
void ItemBaseMixinHost::Listeners<Handlers>::ForEachOldestFirst(F&& call) const {
    for (auto next = byNumber.begin(); next != byNumber.end();) {
        const Number number = next->first;
        const std::shared_ptr<const Handlers> handlers = next->second;
        call(*handlers);
        next = byNumber.upper_bound(number);
    }
}

template <class... Arguments>
void ItemBaseMixinHost::Forward(std::function<void(Arguments...)> EventListeners::*member, bool toAll) {
    rootHandlers.*member = [this, member, toAll](Arguments... arguments) {
        const std::weak_ptr<const bool> alive = GetLifetimeToken();
        const EventResult& result = std::get<sizeof...(Arguments) - 1>(std::tie(arguments...));
        eventListeners.ForEachNewestFirst([&](const EventListeners& listener) {
            if (listener.*member) (listener.*member)(arguments...);
            return !alive.expired() && (toAll || !result.handled);
        });
    };
}

ItemBaseMixinHost::ItemBaseMixinHost(IPlatformElementHolder& holder) : holder(holder) {
    Forward(&EventListeners::onEvent0);
    Forward(&EventListeners::onSize, true);
    Forward(&EventListeners::onKey);
    Forward(&EventListeners::onMouseMove);
    Forward(&EventListeners::onMouseLeave);
    Forward(&EventListeners::onButtonDown);
    Forward(&EventListeners::onButtonUp);
    Forward(&EventListeners::onDoubleClick);
    Forward(&EventListeners::onWheel);
    Forward(&EventListeners::onDragEnter);
    Forward(&EventListeners::onDragLeave);
    Forward(&EventListeners::onDragOver);
    Forward(&EventListeners::onDrop);
    commonHandlers.onTooltip = [this](const IPlatformElement::TooltipEvent& event) {
        const std::weak_ptr<const bool> alive = GetLifetimeToken();
        commonListeners.ForEachNewestFirst([&](const CommonListeners& listener) {
            if (listener.onTooltip) listener.onTooltip(event);
            return !alive.expired();
        });
    };
}

ItemBaseMixinHost::~ItemBaseMixinHost() { EndLifetime(); }

void ItemBaseMixinHost::AttachEventListeners(const Key& key, const CommonListeners& handlers) {
    commonListeners.Attach(key, handlers);
}
void ItemBaseMixinHost::AttachEventListeners(const Key& key, const EventListeners& handlers) {
    eventListeners.Attach(key, handlers);
}
void ItemBaseMixinHost::DetachEventListeners(const Key& key, const CommonListeners&) {
    commonListeners.Detach(key);
}
void ItemBaseMixinHost::DetachEventListeners(const Key& key, const EventListeners&) {
    eventListeners.Detach(key);
}
void ItemBaseMixinHost::AttachRequestListeners(const Key& key, const RequestListeners& handlers) {
    requestListeners.Attach(key, handlers);
}
void ItemBaseMixinHost::DetachRequestListeners(const Key& key) { requestListeners.Detach(key); }

void ItemBaseMixinHost::PublishListenerRects() {
    IPlatformElement* const element = GetMixinHostElement();
    if (!element) return;
    element->SetMixinRects({});
    std::vector<CRect> rects;
    requestListeners.ForEachOldestFirst([&](const RequestListeners& listener) {
        CRect rect;
        if (listener.getMixinRect) listener.getMixinRect(rect);
        if (rect.Width() > 0 && rect.Height() > 0) rects.push_back(rect);
    });
    if (!rects.empty()) element->SetMixinRects(rects);
}

}  // namespace Framework::UI::Experimental
