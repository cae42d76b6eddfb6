#pragma once

#include <memory>
#include <unordered_map>

#include "platform/utils/string.h"

namespace TmsUtl {

// Maps case-sensitive names to values. The dictionary may own the values. A null value is an entry, too.
template <class V, class Name>
class WDictionary {
public:
    explicit WDictionary(bool ownsValues) : ownsValues(ownsValues) {}
    virtual ~WDictionary() { RemoveAll(); }
    WDictionary(const WDictionary&) = delete;
    WDictionary& operator=(const WDictionary&) = delete;

    // Deletes the former value if the dictionary owns its values, unless it is the same object.
    void SetAt(const Name& name, V* value) {
        V*& entry = Table()[name];
        V* const former = std::exchange(entry, value);
        if (ownsValues && former != value) delete former;
    }
    // Returns false if the name has no entry. The value of an entry may be null.
    bool Lookup(const Name& name, V*& value) const {
        if (!table) return false;
        const auto found = table->find(name);
        if (found == table->end()) return false;
        value = found->second;
        return true;
    }
    V* Find(const Name& name) const {
        V* value = nullptr;
        Lookup(name, value);
        return value;
    }
    bool Remove(const Name& name) {
        V* value = nullptr;
        if (!Lookup(name, value)) return false;
        table->erase(name);
        if (ownsValues) delete value;
        return true;
    }
    void RemoveAll() {
        if (!table) return;
        const auto former = std::move(table);
        if (ownsValues)
            for (const auto& entry : *former) delete entry.second;
    }
    size_t GetCount() const { return table ? table->size() : 0; }
    template <class F>
    void ForEach(F&& visit) const {
        if (table)
            for (const auto& entry : *table) visit(entry.first, entry.second);
    }

private:
    using Entries = std::unordered_map<Name, V*>;

    Entries& Table() {
        if (!table) table = std::make_unique<Entries>();
        return *table;
    }

    std::unique_ptr<Entries> table;
    bool ownsValues;
};

}  // namespace TmsUtl
