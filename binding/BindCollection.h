#pragma once

#include <memory>
#include <vector>

#include "binding/BaseBind.h"
#include "platform/utils/string.h"

// Finds binds by the name of their property or event. Holds the binds of one item, or the defaults that all
// items of a type share.
class WBindCollection : public std::enable_shared_from_this<WBindCollection> {
public:
    explicit WBindCollection(bool ownsBinds) : ownsBinds(ownsBinds) {}
    ~WBindCollection();
    WBindCollection(const WBindCollection&) = delete;
    WBindCollection& operator=(const WBindCollection&) = delete;

    // Sets the collection that `Find` searches for names missing here. It must outlive this collection.
    void SetDefaults(const WBindCollection& newDefaults) { defaults = &newDefaults; }
    // Deletes the former bind of this name if the collection owns its binds.
    void SetAt(const TmsStringT<wchar_t>& name, Framework::IBaseBind* bind);
    bool Remove(const wchar_t* name);  // only from this collection, not from the defaults
    void TakeOwnership(std::unique_ptr<Framework::IBaseBind> bind) { itemBinds.push_back(std::move(bind)); }
    // Uses the bind that another item has under this name, and keeps the collection of that item alive.
    void Share(const TmsStringT<wchar_t>& name, const WBindCollection& owner);

    Framework::IBaseBind* Find(const wchar_t* name) const;     // null: there is no such bind
    Framework::IBaseBind* GetBind(const wchar_t* name) const;  // throws if there is no such bind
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

    size_t FindOwn(const wchar_t* name) const;  // returns `entries.size()` if there is none

    std::vector<Entry> entries;
    // Owns the binds that were made for this item. `entries` may also contain binds of other collections.
    std::vector<std::unique_ptr<Framework::IBaseBind>> itemBinds;
    std::vector<std::shared_ptr<const WBindCollection>> owners;
    const WBindCollection* defaults = nullptr;
    mutable size_t searchStart = 0;  // the entry to try first, since names are mostly looked up in order
    bool ownsBinds;
};
