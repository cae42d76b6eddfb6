#pragma once

#include <map>
#include <memory>
#include <vector>

#include "binding/DataContext.h"
#include "binding/IDataBind.h"
#include "binding/PropertyAccessors.h"
#include "platform/mfc/values.h"
#include "platform/xml.h"
#include "platform/xpr.h"

namespace Bindery {

using Str = TmsStringT<wchar_t>;

// Finds the data sources that an expression uses. Notifies the listeners of changes of those properties that
// the last successful evaluation has read.
class QueryEngine : public TmsXPR::QueryEngine, public TmsUtils::LifetimeTracked {
public:
    explicit QueryEngine(IDataContext* context);
    ~QueryEngine() override;

    void AddListener(const Framework::BindListener& listener);
    void RemoveListener(const Framework::BindListener& listener);

    IDataSource* FindDataSource(const wchar_t* name);  // also searches the context of the active view
    void AddUsedProperty(IDataSource& source, const Str& name);
    void BeginEvaluation() { used.clear(); }
    void SynchronizeListeners();
    bool ReadsSources() const { return !used.empty(); }  // whether the last evaluation has read any source
    // Faults are only recorded during the first evaluation: the document is being read then, so the log can
    // name the faulty place.
    bool IsFirstEvaluation() const { return !hasEvaluated; }

private:
    using Name = std::pair<Str, Str>;  // the names of a data source and of its property
    using Sources = std::map<Name, Framework::DataSourcePointer>;
    void MoveListeners(Sources::value_type& entry, IDataSource* source);
    void OnActiveViewChanged();

    Sources registered;  // the properties at which `listeners` are registered
    Sources used;        // the properties that the last evaluation has read
    bool hasEvaluated = false;
    std::vector<Framework::BindListener> listeners;
    TmsUtils::Weak<DataContext> context;  // binds may outlive their context
    std::unique_ptr<Framework::IDataBind<IDataContext*>> activeViewBind;
};

class ObjectPoint : public TmsXPR::ObjectBase {
public:
    explicit ObjectPoint(CPoint value) : value(value) {}
    Str GetTypeName() override { return L"CPoint"; }
    using ObjectBase::ToString;
    Str ToString() override { return Str::Format(L"(%d,%d)", value.x, value.y); }
    const TmsXPR::MethodTable* GetMethods() override;

    const CPoint value;
};
class ObjectSize : public TmsXPR::ObjectBase {
public:
    explicit ObjectSize(CSize value) : value(value) {}
    Str GetTypeName() override { return L"CSize"; }
    using ObjectBase::ToString;
    Str ToString() override { return Str::Format(L"(%d,%d)", value.cx, value.cy); }
    const TmsXPR::MethodTable* GetMethods() override;

    const CSize value;
};
class ObjectRect : public TmsXPR::ObjectBase {
public:
    explicit ObjectRect(const CRect& value) : value(value) {}
    Str GetTypeName() override { return L"CRect"; }
    using ObjectBase::ToString;
    Str ToString() override {
        return Str::Format(L"(%d,%d,%d,%d)", value.left, value.top, value.right, value.bottom);
    }
    const TmsXPR::MethodTable* GetMethods() override;

    const CRect value;
};
class ObjectXmlNode : public TmsXPR::ObjectBase {
public:
    explicit ObjectXmlNode(const WXmlNode& value) : value(value) {}
    Str GetTypeName() override { return L"XmlNode"; }
    using ObjectBase::ToString;
    Str ToString() override { return value.GetValue(); }
    const TmsXPR::MethodTable* GetMethods() override;

    const WXmlNode value;
};
class ObjectDataSource : public TmsXPR::ObjectBase {
public:
    explicit ObjectDataSource(IDataSource* value) : value(value) {}
    Str GetTypeName() override { return value->GetDataSourceName(); }
    const TmsXPR::MethodTable* GetMethods() override;

    IDataSource* const value;
};
class ObjectGlobal : public TmsXPR::ObjectGlobal {
public:
    const TmsXPR::MethodTable* GetMethods() override;
};

}  // namespace Bindery
