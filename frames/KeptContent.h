#pragma once

#include <map>
#include <unordered_set>

#include "frames/Element.h"

class ICompositeItem;
class WContainer;
class WorkspaceComparison;

// What belongs to a layout, but has frames of its own.
struct FloatingPanels {
    std::vector<WContainer*> contents;
    std::vector<WXmlNode> next;  // as the next layout has them
};

// The panels and bars of a layout that the next one shows as well, with the same in them. Their elements keep
// their windows, and what is in these its bindings; they only move to their new places.
class WKeptContent {
public:
    using Str = TmsStringT<wchar_t>;
    using Guids = std::unordered_set<WCmnUI_Guid>;

    WKeptContent() = default;  // all is made anew
    // `layout` has read the next one already, and its children are still those of the former.
    WKeptContent(WContainer& layout, const FloatingPanels& floating, const WorkspaceComparison& comparison);
    ~WKeptContent();  // what has found no place goes
    WKeptContent(const WKeptContent&) = delete;
    WKeptContent& operator=(const WKeptContent&) = delete;

    const Guids& GetBars() const { return bars; }
    // Whether a frame outside of the layout may stay with all that it holds, which then counts as kept.
    bool Keep(WContainer& content, const WorkspaceComparison& comparison);

    // Takes them out of the former layout, which goes; their windows wait in that of `layout`. So do the
    // documents, whatever the next one says.
    void Collect(WContainer& layout);
    ICompositeItem* GetDocumentHost() const { return documentHost; }  // null: there was none
    bool Has(const WXmlNode& place) const;  // still, for this node of the next layout
    // For this node of the next layout, as a child of `parent`; null: it has to be made.
    IElement* Take(const WXmlNode& place, WContainer& parent);

private:
    std::map<Str, TmsUtils::Weak<IElement>, LessNoCase> waiting;  // by kind and GUID
    std::vector<TmsUtils::Weak<IElement>> taken;
    Guids bars;
    ICompositeItem* documentHost = nullptr;
};
