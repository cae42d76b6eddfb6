#include "platform/xml/element-view.h"

#include "platform/xml/search.h"

namespace TmsXml {

using namespace Detail;

ElementView::ElementView(const WXmlNode& element) {
    Lock::Enter();
    node = Access::Unwrap(element);
    if (node && !IsElement(node)) node = nullptr;
}
ElementView::~ElementView() { Lock::Leave(); }

bool ElementView::HasName(std::string_view name) const {
    return node && !(node->ns && node->ns->prefix) && View(node->name) == name;
}

bool ElementView::HasElements() const { return node && SearchFirst(const_cast<xmlNodePtr>(node), "*"); }

bool ElementView::Has(std::string_view attribute) const { return node && FindAttribute(node, attribute); }

TmsStringT<wchar_t> ElementView::GetString(std::string_view attribute) const {
    const auto* const found = node ? FindAttribute(node, attribute) : nullptr;
    std::string whole;
    return found ? Wide(ViewValue(reinterpret_cast<const xmlNode*>(found), whole)) : TmsStringT<wchar_t>();
}

bool ElementView::GetBool(std::string_view attribute, bool missing) const {
    const auto* const found = node ? FindAttribute(node, attribute) : nullptr;
    return found ? ReadBool(reinterpret_cast<const xmlNode*>(found), missing) : missing;
}

}  // namespace TmsXml
