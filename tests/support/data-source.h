/*
 * Looks up an accessor or method by name and type, checks that it was found, then calls it.
 */
#pragma once
// Reads and writes properties and calls methods by name, as bindings in UI documents do.

#include <gtest/gtest.h>

#include "binding/PropertyAccessors.h"
#include "platform/bindery/reflectable.h"
#include "platform/kernel/text.h"

template <class T>
T Read(IReflectable& source, const wchar_t* name) {
    const auto getter = Framework::FindPropertyGetter<T>(source, name).plain;
    EXPECT_TRUE(getter) << TmsPlatform::ToUtf8(name);
    // EXPECT_TRUE doesn't leave the function, so a missing getter yields T().
    return getter ? getter() : T();
}
template <class T>
void Write(IReflectable& source, const wchar_t* name, const T& value) {
    const auto setter = Framework::FindPropertySetter<T>(source, name).plain;
    // ASSERT_TRUE returns from this function only; the calling test goes on.
    ASSERT_TRUE(setter) << TmsPlatform::ToUtf8(name);
    setter(value);
}
inline void Call(IReflectable& source, const wchar_t* name) {
    const TmsUtils::Delegate<void()> method{source.GetDelegateMemento(name, TypeOf<void()>())};
    ASSERT_TRUE(method) << TmsPlatform::ToUtf8(name);
    method();
}
