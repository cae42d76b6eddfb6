// How a control factory turns the attributes of an item into binds.

#include "binding/BindParser.h"
#include "binding/EventBind_DynamicBind.h"
#include "binding/ValueTypes.h"
#include "core/DocumentLog.h"
#include "items/ControlFactory.h"
#include "items/Exception.h"

using Str = TmsStringT<wchar_t>;
using namespace Framework;

namespace {

[[noreturn]] void ThrowBadBind(const Str& name) {
    ThrowItemException<WCmnUI_ExceptionItemPostConstruct>(Str::Format(L"Binding bad for %s property.", name),
                                                          L"WBindFactory::CreateBind()");
}

void LogBadText(const WXmlNode& node, const Str& name, const Str& text) {
    if (text.IsEmpty()) return;
    LogDocumentFault(node.GetName() + L" " + node.Attribute(L"@guid").GetString(),
                     L"\"" + name + L"\" cannot be read: " + text);
}

}  // namespace

template <class T>
IDataBind<T>& IControlFactory::CreateDataBind(const WXmlNode& node, IDataContext* context, Str name) {
    const Str text = node.Attribute(L"@" + name).GetString();
    BindParseContext parseContext{context, node.Attribute(L"@guid").GetString(), frameworkManager};
    IDataBind<T>* parsed = nullptr;
    IBaseBind* standIn = nullptr;
    try {
        const wchar_t* cursor = text;
        if (!text.IsEmpty() && ParseBindValue<T>(parseContext, cursor, parsed, true)) {
            createdBinds.emplace_back(parsed);
            return *parsed;
        }
        LogBadText(node, name, text);
        standIn = DefaultBinds().Find(name);
        if (!standIn) standIn = DefaultBind(name);
    } catch (...) {
        standIn = nullptr;
    }
    delete parsed;
    if (!standIn) ThrowBadBind(name);
    return static_cast<IDataBind<T>&>(*standIn);
}

#define INSTANTIATE(T) \
    template IDataBind<T>& IControlFactory::CreateDataBind<T>(const WXmlNode&, IDataContext*, Str);
FOR_CONTROL_VALUE_TYPES(INSTANTIATE)

IEventBind& IControlFactory::CreateEventBind(const WXmlNode& node, IDataContext* context, Str name,
                                             TmsUtils::Delegate<IEventBind*()> maker) {
    const Str text = node.Attribute(L"@" + name).GetString();
    BindParseContext parseContext{context, node.Attribute(L"@guid").GetString(), frameworkManager};
    IEventBind* parsed = nullptr;
    IBaseBind* standIn = nullptr;
    try {
        if (!text.IsEmpty() && EventBind_DynamicBind::Parse(parseContext, text, parsed, maker)) {
            createdBinds.emplace_back(parsed);
            return *parsed;
        }
        LogBadText(node, name, text);
        standIn = DefaultBind(name);
    } catch (...) {
        standIn = nullptr;
    }
    delete parsed;
    if (!standIn) ThrowBadBind(name);
    return static_cast<IEventBind&>(*standIn);
}
#undef INSTANTIATE
