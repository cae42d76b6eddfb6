#pragma once

#include "binding/XPRParser.h"
#include "platform/bindery/runtime-type.h"
#include "platform/utils/string.h"

namespace Framework {

// A bind to the value of an expression. The constructor throws if the expression cannot be evaluated, or if
// its value cannot be converted to T.
template <class T>
class __attribute__((visibility("hidden"))) WXPRBind : public IDataBind<T> {
public:
    WXPRBind(IDataContext* context, const TmsStringT<wchar_t>& expression);

    const runtime_type_base& GetValueType() const override { return TypeOf<T>(); }
    BindTypeEnum GetBindType() const override { return bindType; }
    UpdateTypeEnum GetUpdateType() const override { return Immediate; }
    void AddListener(const BindListener& listener) override { parser.AddListener(listener); }
    void RemoveListener(const BindListener& listener) override { parser.RemoveListener(listener); }
    void Connect(BindParseContext*) override {}
    void Read(T& value) override;
    void Write(const T&) override {}

private:
    WXPRParser parser;
    BindTypeEnum bindType;
};

}  // namespace Framework
