#include "commandbars/ModifierKeyMgr.h"

#include "commandbars/ConfigNode.h"
#include "commandbars/KeyIterator.h"
#include "commandbars/KeySequence.h"
#include "commandbars/KeyTable.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/keys.h"

namespace {

// Whether a key and its modifiers are held down. Further modifiers may be down, too.
bool IsHeld(const KeyRecord& key) {
    if (!key.name.IsEmpty()) {
        const unsigned virtualKey = KeyToVirtualKey(key);
        if (!virtualKey || !IsDown(virtualKey)) return false;
    }
    return (!key.shift || IsDown(VK_SHIFT)) && (!key.alt || IsDown(VK_MENU)) &&
           (!key.ctrl || IsDown(VK_CONTROL));
}

// Whether all keys of a binding are held down at the same time.
bool IsHeld(const WKeySequence& binding) {
    const auto& keys = binding.GetKeys();
    return !keys.empty() &&
           std::all_of(keys.begin(), keys.end(), [](const KeyRecord& key) { return IsHeld(key); });
}

// Searches all tables of key bindings. Returns true if the user holds down the keys of a binding that
// `select` chooses.
template <class Select>
bool IsAnyHeld(_ICmnUI_KeyMgr* keyMgr, Select select) {
    if (!keyMgr) return false;
    for (const auto& [id, table] : keyMgr->GetTables()) {
        WCmnUI_KeyIterator bindings(table.get());
        WKeySequence binding;
        for (bool more = select(bindings); more && bindings.Next(binding);)
            if (IsHeld(binding)) return true;
    }
    return false;
}

}  // namespace

WCmnUI_ModifierKeyMgr::~WCmnUI_ModifierKeyMgr() = default;

int WCmnUI_ModifierKeyMgr::IsAnyModifierKeyActive() {
    return IsAnyHeld(keyMgr.get(), [](WCmnUI_KeyIterator& bindings) { return bindings.ResetAll(0); });
}

int WCmnUI_ModifierKeyMgr::IsModifierKeyActive(const Str& guid) {
    return IsAnyHeld(keyMgr.get(),
                     [&](WCmnUI_KeyIterator& bindings) { return bindings.ResetForId(guid, 0); });
}

int WCmnUI_ModifierKeyMgr::GetModifierKeyString(const Str& guid, Str& text) {
    text = Str();
    if (!keyMgr) return 0;
    for (const auto& [id, table] : keyMgr->GetTables()) {
        WCmnUI_KeyIterator bindings(table.get());
        WKeySequence binding;
        bindings.ResetForId(guid, 0);
        while (bindings.Next(binding)) {
            Str keys;
            binding.GetDisplayText(keys);
            if (!text.IsEmpty()) text += L"\n";
            text += keys;
        }
        if (!text.IsEmpty()) return 1;
    }
    return 0;
}

int WCmnUI_ModifierKeyMgr::Load() {
    keyMgr.reset();
    keyMgr =
        std::make_unique<WCmnUI_KeyMgr>(frameworkManager, ConfigNode(frameworkManager, L"modifierKeyTables"));
    return 1;
}
