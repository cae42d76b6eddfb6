#pragma once

namespace TmsUtl {

// The decimal sign that fields show: that of the user's region, else of the interface's language. Fields
// accept a point as well. Stored numbers always have a point.
wchar_t& DecimalSign();

}  // namespace TmsUtl
