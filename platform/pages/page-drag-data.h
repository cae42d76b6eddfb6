#pragma once
// Converts dragged data between the clipboard's formats and what the scripts of a page can use.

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
// Reads what the page's script returns when a drag begins; nullopt: nothing is dragged. `shown`: the page's
// picture, from which a dragged image may be cut.
std::optional<PageDrag> ReadPageDrag(const std::string& answer, const SkBitmap& shown, int zoom);

DWORD ParseEffect(const std::string& name);
const char* NameOfEffect(DWORD effect);

// Writes the types of the data as an argument of a script. If files are dragged, an untrusted page only
// learns that they are files, because other formats may contain their paths.
std::string WriteTypes(const TmsClip::DataPtr& data, bool isTrusted);
// Writes the texts and the contents of files as arguments of a script. `tooLarge` gets the names of files
// that are left out, since a page cannot take so much at once.
std::string WriteContents(const TmsClip::DataPtr& data, bool isTrusted, std::vector<std::wstring>& tooLarge);

}  // namespace TmsBrowser
