#pragma once

#include "binding/BaseBind.h"
#include "platform/xml.h"

class IControlFactory;
class IDataSource;

namespace Framework {

// Names in the log what is written in an attribute and cannot be meant: its type cannot read it, or it lies
// outside what the element accepts. `mark` is "?" for true or false, "#" for a number; `control` may be null.
void CheckValue(const WXmlNode& element, const TmsStringT<wchar_t>& attribute, wchar_t mark,
                IControlFactory* control);

// The same for a property that is bound where `standard` stands by default.
void CheckProperty(IDataSource& source, const TmsStringT<wchar_t>& path, BindTypeEnum bindType,
                   const IBaseBind& standard);

}  // namespace Framework
