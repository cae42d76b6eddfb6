#pragma once

#include "binding/DynamicDataSource.h"
#include "platform/xml.h"

// The values below an element of a document, by their paths.
class WXmlNodeDataSource : public WDynamicDataSource, public IDataSourceBase {
public:
    WXmlNodeDataSource(const WXmlNode& node, const TmsStringT<wchar_t>& name) : node(node), name(name) {}

    TmsStringT<wchar_t> GetDataSourceName() override { return name; }
    IDataSource* GetDataSourceBase() override { return this; }
    DataSourceImpl* GetDataSourceBaseImpl() override { return this; }

    void SetNode(const WXmlNode& newNode);  // whoever is bound goes on with that one

    // Makes sure that the path is a property; one that is there keeps the type it was made with.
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
