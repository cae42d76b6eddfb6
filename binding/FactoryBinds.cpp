// How a control factory turns the attributes of an item into binds.

#include "binding/BindParser.h"
#include "binding/EventBind_DynamicBind.h"
#include "binding/ReadBind.h"
#include "binding/ValueTypes.h"
#include "items/ControlFactory.h"
#include "items/Exception.h"

using Str = TmsStringT<wchar_t>;
using namespace Framework;

// The bind that the text of an attribute makes, else what stands in for it. An item whose text throws has no
// stand-in, and waits for what is missing; a container would take all that it holds with it.
template <class Bind, class Parse, class FindStandIn>
static Bind& MakeFactoryBind(WBindCollection& owner, const WXmlNode& node, const Str& name,
                             const Parse& parse, const FindStandIn& findStandIn) {
    const Str text = node.Attribute(L"@" + name).GetString();
    if (text.IsEmpty()) {  // as most of them are
        try {
            if (IBaseBind* const standIn = findStandIn()) return static_cast<Bind&>(*standIn);
        } catch (...) {  // the log is told below
        }
    }
    Bind* parsed = nullptr;
    IBaseBind* found = nullptr;
    TryDocumentText({node, name}, [&] {
        if (!text.IsEmpty()) {
            const DocumentPlace place(node, name);
            if (parse(text, parsed)) return void(found = parsed);
            if (!place.HasFault()) DocumentPlace::LogFault(L"cannot be read: " + text);
        }
        found = findStandIn();
    });
    if (!found && node.GetName() != L"itemData")
        TryDocumentText({node, name}, [&] { found = findStandIn(); });
    std::unique_ptr<IBaseBind> made(parsed);
    if (!found)
        ThrowItemException<WCmnUI_ExceptionItemPostConstruct>(
            Str::Format(L"Binding bad for %s property.", name), L"WBindFactory::CreateBind()");
    if (found == parsed) owner.Keep(std::move(made));
    return static_cast<Bind&>(*found);
}

template <class T>
IDataBind<T>& IControlFactory::CreateDataBind(const WXmlNode& node, IDataContext* context, Str name,
                                              WBindCollection& owner) {
    return MakeFactoryBind<IDataBind<T>>(
        owner, node, name,
        [&](const wchar_t* cursor, IDataBind<T>*& parsed) {
            BindParseContext parseContext{context, node.Attribute(L"@guid").GetString(), frameworkManager};
            const wchar_t* const text = cursor;
            if (!ParseBindValue<T>(parseContext, cursor, parsed, true)) return false;
            if (parseContext.isMisspelt) return false;  // the log knows; nothing would be read as hidden
            // Numbers with a unit, and what else goes on behind the value
            if (*text != L'*' && cursor != text && *cursor)
                DocumentPlace::LogFault(Str(L"only its beginning can be read: ") + text);
            return true;
        },
        [&] {
            IBaseBind* const ofKind = DefaultBinds().Find(name);
            return ofKind ? ofKind : DefaultBind(name);
        });
}

#define INSTANTIATE(T) \
    template IDataBind<T>& IControlFactory::CreateDataBind<T>(const WXmlNode&, IDataContext*, Str, \
                                                              WBindCollection&);
FOR_CONTROL_VALUE_TYPES(INSTANTIATE)
#undef INSTANTIATE

IEventBind& IControlFactory::CreateEventBind(const WXmlNode& node, IDataContext* context, Str name,
                                             TmsUtils::Delegate<IEventBind*()> maker,
                                             WBindCollection& owner) {
    return MakeFactoryBind<IEventBind>(
        owner, node, name,
        [&](const wchar_t* text, IEventBind*& parsed) {
            BindParseContext parseContext{context, node.Attribute(L"@guid").GetString(), frameworkManager};
            return EventBind_DynamicBind::Parse(parseContext, text, parsed, maker);
        },
        [&] { return DefaultBind(name); });
}
