#pragma once
// The faces that are installed: found by name and by what they can write, and as HarfBuzz reads them.

#include <hb.h>

#include <map>
#include <mutex>
#include <string>

#include "include/core/SkFontMgr.h"
#include "include/core/SkTypeface.h"

namespace TmsDrawing {

// Finding a face takes milliseconds, so each is looked for once.
class Typefaces {
public:
    static Typefaces& Get();

    sk_sp<SkTypeface> Find(const std::string& family, const SkFontStyle& style);
    std::mutex mutex;                       // for finding faces
    const std::string& GetDefaultFamily();  // the wanted one where it is installed
    std::string wantedFamily;

    // A face that has the character, if possible the one that writes the rest of its script; null: nobody
    // has it.
    sk_sp<SkTypeface> FindSubstitute(wchar_t c, hb_script_t script, const SkFontStyle& style);
    // The face's tables. They stay as long as the process.
    hb_face_t* GetTables(const sk_sp<SkTypeface>& face);

private:
    static SkFontMgr& Installed();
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
