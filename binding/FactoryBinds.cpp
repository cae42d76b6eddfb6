// How a control factory turns the attributes of an item into binds.

#include "binding/BindParser.h"
#include "binding/EventBind_DynamicBind.h"
#include "binding/ReadBind.h"
#include "binding/ValueTypes.h"
#include "items/ControlFactory.h"
#include "items/Exception.h"

using Str = TmsStringT<wchar_t>;
using namespace Framework;

// Describes, for the log, what a value of this type looks like in a document.
static const wchar_t* DescribeConstant(const runtime_type_base& type) {
    const struct {
        const runtime_type_base& type;
        const wchar_t* description;
    } known[] = {{TypeOf<int>(), L"a whole number, \"true\" or \"false\""},
                 {TypeOf<unsigned>(), L"a whole number"},
                 {TypeOf<unsigned long>(), L"a color like \"rgb(224,79,57)\""},
                 {TypeOf<double>(), L"a number"},
                 {TypeOf<CSize>(), L"a size like \"(24,16)\""},
                 {TypeOf<CPoint>(), L"a position like \"(24,16)\""},
                 {TypeOf<CRect>(), L"left, top, right and bottom like \"4,2,4,2\""},
                 {TypeOf<WUnitValuePair>(), L"a number with an optional unit"}};
    for (const auto& each : known)
        if (type.IsSameType(each.type)) return each.description;
    return L"a binding like \"*Bind(...)\"";
}

static Str DescribeUnreadable(const Str& text) {
    if (text.BeginsWith(L"*") && !EqualsNoCase(text.Left(5), L"*Bind")) return L"invalid expression: " + text;
    return DescribeUnfit(L"a binding like \"*Bind(DataSource=PictureDS;Path=PenWidth;BindType=TwoWay)\"",
                         text);
}

// Creates a bind from the text of an attribute. Returns the default bind if the text is empty, or if `parse`
// returns false. If `parse` throws, for instance because a data source is missing, a container also gets the
// default bind. An item does not: this function throws, and the item is created once the data source exists.
template <class Bind, class Parse, class FindDefault>
static Bind& MakeFactoryBind(WBindCollection& owner, const WXmlNode& node, const Str& name,
                             const Parse& parse, const FindDefault& findDefault) {
    const Str text = node.Attribute(L"@" + name).GetString();
    if (text.IsEmpty()) {
        try {
            if (IBaseBind* const defaultBind = findDefault()) return static_cast<Bind&>(*defaultBind);
        } catch (...) {  // the second attempt below logs the exception
        }
    }
    Bind* parsed = nullptr;
    IBaseBind* found = nullptr;
    CallAndLogFault({node, name}, [&] {
        if (!text.IsEmpty()) {
            const DocumentPlace place(node, name);
            if (parse(text, parsed)) return void(found = parsed);
            if (!place.HasFault()) DocumentPlace::LogFault(DescribeUnreadable(text));
        }
        found = findDefault();
    });
    if (!found && node.GetName() != L"itemData")
        CallAndLogFault({node, name}, [&] { found = findDefault(); });
    std::unique_ptr<IBaseBind> made(parsed);
    if (!found)
        ThrowItemException<WCmnUI_ExceptionItemPostConstruct>(
            Str::Format(L"Binding bad for %s property.", name), L"WBindFactory::CreateBind()");
    if (found == parsed) owner.TakeOwnership(std::move(made));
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
            const bool isRead = ParseBindValue<T>(parseContext, cursor, parsed, true);
            // Logs a constant that cannot be read, or only in part, like "90px".
            if (*text != L'*' && (!isRead || (cursor != text && *cursor)))
                DocumentPlace::LogFault(DescribeUnfit(DescribeConstant(TypeOf<T>()), text));
            // If the data source lacks the property, or the property has another type, the bind would never
            // read a value. The value of "visible", for example, would stay 0 and hide the control. Returns
            // false for such a bind, so that the default is used instead.
            return isRead && !parseContext.namesUnknownProperty;
        },
        [&] {
            IBaseBind* const typeDefault = DefaultBinds().Find(name);
            return typeDefault ? typeDefault : DefaultBind(name);
        });
}

#define INSTANTIATE(T)                                                                             \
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
