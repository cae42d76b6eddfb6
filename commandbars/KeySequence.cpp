#include "commandbars/KeySequence.h"

#include <algorithm>
#include <array>
#include <cwctype>
#include <utility>

#include "core/KeyDisplayNameTable.h"
#include "platform/resources.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr wchar_t quoteName[] = L"VK_QUOTE";
constexpr wchar_t backslashName[] = L"VK_BACKSLASH";

constexpr struct {
    unsigned first, last;
} neverShortcuts[] = {{0x01, 0x04}, {0x09, 0x09}, {0x14, 0x14}, {0x29, 0x2C}, {0x2F, 0x2F}, {0x5B, 0x5D},
                      {0x6C, 0x6C}, {0x90, 0x91}, {0xA6, 0xB7}, {0xE5, 0xE5}, {0xF6, 0xFE}};

constexpr struct {
    unsigned virtualKey;
    const wchar_t* name;
} namedKeys[] = {
    {0x01, L"VK_LBUTTON"},
    {0x02, L"VK_RBUTTON"},
    {0x03, L"VK_CANCEL"},
    {0x04, L"VK_MBUTTON"},
    {0x08, L"VK_BACK"},
    {0x09, L"VK_TAB"},
    {0x0C, L"VK_CLEAR"},
    {0x0D, L"VK_RETURN"},
    {0x13, L"VK_PAUSE"},
    {0x14, L"VK_CAPITAL"},
    {0x15, L"VK_HANGUL"},
    {0x17, L"VK_JUNJA"},
    {0x18, L"VK_FINAL"},
    {0x19, L"VK_KANJI"},
    {0x1B, L"VK_ESCAPE"},
    {0x1C, L"VK_CONVERT"},
    {0x1D, L"VK_NONCONVERT"},
    {0x1E, L"VK_ACCEPT"},
    {0x1F, L"VK_MODECHANGE"},
    {0x20, L"VK_SPACE"},
    {0x21, L"VK_PRIOR"},
    {0x22, L"VK_NEXT"},
    {0x23, L"VK_END"},
    {0x24, L"VK_HOME"},
    {0x25, L"VK_LEFT"},
    {0x26, L"VK_UP"},
    {0x27, L"VK_RIGHT"},
    {0x28, L"VK_DOWN"},
    {0x29, L"VK_SELECT"},
    {0x2A, L"VK_PRINT"},
    {0x2B, L"VK_EXECUTE"},
    {0x2C, L"VK_SNAPSHOT"},
    {0x2D, L"VK_INSERT"},
    {0x2E, L"VK_DELETE"},
    {0x2F, L"VK_HELP"},
    {0x5B, L"VK_LWIN"},
    {0x5C, L"VK_RWIN"},
    {0x5D, L"VK_APPS"},
    {0x6A, L"VK_MULTIPLY"},
    {0x6B, L"VK_ADD"},
    {0x6C, L"VK_SEPARATOR"},
    {0x6D, L"VK_SUBTRACT"},
    {0x6E, L"VK_DECIMAL"},
    {0x6F, L"VK_DIVIDE"},
    {0x90, L"VK_NUMLOCK"},
    {0x91, L"VK_SCROLL"},
    {0xA0, L"VK_LSHIFT"},
    {0xA1, L"VK_RSHIFT"},
    {0xA2, L"VK_LCONTROL"},
    {0xA3, L"VK_RCONTROL"},
    {0xA4, L"VK_LMENU"},
    {0xA5, L"VK_RMENU"},
    {0xA6, L"VK_BROWSER_BACK"},
    {0xA7, L"VK_BROWSER_FORWARD"},
    {0xA8, L"VK_BROWSER_REFRESH"},
    {0xA9, L"VK_BROWSER_STOP"},
    {0xAA, L"VK_BROWSER_SEARCH"},
    {0xAB, L"VK_BROWSER_FAVORITES"},
    {0xAC, L"VK_BROWSER_HOME"},
    {0xAD, L"VK_VOLUME_MUTE"},
    {0xAE, L"VK_VOLUME_DOWN"},
    {0xAF, L"VK_VOLUME_UP"},
    {0xB0, L"VK_MEDIA_NEXT_TRACK"},
    {0xB1, L"VK_MEDIA_PREV_TRACK"},
    {0xB2, L"VK_MEDIA_STOP"},
    {0xB3, L"VK_MEDIA_PLAY_PAUSE"},
    {0xB4, L"VK_LAUNCH_MAIL"},
    {0xB5, L"VK_LAUNCH_MEDIA_SELECT"},
    {0xB6, L"VK_LAUNCH_APP1"},
    {0xB7, L"VK_LAUNCH_APP2"},
    {0xE5, L"VK_PROCESSKEY"},
    {0xF6, L"VK_ATTN"},
    {0xF7, L"VK_CRSEL"},
    {0xF8, L"VK_EXSEL"},
    {0xF9, L"VK_EREOF"},
    {0xFA, L"VK_PLAY"},
    {0xFB, L"VK_ZOOM"},
    {0xFC, L"VK_NONAME"},
    {0xFD, L"VK_PA1"},
    {0xFE, L"VK_OEM_CLEAR"},
};

Str VkName(unsigned virtualKey) {
    if (virtualKey >= VK_NUMPAD0 && virtualKey <= VK_NUMPAD9)
        return Str::Format(L"VK_NUMPAD%d", virtualKey - VK_NUMPAD0);
    if (virtualKey >= VK_F1 && virtualKey <= VK_F24) return Str::Format(L"VK_F%d", virtualKey - VK_F1 + 1);
    for (const auto& key : namedKeys)
        if (key.virtualKey == virtualKey) return key.name;
    return {};
}

bool IsCharacterName(const Str& name) {
    const std::wstring_view text = name.AsView();
    return !text.empty() && (text.find(L"VK_") == text.npos || text == quoteName || text == backslashName);
}

bool MayBePlain(unsigned virtualKey) {
    return (virtualKey >= VK_F1 && virtualKey <= VK_F24) ||
           (virtualKey >= VK_NUMPAD0 && virtualKey <= VK_NUMPAD9) || virtualKey == VK_INSERT ||
           virtualKey == VK_DELETE || virtualKey == VK_ESCAPE;
}

bool MayBeShortcut(unsigned virtualKey, unsigned modifiers, bool plainKey) {
    if (virtualKey == VK_SHIFT || virtualKey == VK_CONTROL || virtualKey == VK_MENU) return false;
    const bool alt = modifiers & KeyModifier_Alt, ctrl = modifiers & KeyModifier_Ctrl;
    if (!plainKey && !alt && !ctrl && !MayBePlain(virtualKey)) return false;
    for (const auto& range : neverShortcuts)
        if (virtualKey >= range.first && virtualKey <= range.last) return false;
    switch (virtualKey) {  // some combinations are reserved, such as Alt+Esc
        case VK_ESCAPE:
            return !alt && !ctrl;
        case VK_DIVIDE:
            return !ctrl;
        case VK_F1:
            return alt || ctrl || (modifiers & KeyModifier_Shift);
        case VK_F6:
            return !alt;
        default:
            return true;
    }
}

wchar_t GetTyped(unsigned virtualKey, bool shift) {
    KeyCharacterTable::Update();
    return KeyCharacterTable::GetCharacters(shift)[virtualKey];
}

// Names a key by the character that it types. On a US keyboard, Shift+1 becomes "!" without `shift`, but
// Shift+A becomes "A" with `shift`.
bool NameByCharacter(KeyRecord& key, wchar_t character) {
    if (!character) return false;
    if (character == L'\'') {
        key.name = quoteName;
    } else if (character == L'\\') {
        key.name = backslashName;
    } else {
        key.name = Str(&character, 1);
        if (Str(key.name).MakeLower() == key.name) key.shift = 0;
    }
    return true;
}

struct KeyPlace {
    unsigned virtualKey = 0;  // 0: no key
    bool shift = false;
};

// Finds the key for a shortcut whose character is missing on the user's keyboard or needs AltGr. For Ctrl+[
// on a German keyboard, this is the Ü key. For Ctrl+Ж on an American keyboard, it is the ; key, if the user
// also has a Russian layout.
KeyPlace FindSubstitute(wchar_t character) {
    for (const bool shift : {false, true})
        for (int key = 1; key < KeyCharacterTable::size; ++key)
            if (GetKeyContext().GetLatinChar(key, shift) == character ||
                TmsWindows::NonAsciiCharacterOfKey(key, shift) == character)
                return {static_cast<unsigned>(key), shift};
    return {};
}

bool CanType(wchar_t character) {
    KeyCharacterTable::Update();
    return std::ranges::any_of(std::array{false, true}, [&](bool shift) {
        return std::ranges::count(KeyCharacterTable::GetCharacters(shift), character) > 0;
    });
}

// The virtual key of a letter or digit is the same in every keyboard layout.
bool IsLetterOrDigit(wchar_t c) { return c < 0x80 && std::iswalnum(static_cast<wint_t>(c)); }

// Replaces a character that the user's keyboard cannot type, or only with AltGr: on a German keyboard, Ctrl+[
// becomes Ctrl+Ü. Non-Latin letters are not used as replacements: on a Russian keyboard, Ctrl+[ stays,
// because the key with the Russian letter is also labeled [.
KeyRecord TranslateForKeyboard(KeyRecord key) {
    constexpr wchar_t lastLatin = 0x24F;
    const wchar_t character = KeyNameToChar(key);
    if (!character || IsLetterOrDigit(character) || CanType(character)) return key;
    const KeyPlace place = FindSubstitute(character);
    const wchar_t typed = place.virtualKey ? GetTyped(place.virtualKey, false) : L'\0';
    if (!typed || typed > lastLatin) return key;
    NameByCharacter(key, typed);
    if (place.shift) key.shift = 1;
    return key;
}

// Looks up the names of the modifiers only once.
const Str& ModifierText(int virtualKey) {
    static const Str ctrl = GetKeyDisplayName(VK_CONTROL), alt = GetKeyDisplayName(VK_MENU),
                     shift = GetKeyDisplayName(VK_SHIFT);
    return virtualKey == VK_CONTROL ? ctrl : virtualKey == VK_MENU ? alt : shift;
}

}  // namespace

unsigned CurrentKeyModifiers() {
    return (IsDown(VK_SHIFT) ? KeyModifier_Shift : 0u) | (IsDown(VK_MENU) ? KeyModifier_Alt : 0u) |
           (IsDown(VK_CONTROL) ? KeyModifier_Ctrl : 0u);
}

bool KeyCodeToName(KeyRecord& key, unsigned virtualKey, unsigned modifiers, int letterNamesFromKeyContext,
                   bool validate) {
    key = {.plainKey = key.plainKey, .name = {}};
    if (validate && !MayBeShortcut(virtualKey, modifiers, key.plainKey)) return false;
    if (virtualKey == 0 || virtualKey >= KeyCharacterTable::size) return false;

    key.shift = (modifiers & KeyModifier_Shift) != 0;
    key.alt = (modifiers & KeyModifier_Alt) != 0;
    key.ctrl = (modifiers & KeyModifier_Ctrl) != 0;
    key.cmd = (modifiers & KeyModifier_Cmd) != 0;
    int* const modifier = virtualKey == VK_SHIFT     ? &key.shift
                          : virtualKey == VK_CONTROL ? &key.ctrl
                          : virtualKey == VK_MENU    ? &key.alt
                                                     : nullptr;
    if (modifier) {
        *modifier = 1;
        return true;
    }
    key.name = VkName(virtualKey);
    if (!key.name.IsEmpty()) return true;
    const bool isLetterOrDigit =
        (virtualKey >= 'A' && virtualKey <= 'Z') || (virtualKey >= '0' && virtualKey <= '9');
    if (!letterNamesFromKeyContext || !isLetterOrDigit)
        return NameByCharacter(key, GetTyped(virtualKey, key.shift));
    key.name = GetKeyContext().GetName(static_cast<int>(virtualKey));
    return true;
}

std::vector<KeyRecord> GetAlternativeNames(unsigned virtualKey, unsigned modifiers) {
    std::vector<KeyRecord> names;
    KeyRecord stroke{.plainKey = 1, .name = {}};
    if (!VkName(virtualKey).IsEmpty() || !KeyCodeToName(stroke, virtualKey, modifiers, 1, false))
        return names;
    const bool shift = modifiers & KeyModifier_Shift;
    for (const wchar_t character :
         {GetTyped(virtualKey, shift), GetKeyContext().GetLatinChar(static_cast<int>(virtualKey), shift),
          TmsWindows::NonAsciiCharacterOfKey(static_cast<int>(virtualKey), shift)}) {
        KeyRecord alternative = stroke;
        alternative.shift = shift;
        if (!NameByCharacter(alternative, character)) continue;
        // Some keyboards need Shift for these two, but shortcuts such as Ctrl+' are stored without it.
        if (alternative.name == quoteName || alternative.name == backslashName) alternative.shift = 0;
        names.push_back(std::move(alternative));
    }
    return names;
}

Str KeyPredicate(const KeyRecord& key, int index) {
    Str text = Str::Format(L"key[%d]", index + 1);
    const auto add = [&](int isSet, const wchar_t* with, const wchar_t* without) {
        text += isSet ? with : without;
    };
    add(key.shift, L"[@shift='true']", L"[not(@shift)]");
    add(key.ctrl, L"[@ctrl='true']", L"[not(@ctrl)]");
    add(key.alt, L"[@alt='true']", L"[not(@alt)]");
    add(key.cmd, L"[@cmd='true']", L"[not(@cmd)]");
    return text + L"=" + WXPath::Literal(key.name);
}

Str GetKeyText(const KeyRecord& stored) {
    const KeyRecord key = TranslateForKeyboard(stored);
    Str text;
    const auto add = [&](const Str& part) {
        if (!text.IsEmpty()) text += L"+";
        text += part;
    };
    if (key.ctrl) add(ModifierText(VK_CONTROL));
    if (key.alt) add(ModifierText(VK_MENU));
    if (key.shift) add(ModifierText(VK_SHIFT));
    if (key.cmd) add(L"Cmd");
    if (IsCharacterName(key.name)) {
        const wchar_t character = KeyNameToChar(key);
        add(Str(&character, 1).MakeUpper());
    } else if (const KeyDisplayNameTable::Row* row = KeyDisplayNameTable::Find(key.name.AsView())) {
        add(Framework::Resources::GetString(row->displayId));
    }
    return text;
}

wchar_t KeyNameToChar(const KeyRecord& key) {
    if (!IsCharacterName(key.name)) return 0;
    const std::wstring_view name = key.name.AsView();
    return name == quoteName ? L'\'' : name == backslashName ? L'\\' : name.front();
}

unsigned KeyToVirtualKey(const KeyRecord& key) {
    const wchar_t character = KeyNameToChar(key);
    if (!character) {
        const KeyDisplayNameTable::Row* const row = KeyDisplayNameTable::Find(key.name.AsView());
        return row ? static_cast<unsigned>(row->code) : 0;
    }
    if (IsLetterOrDigit(character))
        return static_cast<unsigned>(std::towupper(static_cast<wint_t>(character)));
    KeyCharacterTable::Update();
    const auto table = KeyCharacterTable::GetCharacters(key.shift);
    const auto found = std::find(table.begin(), table.end(), character);
    return found != table.end() ? static_cast<unsigned>(found - table.begin())
                                : FindSubstitute(character).virtualKey;
}

Str GetKeyDisplayName(int virtualKey) {
    const KeyDisplayNameTable::Row* const row = KeyDisplayNameTable::Find(virtualKey);
    return row ? Framework::Resources::GetString(row->displayId) : Str();
}

int WKeySequence::Load(const WXmlNode& keySequence) try {
    keys.clear();
    const int plainKey = !keySequence.GetParent().Attribute(L"@noUnmodifiedKeys").GetBool();
    for (const WXmlNode& key : keySequence.GetNodes(L"key"))
        keys.push_back({.plainKey = plainKey,
                        .shift = key.Attribute(L"@shift").GetBool(),
                        .alt = key.Attribute(L"@alt").GetBool(),
                        .ctrl = key.Attribute(L"@ctrl").GetBool(),
                        .cmd = key.Attribute(L"@cmd").GetBool(),
                        .name = key.GetValue()});
    return 1;
} catch (...) {
    TmsPlatform::LogCaught();
    return 0;
}

int WKeySequence::Save(WXmlNode& keySequence) try {
    for (const KeyRecord& key : keys) {
        const WXmlNode child = keySequence.CreateChild(L"key");
        const auto set = [&](int isSet, const wchar_t* attribute) {
            if (isSet) child.Attribute(attribute).SetBool(true);
        };
        set(key.shift, L"@shift");
        set(key.ctrl, L"@ctrl");
        set(key.alt, L"@alt");
        set(key.cmd, L"@cmd");
        child.SetValue(key.name);
    }
    return 1;
} catch (...) {
    TmsPlatform::LogCaught();
    return 0;
}

void WKeySequence::GetDisplayText(Str& text) {
    text = Str();
    for (const KeyRecord& key : keys) {
        if (&key != &keys.front()) text += L",";
        text += GetKeyText(key);
    }
}

bool WKeySequence::TranslateForKeyboard() {
    bool hasChanged = false;
    for (KeyRecord& key : keys) {
        const Str name = std::exchange(key, ::TranslateForKeyboard(key)).name;
        hasChanged |= !(name == key.name);
    }
    return hasChanged;
}

const Str& WKeySequence::GetXPath(Str& path) {
    path = L"keySequence[";
    for (size_t i = 0; i < keys.size(); ++i) {
        if (i) path += L" and ";
        path += KeyPredicate(keys[i], static_cast<int>(i));
    }
    return path += L"]";
}

int WKeySequence::AddKey(unsigned virtualKey, int letterNamesFromKeyContext, bool validate) try {
    if (virtualKey == VK_SHIFT || virtualKey == VK_CONTROL || virtualKey == VK_MENU) return 0;
    if (editMode && virtualKey == VK_BACK && !keys.empty()) {
        keys.pop_back();
        return 1;
    }
    const unsigned modifiers = CurrentKeyModifiers();
    KeyRecord key{.plainKey = keys.empty() ? plainFirstKey : 1, .name = {}};
    if (!KeyCodeToName(key, virtualKey, modifiers, letterNamesFromKeyContext, validate)) {
        if (editMode) MessageBeep(0xFFFFFFFF);
        return 0;
    }
    keys.push_back(std::move(key));
    return 1;
} catch (...) {
    TmsPlatform::LogCaught();
    return 0;
}
