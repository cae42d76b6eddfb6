#pragma once

#include <vector>

#include "platform/xml.h"

enum KeyModifier : unsigned {
    KeyModifier_Shift = 0x10000000,
    KeyModifier_Alt = 0x20000000,
    KeyModifier_Ctrl = 0x40000000,
    KeyModifier_Cmd = 0x80000000,  // CurrentKeyModifiers never returns this
};

unsigned CurrentKeyModifiers();

// One stroke: a key with its modifiers. Its name is a "VK_" name, one character, or empty for modifiers
// alone.
struct KeyRecord {
    int plainKey = 0;  // whether even a letter can be a shortcut without Ctrl or Alt
    int shift = 0;
    int alt = 0;
    int ctrl = 0;
    int cmd = 0;
    TmsStringT<wchar_t> name;
};

// Sets the name and the modifiers of `key`. The name is fixed, such as "VK_F5", or the character that the key
// types. With `letterNamesFromKeyContext`, letters and digits have the same names in every keyboard layout.
// Returns false if the key is unknown and, with `validate`, also if it cannot be a shortcut.
bool KeyCodeToName(KeyRecord& key, unsigned virtualKey, unsigned modifiers, int letterNamesFromKeyContext,
                   bool validate);
// Returns further names under which a shortcut may be stored for this stroke. If / is typed with Shift+7, the
// stroke Ctrl+Shift+7 may be stored as Ctrl+/. The Ü key of a German keyboard may be stored as [.
std::vector<KeyRecord> GetAlternativeNames(unsigned virtualKey, unsigned modifiers);
// Returns an XPath condition for stored sequences that have `key` at this index.
TmsStringT<wchar_t> KeyPredicate(const KeyRecord& key, int index);
TmsStringT<wchar_t> GetKeyText(const KeyRecord& key);   // for display, such as "Ctrl+S"
wchar_t KeyNameToChar(const KeyRecord& key);            // 0: the key's name is not a character
unsigned KeyToVirtualKey(const KeyRecord& key);         // 0: unknown key
TmsStringT<wchar_t> GetKeyDisplayName(int virtualKey);  // empty: the key has no name

namespace Framework::Internal {

// Keys that are pressed one after the other as a shortcut, or that act as a modifier while all of them are
// held.
class IKeySequence {
public:
    using Str = TmsStringT<wchar_t>;

    virtual void Release() = 0;  // deletes the sequence
    virtual void AllowPlainFirstKey(int allowed) = 0;
    virtual int Load(const WXmlNode& keySequence) = 0;
    virtual int Save(WXmlNode& keySequence) = 0;
    virtual void GetDisplayText(Str& text) = 0;
    virtual const Str& GetXPath(Str& path) = 0;  // a path to the stored sequences that begin with these keys
    virtual int AddKey(unsigned virtualKey, int letterNamesFromKeyContext, bool validate) = 0;  // 0: refused
    virtual void Clear() = 0;
    virtual size_t GetKeyCount() = 0;
    virtual ~IKeySequence() = default;
};

}  // namespace Framework::Internal

class WKeySequence : public Framework::Internal::IKeySequence {
public:
    // In edit mode, Backspace removes the last key, and a key that cannot be part of a shortcut beeps.
    explicit WKeySequence(int editMode = 0) : editMode(editMode) {}

    void Release() override { delete this; }
    void AllowPlainFirstKey(int allowed) override { plainFirstKey = allowed; }
    int Load(const WXmlNode& keySequence) override;
    int Save(WXmlNode& keySequence) override;
    void GetDisplayText(Str& text) override;
    const Str& GetXPath(Str& path) override;
    int AddKey(unsigned virtualKey, int letterNamesFromKeyContext, bool validate) override;
    void Clear() override { keys.clear(); }
    size_t GetKeyCount() override { return keys.size(); }

    const std::vector<KeyRecord>& GetKeys() const { return keys; }
    void ReplaceLastKey(const KeyRecord& key) { keys.back() = key; }
    // Replaces characters that the user's keyboard cannot type, as in the display text. Returns whether there
    // were any.
    bool TranslateForKeyboard();

private:
    int editMode;
    int plainFirstKey = 0;
    std::vector<KeyRecord> keys;
};
