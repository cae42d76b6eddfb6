/*
 * Registers the "visitorButton" element and runs one named event on a set of other items. An XPath
 * query from the button's own placement element yields nodes, each node's guidRef leads to an
 * item's global properties, and the event attribute found there is evaluated as a bind expression.
 * The expressions run in this button's data context.
 */
#include "buttons/VisitorButton.h"

#include "binding/ControlProp.h"
#include "binding/IDataContext.h"
#include "frames/Element.h"
#include "frames/Visual.h"
#include "items/ElementFactory.h"
#include "items/IItemBundle.h"
#include "items/IUIItem.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

namespace {

const ElementRegistration<ElementFactory<WVisitorButton, WButtonFactory>> visitorButton_factoryfactory(
    L"visitorButton");

}  // namespace

BindingMap WVisitorButton::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"elementsToVisit", &WVisitorButton::elementsToVisit),
        Prop(L"visitAttribute", &WVisitorButton::visitAttribute),
    };
    return map;
}

// Returns the XML element that places the item in its bar or panel.
static WXmlNode GetPlacementNode(_ICmnUI_ItemBundle& bundle) {
    IVisual* const visual = bundle.GetVisual();
    return visual ? visual->GetElement()->GetNode() : bundle.GetNode();
}

void WVisitorButton::Invoke() {
    _ICmnUI_UIItem* const item = GetUIItem();
    if (!item->GetItemBundle()) return;
    // The events may destroy this button, so its values are read before.
    IDataContext* const context = item->GetDataContext();
    // With visitAttribute "onInvoke", the lookup below asks for "@onInvoke".
    const TmsStringT<wchar_t> attribute = TmsStringT<wchar_t>(L"@") + visitAttribute.GetValue();

    // The range is evaluated once, before the first event, and the body uses only locals. Keep it
    // so: after an event, a member of this button may no longer exist.
    for (const WXmlNode& node :
         GetPlacementNode(*item->GetItemBundle()).GetNodes(elementsToVisit.GetValue())) {
        const TmsStringT<wchar_t> guid = node.Attribute(L"@guidRef").GetString();
        WCmnUI_GlobalItemProperties* properties = nullptr;
        // A node without a guidRef, or with a GUID that has no properties, is skipped, and the
        // loop goes on.
        if (guid.IsEmpty() || !context->GetGIPMgr()->FindItemProperties(guid, properties, true)) continue;
        const TmsStringT<wchar_t> expression =
            properties->Node().GetReadOnlyNode().Attribute(attribute).GetString();
        BindingTracker untracked;
        TmsPlatform::CallProgram(attribute.c_str(),
                                 [&] { Framework::InvokeBindExpression(context, expression, untracked); });
    }
}
