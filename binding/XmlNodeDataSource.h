#pragma once

#include "binding/DynamicDataSource.h"
#include "platform/xml.h"

// A data source for the content of an XML element. The name of a property is its path below the element.
class WXmlNodeDataSource : public WDynamicDataSource, public IDataSourceBase {
public:
    WXmlNodeDataSource(const WXmlNode& node, const TmsStringT<wchar_t>& name) : node(node), name(name) {}

    TmsStringT<wchar_t> GetDataSourceName() override { return name; }
    IDataSource* GetDataSourceBase() override { return this; }
    DataSourceImpl* GetDataSourceBaseImpl() override { return this; }

    void SetNode(const WXmlNode& newNode);  // existing bindings then refer to the new node

    // Adds a property for this path if there is none. An existing one keeps its type.
    template <class T>
    void AddDynamicProperty(const TmsStringT<wchar_t>& path);

private:
    template <class T>
    T ReadValue(const TmsStringT<wchar_t>& path);
    template <class T>
    void WriteValue(const TmsStringT<wchar_t>& path, const T& value);

    WXmlNode node;
    TmsStringT<wchar_t> name;
};
