/*
 * Parses expression texts into trees of nodes and evaluates those trees. The parser looks at one
 * token at a time and descends from choices through logic, comparisons, sums, products and signs
 * to single values, each level calling the one that binds tighter. Evaluation walks the tree from
 * its root, leaves operators to Calculate and looks up names in the method tables of the objects.
 * While parsing, the shared error pointer is the stop signal: once it is set, no token matches and
 * no further one is read. During evaluation a null value stops the work in the same way.
 */
#include "platform/xpr/values.h"

#include "platform/kernel/text.h"

#include <wctype.h>

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace TmsXPR {

using namespace Detail;

namespace {

// Limits how deep expressions can be nested. Otherwise one from an imported workspace could overflow the
// stack.
constexpr int maxDepth = 200;

// Handed down through one evaluation. `global` is borrowed and kept alive by
// QueryEngine::Evaluate. `error` may be null, which SetError accepts.
struct Evaluation {
    QueryEngine& engine;
    IObject* global;
    IError** error;
};

// One node of a parsed expression. `Evaluate` returns null if there is an error.
struct Expression {
    virtual ~Expression() = default;
    virtual Value Evaluate(const Evaluation& evaluation) const = 0;
};
using ExpressionPtr = std::unique_ptr<Expression>;

struct Constant : Expression {
    explicit Constant(Value constant) : value(std::move(constant)) {}
    // Each evaluation gets the same object, so the value of a constant must not be modified.
    Value Evaluate(const Evaluation&) const override { return Value::Share(value.Get()); }
    Value value;
};

std::optional<ObjectList> EvaluateAll(const std::vector<ExpressionPtr>& expressions,
                                      const Evaluation& evaluation) {
    ObjectList list;
    for (const ExpressionPtr& expression : expressions) {
        const Value value = expression->Evaluate(evaluation);
        // Later expressions are not evaluated after a failure. The list releases the items
        // gathered so far.
        if (!value) return std::nullopt;
        list.Add(value.Get());
    }
    return list;
}

struct Array : Expression {
    Value Evaluate(const Evaluation& evaluation) const override {
        const std::optional<ObjectList> list = EvaluateAll(items, evaluation);
        return list ? Value(new ObjectArray(*list)) : Value();
    }
    std::vector<ExpressionPtr> items;
};

// The use of a member, with or without arguments: a.b and a.b() both lead to an empty argument
// list.
struct Call {
    // Finds the member with this name. If there is none, or the name is in back quotes, finds the member
    // without a name, which accepts every name.
    const MethodEntry* Find(IObject* object) const {
        // The first pass searches the whole chain of base tables for the name before the second
        // one looks for an entry without a name. So a named entry in a base wins over an unnamed
        // one in a derived table.
        for (const bool wantsName : {true, false}) {
            if (wantsName && isQuoted) continue;
            for (const MethodTable* table = object->GetMethods(); table; table = table->base)
                for (const MethodEntry* entry = table->entries; entry && entry->call; ++entry)
                    if (wantsName ? *entry->name && TmsKernel::CompareNoCase(entry->name, name) == 0
                                  : !*entry->name)
                        return entry;
        }
        return nullptr;
    }

    Value Run(IObject* object, const Evaluation& evaluation) const {
        // Arguments are evaluated before the member is looked up, so an error in them is reported
        // rather than an unknown member.
        const std::optional<ObjectList> list = EvaluateAll(arguments, evaluation);
        if (!list) return {};
        const MethodEntry* const member = Find(object);
        if (!member) {
            SetError(evaluation.error, Error::Create(L"Object of type '%1' has no member '%2'",
                                                     object->GetTypeName(), name.c_str()));
            return {};
        }
        // A pointer of its own, because `evaluation.error` may be null or set already. Only a
        // fresh one shows whether the function gave a message.
        IError* error = nullptr;
        Value result(member->call(object, evaluation.engine, name.c_str(), *list, &error));
        if (result) {
            // A result counts as success, so a message that was left beside it is dropped.
            if (error) error->Release();
            return result;
        }
        if (!error) error = Error::Create(L"'%1' cannot be called with these arguments", name.c_str());
        SetError(evaluation.error, error);
        return {};
    }

    std::wstring name;
    bool isQuoted = false;
    std::vector<ExpressionPtr> arguments;
};

struct GlobalCall : Expression {
    Value Evaluate(const Evaluation& evaluation) const override {
        return call.Run(evaluation.global, evaluation);
    }
    Call call;
};

// A value followed by members and indices, such as a.b[1]. These are a list instead of nested nodes, since
// such chains can be very long. The operands of Calculation are a list for the same reason.
struct MemberChain : Expression {
    struct Link {
        Call call;
        ExpressionPtr index;  // the expression in brackets, as in a[1]; null for a member, as in a.b
    };

    Value Evaluate(const Evaluation& evaluation) const override {
        Value value = first->Evaluate(evaluation);
        for (const Link& link : links) {
            if (!value) break;
            // The assignment releases the former value, so the new one needs a reference of its
            // own. In [1, 2][0] the array goes away here, while the item stays.
            value = link.index ? GetItem(value, link, evaluation) : link.call.Run(value.Get(), evaluation);
        }
        return value;
    }

    static Value GetItem(const Value& value, const Link& link, const Evaluation& evaluation) {
        const Value position = link.index->Evaluate(evaluation);
        int index = 0;
        // Whatever converts to an integer serves as an index: "1" and 1.9 both select the second
        // item, as indices start at 0. Negative ones are out of range.
        if (!position || !position->ToInt(index, evaluation.error)) return {};
        const auto* const array =
            value->GetType() == TypeArray ? dynamic_cast<ObjectArray*>(value.Get()) : nullptr;
        IObject* const item = array ? array->GetItem(index) : nullptr;
        if (item) return Value::Share(item);
        SetError(evaluation.error,
                 array ? Error::Create(L"Index %1 out of range", std::to_wstring(index).c_str())
                       : Error::Create(L"Operator '%1' does not apply to '%2'", L"[]", value->GetTypeName()));
        return {};
    }

    ExpressionPtr first;
    std::vector<Link> links;
};

struct Calculation : Expression {
    struct Link {
        Operator kind;
        std::wstring symbol;
        ExpressionPtr operand;
    };

    Value Evaluate(const Evaluation& evaluation) const override {
        Value value = first->Evaluate(evaluation);
        for (const Link& link : links) {
            // Works from left to right: 10 - 4 - 3 is (10 - 4) - 3, which is 3. If the left side
            // failed, the operand is not evaluated.
            const Value right = value ? link.operand->Evaluate(evaluation) : Value();
            if (!right) return {};
            value = Calculate(link.kind, link.symbol.c_str(), value.Get(), right.Get(), evaluation.error);
        }
        return value;
    }

    ExpressionPtr first;
    std::vector<Link> links;
};

// "&&" and "||". Evaluates operands only until the result is certain.
struct Logic : Expression {
    Value Evaluate(const Evaluation& evaluation) const override {
        for (const ExpressionPtr& operand : operands) {
            const Value value = operand->Evaluate(evaluation);
            if (!value) return {};
            // The result is 1 or 0, not the operand: 5 || 0 is 1. In 0 && x the first operand is
            // already decisive, so x is not evaluated.
            if (IsTrue(value.Get()) == decisiveValue) return Value(new ObjectInt(decisiveValue));
        }
        return Value(new ObjectInt(!decisiveValue));
    }

    bool decisiveValue = false;  // false ends "&&", true ends "||"
    std::vector<ExpressionPtr> operands;
};

struct Choice : Expression {
    Value Evaluate(const Evaluation& evaluation) const override {
        const Value value = condition->Evaluate(evaluation);
        if (!value) return {};
        // Only the chosen branch is evaluated, so x ? 1 / x : 0 does not divide by zero when x is
        // 0.
        return (IsTrue(value.Get()) ? whenTrue : whenFalse)->Evaluate(evaluation);
    }
    ExpressionPtr condition, whenTrue, whenFalse;
};

struct Sign : Expression {
    Value Evaluate(const Evaluation& evaluation) const override {
        const Value value = operand->Evaluate(evaluation);
        if (!value) return {};
        if (sign == L'!') return Value(new ObjectInt(!IsTrue(value.Get())));
        const wchar_t symbol[] = {sign, 0};
        Value number = ToNumber(value.Get(), symbol, evaluation.error);
        // Plus calculates nothing, but it still converts: +"5" is the integer 5.
        if (!number || sign == L'+') return number;
        const Value zero(new ObjectInt(0));
        // Negation is 0 - number, so Calculate chooses the type: -"5" is the integer -5, and -2.5
        // stays a double.
        return Calculate(Operator::Subtract, symbol, zero.Get(), number.Get(), evaluation.error);
    }
    wchar_t sign = 0;
    ExpressionPtr operand;
};

struct Token {
    enum Kind { End, Number, Text, Name, QuotedName, Word, Symbol } kind = End;
    std::wstring text;  // the token's content; enclosing quotes are left out
    size_t position = 0;
};

class Lexer {
public:
    explicit Lexer(const wchar_t* start) : text(start), at(start) {}

    // Returns the token as it is written, for error messages. It must be the last one that was read.
    std::wstring Spelling(const Token& token) const { return std::wstring(text + token.position, at); }

    Token Next(IError** error) {
        while (iswspace(static_cast<wint_t>(*at))) ++at;
        Token token;
        token.position = static_cast<size_t>(at - text);
        if (!*at) return token;
        if (IsDigit(*at)) return ReadNumber(token);
        if (*at == L'\'' || *at == L'"' || *at == L'`') return ReadQuoted(token, error);
        if (IsLetter(*at)) {
            while (IsLetter(*at) || IsDigit(*at)) token.text += *at++;
            // Reserved words have to match exactly: "true" is a constant, but "True" is an
            // ordinary name.
            token.kind = IsReserved(token.text) ? Token::Word : Token::Name;
            return token;
        }
        token.kind = Token::Symbol;
        // Pairs are tried first, or "<=" would be split into "<" and "=". Any other character
        // becomes a symbol of its own, and the parser rejects the ones it does not know.
        for (const wchar_t* symbol : {L"||", L"&&", L"==", L"!=", L"<>", L"<=", L">="})
            if (at[0] == symbol[0] && at[1] == symbol[1]) token.text = symbol;
        if (token.text.empty()) token.text = *at;
        at += token.text.size();
        return token;
    }

private:
    static bool IsDigit(wchar_t c) { return c >= L'0' && c <= L'9'; }
    static bool IsLetter(wchar_t c) { return c == L'_' || (!IsDigit(c) && TmsKernel::IsLetter(c)); }
    static bool IsReserved(const std::wstring& word) {
        for (const wchar_t* reserved : {L"true", L"false", L"null", L"and", L"or", L"not"})
            if (word == reserved) return true;
        return false;
    }

    Token ReadNumber(Token& token) {
        token.kind = Token::Number;
        const wchar_t* const start = at;
        if (at[0] == L'0' && at[1] == L'x' && iswxdigit(static_cast<wint_t>(at[2]))) {
            for (at += 2; *at < 0x80 && iswxdigit(static_cast<wint_t>(*at));) ++at;
        } else {
            while (IsDigit(*at)) ++at;
            // The point belongs to the number only if a digit follows, so in 1.name it introduces
            // a member.
            if (at[0] == L'.' && IsDigit(at[1]))
                for (++at; IsDigit(*at);) ++at;
            const bool hasSign = at[0] == L'e' && (at[1] == L'+' || at[1] == L'-');
            // An exponent needs a digit, too: 1e5 and 1e-5 are one token each, but 2em is the
            // number 2 followed by the name "em".
            if (at[0] == L'e' && IsDigit(at[hasSign ? 2 : 1]))
                for (at += hasSign ? 2 : 1; IsDigit(*at);) ++at;
        }
        token.text.assign(start, at);
        return token;
    }

    // A doubled quote stands for a quote in the text. Names in back quotes cannot contain a back quote.
    Token ReadQuoted(Token& token, IError** error) {
        const wchar_t quote = *at++;
        token.kind = quote == L'`' ? Token::QuotedName : Token::Text;
        for (;; ++at) {
            if (!*at) {
                SetError(error, Error::Create(L"Unterminated text"));
                return token;
            }
            if (*at == quote) {
                // In 'it''s' the first of the two inner quotes is skipped and the second one is
                // added below, which gives it's.
                const bool isDoubled = quote != L'`' && at[1] == quote;
                if (!isDoubled) break;
                ++at;
            }
            token.text += *at;
        }
        ++at;
        return token;
    }

    const wchar_t* text;
    const wchar_t* at;
};

// Stops at the first error, which it stores in `firstError`.
class Parser {
public:
    // `*firstError` has to be null at the start, because Advance and Is do nothing once it is set.
    // Reading the first token here means that `token` is the next one to be consumed.
    Parser(const wchar_t* text, IError** firstError) : lexer(text), error(firstError) { Advance(); }

    ExpressionPtr Parse() {
        if (token.kind == Token::End && !*error) return Fail(L"Empty expression");
        ExpressionPtr expression = ParseChoice();
        // A token that is left over, as in "1 2", is an error.
        return expression && token.kind != Token::End ? Unexpected() : std::move(expression);
    }

private:
    // Counts how deep expressions are nested.
    class Level {
    public:
        explicit Level(int& counter) : depth(counter) { ++depth; }
        ~Level() { --depth; }
        Level(const Level&) = delete;
        Level& operator=(const Level&) = delete;

    private:
        int& depth;
    };

    struct Symbol {
        const wchar_t* text;
        Operator kind;
    };

    void Advance() {
        if (!*error) token = lexer.Next(error);
    }
    ExpressionPtr Fail(const wchar_t* message) {
        if (!*error) SetError(error, Error::Create(message));
        return nullptr;
    }
    // Returns null in each case, so callers can return its result directly. An earlier error is
    // kept. The position in the message counts from 1.
    ExpressionPtr Unexpected() {
        if (token.kind == Token::End) return Fail(L"Unexpected end of expression");
        if (!*error)
            SetError(error, Error::Create(L"Unexpected '%1' at position %2", lexer.Spelling(token).c_str(),
                                          std::to_wstring(token.position + 1).c_str()));
        return nullptr;
    }

    // False after an error, whatever the token is. So the Consume methods fail as well, and the
    // loops that depend on them end.
    bool Is(Token::Kind kind, const wchar_t* text) const {
        return !*error && token.kind == kind && token.text == text;
    }
    bool Consume(const wchar_t* symbol) {
        if (!Is(Token::Symbol, symbol)) return false;
        Advance();
        return true;
    }
    bool ConsumeWord(const wchar_t* word) {
        if (!Is(Token::Word, word)) return false;
        Advance();
        return true;
    }

    ExpressionPtr ParseChoice() {
        // Brackets, arguments, indices and branches all come through here, and the destructor of
        // `level` lowers the count on every return. The outermost call has depth 0, so 200 nested
        // brackets pass and 201 do not.
        const Level level(depth);
        if (depth > maxDepth) return Fail(L"Expression too deep");
        ExpressionPtr condition = ParseLogic(L"||", L"or", true);
        if (!condition || !Consume(L"?")) return condition;
        auto choice = std::make_unique<Choice>();
        choice->condition = std::move(condition);
        choice->whenTrue = ParseChoice();
        if (!choice->whenTrue) return nullptr;
        if (!Consume(L":")) return Unexpected();
        // The recursion groups choices to the right: a ? b : c ? d : e means a ? b : (c ? d : e).
        choice->whenFalse = ParseChoice();
        return choice->whenFalse ? std::move(choice) : nullptr;
    }

    ExpressionPtr ParseLogic(const wchar_t* symbol, const wchar_t* word, bool isOr) {
        // Each operand of "or" is a whole chain of "and", so a || b && c means a || (b && c).
        const auto parseOperand = [&] { return isOr ? ParseLogic(L"&&", L"and", false) : ParseEqual(); };
        ExpressionPtr first = parseOperand();
        // Without an operator the operand is returned as it is, so its value is not reduced to 0
        // or 1.
        if (!first || !(Is(Token::Symbol, symbol) || Is(Token::Word, word))) return first;
        auto logic = std::make_unique<Logic>();
        logic->decisiveValue = isOr;
        logic->operands.push_back(std::move(first));
        // The symbol and the word may be mixed in one chain.
        while (Consume(symbol) || ConsumeWord(word)) {
            logic->operands.push_back(parseOperand());
            if (!logic->operands.back()) return nullptr;
        }
        return logic;
    }

    // Parses one level of binary operators that bind equally tight; `parseOperand` reads the next
    // tighter level. If none of the symbols follows, the bare operand is returned without an extra
    // node.
    template <size_t count>
    ExpressionPtr ParseCalculation(const Symbol (&symbols)[count], ExpressionPtr (Parser::*parseOperand)()) {
        ExpressionPtr first = (this->*parseOperand)();
        std::unique_ptr<Calculation> calculation;
        // `first` is empty once it has moved into `calculation`, so both have to be tested. If the
        // first operand failed, both are null, and so is the result.
        while (first || calculation) {
            const Symbol* found = nullptr;
            for (const Symbol& symbol : symbols)
                if (Is(Token::Symbol, symbol.text)) found = &symbol;
            if (!found) break;
            Advance();
            ExpressionPtr operand = (this->*parseOperand)();
            if (!operand) return nullptr;
            if (!calculation) {
                calculation = std::make_unique<Calculation>();
                calculation->first = std::move(first);
            }
            calculation->links.push_back({found->kind, found->text, std::move(operand)});
        }
        return calculation ? std::move(calculation) : std::move(first);
    }

    ExpressionPtr ParseEqual() {
        static constexpr Symbol symbols[] = {{L"==", Operator::Equal},
                                             {L"=", Operator::Equal},
                                             {L"!=", Operator::NotEqual},
                                             {L"<>", Operator::NotEqual}};
        return ParseCalculation(symbols, &Parser::ParseOrder);
    }
    // Orderings can be chained like sums: 3 > 2 > 1 means (3 > 2) > 1, which is 1 > 1 and gives 0.
    ExpressionPtr ParseOrder() {
        static constexpr Symbol symbols[] = {{L"<", Operator::Less},
                                             {L"<=", Operator::LessEqual},
                                             {L">", Operator::Greater},
                                             {L">=", Operator::GreaterEqual}};
        return ParseCalculation(symbols, &Parser::ParseSum);
    }
    ExpressionPtr ParseSum() {
        static constexpr Symbol symbols[] = {{L"+", Operator::Add}, {L"-", Operator::Subtract}};
        return ParseCalculation(symbols, &Parser::ParseProduct);
    }
    ExpressionPtr ParseProduct() {
        static constexpr Symbol symbols[] = {
            {L"*", Operator::Multiply}, {L"/", Operator::Divide}, {L"%", Operator::Remainder}};
        return ParseCalculation(symbols, &Parser::ParseSign);
    }

    ExpressionPtr ParseSign() {
        // Signs bind tighter than binary operators but looser than members: "not a == b" means
        // (not a) == b, and -a.b negates a.b.
        const wchar_t sign = ConsumeWord(L"not") || Consume(L"!") ? L'!'
                             : Consume(L"-")                      ? L'-'
                             : Consume(L"+")                      ? L'+'
                                                                  : L'\0';
        if (!sign) return ParseMembers();
        // A row of signs such as "- - - 1" recurses without passing through ParseChoice, so it has
        // to be counted here.
        const Level level(depth);
        if (depth > maxDepth) return Fail(L"Expression too deep");
        auto expression = std::make_unique<Sign>();
        expression->sign = sign;
        expression->operand = ParseSign();
        return expression->operand ? std::move(expression) : nullptr;
    }

    ExpressionPtr ParseMembers() {
        ExpressionPtr first = ParseValue();
        if (!first || !(Is(Token::Symbol, L".") || Is(Token::Symbol, L"["))) return first;
        auto chain = std::make_unique<MemberChain>();
        chain->first = std::move(first);
        for (;;) {
            MemberChain::Link link;
            if (Consume(L".")) {
                if (!ParseCall(link.call)) return nullptr;
            } else if (Consume(L"[")) {
                link.index = ParseChoice();
                if (!link.index) return nullptr;
                if (!Consume(L"]")) return Unexpected();
            } else {
                // Consume also fails after an error, so the normal end of the chain has to be told
                // apart from a failed read.
                return *error ? nullptr : std::move(chain);
            }
            chain->links.push_back(std::move(link));
        }
    }

    ExpressionPtr ParseValue() {
        if (*error) return nullptr;
        // The value is made before ConsumeConstant advances, because Advance replaces the token it
        // is made from.
        if (token.kind == Token::Number) return ConsumeConstant(ReadNumber());
        if (token.kind == Token::Text) return ConsumeConstant(Value(new ObjectString(token.text.c_str())));
        // Truth values have no type of their own: true is the integer 1, and false is 0.
        if (Is(Token::Word, L"true") || Is(Token::Word, L"false"))
            return ConsumeConstant(Value(new ObjectInt(token.text == L"true")));
        if (Is(Token::Word, L"null")) return ConsumeConstant(Value(new ObjectNull));
        if (Consume(L"(")) {
            ExpressionPtr inner = ParseChoice();
            return inner && !Consume(L")") ? Unexpected() : std::move(inner);
        }
        if (Consume(L"[")) {
            auto array = std::make_unique<Array>();
            return ParseList(L"]", array->items) ? std::move(array) : nullptr;
        }
        // What remains has to start with a name. ParseCall reports any other token, such as the
        // closing bracket in "()".
        auto call = std::make_unique<GlobalCall>();
        return ParseCall(call->call) ? std::move(call) : nullptr;
    }

    ExpressionPtr ConsumeConstant(Value value) {
        Advance();
        return *error ? nullptr : std::make_unique<Constant>(std::move(value));
    }

    Value ReadNumber() const {
        const wchar_t* const text = token.text.c_str();
        if (token.text.starts_with(L"0x")) {
            double large = 0;
            for (const wchar_t c : token.text.substr(2)) large = large * 16 + ReadHexDigit(c);
            // Up to 32 bits the digits are taken as a bit pattern: 0xFFFFFFFF is the integer -1.
            // Larger numbers become doubles, so 0x100000000 is 4294967296.
            if (large > 0xFFFFFFFFu) return Value(new ObjectDouble(large));
            return Value(new ObjectInt(static_cast<int>(static_cast<uint32_t>(large))));
        }
        const double number = TmsKernel::ReadDouble(text);
        // The notation decides the type: 2 is an integer, while 2.0 and 2e3 are doubles. A whole
        // number that is too large for an int, such as 3000000000, becomes a double in MakeNumber.
        const bool isWhole = token.text.find_first_of(L".e") == std::wstring::npos;
        return isWhole ? MakeNumber(number) : Value(new ObjectDouble(number));
    }
    static int ReadHexDigit(wchar_t digit) {
        const wchar_t text[] = {digit, 0};
        return TmsKernel::ReadLong(text, nullptr, 16);
    }

    bool ParseCall(Call& call) {
        if (*error) return false;
        // Unexpected returns null, so the comparison is false and only turns the result into a
        // bool.
        if (token.kind != Token::Name && token.kind != Token::QuotedName) return Unexpected() != nullptr;
        call.name = token.text;
        call.isQuoted = token.kind == Token::QuotedName;
        Advance();
        return Consume(L"(") ? ParseList(L")", call.arguments) : !*error;
    }

    // Reads the items of a list and its closing bracket. The opening bracket was read already.
    bool ParseList(const wchar_t* closing, std::vector<ExpressionPtr>& items) {
        // An empty list is fine, but a comma must be followed by an item: in "[1, ]" ParseChoice
        // finds the bracket and fails.
        if (Consume(closing)) return !*error;
        do {
            items.push_back(ParseChoice());
            if (!items.back()) return false;
        } while (Consume(L","));
        // Consume succeeds even if reading the token after the bracket fails, hence the check of
        // the error.
        return Consume(closing) ? !*error : Unexpected() != nullptr;
    }

    Lexer lexer;
    Token token;
    IError** error;
    int depth = -1;  // the outermost expression does not count
};

// Reference-counted, since its own evaluation may cause its release.
class Query : public IQueryElement {
public:
    // `parsed` must not be null, since GetExpression dereferences it unchecked.
    explicit Query(ExpressionPtr parsed) : expression(std::move(parsed)) {}
    void Release() override {
        if (--references == 0) delete this;
    }
    void AddRef() { ++references; }
    const Expression& GetExpression() const { return *expression; }

private:
    std::atomic<int> references = 1;
    ExpressionPtr expression;
};

}  // namespace

QueryEngine::~QueryEngine() {
    if (global) global->Release();
}

// The new reference is taken before the old one is given up, since both may belong to the same
// object. `global` is already replaced when Release runs.
void QueryEngine::SetGlobal(IObject* object) {
    if (object) object->AddRef();
    if (IObject* const old = std::exchange(global, object)) old->Release();
}

IQueryElement* QueryEngine::ParseQuery(const wchar_t* text, IError** error) {
    // The parser needs a pointer that starts as null, but `error` may be null or set already.
    // SetError then passes the message on or releases it. A null text is parsed as an empty one,
    // which is an error.
    IError* first = nullptr;
    ExpressionPtr expression = Parser(text ? text : L"", &first).Parse();
    if (!first) return new Query(std::move(expression));
    SetError(error, first);
    return nullptr;
}

IObject* QueryEngine::Evaluate(IQueryElement* query, IError** error) {
    if (!query) return nullptr;
    // The cast is not checked, so `query` has to come from ParseQuery.
    auto* const evaluated = static_cast<Query*>(query);
    // With this extra reference the nodes stay alive if a called function releases the query.
    // `held` gives it back on every way out.
    evaluated->AddRef();
    const std::unique_ptr<Query, void (*)(Query*)> held(evaluated, [](Query* done) { done->Release(); });
    // Holds the global object even if a function calls SetGlobal in the meantime. If none was set,
    // a temporary one still offers the built-in functions.
    const Value root = global ? Value::Share(global) : Value(new ObjectGlobal);
    return evaluated->GetExpression().Evaluate({*this, root.Get(), error}).Detach();
}

}  // namespace TmsXPR
