#pragma once

#include "platform/xml.h"

// Applies a style sheet that comes with an add-on or a language. False: the result has lost what tells whose
// document it is, and the program could not start again; the document stays as it was. Throws as
// `WXmlDoc::ApplyXSLT` does.
bool ApplySheet(const WXmlDoc& doc, const WXmlDoc& sheet);
