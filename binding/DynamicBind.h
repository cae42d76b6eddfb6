#pragma once

#include <atomic>
#include <vector>

#include "binding/BindFunctions.h"
#include "binding/PropertyAccessors.h"

namespace Framework {

// *DynamicBind(...) in binding texts: binds to a property of the data source that another bind returns.
template <class T>
class __attribute__((visibility("hidden"))) Bind_DynamicBind
    : public Bind_TernaryFn<T, IDataSource*, TmsStringT<wchar_t>, BindTypeEnum> {
public:
    ~Bind_DynamicBind() override;

    BindTypeEnum GetBindType() const override { return bindType; }
    void AddListener(const BindListener& listener) override;
    void RemoveListener(const BindListener& listener) override;
    void Connect(BindParseContext* context) override;
    void Read(T& value) override;
    void Write(const T& value) override;

private:
    struct Registration {
        BindListener listener;
        TmsStringT<wchar_t> name;  // the property whose changes the listener is notified of

        bool operator==(const Registration&) const = default;
    };

    T Compute(IDataSource* const&, const TmsStringT<wchar_t>&, const BindTypeEnum&) override { return T(); }
    void OnSourceChanged();
    void UseCurrentSource();
    void Attach(const Registration& registration);
    void Detach(const Registration& registration);
    // May be called from any thread.
    void OnPropertyChanged(const TmsStringT<wchar_t>& name) { listeners.UpdateListeners(name); }
    TmsStringT<wchar_t> ReadName() const { return this->template ReadArg<1>(); }
    auto SourceChanged() { return TmsUtils::MakeDelegate<&Bind_DynamicBind::OnSourceChanged>(this); }
    auto PropertyChanged() { return TmsUtils::MakeDelegate<&Bind_DynamicBind::OnPropertyChanged>(this); }

    BindTypeEnum bindType = OneTime;
    DataSourcePointer dataSource;
    std::vector<Registration> registrations;
    details::Broadcaster listeners;  // the listeners in `registrations`; any thread may notify them
    std::atomic<bool> isSourceOutdated = false;
};

}  // namespace Framework
