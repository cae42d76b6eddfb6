/*
 * Turns the text of a size attribute into its enumerator; "normal" needs no test because the
 * fallback covers it.
 */
#include "items/ControlSize.h"

#include "items/AttributeNames.h"

namespace {
const AttributeNames ofControls(L"sizeType", {L"normal", L"comboSize", L"small", L"mini"});
}

ControlSize::Class ControlSize::FromName(const TmsStringT<wchar_t>& name) {
    if (name == L"comboSize") return ComboSize;
    if (name == L"small") return Small;
    if (name == L"mini") return Mini;
    return Normal;
}
