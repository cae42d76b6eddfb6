/*
 * Reads an element's name and attributes directly from the libxml2 node. ViewElement takes the
 * lock once and lends the view to a callback, so the single reads need no lock of their own and
 * are valid only during that call.
 */
#include "platform/xml/element-view.h"

#include "platform/xml/search.h"

namespace TmsXml {

using namespace Detail;

void ViewElement(const WXmlNode& element, TmsUtils::function_view<void(const ElementView&)> look) {
    const Lock lock;
    const xmlNodePtr node = Access::Unwrap(element);
    // With a null element, each method of the view returns false, an empty text or the caller's
    // default.
    look(ElementView(node && IsElement(node) ? node : nullptr));
}

bool ElementView::HasName(std::string_view name) const {
    // An element with a namespace prefix never matches, even if its local name is equal.
    return element && !(element->ns && element->ns->prefix) && Equals(element->name, name);
}

// "*" selects child elements, so text and comments do not count.
bool ElementView::HasElements() const { return element && SearchFirst(const_cast<xmlNodePtr>(element), "*"); }

static const xmlNode* Find(const xmlNode* element, std::string_view attribute) {
    return element ? reinterpret_cast<const xmlNode*>(FindPlainAttribute(element, attribute)) : nullptr;
}

bool ElementView::Has(std::string_view attribute) const { return Find(element, attribute); }

// Compares plain ASCII texts only. False for all other texts, even if they are equal.
static bool IsSame(const xmlNode* value, std::wstring_view known) {
    const xmlNode* const text = value->children;
    if (!text || text->next || text->type != XML_TEXT_NODE || !text->content) return false;
    const xmlChar* at = text->content;
    for (const wchar_t c : known)
        if (static_cast<uint32_t>(c) >= 0x80 || *at++ != static_cast<xmlChar>(c)) return false;
    // The content must end here too: "abc" is not the same as a known "ab".
    return !*at;
}

TmsStringT<wchar_t> ElementView::GetString(std::string_view attribute,
                                           const TmsStringT<wchar_t>& known) const {
    const xmlNode* const value = Find(element, attribute);
    if (!value) return {};
    return !known.IsEmpty() && IsSame(value, known.AsView()) ? known : TextOf(value);
}

bool ElementView::GetBool(std::string_view attribute, bool missing) const {
    const xmlNode* const value = Find(element, attribute);
    return value ? ReadBool(value, missing) : missing;
}

}  // namespace TmsXml
