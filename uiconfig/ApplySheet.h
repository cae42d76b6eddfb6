#pragma once

#include "platform/xml.h"

// Applies a style sheet to the UI document that the handle `doc` refers to. Returns false and leaves the
// document unchanged if `doc` or `sheet` is empty, or if the program could not start with the result. Throws
// like `WXmlDoc::ApplyXSLT`.
bool ApplySheet(const WXmlDoc& doc, const WXmlDoc& sheet);
