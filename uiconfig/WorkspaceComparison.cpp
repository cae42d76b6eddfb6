/*
 * Reduces each of two workspace documents to maps from GUID to text, and keeps the GUIDs whose
 * texts differ or exist on one side only. The constructor does all of this, once for each kind of
 * element, so later queries only look up the finished sets. No nodes of the documents are kept.
 */
#include "uiconfig/WorkspaceComparison.h"

#include <map>

using Str = TmsStringT<wchar_t>;

namespace {

constexpr wchar_t kFloating[] = L"states/state/frame/float/frame";

// For each GUID the text to compare: the XML of the element, or only its attribute "collapsed".
using TextsByGuid = std::map<Str, Str, LessNoCase>;

// Texts of entries with the same GUID are joined in document order. Entries without a GUID share
// the empty key.
TextsByGuid TextsOf(const WXmlNode& document, const WXPath& path) {
    TextsByGuid texts;
    for (const WXmlNode& entry : document.GetNodes(path))
        if (entry.DoesNodeExist(L"node()|@*"))  // skips empty entries
            texts[entry.Attribute(L"@guid").GetString()] += entry.GetXml();
    return texts;
}

TextsByGuid TextsOfStates(const WXmlNode& document, bool areCollapsed) {
    TextsByGuid texts;
    for (const WXmlNode& entry : document.GetNodes(L"states/state/*")) {
        Str text = entry.Attribute(L"@collapsed").GetString();
        if (!areCollapsed) {
            // Works on a copy, because deleting the attribute from `entry` would change the
            // caller's document.
            const WXmlNode remaining = entry.Clone(true);
            remaining.Attribute(L"@collapsed").Delete();
            // A container left with nothing but its "guidRef" counts as absent.
            text = remaining.DoesNodeExist(L"*|@*[name()!='guidRef']") ? remaining.GetXml() : Str();
        }
        // The state's name goes before the text, so moving the same settings to another state
        // counts as a difference.
        if (!text.IsEmpty())
            texts[entry.Attribute(L"@guidRef").GetString()] +=
                entry.GetParent().Attribute(L"@name").GetString() + text;
    }
    return texts;
}

std::set<Str, LessNoCase> FindDifferences(const TextsByGuid& former, const TextsByGuid& current) {
    std::set<Str, LessNoCase> different;
    // Both directions are needed: with former {A: x, B: y} and current {B: y, C: z}, the first
    // pass finds A and the second C.
    for (const TextsByGuid* const own : {&former, &current})
        for (const auto& [guid, text] : *own) {
            const TextsByGuid& others = own == &former ? current : former;
            const auto other = others.find(guid);
            if (other == others.end() || other->second != text) different.insert(guid);
        }
    return different;
}

}  // namespace

// `items` must stay declared before `areDefaultsSame`, whose initializer reads it.
WorkspaceComparison::WorkspaceComparison(const WXmlNode& former, const WXmlNode& current)
    : items(FindDifferences(TextsOf(former, L"items/*"), TextsOf(current, L"items/*"))),
      bars(FindDifferences(TextsOf(former, L"commandBars/*"), TextsOf(current, L"commandBars/*"))),
      states(FindDifferences(TextsOfStates(former, false), TextsOfStates(current, false))),
      collapsed(FindDifferences(TextsOfStates(former, true), TextsOfStates(current, true))),
      frames(FindDifferences(TextsOf(former, kFloating), TextsOf(current, kFloating))),
      // `items` contains the GUID of each item that differs. <controlResources> and <whatsNew> have none: if
      // one of them differs, `items` contains an empty text.
      areDefaultsSame(!items.contains(Str())) {}
