#pragma once
// For the sources of this folder: errors, operators, and a smart pointer for values.

#include "platform/xpr.h"

#include <utility>

namespace TmsXPR::Detail {

// A smart pointer that owns one reference to an object.
class Value {
public:
    Value() = default;
    explicit Value(IObject* counted) : object(counted) {}  // takes over the reference
    Value(Value&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
    Value& operator=(Value&& other) noexcept {
        std::swap(object, other.object);
        return *this;
    }
    ~Value() {
        if (object) object->Release();
    }
    static Value Share(IObject* object) {
        if (object) object->AddRef();
        return Value(object);
    }
    explicit operator bool() const { return object; }
    IObject* operator->() const { return object; }
    IObject* Get() const { return object; }
    IObject* Detach() { return std::exchange(object, nullptr); }

private:
    IObject* object = nullptr;
};

// Stores the error if the caller wants one and there is none yet, else releases it.
void SetError(IError** error, IError* made);

enum class Operator {
    Add,
    Subtract,
    Multiply,
    Divide,
    Remainder,
    Equal,
    NotEqual,
    Less,
    LessEqual,
    Greater,
    GreaterEqual
};

bool IsTrue(IObject* object);
// Applies the operator. Null: there was an error. `symbol`: the operator as it is written, for error
// messages.
Value Calculate(Operator kind, const wchar_t* symbol, IObject* left, IObject* right, IError** error);
Value ToNumber(IObject* object, const wchar_t* symbol, IError** error);
Value MakeNumber(double number);  // an integer if the number is whole and fits

}  // namespace TmsXPR::Detail
