#pragma once

#include <initializer_list>
#include <map>
#include <span>
#include <vector>

#include "platform/utils/string.h"

// The names that an attribute accepts as its value. Code that reads the attribute registers the names by a
// static object. An element can have its own names: for a treeControl, the names registered for "appearance
// of treeControl" replace those registered for "appearance". The value "notRead" is always accepted and need
// not be registered.
class AttributeNames {
public:
    using Names = std::vector<const wchar_t*>;

    AttributeNames(const wchar_t* attribute, std::span<const wchar_t* const> names);
    AttributeNames(const wchar_t* attribute, std::initializer_list<const wchar_t*> names)
        : AttributeNames(attribute, std::span(names.begin(), names.size())) {}
    // Takes the names from a member of each entry of a table.
    template <class Entry, size_t count, class Name>
    AttributeNames(const wchar_t* attribute, const Entry (&table)[count], Name Entry::*name) {
        for (const Entry& entry : table) AttributeNames(attribute, {entry.*name});
    }

    static std::map<TmsStringT<wchar_t>, Names>& All();
};

// Checks the value of an attribute, for example whether it is a valid size. To register a check, define a
// static object of this class in the file that reads the attribute.
class AttributeForm {
public:
    using Accepts = bool (*)(const TmsStringT<wchar_t>& text);

    // `expected` describes the accepted values, as in "a whole number from 1".
    AttributeForm(const wchar_t* attribute, const wchar_t* expected, Accepts accepts);

    static const AttributeForm* First();
    static const AttributeForm* Find(const TmsStringT<wchar_t>& attribute);

    const wchar_t* const attribute;
    const wchar_t* const expected;
    const Accepts accepts;
    const AttributeForm* const next;
};
