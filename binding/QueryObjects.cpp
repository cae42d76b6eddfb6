// Gives expressions access to data sources and their values.

#include "binding/QueryEngine.h"
#include "core/DocumentLog.h"
#include "platform/bindery/data-source-call.h"
#include "platform/resources/lists.h"

using namespace TmsXPR;

namespace Bindery {
namespace {

using Args = ObjectList;

// Ignores case, so `Width` matches `width`.
bool Is(const wchar_t* name, const wchar_t* wanted) { return EqualsNoCase(Str(name), wanted); }

// Converts the arguments to whole numbers. False: there are not N arguments, or one of them is no number.
template <size_t N>
bool ToInts(const Args& args, int (&numbers)[N]) {
    // Checking the count first keeps `GetItem` within the list. After a failure `numbers` may be
    // partly filled, so callers use it only if the result is true.
    if (args.GetCount() != static_cast<int>(N)) return false;
    for (size_t i = 0; i < N; ++i)
        if (!args.GetItem(static_cast<int>(i))->ToInt(numbers[i], nullptr)) return false;
    return true;
}
bool ToText(const Args& args, Str& text) {
    return args.GetCount() == 1 && args.GetItem(0)->ToString(text, nullptr);
}

// Every name other than `x` counts as `y`, so a further table entry for this function would need
// its own case here. With arguments there is no result object.
IObject* PointMember(IObject* self, TmsXPR::QueryEngine&, const wchar_t* name, const Args& args, IError**) {
    const CPoint value = static_cast<ObjectPoint*>(self)->value;
    if (args.GetCount()) return nullptr;
    return new ObjectInt(static_cast<int>(Is(name, L"x") ? value.x : value.y));
}
// x becomes the width and y the height: (30,20) gives a size with `cx` 30 and `cy` 20.
// `SizeToPoint` does the reverse.
IObject* PointToSize(IObject* self, TmsXPR::QueryEngine&, const wchar_t*, const Args&, IError**) {
    const CPoint value = static_cast<ObjectPoint*>(self)->value;
    return new ObjectSize(CSize(value.x, value.y));
}

IObject* SizeMember(IObject* self, TmsXPR::QueryEngine&, const wchar_t* name, const Args& args, IError**) {
    const CSize value = static_cast<ObjectSize*>(self)->value;
    if (args.GetCount()) return nullptr;
    // Three names stand for the width. The others that the table sends here, `y`, `sy` and `cy`,
    // fall through to the height.
    const bool isWidth = Is(name, L"x") || Is(name, L"sx") || Is(name, L"cx");
    return new ObjectInt(static_cast<int>(isWidth ? value.cx : value.cy));
}
IObject* SizeToPoint(IObject* self, TmsXPR::QueryEngine&, const wchar_t*, const Args&, IError**) {
    const CSize value = static_cast<ObjectSize*>(self)->value;
    return new ObjectPoint(CPoint(value.cx, value.cy));
}

IObject* RectMember(IObject* self, TmsXPR::QueryEngine&, const wchar_t* name, const Args& args, IError**) {
    const CRect& value = static_cast<ObjectRect*>(self)->value;
    if (args.GetCount()) return nullptr;
    // Width is right minus left and height is bottom minus top: (10,20,110,70) gives 100 and 50.
    // The final 0 is for names that the table in `ObjectRect::GetMethods` does not send here.
    return new ObjectInt(static_cast<int>(Is(name, L"left")     ? value.left
                                          : Is(name, L"top")    ? value.top
                                          : Is(name, L"right")  ? value.right
                                          : Is(name, L"bottom") ? value.bottom
                                          : Is(name, L"width")  ? value.Width()
                                          : Is(name, L"height") ? value.Height()
                                                                : 0));
}
IObject* RectSize(IObject* self, TmsXPR::QueryEngine&, const wchar_t*, const Args&, IError**) {
    return new ObjectSize(static_cast<ObjectRect*>(self)->value.Size());
}

// Serves both `attr` and plain member access: the name `id` reads `@id`. An absent attribute gives
// an `ObjectNull`, which is a value, unlike the nullptr that the callers return for unsuitable
// arguments.
IObject* AttributeOf(IObject* self, const Str& name) {
    const WXmlValueAccessor attribute = static_cast<ObjectXmlNode*>(self)->value.Attribute(L"@" + name);
    if (!attribute.Exists()) return new ObjectNull;
    return new ObjectString(attribute.GetString());
}
IObject* NodeAttribute(IObject* self, TmsXPR::QueryEngine&, const wchar_t*, const Args& args, IError**) {
    Str name;
    return ToText(args, name) ? AttributeOf(self, name) : nullptr;
}
// Takes the member name itself as the name of the attribute. An attribute that is called like one
// of the listed methods, such as `value` or `child`, can be read with `attr`.
IObject* NodeMember(IObject* self, TmsXPR::QueryEngine&, const wchar_t* name, const Args& args, IError**) {
    return args.GetCount() ? nullptr : AttributeOf(self, name);
}
IObject* NodeValue(IObject* self, TmsXPR::QueryEngine&, const wchar_t*, const Args&, IError**) {
    return new ObjectString(static_cast<ObjectXmlNode*>(self)->value.GetValue());
}
IObject* NodeChild(IObject* self, TmsXPR::QueryEngine&, const wchar_t*, const Args& args, IError**) {
    Str path;
    if (!ToText(args, path)) return nullptr;
    const WXmlNode child = static_cast<ObjectXmlNode*>(self)->value.GetNode(path);
    // A path without a match is not a failure but gives an `ObjectNull`, so only valid nodes are
    // wrapped here.
    if (!child.IsValid()) return new ObjectNull;
    return new ObjectXmlNode(child);
}
IObject* NodeChildren(IObject* self, TmsXPR::QueryEngine&, const wchar_t*, const Args& args, IError**) {
    Str path;
    if (!ToText(args, path)) return nullptr;
    ObjectList list;
    for (const WXmlNode& node : static_cast<ObjectXmlNode*>(self)->value.GetNodes(path)) {
        auto* const object = new ObjectXmlNode(node);
        list.Add(object);
        // The list has its own reference after `Add`, so the one from `new` must go, or the object
        // would never be freed.
        object->Release();
    }
    // Without matching nodes this is an empty array, not the `ObjectNull` that `NodeChild` gives.
    return new ObjectArray(list);
}

// `ReadProperty` picks the overload by the type of the property. A type that is added to the list
// in `DataSourceMember` needs an overload here too.
IObject* ToObject(const Str& value) { return new ObjectString(value); }
IObject* ToObject(int value) { return new ObjectInt(value); }
// The value passes through an int, so unsigned 4294967295 arrives as -1.
IObject* ToObject(unsigned value) { return new ObjectInt(static_cast<int>(value)); }
IObject* ToObject(long value) { return new ObjectInt(static_cast<int>(value)); }
IObject* ToObject(unsigned long value) { return new ObjectInt(static_cast<int>(value)); }
IObject* ToObject(double value) { return new ObjectDouble(value); }
IObject* ToObject(CPoint value) { return new ObjectPoint(value); }
IObject* ToObject(CSize value) { return new ObjectSize(value); }
IObject* ToObject(const CRect& value) { return new ObjectRect(value); }
IObject* ToObject(const WXmlNode& value) { return new ObjectXmlNode(value); }

// Only `OtherType` lets the search go on to the next type; `NoGetter` and `Made` end it.
enum class Outcome { OtherType, NoGetter, Made };

// Reads the property only if its type is exactly T, without any conversion between types. For an
// int property `Zoom` it looks for a getter `get_Zoom` of type `int()`. `object` is set only if
// the result is `Made`.
template <class T>
Outcome ReadProperty(IDataSource& source, const Str& name, const runtime_type_base& type, IObject*& object) {
    if (!TypeOf<T>().IsSameType(type)) return Outcome::OtherType;
    // Takes only the getter without an argument. A property that has just a `get_arged_` getter
    // therefore ends as `NoGetter`.
    const auto getter = Framework::FindPropertyGetter<T>(source, name).plain;
    if (!getter) return Outcome::NoGetter;
    const DataSourceCall call(&source);
    object = ToObject(getter());
    return Outcome::Made;
}

// Tries the types from left to right until one matches. For an unsigned property and the list in
// `DataSourceMember`, Str and int give `OtherType`, unsigned reads the value, and the rest are
// skipped, so the getter runs at most once.
template <class... Types>
Outcome ReadPropertyAs(IDataSource& source, const Str& name, const runtime_type_base& type,
                       IObject*& object) {
    Outcome outcome = Outcome::OtherType;
    ((outcome = outcome == Outcome::OtherType ? ReadProperty<Types>(source, name, type, object) : outcome),
     ...);
    return outcome;
}

// Reads the property `name` of the data source that `FindSource` has wrapped. The cast of `engine`
// is unchecked, so this function may only run under the `QueryEngine` of this namespace.
IObject* DataSourceMember(IObject* self, TmsXPR::QueryEngine& engine, const wchar_t* name, const Args&,
                          IError** error) {
    IDataSource& source = *static_cast<ObjectDataSource*>(self)->value;
    const Str sourceName = source.GetDataSourceName();
    // Null is treated like a missing getter and leads to the same message.
    const runtime_type_base* const type = source.GetDelegateType(name);
    // Records the property before its getter is called, which may destroy the data source.
    static_cast<QueryEngine&>(engine).AddUsedProperty(source, name);
    IObject* object = nullptr;
    const Outcome outcome =
        type
            ? ReadPropertyAs<Str, int, unsigned, long, unsigned long, double, CPoint, CSize, CRect, WXmlNode>(
                  source, name, type->GetPlainType(), object)
            : Outcome::NoGetter;
    if (outcome == Outcome::Made) return object;
    // The caller may pass no place for the error. The two messages number their arguments
    // differently: the property comes first in one, the data source in the other.
    if (error)
        *error = outcome == Outcome::OtherType
                     ? Error::Create(
                           L"Property '%1' of datasource '%2' returns a type which is currently unsupported "
                           L"by XPR",
                           name, sourceName)
                     : Error::Create(L"DataSource '%1' doesn't have property '%2'", sourceName, name);
    return nullptr;
}

IObject* MakePoint(IObject*, TmsXPR::QueryEngine&, const wchar_t*, const Args& args, IError**) {
    int n[2];
    return ToInts(args, n) ? new ObjectPoint(CPoint(n[0], n[1])) : nullptr;
}
IObject* MakeSize(IObject*, TmsXPR::QueryEngine&, const wchar_t*, const Args& args, IError**) {
    int n[2];
    return ToInts(args, n) ? new ObjectSize(CSize(n[0], n[1])) : nullptr;
}
// The numbers are left, top, right and bottom, not a position and a size: 10, 20, 100, 50 makes a
// rectangle 90 wide and 30 high.
IObject* MakeRect(IObject*, TmsXPR::QueryEngine&, const wchar_t*, const Args& args, IError**) {
    int n[4];
    return ToInts(args, n) ? new ObjectRect(CRect(n[0], n[1], n[2], n[3])) : nullptr;
}
// Both arguments must convert to text, but the lookup uses only the second.
IObject* LoadString(IObject*, TmsXPR::QueryEngine& engine, const wchar_t*, const Args& args, IError**) {
    Str component, id;
    if (args.GetCount() != 2 || !args.GetItem(0)->ToString(component, nullptr) ||
        !args.GetItem(1)->ToString(id, nullptr))
        return nullptr;
    const std::optional<Str> text = TmsResources::FindText(id);
    // A missing text is logged during the first evaluation only. The expression still gets a
    // value, an empty string, and can go on.
    if (!text && static_cast<QueryEngine&>(engine).IsFirstEvaluation())
        Framework::DocumentPlace::LogFault(L"there is no text \"" + id + L"\"");
    return new ObjectString(text.value_or(Str()));
}
// First step of access to a property: turns a global name into an `ObjectDataSource`, whose member
// is then read by `DataSourceMember`. Only that second step records a used property, so a source
// that is merely found gets no listeners. The object holds a bare pointer and does not keep the
// source alive.
IObject* FindSource(IObject*, TmsXPR::QueryEngine& engine, const wchar_t* name, const Args&, IError** error) {
    if (IDataSource* const source = static_cast<QueryEngine&>(engine).FindDataSource(name))
        return new ObjectDataSource(source);
    if (error) *error = Error::Create(L"DataSource '%1' doesn't exist", name);
    return nullptr;
}

}  // namespace

// The table and its entries are static because the caller gets a pointer that must stay valid
// after the return. The empty entry at the end closes the list, so new entries go before it.
const MethodTable* ObjectPoint::GetMethods() {
    static constexpr MethodEntry entries[] = {
        {L"x", L"", PointMember}, {L"y", L"", PointMember}, {L"ToSize", L"", PointToSize}, {}};
    static const MethodTable table = {&ObjectBase::methods, entries};
    return &table;
}
const MethodTable* ObjectSize::GetMethods() {
    static constexpr MethodEntry entries[] = {{L"x", L"", SizeMember},        {L"sx", L"", SizeMember},
                                              {L"cx", L"", SizeMember},       {L"y", L"", SizeMember},
                                              {L"sy", L"", SizeMember},       {L"cy", L"", SizeMember},
                                              {L"ToPoint", L"", SizeToPoint}, {}};
    static const MethodTable table = {&ObjectBase::methods, entries};
    return &table;
}
// `size` has a function of its own because it gives an `ObjectSize`, while the other entries share
// `RectMember` and give whole numbers.
const MethodTable* ObjectRect::GetMethods() {
    static constexpr MethodEntry entries[] = {{L"left", L"", RectMember},  {L"top", L"", RectMember},
                                              {L"right", L"", RectMember}, {L"bottom", L"", RectMember},
                                              {L"width", L"", RectMember}, {L"height", L"", RectMember},
                                              {L"size", L"", RectSize},    {}};
    static const MethodTable table = {&ObjectBase::methods, entries};
    return &table;
}
// The entry with the empty name leads to `NodeMember`, which works with the name that the
// expression used. This is how attributes are reached without an entry for each.
const MethodTable* ObjectXmlNode::GetMethods() {
    static constexpr MethodEntry entries[] = {
        {L"attr", L"S", NodeAttribute},    {L"value", L"", NodeValue}, {L"child", L"S", NodeChild},
        {L"children", L"S", NodeChildren}, {L"", L"", NodeMember},     {}};
    static const MethodTable table = {&ObjectBase::methods, entries};
    return &table;
}
// Properties are known only at run time, so a single entry without a name passes them all to
// `DataSourceMember`.
const MethodTable* ObjectDataSource::GetMethods() {
    static constexpr MethodEntry entries[] = {{L"", L"e*", DataSourceMember}, {}};
    static const MethodTable table = {&ObjectBase::methods, entries};
    return &table;
}
// The number of letters agrees with what each function demands, such as four for `MakeRect`;
// change both together. The table builds on that of the base class `TmsXPR::ObjectGlobal`, not
// directly on that of `ObjectBase` as the others do.
const MethodTable* ObjectGlobal::GetMethods() {
    static constexpr MethodEntry entries[] = {
        {L"point", L"II", MakePoint},       {L"size", L"II", MakeSize}, {L"rect", L"IIII", MakeRect},
        {L"LoadString", L"SS", LoadString}, {L"", L"e*", FindSource},   {}};
    static const MethodTable table = {&TmsXPR::ObjectGlobal::methods, entries};
    return &table;
}

}  // namespace Bindery
