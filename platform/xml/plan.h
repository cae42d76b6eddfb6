#pragma once
// Splits a path into steps, as far as it can be followed without libxml2's XPath engine.

#include <array>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace TmsXml::Detail {

struct Predicate {
    enum Kind { Equals, Exists, Position, Names } kind;
    // The attribute and value of a condition like [@a='b']. If `kind` is Names, `value` is the whole
    // condition, like "self::a or self::b".
    std::string_view attribute, value;
    int position = 0;
};

struct Step {
    enum Axis { Child, Descendant, Attribute } axis;
    std::string_view name;  // "*" is any
    size_t firstPredicate = 0, endPredicate = 0;
    bool countsPositions = false;  // there is a predicate with a position
};

inline constexpr std::string_view kSelf = "self::";

// A path, split into the steps that need no XPath engine and the rest.
struct Plan {
    std::vector<Step> steps;
    std::vector<Predicate> predicates;
    bool isAbsolute = false;
    int upwards = 0;  // number of leading ".."
    // The rest of the path, which needs the XPath engine, or empty if there is no such rest. There are two
    // cases:
    // - If `steps` is not empty and IsOnlySteps(remainingPath) is true, the engine can continue from the
    // results of `steps`.
    // - Otherwise the engine cannot search the rest alone, and must search the whole path.
    std::string_view remainingPath;
};
void ReadPlan(std::string_view path, Plan& plan);  // reuses the memory of `plan`

// Whether the path only consists of steps. False: it has a union, comparison or calculation, which the XPath
// engine must evaluate as a whole.
bool IsOnlySteps(std::string_view path);

inline bool IsNameStart(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || (c & 0x80);
}
inline bool IsNameCharacter(char c) {
    static constexpr auto known = [] {
        std::array<bool, 256> list{};
        for (size_t i = 0; i < list.size(); ++i)
            list[i] = i >= 0x80 || (i >= 'a' && i <= 'z') || (i >= 'A' && i <= 'Z') ||
                      (i >= '0' && i <= '9') || i == '_' || i == '-' || i == '.';
        return list;
    }();
    return known[static_cast<unsigned char>(c)];
}

// The steps of a path, cut at slashes outside of predicates and texts. An empty step stands between the
// slashes of "//" and before a leading slash.
std::vector<std::string_view> SplitSteps(std::string_view path);

// The name and attributes that a new element needs to match a step like "name[@a='x'][@b='y']".
struct PlainStep {
    std::string name;  // empty: the step, such as "*", does not tell which element to create
    std::vector<std::pair<std::string, std::string>> attributes;
};
PlainStep ParsePlainStep(std::string_view step);

}  // namespace TmsXml::Detail
