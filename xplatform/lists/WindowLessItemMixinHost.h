#pragma once

#include <deque>
#include <map>
#include <memory>
#include <unordered_map>

#include "platform/glazier/mixins.h"
#include "platform/utils/lifetime.h"
#include "xplatform/PlatformElementHolder.h"

namespace Framework::UI::Experimental {

// Lets several listeners share the events of one element, for example its control and the parts that the
// control paints. The listener attached last is called first. A handled event is not passed on, except for
// onSize.
class ItemBaseMixinHost : public Glazier::IMixinHost, public TmsUtils::LifetimeTracked {
public:
    explicit ItemBaseMixinHost(IPlatformElementHolder& holder);
    ~ItemBaseMixinHost() override;
    ItemBaseMixinHost(const ItemBaseMixinHost&) = delete;
    ItemBaseMixinHost& operator=(const ItemBaseMixinHost&) = delete;

    IPlatformElement* GetMixinHostElement() override { return holder.GetHostPlatformElement(); }
    CWnd* GetMixinHostCWnd() override { return nullptr; }
    const Glazier::IMetrics& MixinHostMetrics() override { return holder.GetHostMetrics(); }
    // The control passes these handlers to the element that it creates. The handlers forward the element's
    // events to the attached listeners.
    const EventListeners& RootEventHandlers() override { return rootHandlers; }
    const CommonListeners& CommonEventHandlers() override { return commonHandlers; }
    void AttachEventListeners(const Key& key, const CommonListeners& handlers) override;
    void AttachEventListeners(const Key& key, const EventListeners& handlers) override;
    void DetachEventListeners(const Key& key, const CommonListeners& handlers) override;
    void DetachEventListeners(const Key& key, const EventListeners& handlers) override;
    void AttachRequestListeners(const Key& key, const RequestListeners& handlers) override;
    void DetachRequestListeners(const Key& key) override;
    void PublishListenerRects() override;

private:
    // Listeners in the order in which they were attached, found by key. Attaching and detaching is allowed
    // while they are called.
    template <class Handlers>
    class Listeners {
    public:
        void Attach(const Key& key, const Handlers& handlers);
        void Detach(const Key& key);  // removes the oldest listener with this key
        template <class F>
        void ForEachNewestFirst(F&& call) const;  // until `call` returns false
        template <class F>
        void ForEachOldestFirst(F&& call) const;

    private:
        using Number = unsigned long long;
        std::map<Number, std::shared_ptr<const Handlers>> byNumber;
        std::unordered_map<Key, std::deque<Number>> numbersOfKey;
        Number lastNumber = 0;
    };

    template <class... Arguments>
    void Forward(std::function<void(Arguments...)> EventListeners::*member, bool toAll = false);

    IPlatformElementHolder& holder;
    EventListeners rootHandlers;
    CommonListeners commonHandlers;
    Listeners<EventListeners> eventListeners;
    Listeners<CommonListeners> commonListeners;
    Listeners<RequestListeners> requestListeners;
};

class CrossplatformWindowLessItemMixinHost : public ItemBaseMixinHost {
public:
    using ItemBaseMixinHost::ItemBaseMixinHost;
};

}  // namespace Framework::UI::Experimental
