/*
 * Gathers the properties of one setting or event and sends them to the tracking system. Enable
 * creates the activity, LoadActivity names it, and TrackEvent or TrackSetValue then adds its own
 * properties and sends it. Without an activity or a name, or while suspended, nothing is sent. The
 * activity is kept after sending, so a property stays in it until it is replaced or erased.
 */
#include "binding/BindingTracker.h"

#include "binding/BaseBind.h"
#include "binding/ValueTypes.h"

using Framework::Tracking::Activity;
using Framework::Tracking::TrackerId;
using Framework::Tracking::TrackingSystem;
using Str = TmsStringT<wchar_t>;

namespace {

constexpr TrackerId kTracker = 4;

Str Describe(const Str& value) { return value; }
// An int stands for a boolean here, as in TrackSetValue, which sends the type "bool" for it: 0
// gives "False", 1 and 5 both give "True".
Str Describe(int value) { return value ? L"True" : L"False"; }
Str Describe(unsigned value) { return Str::Format(L"%d", value); }
Str Describe(unsigned long value) { return Str::Format(L"%d", value); }
Str Describe(long long value) { return Str::Format(L"%I64d", value); }
Str Describe(unsigned long long value) { return Str::Format(L"%I64u", value); }
Str Describe(double value) { return Str::Format(L"%f", value); }
Str Describe(CPoint value) { return Str::Format(L"(%d,%d)", value.x, value.y); }
Str Describe(CSize value) { return Str::Format(L"(%d,%d)", value.cx, value.cy); }
Str Describe(const CRect& value) {
    return Str::Format(L"%d,%d,%d,%d", value.left, value.top, value.right, value.bottom);
}
Str Describe(const WCmnUI_Guid& value) { return value; }
Str Describe(const WXmlNode& value) { return value.Attribute(L"@guid").GetString(); }
Str Describe(const WUnitValuePair&) { return L"Unknown WUnitValuePair"; }
template <class T>
Str Describe(const T&) {
    // For a type without its own overload, this template is a better match than a conversion. The
    // empty text makes SetActivityProperty erase the key.
    return {};
}

}  // namespace

BindingTracker::BindingTracker() = default;
BindingTracker::~BindingTracker() = default;
BindingTracker::BindingTracker(BindingTracker&&) noexcept = default;
BindingTracker& BindingTracker::operator=(BindingTracker&&) noexcept = default;
BindingTracker::BindingTracker(const BindingTracker& other)
    : activity(other.activity ? std::make_unique<Activity>(*other.activity) : nullptr),
      suspended(other.suspended) {}
BindingTracker& BindingTracker::operator=(const BindingTracker& other) {
    return *this = BindingTracker(other);
}

// Enabling again starts a new activity and drops the old name and properties, so LoadActivity must
// follow.
void BindingTracker::Enable(bool on) { activity = on ? std::make_unique<Activity>() : nullptr; }

void BindingTracker::SetActivityProperty(const Str& key, const Str& value) {
    if (!activity) return;
    if (value.IsEmpty())
        activity->properties.erase(key);
    else
        activity->properties[key] = value;
}

void BindingTracker::LoadActivity(const Framework::IBaseBind& bind) {
    if (activity && bind.GetBindType() == Framework::TwoWay) activity->name = bind.Describe();
}

bool BindingTracker::CanSend() const { return !suspended && activity && !activity->name.IsEmpty(); }
// Dereferences the activity unchecked; callers must test CanSend first.
void BindingTracker::Send() {
    TmsUtils::Singleton<TrackingSystem>::GetInstance().Send(std::span(&kTracker, 1), *activity);
}

void BindingTracker::TrackEvent(const Framework::IBaseBind&) {
    if (!CanSend()) return;
    SetActivityProperty(L"category", L"event");
    Send();
}

template <class T>
void BindingTracker::TrackSetValue(const T& value) {
    if (!CanSend()) return;
    SetActivityProperty(L"category", L"setting");
    SetActivityProperty(L"setValue", Describe(value));
    // The empty text removes a "bool" left by an earlier call: after int 1, an unsigned 5 sends
    // "5" without a type.
    SetActivityProperty(L"setType", std::is_same_v<T, int> ? L"bool" : L"");
    Send();
}

#define INSTANTIATE(T) template void BindingTracker::TrackSetValue<T>(T const&);
FOR_CONTROL_VALUE_TYPES(INSTANTIATE)
INSTANTIATE(bool)
#undef INSTANTIATE
