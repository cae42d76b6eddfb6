#pragma once

#include <memory>
#include <vector>

#include "platform/xml.h"
#include "xplatform/lists/ListDataControl.h"
#include "xplatform/lists/NavigableListEntry.h"

// One part of a composite row.
class PartRecord {
public:
    Framework::ListData::Item name;
    Framework::ImageList images;                       // kept: `thing` may have a plain pointer to this list
    std::unique_ptr<Glazier::WStaticLikeThing> thing;  // null only for a thumbnail without an image list
};

// A row that is painted from a template: parts at its left and right side, and one that fills the rest.
// Clicks on a part are reported to the list's source. B: Glazier::Button<...>.
template <class B>
class WNavigableListCompositeEntry : public WNavigableListEntryBase {
public:
    using Event = Framework::ListData::Event;
    using Item = Framework::ListData::Item;
    using Target = TmsUtils::Delegate<void(Row, Event, Item)>;
    using Str = TmsStringT<wchar_t>;

    WNavigableListCompositeEntry(Row row, _ICmnUI_UIItem& item, const WXmlNode& rowNode,
                                 const Target& target);
    ~WNavigableListCompositeEntry() override;

    void PaintEntry(const Framework::DCXCDC& dc, const Glazier::IMetrics& metrics, const CRect& rect,
                    std::optional<unsigned> state, bool isLastRow) override;
    void HideEntry() override;
    CRect GetContentRect() const override;
    CSize GetContentExtent() const override;
    bool IsPressed() const override;

private:
    using Part = std::unique_ptr<PartRecord>;

    Part BuildPart(const WXmlNode& node);
    std::unique_ptr<B> MakeButton(const WXmlNode& node, const Str& type, PartRecord& part);
    typename B::Events MakeEvents(const Item& part);
    bool IsInnerPartHot() const;
    void Report(const Item& part, Event event, bool activates);
    void Layout(const Glazier::IMetrics& metrics, const CRect& rect);
    template <class F>
    void ForEachThing(F&& visit) const;

    Part mainPart;  // covers the whole row
    std::vector<Part> leftParts, rightParts;
    Part fillPart;
    Target eventTarget;
};
extern template class WNavigableListCompositeEntry<Glazier::Button<Glazier::WCrossPlatformThing>>;
extern template class WNavigableListCompositeEntry<Glazier::Button<Glazier::WHotTrackedLikeThing>>;
