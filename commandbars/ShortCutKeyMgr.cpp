/*
 * Translates key strokes into the items they stand for and runs them, and supplies the shortcut
 * texts that are shown for items. TranslateKey passes a key press to OnKeyDown, which adds it to
 * `pending` and looks the sequence up in the active table and then in the main one; the result
 * runs an item, waits for another key or drops the sequence. A sequence that ran is kept in
 * `lastRun`, so that OnKeyUp can report the release of its keys. The tables belong to `keyMgr`,
 * which Load creates; until then no shortcut is found.
 */
#include "commandbars/ShortCutKeyMgr.h"

#include "binding/IDataContext.h"
#include "commandbars/ConfigNode.h"
#include "commandbars/KeyIterator.h"
#include "commandbars/KeyMgr.h"
#include "commandbars/KeyTable.h"
#include "core/DynamicCommandsMgr.h"
#include "frames/FrameVisual.h"
#include "items/ControlFactory.h"
#include "items/UIItemCmdUpdate.h"
#include "platform/comctl/drag-watch.h"
#include "platform/host.h"
#include "platform/mfc/application.h"
#include "platform/resources.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/key-sequence.h"
#include "platform/utils/keyboard.h"
#include "platform/utils/typing.h"
#include "platform/windows/typed-text.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

namespace {

constexpr WPARAM shortcutReleased = 15;

using Str = TmsStringT<wchar_t>;

void AppendLine(Str& text, WKeySequence& keys) {
    Str line;
    keys.GetDisplayText(line);
    if (!text.IsEmpty()) text += L"\n";
    text += line;
}

// Whether the virtual key belongs to the stroke. Compares the names that the key has with and without Shift,
// since Shift may have been released first.
bool IsKeyOf(const KeyRecord& stroke, unsigned virtualKey) {
    const auto isSame = [&](const KeyRecord& key) { return key.name == stroke.name; };
    for (const unsigned modifiers : {0u, unsigned{KeyModifier_Shift}}) {
        KeyRecord key{.name = {}};
        if (KeyCodeToName(key, virtualKey, modifiers, 1, false) && isSame(key)) return true;
        // OnKeyDown may have replaced the key with one of its alternative names, so the stroke can
        // carry such a name.
        if (std::ranges::any_of(GetAlternativeNames(virtualKey, modifiers), isSame)) return true;
    }
    return false;
}

// Calls `use` with each key sequence of the item until `use` returns false. Skips cleared sequences, which
// have no keys.
template <class Use>
void ForEachShortcut(_ICmnUI_KeyTable* table, const Str& itemGuid, Use use) {
    WCmnUI_KeyIterator shortcuts(table);
    WKeySequence keys;
    shortcuts.ResetForId(itemGuid, 1);
    // The loop needs no body: a cleared sequence makes the condition true without calling `use`,
    // and otherwise the result of `use` decides whether to go on.
    while (shortcuts.Next(keys) && (keys.GetKeyCount() == 0 || use(keys))) {
    }
}

}  // namespace

WCmnUI_ShortCutKeyMgr::~WCmnUI_ShortCutKeyMgr() { SetShortcutBegun(false); }

// Returns 1 if the key was used as a shortcut or as part of one, and 0 if it should be handled as
// usual. Releases return 0 even if they trigger a notification.
int WCmnUI_ShortCutKeyMgr::TranslateKey(const Framework::UI::IPlatformElement::KeyEvent& event,
                                        IDataContext* context) {
    if (!context) context = frameworkManager->GetDataContext();
    // With dispatch off and no exceptions no command may run, so a sequence that was begun is
    // dropped as well.
    if (!dispatch && exceptions.empty()) return CancelSequence();

    const CWinApp* const application = AfxGetApp();
    // MFC sets m_pActiveWnd while the application is active in place as an OLE server. A sequence
    // begun in one state must not be completed in the other.
    const int nowInPlace = application && application->m_pActiveWnd;
    if (nowInPlace != inPlace) {
        CancelSequence();
        inPlace = nowInPlace;
    }
    if (event.type == 1) return OnKeyDown(static_cast<unsigned>(event.key), context);
    if (event.type == 2) OnKeyUp(static_cast<unsigned>(event.key));
    return 0;
}

int WCmnUI_ShortCutKeyMgr::OnKeyDown(unsigned virtualKey, IDataContext* context) {
    // Windows reports AltGr as Ctrl+Alt. If the key types a character this way, like AltGr+Q for @
    // on a German keyboard, it is text and not a shortcut.
    const bool isAltGraph = IsDown(VK_CONTROL) && IsDown(VK_MENU);
    if (isAltGraph && TmsWindows::HasTyped(static_cast<int>(virtualKey))) return 0;
    // Keys are kept only while a sequence waits for its next key. Otherwise a leftover key would
    // become the start of this one.
    if (!HasShortcutBegun()) pending.Clear();
    // A key that is not accepted leaves `pending` and a waiting sequence as they are.
    if (!pending.AddKey(virtualKey, 1, true)) return 0;
    Str itemGuid;
    int result = Lookup(pending, itemGuid, context);
    // The same key can have several names. They are tried in turn in place of the last key, and
    // the one that matches stays in `pending` and so gets into `lastRun`.
    if (result == _ICmnUI_KeyTable::None)
        for (const KeyRecord& alternative : GetAlternativeNames(virtualKey, CurrentKeyModifiers())) {
            pending.ReplaceLastKey(alternative);
            result = Lookup(pending, itemGuid, context);
            if (result != _ICmnUI_KeyTable::None) break;
        }

    switch (result) {
        case _ICmnUI_KeyTable::Run:
            return RunItem(itemGuid, context);
        case _ICmnUI_KeyTable::Wait:
            SetShortcutBegun(true);
            return 1;
        default:
            break;
    }
    // Has to be read before CancelSequence empties `pending`. If Ctrl+K waits and Ctrl+S does not
    // continue it, Ctrl+S is looked up again by itself. The second call starts with one key, so it
    // cannot repeat itself again.
    const bool isFirstKey = pending.GetKeyCount() == 1;
    CancelSequence();
    return isFirstKey ? 0 : OnKeyDown(virtualKey, context);  // the key may begin a new sequence
}

int WCmnUI_ShortCutKeyMgr::Lookup(WKeySequence& keys, Str& itemGuid, IDataContext* context) {
    _ICmnUI_KeyTable* const active = GetTable(activeTableId);
    if (!active) return _ICmnUI_KeyTable::None;
    const int result = active->Lookup(keys, itemGuid, context, 1);
    // Any match in the active table wins, including one that only waits for more keys. The main
    // table is asked only if the active one knows nothing about the keys and does not shut it out.
    if (result != _ICmnUI_KeyTable::None || IsMainTableActive() || active->IgnoresMainTable()) return result;
    _ICmnUI_KeyTable* const main = GetTable(GetMainTableID());
    return main ? main->Lookup(keys, itemGuid, context, 1) : result;
}

// Notifies the frame when a key of the last shortcut is released: a tool may be active only while its key is
// held.
void WCmnUI_ShortCutKeyMgr::OnKeyUp(unsigned virtualKey) {
    const auto& keys = lastRun.GetKeys();
    if (std::none_of(keys.begin(), keys.end(),
                     [&](const KeyRecord& stroke) { return IsKeyOf(stroke, virtualKey); }))
        return;
    // Clearing makes the release of the first matching key the only one that is reported for this
    // shortcut.
    lastRun.Clear();
    CWnd* const frame = frameworkManager->GetFrameWnd();
    if (!frame) return;
    // The frame gets the address of a local copy. That works because SendMessage returns only
    // after the message was handled; a posted message would refer to a variable that is gone.
    unsigned value = releaseValue;
    frame->SendMessage(WM_NOTIFYAPP, shortcutReleased, reinterpret_cast<LPARAM>(&value));
}

// Runs the item in one of three ways: as a dynamic command, as a control, or as a command posted
// to the frame. Where it returns CancelSequence, the result is 0 and the key is handled as usual.
int WCmnUI_ShortCutKeyMgr::RunItem(const Str& itemGuid, IDataContext* context) try {
    WCmnUI_GlobalItemProperties* item = nullptr;
    if (!context->GetGIPMgr()->FindItemProperties(itemGuid, item, true)) return CancelSequence();

    if (!item->DynamicCategory().IsEmpty()) {
        auto* const commands = frameworkManager->GetInterface<ICmnUI_DynamicCommandsMgr>();
        WCmnUI_DynamicCategory* const category =
            commands ? commands->FindCategoryByName(item->DynamicCategory()) : nullptr;
        const Str command = item->GetDynamicCommand();
        releaseValue = 0;
        FinishSequence();
        // If the category is not found, nothing runs, but the key still counts as used.
        if (category) RunDynamicCommand(*category, command);
        return 1;
    }

    const unsigned commandId = item->GetCommandId();
    // An item without a type is a plain command. Only these are subject to MayRunCommand; controls
    // are invoked regardless of it.
    const bool isCommand = item->GetType().IsEmpty();
    if (commandId == ID_CONTEXT_HELP || (isCommand && !MayRunCommand(commandId))) return CancelSequence();
    FinishSequence();
    if (!isCommand) {
        releaseValue = 0;
        item->ControlFactory().InvokeControl(*item);
    } else if (CWnd* const frame = frameworkManager->GetFrameWnd()) {
        // Posting lets the handling of the key finish before the command starts.
        frame->PostMessage(WM_COMMAND, MAKEWPARAM(commandId, CN_FROMITEM), 0);
    }
    return 1;
} catch (...) {
    // The exception ends here and is not passed on to the code that dispatches the keys.
    TmsPlatform::LogCaught();
    return CancelSequence();
}

// Returns 0, "not used", so that callers can end with `return CancelSequence()`.
int WCmnUI_ShortCutKeyMgr::CancelSequence() {
    pending.Clear();
    SetShortcutBegun(false);
    return 0;
}

// Ends the sequence before its item runs, because the item may show a dialog, which receives the next keys.
void WCmnUI_ShortCutKeyMgr::FinishSequence() {
    // The copy has to be made first, because CancelSequence empties `pending`. OnKeyUp compares
    // released keys with it.
    lastRun = pending;
    CancelSequence();
    TmsControls::DragWatch::EndDragOfValue();
    FinishTyping();
}

bool WCmnUI_ShortCutKeyMgr::MayRunCommand(unsigned commandId) const {
    const bool isException = std::find(exceptions.begin(), exceptions.end(), commandId) != exceptions.end();
    // The exceptions turn the general setting around. With dispatch on, the listed commands are
    // blocked; with dispatch off, they are the only ones that run.
    return (dispatch != 0) != isException;
}

bool WCmnUI_ShortCutKeyMgr::IsMainTableActive() { return EqualsNoCase(activeTableId, GetMainTableID()); }

// Returns 0 for an unknown table and keeps the active one. Returns 1 without notifying anyone if
// the table is already active.
int WCmnUI_ShortCutKeyMgr::SetActiveTable(const Str& tableId) {
    if (EqualsNoCase(activeTableId, tableId)) return 1;
    _ICmnUI_KeyTable* const table = GetTable(tableId);
    if (!table) return 0;
    activeTableId = tableId;
    // Whether a sequence may begin with a key without modifiers depends on the table, so `pending`
    // has to be told at each switch.
    pending.AllowPlainFirstKey(table->AllowsPlainKeys());
    NotifyShortcutsChanged();
    return 1;
}

void WCmnUI_ShortCutKeyMgr::NotifyShortcutsChanged() {
    IDataContext* const context = frameworkManager->GetDataContext();
    if (context && context->GetGIPMgr()) context->GetGIPMgr()->NotifyShortcutsChanged();
}

const Str& WCmnUI_ShortCutKeyMgr::GetMainTableID() {
    // Static because the function returns a reference, which has to stay valid when there is no
    // key manager.
    static const Str none;
    return keyMgr ? keyMgr->GetMainTableID() : none;
}

_ICmnUI_KeyTable* WCmnUI_ShortCutKeyMgr::GetTable(const Str& tableId) {
    return keyMgr ? keyMgr->GetTable(tableId) : nullptr;
}

int WCmnUI_ShortCutKeyMgr::GetTableCount() { return keyMgr ? keyMgr->GetTableCount() : 0; }
bool WCmnUI_ShortCutKeyMgr::IsCustomized() { return keyMgr && keyMgr->IsCustomized(); }

// Whether these keys of the main table have no effect, because the active table uses them itself or ignores
// the main table.
bool WCmnUI_ShortCutKeyMgr::IsOverriddenByActiveTable(WKeySequence& keys) {
    _ICmnUI_KeyTable* const active = IsMainTableActive() ? nullptr : GetTable(activeTableId);
    Str other;
    // A result of Wait counts too: if the active table has Ctrl+K, Ctrl+C, a plain Ctrl+K of the
    // main table cannot be reached.
    return active &&
           (active->IgnoresMainTable() || active->Lookup(keys, other, nullptr, 1) != _ICmnUI_KeyTable::None);
}

// Whether the user cannot type these keys, because the keyboard has another shortcut in their place. On a
// German keyboard, Ctrl+] is typed like Ctrl++, which wins if both exist.
bool WCmnUI_ShortCutKeyMgr::IsOverriddenOnKeyboard(WKeySequence keys) {
    Str other;
    return keys.TranslateForKeyboard() &&
           Lookup(keys, other, frameworkManager->GetDataContext()) != _ICmnUI_KeyTable::None;
}

// Looks for the first shortcut that can be typed, in the active table before the main one. The
// text stays empty if there is none.
void WCmnUI_ShortCutKeyMgr::GetFirstShortCutKeyText(const Str& itemGuid, Str& text) {
    text = Str();
    const auto first = [&](WKeySequence& keys) {
        // In these callbacks true means "go on with the next sequence", so a shortcut that cannot
        // be typed is passed over and the search stops after the first text.
        if (IsOverriddenOnKeyboard(keys)) return true;
        keys.GetDisplayText(text);
        return false;
    };
    ForEachShortcut(GetTable(activeTableId), itemGuid, first);
    if (!text.IsEmpty() || IsMainTableActive()) return;
    ForEachShortcut(GetTable(GetMainTableID()), itemGuid,
                    [&](WKeySequence& keys) { return IsOverriddenByActiveTable(keys) || first(keys); });
}

// Lists the shortcuts that work, one per line, those of the main table first. If the main table is
// the active one it is read only once, which avoids duplicate lines.
void WCmnUI_ShortCutKeyMgr::GetShortCutKeyText(const Str& itemGuid, Str& text) {
    text = Str();
    const auto append = [&](WKeySequence& keys) {
        if (!IsOverriddenOnKeyboard(keys)) AppendLine(text, keys);
        return true;
    };
    ForEachShortcut(GetTable(GetMainTableID()), itemGuid,
                    [&](WKeySequence& keys) { return IsOverriddenByActiveTable(keys) || append(keys); });
    if (!IsMainTableActive()) ForEachShortcut(GetTable(activeTableId), itemGuid, append);
}

// Without a list, sets the general state and forgets the exceptions. With a list, changes only
// these commands.
int WCmnUI_ShortCutKeyMgr::EnableShortCutKeys(int enable, const std::deque<unsigned>* commandIds) {
    if (!commandIds) {
        dispatch = enable != 0;
        exceptions.clear();
        return 1;
    }
    for (const unsigned id : *commandIds) {
        // Erasing first avoids duplicates and also undoes an earlier exception. With dispatch on,
        // disabling 100 adds it to the exceptions, and enabling it again removes it.
        std::erase(exceptions, id);
        if ((enable != 0) != (dispatch != 0)) exceptions.push_back(id);
    }
    return 1;
}

// Reads the tables again and makes the main table active, whichever was active before. Table
// pointers obtained earlier refer to the old key manager and must not be used afterwards.
int WCmnUI_ShortCutKeyMgr::Load() {
    keyMgr.reset();
    keyMgr =
        std::make_unique<WCmnUI_KeyMgr>(frameworkManager, ConfigNode(frameworkManager, L"shortcutKeyTables"));
    activeTableId = Str();  // otherwise SetActiveTable would do nothing if the id is the same
    SetActiveTable(keyMgr->GetMainTableID());
    return 1;
}

// Returns 0 and changes nothing if the shortcuts are not customized, the user declines, or the
// section cannot be restored.
int WCmnUI_ShortCutKeyMgr::Reset() {
    if (!IsCustomized()) return 0;
    const Str question = Framework::Resources::GetString(L"5f04c79a-28cf-44e2-88ea-453f90f03a94");
    if (!TmsComponent::MessageMgr::Confirm(question)) return 0;

    WCmnUI_FrameWorkMgrPriv* const documents = PrivOf(frameworkManager);
    if (!documents || !documents->GetUserUIConfig().RestoreSectionFromFile(L"shortcutKeyTables")) return 0;
    NotifyShortcutsChanged();
    return Load();
}

// Removes the component's shortcuts from the application's document. The user's own shortcuts for the
// component stay in the user's document, and work again when the component is added again.
void WCmnUI_ShortCutKeyMgr::RemoveComponent(const Str& component) {
    WCmnUI_FrameWorkMgrPriv* const documents = PrivOf(frameworkManager);
    // An empty name must not get further, since it would equal the empty component of tables and
    // items that belong to none.
    if (!documents || component.IsEmpty()) return;
    _ICmnUI_GlobalItemPropMgr& items = *frameworkManager->GetDataContext()->GetGIPMgr();
    const auto belongs = [&](const WXmlNode& sequence) {
        WCmnUI_GlobalItemProperties* item = nullptr;
        // A sequence whose item is unknown does not count as the component's and stays.
        return items.FindItemProperties(sequence.Attribute(L"@itemRef").GetString(), item, true) &&
               item->Component() == component;
    };
    const WXmlNode section = documents->GetAppUIConfig().GetDoc().GetRootNode().GetNode(L"shortcutKeyTables");
    if (!section.IsValid()) return;
    for (const WXmlNode& table : section.GetNodes(L"table")) {
        if (table.Attribute(L"@component").GetString() == component) {
            // The sequences go with the table, so they need no check of their own.
            table.Prune();
            continue;
        }
        for (const WXmlNode& sequence : table.GetNodes(L"keySequence"))
            if (belongs(sequence)) sequence.Prune();
    }
    NotifyShortcutsChanged();
    // The current tables were built before the nodes were removed, so they have to be created
    // again from the document.
    Load();
}

void WCmnUI_ShortCutKeyMgr::CreateKeyIterator(Framework::Internal::IKeyIterator*& iterator,
                                              _ICmnUI_KeyTable* table) {
    // The new object is not kept here; the caller is responsible for it.
    iterator = new WCmnUI_KeyIterator(table);
}

void WCmnUI_ShortCutKeyMgr::CreateKeySequence(Framework::Internal::IKeySequence*& sequence, int editMode) {
    sequence = new WKeySequence(editMode);
}
