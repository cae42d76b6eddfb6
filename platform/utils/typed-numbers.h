#pragma once

namespace TmsUtl {

// Whether a comma typed into a field is read like the point: where the user's language writes numbers so.
// What is shown and stored has a point everywhere.
bool& ReadsTypedComma();

}  // namespace TmsUtl
