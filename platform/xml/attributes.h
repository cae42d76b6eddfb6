#pragma once

#include "platform/xml.h"

#include <initializer_list>
#include <utility>

namespace TmsXml {

// Sets the attributes, whose names must begin with "@", and returns the element.
inline const WXmlNode& SetAttributes(
    const WXmlNode& element,
    std::initializer_list<std::pair<const wchar_t*, TmsStringT<wchar_t>>> attributes) {
    for (const auto& [name, text] : attributes) element.Attribute(name).SetString(text);
    return element;
}

}  // namespace TmsXml
