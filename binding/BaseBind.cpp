/*
 * Joins the context name, data source name and path of a bind with "::", skipping placeholders and
 * an empty source or path.
 */
#include "binding/BaseBind.h"

namespace Framework {

TmsStringT<wchar_t> IBaseBind::Describe() const {
    TmsStringT<wchar_t> description;
    if (contextName != kNullData) description = contextName;
    if (!dataSourceName.IsEmpty() && dataSourceName != kNullData) description += L"::" + dataSourceName;
    if (!path.IsEmpty() && path != kNullPath) description += L"::" + path;
    return description;
}

}  // namespace Framework
