/*
 * Translates dragged data in both directions: the answer of a page's script becomes clipboard
 * formats, and clipboard formats become JavaScript literals that the caller puts into a script
 * call. For a drag out of the page, ReadPageDrag parses the answer line by line and may add a
 * picture to a dragged address. For data that comes in, TextsOf decides by trust which formats a
 * page learns of. WriteTypes and WriteContents both build on it, so the types announced during a
 * drag follow the same rules as the texts delivered with the drop. No state is kept between calls.
 */
#include "platform/pages/page-drag-data.h"

#include "platform/drawing/pixels.h"
#include "platform/kernel/base64.h"
#include "platform/kernel/text.h"
#include "platform/ole/memory.h"
#include "platform/pages/page-window.h"
#include "platform/utils/files.h"

#include <filesystem>
#include <sstream>

namespace TmsBrowser {
namespace {

constexpr const char* textType = "text/plain";
// Counted before the conversion to base64, which adds a third: 32 MiB of files become about 43 MiB
// of script.
constexpr size_t largestDrop = size_t{32} << 20;  // bytes of files that a page gets with one drop

// Returns a string literal for a script, in which each byte is one character.
std::string QuoteBytes(std::string_view bytes) {
    static constexpr char digits[] = "0123456789abcdef";
    std::string quoted = "'";
    for (const char c : bytes) {
        // Where char is signed, bytes from 0x80 up are negative and would index outside `digits`.
        const auto byte = static_cast<unsigned char>(c);
        // A quote or backslash would end or change the literal, and a raw line break may not stand
        // in it. Such bytes are written in hex; a line break becomes \x0a.
        if (byte >= ' ' && byte < 127 && c != '\'' && c != '\\')
            quoted += c;
        else
            (((quoted += "\\x") += digits[byte >> 4]) += digits[byte & 15]);
    }
    return quoted + "'";
}
// Rebuilds characters from UTF-8 bytes within the page: é is written as '\xc3\xa9', `escape` turns
// this into %C3%A9, and `decodeURIComponent` reads that as one character.
std::string QuoteText(const std::string& text) {
    return "decodeURIComponent(escape(" + QuoteBytes(text) + "))";
}

std::vector<BYTE> ToBlock(const std::string& type, const std::string& text) {
    // Only plain text changes its encoding, because it is offered as CF_UNICODETEXT. Other types
    // keep their UTF-8 bytes.
    if (type != textType) return {text.begin(), text.end()};
    const HGLOBAL block = TmsOle::BlockFromText(TmsPlatform::FromUtf8(text).ToStdString());
    const auto* const bytes = static_cast<const BYTE*>(GlobalLock(block));
    std::vector<BYTE> copy(bytes, bytes + GlobalSize(block));
    GlobalFree(block);
    return copy;
}

// Returns the types and texts that a page can use: plain text, and formats whose names are MIME types, except
// pictures. If there are files, a trusted page also gets their addresses; an untrusted page only learns that
// there are files. `needsTexts` false: only the types are needed.
std::vector<std::pair<std::string, std::string>> TextsOf(const TmsClip::DataPtr& data, bool isTrusted,
                                                         bool needsTexts) {
    std::vector<std::pair<std::string, std::string>> texts;
    const std::vector<std::wstring> files = data.Files();
    if (!files.empty()) {
        // An entry without text: its presence alone tells the page that files are dragged.
        texts.emplace_back("tms-files", "");
        if (!isTrusted) return texts;  // nothing else, since other formats may contain the paths of the files
        std::string addresses;
        for (const std::wstring& file : files)
            addresses += TmsPlatform::ToUtf8(SystemIO::URL::FromFilePath(file).AsView()) + "\r\n";
        texts.emplace_back("text/uri-list", addresses);
    }
    if (!data.GetView()) return texts;
    for (const TmsClip::FormatView& format : data.GetView()->GetViewsForAllFormats()) {
        const std::string type = TmsPlatform::ToUtf8(format.name);
        if (format.name == L"CF_UNICODETEXT") {
            texts.emplace_back(textType, needsTexts ? TmsPlatform::ToUtf8(data.Text()) : "");
        } else if (type.find('/') != type.npos && !type.starts_with("image/")) {
            // A format named text/html gets here. "HTML Format" has no slash and image/png is a
            // picture, so both are left out.
            const std::vector<BYTE> bytes = needsTexts ? format.read() : std::vector<BYTE>();
            texts.emplace_back(type, std::string(bytes.begin(), bytes.end()));
        }
    }
    return texts;
}

// The dragged picture: read from its file, else cut out of what the page shows.
SkBitmap GetDraggedPicture(const std::string& address, const std::string& place, const SkBitmap& shown,
                           int zoom) {
    const std::wstring name = TmsPlatform::FromUtf8(address).ToStdString();
    // Other schemes, and files that yield no picture, go on to the cut below.
    if (SchemeOf(name) == L"file") {
        const std::string content = TmsKernel::ReadFile(PathOfAddress(name)).value_or("");
        const std::vector<BYTE> bytes(content.begin(), content.end());
        const TmsClip::MimeDataView file({{TmsClip::formats::Picture().name, bytes}});
        if (SkBitmap picture = file.Picture(); !picture.drawsNothing()) return picture;
    }
    double left = 0, top = 0, width = 0, height = 0;
    SkBitmap section, copy;
    // `place` must hold four numbers; otherwise the result is an empty bitmap, which callers
    // recognize by drawsNothing.
    if (!(std::istringstream(place) >> left >> top >> width >> height)) return copy;
    // Converts lengths of the page to pixels of `shown`, with `zoom` in percent and fractions cut
    // off: at 150, 10 becomes 15 and 33 becomes 49.
    const auto scaled = [&](double length) { return static_cast<int>(length * zoom / 100); };
    if (!shown.extractSubset(&section,
                             SkIRect::MakeXYWH(scaled(left), scaled(top), scaled(width), scaled(height))))
        return copy;
    // `section` shares its pixels with `shown`, so they are copied into memory that the result
    // owns.
    copy.allocPixels(section.info());
    section.readPixels(copy.pixmap());
    return copy;
}

}  // namespace

// Names may combine effects: "copyLink" gives copy and link. A name without a known part, such as
// "none", gives DROPEFFECT_NONE.
DWORD ParseEffect(const std::string& name) {
    if (name == "all" || name == "uninitialized") return DROPEFFECT_COPY | DROPEFFECT_MOVE | DROPEFFECT_LINK;
    const auto has = [&](const char* part) {  // also finds `part` capitalized, as "move" in "copyMove"
        const std::string capital = std::string(1, static_cast<char>(std::toupper(*part))) + (part + 1);
        return name.find(part) != name.npos || name.find(capital) != name.npos;
    };
    return (has("copy") ? DROPEFFECT_COPY : 0) | (has("move") ? DROPEFFECT_MOVE : 0) |
           (has("link") ? DROPEFFECT_LINK : 0);
}
// Names a single effect, with move before copy before link. It therefore does not reverse
// ParseEffect: "all" comes back as "move".
const char* NameOfEffect(DWORD effect) {
    return effect & DROPEFFECT_MOVE   ? "move"
           : effect & DROPEFFECT_COPY ? "copy"
           : effect & DROPEFFECT_LINK ? "link"
                                      : "none";
}

// The answer has the allowed effects in its first line and the place of a dragged image, or
// nothing, in its second. Then each type is followed by its text on a line of its own.
std::optional<PageDrag> ReadPageDrag(const std::string& answer, const SkBitmap& shown, int zoom) {
    std::istringstream lines(answer);
    std::string allowed, place, type, text;
    std::getline(lines, allowed);
    std::getline(lines, place);
    std::vector<std::pair<std::wstring, std::vector<BYTE>>> contents;
    while (std::getline(lines, type)) {
        // Read before the type is checked, so that a skipped type takes its text along and the
        // next line is a type again.
        std::getline(lines, text);
        if (type.find('/') == type.npos) continue;  // pages may only offer MIME types
        text =
            TmsPlatform::ToUtf8(SystemIO::URL::Unescape(TmsPlatform::FromUtf8(text).ToStdString()).AsView());
        // The picture is offered in addition to its address and ahead of it. Without a picture,
        // the address is still dragged.
        if (type == "text/uri-list" && !place.empty())
            if (const SkBitmap picture = GetDraggedPicture(text, place, shown, zoom); !picture.drawsNothing())
                contents.push_back({TmsClip::formats::Picture().name,
                                    TmsClip::MimeDataView(picture).Get(TmsClip::formats::Picture())});
        contents.push_back({type == textType ? L"CF_UNICODETEXT" : TmsPlatform::FromUtf8(type).ToStdString(),
                            ToBlock(type, text)});
    }
    if (contents.empty()) return {};
    return PageDrag{ParseEffect(allowed), TmsClip::MimeDataView(std::move(contents))};
}

std::string WriteTypes(const TmsClip::DataPtr& data, bool isTrusted) {
    std::string types = "[";
    // The comma after the last entry is harmless, since JavaScript adds no element for it.
    for (const auto& [type, text] : TextsOf(data, isTrusted, false)) types += QuoteText(type) + ",";
    return types + "]";
}

std::string WriteContents(const TmsClip::DataPtr& data, bool isTrusted, std::vector<std::wstring>& tooLarge) {
    std::string texts = "[", files = "[";
    for (const auto& [type, text] : TextsOf(data, isTrusted, true))
        texts += "[" + QuoteText(type) + "," + QuoteText(text) + "],";
    // All files share this limit, in their order. With files of 20, 15 and 10 MiB, the first
    // leaves 12, the second is refused, and the third still fits.
    size_t room = largestDrop;
    for (const std::wstring& file : data.Files()) {
        const std::filesystem::path path = TmsKernel::NativePath(file);
        std::error_code unknown;
        // Folders are passed over without being reported in `tooLarge`.
        if (!std::filesystem::is_regular_file(path, unknown)) continue;
        // The page gets only the name of the file, not its folder.
        const std::string name = path.filename().string();
        const auto size = std::filesystem::file_size(path, unknown);
        // A file that is too large is left out, not truncated: the page would take the truncated file for the
        // complete one.
        if (unknown || size > room) {
            tooLarge.push_back(TmsPlatform::FromUtf8(name).ToStdString());
            continue;
        }
        room -= size;
        // Base64 contains neither quotes nor backslashes, so it needs no escaping here.
        files += "[" + QuoteText(name) + ",'" + TmsKernel::ToBase64(TmsKernel::ReadFile(file).value_or("")) +
                 "'],";
    }
    return texts + "]," + files + "]";
}

}  // namespace TmsBrowser
