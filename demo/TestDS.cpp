/*
 * Keeps one value for each type in a tuple, and registers properties and methods that lead to
 * these values and to a shared counter. FillDataSourceMap drives this: AddValue stores a name
 * beside the value and registers Get and Set for the type, while AddEvent registers OnEvent for a
 * list of argument types. A write goes through Set, which stores the value and tells the listeners
 * of the stored name. An event goes through OnEvent, which raises the counter and tells the
 * listeners of "Calls".
 */
#include "demo/TestDS.h"

#include "platform/bindery/provider.h"
#include "platform/elements.h"
#include "platform/pages.h"

static DataSourceFactory<TestDS> testDSFactory(L"frame");

TestDS::TestDS() {
    // Fills the list directly instead of through Set, because the name that Set passes to the
    // listeners is still null here: AddValue stores it later.
    auto& list = std::get<Property<WCmnUI_List>>(properties).value;
    for (const wchar_t* text : {L"One", L"Two", L"Three"}) list.AddItem(text);
}

template <class T>
void TestDS::AddValue(const wchar_t* name) {
    // Keeps the pointer, not a copy of the text, so the name must live as long as this object. The
    // literals in FillDataSourceMap do.
    std::get<Property<T>>(properties).name = name;
    RegisterReadWriteProperty<&TestDS::Get<T>, &TestDS::Set<T>>(name);
}

template <class T>
void TestDS::Set(const T& value) {
    auto& property = std::get<Property<T>>(properties);
    // Stored before the listeners are told, so that a listener that reads the property at once
    // gets the new value. An equal value is announced, too.
    property.value = value;
    UpdateListeners(property.name);
}

template <class... Arguments>
void TestDS::OnEvent(Arguments...) {
    // The arguments are ignored, so an output argument such as the bool& of "OnQuery" keeps the
    // value that the caller gave it.
    ++calls;
    UpdateListeners(L"Calls");
}

// For example, AddEvent<int>(L"OnInt") registers "OnInt", which takes an int, and "TextOnInt",
// which takes a text and an int.
template <class... Arguments>
void TestDS::AddEvent(const wchar_t* name) {
    RegisterMethod<&TestDS::OnEvent<Arguments...>>(name);
    // Bindings like "Path=TextOnEvent:text" call this method, and pass it the text after the colon.
    RegisterMethod<&TestDS::OnEvent<const TmsStringT<wchar_t>&, Arguments...>>(TmsStringT<wchar_t>(L"Text") +
                                                                               name);
}

void TestDS::FillDataSourceMap() {
    using Str = TmsStringT<wchar_t>;
    using Framework::DropDataPtr;
    using Framework::UI::IPlatformElement;
    AddValue<int>(L"Int");
    AddValue<unsigned int>(L"UInt");
    AddValue<unsigned long>(L"ULong");
    AddValue<long long>(L"Int64");
    AddValue<unsigned long long>(L"UInt64");
    AddValue<double>(L"Double");
    AddValue<bool>(L"Bool");
    AddValue<Str>(L"String");
    AddValue<WCmnUI_Guid>(L"Guid");
    AddValue<CSize>(L"Size");
    AddValue<CPoint>(L"Point");
    AddValue<CRect>(L"Rect");
    AddValue<WXmlNode>(L"XmlNode");
    AddValue<WXmlDoc>(L"XmlDoc");
    AddValue<WUnitValuePair>(L"UnitValue");
    AddValue<TmsUtils::Any>(L"Any");
    AddValue<TmsUtils::comlike_ptr<IDispatch>>(L"Dispatch");
    AddValue<DropDataPtr>(L"DropData");
    AddValue<Framework::ImageList>(L"ImageList");
    AddValue<WCmnUI_ListItem>(L"ListItem");
    AddValue<WCmnUI_List>(L"List");
    AddValue<WCmnUI_BaseList<WCmnUI_PlaceholderContentData>>(L"PlaceholderList");
    AddValue<IDataContext*>(L"DataContext");
    AddValue<IDataSource*>(L"DataSource");
    AddValue<WBindCollection*>(L"BindCollection");
    AddValue<Framework::BindTypeEnum>(L"BindType");
    AddValue<Framework::UpdateTypeEnum>(L"UpdateType");
    // Registered with a getter alone: the counter changes only in OnEvent.
    RegisterIntProperty<&TestDS::GetCalls>(L"Calls");

    AddEvent<>(L"OnEvent");
    AddEvent<unsigned int>(L"OnUInt");
    AddEvent<int>(L"OnInt");
    AddEvent<Str>(L"OnString");
    AddEvent<Str, bool&>(L"OnStringQuery");
    AddEvent<unsigned int, bool&>(L"OnUIntQuery");
    AddEvent<bool&>(L"OnQuery");
    AddEvent<WXmlNode>(L"OnXmlNode");
    AddEvent<WXmlNode, DropDataPtr&>(L"OnXmlNodeDrag");
    AddEvent<DropDataPtr>(L"OnDrop");
    AddEvent<WCmnUI_Guid>(L"OnGuid");
    AddEvent<WCmnUI_Guid, CPoint>(L"OnGuidPoint");
    AddEvent<double, double, int>(L"OnPosition");
    AddEvent<IPlatformElement::KeyEvent>(L"OnKey");
    AddEvent<IPlatformElement*>(L"OnElement");
    AddEvent<TmsClr::OnSwatchClickData, bool*>(L"OnSwatchClick");
    AddEvent<IHTMLEventObj*>(L"OnHtmlEvent");
}
