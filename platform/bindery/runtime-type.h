#pragma once

#include <type_traits>

// Describes a type or a signature, so that accessors are found by exactly the right one. One object a type,
// usable before any constructor has run; references to it may be kept.
class runtime_type_base {
public:
    virtual bool IsNotSameType(const runtime_type_base& other) const { return !IsSameType(other); }
    virtual bool IsSameType(const runtime_type_base& other) const { return this == &other; }
    virtual bool IsConst() const = 0;
    virtual bool IsFunction() const = 0;
    virtual const runtime_type_base& GetPlainType() const = 0;  // without const

protected:
    constexpr runtime_type_base() = default;
    ~runtime_type_base() = default;  // none is ever destroyed, and a start need not prepare for it
};

template <class F>
class runtime_type final : public runtime_type_base {
public:
    constexpr runtime_type() = default;
    bool IsConst() const override { return std::is_const_v<F>; }
    bool IsFunction() const override { return std::is_function_v<F>; }
    const runtime_type_base& GetPlainType() const override;

    static const runtime_type instance;
};
template <class F>
constinit inline const runtime_type<F> runtime_type<F>::instance{};

template <class F>
const runtime_type_base& TypeOf() {
    return runtime_type<F>::instance;
}
template <class F>
const runtime_type_base& runtime_type<F>::GetPlainType() const {
    return runtime_type<std::remove_const_t<F>>::instance;
}
