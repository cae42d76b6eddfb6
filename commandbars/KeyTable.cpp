#include "commandbars/KeyTable.h"

#include <algorithm>
#include <string>
#include <unordered_map>

#include "binding/IDataContext.h"
#include "commandbars/KeySequence.h"
#include "core/DocumentLog.h"
#include "core/IFrameWrkMgr.h"
#include "items/ControlFactory.h"
#include "items/ReadableCCmdUI.h"
#include "platform/mfc/window.h"
#include "platform/resources.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

using Framework::Internal::IKeySequence;
using Str = TmsStringT<wchar_t>;

namespace {

// Returns the keys of a sequence as a text with one line for each key.
std::wstring GetKeyLines(const WXmlNode& sequence) {
    WKeySequence keys;
    keys.Load(sequence);
    std::wstring lines;
    for (const KeyRecord& key : keys.GetKeys()) {
        for (const int isHeld : {key.shift, key.ctrl, key.alt, key.cmd}) lines += isHeld ? L'1' : L'0';
        lines.append(key.name.AsView()) += L'\n';
    }
    return lines;
}

Str GetSequenceId(const WXmlNode& sequence) {
    return sequence.Attribute(L"@itemRef").GetString(sequence.Attribute(L"@guid").GetString());
}

// Finds the sequences of a table by their keys. Reads the table only once, because searching it for each of
// the application's sequences takes too long if both tables are large.
class SequencesByKeys {
public:
    explicit SequencesByKeys(const WXmlNode& table) {
        for (const WXmlNode& sequence : table.GetNodes(L"keySequence"))
            sequences.emplace(GetKeyLines(sequence), sequence);
    }
    // Whether a sequence with exactly these keys satisfies the condition.
    template <class Condition>
    bool HasAny(const std::wstring& keyLines, Condition condition) const {
        const auto [first, last] = sequences.equal_range(keyLines);
        return std::any_of(first, last, [&](const auto& found) { return condition(found.second); });
    }
    bool HasSame(const WXmlNode& sequence, const std::wstring& keyLines) const {
        return HasAny(keyLines,
                      [&](const WXmlNode& other) { return GetSequenceId(other) == GetSequenceId(sequence); });
    }

private:
    std::unordered_multimap<std::wstring, WXmlNode> sequences;
};

}  // namespace

WCmnUI_KeyTable::WCmnUI_KeyTable(ICmnUI_FrameWrkMgr* frameworkManager, const WXmlCompositeNode& section,
                                 const Str& id)
    : frameworkManager(frameworkManager), node(section, WXPath::Format(L"/table[@tableID='%s']", id)) {}

int WCmnUI_KeyTable::Init() {
    if (!node.Validate()) return 0;
    id = node.ReadableAttribute(L"@tableID").GetString();
    return 1;
}

const WCmnUI_KeyTable::Str& WCmnUI_KeyTable::GetCaption() {
    if (caption.IsEmpty())
        caption = Framework::Resources::GetCaption(node.ReadableAttribute(L"@captionRef").GetString(id));
    return caption;
}

const WCmnUI_KeyTable::Str& WCmnUI_KeyTable::GetComponent() {
    if (component.IsEmpty()) component = node.ReadableAttribute(L"@component", true).GetString();
    return component;
}

bool WCmnUI_KeyTable::AllowsPlainKeys() {
    return !node.ReadableAttribute(L"@noUnmodifiedKeys", true).GetBool();
}
bool WCmnUI_KeyTable::IgnoresMainTable() {
    return node.ReadableAttribute(L"@ignoreMainTable", true).GetBool();
}
bool WCmnUI_KeyTable::AllowsCommandConflicts() {
    return node.ReadableAttribute(L"@allowCommandConflicts").GetBool();
}

WXPath WCmnUI_KeyTable::PathOfId(const Str& id, bool byItemRef) {
    return WXPath::Format(byItemRef ? L"keySequence[@itemRef='%s']" : L"keySequence[@guid='%s']", id);
}

WXmlNodeList WCmnUI_KeyTable::FindSequences(const WXPath& path, IDataContext* context) const {
    const WXmlNode userTable = node.GetReadWriteNode();
    const WXmlNodeList shipped = node.GetReadOnlyNode().GetNodes(path);
    if (!userTable.IsValid()) return shipped;
    WXmlNodeList sequences = userTable.GetNodes(path);
    if (!shipped.Count()) return sequences;
    // The user's sequence disables the application's sequences with the same keys, and those that begin with
    // these keys. For example, the user's Ctrl+K disables Ctrl+K,Ctrl+C: if both were enabled, Ctrl+K would
    // have to wait for a second key. A user's shortcut disables nothing if its item does not exist. In
    // "modifierKeyTables", the keys of a sequence are held down together, and several functions may have the
    // same keys: the user's sequence only disables the application's sequence for the same function.
    const SequencesByKeys users(userTable), replaced(userTable.GetNode(L"replaced"));
    const bool areHeldTogether = userTable.GetParent().GetName() == L"modifierKeyTables";
    const auto isDisabled = [&](const WXmlNode& sequence, const std::wstring& keys) {
        if (areHeldTogether) return users.HasSame(sequence, keys);
        for (size_t end = 0; (end = keys.find(L'\n', end)) != keys.npos; ++end)
            if (users.HasAny(keys.substr(0, end + 1),
                             [&](const WXmlNode& own) { return HasExistingItem(own, context); }))
                return true;
        return false;
    };
    for (const WXmlNode& sequence : shipped) {
        const std::wstring keys = GetKeyLines(sequence);
        if (!replaced.HasSame(sequence, keys) && !isDisabled(sequence, keys)) sequences.Add(sequence);
    }
    return sequences;
}

WXmlNode WCmnUI_KeyTable::FindFirst(const WXPath& path) const {
    const WXmlNodeList sequences = FindSequences(path);
    return sequences.Count() ? sequences[0] : WXmlNode();
}

WXmlNode WCmnUI_KeyTable::UserTable() {
    return node.CreateReadWriteNode() ? node.GetReadWriteNode() : WXmlNode();
}

void WCmnUI_KeyTable::OnCustomized(const WXmlNode& userTable) {
    userTable.GetParent().Attribute(L"@customized").SetBool(true);
    IDataContext* const context = frameworkManager ? frameworkManager->GetDataContext() : nullptr;
    if (context && context->GetGIPMgr()) context->GetGIPMgr()->NotifyShortcutsChanged();
}

bool WCmnUI_KeyTable::IsEnabled(WCmnUI_GlobalItemProperties& item) {
    if (!item.GetType().IsEmpty()) return item.ControlFactory().WouldControlBeEnabled(item);

    CWnd* const frame = frameworkManager->GetFrameWnd();
    if (!frame || !item.GetCommandId()) return false;
    WCmnUI_ReadableCCmdUI state;
    state.m_nID = item.GetCommandId();
    state.DoUpdate(frame, TRUE);
    return state.enabled;
}

int WCmnUI_KeyTable::Lookup(IKeySequence& typed, Str& outId, IDataContext* context, int byItemRef) try {
    if (!context) context = frameworkManager->GetDataContext();
    Str path;
    return Choose(FindSequences(typed.GetXPath(path), context), typed.GetKeyCount(), outId,
                  *context->GetGIPMgr(), byItemRef);
} catch (...) {
    Framework::LogDocumentFault(L"keySequence " + outId, TmsPlatform::DescribeException());
    return None;
}

int WCmnUI_KeyTable::Choose(const WXmlNodeList& sequences, size_t keyCount, Str& outId,
                            _ICmnUI_GlobalItemPropMgr& items, int byItemRef) {
    bool found = false;
    int existingItems = 0;
    for (const WXmlNode& sequence : sequences) {
        const Str itemId = sequence.Attribute(IdAttribute(byItemRef)).GetString();
        WCmnUI_GlobalItemProperties* item = nullptr;
        if (!items.FindItemProperties(itemId, item, true)) {  // the keys of a missing item count as free
            Framework::LogDocumentFault(L"keySequence " + itemId, Framework::kNoItem);
            continue;
        }
        if (sequence.GetNodes(L"key").Count() != keyCount) return Wait;
        ++existingItems;
        if (!found) outId = itemId;
        if (!IsEnabled(*item)) continue;
        if (found) return Wait;  // two enabled items have these keys, so neither runs
        found = true;
    }
    if (!existingItems) return None;
    return found || existingItems == 1 ? Run : Wait;
}

bool WCmnUI_KeyTable::HasExistingItem(const WXmlNode& sequence, IDataContext* context) const {
    if (!context && frameworkManager) context = frameworkManager->GetDataContext();
    const Str item = sequence.Attribute(L"@itemRef").GetString();
    WCmnUI_GlobalItemProperties* properties = nullptr;
    return !context || item.IsEmpty() || context->GetGIPMgr()->FindItemProperties(item, properties, true);
}

bool WCmnUI_KeyTable::GetSequence(const Str& boundId, bool byItemRef, IKeySequence& keys) {
    const WXmlNode sequence = FindFirst(PathOfId(boundId, byItemRef));
    return sequence.IsValid() && keys.Load(sequence);
}

void WCmnUI_KeyTable::AddSequence(IKeySequence& keys, const Str& boundId, int byItemRef) {
    const WXmlNode table = UserTable();
    Str path;
    if (!table.IsValid() || !keys.GetKeyCount()) return;
    const WXmlNodeList taken = table.GetNodes(keys.GetXPath(path));
    if (std::ranges::any_of(taken, [&](const WXmlNode& sequence) { return HasExistingItem(sequence); }))
        return;
    for (const WXmlNode& sequence : taken) sequence.Prune();
    WXmlNode sequence = table.CreateChild(L"keySequence");
    sequence.Attribute(IdAttribute(byItemRef)).SetString(boundId);
    keys.Save(sequence);
    OnCustomized(table);
}

void WCmnUI_KeyTable::RemoveSequence(IKeySequence& keys) {
    const WXmlNode table = UserTable();
    Str path;
    const WXmlNodeList sequences = table.GetNodes(keys.GetXPath(path));
    if (sequences.Count() != 1) return;
    // Keeps a longer sequence that only begins with these keys.
    if (sequences[0].GetNodes(L"key").Count() != keys.GetKeyCount()) return;
    sequences[0].Prune();
    OnCustomized(table);
}

void WCmnUI_KeyTable::ReplaceSequence(IKeySequence& keys, const Str& boundId, bool byItemRef) {
    const WXmlNode table = UserTable();
    const WXPath path = PathOfId(boundId, byItemRef);
    WXmlNode sequence = FindFirst(path);
    if (!table.IsValid() || !sequence.IsValid()) return;

    if (!table.DoesNodeExist(path)) {
        table.EnsureDescendantExists(L"replaced").Graft(sequence.Clone(true));
        sequence = table.Graft(sequence.Clone(true));
    }
    sequence.DeleteNodes(L"*");
    keys.Save(sequence);
    OnCustomized(table);
}
