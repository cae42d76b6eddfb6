#pragma once

#include <atomic>
#include <memory>

#include "binding/IEventBind.h"

namespace Framework {
struct BindParseContext;
}

// Binds an event to a method of a data source. The data source is not fixed: it is the current value of
// another bind.
class EventBind_DynamicBind : public Framework::IEventBind {
public:
    using Str = TmsStringT<wchar_t>;
    using Maker = TmsUtils::Delegate<Framework::IEventBind*()>;

    ~EventBind_DynamicBind() override;

    // Parses "*Bind(...)" and "*DynamicBind(...)". Even if it returns false, `result` may hold a bind, which
    // the caller has to delete.
    static bool Parse(Framework::BindParseContext& context, const wchar_t* text,
                      Framework::IEventBind*& result, Maker maker);

    const runtime_type_base& GetValueType() const override;
    Framework::UpdateTypeEnum GetUpdateType() const override;
    void Init(const Str&, IDataSource*, const Str&, Framework::UpdateTypeEnum) override {}
    bool IsBound() const override { return inner && inner->IsBound(); }
    void Connect() override;
    Framework::BindingHelpers::IInvokableBase* GetInvokable() override;

private:
    bool ParseArguments(Framework::BindParseContext& context, const wchar_t*& cursor, Maker newMaker);
    void OnSourceChanged();
    void UseCurrentSource();

    std::unique_ptr<Framework::IDataBind<IDataSource*>> sourceBind;
    std::unique_ptr<Framework::IDataBind<Str>> methodBind;
    std::unique_ptr<Framework::IDataBind<Framework::UpdateTypeEnum>> updateTypeBind;
    IDataSource* currentSource = nullptr;
    Maker maker;
    const runtime_type_base* innerValueType = nullptr;
    std::unique_ptr<Framework::IEventBind> inner;  // null: there is no data source
    std::atomic<bool> isSourceOutdated = true;
};
