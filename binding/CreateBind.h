#pragma once

#include "binding/IDataBind.h"

class IDataContext;

namespace Framework {

class IEventBind;

// The bind for a binding text, owned by the caller; null when nothing could be built. Exists for the 23 value types of
// control properties.
template <class T>
IDataBind<T>* CreateDataBind(IDataContext* context, const wchar_t* text);

// `maker` makes an empty event bind of the wanted signature.
IEventBind* CreateEventBind(IDataContext* context, const wchar_t* text, TmsUtils::Delegate<IEventBind*()> maker);

// Calls the method that an event text names, at once; false when there is none.
bool InvokeBindExpression(IDataContext* context, const wchar_t* text);

}  // namespace Framework
