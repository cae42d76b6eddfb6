/*
 * Turns a function call from a binding text into a bind whose arguments are binds too, so nested
 * calls form a tree in which each function owns its arguments. `ParseArguments` has to succeed
 * first, because the methods that use the arguments dereference them without a null check. Values
 * then flow from the arguments through `Compute` to the reader, and listeners are passed down to
 * the arguments that can change. The function itself stores neither values nor listeners.
 */
#pragma once

#include <memory>
#include <tuple>
#include <utility>

#include "binding/BindParser.h"
#include "binding/ValueTypes.h"

namespace Framework {

// Base of the functions in binding texts, such as *Not(...). By default, `Read` reads all arguments in order
// and passes their values to `Compute`.
template <class R, class... Args>
class __attribute__((visibility("hidden"))) Bind_Function : public IDataBind<R> {
public:
    const runtime_type_base& GetValueType() const override { return TypeOf<R>(); }
    BindTypeEnum GetBindType() const override { return OneWay; }
    // Returns the update type of the first argument that can change.
    UpdateTypeEnum GetUpdateType() const override {
        // The fold runs from left to right: arguments with NoUpdate, Timer and Immediate give
        // Timer. If no argument can change, the result stays NoUpdate, and an enclosing function
        // then skips this one when it passes on listeners.
        UpdateTypeEnum type = NoUpdate;
        std::apply(
            [&](auto&... argument) { ((type = type == NoUpdate ? argument->GetUpdateType() : type), ...); },
            arguments);
        return type;
    }
    void AddListener(const BindListener& listener) override {
        ForEachChangingArgument([&](IBaseDataBind& argument) { argument.AddListener(listener); });
    }
    void RemoveListener(const BindListener& listener) override {
        ForEachChangingArgument([&](IBaseDataBind& argument) { argument.RemoveListener(listener); });
    }
    void Connect(BindParseContext*) override {}
    void Read(R& value) override {
        value = [this]<size_t... I>(std::index_sequence<I...>) {
            // The values start out zero or empty, which is what `Compute` gets for an argument
            // whose `Read` stores nothing.
            std::tuple<Args...> values{};
            (Arg<I>().Read(std::get<I>(values)), ...);
            return Compute(std::get<I>(values)...);
        }
        (std::index_sequence_for<Args...>());
    }
    void Write(const R&) override {}

    bool ParseArguments(BindParseContext& context, const wchar_t*& cursor) {
        return ParseFrom<0>(context, cursor);
    }

protected:
    virtual R Compute(const Args&... values) = 0;

    template <size_t I>
    auto& Arg() const {
        return *std::get<I>(arguments);
    }
    template <size_t I>
    auto ReadArg() const {
        // Reads a single argument, so an override of `Read` can leave out the arguments that it
        // does not need.
        std::tuple_element_t<I, std::tuple<Args...>> value{};
        Arg<I>().Read(value);
        return value;
    }
    template <size_t I, class T>
    void WriteArg(const T& value) const {
        // A value for an argument that is not TwoWay is dropped silently.
        if (Arg<I>().GetBindType() == TwoWay) Arg<I>().Write(value);
    }

    std::tuple<std::unique_ptr<IDataBind<Args>>...> arguments;

private:
    template <size_t I>
    bool ParseFrom(BindParseContext& context, const wchar_t*& cursor) {
        if constexpr (I == sizeof...(Args))
            return true;
        else {
            using Arg = std::tuple_element_t<I, std::tuple<Args...>>;
            if (I > 0 && !SkipArgumentSeparator(cursor)) return false;
            IDataBind<Arg>* argument = nullptr;
            const bool parsed = ParseBindValue<Arg>(context, cursor, argument, false);
            // Takes ownership before the result is checked, since a failed parse may leave a bind
            // too.
            std::get<I>(arguments).reset(argument);
            return parsed && ParseFrom<I + 1>(context, cursor);
        }
    }
    template <class F>
    void ForEachChangingArgument(F&& use) {
        std::apply(
            [&](auto&... argument) {
                ((argument->GetUpdateType() != NoUpdate ? use(*argument) : void()), ...);
            },
            arguments);
    }
};

template <class R, class A>
using Bind_UnaryFn = Bind_Function<R, A>;
template <class R, class A, class B>
using Bind_BinaryFn = Bind_Function<R, A, B>;
template <class R, class A, class B, class C>
using Bind_TernaryFn = Bind_Function<R, A, B, C>;

}  // namespace Framework
