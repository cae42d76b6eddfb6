#include "commandbars/KeyTable.h"

#include "binding/IDataContext.h"
#include "commandbars/KeySequence.h"
#include "core/IFrameWrkMgr.h"
#include "items/ControlFactory.h"
#include "items/ReadableCCmdUI.h"
#include "platform/resources.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

using Framework::Internal::IKeySequence;

WCmnUI_KeyTable::WCmnUI_KeyTable(ICmnUI_FrameWrkMgr* frameworkManager, const WXmlCompositeNode& section,
                                 const Str& id)
    : frameworkManager(frameworkManager), node(section, WXPath::Format(L"/table[@tableID='%s']", id)) {}

// The application's document outlives a reset and a change of workspace, the user's keys do not.
WCmnUI_KeyTable::~WCmnUI_KeyTable() {
    while (!replaced.empty()) {
        auto& [sequence, ownKeys] = replaced.back();
        sequence.DeleteNodes(L"*");
        ownKeys.Save(sequence);
        replaced.pop_back();
    }
}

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

WXmlNode WCmnUI_KeyTable::UserTable() {
    return node.CreateReadWriteNode() ? node.GetReadWriteNode() : WXmlNode();
}

void WCmnUI_KeyTable::MarkCustomized(const WXmlNode& userTable) {
    userTable.GetParent().Attribute(L"@customized").SetBool(true);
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
    _ICmnUI_GlobalItemPropMgr& items = *context->GetGIPMgr();
    Str path;
    const WXmlNodeList sequences = FindSequences(typed.GetXPath(path));
    if (sequences.Count() == 0) return None;

    bool found = false;
    for (const WXmlNode& sequence : sequences) {
        if (sequence.GetNodes(L"key").Count() != typed.GetKeyCount()) return Wait;
        const Str itemId = sequence.Attribute(IdAttribute(byItemRef)).GetString();
        if (!found) outId = itemId;
        if (!IsEnabled(items.GetItemProperties(itemId))) continue;
        if (found) return Wait;  // two commands want these keys, so neither gets them
        found = true;
    }
    return found || sequences.Count() == 1 ? Run : Wait;
} catch (...) {  // the item is not available: its keys are as good as free
    return None;
}

bool WCmnUI_KeyTable::GetSequence(const Str& boundId, bool byItemRef, IKeySequence& keys) {
    const WXmlNode sequence = node.GetNode(PathOfId(boundId, byItemRef));
    return sequence.IsValid() && keys.Load(sequence);
}

void WCmnUI_KeyTable::AddSequence(IKeySequence& keys, const Str& boundId, int byItemRef) {
    const WXmlNode table = UserTable();
    Str path;
    if (!table.IsValid() || table.DoesNodeExist(keys.GetXPath(path))) return;
    WXmlNode sequence = table.CreateChild(L"keySequence");
    sequence.Attribute(IdAttribute(byItemRef)).SetString(boundId);
    MarkCustomized(table);
    keys.Save(sequence);
}

void WCmnUI_KeyTable::RemoveSequence(IKeySequence& keys) {
    const WXmlNode table = UserTable();
    Str path;
    const WXmlNodeList sequences = table.GetNodes(keys.GetXPath(path));
    if (sequences.Count() != 1) return;
    MarkCustomized(table);
    sequences[0].Prune();
}

void WCmnUI_KeyTable::ReplaceSequence(IKeySequence& keys, const Str& boundId, bool byItemRef) {
    const WXmlNode table = UserTable();
    const WXPath path = PathOfId(boundId, byItemRef);
    WXmlNode sequence = node.GetNode(path);
    if (!table.IsValid() || !sequence.IsValid()) return;

    const bool isUsers = table.DoesNodeExist(path);
    if (!isUsers) replaced.emplace_back(sequence, WKeySequence()).second.Load(sequence);
    sequence.DeleteNodes(L"*");
    MarkCustomized(table);
    keys.Save(sequence);
    // The application's document is never saved. The user's copy is what the next start finds first.
    if (!isUsers) table.Graft(sequence.Clone(true));
}
