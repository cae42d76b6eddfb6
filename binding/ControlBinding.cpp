/*
 * Picks the source of a bind and stores it under the binding's name: the factory if there is one,
 * otherwise the attribute's text, or the default if that text is empty.
 */
#include "binding/ControlBinding.h"

#include "binding/BindCollection.h"

void ControlBinding::ReadBind(IControlFactory* factory, const WXmlNode& node, IDataContext* context,
                              WBindCollection& binds) const {
    if (factory) {
        binds.SetAt(name, CreateBind(factory, node, context, binds));
        return;
    }
    const TmsStringT<wchar_t> text = node.Attribute(TmsStringT<wchar_t>(L"@") + name).GetString();
    binds.SetAt(name, text.IsEmpty() ? CreateDefaultBind(context) : ParseBind(text, context));
}
