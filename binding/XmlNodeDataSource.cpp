/*
 * Exposes the content of an XML element as properties that bindings read and write by path.
 * AddDynamicProperty creates a property on request and registers its getter and setter, which lead
 * back to ReadValue and WriteValue on the current node. Writes and a change of the node are
 * announced to the listeners.
 */
#include "binding/XmlNodeDataSource.h"

#include "binding/DynamicProperty.h"
#include "binding/ValueTypes.h"

using Str = TmsStringT<wchar_t>;

void WXmlNodeDataSource::SetNode(const WXmlNode& newNode) {
    node = newNode;
    UpdateListeners(L"*");
}

template <class T>
T WXmlNodeDataSource::ReadValue(const Str& path) {
    // An int property holds a boolean. A missing node reads as 0, and after 5 is written, the
    // property reads as 1.
    if constexpr (std::is_same_v<T, int>)
        return node.DoesNodeExist(path) && node.Attribute(path).GetBool(false);
    else if constexpr (std::is_same_v<T, double>)
        return node.Attribute(path).GetDouble(0.0);
    else if constexpr (std::is_same_v<T, Str>)
        return node.Attribute(path).GetString();
    else if constexpr (std::is_same_v<T, WXmlNode>)
        return node.GetNode(path);
    else if constexpr (std::is_same_v<T, TmsUtils::Any>)
        return TmsUtils::Any(0);
    else
        return T();
}

template <class T>
void WXmlNodeDataSource::WriteValue(const Str& path, const T& value) {
    // Values of other types are ignored, and no change is announced for them.
    if constexpr (std::is_same_v<T, int> || std::is_same_v<T, double> || std::is_same_v<T, Str>) {
        node.EnsureDescendantExists(path);
        WXmlValueAccessor accessor = node.Attribute(path);
        if constexpr (std::is_same_v<T, int>)
            accessor.SetBool(value != 0);
        else if constexpr (std::is_same_v<T, double>)
            accessor.SetDouble(value);
        else
            accessor.SetString(value);
        UpdateListeners(path);
    }
}

template <class T>
void WXmlNodeDataSource::AddDynamicProperty(const Str& path) {
    if (dynamicProperties.Find(path)) return;
    auto* property =
        new WDynamicProperty<T>(TmsUtils::MakeDelegate<&WXmlNodeDataSource::ReadValue<T>>(this),
                                TmsUtils::MakeDelegate<&WXmlNodeDataSource::WriteValue<T>>(this), path);
    dynamicProperties.SetAt(path, property);
    // These delegates point to `property`, so it has to exist as long as they are registered.
    AddProperty<T>(path, TmsUtils::MakeDelegate<&WDynamicProperty<T>::Get>(property),
                   TmsUtils::MakeDelegate<&WDynamicProperty<T>::Set>(property));
}

#define INSTANTIATE(T) template void WXmlNodeDataSource::AddDynamicProperty<T>(const Str&);
FOR_ALL_VALUE_TYPES(INSTANTIATE)
#undef INSTANTIATE
