/*
 * Finds typefaces through Skia's fontconfig managers and keeps the results in maps, so that a
 * repeated request needs no new search. Find goes from a family name through ever more general
 * fallbacks, FindSubstitute goes from a character to a face that has it, and GetTables gives
 * HarfBuzz access to a face through ReadTable. Find and GetDefaultFamily rely on a mutex that the
 * caller holds; the other two lock their own.
 */
#include "platform/drawing/typefaces.h"

#include "platform/drawing/skia-version.h"
#include "platform/kernel/process.h"

#include <dlfcn.h>
#include <unistd.h>

#include <cstdlib>
#include <vector>

// Declared here, because Skia's header for this function needs the headers of fontconfig.
struct _FcConfig;
sk_sp<SkFontMgr> SkFontMgr_New_FontConfig(_FcConfig* config);

namespace TmsDrawing {
namespace {

// The blob owns the copied bytes and releases them with free. Null stands for a missing or empty
// table.
hb_blob_t* ReadTable(hb_face_t*, hb_tag_t tag, void* typeface) {
    const auto& face = *static_cast<const SkTypeface*>(typeface);
    const size_t size = face.getTableSize(tag);
    char* const data = size ? static_cast<char*>(std::malloc(size)) : nullptr;
    if (!data) return nullptr;
    face.getTableData(tag, 0, size, data);
    return hb_blob_create(data, static_cast<unsigned>(size), HB_MEMORY_MODE_WRITABLE, data, std::free);
}

// Opens DejaVu Sans directly from its file, without reading the list of installed fonts. Null: not possible,
// for instance because there is no file for this style.
sk_sp<SkTypeface> OpenUsualFace(const SkFontStyle& style) {
    const char* const file = style == SkFontStyle() ? "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"
                             : style == SkFontStyle::Bold()
                                 ? "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf"
                                 : nullptr;
    // With an empty configuration, fontconfig does not read the one of the system.
    static const auto newConfig = reinterpret_cast<_FcConfig* (*)()>(dlsym(RTLD_DEFAULT, "FcConfigCreate"));
    // Null, for example for an italic style, makes Find search the installed fonts instead. The
    // manager below is created only after these checks have passed once.
    if (!file || !newConfig || access(file, R_OK) != 0) return nullptr;
    static SkFontMgr* const files = SkFontMgr_New_FontConfig(newConfig()).release();
    return sk_sp(files->makeFromFile(file));
}

}  // namespace

// Creating the font manager reads dozens of files, so it is created only when it is needed.
SkFontMgr& Typefaces::GetFontManager() {
    static SkFontMgr* const installed = SkFontMgr_New_FontConfig(nullptr).release();
    return *installed;
}

Typefaces& Typefaces::Get() {
    static auto* const typefaces = new Typefaces;
    return *typefaces;
}

const std::string& Typefaces::GetDefaultFamily() {
    // Taking the request out means that a name is tried once; if it is not installed, the former
    // default stays.
    const std::string wanted = std::exchange(requestedFamily, {});
    if (!wanted.empty() && sk_sp(GetFontManager().matchFamilyStyle(wanted.c_str(), {})))
        defaultFamily = wanted;
    return defaultFamily;
}

sk_sp<SkTypeface> Typefaces::Find(const std::string& family, const SkFontStyle& style) {
    sk_sp<SkTypeface>& face = faces[{family, KeyOf(style)}];
    if (face) return face;
    if (family == usualFamily) face = OpenUsualFace(style);
    if (!face) face = sk_sp<SkTypeface>(GetFontManager().matchFamilyStyle(family.c_str(), style));
    // The recursion ends after one step, because the family is then the default. It may insert
    // into the map while `face` refers to an entry, which std::map allows. The result is also
    // stored under the missing name.
    if (!face && family != defaultFamily) return face = Find(defaultFamily, style);
    if (!face) face = GetFontManager().legacyMakeTypeface(nullptr, style);
    if (!face) face = MakeEmptyTypeface();
    if (face->countGlyphs() == 0)
        OutputDebugStringW(L"No text is visible, because no font is installed; install fonts-dejavu-core\n");
    return face;
}

sk_sp<SkTypeface> Typefaces::FindSubstitute(wchar_t c, hb_script_t script, const SkFontStyle& style) {
    const std::lock_guard lock(substitutesMutex);
    const auto [entry, isNew] = substituteOf.try_emplace({c, KeyOf(style)});
    sk_sp<SkTypeface>& face = entry->second;
    // A null result is kept too, so a character that no font has is searched for once per style.
    if (!isNew) return face;
    sk_sp<SkTypeface>& usual = faceOfScript[{script, KeyOf(style)}];
    const bool isLetter = script != HB_SCRIPT_COMMON && script != HB_SCRIPT_INHERITED;
    // Glyph 0 means that the face lacks the character. Digits and punctuation belong to no single
    // script, so they skip this shortcut.
    if (isLetter && usual && usual->unicharToGlyph(c)) return face = usual;
    face = sk_sp<SkTypeface>(GetFontManager().matchFamilyStyleCharacter(nullptr, style, nullptr, 0, c));
    if (!usual) usual = face;
    return face;
}

hb_face_t* Typefaces::GetTables(const sk_sp<SkTypeface>& face) {
    const std::lock_guard lock(tablesMutex);
    hb_face_t*& known = tables[face->uniqueID()];
    // The extra reference keeps the typeface alive for ReadTable, which gets it as a plain
    // pointer.
    if (!known)
        known = hb_face_create_for_tables(ReadTable, SkSafeRef(face.get()), [](void* typeface) {
            SkSafeUnref(static_cast<SkTypeface*>(typeface));
        });
    return known;
}

}  // namespace TmsDrawing
