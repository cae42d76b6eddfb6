#pragma once

#include "platform/host/unknown.h"
#include "platform/utils/string.h"

class _ICmnUI_KeyMgr;

// Tells whether the user holds down the keys of a modifier. The UI documents define modifiers in
// "modifierKeyTables", each with a GUID and its keys.
class ICmnUI_ModifierKeyMgr : public ICmnUI_Unknown {
public:
    using Str = TmsStringT<wchar_t>;

    virtual int IsAnyModifierKeyActive() = 0;
    virtual int IsModifierKeyActive(const Str& guid) = 0;
    // Writes the keys that are bound to the GUID, one binding per line. If several tables have such bindings,
    // uses only one of the tables. Returns 0 if there are none.
    virtual int GetModifierKeyString(const Str& guid, Str& text) = 0;
};

class _ICmnUI_ModifierKeyMgr : public ICmnUI_ModifierKeyMgr {
public:
    virtual int Load() = 0;

    // Only for programs: the library itself never calls this function.
    virtual _ICmnUI_KeyMgr* GetKeyMgr() = 0;  // null until loaded
};
