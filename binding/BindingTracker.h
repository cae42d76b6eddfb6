#pragma once

#include <memory>

#include "platform/utils/services.h"

namespace Framework {
class IBaseBind;
namespace Tracking {
struct Activity;
}
}  // namespace Framework

class IBindingTracker {
public:
    virtual void Enable(bool on) = 0;
    virtual void SetActivityProperty(const TmsStringT<wchar_t>& key, const TmsStringT<wchar_t>& value) = 0;
    virtual void Suspend(bool suspended) = 0;

protected:
    ~IBindingTracker() = default;
};

// Reports the use of a setting or event to the tracking system, once tracking is enabled and `LoadActivity`
// has named the setting or event.
class BindingTracker : public IBindingTracker {
public:
    BindingTracker();
    ~BindingTracker();
    BindingTracker(BindingTracker&&) noexcept;
    BindingTracker& operator=(BindingTracker&&) noexcept;
    BindingTracker(const BindingTracker& other);
    BindingTracker& operator=(const BindingTracker& other);

    void Enable(bool on) override;
    void SetActivityProperty(const TmsStringT<wchar_t>& key, const TmsStringT<wchar_t>& value) override;
    void Suspend(bool suspend) override { suspended = suspend; }

    bool IsEnabled() const { return activity != nullptr; }
    void LoadActivity(const Framework::IBaseBind& bind);
    void TrackEvent(const Framework::IBaseBind& bind);
    template <class T>
    void TrackSetValue(const T& value);

private:
    bool CanSend() const;
    void Send();

    std::unique_ptr<Framework::Tracking::Activity> activity;  // null: tracking is not enabled
    bool suspended = false;
};
