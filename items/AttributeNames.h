#pragma once

#include <initializer_list>
#include <map>
#include <span>
#include <vector>

#include "platform/utils/string.h"

// The names that an attribute of the documents knows, in whatever element it stands. Whoever reads it
// registers them by a static object; "notRead" does not count. An attribute that nobody registers takes any
// text. Where one element knows others, they are registered for "appearance of treeControl".
class AttributeNames {
public:
    using Names = std::vector<const wchar_t*>;

    AttributeNames(const wchar_t* attribute, std::span<const wchar_t* const> names);
    AttributeNames(const wchar_t* attribute, std::initializer_list<const wchar_t*> names)
        : AttributeNames(attribute, std::span(names.begin(), names.size())) {}
    // Of a table whose entries have them.
    template <class Entry, size_t count, class Name>
    AttributeNames(const wchar_t* attribute, const Entry (&table)[count], Name Entry::*name) {
        for (const Entry& entry : table) AttributeNames(attribute, {entry.*name});
    }

    static std::map<TmsStringT<wchar_t>, Names>& All();
};

// What an attribute takes that follows rules of its own. Whoever reads it registers this by a static object.
class AttributeForm {
public:
    using Accepts = bool (*)(const TmsStringT<wchar_t>& text);

    // `right` ends the sentence "it takes ...".
    AttributeForm(const wchar_t* attribute, const wchar_t* right, Accepts accepts);

    static const AttributeForm* First();
    static const AttributeForm* Find(const TmsStringT<wchar_t>& attribute);

    const wchar_t* const attribute;
    const wchar_t* const right;
    const Accepts accepts;
    const AttributeForm* const next;
};
