#pragma once

#include "platform/resources.h"

// A text of Resources/Demo.xml, in the person's language. Each "%s" gives way to one of the inserts.
inline TmsStringT<wchar_t> Translated(const wchar_t* id,
                                      std::initializer_list<TmsStringT<wchar_t>> inserts = {}) {
    return TmsStringT<wchar_t>::FormatTexts(Framework::Resources::GetString(id).c_str(), inserts);
}
