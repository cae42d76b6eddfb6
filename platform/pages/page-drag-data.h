#pragma once
// What is dragged out of pages and onto them, as their scripts know it.

#include <optional>
#include <string>
#include <vector>

#include "include/core/SkBitmap.h"
#include "platform/clipboard.h"

namespace TmsBrowser {

struct PageDrag {
    DWORD allowed = DROPEFFECT_NONE;
    TmsClip::MimeDataView data;
};
// What the script that begins a drag has answered. `shown` is the page as it is painted.
std::optional<PageDrag> ReadPageDrag(const std::string& answer, const SkBitmap& shown, int zoom);

DWORD EffectNamed(const std::string& name);
const char* NameOfEffect(DWORD effect);

// As arguments of a script. Only trusted pages learn where files lie.
std::string WriteTypes(const TmsClip::DataPtr& data, bool isTrusted);
// And the files; `tooLarge` gets the names of those that are more than a page can take at once.
std::string WriteContents(const TmsClip::DataPtr& data, bool isTrusted, std::vector<std::wstring>& tooLarge);

}  // namespace TmsBrowser
