#pragma once
// Typed access to elements of XML documents, such as items and containers. Copies of an object refer to the
// same node.

#include "items/Guid.h"
#include "platform/xml.h"

class XmlAttribProxy {
public:
    explicit XmlAttribProxy(const WXmlValueAccessor& accessor) : accessor(accessor) {}
    bool Exists() const { return accessor.Exists(); }

protected:
    WXmlValueAccessor accessor;
};

// An XML attribute that can be read and assigned like a variable of type `T`.
template <class T>
class XmlAttribProxyT : public XmlAttribProxy {
public:
    using XmlAttribProxy::XmlAttribProxy;

    operator T() const {
        if constexpr (std::is_same_v<T, bool>)
            return accessor.GetBool();
        else
            return accessor.GetString();
    }
    T Get() const { return *this; }
    XmlAttribProxyT& operator=(const T& value) {
        if constexpr (std::is_same_v<T, bool>)
            accessor.SetBool(value);
        else
            accessor.SetString(value);
        return *this;
    }
};

class XmlNodeWrapper {
public:
    using Str = TmsStringT<wchar_t>;
    using TextAttribute = XmlAttribProxyT<Str>;
    using GuidAttribute = XmlAttribProxyT<WCmnUI_Guid>;
    using BoolAttribute = XmlAttribProxyT<bool>;

    XmlNodeWrapper() = default;
    explicit XmlNodeWrapper(const WXmlNode& node) : node(node) {}

    const WXmlNode& GetNode() const { return node; }
    operator const WXmlNode&() const { return node; }
    bool IsValid() const { return node.IsValid(); }

protected:
    template <class Attribute>
    Attribute At(const wchar_t* name) const {
        return Attribute(node.Attribute(name));
    }

    WXmlNode node;
};

class XmlItem : public XmlNodeWrapper {
public:
    using XmlNodeWrapper::XmlNodeWrapper;

    GuidAttribute guid() const { return At<GuidAttribute>(L"@guid"); }
    TextAttribute type() const { return At<TextAttribute>(L"@type"); }
    TextAttribute text() const { return At<TextAttribute>(L"@text"); }
    TextAttribute tooltip() const { return At<TextAttribute>(L"@tooltip"); }
    TextAttribute icon() const { return At<TextAttribute>(L"@icon"); }
    TextAttribute captionRef() const { return At<TextAttribute>(L"@captionRef"); }
    Str GetText() const;  // the attribute "text", else the caption in the resources for the item's GUID

    bool operator==(const WXmlNode& other) const;
};

class XmlItemRef : public XmlNodeWrapper {
public:
    using XmlNodeWrapper::XmlNodeWrapper;
    GuidAttribute guidRef() const { return At<GuidAttribute>(L"@guidRef"); }
    TextAttribute captionRef() const { return At<TextAttribute>(L"@captionRef"); }
    TextAttribute dock() const { return At<TextAttribute>(L"@dock"); }
};

class XmlColumn : public XmlNodeWrapper {
public:
    using XmlNodeWrapper::XmlNodeWrapper;
    TextAttribute length() const { return At<TextAttribute>(L"@length"); }
    TextAttribute xpath() const { return At<TextAttribute>(L"@xpath"); }
    TextAttribute editor() const { return At<TextAttribute>(L"@editor"); }
    TextAttribute displayStyle() const { return At<TextAttribute>(L"@displayStyle"); }
};

// An element with children. An object that is constructed from a document has no element until its first
// child is created.
class XmlParent : public XmlNodeWrapper {
public:
    XmlParent() = default;
    explicit XmlParent(const WXmlNode& node) : XmlNodeWrapper(node), document(node.GetOwnerDocument()) {}
    explicit XmlParent(const WXmlDoc& document) : document(document) {}

    // Called by programs that use this library, never by the library itself.
    class XmlContainer CreateContainer(const wchar_t* guid = nullptr, const wchar_t* guidRef = nullptr);

protected:
    WXmlNode MakeChild(const wchar_t* name);

    WXmlDoc document;
};

class XmlCommandBar : public XmlParent {
public:
    using XmlParent::XmlParent;
    GuidAttribute guid() const { return At<GuidAttribute>(L"@guid"); }
    TextAttribute type() const { return At<TextAttribute>(L"@type"); }
    BoolAttribute flyout() const { return At<BoolAttribute>(L"@flyout"); }
};

class XmlContainer : public XmlParent {
public:
    using XmlParent::XmlParent;
    XmlContainer() = default;
    // Finds the first "modeData" with this GUID in the whole document. If there is none, and `create` is
    // true, adds one to `parent`.
    XmlContainer(const WXmlNode& parent, const Str& modeGuid, bool create);
    XmlContainer& operator=(const WXmlNode& newNode) {
        node = newNode;
        return *this;
    }

    GuidAttribute guid() const { return At<GuidAttribute>(L"@guid"); }
    GuidAttribute guidRef() const { return At<GuidAttribute>(L"@guidRef"); }
    TextAttribute dock() const { return At<TextAttribute>(L"@dock"); }

    // If `guid` is null, generates one.
    XmlItem CreateItem(const wchar_t* text = nullptr, const wchar_t* guid = nullptr,
                       const wchar_t* type = nullptr);

    XmlItem FindItem(const WCmnUI_Guid& guid) const;
    XmlItem First() const;
    XmlItem Last() const;  // despite its name, returns the last item but one
    XmlItem Next(const Str& guid) const;
    XmlItem Previous(const Str& guid) const;
    WXmlNodeList Items() const { return node.GetNodes(L".//itemData"); }
    WXmlNodeList ChildItems() const { return node.GetNodes(L"./itemData"); }

    void RemoveAllChildren();  // despite its name, keeps children other than "itemData", such as containers

    // The following functions are called by programs that use this library, never by the library itself.
    XmlCommandBar CreateCommandBar(const wchar_t* unused = nullptr, const wchar_t* guid = nullptr,
                                   const wchar_t* type = nullptr, bool flyout = false);
    XmlItemRef CreateItemRef(const wchar_t* guidRef = nullptr);
    WXmlNodeList ChildContainers() const { return node.GetNodes(L"./container"); }
    // Inserts the item in the order of the displayed texts. False: it is in the list already, or another item
    // has the same text and `allowEqual` is false.
    bool InsertSorted(const XmlItem& item, bool allowEqual);
    void Sort();
};
