/*
 * Declares a data source in which the type of a value alone selects its storage, getter and
 * setter. The templates share one tuple with an entry for each type, and the events share one
 * counter.
 */
#pragma once

#include <tuple>

#include "binding/DropData.h"
#include "binding/IDataBind.h"
#include "binding/List.h"
#include "binding/PlaceholderContentData.h"
#include "platform/bindery/data-source.h"
#include "platform/glazier/images.h"
#include "platform/mfc/message-map.h"
#include "platform/utils/any.h"
#include "platform/utils/units.h"
#include "platform/xml.h"

class IDataContext;
class WBindCollection;

// For tests of controls: has a property for every type that UI documents can bind to, and a method for every
// type of event. "Calls" counts the events.
class TestDS : public DataSource<TestDS> {
public:
    TestDS();
    void FillDataSourceMap();

private:
    template <class T>
    struct Property {
        // Null until AddValue has run for this type; Set passes it to the listeners.
        const wchar_t* name = nullptr;
        // The braces make numbers start at 0, and pointers at null.
        T value{};
    };

    template <class T>
    void AddValue(const wchar_t* name);
    template <class T>
    T Get() const {
        return std::get<Property<T>>(properties).value;
    }
    template <class T>
    void Set(const T& value);
    template <class... Arguments>
    void AddEvent(const wchar_t* name);
    template <class... Arguments>
    void OnEvent(Arguments...);
    int GetCalls() const { return calls; }

    template <class... T>
    using Properties = std::tuple<Property<T>...>;
    // Each type may occur only once, otherwise std::get<Property<T>> does not compile. A type that
    // is added here also needs a call of AddValue in FillDataSourceMap, or no property leads to
    // it.
    Properties<int, unsigned int, unsigned long, long long, unsigned long long, double, bool,
               TmsStringT<wchar_t>, WCmnUI_Guid, CSize, CPoint, CRect, WXmlNode, WXmlDoc, WUnitValuePair,
               TmsUtils::Any, TmsUtils::comlike_ptr<IDispatch>, Framework::DropDataPtr, Framework::ImageList,
               WCmnUI_ListItem, WCmnUI_List, WCmnUI_BaseList<WCmnUI_PlaceholderContentData>, IDataContext*,
               IDataSource*, WBindCollection*, Framework::BindTypeEnum, Framework::UpdateTypeEnum>
        properties;
    int calls = 0;
};
