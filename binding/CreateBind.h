#pragma once

#include "binding/IDataBind.h"
#include "platform/xml.h"

class BindingTracker;
class IDataContext;

namespace Framework {

class IEventBind;

// The bind for a binding text, owned by the caller; null when nothing could be built. Exists for the 23 value
// types of control properties.
template <class T>
IDataBind<T>* CreateDataBind(IDataContext* context, const wchar_t* text);

// `maker` makes an empty event bind of the wanted signature.
IEventBind* CreateEventBind(IDataContext* context, const wchar_t* text,
                            TmsUtils::Delegate<IEventBind*()> maker);

// Calls the method that a "*Bind(" text names, at once, and reports it; false for any other text. The log
// tells the element and its attribute when there is no such method.
bool InvokeBindExpression(IDataContext* context, const wchar_t* text, BindingTracker& tracker,
                          const WXmlNode& element = {}, const TmsStringT<wchar_t>& attribute = {});

}  // namespace Framework
