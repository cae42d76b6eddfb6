#pragma once
// Callables: Delegate can be compared, function_view refers to a callable without owning it.

#include <compare>
#include <cstdint>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

namespace TmsUtils {

// The object and the function of a delegate, without the signature.
struct DelegateMemento {
    void* object = nullptr;
    void (*function)() = nullptr;

    explicit operator bool() const { return object || function; }
    bool operator==(const DelegateMemento&) const = default;
    friend bool operator<(const DelegateMemento& a, const DelegateMemento& b) {
        if (a.object != b.object) return std::less<void*>()(a.object, b.object);
        return std::less<void (*)()>()(a.function, b.function);
    }
};

template <class F>
class Delegate;

// An object, and a plain function that gets it as the first argument. Delegates that MakeDelegate makes of
// the same object and member function are equal, even if they were made in different libraries.
template <class R, class... A>
class Delegate<R(A...)> {
public:
    using Function = R (*)(void*, A...);

    Delegate() = default;
    Delegate(std::nullptr_t) {}
    Delegate(void* object, Function function) : object(object), function(function) {}
    explicit Delegate(const DelegateMemento& memento)
        : object(memento.object), function(reinterpret_cast<Function>(memento.function)) {}

    R operator()(A... arguments) const { return function(object, std::forward<A>(arguments)...); }
    explicit operator bool() const { return object || function; }
    operator DelegateMemento() const { return {object, reinterpret_cast<void (*)()>(function)}; }
    void* GetObject() const { return object; }
    bool operator==(const Delegate&) const = default;
    friend bool operator<(const Delegate& a, const Delegate& b) {
        return DelegateMemento(a) < DelegateMemento(b);
    }

private:
    void* object = nullptr;
    Function function = nullptr;
};
template <class R, class... A>
class Delegate<R (*)(A...)> : public Delegate<R(A...)> {
public:
    using Delegate<R(A...)>::Delegate;
    Delegate(const Delegate<R(A...)>& other) : Delegate<R(A...)>(other) {}
};

namespace Detail {
template <auto member>
struct MemberThunk;
template <class C, class R, class... A, R (C::*member)(A...)>
struct MemberThunk<member> {
    using Class = C;
    using Result = Delegate<R(A...)>;
    static R Call(void* object, A... arguments) {
        return (static_cast<C*>(object)->*member)(std::forward<A>(arguments)...);
    }
    // Each shared library has its own copy of `Call`, at an address of its own. Delegates take the address
    // from this variable instead, which all libraries share. Otherwise delegates of the same member function
    // would not be equal if they were made in different libraries.
    inline static R (*function)(void*, A...) = &Call;
};
template <class C, class R, class... A, R (C::*member)(A...) const>
struct MemberThunk<member> {
    using Class = const C;
    using Result = Delegate<R(A...)>;
    static R Call(void* object, A... arguments) {
        return (static_cast<const C*>(object)->*member)(std::forward<A>(arguments)...);
    }
    inline static R (*function)(void*, A...) = &Call;
};
template <class C, class R, class... A, R (C::*member)(A...) noexcept>
struct MemberThunk<member> : MemberThunk<static_cast<R (C::*)(A...)>(member)> {};
}  // namespace Detail

// Makes a delegate that calls `member` of the object. If `Derived::F` overrides `Base::F`, the delegates for
// `&Base::F` and `&Derived::F` are not equal, although both call `Derived::F`.
template <auto member>
auto MakeDelegate(typename Detail::MemberThunk<member>::Class* object) {
    using Thunk = Detail::MemberThunk<member>;
    return typename Thunk::Result(const_cast<std::remove_const_t<typename Thunk::Class>*>(object),
                                  Thunk::function);
}

// For parameters: refers to a callable without owning it. The caller keeps it alive during the call.
template <class F>
class function_view;
template <class R, class... A>
class function_view<R(A...)> {
public:
    template <class F>
    requires(!std::is_same_v<std::remove_cvref_t<F>, function_view> && std::is_invocable_r_v<R, F&, A...>)
        function_view(F&& callable)
        : object(const_cast<void*>(static_cast<const void*>(std::addressof(callable)))),
          function([](void* object, A... arguments) -> R {
              return static_cast<R>(
                  (*static_cast<std::remove_reference_t<F>*>(object))(std::forward<A>(arguments)...));
          }) {}

    R operator()(A... arguments) const { return function(object, std::forward<A>(arguments)...); }

private:
    void* object;
    R (*function)(void*, A...);
};

}  // namespace TmsUtils

template <>
struct std::hash<TmsUtils::DelegateMemento> {
    size_t operator()(const TmsUtils::DelegateMemento& delegate) const noexcept {
        return (reinterpret_cast<uintptr_t>(delegate.object) >> 3) * 0x9E3779B97F4A7C15u ^
               reinterpret_cast<uintptr_t>(delegate.function);
    }
};
