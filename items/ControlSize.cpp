#include "items/ControlSize.h"

ControlSize::Class ControlSize::FromName(const TmsStringT<wchar_t>& name) {
    if (name == L"comboSize") return ComboSize;
    if (name == L"small") return Small;
    if (name == L"mini") return Mini;
    return Normal;
}
