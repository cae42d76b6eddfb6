/*
 * Turns the value of an XPR expression into a typed value for a control. WXPRParser compiles the
 * text once and keeps the query. Each read evaluates it, lets the engine synchronize its listeners
 * and converts the result to the requested type. WXPRBind reads once during its construction,
 * which exposes a broken expression early and settles whether the value can change. Failures on
 * this path meet in Check, which throws a text that contains the expression.
 */
#include "binding/XPRBind.h"

#include "binding/QueryEngine.h"
#include "binding/ValueTypes.h"

using Str = TmsStringT<wchar_t>;

WXPRParser::WXPRParser(IDataContext* context, const Str& expression)
    : engine(std::make_unique<Bindery::QueryEngine>(context)), expression(expression) {
    // If parsing fails, Check throws and the destructor does not run. `query` is null then, so
    // there is no query to release.
    TmsXPR::IError* error = nullptr;
    query = engine->ParseQuery(expression, &error);
    Check(query, error);
}
WXPRParser::~WXPRParser() {
    // The members are destroyed after this body, so the engine still exists while the query is
    // released.
    if (query) query->Release();
}

void WXPRParser::AddListener(const Framework::BindListener& listener) { engine->AddListener(listener); }
void WXPRParser::RemoveListener(const Framework::BindListener& listener) { engine->RemoveListener(listener); }

bool WXPRParser::ReadsSources() const { return engine->ReadsSources(); }

// `error` must be a reference. In a call such as `Check(object->ToInt(number, &error), error)`, a copy could
// be made before `ToInt` sets `error`.
void WXPRParser::Check(bool succeeded, TmsXPR::IError* const& error) {
    if (succeeded) return;
    Str text = L"Data binding error in XPR expression";
    // The error object is released here once its text is copied, so callers must not use it after
    // a failure. Without an error object, the text still names the expression.
    if (error) {
        text += L": " + error->GetText();
        error->Release();
    }
    throw text + L"\rExpression: " + expression;
}

WXPRParser::Object WXPRParser::Evaluate() {
    engine->BeginEvaluation();
    TmsXPR::IError* error = nullptr;
    Object object(engine->Evaluate(query, &error));
    // A null result throws here, so the listeners are synchronized only after an evaluation that
    // gave an object.
    Check(object != nullptr, error);
    engine->SynchronizeListeners();
    return object;
}

// Fills all N numbers from a single value or from an array. For a CRect, the number 5 gives 5, 5,
// 5, 5, while an array needs exactly four items and throws otherwise.
template <size_t N>
void WXPRParser::ToInts(TmsXPR::IObject& object, int (&numbers)[N]) {
    TmsXPR::IError* error = nullptr;
    if (object.GetType() != TmsXPR::TypeArray) {
        Check(object.ToInt(numbers[0], &error), error);
        std::fill(std::begin(numbers), std::end(numbers), numbers[0]);
        return;
    }
    auto* const array = dynamic_cast<TmsXPR::ObjectArray*>(&object);
    if (!array) Check(false, TmsXPR::Error::Create(L"Invalid array"));
    if (array->GetCount() != static_cast<int>(N))
        Check(false, TmsXPR::Error::Create(L"Invalid array size. Expected size = %1, actual = %2",
                                           Str::Format(L"%d", N), Str::Format(L"%d", array->GetCount())));
    for (size_t i = 0; i < N; ++i)
        Check(array->GetItem(static_cast<int>(i))->ToInt(numbers[i], &error), error);
}

template <class T>
void WXPRParser::Read(T& value) {
    const Object object = Evaluate();
    TmsXPR::IError* error = nullptr;
    if constexpr (std::is_same_v<T, int> || std::is_same_v<T, unsigned> || std::is_same_v<T, unsigned long>) {
        int number = 0;
        Check(object->ToInt(number, &error), error);
        // The cast keeps -1 at 4294967295 even where `unsigned long` has 64 bits. A direct
        // conversion would extend the sign.
        value = static_cast<unsigned>(number);
    } else if constexpr (std::is_same_v<T, double>) {
        Check(object->ToDouble(value, &error), error);
    } else if constexpr (std::is_same_v<T, Str> || std::is_same_v<T, WCmnUI_Guid> ||
                         std::is_same_v<T, WUnitValuePair>) {
        Str text;
        Check(object->ToString(text, &error), error);
        if constexpr (std::is_same_v<T, WUnitValuePair>)
            value.LoadFromString(text);
        else
            value = text;
    } else if constexpr (std::is_same_v<T, WXmlNode>) {
        auto* const node = dynamic_cast<Bindery::ObjectXmlNode*>(object.get());
        if (!node)
            Check(false, TmsXPR::Error::Create(L"Unable to convert object of type '%1' into XML node",
                                               object->GetTypeName()));
        value = node->value;
    } else if constexpr (std::is_same_v<T, CPoint>) {
        int n[2];
        if (auto* const point = dynamic_cast<Bindery::ObjectPoint*>(object.get()))
            value = point->value;
        else
            ToInts(*object, n), value = CPoint(n[0], n[1]);
    } else if constexpr (std::is_same_v<T, CSize>) {
        int n[2];
        if (auto* const size = dynamic_cast<Bindery::ObjectSize*>(object.get()))
            value = size->value;
        else
            ToInts(*object, n), value = CSize(n[0], n[1]);
    } else {
        static_assert(std::is_same_v<T, CRect>);
        int n[4];
        if (auto* const rect = dynamic_cast<Bindery::ObjectRect*>(object.get()))
            value = rect->value;
        else
            ToInts(*object, n), value = CRect(n[0], n[1], n[2], n[3]);
    }
}

namespace Framework {

template <class T, class... Types>
constexpr bool kIsAnyOf = (std::is_same_v<T, Types> || ...);
template <class T>
constexpr bool kIsExpressionType = kIsAnyOf<T, int, unsigned, unsigned long, double, Str, WCmnUI_Guid,
                                            WUnitValuePair, WXmlNode, CPoint, CSize, CRect>;

[[noreturn]] static void ThrowUnsupported() { throw Str(L"XPR binding does not support this data type"); }

template <class T>
WXPRBind<T>::WXPRBind(IDataContext* context, const Str& expression) : parser(context, expression) {
    T value{};
    Read(value);  // throws now if the expression is broken
    // An expression that reads no source, such as a constant, becomes OneTime. The question is
    // only valid after the read above.
    bindType = parser.ReadsSources() ? OneWay : OneTime;
}

// `if constexpr` keeps `parser.Read` from being instantiated for other types, where its
// static_assert would stop the build. Binds of those types throw in their constructor instead.
template <class T>
void WXPRBind<T>::Read([[maybe_unused]] T& value) {
    if constexpr (kIsExpressionType<T>)
        parser.Read(value);
    else
        ThrowUnsupported();
}

#define INSTANTIATE(T) template class WXPRBind<T>;
FOR_CONTROL_VALUE_TYPES(INSTANTIATE)

}  // namespace Framework
#undef INSTANTIATE
