#pragma once

#include "platform/resources.h"

// Returns a text of Resources/Demo.xml in the user's language. Each "%s" is replaced by the next insert.
inline TmsStringT<wchar_t> Translated(const wchar_t* id,
                                      std::initializer_list<TmsStringT<wchar_t>> inserts = {}) {
    return TmsStringT<wchar_t>::FormatTexts(Framework::Resources::GetString(id).c_str(), inserts);
}
