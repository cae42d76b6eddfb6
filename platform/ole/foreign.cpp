/*
 * Converts data between clipboard formats and the MIME types of other programs, in both
 * directions. Outgoing data becomes a list of types, each with a function that fetches and encodes
 * its block when called. Incoming data works the other way round: the offered types determine the
 * formats, and blocks are built from bytes that pass through one cache. Both directions share the
 * mapping between types and formats, so a registered name must survive the way from type to format
 * and back. Failed reads are remembered, so that a program that hangs is not asked again at once.
 */
#include "platform/ole/foreign.h"

#include "platform/kernel/addresses.h"
#include "platform/kernel/text.h"
#include "platform/ole/memory.h"
#include "platform/utils/files.h"

#include <algorithm>
#include <set>

using TmsDisplay::kCopiedFilesType;
using TmsDisplay::kFilesType;
using TmsDisplay::kTextTypes;

namespace TmsOle {
namespace {

bool IsMimeType(std::string_view name) { return name.find('/') != std::string_view::npos; }

// The MIME type of a clipboard format; empty: none.
std::string TypeOf(UINT format) {
    if (format == CF_UNICODETEXT) return kTextTypes[0];
    if (format == CF_HDROP) return kFilesType;
    wchar_t name[256] = {};
    // If the format has no name, the buffer stays empty. An empty name has no slash, so the result
    // is empty, too.
    GetClipboardFormatNameW(format, name, 256);
    const std::string type = TmsKernel::ToUtf8(name);
    return IsMimeType(type) ? type : std::string();
}

// The clipboard format for a MIME type; 0: none. Limits the number of types, so that other programs cannot
// use up all formats.
UINT FormatOf(const std::string& type) {
    if (TmsDisplay::IsTextType(type)) return CF_UNICODETEXT;
    if (type == kFilesType) return CF_HDROP;
    // A name of 255 bytes has at most 255 UTF-16 units, so it fits into the buffer of `TypeOf`
    // with its final zero.
    constexpr size_t mostNames = 1'000, longestName = 255;
    static auto& names = *new std::set<std::string>;
    if (!IsMimeType(type) || type.size() > longestName) return 0;
    // When the limit is reached, names that are already in the set still get their format; only
    // new ones are refused.
    if (names.size() == mostNames && !names.contains(type)) return 0;
    names.insert(type);
    return RegisterClipboardFormatW(TmsKernel::FromUtf8(type).c_str());
}

// Replaces the line ends of a text. This program uses two characters, others use one.
std::wstring WithLineEnds(std::wstring_view text, std::wstring_view end) {
    std::wstring changed;
    for (size_t i = 0; i < text.size(); ++i) {
        // Skips the first character of a pair, so that the pair counts as one line end. With
        // two-character ends, "a\nb\r\nc" becomes "a\r\nb\r\nc". A single '\r' is kept as it is.
        if (text[i] == L'\r' && i + 1 < text.size() && text[i + 1] == L'\n') ++i;
        if (text[i] == L'\n')
            changed += end;
        else
            changed += text[i];
    }
    return changed;
}

std::vector<std::string> AddressesOf(const std::wstring& files) {
    std::vector<std::string> addresses;
    for (const std::wstring& file : TmsKernel::PathsFromLines(files))
        addresses.push_back(TmsKernel::ToUtf8(SystemIO::URL::FromFilePath(file).AsView()));
    return addresses;
}

// Two files A and B give "A\r\nB\r\n" as `kFilesType`, with an end after each address, but
// "copy\nA\nB" as the other type, with separators only. That is why `type` is needed besides
// `format`.
std::string EncodeForOthers(UINT format, const std::string& type, HGLOBAL block) {
    std::string bytes;
    if (format == CF_UNICODETEXT)
        bytes = TmsKernel::ToUtf8(WithLineEnds(TextFromBlock(block), L"\n"));
    else if (format == CF_HDROP && type == kFilesType)
        for (const std::string& address : AddressesOf(TextFromBlock(block))) bytes += address + "\r\n";
    else if (format == CF_HDROP)
        for (const std::string& address : AddressesOf(TextFromBlock(block)))
            bytes += (bytes.empty() ? "copy\n" : "\n") + address;
    else
        bytes.assign(static_cast<const char*>(GlobalLock(block)), GlobalSize(block));
    return bytes;
}

}  // namespace

ExchangeData MakeExchangeData(IDataObject& data) {
    ExchangeData all;
    const auto add = [&](UINT format, const std::string& type) {
        // `format` and `type` are copied into the function, because it runs after this loop has
        // ended.
        all.emplace_back(type, [data = TmsUtils::comlike_ptr(&data), format, type] {
            const HGLOBAL block = data->GetGlobalData(format);
            std::string bytes = block ? EncodeForOthers(format, type, block) : std::string();
            // The block belongs to this function once it is returned. It can be freed here because
            // `bytes` is a copy.
            GlobalFree(block);
            return bytes;
        });
    };
    for (const UINT format : data.GetFormats()) {
        if (const std::string type = TypeOf(format); !type.empty()) add(format, type);
        // Files are offered under two types, so one format can add two entries.
        if (format == CF_HDROP) add(format, kCopiedFilesType);
    }
    return all;
}

ForeignData::ForeignData(Types getTypes, Reader read)
    : Counted(IID_IDataObject), getTypes(std::move(getTypes)), read(std::move(read)) {}

void ForeignData::Close() {
    getTypes = nullptr;
    read = nullptr;
}

void ForeignData::ReadAll() {
    // The results are ignored, because `GetBytes` keeps what it reads in `contents`. `GetFormats`
    // gives one format for all text types, so the text is read once.
    for (const UINT format : GetFormats()) GetBytes(TypeOf(format));
}

// Returns null if the data cannot be had now. The pointer stays valid as long as this object,
// because entries of a map do not move and none is erased.
const std::string* ForeignData::GetBytes(const std::string& type) {
    const auto found = contents.find(type);
    // Looks here before checking `read`, so that data that was read is still found after `Close`.
    if (found != contents.end()) return &found->second;
    constexpr uint64_t pause = 5'000;
    const uint64_t now = IDisplay::Get().GetTime();
    const auto last = failed.find(type);
    if (!read || now < hungUntil || (last != failed.end() && now < last->second + pause)) return nullptr;
    std::optional<std::string> bytes = read(type);
    if (bytes) return &contents.emplace(type, std::move(*bytes)).first->second;
    const uint64_t end = IDisplay::Get().GetTime();
    // A read that took the whole pause counts as a timeout and blocks all types; a quick failure
    // blocks only its own. If a read starts at 0 and fails at 9,000, nothing is read before
    // 14,000.
    if (end >= now + pause) hungUntil = end + pause;
    failed[type] = end;
    return nullptr;
}

std::vector<UINT> ForeignData::GetFormats() {
    // The types are requested once and then kept. An empty list is requested again at the next
    // call.
    if (types.empty() && getTypes) types = getTypes();
    std::vector<UINT> formats;
    for (const std::string& type : types) {
        const UINT format = FormatOf(type);
        // Several text types lead to the same format, which must be listed only once.
        if (!format || std::ranges::find(formats, format) != formats.end()) continue;
        if (format == CF_HDROP) {  // skips the format if there are only web addresses, no files
            const std::string* const addresses = GetBytes(kFilesType);
            if (!addresses || TmsKernel::PathsFromAddressList(*addresses).empty()) continue;
        }
        formats.push_back(format);
    }
    return formats;
}

HGLOBAL ForeignData::GetGlobalData(UINT format) {
    // Checks the format against the offered ones first, so that the other program is never asked
    // for a type it does not have a format for.
    const std::vector<UINT> formats = GetFormats();
    if (std::ranges::find(formats, format) == formats.end()) return nullptr;
    const std::string* const bytes = GetBytes(TypeOf(format));
    if (!bytes) return nullptr;
    if (format == CF_UNICODETEXT) return BlockFromText(WithLineEnds(TmsKernel::FromUtf8(*bytes), L"\r\n"));
    if (format == CF_HDROP)
        return BlockFromText(TmsKernel::PathsToLines(TmsKernel::PathsFromAddressList(*bytes)));
    return BlockFromBytes({reinterpret_cast<const BYTE*>(bytes->data()), bytes->size()});
}

}  // namespace TmsOle
