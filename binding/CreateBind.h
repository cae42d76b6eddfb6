#pragma once

#include "binding/IDataBind.h"
#include "platform/xml.h"

class BindingTracker;
class IDataContext;

namespace Framework {

class IEventBind;

// Creates the bind that a binding text describes; the caller owns it. Null: no bind could be created from the
// text. May throw, for instance if a data source is missing. Instantiated for FOR_CONTROL_VALUE_TYPES.
template <class T>
IDataBind<T>* CreateDataBind(IDataContext* context, const wchar_t* text);

// Creates the event bind that a binding text describes; the caller owns it. Null: no bind could be created.
// May throw like `CreateDataBind`. `maker` makes an empty event bind of the wanted signature.
IEventBind* CreateEventBind(IDataContext* context, const wchar_t* text,
                            TmsUtils::Delegate<IEventBind*()> maker);

// Calls the method that a "*Bind(...)" text names, and reports the call to `tracker`. False: the text is no
// such binding. Throws if the data source is missing or the method throws. If there is no such method, the
// log names `element` and `attribute`.
bool InvokeBindExpression(IDataContext* context, const wchar_t* text, BindingTracker& tracker,
                          const WXmlNode& element = {}, const TmsStringT<wchar_t>& attribute = {});

}  // namespace Framework
