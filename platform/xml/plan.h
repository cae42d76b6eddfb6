#pragma once
// Paths, taken apart into steps as far as they can be followed without libxml2's engine.

#include <array>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace TmsXml::Detail {

struct Predicate {
    enum Kind { Equals, Exists, Position, Names } kind;
    std::string_view attribute, value;  // of names: "self::a or self::b"
    int position = 0;
};

struct Step {
    enum Axis { Child, Descendant, Attribute } axis;
    std::string_view name;  // "*" is any
    size_t firstPredicate = 0, endPredicate = 0;
    bool countsPositions = false;
};

inline constexpr std::string_view kSelf = "self::";

// The part of a path that needs no engine.
struct Plan {
    std::vector<Step> steps;
    std::vector<Predicate> predicates;
    bool isAbsolute = false;
    int upwards = 0;        // leading ".."
    std::string_view rest;  // begins with its "/"
};
void ReadPlan(std::string_view path, Plan& plan);  // which keeps its memory

// A union, comparison or calculation must be left whole to the engine; steps may be taken one by one.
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
// slashes of "//" and before a leading one.
std::vector<std::string_view> SplitSteps(std::string_view path);

// What a new element must carry to be found by this step: "name[@a='x'][@b='y']".
struct PlainStep {
    std::string name;  // empty: not a plain step
    std::vector<std::pair<std::string, std::string>> attributes;
};
PlainStep ParsePlainStep(std::string_view step);

}  // namespace TmsXml::Detail
