#include "uiconfig/ShippedItems.h"

#include <algorithm>
#include <vector>

#include "items/KnownGuids.h"
#include "platform/utils/text.h"
#include "platform/xml.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr wchar_t kListedItems[] = L"item[@guidRef]";

// A list of items in the user's document, and the application's list that it is compared with.
struct SharedList {
    WXmlNode users, shipped;
};
std::vector<SharedList> FindSharedLists(const WXmlDoc& users, const WXmlDoc& application) {
    std::vector<SharedList> lists;
    const auto add = [&](const WXmlNode& own, const WXmlNode& shipped) {
        if (own.IsValid()) lists.push_back({own, shipped});
        return own.IsValid();
    };
    for (const WXmlNode& bar : users.GetRootNode().GetNodes(L"commandBars/commandBarData")) {
        const WXmlNode shippedBar = application.GetRootNode().GetNode(
            WXPath::Format(L"commandBars/commandBarData[@guid='%s']", bar.Attribute(L"@guid").GetString()));
        if (!shippedBar.IsValid()) continue;
        for (const WXmlNode& list : shippedBar.GetNodes(L"*")) {
            const WXmlNode own = bar.GetNode(list.GetName());
            // If only the user's bar has modes, new items of the application must be added to each mode,
            // because items outside the modes are not shown. So each mode is compared with the application's
            // list.
            const WXmlNodeList ownModes = own.GetNodes(L"modeData[@guid]");
            if (ownModes.Count() && !list.DoesNodeExist(L"modeData")) {
                for (const WXmlNode& mode : ownModes) add(mode, list);
                continue;
            }
            if (!add(own, list)) continue;
            for (const WXmlNode& mode : list.GetNodes(L"modeData[@guid]"))
                add(own.GetNode(
                        WXPath::Format(L"modeData[@guid='%s']", mode.Attribute(L"@guid").GetString())),
                    mode);
        }
    }
    return lists;
}

Str GuidOf(const WXmlNode& item) { return item.Attribute(L"@guidRef").GetString(); }
bool IsSeparator(const WXmlNode& item) { return GuidOf(item) == kSeparatorItem; }
WXPath PathOf(const Str& item) { return WXPath::Format(L"item[@guidRef='%s']", item); }

// Marks of items in the attribute kShippedItems. "!": removed by the user, and now also missing in the
// application's list. If the application adds the item again, it stays removed. "+": added by the user before
// the application added it.
constexpr wchar_t kRemovedMark[] = L"!", kAddedMark[] = L"+";
bool Has(const Str& record, const Str& entry) { return record.Contains((L"|" + entry + L"|").AsView()); }
bool IsRecorded(const Str& record, const Str& item) {
    return Has(record, item) || Has(record, kRemovedMark + item) || Has(record, kAddedMark + item);
}
void RecordItems(const SharedList& list, Str record = L"|") {
    for (const WXmlNode& item : list.shipped.GetNodes(kListedItems))
        if (!IsRecorded(record, GuidOf(item))) record += GuidOf(item) + L"|";
    list.users.Attribute(kShippedItems).SetString(record);
}

// Whether the application has the item, in its definitions or in a bar. Commands that are made at run time
// occur only in bars.
bool IsInApplication(const Str& item, const WXmlDoc& application) {
    return application.GetRootNode().DoesNodeExist(
        WXPath::Format(L"items/itemData[@guid='%s'] | //item[@guidRef='%s']", item, item));
}

// Removes an item, but leaves a placeholder at its position.
void ReplaceByPlaceholder(const WXmlNode& item) {
    const WXmlNode place = item.GetOwnerDocument().CreateNode(kFormerItem);
    place.Attribute(L"@guid").SetString(GuidOf(item));
    item.GetParent().Graft(place, item);
    item.Prune();
}
bool RestoreAtPlaceholder(const WXmlNode& users, const WXmlNode& item) {
    const WXmlNode place = users.GetNode(WXPath::Format(L"%s[@guid='%s']", kFormerItem, GuidOf(item)));
    if (!place.IsValid()) return false;
    users.Graft(item.Clone(true), place);
    place.Prune();
    return true;
}

// Whether the user had added the item before the application did.
bool IsAddedByUser(const SharedList& list, const Str& formerRecord, const WXmlNode& shipped) {
    const Str guid = GuidOf(shipped);
    if (IsSeparator(shipped) || Has(formerRecord, guid)) return false;
    const WXmlNode own = list.users.GetNode(PathOf(guid));
    return Has(formerRecord, kAddedMark + guid) || (own.IsValid() && !own.Attribute(L"@excluded").GetBool());
}

// Looks for items that were in the application's list, but are not in it now:
// - An item that is also missing in the user's list was removed by the user. It is recorded. Otherwise it
// would come back if the application added it to the list again.
// - An item that the user has added or hidden stays in the user's list.
// - An item that the application has nowhere stays, too: its add-on may only be missing for a while. The item
// is recorded. Otherwise it would count as added by the user when the add-on is back.
// - Any other item is still elsewhere in the application, and is removed from the user's list.
// Returns the recorded items, for the attribute kShippedItems.
Str RemoveMovedItems(const SharedList& list, const Str& formerRecord, const WXmlDoc& application) {
    Str record = L"|";
    for (Str guid : TmsUtils::String::Split(formerRecord, L"|", false, true)) {
        const bool isMarked = guid.BeginsWith(kRemovedMark) || guid.BeginsWith(kAddedMark);
        if (isMarked) guid = guid.Mid(1);
        if (guid == kSeparatorItem || list.shipped.DoesNodeExist(PathOf(guid))) continue;
        const WXmlNodeList own = list.users.GetNodes(PathOf(guid));
        if (!own.Count())
            record += kRemovedMark + guid + L"|";
        else if (isMarked)
            continue;  // added by the user
        else if (!IsInApplication(guid, application))
            record += guid + L"|";
        else
            for (const WXmlNode& item : own)
                if (!item.Attribute(L"@excluded").GetBool()) ReplaceByPlaceholder(item);
    }
    return record;
}

// Inserts the application's new item `shipped[index]` into the user's list `users`. Separators divide both
// lists into groups. If possible, the new item is inserted beside an item that is in the same group in
// `shipped`. Otherwise the new item begins a new group, after the group of an item that precedes it in
// `shipped`. If `users` contains no preceding item either, the new item is inserted at the beginning.
void InsertAtItsPlace(const WXmlNode& users, const WXmlNodeList& shipped, size_t index) {
    const WXmlNodeList own = users.GetNodes(kListedItems);
    const size_t count = own.Count();
    const auto find = [&](const WXmlNode& item) {
        size_t at = 0;
        while (at < count && (IsSeparator(item) || GuidOf(own[at]) != GuidOf(item))) ++at;
        return at;
    };
    const auto insert = [&](const WXmlNode& item, size_t at) {
        at < count ? users.Graft(item.Clone(true), own[at]) : users.Graft(item.Clone(true));
    };
    size_t begin = index, end = index + 1;
    while (begin > 0 && !IsSeparator(shipped[begin - 1])) --begin;
    while (end < shipped.Count() && !IsSeparator(shipped[end])) ++end;

    for (size_t i = index; i-- > begin;)
        if (const size_t at = find(shipped[i]); at < count) return insert(shipped[index], at + 1);
    for (size_t i = index + 1; i < end; ++i)
        if (const size_t at = find(shipped[i]); at < count) return insert(shipped[index], at);
    for (size_t i = begin; i-- > 0;) {
        size_t at = find(shipped[i]);
        if (at == count) continue;
        while (at < count && !IsSeparator(own[at])) ++at;
        insert(shipped[begin - 1], at);
        return insert(shipped[index], at);
    }
    insert(shipped[index], 0);
    // The separator beside the new item's group. If there is only one group, this is no valid index.
    const size_t separator = end < shipped.Count() ? end : begin - 1;
    if (count && separator < shipped.Count()) insert(shipped[separator], 0);
}

}  // namespace

void AddNewItems(const WXmlDoc& users, const WXmlDoc& application) {
    for (const SharedList& list : FindSharedLists(users, application)) {
        const WXmlValueAccessor former = list.users.Attribute(kShippedItems);
        if (!former.Exists()) continue;
        const Str formerRecord = former.GetString();
        Str record = RemoveMovedItems(list, formerRecord, application);
        const WXmlNodeList shipped = list.shipped.GetNodes(kListedItems);
        for (const WXmlNode& item : shipped)
            if (IsAddedByUser(list, formerRecord, item)) record += kAddedMark + GuidOf(item) + L"|";
        for (size_t i = 0; i < shipped.Count(); ++i) {
            const Str guid = GuidOf(shipped[i]);
            const bool isNew = !IsSeparator(shipped[i]) && !IsRecorded(formerRecord, guid) &&
                               !list.users.DoesNodeExist(PathOf(guid));
            if (isNew && !RestoreAtPlaceholder(list.users, shipped[i]))
                InsertAtItsPlace(list.users, shipped, i);
        }
        RecordItems(list, record);
    }
}

void RecordShippedItems(const WXmlDoc& users, const WXmlDoc& application) {
    for (const SharedList& list : FindSharedLists(users, application))
        if (!list.users.Attribute(kShippedItems).Exists()) RecordItems(list);
}

bool IsRecordWithoutChanges(const Str& attribute, const Str& value) {
    return L"@" + attribute == kShippedItems && !value.Contains(Str(L"|") + kRemovedMark) &&
           !value.Contains(Str(L"|") + kAddedMark);
}

bool HasItemsAddedByUser(const Str& bar, const WXmlDoc& users, const WXmlDoc& application) {
    const WXPath path = WXPath::Format(L"commandBars/commandBarData[@guid='%s']", bar);
    const WXmlNode shipped = application.GetRootNode().GetNode(path);
    const WXmlNodeList items = users.GetRootNode().GetNode(path).GetNodes(L".//item");
    return std::any_of(items.begin(), items.end(), [&](const WXmlNode& item) {
        const Str guid = GuidOf(item), record = item.GetParent().Attribute(kShippedItems).GetString();
        if (IsSeparator(item) || Has(record, guid)) return false;
        if (!Has(record, kAddedMark + guid) &&
            shipped.DoesNodeExist(WXPath::Format(L".//item[@guidRef='%s']", guid)))
            return false;
        const WXPath own = WXPath::Format(L"items/itemData[@guid='%s'][@type or @dynamicCommand]", guid);
        return IsInApplication(guid, application) || users.GetRootNode().DoesNodeExist(own);
    });
}

bool IsLeftoverBar(const Str& guid, const WXmlDoc& users, const WXmlDoc& application) {
    const WXPath path = WXPath::Format(L"commandBars/commandBarData[@guid='%s']", guid);
    const WXmlNode bar = users.GetRootNode().GetNode(path);
    const bool isOwn = bar.Attribute(L"@type").Exists();  // made by the user, or by a program at run time
    return bar.IsValid() && !isOwn && !application.GetRootNode().DoesNodeExist(path) &&
           !HasItemsAddedByUser(guid, users, application);
}
