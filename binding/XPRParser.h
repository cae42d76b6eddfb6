#pragma once

#include <memory>

#include "binding/IDataBind.h"
#include "platform/xpr.h"

class IDataContext;
namespace Bindery {
class QueryEngine;
}

// One compiled expression over the data sources of a context. Errors are thrown as texts.
class WXPRParser {
public:
    using Str = TmsStringT<wchar_t>;

    WXPRParser(IDataContext* context, const Str& expression);
    ~WXPRParser();
    WXPRParser(const WXPRParser&) = delete;
    WXPRParser& operator=(const WXPRParser&) = delete;

    void AddListener(const Framework::BindListener& listener);
    void RemoveListener(const Framework::BindListener& listener);
    bool ReadsSources() const;  // to be called after `Read`; false: the value never changes
    // Evaluates the expression and converts its value to T. Throws if that is not possible.
    template <class T>
    void Read(T& value);

private:
    struct ReleaseObject {
        void operator()(TmsXPR::IObject* object) const { object->Release(); }
    };
    using Object = std::unique_ptr<TmsXPR::IObject, ReleaseObject>;

    Object Evaluate();
    void Check(bool succeeded, TmsXPR::IError* const& error);
    template <size_t N>
    void ToInts(TmsXPR::IObject& object, int (&numbers)[N]);

    std::unique_ptr<Bindery::QueryEngine> engine;
    TmsXPR::IQueryElement* query = nullptr;
    Str expression;
};
