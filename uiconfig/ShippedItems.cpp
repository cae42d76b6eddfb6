#include "uiconfig/ShippedItems.h"

#include <algorithm>
#include <vector>

#include "items/KnownGuids.h"
#include "platform/utils/text.h"
#include "platform/xml.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr wchar_t kListedItems[] = L"item[@guidRef]";

// A list of items that both documents have.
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
            // If the user's bar has modes, only these are shown. The application's may have none any more:
            // then its list is compared with each mode.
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

// Marks of items in the attribute kShippedItems. "!": removed by the user, and currently not in the
// application's list. "+": added by the user before the application added it.
constexpr wchar_t kTakenOut[] = L"!", kOwn[] = L"+";
bool Has(const Str& note, const Str& entry) { return note.Contains((L"|" + entry + L"|").AsView()); }
bool IsNoted(const Str& note, const Str& item) {
    return Has(note, item) || Has(note, kTakenOut + item) || Has(note, kOwn + item);
}
void Note(const SharedList& list, Str note = L"|") {
    for (const WXmlNode& item : list.shipped.GetNodes(kListedItems))
        if (!IsNoted(note, GuidOf(item))) note += GuidOf(item) + L"|";
    list.users.Attribute(kShippedItems).SetString(note);
}

// Whether the application has the item. Commands that are made at run time have no definition, but occur in
// bars.
bool IsKnown(const Str& item, const WXmlDoc& application) {
    return application.GetRootNode().DoesNodeExist(
        WXPath::Format(L"items/itemData[@guid='%s'] | //item[@guidRef='%s']", item, item));
}

// Removes an item, but leaves a placeholder at its position.
void TakeOut(const WXmlNode& item) {
    const WXmlNode place = item.GetOwnerDocument().CreateNode(kFormerItem);
    place.Attribute(L"@guid").SetString(GuidOf(item));
    item.GetParent().Graft(place, item);
    item.Prune();
}
bool BringBack(const WXmlNode& users, const WXmlNode& item) {
    const WXmlNode place = users.GetNode(WXPath::Format(L"%s[@guid='%s']", kFormerItem, GuidOf(item)));
    if (!place.IsValid()) return false;
    users.Graft(item.Clone(true), place);
    place.Prune();
    return true;
}

// Whether the user had added the item before the application did.
bool IsUsersOwn(const SharedList& list, const Str& known, const WXmlNode& shipped) {
    const Str guid = GuidOf(shipped);
    if (IsSeparator(shipped) || Has(known, guid)) return false;
    const WXmlNode own = list.users.GetNode(PathOf(guid));
    return Has(known, kOwn + guid) || (own.IsValid() && !own.Attribute(L"@excluded").GetBool());
}

// Goes through the noted items that the application no longer has in this list. Removes those that it has
// moved elsewhere, unless the user had added them here or hidden them. Items that the application does not
// know belong to a missing add-on: they are not shown, and keep their place. Items that the user removed stay
// removed if they come back. Returns the new note.
Str RemoveMovedItems(const SharedList& list, const Str& known, const WXmlDoc& application) {
    Str note = L"|";
    for (Str guid : TmsUtils::String::Split(known, L"|", false, true)) {
        const bool isMarked = guid.BeginsWith(kTakenOut) || guid.BeginsWith(kOwn);
        if (isMarked) guid = guid.Mid(1);
        if (guid == kSeparatorItem || list.shipped.DoesNodeExist(PathOf(guid))) continue;
        const WXmlNodeList own = list.users.GetNodes(PathOf(guid));
        if (!own.Count())
            note += kTakenOut + guid + L"|";
        else if (isMarked)
            continue;  // added by the user
        else if (!IsKnown(guid, application))
            note += guid + L"|";
        else
            for (const WXmlNode& item : own)
                if (!item.Attribute(L"@excluded").GetBool()) TakeOut(item);
    }
    return note;
}

// Inserts a new item beside another one of its group; separators bound groups. If the group is new, inserts
// it after that of a preceding item.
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
    if (count && end < shipped.Count()) insert(shipped[end], 0);
}

}  // namespace

void AddNewItems(const WXmlDoc& users, const WXmlDoc& application) {
    for (const SharedList& list : FindSharedLists(users, application)) {
        const WXmlValueAccessor former = list.users.Attribute(kShippedItems);
        if (!former.Exists()) continue;
        const Str known = former.GetString();
        Str note = RemoveMovedItems(list, known, application);
        const WXmlNodeList shipped = list.shipped.GetNodes(kListedItems);
        for (const WXmlNode& item : shipped)
            if (IsUsersOwn(list, known, item)) note += kOwn + GuidOf(item) + L"|";
        for (size_t i = 0; i < shipped.Count(); ++i) {
            const Str guid = GuidOf(shipped[i]);
            const bool isNew =
                !IsSeparator(shipped[i]) && !IsNoted(known, guid) && !list.users.DoesNodeExist(PathOf(guid));
            if (isNew && !BringBack(list.users, shipped[i])) InsertAtItsPlace(list.users, shipped, i);
        }
        Note(list, note);
    }
}

void NoteShippedItems(const WXmlDoc& users, const WXmlDoc& application) {
    for (const SharedList& list : FindSharedLists(users, application))
        if (!list.users.Attribute(kShippedItems).Exists()) Note(list);
}

bool IsOnlyNote(const Str& attribute, const Str& value) {
    return L"@" + attribute == kShippedItems && !value.Contains(Str(L"|") + kTakenOut) &&
           !value.Contains(Str(L"|") + kOwn);
}

bool HoldsUsersItems(const Str& bar, const WXmlDoc& users, const WXmlDoc& application) {
    const WXPath path = WXPath::Format(L"commandBars/commandBarData[@guid='%s']", bar);
    const WXmlNode shipped = application.GetRootNode().GetNode(path);
    const WXmlNodeList items = users.GetRootNode().GetNode(path).GetNodes(L".//item");
    return std::any_of(items.begin(), items.end(), [&](const WXmlNode& item) {
        const Str guid = GuidOf(item), note = item.GetParent().Attribute(kShippedItems).GetString();
        if (IsSeparator(item) || Has(note, guid)) return false;
        if (!Has(note, kOwn + guid) && shipped.DoesNodeExist(WXPath::Format(L".//item[@guidRef='%s']", guid)))
            return false;
        const WXPath own = WXPath::Format(L"items/itemData[@guid='%s'][@type or @dynamicCommand]", guid);
        return IsKnown(guid, application) || users.GetRootNode().DoesNodeExist(own);
    });
}

bool IsLeftoverBar(const Str& guid, const WXmlDoc& users, const WXmlDoc& application) {
    const WXPath path = WXPath::Format(L"commandBars/commandBarData[@guid='%s']", guid);
    const WXmlNode bar = users.GetRootNode().GetNode(path);
    const bool isOwn = bar.Attribute(L"@type").Exists();  // made by the user, or by a program at run time
    return bar.IsValid() && !isOwn && !application.GetRootNode().DoesNodeExist(path) &&
           !HoldsUsersItems(guid, users, application);
}
