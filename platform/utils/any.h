#pragma once
// Holds a value of any type. Two such values can be compared.

#include <concepts>
#include <memory>
#include <tuple>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

namespace TmsUtils {

// Whether values of type T can be compared. Vectors and tuples need their own cases, because they declare
// "==" even if their elements have none.
template <class T>
    struct IsComparable : std::bool_constant < requires(const T& a, const T& b) {
    { a == b } -> std::convertible_to<bool>;
} > {};
template <class T>
struct IsComparable<std::vector<T>> : IsComparable<T> {};
template <class... T>
struct IsComparable<std::tuple<T...>> : std::conjunction<IsComparable<T>...> {};

class Any {
public:
    Any() = default;
    template <class T>
    requires(!std::is_same_v<std::remove_cvref_t<T>, Any>) Any(T&& value)
        : holder(std::make_shared<const Holder<std::decay_t<T>>>(std::forward<T>(value))) {}

    bool IsEmpty() const { return !holder; }
    const std::type_info& GetType() const { return holder ? holder->GetType() : typeid(void); }

    // Returns null if the value has another type or is empty. `Get` throws std::bad_cast instead.
    template <class T>
    const T* TryGet() const {
        return holder && holder->GetType() == typeid(T) ? &static_cast<const Holder<T>&>(*holder).value
                                                        : nullptr;
    }
    template <class T>
    const T& Get() const {
        if (const T* value = TryGet<T>()) return *value;
        throw std::bad_cast();
    }

    // Equal: both empty, or the same type with equal values. Types without a comparison are never equal.
    friend bool operator==(const Any& a, const Any& b) {
        if (!a.holder || !b.holder) return a.holder == b.holder;
        return a.holder->GetType() == b.holder->GetType() && a.holder->IsEqual(*b.holder);
    }
    friend bool operator<(const Any& a, const Any& b) { return a.Get<int>() < b.Get<int>(); }

private:
    struct Base {
        virtual ~Base() = default;
        virtual const std::type_info& GetType() const = 0;
        virtual bool IsEqual(const Base& other) const = 0;
    };
    template <class T>
    struct Holder : Base {
        template <class V>
        explicit Holder(V&& v) : value(std::forward<V>(v)) {}
        const std::type_info& GetType() const override { return typeid(T); }
        bool IsEqual([[maybe_unused]] const Base& other) const override {
            if constexpr (IsComparable<T>::value) return value == static_cast<const Holder&>(other).value;
            return false;
        }
        T value;
    };

    std::shared_ptr<const Base> holder;  // never changed, so copies share it
};

}  // namespace TmsUtils
