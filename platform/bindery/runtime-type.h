#pragma once

#include <source_location>
#include <string_view>
#include <type_traits>

// Describes a type or a signature. There is one object for each, so that types can be compared by address. It
// can be used before any constructor has run, and references to it stay valid. It has no virtual functions:
// otherwise the loader would look up several symbols for each object at every start.
class runtime_type_base {
public:
    bool IsNotSameType(const runtime_type_base& other) const { return !IsSameType(other); }
    bool IsSameType(const runtime_type_base& other) const { return this == &other; }
    bool IsConst() const { return plain != nullptr; }
    bool IsFunction() const { return isFunction; }
    // Returns the type without const.
    const runtime_type_base& GetPlainType() const { return plain ? *plain : *this; }
    std::string_view GetName() const {  // as written in source code
        std::string_view name = description;
        name.remove_prefix(name.find("F = ") + 4);
        return name.substr(0, name.rfind(']'));
    }

protected:
    constexpr runtime_type_base(bool isFunction, const runtime_type_base* plain, const char* description)
        : plain(plain), description(description), isFunction(isFunction) {}
    ~runtime_type_base() = default;  // trivial, so that nothing is registered for the end of the process

private:
    const runtime_type_base* plain;  // the type without const; null: this one is not const
    const char* description;         // ends with "[with F = int]" or the like
    bool isFunction;
};

template <class F>
class runtime_type final : public runtime_type_base {
public:
    constexpr runtime_type() : runtime_type_base(std::is_function_v<F>, Plain(), Describe()) {}

    static const runtime_type instance;

private:
    static constexpr const runtime_type_base* Plain() {
        if constexpr (std::is_const_v<F>)
            return &runtime_type<std::remove_const_t<F>>::instance;
        else
            return nullptr;
    }
    static constexpr const char* Describe() { return std::source_location::current().function_name(); }
};
template <class F>
constinit inline const runtime_type<F> runtime_type<F>::instance{};

template <class F>
const runtime_type_base& TypeOf() {
    return runtime_type<F>::instance;
}
