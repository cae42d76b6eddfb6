#pragma once

#include "platform/xml.h"

struct _xmlNode;

namespace TmsXml {

// One look at an element, for those who read several attributes of thousands: much faster than an accessor
// for each. Everybody else waits for the documents while it lives, and nothing may change the element.
class ElementView {
public:
    explicit ElementView(const WXmlNode& element);
    ~ElementView();
    ElementView(const ElementView&) = delete;
    ElementView& operator=(const ElementView&) = delete;

    bool HasName(std::string_view name) const;
    bool HasElements() const;  // below it

    // By names without "@". They read as accessors do.
    bool Has(std::string_view attribute) const;
    TmsStringT<wchar_t> GetString(std::string_view attribute) const;
    bool GetBool(std::string_view attribute, bool missing = false) const;

private:
    const _xmlNode* node;  // null: an invalid node, or no element
};

}  // namespace TmsXml
