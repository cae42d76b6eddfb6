#include "platform/xml/copies.h"

#include "platform/xml/tree.h"

namespace TmsXml {

void AppendCopies(const WXmlNode& parent, const WXmlNodeList& sources) {
    if (!parent.IsValid()) return;
    const Detail::Lock lock;
    const xmlNodePtr target = Detail::Access::Unwrap(parent);
    if (!Detail::IsElement(target)) return;
    Detail::Tree& tree = Detail::Tree::Of(target);
    for (const WXmlNode& source : sources) {
        const xmlNodePtr node = Detail::Access::Unwrap(source);
        if (node && Detail::IsElement(node))
            Detail::Insert(Detail::CopyInto(tree, node, true), target, nullptr);
    }
}

}  // namespace TmsXml
