#pragma once

#include <vector>

#include "binding/BaseBind.h"
#include "platform/utils.h"

// The binds of one item by property name. Most of an item's properties are what they are for all items of its
// kind: their binds stand in a collection that the items share.
class WBindCollection {
public:
    explicit WBindCollection(bool ownsBinds) : ownsBinds(ownsBinds) {}
    ~WBindCollection();
    WBindCollection(const WBindCollection&) = delete;
    WBindCollection& operator=(const WBindCollection&) = delete;

    void SetShared(const WBindCollection& newShared) { shared = &newShared; }  // outlives this
    // An owned former bind is deleted, unless it is the same object.
    void SetAt(const TmsStringT<wchar_t>& name, Framework::IBaseBind* bind);
    bool Remove(const wchar_t* name);  // its own one

    Framework::IBaseBind* Find(const wchar_t* name) const;     // null when there is none
    Framework::IBaseBind* GetBind(const wchar_t* name) const;  // throws when there is none
    bool HasOwn(const wchar_t* name) const { return FindOwn(name) != entries.size(); }
    template <class F>
    void ForEachOwn(F&& visit) const {
        for (const Entry& entry : entries) visit(entry.name, entry.bind);
    }

private:
    struct Entry {
        TmsStringT<wchar_t> name;
        Framework::IBaseBind* bind;
    };

    size_t FindOwn(const wchar_t* name) const;  // the number of entries when there is none

    std::vector<Entry> entries;
    const WBindCollection* shared = nullptr;
    mutable size_t next = 0;  // a control asks for its properties in their order
    bool ownsBinds;
};
