#pragma once

#include "platform/xml.h"

class WCmnUI_KeyTable;
class _ICmnUI_KeyTable;

namespace Framework::Internal {

class IKeySequence;

// Iterates over the sequences of a key table. An id is the "itemRef" of a sequence if `byItemRef` is set,
// else its "guid".
class IKeyIterator {
public:
    using Str = TmsStringT<wchar_t>;

    virtual void Release() = 0;  // deletes the iterator
    virtual bool ResetForId(const Str& id, int byItemRef) = 0;
    virtual bool ResetAll(int byItemRef) = 0;
    virtual bool Next(IKeySequence& keys) = 0;
    virtual ~IKeyIterator() = default;

    // Only for programs: the library itself never calls this function.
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
