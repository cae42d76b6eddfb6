#pragma once
// Lists the value types of binds. Source files instantiate their templates for each of them.

#include "binding/DropData.h"
#include "binding/IDataBind.h"
#include "binding/List.h"
#include "binding/PlaceholderContentData.h"
#include "platform/bindery/data-source.h"
#include "platform/glazier/images.h"
#include "platform/ole/values.h"
#include "platform/utils/any.h"
#include "platform/utils/units.h"
#include "platform/xml.h"

class IDataContext;
class WBindCollection;

namespace Framework {
using PlaceholderList = WCmnUI_BaseList<WCmnUI_PlaceholderContentData>;
using DispatchPtr = TmsUtils::comlike_ptr<IDispatch>;
}  // namespace Framework

#define FOR_CONTROL_VALUE_TYPES(X) \
    X(int)                         \
    X(unsigned int)                \
    X(unsigned long)               \
    X(long long)                   \
    X(unsigned long long)          \
    X(double)                      \
    X(TmsStringT<wchar_t>)         \
    X(WCmnUI_Guid)                 \
    X(CSize)                       \
    X(CPoint)                      \
    X(CRect)                       \
    X(WXmlNode)                    \
    X(WXmlDoc)                     \
    X(WUnitValuePair)              \
    X(TmsUtils::Any)               \
    X(Framework::DispatchPtr)      \
    X(Framework::DropDataPtr)      \
    X(Framework::ImageList)        \
    X(WCmnUI_ListItem)             \
    X(WCmnUI_List)                 \
    X(Framework::PlaceholderList)  \
    X(IDataContext*)               \
    X(WBindCollection*)

// All value types, including those that only occur as arguments of functions in binding texts.
#define FOR_ALL_VALUE_TYPES(X) \
    FOR_CONTROL_VALUE_TYPES(X) \
    X(bool)                    \
    X(IDataSource*)            \
    X(Framework::BindTypeEnum) \
    X(Framework::UpdateTypeEnum)

namespace Framework {

// Whether T only occurs as an argument of functions in binding texts: no control has a property of this type.
template <class T>
inline constexpr bool kIsArgumentOnly = std::is_same_v<T, bool> || std::is_same_v<T, IDataSource*> ||
                                        std::is_same_v<T, BindTypeEnum> || std::is_same_v<T, UpdateTypeEnum>;

}  // namespace Framework
