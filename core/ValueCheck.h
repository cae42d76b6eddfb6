#pragma once

#include "binding/BaseBind.h"
#include "platform/xml.h"

class IControlFactory;
class IDataSource;

namespace Framework {

// Logs the value of an attribute if it cannot be read as the type of the attribute, or is out of range.
// `mark` is "?" for attributes that are true or false, "#" for whole numbers, otherwise 0. `control` may be
// null.
void CheckValue(const WXmlNode& element, const TmsStringT<wchar_t>& attribute, wchar_t mark,
                IControlFactory* control);

// Logs if a property of a data source does not fit the attribute that is bound to it. `standard` is the
// default bind of that attribute.
void CheckProperty(IDataSource& source, const TmsStringT<wchar_t>& path, BindTypeEnum bindType,
                   const IBaseBind& standard);

}  // namespace Framework
