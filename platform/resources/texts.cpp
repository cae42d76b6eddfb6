// Finds texts and their parts, such as the caption and the tooltip.

#include "platform/kernel/log.h"
#include "platform/resources/lists.h"
#include "platform/utils/log.h"

using Str = TmsStringT<wchar_t>;

namespace Framework {
namespace {

// Starts a part inside a text. What stands before the first mark is the lead; then come parts made
// of a mark, letters, an equals sign and a value, such as TT= for the tooltip.
constexpr wchar_t kMark = 1;

Str GetLead(const Str& text) {
    const int end = text.Find(kMark);
    return end < 0 ? text : text.Left(end);
}

// Scans from mark to mark and takes the first part with these letters. When there is none, `out`
// keeps its former value, which GetTooltipHeader and GetTooltipBody rely on to return an empty
// text.
bool GetPart(const Str& text, const wchar_t* letters, Str& out) {
    const Str::View all = text.AsView(), name = letters;
    for (size_t mark = 0; (mark = all.find(kMark, mark)) != Str::npos; ++mark) {
        // The part ends before the next mark. After the last mark, find returns npos, and substr
        // cuts the huge length down to the rest of the text.
        const Str::View part = all.substr(mark + 1, all.find(kMark, mark + 1) - mark - 1);
        // The equals sign must follow at once, so that a search for CT does not accept a part that
        // begins with CTX=.
        if (!part.starts_with(name) || !part.substr(name.size()).starts_with(L'=')) continue;
        out = Str(part.substr(name.size() + 1));
        return true;
    }
    return false;
}

// Unlike GetString, does not log a missing text, since not every item of the user interface has a text.
Str FindTextWithParts(const Str& id) { return TmsResources::FindText(id).value_or(Str()); }

bool GetPartOr(const Str& text, const wchar_t* letters, const Str& missing, Str& out) {
    const Str source = text;  // a copy, because `out` may be the same object
    if (GetPart(source, letters, out)) return true;
    out = missing;
    return false;
}

}  // namespace

// Without a CT part the lead serves as the caption, and the result is false although `out` is
// filled. GetTipText does the same for TT.
bool TextParser::GetCaptionText(const Str& text, Str& out) {
    return GetPartOr(text, L"CT", GetLead(text), out);
}
bool TextParser::GetTipText(const Str& text, Str& out) { return GetPartOr(text, L"TT", GetLead(text), out); }
// A header has no substitute: without a TH part, `out` becomes empty. The lead would only repeat
// the caption.
bool TextParser::GetTipHeaderText(const Str& text, Str& out) { return GetPartOr(text, L"TH", {}, out); }
bool TextParser::GetTipGuid(const Str& text, Str& out) { return GetPartOr(text, L"TG", {}, out); }
bool TextParser::GetVersionNewIn(const Str& text, Str& out) { return GetPartOr(text, L"NV", {}, out); }

// Turns the readable form into the marked one: in "Cut/Copy/TT=Moves", only the slash before TT=
// becomes a mark, and the one in "Cut/Copy" stays.
Str TextParser::ReplaceSlashes(const Str& text) {
    if (text.Find(L'/') < 0) return text;
    std::wstring result = text.ToStdString();
    for (size_t at = 0; (at = result.find(L'/', at)) != std::wstring::npos; ++at)
        for (const std::wstring_view letters : {L"CT=", L"TH=", L"TT=", L"TG="})
            if (std::wstring_view(result).substr(at + 1).starts_with(letters)) result[at] = kMark;
    return result;
}

// The reverse of GetPart: a lead "Save" with only the tooltip "Saves" gives "Save", a mark and
// "TT=Saves". Parts that are null or empty are left out, so a later search reports them as
// missing.
Str TextParser::CombineString(const wchar_t* lead, const wchar_t* caption, const wchar_t* longPrompt,
                              const wchar_t* tooltip, const wchar_t* header, const wchar_t* tipGuid,
                              const wchar_t* newIn) {
    Str result(lead);
    const std::pair<const wchar_t*, const wchar_t*> parts[] = {{L"CT=", caption}, {L"LP=", longPrompt},
                                                               {L"TT=", tooltip}, {L"TH=", header},
                                                               {L"TG=", tipGuid}, {L"NV=", newIn}};
    for (const auto& [letters, text] : parts)
        if (text && *text) result += Str(&kMark, 1) + letters + text;
    return result;
}

// Falls back to the tooltip body. False therefore means that there is no LP part, not that `out`
// is empty.
bool TextParser::GetLongPromptText(const wchar_t* id, Str& out) {
    const Str text = FindTextWithParts(id);
    if (GetPart(text, L"LP", out)) return true;
    out = Resources::GetTooltipBody(id);
    return false;
}

// Logs a missing text: otherwise a misspelt name would leave a gap without any explanation.
Str Resources::GetString(const Str& id) {
    const std::optional<Str> text = TmsResources::FindText(id);
    if (!text && TmsKernel::IsLogWanted())
        TmsPlatform::LogOnce((L"there is no text \"" + id + L"\"").ToStdString());
    return text.value_or(Str());
}

Str Resources::GetCaption(const Str& id) {
    Str caption;
    TextParser::GetCaptionText(FindTextWithParts(id), caption);
    return caption;
}
Str Resources::GetTooltipHeader(const Str& id) {
    Str header;
    GetPart(FindTextWithParts(id), L"TH", header);
    return header;
}
// Unlike TextParser::GetTipText, does not fall back to the lead, so a text without a TT part has
// an empty body.
Str Resources::GetTooltipBody(const Str& id) {
    Str body;
    GetPart(FindTextWithParts(id), L"TT", body);
    return body;
}

IconId Resources::GetIcon(const Str& id) {
    const auto entry = TmsResources::FindIcon(id);
    return entry ? entry->icon : IconId();
}

}  // namespace Framework

// `parts` is a set of flags. With both of them, "&Save\tCtrl+S" becomes "Save".
Str StripMenuText(const Str& text, int parts) {
    std::wstring result;
    const Str::View all = text.AsView();
    for (size_t i = 0; i < all.size(); ++i) {
        if ((parts & MenuText_Shortcut) && all[i] == L'\t') break;
        if ((parts & MenuText_Mnemonics) && all[i] == L'&') {
            // A single ampersand, also one at the very end, is dropped. Of a pair, one is skipped
            // and the other is kept as a literal character.
            if (i + 1 >= all.size() || all[i + 1] != L'&') continue;
            ++i;
        }
        result += all[i];
    }
    // The loop only leaves characters out, so an equal length means that nothing has changed.
    return result.size() == all.size() ? text : Str(result);
}

// Makes ampersands literal in a menu: "R&D" becomes "R&&D", which StripMenuText turns back if it
// is asked to remove mnemonics.
Str ToMenuText(Str text) { return text.Replace(L"&", L"&&"); }
