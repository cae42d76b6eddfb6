#pragma once

#include "platform/host/unknown.h"
#include "platform/utils/string.h"

class _ICmnUI_KeyMgr;

// Tells whether the user holds down certain keys. The element "modifierKeyTables" of the UI documents binds
// these keys to GUIDs.
class ICmnUI_ModifierKeyMgr : public ICmnUI_Unknown {
public:
    using Str = TmsStringT<wchar_t>;

    virtual int IsAnyModifierKeyActive() = 0;
    virtual int IsModifierKeyActive(const Str& guid) = 0;
    // Sets `text` to the keys that are bound to `guid`, one binding per line. If several tables bind `guid`,
    // only one of them is used. Returns 0 if no table binds it.
    virtual int GetModifierKeyString(const Str& guid, Str& text) = 0;
};

class _ICmnUI_ModifierKeyMgr : public ICmnUI_ModifierKeyMgr {
public:
    virtual int Load() = 0;

    // Called by programs that use this library, never by the library itself.
    virtual _ICmnUI_KeyMgr* GetKeyMgr() = 0;  // null before Load
};
