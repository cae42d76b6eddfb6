#pragma once

#include <vector>

#include "binding/BindFunctions.h"

namespace Framework {

// A property of a data source that another bind yields.
template <class T>
class Bind_DynamicBind : public Bind_TernaryFn<T, IDataSource*, TmsStringT<wchar_t>, BindTypeEnum>,
                         public TmsUtils::LifetimeTracked {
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
        TmsStringT<wchar_t> name;  // of the property that it hears of
    };

    T Compute(IDataSource* const&, const TmsStringT<wchar_t>&, const BindTypeEnum&) override { return T(); }
    void OnSourceChanged();
    void OnPropertyChanged(const TmsStringT<wchar_t>& name);
    void OnSourceDestroyed() { dataSource = nullptr; }
    TmsStringT<wchar_t> ReadName() const { return this->template ReadArg<1>(); }
    auto SourceChanged() { return TmsUtils::MakeDelegate<&Bind_DynamicBind::OnSourceChanged>(this); }
    auto PropertyChanged() { return TmsUtils::MakeDelegate<&Bind_DynamicBind::OnPropertyChanged>(this); }
    auto SourceDestroyed() { return TmsUtils::MakeDelegate<&Bind_DynamicBind::OnSourceDestroyed>(this); }

    BindTypeEnum bindType = OneTime;
    IDataSource* dataSource = nullptr;
    std::vector<Registration> registrations;
};

}  // namespace Framework
