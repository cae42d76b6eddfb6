/*
 * Implements the values that expressions work on: their conversions, the arithmetic and
 * comparisons behind the operators, and the built-in functions with the tables that make them
 * callable by name. An operator enters through Calculate, which treats equality, ordering and text
 * joining separately and sends the rest through ToNumber to CalculateNumbers. MakeNumber then
 * decides whether a result becomes an integer or a double. Failures travel as a null or false
 * result, usually with an error that SetError stores only if none is stored yet, so the first
 * message wins. Values count their references, whereas an error has a single owner.
 */
#include "platform/xpr/values.h"

#include "platform/kernel/text.h"

#include <cmath>
#include <limits>
#include <string>

namespace TmsXPR {

using Detail::SetError;
using Str = TmsStringT<wchar_t>;

namespace {

// Has no reference count: whoever holds the pointer owns it, and the first Release deletes it.
class ErrorText : public IError {
public:
    explicit ErrorText(Str message) : text(std::move(message)) {}
    Str GetText() override { return text; }
    void Release() override { delete this; }

private:
    Str text;
};

// Tests the value before its fraction is cut, so the limits lie just outside the range of int:
// 2147483647.9 fits, 2147483648.0 does not. NaN does not fit, since comparisons with it are false.
bool FitsInt(double value) { return value > -2147483649.0 && value < 2147483648.0; }

// Returns false in every case, so that the conversions can return its result directly.
bool FailToConvert(IObject& object, const wchar_t* type, IError** error) {
    if (!error || *error) return false;
    Str text;
    object.ToString(text, nullptr);
    *error = Error::Create((std::wstring(L"Unable to convert '%1' to ") + type).c_str(), text);
    return false;
}

// Reads a text that consists of one number, with or without blanks around it. False for any other text.
template <class T>
bool ReadWhole(const Str& text, T (*read)(const wchar_t*, const wchar_t**), T& out) {
    const wchar_t* const start = text.c_str();
    const wchar_t* end = start;
    const T value = read(start, &end);
    if (end == start) return false;
    while (TmsKernel::IsBlank(*end)) ++end;
    if (*end) return false;
    out = value;
    return true;
}

}  // namespace

IError* Error::CreateFromText(Str text) { return new ErrorText(std::move(text)); }

void ObjectBase::AddRef() { ++references; }
// The decrement and the test use one atomic result, so just one caller sees 0 and deletes the
// object.
void ObjectBase::Release() {
    if (--references == 0) delete this;
}
bool ObjectBase::ToInt(int&, IError** error) { return FailToConvert(*this, L"integer", error); }
bool ObjectBase::ToDouble(double&, IError** error) { return FailToConvert(*this, L"double", error); }
bool ObjectBase::ToString(Str& out, IError**) {
    out = ToString();
    return true;
}

bool ObjectNull::ToInt(int& out, IError**) {
    out = 0;
    return true;
}
bool ObjectNull::ToDouble(double& out, IError**) {
    out = 0;
    return true;
}

bool ObjectInt::ToInt(int& out, IError**) {
    out = value;
    return true;
}
bool ObjectInt::ToDouble(double& out, IError**) {
    out = value;
    return true;
}
Str ObjectInt::ToString() { return std::to_wstring(value).c_str(); }

bool ObjectDouble::ToInt(int& out, IError** error) {
    // The check has to come before the cast, since C++ leaves the cast of a double that does not
    // fit undefined.
    if (!FitsInt(value)) return FailToConvert(*this, L"integer", error);
    out = static_cast<int>(value);
    return true;
}
bool ObjectDouble::ToDouble(double& out, IError**) {
    out = value;
    return true;
}
Str ObjectDouble::ToString() { return TmsKernel::DoubleToText(value).c_str(); }

bool ObjectString::ToInt(int& out, IError** error) {
    // Reads the text as a double, too, to refuse numbers that are too large: ReadLong returns the nearest
    // limit for them.
    double number = 0;
    // Gives ReadLong the two parameters that ReadWhole expects; its third one is the number base.
    const auto read = [](const wchar_t* text, const wchar_t** end) { return TmsKernel::ReadLong(text, end); };
    int32_t whole = 0;
    const bool isWhole =
        ReadWhole<int32_t>(value, read, whole) && ReadWhole<double>(value, TmsKernel::ReadDouble, number);
    // For "2147483648" ReadLong yields 2147483647, but the double is 2147483648.0, which FitsInt
    // refuses. "1.5" fails earlier, as the integer ends at the point.
    if (!isWhole || !FitsInt(number)) return FailToConvert(*this, L"integer", error);
    out = whole;
    return true;
}
bool ObjectString::ToDouble(double& out, IError** error) {
    return ReadWhole<double>(value, TmsKernel::ReadDouble, out) || FailToConvert(*this, L"double", error);
}

ObjectList::ObjectList(const ObjectList& other) : objects(other.objects) {
    for (IObject* const object : objects) object->AddRef();
}
// After the swap `other` holds the former objects, and its destructor releases them. This also
// works if a list is assigned to itself.
ObjectList& ObjectList::operator=(ObjectList other) noexcept {
    std::swap(objects, other.objects);
    return *this;
}
ObjectList::~ObjectList() {
    for (IObject* const object : objects) object->Release();
}
// The reference is added after push_back, so that a failed allocation leaves the count as it was.
// `object` must not be null.
void ObjectList::Add(IObject* object) {
    objects.push_back(object);
    object->AddRef();
}
IObject* ObjectList::GetItem(int index) const {
    return index >= 0 && index < GetCount() ? objects[static_cast<size_t>(index)] : nullptr;
}

// Nested arrays are written by their own ToString, as in "[1, [2, 3]]". A null item leaves an
// empty place, and texts get no quotes.
Str ObjectArray::ToString() {
    std::wstring text = L"[";
    for (int i = 0; i < GetCount(); ++i) {
        Str item;
        GetItem(i)->ToString(item, nullptr);
        text.append(i ? L", " : L"").append(item.c_str());
    }
    return (text + L']').c_str();
}

namespace Detail {

// Takes over `made`, which is either stored or released, so callers must not use it afterwards.
void SetError(IError** error, IError* made) {
    if (error && !*error) {
        *error = made;
    } else {
        made->Release();
    }
}

// The truth rule for conditions and logical operators. Unlike the conversions it has no way to
// fail: types without a rule of their own count as true.
bool IsTrue(IObject* object) {
    switch (object->GetType()) {
        case TypeNull:
            return false;
        case TypeInt:
        case TypeDouble: {
            double number = 0;
            object->ToDouble(number, nullptr);
            return number != 0;
        }
        case TypeString: {
            Str text;
            object->ToString(text, nullptr);
            const std::wstring_view word = text.c_str();
            // The text is not read as a number: "", "0" and "FALSE" are false, but "0.0" is true.
            return !word.empty() && word != L"0" && TmsKernel::CompareNoCase(word, L"false") != 0;
        }
        case TypeArray: {
            const auto* const array = dynamic_cast<ObjectArray*>(object);
            return !array || array->GetCount() > 0;
        }
        default:
            return true;
    }
}

// Keeps whole numbers integers where they fit: 6.0 becomes the integer 6, while 3.5 and 3000000000
// stay doubles. NaN and infinity do not pass FitsInt and stay doubles, too.
Value MakeNumber(double number) {
    if (FitsInt(number) && number == std::trunc(number))
        return Value(new ObjectInt(static_cast<int>(number)));
    return Value(new ObjectDouble(number));
}

// Returns numbers unchanged and converts texts. Null counts as 0, because a missing attribute is null and
// must not make an expression fail.
Value ToNumber(IObject* object, const wchar_t* symbol, IError** error) {
    const int type = object->GetType();
    if (type == TypeInt || type == TypeDouble) return Value::Share(object);
    if (type == TypeNull) return Value(new ObjectInt(0));
    if (type != TypeString) {
        SetError(error,
                 Error::Create(L"Operator '%1' does not apply to '%2'", symbol, object->GetTypeName()));
        return {};
    }
    int whole = 0;
    // Tries the integer first, so that "5" becomes an integer and "5.5" a double. This attempt
    // passes no error pointer, as its failure is not final yet.
    if (object->ToInt(whole, nullptr)) return Value(new ObjectInt(whole));
    double number = 0;
    return object->ToDouble(number, error) ? Value(new ObjectDouble(number)) : Value();
}

namespace {

Str TextOf(IObject* object) {
    Str text;
    object->ToString(text, nullptr);
    return text;
}

double NumberOf(const Value& value) {
    double number = 0;
    value->ToDouble(number, nullptr);
    return number;
}

Value CalculateNumbers(Operator kind, const Value& left, const Value& right, IError** error) {
    const double a = NumberOf(left), b = NumberOf(right);
    // Applies to doubles as well, so 1.0 / 0 gives an error instead of infinity.
    if (b == 0 && (kind == Operator::Divide || kind == Operator::Remainder)) {
        SetError(error, Error::Create(L"Division by zero"));
        return {};
    }
    // Calculates integers as doubles, too: these are exact for every sum and remainder of two integers, and
    // for a product that fits into 32 bits.
    const bool isWhole = left->GetType() == TypeInt && right->GetType() == TypeInt;
    double result = 0;
    switch (kind) {
        case Operator::Add:
            result = a + b;
            break;
        case Operator::Subtract:
            result = a - b;
            break;
        case Operator::Multiply:
            result = a * b;
            break;
        case Operator::Divide:
            result = a / b;
            break;
        default:
            // Remainder arrives here. The result has the sign of the left operand: -7 % 3 is -1.
            result = std::fmod(a, b);
    }
    // With two integers, 6 / 2 gives the integer 3, 7 / 2 gives 3.5, and 100000 * 100000 gives a
    // double. If one operand is a double, so is the result, even a whole one.
    return isWhole ? MakeNumber(result) : Value(new ObjectDouble(result));
}

// Reports no error: a text that is not a number is simply unequal to a number. "1" equals 1, but
// "1" and "1.0" differ, because two texts are compared as they are written.
bool AreEqual(IObject* left, IObject* right) {
    const auto isNumber = [](IObject* object) {
        return object->GetType() == TypeInt || object->GetType() == TypeDouble;
    };
    const auto isText = [](IObject* object) { return object->GetType() == TypeString; };
    if ((isNumber(left) && (isNumber(right) || isText(right))) || (isText(left) && isNumber(right))) {
        double a = 0, b = 0;
        return left->ToDouble(a, nullptr) && right->ToDouble(b, nullptr) && a == b;
    }
    // Other pairs need the same type name and the same text. So null equals null, but not 0.
    return left->GetTypeName() == right->GetTypeName() && TextOf(left) == TextOf(right);
}

bool MatchesOperator(Operator kind, int order) {
    switch (kind) {
        case Operator::Less:
            return order < 0;
        case Operator::LessEqual:
            return order <= 0;
        case Operator::Greater:
            return order > 0;
        default:
            return order >= 0;
    }
}

Value Compare(Operator kind, const wchar_t* symbol, IObject* left, IObject* right, IError** error) {
    if (left->GetType() == TypeString && right->GetType() == TypeString) {
        const Str a = TextOf(left), b = TextOf(right);
        // Two texts are ordered by their character codes, so "10" < "9" is true. With a number on
        // one side both are compared as numbers below, and "10" < 9 is false.
        const int order = std::wstring_view(a.c_str()).compare(b.c_str());
        return Value(new ObjectInt(MatchesOperator(kind, order)));
    }
    const Value a = ToNumber(left, symbol, error);
    const Value b = a ? ToNumber(right, symbol, error) : Value();
    if (!b) return {};
    const double first = NumberOf(a), second = NumberOf(b);
    // NaN is neither less nor greater, which would give the order 0 and make "<=" and ">=" true.
    // So an ordering with NaN gives 0 instead.
    const bool isOrdered = !std::isnan(first) && !std::isnan(second);
    return Value(new ObjectInt(isOrdered && MatchesOperator(kind, first < second ? -1 : first > second)));
}

}  // namespace

Value Calculate(Operator kind, const wchar_t* symbol, IObject* left, IObject* right, IError** error) {
    if (kind == Operator::Equal || kind == Operator::NotEqual)
        return Value(new ObjectInt(AreEqual(left, right) == (kind == Operator::Equal)));
    // Relies on the order of the enumerators: the ordering operators start at Less, and the
    // arithmetic ones come before it.
    if (kind >= Operator::Less) return Compare(kind, symbol, left, right, error);
    // One text is enough to join: 1 + "2" is "12", whereas 1 - "2" goes on below and is -1. Null
    // joins as an empty text.
    if (kind == Operator::Add && (left->GetType() == TypeString || right->GetType() == TypeString))
        return Value(new ObjectString((std::wstring(TextOf(left).c_str()) + TextOf(right).c_str()).c_str()));
    const Value a = ToNumber(left, symbol, error);
    const Value b = a ? ToNumber(right, symbol, error) : Value();
    return b ? CalculateNumbers(kind, a, b, error) : Value();
}

}  // namespace Detail

// The built-in functions that expressions can call, such as min(a, b). They return null without an error if
// the number of arguments is wrong.
namespace {

using Detail::MakeNumber;
using Detail::ToNumber;
using Detail::Value;

// A wrong number of arguments sets no error, a failed conversion does. The callers return null for
// both, and Call::Run supplies a message if there is none.
bool GetNumbers(const ObjectList& args, int count, double* numbers, IError** error) {
    if (args.GetCount() != count) return false;
    for (int i = 0; i < count; ++i)
        if (!args.GetItem(i)->ToDouble(numbers[i], error)) return false;
    return true;
}

IObject* CallInt(IObject*, QueryEngine&, const wchar_t*, const ObjectList& args, IError** error) {
    if (args.GetCount() != 1) return nullptr;
    // Also accepts a text with a fraction, which ObjectString::ToInt refuses.
    int whole = 0;
    double number = 0;
    IObject* const value = args.GetItem(0);
    const bool isNumber = value->ToDouble(number, nullptr);
    // The temporary double cuts the fraction, so int("2.7") is 2. A value that has no double form
    // gets its own ToInt, which then also makes the error message.
    const bool isMade = isNumber ? ObjectDouble(number).ToInt(whole, error) : value->ToInt(whole, error);
    return isMade ? new ObjectInt(whole) : nullptr;
}

IObject* CallRound(IObject*, QueryEngine&, const wchar_t*, const ObjectList& args, IError** error) {
    double number = 0;
    // Halves are rounded away from zero: 2.5 becomes 3, and -2.5 becomes -3.
    return GetNumbers(args, 1, &number, error) ? MakeNumber(std::round(number)).Detach() : nullptr;
}

IObject* CallDouble(IObject*, QueryEngine&, const wchar_t*, const ObjectList& args, IError** error) {
    double number = 0;
    return GetNumbers(args, 1, &number, error) ? new ObjectDouble(number) : nullptr;
}

IObject* CallText(IObject*, QueryEngine&, const wchar_t*, const ObjectList& args, IError** error) {
    Str text;
    return args.GetCount() == 1 && args.GetItem(0)->ToString(text, error) ? new ObjectString(text) : nullptr;
}

IObject* CallAbs(IObject*, QueryEngine&, const wchar_t*, const ObjectList& args, IError** error) {
    const Value value = args.GetCount() == 1 ? ToNumber(args.GetItem(0), L"abs", error) : Value();
    if (!value) return nullptr;
    double number = 0;
    value->ToDouble(number, nullptr);
    // MakeNumber covers -2147483648, whose absolute value does not fit into an int and becomes a
    // double.
    return value->GetType() == TypeInt ? MakeNumber(std::abs(number)).Detach()
                                       : new ObjectDouble(std::abs(number));
}

// Returns the converted operand, not the argument: max("3", 2) is the integer 3. If both are
// equal, the first one is returned.
template <bool wantsGreater>
IObject* CallExtreme(IObject*, QueryEngine&, const wchar_t* name, const ObjectList& args, IError** error) {
    if (args.GetCount() != 2) return nullptr;
    Value first = ToNumber(args.GetItem(0), name, error);
    Value second = first ? ToNumber(args.GetItem(1), name, error) : Value();
    if (!second) return nullptr;
    double a = 0, b = 0;
    first->ToDouble(a, nullptr);
    second->ToDouble(b, nullptr);
    return (wantsGreater ? b > a : b < a) ? second.Detach() : first.Detach();
}

std::wstring SelfText(IObject* self) {
    Str text;
    self->ToString(text, nullptr);
    return text.c_str();
}

IObject* CallLength(IObject* self, QueryEngine&, const wchar_t*, const ObjectList& args, IError**) {
    return args.GetCount() == 0 ? new ObjectInt(static_cast<int>(SelfText(self).size())) : nullptr;
}

template <wchar_t* (*change)(wchar_t*)>
IObject* CallChangeCase(IObject* self, QueryEngine&, const wchar_t*, const ObjectList& args, IError**) {
    if (args.GetCount() != 0) return nullptr;
    std::wstring text = SelfText(self);
    // The Windows function changes the buffer in place and returns its address, so it must work on
    // a copy of the object's text.
    return new ObjectString(change(text.data()));
}

template <bool onlyAtStart>
IObject* CallContains(IObject* self, QueryEngine&, const wchar_t*, const ObjectList& args, IError** error) {
    Str part;
    if (args.GetCount() != 1 || !args.GetItem(0)->ToString(part, error)) return nullptr;
    const std::wstring text = SelfText(self);
    // Upper and lower case count as different. An empty part is found in every text.
    return new ObjectInt(onlyAtStart ? text.starts_with(part.c_str())
                                     : text.find(part.c_str()) != std::wstring::npos);
}

IObject* CallCount(IObject* self, QueryEngine&, const wchar_t*, const ObjectList& args, IError**) {
    // The cast is not checked. It holds because this function is listed only in the table that
    // ObjectArray returns.
    return args.GetCount() == 0 ? new ObjectInt(static_cast<ObjectArray*>(self)->GetCount()) : nullptr;
}

// The search for a member stops at the entry without function, so even an empty table needs one.
constexpr MethodEntry noMembers[] = {{nullptr, nullptr, nullptr}};
constexpr MethodEntry globalMembers[] = {
    {L"int", L"e", CallInt},
    {L"round", L"e", CallRound},
    {L"double", L"e", CallDouble},
    {L"text", L"e", CallText},
    {L"abs", L"e", CallAbs},
    {L"min", L"ee", CallExtreme<false>},
    {L"max", L"ee", CallExtreme<true>},
    {nullptr, nullptr, nullptr},
};
constexpr MethodEntry textMembers[] = {
    {L"length", L"", CallLength},
    {L"lower", L"", CallChangeCase<CharLowerW>},
    {L"upper", L"", CallChangeCase<CharUpperW>},
    {L"contains", L"S", CallContains<false>},
    {L"startsWith", L"S", CallContains<true>},
    {nullptr, nullptr, nullptr},
};
constexpr MethodEntry arrayMembers[] = {{L"count", L"", CallCount}, {nullptr, nullptr, nullptr}};

}  // namespace

// Constant initialization lets other tables point to these whatever the order in which static
// objects are set up. A table is searched before its base, so its entries hide those of the same
// name in the base.
constinit const MethodTable ObjectBase::methods = {nullptr, noMembers};
constinit const MethodTable ObjectGlobal::methods = {&ObjectBase::methods, globalMembers};
constinit const MethodTable ObjectString::methods = {&ObjectBase::methods, textMembers};
constinit const MethodTable ObjectArray::methods = {&ObjectBase::methods, arrayMembers};

}  // namespace TmsXPR
