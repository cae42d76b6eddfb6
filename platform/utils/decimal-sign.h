#pragma once

namespace TmsUtl {

// The decimal sign that fields show. It depends on the user's region, or, if that is unknown, on the language
// of the interface. Fields accept a point as well. Stored numbers always have a point.
wchar_t& DecimalSign();

}  // namespace TmsUtl
