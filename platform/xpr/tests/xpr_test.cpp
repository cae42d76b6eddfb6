/*
 * Runs expressions through a QueryEngine and compares the outcome as text: type name and value on
 * success, the error's text on failure. The Evaluate helper parses, evaluates, renders and
 * releases, so a table row needs just two strings. The engine's global object logs the calls that
 * reach its catch-all entry, which shows which operands were evaluated. ConvertsValues bypasses
 * the engine and calls ToInt on the objects directly.
 */
#include "platform/xpr.h"

#include <gtest/gtest.h>

#include <string>

namespace {

using namespace TmsXPR;
using Str = TmsStringT<wchar_t>;

// A host's global object. "Fail" returns an error, "Refuse" returns null without an error. A call of any
// other name that is not built in is recorded, and returns the name and the number of arguments as text.
class HostGlobal : public ObjectGlobal {
public:
    const MethodTable* GetMethods() override {
        static const MethodEntry entries[] = {
            {L"Fail", L"",
             [](IObject*, QueryEngine&, const wchar_t*, const ObjectList&, IError** error) -> IObject* {
                 *error = Error::Create(L"DataSource '%1' doesn't exist", L"Fail");
                 // `fail.x` is expected to reach this entry, so names match regardless of case.
                 return nullptr;
             }},
            {L"Refuse", L"",
             [](IObject*, QueryEngine&, const wchar_t*, const ObjectList&, IError**) -> IObject* {
                 // With no error set here, the engine has to supply one: "'Refuse' cannot be
                 // called with these arguments".
                 return nullptr;
             }},
            {L"", L"e*",
             [](IObject* self, QueryEngine&, const wchar_t* name, const ObjectList& args,
                IError**) -> IObject* {
                 // The lambda captures nothing, so the log is reached through self.
                 static_cast<HostGlobal*>(self)->evaluated += std::wstring(name) + L";";
                 // `name(1, 2)` gives "name2"; a name without parentheses counts as a call without
                 // arguments, so `size` gives "size0".
                 return new ObjectString((std::wstring(name) + std::to_wstring(args.GetCount())).c_str());
             }},
            {nullptr, nullptr, nullptr},
        };
        // Links to the table of ObjectGlobal. The catch-all above must not hide its names:
        // `int('3.9')` has to give 3, not a logged call.
        static const MethodTable table = {&ObjectGlobal::methods, entries};
        return &table;
    }
    // Names in call order, each followed by a semicolon. Evaluate doesn't clear it, so it
    // accumulates within one test.
    std::wstring evaluated;
};

class XprTest : public testing::Test {
protected:
    XprTest() { engine.SetGlobal(global); }
    ~XprTest() override { global->Release(); }

    // Returns the type and text of the result, or the error.
    std::wstring Evaluate(const std::wstring& expression) {
        IError* error = nullptr;
        IQueryElement* const query = engine.ParseQuery(expression.c_str(), &error);
        // After a parse failure evaluation is skipped, and the parser's error stays in place.
        IObject* const result = query ? engine.Evaluate(query, &error) : nullptr;
        std::wstring text;
        if (result) {
            Str value;
            result->ToString(value, nullptr);
            text = std::wstring(result->GetTypeName().c_str()) + L" " + value.c_str();
            result->Release();
        }
        // Exactly one of value and error must come back; both or neither fails the test.
        EXPECT_EQ(error == nullptr, result != nullptr);
        if (error) {
            text = error->GetText().c_str();
            error->Release();
        }
        if (query) query->Release();
        return text;
    }

    // Declared before the engine, because members are initialised in this order and the
    // constructor passes it on.
    HostGlobal* const global = new HostGlobal;
    QueryEngine engine;
};

// Whole results that fit 32 bits are integers, others doubles: 8 / 2 against 7 / 2. `+` works from
// the left, so 'a' + 1 + 2 joins text, while 1 + 2 + ' (' adds first. Null counts as 0 in a sum
// but equals neither '' nor 0. The call row is 3 - 3 + 2 + 3 = 5, so round(-2.5) goes away from
// zero. The last row gives 2 because `?:` groups from the right; grouped from the left it would
// give 4.
TEST_F(XprTest, Evaluates) {
    const struct {
        const wchar_t* expression;
        const wchar_t* result;
    } cases[] = {
        {L"1 + 2 * 3 - -4", L"integer 11"},
        {L"'a' + 1 + 2", L"text a12"},
        {L"1 + 2 + ' (' + 1.50 + ')'", L"text 3 (1.5)"},
        {L"8 / 2", L"integer 4"},
        {L"7 / 2", L"double 3.5"},
        {L"-7 % 3", L"integer -1"},
        {L"7.5 % 2", L"double 1.5"},
        {L"2147483647 + 1", L"double 2147483648"},
        {L"0xFFFFFFFF", L"integer -1"},
        {L"4294967296", L"double 4294967296"},
        {L"'3' * '2.5'", L"double 7.5"},
        {L"'5' == 5.0 && 'a' != 'A'", L"integer 1"},
        {L"null == '' or null = 0", L"integer 0"},
        {L"null + 1", L"integer 1"},
        {L"'B' < 'a' and not (1 >= 2)", L"integer 1"},
        {L"'FALSE' || '0' || [] || 0.0", L"integer 0"},
        {L"'it''s' + \"\"\"\"", L"text it's\""},
        {L"[1, [2, 'b']]", L"array [1, [2, b]]"},
        {L"[1, 2] == [1, 2]", L"integer 1"},
        {L"[4, 5, 6][1] + [1, 2].count", L"integer 7"},
        {L"'Größe'.UPPER.startsWith('GR') + 'abc'.length()", L"integer 4"},
        {L"int('3.9') + round(-2.5) + max(1, '2') + abs(-3)", L"integer 5"},
        {L"name(1, 2) + `size`", L"text name2size0"},
        {L"1 ? 2 : 3 ? 4 : 5", L"integer 2"},
    };
    for (const auto& [expression, result] : cases)
        EXPECT_EQ(Evaluate(expression), result) << Str(expression).c_str();
}

// Positions count from 1: in "(1 + )" the bracket is the sixth character. Indexes count from 0, so
// [1][1] is already past the end.
TEST_F(XprTest, ReportsErrors) {
    const struct {
        const wchar_t* expression;
        const wchar_t* error;
    } cases[] = {
        {L" ", L"Empty expression"},
        {L"1 +", L"Unexpected end of expression"},
        {L"(1 + )", L"Unexpected ')' at position 6"},
        {L"1 2", L"Unexpected '2' at position 3"},
        {L"a.true", L"Unexpected 'true' at position 3"},
        {L"'abc", L"Unterminated text"},
        {L"1 / 0.0", L"Division by zero"},
        {L"'x' * 2", L"Unable to convert 'x' to double"},
        {L"int(3e9)", L"Unable to convert '3000000000' to integer"},
        {L"int('abc')", L"Unable to convert 'abc' to integer"},
        {L"[1] - 1", L"Operator '-' does not apply to 'array'"},
        {L"[1][1]", L"Index 1 out of range"},
        {L"(1).size", L"Object of type 'integer' has no member 'size'"},
        {L"min(1)", L"'min' cannot be called with these arguments"},
        {L"Refuse + 1", L"'Refuse' cannot be called with these arguments"},
        {L"1 + fail.x", L"DataSource 'Fail' doesn't exist"},
    };
    for (const auto& [expression, error] : cases)
        EXPECT_EQ(Evaluate(expression), error) << Str(expression).c_str();
    const auto nested = [](size_t levels) {
        return std::wstring(levels, L'(') + L"1" + std::wstring(levels, L')');
    };
    EXPECT_EQ(Evaluate(nested(200)), L"integer 1");
    EXPECT_EQ(Evaluate(nested(201)), L"Expression too deep");
    // Unary operators count towards the same limit of 200 levels as brackets.
    EXPECT_EQ(Evaluate(std::wstring(201, L'-') + L"1"), L"Expression too deep");
    std::wstring sum = L"1";
    for (int i = 0; i < 100000; ++i) sum += L"+1";
    EXPECT_EQ(Evaluate(sum), L"integer 100001") << "a long expression is not deep";
}

// A returns 'A0', so B is chosen and C skipped. `0 && D` is settled by 0, and 1 settles the `||`
// before E. Fail stops the sum before G, and has its own entry, so it isn't logged.
TEST_F(XprTest, EvaluatesOnlyNeededOperands) {
    Evaluate(L"A == 'A0' ? B : C");
    Evaluate(L"0 && D || 1 || E");
    Evaluate(L"F + Fail + G");
    EXPECT_EQ(global->evaluated, L"A;B;F;");
}

// Doubles are cut towards zero, but text must hold a whole number: -2.9 gives -2 while "1.5"
// fails. 2147483648 is one above the largest int.
TEST_F(XprTest, ConvertsValues) {
    const struct {
        IObject* object;
        bool isInt;
        int number;
    } cases[] = {
        {new ObjectNull, true, 0},
        {new ObjectDouble(-2.9), true, -2},
        {new ObjectDouble(3e9), false, 0},
        {new ObjectString(L" 12 "), true, 12},
        {new ObjectString(L"1.5"), false, 0},
        {new ObjectString(L"2147483648"), false, 0},
        {new ObjectArray({}), false, 0},
    };
    for (const auto& [object, isInt, number] : cases) {
        int value = 0;
        IError* error = nullptr;
        EXPECT_EQ(object->ToInt(value, &error), isInt);
        EXPECT_EQ(error != nullptr, !isInt);
        EXPECT_EQ(value, number);
        if (error) error->Release();
        // Releases the reference that the table row got from `new`.
        object->Release();
    }
}

}  // namespace
