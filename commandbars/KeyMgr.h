#pragma once

#include <memory>
#include <unordered_map>

#include "items/Guid.h"
#include "platform/xml.h"

class ICmnUI_FrameWrkMgr;
class _ICmnUI_KeyTable;

// The key tables of one section of the UI documents, such as "shortcutKeyTables".
class _ICmnUI_KeyMgr {
public:
    using Str = TmsStringT<wchar_t>;
    using Tables = std::unordered_map<WCmnUI_Guid, std::unique_ptr<_ICmnUI_KeyTable>>;

    virtual ~_ICmnUI_KeyMgr() = default;
    virtual const Str& GetMainTableID() = 0;  // empty: there is no table
    virtual _ICmnUI_KeyTable* GetTable(const Str& tableId) = 0;
    virtual const Tables& GetTables() = 0;
    virtual int GetTableCount() = 0;
    virtual bool IsCustomized() = 0;

    // Called by programs that use this library, never by the library itself.
    virtual int AlwaysZero() { return 0; }
};

class WCmnUI_KeyMgr : public _ICmnUI_KeyMgr {
public:
    WCmnUI_KeyMgr(ICmnUI_FrameWrkMgr* frameworkManager, const WXmlCompositeNode& section);
    ~WCmnUI_KeyMgr() override;

    const Str& GetMainTableID() override;
    _ICmnUI_KeyTable* GetTable(const Str& tableId) override;
    const Tables& GetTables() override { return tables; }
    int GetTableCount() override;
    bool IsCustomized() override;

private:
    ICmnUI_FrameWrkMgr* frameworkManager;
    WXmlCompositeNode section;
    Str mainTableId;
    Tables tables;
};
