#pragma once

#include "platform/xml.h"

// Applies a style sheet to the UI document that the handle `doc` refers to. Throws like `WXmlDoc::ApplyXSLT`.
// Returns false and leaves the document unchanged in these cases:
// - `doc` or `sheet` is empty.
// - The sheet changes the name of the root element, or one of these attributes of <applicationInfo>: name,
//   framework, version, userConfiguration.
// - The sheet removes the <frame> of the application's document.
bool ApplySheet(const WXmlDoc& doc, const WXmlDoc& sheet);
