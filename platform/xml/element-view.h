#pragma once

#include "platform/xml.h"

struct _xmlNode;

namespace TmsXml {

// What an element says, for those who read several attributes of thousands: much faster than an accessor for
// each.
class ElementView {
public:
    bool HasName(std::string_view name) const;
    bool HasElements() const;  // below it

    // By names without "@" and prefix. They read as accessors do.
    bool Has(std::string_view attribute) const;
    // `known` itself when it says the same, which takes no memory.
    TmsStringT<wchar_t> GetString(std::string_view attribute, const TmsStringT<wchar_t>& known = {}) const;
    bool GetBool(std::string_view attribute, bool missing = false) const;

private:
    friend void LookAt(const WXmlNode&, TmsUtils::function_view<void(const ElementView&)>);
    explicit ElementView(const _xmlNode* element) : element(element) {}

    const _xmlNode* const element;  // null: an invalid node, or no element
};

// Everybody else waits for the documents meanwhile.
void LookAt(const WXmlNode& element, TmsUtils::function_view<void(const ElementView&)> look);

}  // namespace TmsXml
