#pragma once

#include <memory>
#include <vector>

#include "binding/BaseBind.h"
#include "platform/utils/string.h"

// The binds of one item by property name. Most of an item's properties are what they are for all items of its
// kind: their binds stand in a collection that the items share.
class WBindCollection : public std::enable_shared_from_this<WBindCollection> {
public:
    explicit WBindCollection(bool ownsBinds) : ownsBinds(ownsBinds) {}
    ~WBindCollection();
    WBindCollection(const WBindCollection&) = delete;
    WBindCollection& operator=(const WBindCollection&) = delete;

    void SetShared(const WBindCollection& newShared) { shared = &newShared; }  // outlives this
    // An owned former bind is deleted, unless it is the same object.
    void SetAt(const TmsStringT<wchar_t>& name, Framework::IBaseBind* bind);
    bool Remove(const wchar_t* name);  // its own one
    void Keep(std::unique_ptr<Framework::IBaseBind> bind) { kept.push_back(std::move(bind)); }
    // A bind of another item, whose binds stay as long as this.
    void Share(const TmsStringT<wchar_t>& name, const WBindCollection& owner);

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
    std::vector<std::unique_ptr<Framework::IBaseBind>> kept;  // made for this, whatever the entries name
    std::vector<std::shared_ptr<const WBindCollection>> owners;
    const WBindCollection* shared = nullptr;
    mutable size_t next = 0;  // a control asks for its properties in their order
    bool ownsBinds;
};
