/*
 * Cuts a path into steps and predicates from left to right and stops at the first thing it does
 * not understand. PlanReader does this for ReadPlan and ParsePlainStep: it moves `at` through the
 * trimmed path, adds a step to the plan once it is read completely, and keeps the unread rest in
 * `remainingPath`. Predicates of all steps share one vector, in which each step marks its range.
 * IsOnlySteps and SplitSteps build no plan; they scan characters and keep track of quotes and
 * brackets.
 */
#include "platform/xml/plan.h"

namespace TmsXml::Detail {

namespace {

bool IsBlank(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; }

class PlanReader {
public:
    PlanReader(std::string_view path, Plan& target, bool takesPrefixes = false)
        : text(path), plan(target), allowsPrefixes(takesPrefixes) {}

    void Read() {
        // The caller may pass a used plan, so everything from the last path has to be reset.
        // Clearing the vectors keeps their memory.
        plan.steps.clear();
        plan.predicates.clear();
        plan.isAbsolute = false;
        plan.upwards = 0;
        while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
        while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
        // Until something is read, the whole path is the rest, so an early return leaves it to the
        // XPath engine.
        plan.remainingPath = text;
        bool isDescendant = false;
        // Must be tried before the single slash, which would otherwise consume the first half of
        // "//".
        if (ConsumeTwice('/')) {
            plan.isAbsolute = isDescendant = true;
        } else if (Consume('/')) {
            plan.isAbsolute = true;
        } else if (!ReadLeadingDots(isDescendant)) {
            return;
        }
        // "/", "." and ".." are complete without a step. "//" is not, and keeps its text as the
        // rest.
        if (at == text.size() && !isDescendant) plan.remainingPath = {};
        while (at < text.size() && ReadStep(isDescendant)) {
            // Set before the slash is consumed, so the rest begins with it: "a/b[last()]" gives
            // the step "a" and the rest "/b[last()]". For the same reason "a/" keeps "/" and does
            // not pass as complete.
            plan.remainingPath = text.substr(at);
            if (plan.remainingPath.empty()) return;
            isDescendant = ConsumeTwice('/');
            if (!isDescendant) Consume('/');
        }
    }

private:
    bool Consume(char token) {
        if (at == text.size() || text[at] != token) return false;
        ++at;
        return true;
    }
    bool ConsumeTwice(char token) {
        if (at + 1 >= text.size() || text[at] != token || text[at + 1] != token) return false;
        at += 2;
        return true;
    }
    bool ConsumeAnd() {
        if (!text.substr(at).starts_with("and ")) return false;
        at += 4;
        return true;
    }
    bool IsAtStepEnd() const { return at == text.size() || text[at] == '/'; }

    // Reads the "." and ".." steps at the start of the path, and the slashes behind them. False: the XPath
    // engine has to evaluate the path, for instance ".=1" (a comparison) or "../" (invalid).
    bool ReadLeadingDots(bool& isDescendant) {
        // "../../a" counts two levels up and leaves "a" to ReadStep. "..//a" returns early with
        // `isDescendant` set, so that "a" becomes a descendant step.
        while (at < text.size() && text[at] == '.') {
            const bool isUp = ConsumeTwice('.');
            if (!isUp) Consume('.');
            if (!IsAtStepEnd()) return false;
            if (isUp) ++plan.upwards;
            plan.remainingPath = text.substr(at);
            isDescendant = ConsumeTwice('/');
            if (isDescendant) return true;
            if (Consume('/') && at == text.size()) return false;
        }
        return true;
    }

    // Returns an empty view if no name starts here, which callers treat as a failure. Bytes from
    // 0x80 count as name characters, so UTF-8 names stay whole.
    std::string_view ReadName() {
        const size_t start = at;
        if (at < text.size() && IsNameStart(text[at]))
            while (at < text.size() && (IsNameCharacter(text[at]) || (allowsPrefixes && text[at] == ':')))
                ++at;
        return text.substr(start, at - start);
    }

    bool ReadStep(bool isDescendant) {
        Step step{Consume('@') ? Step::Attribute : isDescendant ? Step::Descendant : Step::Child, {}};
        // "a//@id" ends the plan after "a", with "//@id" as the rest.
        if (step.axis == Step::Attribute && isDescendant) return false;
        step.name = Consume('*') ? "*" : ReadName();
        if (step.name.empty()) return false;
        step.firstPredicate = plan.predicates.size();
        if (step.axis != Step::Attribute)
            while (Consume('['))
                if (!ReadPredicate(step)) return DropPredicates(step);
        // Something other than a slash behind the step, as in "a|b" or "text()", means that it was
        // not understood. An attribute must be the last step, because nothing can be below it.
        if (!IsAtStepEnd() || (step.axis == Step::Attribute && at < text.size())) return DropPredicates(step);
        step.endPredicate = plan.predicates.size();
        plan.steps.push_back(step);
        return true;
    }

    bool DropPredicates(const Step& step) {
        // For "a[@b][last()]" the condition on "b" is already stored when the second one fails.
        // Without this, it would stay in the plan without a step.
        plan.predicates.resize(step.firstPredicate);
        return false;
    }

    void SkipBlanks() {
        while (at < text.size() && IsBlank(text[at])) ++at;
    }

    // Expects `at` on "self::". `end` remembers where the last name stopped, so "self::a or
    // self::b ]" is stored without the blank before the bracket.
    bool ReadNames() {
        const size_t start = at;
        size_t end = at;
        do {
            at += kSelf.size();
            if (ReadName().empty()) return false;
            end = at;
            SkipBlanks();
            if (text.substr(at).starts_with("or ")) at += 3;
        } while (text.substr(at).starts_with(kSelf));
        plan.predicates.push_back({Predicate::Names, {}, text.substr(start, end - start)});
        return true;
    }

    bool ReadPredicate(Step& step) {
        SkipBlanks();
        if (at < text.size() && text[at] >= '1' && text[at] <= '9') {
            int number = 0;
            // Stops after nine digits, so the number is at most 999999999 and fits an `int`. A
            // tenth digit is left over and fails at the "]" below. "[0]" does not get here, since
            // the first digit must be 1 to 9.
            for (; at < text.size() && text[at] >= '0' && text[at] <= '9' && number < 100000000; ++at)
                number = number * 10 + (text[at] - '0');
            SkipBlanks();
            plan.predicates.push_back({Predicate::Position, {}, {}, number});
            // FindIndexedStep and ParsePlainStep check this flag instead of looking through the
            // predicates.
            step.countsPositions = true;
            return Consume(']');
        }
        if (text.substr(at).starts_with(kSelf)) return ReadNames() && Consume(']');
        // Conditions joined by "and" become separate predicates, so "[@a='1' and @b]" is stored
        // like "[@a='1'][@b]". Other operators, such as "or" or "!=", fail at the "]" and leave
        // the step to the engine.
        do {
            SkipBlanks();
            if (!Consume('@')) return false;
            Predicate predicate{Predicate::Exists, ReadName(), {}};
            if (predicate.attribute.empty()) return false;
            SkipBlanks();
            if (Consume('=')) {
                SkipBlanks();
                predicate.kind = Predicate::Equals;
                const char quote = at < text.size() ? text[at] : 0;
                // Looks for the same kind of quote, so a value in double quotes may contain single
                // ones. At the end of the path `quote` is 0 and the condition fails.
                const size_t end =
                    quote == '\'' || quote == '"' ? text.find(quote, at + 1) : std::string_view::npos;
                if (end == std::string_view::npos) return false;
                predicate.value = text.substr(at + 1, end - at - 1);
                at = end + 1;
                SkipBlanks();
            }
            plan.predicates.push_back(predicate);
        } while (ConsumeAnd());
        return Consume(']');
    }

    std::string_view text;
    Plan& plan;
    // Whether names like "a:b" are read. False for searches, because only the XPath engine can find such
    // names.
    const bool allowsPrefixes;
    size_t at = 0;
};

}  // namespace

// Names and values in the plan are views into `path`, so its text must outlive them.
void ReadPlan(std::string_view path, Plan& plan) { PlanReader(path, plan).Read(); }

bool IsOnlySteps(std::string_view path) {
    int depth = 0;
    // `last` begins as a slash so that a leading "*" counts as a name.
    char quote = 0, last = '/';
    for (const char c : path) {
        if (quote) {
            if (c == quote) quote = 0;
        } else if (c == '\'' || c == '"') {
            quote = c;
        } else if (c == '[' || c == ']') {
            depth += c == '[' ? 1 : -1;
        } else if (depth == 0) {
            const bool isAnyName = c == '*' && (last == '/' || last == ':' || last == '@');
            if (!isAnyName && !IsNameCharacter(c) &&
                std::string_view("/.:@()").find(c) == std::string_view::npos)
                return false;
        }
        last = c;
    }
    // An unclosed bracket or quote also makes the answer false.
    return depth == 0 && !quote;
}

std::vector<std::string_view> SplitSteps(std::string_view path) {
    std::vector<std::string_view> steps;
    int depth = 0;
    char quote = 0;
    size_t start = 0;
    // "/a//b[c/d]" gives "", "a", "" and "b[c/d]": the slash in the predicate does not cut,
    // because `depth` is 1 there.
    for (size_t i = 0; i < path.size(); ++i) {
        const char c = path[i];
        if (quote) {
            if (c == quote) quote = 0;
        } else if (c == '\'' || c == '"') {
            quote = c;
        } else if (c == '[' || c == '(') {
            ++depth;
        } else if (c == ']' || c == ')') {
            --depth;
        } else if (c == '/' && depth == 0) {
            steps.push_back(path.substr(start, i - start));
            start = i + 1;
        }
    }
    // The last step has no slash behind it. So the result has at least one entry, even for an
    // empty path.
    steps.push_back(path.substr(start));
    return steps;
}

PlainStep ParsePlainStep(std::string_view step) {
    Plan plan;
    // Prefixes are allowed here, because the name is meant for a new element and not for a search.
    PlanReader(step, plan, true).Read();
    PlainStep result;
    const bool isSingle =
        plan.steps.size() == 1 && plan.remainingPath.empty() && !plan.isAbsolute && plan.upwards == 0;
    // An element made from a name and attributes cannot ensure a position like "[2]", and "*"
    // gives no name to use.
    if (!isSingle || plan.steps[0].axis != Step::Child || plan.steps[0].countsPositions ||
        plan.steps[0].name == "*")
        return {};
    // There is just one step, so all predicates of the plan belong to it. "item[@id='7'][@new]"
    // gives the name "item" and the attributes id="7" and new="", because a condition without a
    // value leaves `value` empty.
    for (const Predicate& predicate : plan.predicates) {
        if (predicate.kind == Predicate::Names) return {};
        result.attributes.emplace_back(predicate.attribute, predicate.value);
    }
    result.name = plan.steps[0].name;
    return result;
}

}  // namespace TmsXml::Detail
