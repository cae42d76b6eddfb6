#pragma once

#include "platform/xml.h"

class WCmnUI_KeyTable;
class _ICmnUI_KeyTable;

namespace Framework::Internal {

class IKeySequence;

// Iterates over the key sequences of a table. The functions identify a sequence by its "itemRef" if
// `byItemRef` is set, otherwise by its "guid".
class IKeyIterator {
public:
    using Str = TmsStringT<wchar_t>;

    virtual void Release() = 0;  // deletes the iterator
    virtual bool ResetForId(const Str& id, int byItemRef) = 0;
    virtual bool ResetAll(int byItemRef) = 0;
    virtual bool Next(IKeySequence& keys) = 0;
    virtual ~IKeyIterator() = default;

    // Called by programs that use this library, never by the library itself.
    virtual int NextWithId(IKeySequence& keys, Str& id, Str* caption) = 0;  // 0: no sequence is left
};

}  // namespace Framework::Internal

class WCmnUI_KeyIterator : public Framework::Internal::IKeyIterator {
public:
    // Yields nothing unless `table` is a WCmnUI_KeyTable.
    explicit WCmnUI_KeyIterator(_ICmnUI_KeyTable* table);

    void Release() override { delete this; }
    bool ResetForId(const Str& id, int byItemRef) override;
    bool ResetAll(int byItemRef) override;
    int NextWithId(Framework::Internal::IKeySequence& keys, Str& id, Str* caption) override;
    bool Next(Framework::Internal::IKeySequence& keys) override;

private:
    bool Select(const WXPath& path, int newByItemRef);

    WCmnUI_KeyTable* table;
    WXmlNodeList sequences;
    unsigned position = 0;
    int byItemRef = 0;
};
