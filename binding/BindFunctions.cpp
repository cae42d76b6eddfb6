/*
 * Implements the functions that a binding text can call, each as a bind that computes its value
 * from argument binds. ParseBindFunction compares the text at the cursor with the table of the
 * requested value type, and the matching entry creates the node and lets it parse its arguments.
 * Compute turns the argument values into the result, and Write, where a function has one, goes the
 * opposite way and stores into the arguments, mostly the first. Functions that depend on a data
 * context receive it in Connect, which has to come before they are read.
 */
#include "binding/BindFunctions.h"

#include <cfloat>
#include <cmath>
#include <limits>

#include "binding/DataBind.h"
#include "binding/DynamicBind.h"
#include "binding/IDataContext.h"
#include "platform/kernel/text.h"
#include "platform/resources.h"

using Str = TmsStringT<wchar_t>;

namespace Framework {
namespace {

// Base of functions that can also write a new value back to their arguments. A function has the bind type of
// its first argument. But if the first argument is a constant and another argument can change, the function
// is OneWay: the type of a constant is OneTime, and controls ignore changes of OneTime binds.
template <class R, class A, class... Rest>
class WritableFunction : public Bind_Function<R, A, Rest...> {
public:
    // NoUpdate marks the first argument as a constant. If the function as a whole has another
    // update type, some other argument can change. A product of the constant 2 and a changing
    // value is therefore OneWay, while with the arguments swapped the type of the changing value
    // is used.
    BindTypeEnum GetBindType() const override {
        const auto& first = this->template Arg<0>();
        const bool followsOthers = first.GetUpdateType() == NoUpdate && this->GetUpdateType() != NoUpdate;
        return followsOthers ? OneWay : first.GetBindType();
    }
};

// Logic

class Bind_Not : public WritableFunction<int, int> {
    int Compute(const int& a) override { return a == 0; }
    // An argument of 5 reads as 0, and writing 0 back stores 1, not 5. Only the truth value
    // survives the round trip.
    void Write(const int& value) override { Arg<0>().Write(value == 0); }
};
class Bind_And : public Bind_BinaryFn<int, int, int> {
    // Both values arrive already read, so a first value of 0 does not spare the reading of the
    // second argument.
    int Compute(const int& a, const int& b) override { return a && b; }
};
class Bind_Or : public Bind_BinaryFn<int, int, int> {
    int Compute(const int& a, const int& b) override { return a || b; }
};
class Bind_IsEmpty : public Bind_UnaryFn<int, Str> {
    int Compute(const Str& text) override { return text.IsEmpty(); }
};
class Bind_IsValid : public Bind_UnaryFn<int, WXmlNode> {
    int Compute(const WXmlNode& node) override { return node.IsValid(); }
};

template <class T>
class Bind_If : public Bind_TernaryFn<T, int, T, T> {
public:
    // TwoWay needs two writable branches, because the condition decides only at the time of
    // writing which of them gets the value. In other cases the result is OneWay, even for two
    // constant branches, so that controls still follow a changing condition.
    BindTypeEnum GetBindType() const override {
        const bool both = this->template Arg<1>().GetBindType() == TwoWay &&
                          this->template Arg<2>().GetBindType() == TwoWay;
        return both ? TwoWay : OneWay;
    }
    void Write(const T& value) override {
        if (GetBindType() != TwoWay) return;
        // The condition is read again here, so the value goes to the branch that is selected now,
        // which may differ from the one last shown.
        if (this->template ReadArg<0>())
            this->template Arg<1>().Write(value);
        else
            this->template Arg<2>().Write(value);
    }

private:
    T Compute(const int& condition, const T& a, const T& b) override { return condition ? a : b; }
};

namespace Compare {
struct Equal {
    template <class T>
    static bool Test(const T& a, const T& b) {
        return a == b;
    }
    // For two doubles this overload is preferred to the template. 0.1 + 0.2 and 0.3 differ by
    // about 5.6e-17, less than DBL_EPSILON (about 2.2e-16), and so count as equal. The tolerance
    // is absolute: near 1000, neighbouring doubles are already about 1.1e-13 apart, so only
    // identical values are equal there.
    static bool Test(const double& a, const double& b) { return std::abs(a - b) < DBL_EPSILON; }
};
// Unlike Equal, the two ordering tests compare doubles exactly, without a tolerance.
struct Gtr {
    template <class T>
    static bool Test(const T& a, const T& b) {
        return a > b;
    }
};
struct Lss {
    template <class T>
    static bool Test(const T& a, const T& b) {
        return a < b;
    }
};
}  // namespace Compare

template <class T, class Cmp>
class Bind_Compare : public Bind_BinaryFn<int, T, T> {
    int Compute(const T& a, const T& b) override { return Cmp::Test(a, b); }
};

// Converts between types by formatting the value as a text and parsing that. Only bool is converted directly.

Str ToText(int value) { return Str::Format(L"%d", value); }
Str ToText(unsigned value) { return Str::Format(L"%d", value); }
// "%f" keeps six decimals, so 0.1234567 becomes 0.123457 in each conversion that starts from a
// double.
Str ToText(double value) { return Str::Format(L"%f", value); }
Str ToText(const WCmnUI_Guid& value) { return value; }
const Str& ToText(const Str& value) { return value; }

void FromText(const Str& text, int& value) {
    // Only the beginning of the text is tested for the two words. Other texts are left to
    // ReadLong.
    value = text.BeginsWith(L"true") ? 1 : text.BeginsWith(L"false") ? 0 : TmsKernel::ReadLong(text);
}
void FromText(const Str& text, unsigned& value) {
    const wchar_t* cursor = text;
    // Gives the value a defined state in case ParseUnsigned stores nothing.
    value = 0;
    ParseUnsigned(cursor, value);
}
void FromText(const Str& text, double& value) { value = TmsKernel::ReadDouble(text); }
void FromText(const Str& text, WCmnUI_Guid& value) { value = text; }
void FromText(const Str& text, Str& value) { value = text; }

template <class R, class A>
R ConvertValue(const A& value) {
    // There is no FromText for bool, so the text branch would not compile for it. `if constexpr`
    // discards that branch. Any number other than 0 converts to true, and true converts to 1.
    if constexpr (std::is_same_v<A, bool> || std::is_same_v<R, bool>)
        return value != 0;
    else {
        R result{};
        FromText(ToText(value), result);
        return result;
    }
}

template <class R, class A>
class Bind_Convert : public WritableFunction<R, A> {
    R Compute(const A& value) override { return ConvertValue<R>(value); }
    // Converts in the opposite direction. For a text made from an int, writing "true" stores 1,
    // and the next read gives "1", so the text read back can differ from the text written.
    void Write(const R& value) override { this->template WriteArg<0>(ConvertValue<A>(value)); }
};

// Arithmetic. A divisor of 0 counts as 1. When a new value is written to the product a * b, `a` is adjusted.
// If `b` is 0, `a` stays unchanged.

int CutToInt(long long value) { return static_cast<int>(static_cast<uint32_t>(value)); }
int Divisor(int number) { return number ? number : 1; }
// Values within DBL_EPSILON of 0 count as 0 too, so dividing by 1e-17 leaves the dividend as it
// is.
double Divisor(double number) { return std::abs(number) <= DBL_EPSILON ? 1.0 : number; }
// Dividing as long long matters for -2147483648 / -1. The quotient 2147483648 does not fit into an
// int and is cut back to -2147483648.
int DivideInts(int a, int b) { return CutToInt(static_cast<long long>(a) / Divisor(b)); }
// The product is formed in 64 bits and then cut: 100000 * 100000 gives 1410065408.
int MultiplyInts(int a, int b) { return CutToInt(static_cast<long long>(a) * b); }

template <class T>
class Bind_Mul;
template <>
class Bind_Mul<int> : public WritableFunction<int, int, int> {
    int Compute(const int& a, const int& b) override { return MultiplyInts(a, b); }
    void Write(const int& value) override {
        // The division drops the remainder. With a factor of 2, writing 7 stores 3, and the next
        // read gives 6.
        if (const int factor = ReadArg<1>()) WriteArg<0>(DivideInts(value, factor));
    }
};
template <>
class Bind_Mul<double> : public WritableFunction<double, double, double> {
    double Compute(const double& a, const double& b) override { return a * b; }
    void Write(const double& value) override {
        if (const double factor = ReadArg<1>(); std::abs(factor) > DBL_EPSILON) WriteArg<0>(value / factor);
    }
};
// The second argument is a percentage for each axis.
template <>
class Bind_Mul<CSize> : public WritableFunction<CSize, CSize, CSize> {
    CSize Compute(const CSize& a, const CSize& b) override {
        // A size of (200, 50) with the percentages (50, 150) gives (100, 75). The product is cut
        // to 32 bits before the division by 100, so size times percentage has to fit into an int.
        return CSize(MultiplyInts(a.cx, b.cx) / 100, MultiplyInts(a.cy, b.cy) / 100);
    }
    void Write(const CSize& value) override {
        const CSize a = ReadArg<0>(), b = ReadArg<1>();
        // Reverses the percentage for each axis: writing (100, 75) with (50, 150) stores (200,
        // 50). An axis with 0 percent cannot be reversed and keeps its present size, which is why
        // the old value is read first.
        WriteArg<0>(CSize(b.cx ? DivideInts(MultiplyInts(value.cx, 100), b.cx) : a.cx,
                          b.cy ? DivideInts(MultiplyInts(value.cy, 100), b.cy) : a.cy));
    }
};
template <class T>
class Bind_Div;
template <>
class Bind_Div<int> : public WritableFunction<int, int, int> {
    int Compute(const int& a, const int& b) override {
        return TmsKernel::TruncateToInt(static_cast<double>(a) / Divisor(b));
    }
    // Multiplies by the same substitute divisor that Compute uses, so with a divisor of 0 the
    // value itself is stored. The remainder of the original is not restored: 7 divided by 2 reads
    // as 3, and writing 3 stores 6.
    void Write(const int& value) override { WriteArg<0>(MultiplyInts(value, Divisor(ReadArg<1>()))); }
};
template <>
class Bind_Div<double> : public WritableFunction<double, double, double> {
    double Compute(const double& a, const double& b) override { return a / Divisor(b); }
    void Write(const double& value) override { WriteArg<0>(Divisor(ReadArg<1>()) * value); }
};
template <class T>
class Bind_Add : public WritableFunction<T, T, T> {
    T Compute(const T& a, const T& b) override { return a + b; }
    // Only the first argument is adjusted. With 5 + 3, writing 10 stores 7 in the first argument
    // and leaves the 3 alone.
    void Write(const T& value) override { this->template WriteArg<0>(value - this->template ReadArg<1>()); }
};
template <class T>
class Bind_Sub : public WritableFunction<T, T, T> {
    T Compute(const T& a, const T& b) override { return a - b; }
    // The first argument becomes the second plus the new difference: with 5 - 3, writing 10 stores
    // 13.
    void Write(const T& value) override { this->template WriteArg<0>(this->template ReadArg<1>() + value); }
};
// The sign of the argument is lost here, so a written value could not be traced back to one
// argument.
template <class T>
class Bind_Abs : public Bind_UnaryFn<T, T> {
    T Compute(const T& value) override { return std::abs(value); }
};

template <class R, class A, class B>
class Bind_Construct : public WritableFunction<R, A, B> {
    R Compute(const A& a, const B& b) override { return R(a, b); }
    // Takes the result apart again and writes both arguments, so R needs the members cx and cy.
    // The writes happen one after the other, and between them only the first argument is new.
    void Write(const R& value) override {
        this->template WriteArg<0>(static_cast<A>(value.cx));
        this->template WriteArg<1>(static_cast<B>(value.cy));
    }
};

template <class T>
class Bind_TMicron : public Bind_UnaryFn<T, Str> {
    T Compute(const Str& text) override {
        WUnitValuePair pair;
        try {
            // Only a thrown text is caught; other exceptions reach the caller.
            pair.LoadFromString(text);
        } catch (const Str&) {  // an unreadable text counts as 0
        }
        int unit = 0;
        double value = 0;
        pair.GetDefaultValue(unit, value);
        return UNITConvertUnitToBase(unit, 0, value);
    }
};

// Items, documents, list entries

class Bind_Feature : public Bind_UnaryFn<int, WCmnUI_Guid> {
    int Compute(const WCmnUI_Guid&) override { return 1; }
};

class Bind_DataContext : public Bind_UnaryFn<IDataContext*, Str> {
public:
    // Must run before the first read, because Compute uses the stored context without testing it.
    void Connect(BindParseContext* context) override { dataContext = context->dataContext; }

private:
    IDataContext* Compute(const Str& category) override {
        // Searches before creating, so a child that already exists for the category is reused.
        IDataContext* const child = dataContext->FindChildDataContext(category);
        return child ? child : dataContext->CreateChildDataContext(L"Bind_DataContext", category);
    }

    IDataContext* dataContext = nullptr;
};

class Bind_Attribute : public WritableFunction<Str, WXmlNode, Str> {
    Str Compute(const WXmlNode& node, const Str& name) override {
        return node.Attribute(L"@" + name).GetString();
    }
    // Writes back a copy of the node in which the attribute has the new value.
    void Write(const Str& value) override {
        // Without a TwoWay argument the result could not be stored, so the cloning is skipped as
        // well.
        if (Arg<0>().GetBindType() != TwoWay) return;
        // Works on a clone, so the attribute is not changed in the node that was read. The source
        // gets the change as a new value through its own Write.
        const WXmlNode copy = ReadArg<0>().Clone(true);
        copy.Attribute(L"@" + ReadArg<1>()).SetString(value);
        Arg<0>().Write(copy);
    }
};

class Bind_NodeCount : public Bind_UnaryFn<int, WXmlNode> {
    int Compute(const WXmlNode& node) override {
        // In XPath a leading "//" starts at the root of the document, so the count is not limited
        // to the descendants of this node. An invalid node counts as 0 without being queried.
        return node.IsValid() ? static_cast<int>(node.GetNodes(L"//itemData").Count()) : 0;
    }
};

class Bind_ListItemData : public Bind_UnaryFn<int, WCmnUI_ListItem> {
    int Compute(const WCmnUI_ListItem& item) override {
        // Keeps only the low 32 bits of the item data, so wider values do not come through whole.
        return CutToInt(static_cast<long long>(item.GetItemData()));
    }
};
class Bind_ListItemDataString : public Bind_UnaryFn<Str, WCmnUI_ListItem> {
    Str Compute(const WCmnUI_ListItem& item) override { return item.GetDataString(); }
};
class Bind_ListItemUIString : public Bind_UnaryFn<Str, WCmnUI_ListItem> {
    Str Compute(const WCmnUI_ListItem& item) override { return item.GetString(); }
};

// The member pointer given as template argument selects x or y, so one class serves both
// functions.
template <LONG POINT::*coordinate>
class Bind_Coordinate : public WritableFunction<double, CPoint> {
    double Compute(const CPoint& point) override { return point.*coordinate; }
    void Write(const double& value) override {
        // A single coordinate cannot be written alone. The whole point is read, changed and
        // written back, which keeps the other coordinate: writing 7 to the x of (3, 4) stores (7,
        // 4).
        CPoint point = ReadArg<0>();
        point.*coordinate = TmsKernel::TruncateToInt(value);
        WriteArg<0>(point);
    }
};
using Bind_X = Bind_Coordinate<&POINT::x>;
using Bind_Y = Bind_Coordinate<&POINT::y>;

class Bind_CaptionText : public Bind_UnaryFn<Str, Str> {
    Str Compute(const Str& id) override { return Resources::GetCaption(id); }
};
class Bind_TipText : public Bind_UnaryFn<Str, Str> {
    Str Compute(const Str& id) override {
        // The body is passed before the header, and the remaining parts of the tip are left empty
        // or null.
        return TextParser::CombineString(L"", nullptr, nullptr, Resources::GetTooltipBody(id),
                                         Resources::GetTooltipHeader(id), nullptr, nullptr);
    }
};
class Bind_LongPromptText : public Bind_UnaryFn<Str, Str> {
    Str Compute(const Str& id) override {
        Str prompt;
        TextParser::GetLongPromptText(id, prompt);
        return prompt;
    }
};

// An angle of type int is a million times the same angle of type double.
constexpr double kMillion = 1000000.0;
int RoundAngle(double value) { return TmsKernel::TruncateToInt(value + (value < 0 ? -0.5 : 0.5)); }

class Bind_ANGLE2F : public WritableFunction<double, int> {
    // 45500000 reads as 45.5, and writing 45.5 stores 45500000 again.
    double Compute(const int& angle) override { return angle / kMillion; }
    void Write(const double& value) override { WriteArg<0>(RoundAngle(value * kMillion)); }
};
class Bind_F2ANGLE : public WritableFunction<int, double> {
    int Compute(const double& angle) override { return RoundAngle(angle * kMillion); }
    // Scales back without rounding, since the double can hold the fraction.
    void Write(const int& value) override { WriteArg<0>(value / kMillion); }
};

// Whether a panel or toolbar is open, which is a property of SDIFrameDS. If there is no such data source,
// reads give 0 and writes are ignored.
class Bind_UIItemVisibility : public Bind_UnaryFn<int, Str> {
public:
    // Until Connect has found the frame, the function reports OneWay and NoUpdate, like something
    // that never changes. Afterwards these answers come from the inner bind.
    BindTypeEnum GetBindType() const override {
        return visibilityBind ? visibilityBind->GetBindType() : OneWay;
    }
    UpdateTypeEnum GetUpdateType() const override {
        return visibilityBind ? visibilityBind->GetUpdateType() : NoUpdate;
    }
    Str Describe() const override { return visibilityBind ? visibilityBind->Describe() : Str(); }
    // A listener added before Connect is not remembered, so Connect has to come first.
    void AddListener(const BindListener& listener) override {
        if (visibilityBind) visibilityBind->AddListener(listener);
    }
    void RemoveListener(const BindListener& listener) override {
        if (visibilityBind) visibilityBind->RemoveListener(listener);
    }
    void Connect(BindParseContext* context) override {
        // The argument serves only to build the path and is released right after. Its value must
        // be read before the reset, and Connect can run only once, because a second call would
        // find no argument.
        const Str path = GetPropertyPath(ReadArg<0>());
        std::get<0>(arguments).reset();
        IDataContext* const dataContext = context->dataContext;
        IDataSource* const frame = dataContext->GetDataSource(L"SDIFrameDS");
        if (!frame) return;
        // Built directly on the data source that was found, as a TwoWay bind with immediate
        // update, so a written value can open or close the item.
        visibilityBind =
            std::make_unique<WDataBind<int>>(dataContext->GetContextName(), frame, path, TwoWay, Immediate);
        // The inner bind is not one of the arguments, so it has to be connected separately.
        visibilityBind->Connect(context);
    }
    void Read(int& value) override {
        if (visibilityBind)
            visibilityBind->Read(value);
        else
            value = 0;
    }
    void Write(const int& value) override {
        if (visibilityBind) visibilityBind->Write(value);
    }

protected:
    virtual Str GetPropertyPath(const Str& id) const = 0;

private:
    // Has to exist for the base class, but Read is overridden above and does not use it.
    int Compute(const Str&) override { return 0; }

    std::unique_ptr<IDataBind<int>> visibilityBind;
};
class Bind_DockerVisibility : public Bind_UIItemVisibility {
    // The prefix selects the kind of item within the frame's data source: the id "abc" leads to
    // the path "docker:abc".
    Str GetPropertyPath(const Str& id) const override { return L"docker:" + id; }
};
class Bind_ToolbarVisibility : public Bind_UIItemVisibility {
    Str GetPropertyPath(const Str& id) const override { return L"toolbar:" + id; }
};

// Names of the functions in binding texts

template <class T>
struct Function {
    // The bracket also keeps a name from matching the start of a longer one. Without it,
    // "*ListItemData" would match a text that begins with "*ListItemDataString(".
    std::wstring_view name;  // including the "(" behind it
    bool (*make)(BindParseContext&, const wchar_t*&, IDataBind<T>*&);
};

template <class T, class Node>
bool MakeFunction(BindParseContext& context, const wchar_t*& cursor, IDataBind<T>*& result) {
    // The unique_ptr deletes the node if its arguments cannot be parsed, and `result` is then left
    // as it was. On success the caller receives ownership of the node.
    auto node = std::make_unique<Node>();
    if (!node->ParseArguments(context, cursor)) return false;
    result = node.release();
    return true;
}

// These two entries stand apart because several of the tables below contain them.
template <class T>
constexpr Function<T> kIf = {L"*If(", &MakeFunction<T, Bind_If<T>>};
template <class T>
constexpr Function<T> kDynamicBind = {L"*DynamicBind(", &MakeFunction<T, Bind_DynamicBind<T>>};

// Table for the types without a specialization below, such as WXmlNode or WCmnUI_List. A
// specialization replaces it completely, so it has to list kIf and kDynamicBind itself if the type
// is to have them.
template <class T>
constexpr Function<T> kFunctions[] = {kIf<T>, kDynamicBind<T>};

template <class Node>
constexpr Function<int> Int(std::wstring_view name) {
    return {name, &MakeFunction<int, Node>};
}
// Tables are chosen by result type, so one name can stand for different functions: "*Mult("
// multiplies numbers here and scales a size in the CSize table. Truth values are ints as well and
// belong here. Specializations must come before the first use of the table in ParseBindFunction.
template <>
constexpr Function<int> kFunctions<int>[] = {
    Int<Bind_Not>(L"*Not("),
    Int<Bind_And>(L"*And("),
    Int<Bind_Or>(L"*Or("),
    Int<Bind_IsEmpty>(L"*IsEmpty("),
    Int<Bind_IsValid>(L"*IsValid("),
    kIf<int>,
    Int<Bind_Convert<int, bool>>(L"*BOOL("),
    Int<Bind_Compare<Str, Compare::Equal>>(L"*EqS("),
    Int<Bind_Compare<int, Compare::Equal>>(L"*EqI("),
    Int<Bind_Compare<unsigned, Compare::Equal>>(L"*EqU("),
    Int<Bind_Compare<unsigned long long, Compare::Equal>>(L"*EqCount("),
    Int<Bind_Compare<double, Compare::Equal>>(L"*EqF("),
    Int<Bind_Compare<WCmnUI_Guid, Compare::Equal>>(L"*EqGuid("),
    Int<Bind_Compare<int, Compare::Gtr>>(L"*GtrI("),
    Int<Bind_Compare<unsigned, Compare::Gtr>>(L"*GtrU("),
    Int<Bind_Compare<unsigned long long, Compare::Gtr>>(L"*GtrCount("),
    Int<Bind_Compare<double, Compare::Gtr>>(L"*GtrF("),
    Int<Bind_Compare<int, Compare::Lss>>(L"*LssI("),
    Int<Bind_Compare<unsigned, Compare::Lss>>(L"*LssU("),
    Int<Bind_Compare<unsigned long long, Compare::Lss>>(L"*LssCount("),
    Int<Bind_Compare<double, Compare::Lss>>(L"*LssF("),
    kDynamicBind<int>,
    Int<Bind_Feature>(L"*Feature("),
    Int<Bind_DockerVisibility>(L"*Docker("),
    Int<Bind_ToolbarVisibility>(L"*Toolbar("),
    Int<Bind_NodeCount>(L"*NodeCount("),
    Int<Bind_ListItemData>(L"*ListItemData("),
    Int<Bind_F2ANGLE>(L"*F2ANGLE("),
    Int<Bind_Convert<int, unsigned>>(L"*U2I("),
    Int<Bind_Convert<int, double>>(L"*F2I("),
    Int<Bind_Mul<int>>(L"*Mult("),
    Int<Bind_Div<int>>(L"*Div(")};

template <class Node>
constexpr Function<Str> Text(std::wstring_view name) {
    return {name, &MakeFunction<Str, Node>};
}
// "*B2S(" and "*I2S(" create the same node, so a truth value appears as "1" or "0", not as a word.
template <>
constexpr Function<Str> kFunctions<Str>[] = {Text<Bind_Attribute>(L"*Attr("),
                                             Text<Bind_CaptionText>(L"*CT("),
                                             Text<Bind_TipText>(L"*TT("),
                                             Text<Bind_LongPromptText>(L"*LP("),
                                             Text<Bind_Convert<Str, int>>(L"*B2S("),
                                             Text<Bind_Convert<Str, WCmnUI_Guid>>(L"*G2S("),
                                             Text<Bind_Convert<Str, int>>(L"*I2S("),
                                             Text<Bind_Convert<Str, double>>(L"*F2S("),
                                             kIf<Str>,
                                             kDynamicBind<Str>,
                                             Text<Bind_ListItemDataString>(L"*ListItemDataString("),
                                             Text<Bind_ListItemUIString>(L"*ListItemUIString(")};

template <class Node>
constexpr Function<double> Real(std::wstring_view name) {
    return {name, &MakeFunction<double, Node>};
}
// Arithmetic on doubles has names of its own ending in F, such as "*MulF(", next to "*Mult(" for
// ints and sizes.
template <>
constexpr Function<double> kFunctions<double>[] = {Real<Bind_X>(L"*X("),
                                                   Real<Bind_Y>(L"*Y("),
                                                   Real<Bind_Add<double>>(L"*AddF("),
                                                   Real<Bind_Sub<double>>(L"*SubF("),
                                                   Real<Bind_Mul<double>>(L"*MulF("),
                                                   Real<Bind_Div<double>>(L"*DivF("),
                                                   Real<Bind_Abs<double>>(L"*AbsF("),
                                                   kIf<double>,
                                                   Real<Bind_Convert<double, int>>(L"*I2F("),
                                                   Real<Bind_ANGLE2F>(L"*ANGLE2F("),
                                                   kDynamicBind<double>,
                                                   Real<Bind_TMicron<double>>(L"*TMicron(")};

// There is no kIf in this table, so "*If(" is not recognized where an unsigned value is wanted.
template <>
constexpr Function<unsigned> kFunctions<unsigned>[] = {
    kDynamicBind<unsigned>, {L"*I2U(", &MakeFunction<unsigned, Bind_Convert<unsigned, int>>}};
template <>
constexpr Function<CSize> kFunctions<CSize>[] = {
    {L"*Size(", &MakeFunction<CSize, Bind_Construct<CSize, int, int>>},
    kDynamicBind<CSize>,
    kIf<CSize>,
    {L"*Mult(", &MakeFunction<CSize, Bind_Mul<CSize>>}};
template <>
constexpr Function<IDataContext*> kFunctions<IDataContext*>[] = {
    kDynamicBind<IDataContext*>, {L"*DataContext(", &MakeFunction<IDataContext*, Bind_DataContext>}};
template <>
constexpr Function<TmsUtils::Any> kFunctions<TmsUtils::Any>[] = {kDynamicBind<TmsUtils::Any>};

template <class T, class... Types>
constexpr bool kIsOneOf = (std::is_same_v<T, Types> || ...);
// Asking for kFunctions<T> instantiates Bind_If and Bind_DynamicBind for T. This list keeps that
// from happening for the other value types, whose texts cannot contain functions.
template <class T>
constexpr bool kHasFunctions =
    kIsOneOf<T, int, Str, double, unsigned, CSize, IDataContext*, TmsUtils::Any, WCmnUI_ListItem, WCmnUI_List,
             WXmlNode, WCmnUI_Guid, ImageList, unsigned long>;

}  // namespace

template <class T>
bool ParseBindFunction([[maybe_unused]] BindParseContext& context, [[maybe_unused]] const wchar_t*& cursor,
                       [[maybe_unused]] IDataBind<T>*& result) {
    // For types without functions the loop is discarded, which leaves the parameters unused and
    // the result false.
    if constexpr (kHasFunctions<T>)
        for (const Function<T>& function : kFunctions<T>)
            if (std::wcsncmp(cursor, function.name.data(), function.name.size()) == 0) {
                // From here on the cursor has moved. False therefore has two meanings: no name
                // matched and the cursor is where it was, or the arguments were unreadable and it
                // is somewhere behind the name. A caller that wants to try another reading must
                // keep its own copy of the cursor.
                cursor += function.name.size();
                return function.make(context, cursor, result);
            }
    return false;
}

#define INSTANTIATE(T) template bool ParseBindFunction<T>(BindParseContext&, const wchar_t*&, IDataBind<T>*&);
// The template is defined in a source file, so other files can link only to the types instantiated
// here.
FOR_ALL_VALUE_TYPES(INSTANTIATE)

}  // namespace Framework
#undef INSTANTIATE
