#pragma once

#include <memory>

#include "commandbars/IShortCutKeyMgr.h"
#include "commandbars/KeyMgr.h"
#include "commandbars/KeySequence.h"

class ICmnUI_FrameWrkMgr;

class WCmnUI_ShortCutKeyMgr : public _ICmnUI_ShortCutKeyMgr {
public:
    explicit WCmnUI_ShortCutKeyMgr(ICmnUI_FrameWrkMgr* frameworkManager)
        : frameworkManager(frameworkManager) {}
    ~WCmnUI_ShortCutKeyMgr() override;

    int TranslateKey(const Framework::UI::IPlatformElement::KeyEvent& event, IDataContext* context) override;
    int SetActiveTable(const Str& tableId) override;
    const Str& GetActiveTableID() override { return activeTableId; }
    const Str& GetMainTableID() override;
    void GetShortCutKeyText(const Str& itemGuid, Str& text) override;
    int EnableShortCutKeys(int enable, const std::deque<unsigned>* commandIds) override;
    _ICmnUI_KeyMgr* GetKeyMgr() override { return keyMgr.get(); }
    _ICmnUI_KeyTable* GetTable(const Str& tableId) override;
    void GetFirstShortCutKeyText(const Str& itemGuid, Str& text) override;
    Str GetKeyDisplayName(int virtualKey) override { return ::GetKeyDisplayName(virtualKey); }
    int GetTableCount() override;
    bool IsCustomized() override;
    int Load() override;
    int Reset() override;
    void RemoveComponent(const Str& component) override;
    void CreateKeyIterator(Framework::Internal::IKeyIterator*& iterator, _ICmnUI_KeyTable* table) override;
    void CreateKeySequence(Framework::Internal::IKeySequence*& sequence, int editMode) override;

private:
    int OnKeyDown(unsigned virtualKey, IDataContext* context);
    // Searches the active table for a shortcut that begins with the keys. If none is found, also searches the
    // main table, unless the active table has "ignoreMainTable". Returns a LookupResult.
    int Lookup(WKeySequence& keys, Str& itemGuid, IDataContext* context);
    void OnKeyUp(unsigned virtualKey);
    int RunItem(const Str& itemGuid, IDataContext* context);
    int CancelSequence();  // drops the keys typed so far; returns 0
    void FinishSequence();
    bool IsMainTableActive();
    bool IsOverriddenByActiveTable(WKeySequence& keys);
    bool IsOverriddenOnKeyboard(WKeySequence keys);
    bool MayRunCommand(unsigned commandId) const;
    void NotifyShortcutsChanged();

    ICmnUI_FrameWrkMgr* frameworkManager;
    std::unique_ptr<_ICmnUI_KeyMgr> keyMgr;  // null until loaded
    Str activeTableId;
    int inPlace = 0;  // 1: the program was embedded in another program's window at the last key event
    // 1: shortcuts are enabled, except those of the commands in `exceptions`. 0: only the shortcuts of these
    // commands are enabled.
    int dispatch = 1;
    std::deque<unsigned> exceptions;  // ids of commands, see `dispatch`
    WKeySequence pending;
    WKeySequence lastRun;
    unsigned releaseValue = 0;
};
