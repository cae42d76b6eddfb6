/*
 * Gathers accepted names in a map and value checks in a linked list, both filled as the
 * registering objects are constructed.
 */
#include "items/AttributeNames.h"

#include <utility>

AttributeNames::AttributeNames(const wchar_t* attribute, std::span<const wchar_t* const> names) {
    Names& registered = All()[attribute];
    for (const wchar_t* const name : names)
        if (*name && name != std::wstring_view(L"notRead")) registered.push_back(name);
}

std::map<TmsStringT<wchar_t>, AttributeNames::Names>& AttributeNames::All() {
    // Built on the first call, so static objects in other source files can register names whatever
    // the order of initialization.
    static std::map<TmsStringT<wchar_t>, Names> all;
    return all;
}

// Null from compile time on, so no later initializer can wipe out a list already begun.
static constinit const AttributeForm* firstForm = nullptr;

AttributeForm::AttributeForm(const wchar_t* attribute, const wchar_t* expected, Accepts accepts)
    : attribute(attribute), expected(expected), accepts(accepts), next(std::exchange(firstForm, this)) {}

const AttributeForm* AttributeForm::First() { return firstForm; }
const AttributeForm* AttributeForm::Find(const TmsStringT<wchar_t>& attribute) {
    const AttributeForm* form = firstForm;
    while (form && attribute != form->attribute) form = form->next;
    return form;
}
