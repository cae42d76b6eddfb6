/*
 * Stores pairs of name and bind in a vector and searches them linearly, beginning at a remembered
 * entry. Finding falls back to the defaults, but setting and removing touch only the own entries.
 * An entry's bind is deleted with the entry only if the collection owns its binds.
 */
#include "binding/BindCollection.h"

#include <algorithm>

#include "items/Exception.h"

using Framework::IBaseBind;

WBindCollection::~WBindCollection() {
    if (!ownsBinds) return;
    for (const Entry& entry : entries) delete entry.bind;
}

size_t WBindCollection::FindOwn(const wchar_t* name) const {
    const auto isNamed = [name](const Entry& entry) {
        const wchar_t* const own = entry.name;
        return own == name || (*own == *name && std::wcscmp(own, name) == 0);
    };
    // If A, B and C are looked up in this order, each takes one test. Then searchStart is 3, the
    // bounds check fails, and the next search begins at the front. The check also covers entries
    // that were removed.
    if (searchStart < entries.size() && isNamed(entries[searchStart])) return searchStart++;
    const auto found = static_cast<size_t>(std::ranges::find_if(entries, isNamed) - entries.begin());
    if (found != entries.size()) searchStart = found + 1;
    return found;
}

void WBindCollection::SetAt(const TmsStringT<wchar_t>& name, IBaseBind* bind) {
    const size_t index = FindOwn(name);
    if (index == entries.size()) return void(entries.push_back({name, bind}));
    // Setting the same bind again must not delete it, hence the comparison.
    IBaseBind* const former = std::exchange(entries[index].bind, bind);
    if (ownsBinds && former != bind) delete former;
}

bool WBindCollection::Remove(const wchar_t* name) {
    const size_t index = FindOwn(name);
    if (index == entries.size()) return false;
    IBaseBind* const bind = entries[index].bind;
    entries.erase(entries.begin() + static_cast<std::ptrdiff_t>(index));
    if (ownsBinds) delete bind;
    return true;
}

void WBindCollection::Share(const TmsStringT<wchar_t>& name, const WBindCollection& owner) {
    SetAt(name, owner.Find(name));
    // Comparing with the last owner avoids repeated references when several binds in a row come
    // from one item.
    if (owners.empty() || owners.back().get() != &owner) owners.push_back(owner.weak_from_this().lock());
}

IBaseBind* WBindCollection::Find(const wchar_t* name) const {
    const size_t index = FindOwn(name);
    return index != entries.size() ? entries[index].bind : defaults ? defaults->Find(name) : nullptr;
}

IBaseBind* WBindCollection::GetBind(const wchar_t* name) const {
    if (IBaseBind* const bind = Find(name)) return bind;
    ThrowItemException<WCmnUI_Exception>(TmsStringT<wchar_t>::Format(L"Binding not found %s property.", name),
                                         L"WBindCollection::GetBind()");
}
