#include "items/ModeData.h"

#include <algorithm>

#include "items/Exception.h"
#include "items/IUIItem.h"
#include "items/ItemBundle.h"
#include "items/ItemIterator.h"
#include "items/TmpItemBundle.h"
#include "platform/kernel/text.h"
#include "platform/resources.h"
#include "uiconfig/GlobalItemProperties.h"

using Str = TmsStringT<wchar_t>;

namespace {

IDataContext* FindOwnContext(const Str& item, IDataContext* context) {
    IDataContext* const own =
        context ? Guarded<IDataContext*>(
                      nullptr, [&] { return WCmnUI_GlobalItemProperties::GetDataContext(item, context); })
                : nullptr;
    return own ? own : context;
}

}  // namespace

WCmnUI_ModeData::WCmnUI_ModeData(ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* dataContext,
                                 const WXmlNode& node, const Str& guid)
    : frameworkManager(frameworkManager), dataContext(dataContext), node(node), guid(guid) {}

WCmnUI_ModeData::~WCmnUI_ModeData() {
    WCmnUI_ModeData::RemoveAll();
    for (WCmnUI_ItemIterator* const iterator : iterators) iterator->mode = nullptr;
}

// Attributes

const Str& WCmnUI_ModeData::GetComponent() {
    if (component.IsEmpty()) component = node.Attribute(L"@component").GetString();
    return component;
}
const Str& WCmnUI_ModeData::GetCaption() {
    if (caption.IsEmpty())
        caption =
            StripMenuText(Framework::Resources::GetCaption(node.Attribute(L"@captionRef").GetString(guid)));
    return caption;
}
int WCmnUI_ModeData::GetFloatWidth() { return node.Attribute(L"@floatWidth").GetInt(32767); }
void WCmnUI_ModeData::SetFloatWidth(int width) { node.Attribute(L"@floatWidth").SetInt(width); }
bool WCmnUI_ModeData::GetLeftBinding() { return node.Attribute(L"@leftBinding").GetBool(); }
bool WCmnUI_ModeData::GetRightBinding() { return node.Attribute(L"@rightBinding").GetBool(); }
bool WCmnUI_ModeData::GetTopBinding() { return node.Attribute(L"@topBinding").GetBool(); }
bool WCmnUI_ModeData::GetBottomBinding() { return node.Attribute(L"@bottomBinding").GetBool(); }

// Adding

int WCmnUI_ModeData::Load() {
    return Guarded(0, [this] {
        for (const WXmlNode& item : node.GetNodes(L"item[@guidRef]")) AddBundleFor(item, GetCount());
        return 1;
    });
}

int WCmnUI_ModeData::AddBundleFor(const WXmlNode& item, unsigned index) {
    IDataContext* const context = FindOwnContext(item.Attribute(L"@guidRef").GetString(), dataContext);
    auto bundle = std::make_unique<WCmnUIItemBundle>(item, context, frameworkManager);
    const int position = InsertBundle(bundle.get(), index);
    if (position >= 0) static_cast<void>(bundle.release());
    return position;
}

int WCmnUI_ModeData::InsertBundle(_ICmnUI_ItemBundle* bundle, unsigned index) {
    return Guarded(-1, [&] {
        const unsigned position = std::min(index, GetCount());
        bundles.insert(PositionOf(position), bundle);
        return static_cast<int>(position);
    });
}

// Inserts the element `item` into the document, and adds a new bundle for this element at `index`. The
// element is placed before the element of the next bundle, or at the end if there is none. Temporary bundles
// are skipped, because they have no element in the document.
int WCmnUI_ModeData::GraftItem(const WXmlNode& item, unsigned index) {
    const auto hasElement = [](_ICmnUI_ItemBundle* bundle) { return !bundle->IsTemporary(); };
    const auto position = PositionOf(index);
    const auto after = std::find_if(position, bundles.end(), hasElement);
    WXmlNode grafted;
    if (after != bundles.end()) {
        const WXmlNode next = (*after)->GetNode();
        grafted = next.GetParent().Graft(item, next);
    } else {
        const auto before = std::find_if(std::reverse_iterator(position), bundles.rend(), hasElement);
        grafted = (before != bundles.rend() ? (*before)->GetNode().GetParent() : node).Graft(item);
    }
    return grafted.IsValid() ? AddBundleFor(grafted, index) : -1;
}

int WCmnUI_ModeData::InsertItemNode(const WXmlNode& item, unsigned index) {
    return Guarded(-1, [&] { return GraftItem(item.Clone(true), index); });
}

int WCmnUI_ModeData::InsertItem(const Str& itemGuid, unsigned index, bool excluded) {
    return Guarded(-1, [&] {
        const WXmlNode item = node.GetOwnerDocument().CreateNode(L"item");
        item.Attribute(L"@guidRef").SetString(itemGuid);
        if (excluded) item.Attribute(L"@excluded").SetBool(true);
        return GraftItem(item, index);
    });
}

int WCmnUI_ModeData::InsertTemporaryItem(const Str& itemGuid, IDataContext* context, unsigned index) {
    return Guarded(-1, [&] {
        auto bundle = std::make_unique<WCmnUI_TmpItemBundle>(frameworkManager, context, itemGuid);
        const int position = InsertBundle(bundle.get(), index);
        if (position >= 0) static_cast<void>(bundle.release());
        return position;
    });
}

// Removing

WCmnUI_ModeData::Bundles::iterator WCmnUI_ModeData::PositionOf(unsigned index) {
    const unsigned count = GetCount();
    if (index <= count / 2) return std::next(bundles.begin(), index);
    return index >= count ? bundles.end() : std::prev(bundles.end(), count - index);
}

void WCmnUI_ModeData::Unlink(Bundles::iterator position) {
    for (WCmnUI_ItemIterator* const iterator : iterators)
        if (iterator->next == position) ++iterator->next;
    bundles.erase(position);
}

int WCmnUI_ModeData::RemoveAt(unsigned index, bool destroy) {
    return Guarded(0, [&] {
        if (index >= GetCount()) return 1;
        const auto position = PositionOf(index);
        _ICmnUI_ItemBundle* const bundle = *position;
        Unlink(position);
        if (!destroy) return 1;
        const std::unique_ptr<_ICmnUI_ItemBundle> removed(bundle);
        if (!bundle->IsTemporary()) bundle->GetNode().Prune();
        return 1;
    });
}

int WCmnUI_ModeData::RemoveItem(const Str& itemGuid) {
    return RemoveAt(static_cast<unsigned>(IndexOfGuid(itemGuid)), true);
}
int WCmnUI_ModeData::RemoveBundle(_ICmnUI_ItemBundle* bundle) {
    return RemoveAt(static_cast<unsigned>(IndexOfBundle(bundle)), true);
}

int WCmnUI_ModeData::RemoveComponentItems(const Str& name) {
    return Guarded(0, [&] {
        for (_ICmnUI_ItemBundle* const bundle : Bundles(bundles))
            if (bundle->IsApplicable() && bundle->GetPrimaryItemProperties().Component() == name)
                RemoveBundle(bundle);
        return 1;
    });
}

// Removes the bundles, but not their elements in the document. Destroying an item may remove other bundles,
// so the loop always takes the first one that is left.
int WCmnUI_ModeData::RemoveAll() {
    std::vector<std::unique_ptr<_ICmnUI_ItemBundle>> removed;
    removed.reserve(bundles.size());
    while (!bundles.empty()) {
        removed.emplace_back(bundles.front());
        Unlink(bundles.begin());
        Guarded(0, [&] { return removed.back()->DestroyItems(true); });
    }
    return 1;
}

int WCmnUI_ModeData::ReplaceItems(const std::vector<WXmlNode>& items) {
    return Guarded(0, [&] {
        // Copies the items before the children of `node` are deleted, because the items may be among these
        // children.
        std::vector<WXmlNode> copies;
        for (const WXmlNode& item : items) copies.push_back(item.Clone(true));
        node.DeleteNodes(L"*");
        for (const WXmlNode& copy : copies) node.Graft(copy);
        return 1;
    });
}

// Finding

bool WCmnUI_ModeData::GetBundleAt(unsigned index, _ICmnUI_ItemBundle** bundle) {
    const bool exists = index < GetCount();
    if (bundle) *bundle = exists ? *PositionOf(index) : nullptr;
    return exists;
}

int WCmnUI_ModeData::IndexOfGuid(const Str& itemGuid) {
    return Guarded(-1, [&] {
        int index = 0;
        for (_ICmnUI_ItemBundle* const bundle : bundles) {
            if (bundle->IsApplicable() && bundle->GetPrimaryItemProperties().GetGuid() == itemGuid)
                return index;
            ++index;
        }
        return -1;
    });
}

int WCmnUI_ModeData::IndexOfBundle(_ICmnUI_ItemBundle* bundle) {
    const auto position = std::find(bundles.begin(), bundles.end(), bundle);
    return position == bundles.end() ? -1 : static_cast<int>(std::distance(bundles.begin(), position));
}

// Order

void WCmnUI_ModeData::Reorder(const std::vector<_ICmnUI_ItemBundle*>& order) {
    Bundles first;
    for (_ICmnUI_ItemBundle* const bundle : order) {
        const auto position = std::find(bundles.begin(), bundles.end(), bundle);
        if (position != bundles.end()) first.splice(first.end(), bundles, position);
    }
    bundles.splice(bundles.begin(), first);
}

void WCmnUI_ModeData::SortByCaption() {
    std::vector<std::pair<Str, _ICmnUI_ItemBundle*>> keys;
    for (_ICmnUI_ItemBundle* const bundle : Bundles(bundles)) {
        Str text;
        if (const _ICmnUI_UIItem* const item = bundle->GetItem(1, true)) item->GetCaptionText(text);
        keys.emplace_back(StripMenuText(text), bundle);
    }
    std::stable_sort(keys.begin(), keys.end(), [](const auto& a, const auto& b) {
        return a.first.CompareNoCase(b.first.AsView()) < 0;
    });
    std::vector<_ICmnUI_ItemBundle*> order;
    for (const auto& [text, bundle] : keys) order.push_back(bundle);
    Reorder(order);
}

void WCmnUI_ModeData::AddIterator(WCmnUI_ItemIterator* iterator) {
    if (std::find(iterators.begin(), iterators.end(), iterator) == iterators.end())
        iterators.push_back(iterator);
}
void WCmnUI_ModeData::RemoveIterator(WCmnUI_ItemIterator* iterator) { std::erase(iterators, iterator); }
