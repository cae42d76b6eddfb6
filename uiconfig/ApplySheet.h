#pragma once

#include "platform/xml.h"

// Applies a style sheet of an add-on or language. False: the result lacks parts without which the program
// could not start again, so the document is unchanged. Throws like `WXmlDoc::ApplyXSLT`.
bool ApplySheet(const WXmlDoc& doc, const WXmlDoc& sheet);
