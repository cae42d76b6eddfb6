#pragma once

#include <map>
#include <unordered_set>

#include "frames/Element.h"

class ICompositeItem;
class WContainer;
class WorkspaceComparison;

// The floating panels that belong to a layout.
struct FloatingPanels {
    std::vector<WContainer*> contents;
    std::vector<WXmlNode> next;  // the saved frames with the floating panels of the next workspace
};

// For a change of workspace: the panels and bars that have the same content in both layouts. Their elements
// keep their windows and bindings, and only move to their new places.
class WKeptContent {
public:
    using Str = TmsStringT<wchar_t>;
    using Guids = std::unordered_set<WCmnUI_Guid>;

    WKeptContent() = default;  // keeps only the documents
    // Create this object between layout.ReadNextLayout() and layout.DeleteFormerLayout().
    WKeptContent(WContainer& layout, const FloatingPanels& floating, const WorkspaceComparison& comparison);
    ~WKeptContent();  // deletes the elements that Take() has not handed out
    WKeptContent(const WKeptContent&) = delete;
    WKeptContent& operator=(const WKeptContent&) = delete;

    const Guids& GetBars() const { return bars; }
    // Whether a floating frame may stay open, because its content is the same in the next workspace. If so,
    // GetBars() also returns the bars in the frame.
    bool Keep(WContainer& content, const WorkspaceComparison& comparison);

    // Moves the kept windows directly into the window of `layout`, because the containers around them will be
    // deleted. Also moves the documents, even if the next layout has no place for them.
    void Collect(WContainer& layout);
    ICompositeItem* GetDocumentHost() const { return documentHost; }  // null: there is none
    struct OpenView {
        TmsUtils::Weak<IElement> element;
        Str host;  // GUID of the view host that contained the view
    };
    // The views that the program has opened, except those in the document host.
    const std::vector<OpenView>& GetOtherViews() const { return otherViews; }
    const Str& GetActiveView() const { return activeView; }
    bool Has(const WXmlNode& place) const;  // whether an element is still kept for this place
    // Hands out the kept element for a node of the next layout, as a child of `parent`. Null: the caller has
    // to create a new element.
    IElement* Take(const WXmlNode& place, WContainer& parent);

private:
    // The panels and bars that Take() has not handed out yet. The key consists of the kind and the GUID.
    std::map<Str, TmsUtils::Weak<IElement>, LessNoCase> waiting;
    std::vector<TmsUtils::Weak<IElement>> taken;
    Guids bars;
    ICompositeItem* documentHost = nullptr;
    std::vector<OpenView> otherViews;
    Str activeView;  // id of the view that was active before the change
};
