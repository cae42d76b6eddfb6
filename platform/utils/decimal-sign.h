#pragma once

namespace TmsUtl {

// What fields write between whole and part: as the person's region does, else the interface's language. They
// read the point as well. What is stored has a point everywhere.
wchar_t& DecimalSign();

}  // namespace TmsUtl
