#pragma once

#include "platform/xml.h"

struct _xmlNode;

namespace TmsXml {

// Reads the name and attributes of an element. Much faster than accessors when several attributes of
// thousands of elements are read.
class ElementView {
public:
    bool HasName(std::string_view name) const;
    bool HasElements() const;

    // Attributes are named without "@" and prefix. The values are the same as those of WXmlValueAccessor.
    bool Has(std::string_view attribute) const;
    // If the text equals `known`, usually returns `known` itself, which saves memory.
    TmsStringT<wchar_t> GetString(std::string_view attribute, const TmsStringT<wchar_t>& known = {}) const;
    bool GetBool(std::string_view attribute, bool missing = false) const;

private:
    friend void ViewElement(const WXmlNode&, TmsUtils::function_view<void(const ElementView&)>);
    explicit ElementView(const _xmlNode* element) : element(element) {}

    const _xmlNode* const element;  // null: the node is invalid or not an element
};

// Calls `look` with a view of the element. Until `look` returns, other threads cannot read or change any XML
// document.
void ViewElement(const WXmlNode& element, TmsUtils::function_view<void(const ElementView&)> look);

}  // namespace TmsXml
