#include "platform/xml/element-view.h"

#include "platform/xml/search.h"

namespace TmsXml {

using namespace Detail;

void LookAt(const WXmlNode& element, TmsUtils::function_view<void(const ElementView&)> look) {
    const Lock lock;
    const xmlNodePtr node = Access::Unwrap(element);
    look(ElementView(node && IsElement(node) ? node : nullptr));
}

bool ElementView::HasName(std::string_view name) const {
    return element && !(element->ns && element->ns->prefix) && Equals(element->name, name);
}

bool ElementView::HasElements() const { return element && SearchFirst(const_cast<xmlNodePtr>(element), "*"); }

static const xmlNode* Find(const xmlNode* element, std::string_view attribute) {
    return element ? reinterpret_cast<const xmlNode*>(FindPlainAttribute(element, attribute)) : nullptr;
}

bool ElementView::Has(std::string_view attribute) const { return Find(element, attribute); }

TmsStringT<wchar_t> ElementView::GetString(std::string_view attribute) const {
    const xmlNode* const value = Find(element, attribute);
    return value ? TextOf(value) : TmsStringT<wchar_t>();
}

bool ElementView::GetBool(std::string_view attribute, bool missing) const {
    const xmlNode* const value = Find(element, attribute);
    return value ? ReadBool(value, missing) : missing;
}

}  // namespace TmsXml
