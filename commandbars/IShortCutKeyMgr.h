#pragma once

#include <deque>

#include "platform/elements/IPlatformElement.h"
#include "platform/host/unknown.h"

class IDataContext;
class _ICmnUI_KeyMgr;
class _ICmnUI_KeyTable;
namespace Framework::Internal {
class IKeyIterator;
class IKeySequence;
}  // namespace Framework::Internal

// Turns keys into commands.
class ICmnUI_ShortCutKeyMgr : public ICmnUI_Unknown {
public:
    using Str = TmsStringT<wchar_t>;

    // Returns 1 if the key was used. If `context` is null, the framework manager's data context is used.
    virtual int TranslateKey(const Framework::UI::IPlatformElement::KeyEvent& event,
                             IDataContext* context) = 0;
    virtual int SetActiveTable(const Str& tableId) = 0;  // 0: there is no such table
    virtual const Str& GetActiveTableID() = 0;
    virtual const Str& GetMainTableID() = 0;
    virtual void GetShortCutKeyText(const Str& itemGuid, Str& text) = 0;  // one line for each shortcut
    // Enables or disables the shortcuts of the commands with these ids; null: all shortcuts.
    virtual int EnableShortCutKeys(int enable, const std::deque<unsigned>* commandIds) = 0;
};

class _ICmnUI_ShortCutKeyMgr : public ICmnUI_ShortCutKeyMgr {
public:
    virtual _ICmnUI_KeyTable* GetTable(const Str& tableId) = 0;
    virtual void GetFirstShortCutKeyText(const Str& itemGuid, Str& text) = 0;
    virtual Str GetKeyDisplayName(int virtualKey) = 0;
    virtual int GetTableCount() = 0;
    virtual bool IsCustomized() = 0;
    virtual int Load() = 0;
    virtual int Reset() = 0;  // asks the user first; 0: nothing was reset
    // Removes the shortcuts of a component. Call this before the component's items are removed.
    virtual void RemoveComponent(const Str& component) = 0;
    // The caller deletes the sequence.
    virtual void CreateKeySequence(Framework::Internal::IKeySequence*& sequence, int editMode) = 0;

    // Called by programs that use this library, never by the library itself.
    virtual _ICmnUI_KeyMgr* GetKeyMgr() = 0;
    virtual void CreateKeyIterator(Framework::Internal::IKeyIterator*& iterator, _ICmnUI_KeyTable* table) = 0;
    virtual int AlwaysZero() { return 0; }
};
