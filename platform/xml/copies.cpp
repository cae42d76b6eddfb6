/*
 * Copies elements straight into the tree of their new parent, all under one lock.
 */
#include "platform/xml/copies.h"

#include "platform/xml/tree.h"

namespace TmsXml {

void AppendCopies(const WXmlNode& parent, const WXmlNodeList& sources) {
    if (!parent.IsValid()) return;
    const Detail::Lock lock;
    const xmlNodePtr target = Detail::Access::Unwrap(parent);
    if (!Detail::IsElement(target)) return;
    Detail::Tree& tree = Detail::Tree::Of(target);
    for (size_t i = 0; i < sources.Count(); ++i) {
        const xmlNodePtr node = Detail::Access::Unwrap(sources[i]);
        // Other nodes in the list are skipped. Each copy is made before it is inserted, so
        // `parent` may be among the sources.
        if (node && Detail::IsElement(node))
            Detail::Insert(Detail::CopyInto(tree, node, true), target, nullptr);
    }
}

}  // namespace TmsXml
