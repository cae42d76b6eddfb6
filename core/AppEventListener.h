/*
 * Lets a class receive application events through a list of records, each with the name of an
 * event and a delegate. The derived class fills the list with Listen in its InitEventMap, which
 * the registrar calls right before RegisterAppEventListeners. The records hide the argument types
 * of their delegates behind a common base, so one list holds events with different arguments.
 */
#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "core/AppEventBroadcaster.h"

class IAppEventListener {
public:
    virtual void InitEventMap() = 0;
    virtual void RegisterAppEventListeners() = 0;
    virtual void UnregisterAppEventListeners() = 0;

protected:
    // Protected and not virtual, so nobody can delete a listener through this interface.
    ~IAppEventListener() = default;
};

// Base of classes that listen to application events. They override InitEventMap to choose a method for each
// event:
//
//     if (BeginEventMap()) Listen<&WFoo::OnThemeChanged>(L"ThemeChanged", this);
class AppEventListener : public IAppEventListener {
public:
    explicit AppEventListener(bool activate = true);
    virtual ~AppEventListener();
    AppEventListener(const AppEventListener& other);
    AppEventListener& operator=(const AppEventListener&) = delete;

    void ActivateAppEventListeners();
    void DeactivateAppEventListeners();

    void InitEventMap() override { BeginEventMap(); }
    void RegisterAppEventListeners() override;
    void UnregisterAppEventListeners() override;

protected:
    class EventRegisterBase {
    public:
        explicit EventRegisterBase(const TmsStringT<wchar_t>& name) : name(name) {}
        virtual ~EventRegisterBase() = default;
        virtual void Register(IAppEventBroadcaster& broadcaster) = 0;
        virtual void Unregister(IAppEventBroadcaster& broadcaster) = 0;

    protected:
        TmsStringT<wchar_t> name;
    };

    // False: the map exists already.
    bool BeginEventMap() { return !std::exchange(initialized, true); }

    // The delegate refers to `object` and does not own it, so the object must exist as long as it
    // is registered.
    template <auto member, class T>
    void Listen(const wchar_t* name, T* object) {
        Add(name, TmsUtils::MakeDelegate<member>(object));
    }

private:
    template <class... Args>
    class EventRegister : public EventRegisterBase {
    public:
        EventRegister(const TmsStringT<wchar_t>& name, const TmsUtils::Delegate<void(Args...)>& delegate)
            : EventRegisterBase(name), delegate(delegate) {}
        void Register(IAppEventBroadcaster& broadcaster) override { broadcaster.AddListener(name, delegate); }
        void Unregister(IAppEventBroadcaster& broadcaster) override {
            broadcaster.RemoveListener(name, delegate);
        }

    private:
        TmsUtils::Delegate<void(Args...)> delegate;
    };

    template <class... Args>
    void Add(const wchar_t* name, const TmsUtils::Delegate<void(Args...)>& delegate) {
        records.push_back(std::make_shared<EventRegister<Args...>>(name, delegate));
    }

    std::vector<std::shared_ptr<EventRegisterBase>> records;
    // The registrar calls InitEventMap again when it registers a listener anew. This flag keeps
    // the records from being added twice.
    bool initialized = false;
    int activations = 0;
};
