#pragma once

#include "platform/xml.h"

// Applies a style sheet to a UI document. False: a document is empty, or the program could not start with the
// result. `doc` is then unchanged. Throws like `WXmlDoc::ApplyXSLT`.
bool ApplySheet(const WXmlDoc& doc, const WXmlDoc& sheet);
