#pragma once

#include "commandbars/KeySequence.h"
#include "platform/xml.h"

class ICmnUI_FrameWrkMgr;
class IDataContext;
class WCmnUI_GlobalItemProperties;
class _ICmnUI_GlobalItemPropMgr;

// One table of key sequences. With `byItemRef`, a sequence is identified by the item that it runs, otherwise
// by its own GUID, as in "modifierKeyTables".
class _ICmnUI_KeyTable {
public:
    using Str = TmsStringT<wchar_t>;
    enum LookupResult : int { Run = 0, Wait = 1, None = 2 };

    virtual ~_ICmnUI_KeyTable() = default;
    virtual int Init() = 0;  // 0: no UI document has the table
    virtual const Str& GetCaption() = 0;
    virtual const Str& GetComponent() = 0;
    virtual bool AllowsPlainKeys() = 0;
    virtual bool IgnoresMainTable() = 0;
    virtual void AddSequence(Framework::Internal::IKeySequence& keys, const Str& id, int byItemRef) = 0;
    // Looks up the keys typed so far and returns a LookupResult. If `context` is null, the framework
    // manager's data context is used.
    virtual int Lookup(Framework::Internal::IKeySequence& typed, Str& id, IDataContext* context,
                       int byItemRef) = 0;
    virtual bool GetSequence(const Str& id, bool byItemRef, Framework::Internal::IKeySequence& keys) = 0;
    virtual void RemoveSequence(Framework::Internal::IKeySequence& keys) = 0;
    virtual void ReplaceSequence(Framework::Internal::IKeySequence& keys, const Str& id, bool byItemRef) = 0;

    // Called by programs that use this library, never by the library itself.
    virtual const Str& GetTableID() = 0;
    virtual bool AllowsCommandConflicts() = 0;
};

class WCmnUI_KeyTable : public _ICmnUI_KeyTable {
public:
    WCmnUI_KeyTable(ICmnUI_FrameWrkMgr* frameworkManager, const WXmlCompositeNode& section, const Str& id);

    int Init() override;
    const Str& GetTableID() override { return id; }
    const Str& GetCaption() override;
    const Str& GetComponent() override;
    bool AllowsPlainKeys() override;
    bool IgnoresMainTable() override;
    void AddSequence(Framework::Internal::IKeySequence& keys, const Str& id, int byItemRef) override;
    int Lookup(Framework::Internal::IKeySequence& typed, Str& id, IDataContext* context,
               int byItemRef) override;
    bool GetSequence(const Str& id, bool byItemRef, Framework::Internal::IKeySequence& keys) override;
    void RemoveSequence(Framework::Internal::IKeySequence& keys) override;
    void ReplaceSequence(Framework::Internal::IKeySequence& keys, const Str& id, bool byItemRef) override;
    bool AllowsCommandConflicts() override;

    // Returns the sequences at `path`: the user's own sequences, and those sequences of the application that
    // the user has neither changed nor disabled by assigning their keys. If `context` is null, the framework
    // manager's data context is used.
    WXmlNodeList FindSequences(const WXPath& path, IDataContext* context = nullptr) const;
    static const wchar_t* IdAttribute(bool byItemRef) { return byItemRef ? L"@itemRef" : L"@guid"; }
    static WXPath PathOfId(const Str& id, bool byItemRef);

private:
    int Choose(const WXmlNodeList& sequences, size_t keyCount, Str& id, _ICmnUI_GlobalItemPropMgr& items,
               int byItemRef);
    bool HasExistingItem(const WXmlNode& sequence, IDataContext* context = nullptr) const;
    bool IsEnabled(WCmnUI_GlobalItemProperties& item);
    WXmlNode FindFirst(const WXPath& path) const;
    WXmlNode UserTable();  // invalid if the table cannot be created
    void OnCustomized(const WXmlNode& userTable);

    ICmnUI_FrameWrkMgr* frameworkManager;
    WXmlCompositeNode node;
    Str id;
    Str component;
    Str caption;
};
