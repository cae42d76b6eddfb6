/*
 * Builds the parts of a composite row from its template node, lays them out, paints them and
 * reports their mouse events to the list. The constructor makes a main part that covers the whole
 * row, parts docked at the left and right, and one part that fills the rest. Each paint first
 * computes the rectangles again, then draws the main part and the others on top of it. Events pass
 * from a part's callbacks through Report to `eventTarget`, with the row number that the entry has
 * at that moment. The rows of a list must be painted from top to bottom, because they share the
 * state of the border lines.
 */
#include "xplatform/lists/NavigableListCompositeEntry.h"

#include <algorithm>

#include "core/DocumentLog.h"
#include "items/UIItem.h"
#include "platform/windows/desktop.h"
#include "xplatform/lists/TreeCtrlListener.h"

namespace {

constexpr const wchar_t* compositeType = L"listItemComposite";

// Returns the row's "container", which describes the parts. Without a "container", returns the row itself if
// it is an "itemData", otherwise an invalid node.
WXmlNode FindTemplate(const WXmlNode& rowNode) {
    if (const WXmlNode container = rowNode.GetNode(L"container"); container.IsValid()) return container;
    return rowNode.GetName() == L"itemData" ? rowNode : WXmlNode();
}

Framework::Theme::ARGB ReadColor(const WXmlNode& node) {
    // The color can be written as a signed or as an unsigned number.
    const double number = std::clamp(node.Attribute(L"@color").GetDouble(), -2147483648.0, 4294967295.0);
    // The detour through long long is needed because converting a negative double directly to an
    // unsigned type is undefined. Both -1 and 4294967295 give 0xFFFFFFFF. The clamp keeps the
    // number in the range of long long.
    return Framework::Theme::ARGB(static_cast<uint32_t>(static_cast<long long>(number)));
}

// Adjacent rows share one line, which the upper row draws.
bool upperRowDrewLine = false;

void PaintBorders(const Framework::DCXCDC& dc, const Glazier::IMetrics& metrics, const CRect& rect,
                  int borders, bool isLastRow) {
    using Glazier::WGlazier;
    WGlazier painter(metrics);
    for (const unsigned side : {WGlazier::Top, WGlazier::Bottom, WGlazier::Left, WGlazier::Right}) {
        // Skips the top line if the row painted before has already drawn it as its bottom line.
        // Otherwise the line would be drawn twice.
        if (!(borders & side) || (side == WGlazier::Top && upperRowDrewLine)) continue;
        painter.DrawLine(dc, rect, metrics.ScaleV(1), Glazier::SchemeColorAt(Glazier::Color_Line), side);
    }
    // The last row leaves false behind, so the first row of the next pass draws its own top line.
    upperRowDrewLine = (borders & WGlazier::Bottom) && !isLastRow;
}

// A part that also passes a press on to the list, so that the list selects the row. Releases of the left
// button are passed on, too.
template <class B>
class PassThroughPart : public B {
public:
    using B::B;

protected:
    bool OnMouseDown(int button, CPoint point, unsigned flags) override {
        // The base class still handles the press, but its result is dropped: returning false is
        // what lets the list see the press, too.
        B::OnMouseDown(button, point, flags);
        return false;
    }
    bool OnMouseUp(int button, CPoint point, unsigned flags) override {
        constexpr int left = 1;
        // The base class must be called first. If `button != left` stood in front, the part itself
        // would miss the release of the left button.
        return B::OnMouseUp(button, point, flags) && button != left;
    }
};

int PartSize(const Glazier::WStaticLikeThing& thing, const Glazier::IMetrics& metrics, int rowHeight) {
    const int size = thing.GetFixedSize();
    // -1 is also the default of "@fixedHeight" in BuildPart. Such a part is as high as the inner
    // area of the row, which is already in pixels and must not be scaled again.
    return size == -1 ? rowHeight : metrics.ScaleV(size);
}

}  // namespace

template <class B>
WNavigableListCompositeEntry<B>::WNavigableListCompositeEntry(Row row, _ICmnUI_UIItem& item,
                                                              const WXmlNode& rowNode, const Target& target)
    : WNavigableListEntryBase(row, item), eventTarget(target) {
    const WXmlNode rowTemplate = FindTemplate(rowNode);
    if (!rowTemplate.IsValid()) {
        // A row without a node is not logged. In both cases the entry stays without parts, so the
        // other methods must expect `mainPart` and `fillPart` to be null.
        if (rowNode.IsValid())
            Framework::LogDocumentFault(Str(L"list ") + item.GetGUID().GetString(),
                                        Framework::DescribeUnfit(L"<itemData> for a row", rowNode.GetName()));
        return;
    }
    mainPart = BuildPart(rowTemplate);
    // Finds descendants at any depth, but not the template node itself, which has already become
    // `mainPart`. The order in the document decides the places: the first part of a side is the
    // outermost one.
    for (const WXmlNode& node : rowTemplate.GetNodes(L".//itemData")) {
        const Str dock = node.Attribute(L"@dock").GetString();
        if (dock == L"left")
            leftParts.push_back(BuildPart(node));
        else if (dock == L"right")
            rightParts.push_back(BuildPart(node));
        else
            fillPart = BuildPart(node);
    }
    // Runs after all parts are made. If several nodes have no left or right dock, each replaces
    // the `fillPart` before it, and only the surviving one may be registered.
    if constexpr (std::is_base_of_v<IMixin, B>) {
        if (INavigableRows* const rows = GetRows())
            ForEachThing([&](auto& thing) {
                if (auto* const part = dynamic_cast<IMixin*>(&thing)) rows->AddRowPart(*part);
            });
    }
}

template <class B>
WNavigableListCompositeEntry<B>::~WNavigableListCompositeEntry() {
    EndLifetime();
    if constexpr (std::is_base_of_v<IMixin, B>) {
        // Must undo each AddRowPart of the constructor while the parts still exist, because they
        // are destroyed right after this body.
        if (INavigableRows* const rows = GetRows())
            ForEachThing([&](auto& thing) {
                if (auto* const part = dynamic_cast<IMixin*>(&thing)) rows->RemoveRowPart(*part);
            });
    }
}

template <class B>
template <class F>
void WNavigableListCompositeEntry<B>::ForEachThing(F&& visit) const {
    const auto visitPart = [&](const Part& part) {
        if (part && part->thing) visit(*part->thing);
    };
    // PaintEntry relies on this order: parts visited later are painted over earlier ones. Parts
    // without a thing are skipped, so `visit` gets a valid reference.
    visitPart(mainPart);
    for (const Part& part : leftParts) visitPart(part);
    for (const Part& part : rightParts) visitPart(part);
    visitPart(fillPart);
}

// Making the parts

template <class B>
typename WNavigableListCompositeEntry<B>::Part WNavigableListCompositeEntry<B>::BuildPart(
    const WXmlNode& node) {
    auto part = std::make_unique<PartRecord>();
    const Str type = node.Attribute(L"@type").GetString();
    // Must be set before MakeButton is called, which copies the name into the callbacks of the
    // button.
    part->name = {type, node.Attribute(L"@id").GetString()};
    const bool isThumbnail = type == L"listItemThumbnail";
    if (type == L"listItemImage" || isThumbnail) part->images = GetNavigableUIItem()->GetImageList();
    // A thumbnail without an image list gets no thing at all and takes no room in the row. An
    // unknown type, in contrast, becomes an empty thing that is laid out like any other part.
    if (isThumbnail && !part->images) return part;

    part->thing = MakeButton(node, type, *part);
    if (!part->thing) part->thing = std::make_unique<Glazier::WEmptyLikeThing>();
    // The factor tells how far the next part is moved on, as a multiple of this part's height. 1
    // puts the parts side by side, and 0.5 lets them overlap by half.
    part->thing->SetLayoutFactor(node.Attribute(L"@scaleLayout").GetDouble(1));
    part->thing->SetFixedSize(node.Attribute(L"@fixedHeight").GetInt(-1));
    part->thing->SetSideOffset(node.Attribute(L"@leftRightOffset").GetInt());
    return part;
}

// Returns null for an unknown type. The part is then an empty space.
template <class B>
std::unique_ptr<B> WNavigableListCompositeEntry<B>::MakeButton(const WXmlNode& node, const Str& type,
                                                               PartRecord& part) {
    Glazier::IMixinHost* const host = GetNavigableUIItem()->GetMixinHost();
    const auto text = [&](const wchar_t* name) { return node.Attribute(name).GetString(); };
    const auto isSet = [&](const wchar_t* name) { return node.Attribute(name).GetBool(); };
    // Parts made with `passesThrough` let a press select the row as well. This is used for the row
    // itself, captions and static icons, while a press on a real button stays with the button.
    const auto make = [&](Glazier::StyleId style, const Str& icon, bool passesThrough = false) {
        auto button = passesThrough ? std::make_unique<PassThroughPart<B>>(host, MakeEvents(part.name), false,
                                                                           style, Str())
                                    : std::make_unique<B>(host, MakeEvents(part.name), false, style, Str());
        button->SetIcon(icon);
        return button;
    };

    std::unique_ptr<B> button;
    // The main part returns early, so the scale and "@showOnHot" do not apply to it. It is also
    // the only type whose borders are read.
    if (type == compositeType) {
        button = make(isSet(L"@primeItem") ? Glazier::Style_PrimeRow : Glazier::Style_Row, Str(), true);
        button->ButtonCheck(isSet(L"@check"));
        button->ThingEnable(node.Attribute(L"@enable").GetBool(true));
        button->SetBorders(node.Attribute(L"@borders").GetInt());
        return button;
    }
    if (type == L"checkButton") {
        // Here the checked state is shown by the choice of the icon, not by ButtonCheck as for the
        // other types.
        button = make(Glazier::Style_RowButton,
                      text(isSet(L"@check") ? L"@checkedResource" : L"@uncheckedResource"));
    } else if (type == L"button") {
        button = make(Glazier::Style_RowButton, text(L"@guid"));
    } else if (type == L"colorButton") {
        button = make(Glazier::Style_RowColorButton, text(L"@guid"));
        button->SetFillColor(ReadColor(node));
        button->ButtonCheck(isSet(L"@check"));
    } else if (type == L"caption") {
        constexpr int atLeft = 4, oneLine = 3, growing = 5;
        button = make(Glazier::Style_RowCaption, Str(), true);
        const Str weight = text(L"@fontWeight");
        // Any other weight, including a missing one, gives the font of the caption style.
        const auto font =
            weight == L"bold" ? Glazier::Font_Bold
            : weight == L"italic"
                ? Glazier::Font_Cue
                : static_cast<Glazier::Font>(Glazier::Schemes().Style(Glazier::Style_RowCaption).font);
        button->SetTextStyle(font, atLeft, isSet(L"@scaleCaption") ? growing : oneLine);
        button->SetCaption(text(L"@text"));
        button->ButtonCheck(isSet(L"@check"));
    } else if (type == L"listItemStaticIcon") {
        button = make(Glazier::Style_RowCaption, text(L"@guid"), true);
        // BuildPart sets `part.images` only for images and thumbnails. A thumbnail without images
        // never gets here, but a plain image is made even if the image list is null.
        button->ButtonCheck(isSet(L"@check"));
    } else if (part.images || type == L"listItemImage") {
        const bool isThumbnail = type == L"listItemThumbnail";
        button = std::make_unique<B>(host, MakeEvents(part.name), false,
                                     isThumbnail ? Glazier::Style_RowButton : Glazier::Style_RowImage,
                                     Framework::IImageDelayedPtr(part.images.Get(), text(L"@icon")));
        if (isThumbnail) button->ButtonCheck(isSet(L"@check"));
    } else {
        return nullptr;
    }
    button->ThingSetScale(node.Attribute(L"@scale_x").GetDouble(1), node.Attribute(L"@scale_y").GetDouble(1));
    button->ThingEnable(node.Attribute(L"@enable").GetBool(true));
    button->ThingSetShowOnHot(isSet(L"@showOnHot"));
    return button;
}

// Events

template <class B>
typename B::Events WNavigableListCompositeEntry<B>::MakeEvents(const Item& part) {
    const Str& type = part.type;
    const bool isButton = type == L"button" || type == L"listItemImage" || type == L"listItemThumbnail";
    typename B::Events events;
    // The callbacks hold a copy of `part`, because the argument may be gone when they run. They
    // read the row number only when the event occurs, so a pressed entry that DeleteEntries has
    // renumbered reports its new row. A "checkButton" or "colorButton" reports Pressed, not
    // ButtonPressed.
    events.onClick = [this, part, event = isButton ? Event::ButtonPressed : Event::Pressed] {
        if (part.type != compositeType || !IsInnerPartHot()) Report(part, event, true);
    };
    events.onRightClick = [this, part] { Report(part, Event::RightClicked, false); };
    if (type == L"caption") events.onDoubleClick = [this, part] { Report(part, Event::DoubleClicked, true); };

    auto* const listener = dynamic_cast<Framework::ITreeCtrlListener*>(GetNavigableUIItem());
    // Items that are not listeners get neither drags nor tooltips.
    if (!listener) return events;
    // AllowsDrag is asked once, when the part is made. A later change affects only entries that
    // are created afterwards.
    if (listener->AllowsDrag())
        events.onDragStart = [this, listener] { listener->OnBeginDrag(static_cast<int>(GetRow())); };
    events.onTooltip = [this, listener, part](CPoint point, const CRect& rect) {
        if (part.type != compositeType || !IsInnerPartHot())
            listener->OnShowTooltip(static_cast<int>(GetRow()), part, point, rect);
    };
    return events;
}

template <class B>
bool WNavigableListCompositeEntry<B>::IsPressed() const {
    bool isPressed = false;
    ForEachThing([&](const Glazier::WStaticLikeThing& thing) {
        // The cast skips empty things, which cannot be pressed. One pressed part is enough for
        // DeleteEntries to keep the whole entry.
        const auto* const button = dynamic_cast<const B*>(&thing);
        isPressed |= button && button->ButtonIsPressed();
    });
    return isPressed;
}

// Whether the pointer is on a smaller part inside `mainPart`, which covers the whole row. The smaller part
// reports its own clicks and tooltips, so `mainPart` must not report them again.
template <class B>
bool WNavigableListCompositeEntry<B>::IsInnerPartHot() const {
    bool isHot = false;
    ForEachThing([&](const Glazier::WStaticLikeThing& thing) {
        const auto* const button = dynamic_cast<const B*>(&thing);
        isHot |= button && button->ThingIsHot() && &thing != mainPart->thing.get();
    });
    return isHot;
}

// The activation may make the source replace all rows, and so delete this object. The event must be reported
// nevertheless, so everything for it is copied first.
template <class B>
void WNavigableListCompositeEntry<B>::Report(const Item& part, Event event, bool activates) {
    const auto list = TmsUtils::GetWeak(dynamic_cast<WCmnUI_UIItem*>(GetNavigableUIItem()));
    const Target target = eventTarget;
    const Row row = GetRow();
    if (!target) return;
    if (activates) {
        // Must come before the first call of `target`, as it is a call on this object, which may
        // be deleted afterwards.
        QueueActivation();
        target(row, Event::Activated, Item());
        // If the activation has destroyed the list, the second event has no receiver. From here
        // on, only local copies may be used, no members.
        if (!list) return;
    }
    target(row, event, part);
}

// Layout and painting

template <class B>
void WNavigableListCompositeEntry<B>::Layout(const Glazier::IMetrics& metrics, const CRect& rect) {
    // Does not invalidate anything, because painting follows.
    const auto place = [](Glazier::WStaticLikeThing& thing, const CRect& at) {
        thing.ThingSetRect(at, false, false);
    };
    if (mainPart && mainPart->thing) place(*mainPart->thing, rect);

    CRect inner = rect;
    inner.DeflateRect(metrics.ScaleV(4), metrics.ScaleV(4));
    const int height = inner.Height();
    const auto sizeOf = [&](const Part& part) { return PartSize(*part->thing, metrics, height); };
    const auto hasThing = [](const Part& part) { return part->thing != nullptr; };

    // Returns the room for the first part at the left or right side, or a square if there are no parts at
    // that side.
    const auto firstBox = [&](const std::vector<Part>& parts, bool isRight) {
        // With no parts at a side, the square still keeps the filling part away from that edge.
        // The first part's offset shifts the whole side; a positive one moves it to the right,
        // even at the right side.
        const auto first = std::find_if(parts.begin(), parts.end(), hasThing);
        const int width = first == parts.end() ? height : sizeOf(*first);
        CRect box = inner;
        (isRight ? box.left : box.right) = isRight ? inner.right - width : inner.left + width;
        const int offset = first == parts.end() ? 0 : (*first)->thing->GetSideOffset();
        // The amount is scaled without its sign, so -3 and 3 shift equally far after rounding.
        box.OffsetRect(offset < 0 ? -metrics.ScaleV(-offset) : metrics.ScaleV(offset), 0);
        return box;
    };
    const auto layoutSide = [&](const std::vector<Part>& parts, CRect& cursor, bool isRight) {
        for (const Part& part : parts) {
            if (!part->thing) continue;
            const int size = sizeOf(part);
            // Centers the part vertically. With a height of 32 and a size of 20, the padding is 6.
            // A part higher than the inner area gets a negative padding and sticks out evenly:
            // size 36 gives -2.
            const int padding = (height - size) >> 1;
            const CRect box(isRight ? cursor.right - size : cursor.left, inner.top + padding,
                            isRight ? cursor.right : cursor.left + size, inner.bottom - padding);
            place(*part->thing, box);
            const int step = static_cast<int>(part->thing->GetLayoutFactor() * box.Height());
            // The cursor keeps its width and moves inwards, to the right for left parts and to the
            // left for right parts.
            cursor.OffsetRect(isRight ? -step : step, 0);
        }
    };
    CRect left = firstBox(leftParts, false), right = firstBox(rightParts, true);
    const int rightWidth = right.Width();
    layoutSide(leftParts, left, false);
    layoutSide(rightParts, right, true);
    // Uses the cursors after they have moved past the docked parts. For example, if the right side
    // has one part of width 32 at 168 to 200 with factor 1, its cursor ends at 136 to 168, and the
    // filling part ends at 168 - 8 = 160.
    if (fillPart && fillPart->thing)
        place(*fillPart->thing, CRect(left.right, inner.top, right.right - rightWidth / 4, inner.bottom));
}

template <class B>
void WNavigableListCompositeEntry<B>::PaintEntry(const Framework::DCXCDC& dc,
                                                 const Glazier::IMetrics& metrics, const CRect& rect,
                                                 std::optional<unsigned> state, bool isLastRow) {
    // Needed at each paint, because the row may have moved and HideEntry empties the rectangles.
    Layout(metrics, rect);
    if (mainPart && mainPart->thing) {
        mainPart->thing->PaintThing(dc, state);
        PaintBorders(dc, metrics, rect, mainPart->thing->GetBorders(), isLastRow);
    }
    ForEachThing([&](Glazier::WStaticLikeThing& thing) {
        // The main part covers the whole row, so painting it again here would hide the parts drawn
        // before.
        if (!mainPart || &thing != mainPart->thing.get()) thing.PaintThing(dc, state);
    });
}

template <class B>
void WNavigableListCompositeEntry<B>::HideEntry() {
    // The parts stay alive with empty rectangles until the next PaintEntry places them again. This
    // matters for entries that WNavigableList keeps because they are busy or own a flyout.
    ForEachThing([](Glazier::WStaticLikeThing& thing) { thing.ThingSetRect(CRect(), false, false); });
}

template <class B>
CRect WNavigableListCompositeEntry<B>::GetContentRect() const {
    // Empty if the template has no filling part, and also while the entry is hidden.
    return fillPart && fillPart->thing ? fillPart->thing->GetThingRect() : CRect();
}

template <class B>
CSize WNavigableListCompositeEntry<B>::GetContentExtent() const {
    return fillPart && fillPart->thing ? fillPart->thing->GetThingSize() : CSize();
}

// The members are defined in this file, so each button type that EnsureEntry uses must be
// instantiated here. Otherwise linking fails.
template class WNavigableListCompositeEntry<Glazier::Button<Glazier::WCrossPlatformThing>>;
template class WNavigableListCompositeEntry<Glazier::Button<Glazier::WHotTrackedLikeThing>>;
