#pragma once
// Texts, icons and cursors, found by case-insensitive identifiers. Unknown identifiers give empty results.

#include <initializer_list>
#include <optional>

#include "include/core/SkBitmap.h"
#include "platform/kernel/types.h"
#include "platform/mfc/values.h"
#include "platform/utils/string.h"

namespace Framework {

// Where an icon comes from. If all three members are empty, there is no such icon.
struct IconId {
    TmsStringT<wchar_t> path;
    int module = 0;
    int number = 0;

    bool IsEmpty() const { return path.IsEmpty() && !module && !number; }
};

class Resources {
public:
    using Str = TmsStringT<wchar_t>;
    enum ResourceType { Icon = 0 };
    struct RegistrarMapEntry {
        const wchar_t* name;
        int number;
        const wchar_t* path;
    };

    static Str GetString(const Str& id);  // all parts in one text: caption, tooltip etc., see TextParser
    static Str GetCaption(const Str& id);
    static Str GetTooltipHeader(const Str& id);
    static Str GetTooltipBody(const Str& id);
    static IconId GetIcon(const Str& id);
    // Returns the icon's picture. `size`: the height of an SVG drawing in pixels, 0: as in the file. Pictures
    // in other formats may have another size. nullopt: there is no such icon, or it cannot be decoded.
    static std::optional<SkBitmap> GetPicture(const Str& id, int size);
    static std::optional<SkBitmap> LoadPicture(const Str& path, int size);

    // Adds the texts and icons of "COMPONENT.xml" in the application's folder, then their translations from
    // the language folders. They replace earlier texts and icons with the same identifiers.
    static void AddLegacyComponent(const wchar_t* component, HMODULE module);
    static bool AddList(const wchar_t* component, const Str& path);
    static void AddLegacyResources(const wchar_t* component, const RegistrarMapEntry* entries, int count,
                                   int type);
    static Str GetLegacyGuid(const wchar_t* component, int number);
    static Str GetLegacyString(const Str& id) { return GetString(id); }
};

// Splits texts into parts. Each part begins with U+0001, two letters and "="; the text before the first one
// is the lead.
class TextParser {
public:
    using Str = TmsStringT<wchar_t>;

    // `text` may contain a caption, marked by U+0001 and "CT=", and a tooltip, marked by U+0001 and "TT=".
    // GetCaptionText copies the caption to `out`, GetTipText the tooltip. If the wanted part is missing, the
    // function returns false and copies the text before the first mark, or the whole text if there is no
    // mark.
    static bool GetCaptionText(const Str& text, Str& out);
    static bool GetTipText(const Str& text, Str& out);
    // If the wanted part is missing, GetTipHeaderText, GetTipGuid and GetVersionNewIn return false and clear
    // `out`.
    static bool GetTipHeaderText(const Str& text, Str& out);
    static bool GetTipGuid(const Str& text, Str& out);
    static bool GetVersionNewIn(const Str& text, Str& out);
    // Texts from XML files mark their parts, such as caption and tooltip, by "/CT=", "/TH=", "/TT=" and
    // "/TG=". Replaces these slashes by U+0001, the mark that the other functions look for. XML does not
    // allow this character.
    static Str ReplaceSlashes(const Str& text);
    // Makes a text of these parts. Null or empty ones are left out.
    static Str CombineString(const wchar_t* lead, const wchar_t* caption, const wchar_t* longPrompt,
                             const wchar_t* tooltip, const wchar_t* header, const wchar_t* tipGuid,
                             const wchar_t* newIn);
    static bool GetLongPromptText(const wchar_t* id, Str& out);
};

}  // namespace Framework

// The parts of a menu's text besides the caption.
enum MenuTextPart : int {
    MenuText_Mnemonics = 1,  // the "&" before the mnemonic
    MenuText_Shortcut = 2,   // the first tab and what follows
    MenuText_AllParts = MenuText_Mnemonics | MenuText_Shortcut,
};
TmsStringT<wchar_t> StripMenuText(const TmsStringT<wchar_t>& text, int parts = MenuText_AllParts);
// Doubles each "&", so that a caption shows the text as it is. Use it for names that users give.
TmsStringT<wchar_t> ToMenuText(TmsStringT<wchar_t> text);

TmsStringT<wchar_t> UTLLoadString(unsigned number);
template <class... A>
TmsStringT<wchar_t> UTLLoadStringEx(unsigned number, const A&... inserts) {
    return TmsStringT<wchar_t>::Format(UTLLoadString(number).c_str(), inserts...);
}

inline const wchar_t* MAKEINTRESOURCEW(int number) {
    return reinterpret_cast<const wchar_t*>(static_cast<uintptr_t>(static_cast<WORD>(number)));
}
inline constexpr UINT IMAGE_BITMAP = 0;
inline constexpr UINT IMAGE_ICON = 1;
inline constexpr UINT IMAGE_CURSOR = 2;
inline constexpr UINT LR_LOADFROMFILE = 0x10;
// `name`: an identifier or a number from MAKEINTRESOURCEW; with LR_LOADFROMFILE, a path. The caller deletes
// the returned object.
HANDLE LoadImageW(HINSTANCE module, const wchar_t* name, UINT type, int width, int height, UINT flags);
HBITMAP LoadBitmapW(HINSTANCE module, const wchar_t* name);
HICON LoadIconW(HINSTANCE module, const wchar_t* name);

namespace HelpUtils {
// Opens the help page of the topic. Does nothing if the help folder has no such page.
void ShowHelp(int kind, const TmsStringT<wchar_t>& topic);
}  // namespace HelpUtils
void UTLShowHelp(const TmsStringT<wchar_t>& topic);
bool IsMultiTouchScreenDetected();
