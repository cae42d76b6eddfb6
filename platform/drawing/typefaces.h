#pragma once
// The installed typefaces: finds them by name or by a character that they contain, and reads their tables for
// HarfBuzz.

#include <hb.h>

#include <map>
#include <mutex>
#include <string>

#include "include/core/SkFontMgr.h"
#include "include/core/SkTypeface.h"

namespace TmsDrawing {

// Finds typefaces. Each search takes milliseconds, so the results are kept.
class Typefaces {
public:
    static Typefaces& Get();

    sk_sp<SkTypeface> Find(const std::string& family, const SkFontStyle& style);
    std::mutex mutex;                       // held by the callers of Find and GetDefaultFamily
    const std::string& GetDefaultFamily();  // first makes requestedFamily the default if it is installed
    std::string requestedFamily;

    // Returns a face that contains the character, if possible the one that was found for its script before.
    // Null: no installed font has it.
    sk_sp<SkTypeface> FindSubstitute(wchar_t c, hb_script_t script, const SkFontStyle& style);
    // The tables of a face, for HarfBuzz. They are never freed.
    hb_face_t* GetTables(const sk_sp<SkTypeface>& face);

private:
    static SkFontMgr& GetFontManager();
    static int KeyOf(const SkFontStyle& style) { return style.weight() * 10 + style.slant(); }

    static constexpr char usualFamily[] = "DejaVu Sans";
    std::string defaultFamily = usualFamily;
    std::map<std::pair<std::string, int>, sk_sp<SkTypeface>> faces;
    std::mutex substitutesMutex;
    std::map<std::pair<wchar_t, int>, sk_sp<SkTypeface>> substituteOf;
    std::map<std::pair<hb_script_t, int>, sk_sp<SkTypeface>> faceOfScript;
    std::mutex tablesMutex;
    std::map<SkTypefaceID, hb_face_t*> tables;
};

}  // namespace TmsDrawing
