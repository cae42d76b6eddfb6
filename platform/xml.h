#pragma once
// XML documents and nodes, XPath, style sheets, and nodes that combine a user's document with the
// application's. Nodes stay valid whatever happens to their document.

#include "platform/mfc/values.h"
#include "platform/utils/files.h"

#include <cstddef>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

class WXmlDoc;
class WXmlNodeList;
class WXmlValueAccessor;

namespace TmsXml::Detail {
struct Document;  // what all copies of a WXmlDoc share
struct Record;    // the libxml2 node to which a WXmlNode refers
struct Layers;    // what all copies of a WXmlCompositeNode share
struct Access;
void AddRef(Document* document);
void Release(Document* document);
void AddRef(Record* record);
void Release(Record* record);

// Reference-counted pointer to a Document or a Record.
template <class T>
class Handle {
public:
    Handle() = default;
    explicit Handle(T* counted) : object(counted) {}  // takes over one reference
    Handle(const Handle& other) : object(other.object) {
        if (object) AddRef(object);
    }
    Handle(Handle&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
    Handle& operator=(Handle other) noexcept {
        std::swap(object, other.object);
        return *this;
    }
    ~Handle() {
        if (object) Release(object);
    }
    T* Get() const { return object; }
    bool operator==(const Handle& other) const { return object == other.object; }

private:
    T* object = nullptr;
};

// An argument for a "%s" or "%d" in a path.
struct PathArgument {
    PathArgument(const wchar_t* value) : text(value ? value : L"") {}
    PathArgument(const TmsStringT<wchar_t>& value) : text(value.c_str()) {}
    PathArgument(const std::wstring& value) : text(value.c_str()) {}
    template <class T>
    requires std::is_integral_v<T> PathArgument(T value) : number(static_cast<long long>(value)) {}

    const wchar_t* text = nullptr;  // null: the argument is `number`
    long long number = 0;
};
}  // namespace TmsXml::Detail

// An XPath 1.0 expression. One that does not compile finds nothing.
class WXPath {
public:
    WXPath() = default;
    WXPath(const wchar_t* text) : path(text) {}
    WXPath(TmsStringT<wchar_t> text) : path(std::move(text)) {}

    // Replaces %s by a text and %d by a number. In quotes, as in '%s', any text is safe, even if it contains
    // quotes. Without quotes, the text becomes part of the expression: use this only for element names, and
    // for paths that are written in the code.
    template <class... A>
    static WXPath Format(const wchar_t* format, const A&... arguments) {
        const TmsXml::Detail::PathArgument list[] = {TmsXml::Detail::PathArgument(arguments)..., L""};
        return FormatList(format, list, sizeof...(arguments));
    }
    // Returns the text as an XPath literal, whatever quotes it contains.
    static TmsStringT<wchar_t> Literal(const TmsStringT<wchar_t>& text);

    // Removes "." steps, superfluous "/" and blanks at the ends. Must not be called for a path in which "//"
    // stands for descendants at any depth, because "//" becomes "/".
    WXPath& Normalize();
    WXPath GetParentOfLeaf() const;  // the path without its last step; empty if it has only one

    const wchar_t* c_str() const { return path.c_str(); }
    const TmsStringT<wchar_t>& GetText() const { return path; }
    bool IsEmpty() const { return path.IsEmpty(); }

private:
    static WXPath FormatList(const wchar_t* format, const TmsXml::Detail::PathArgument* arguments,
                             size_t count);

    TmsStringT<wchar_t> path;
};

// One node: an element, attribute, text, comment or the document node above the top element. Handles are
// equal when they refer to the same node. The node and its tree live as long as a handle does. An invalid
// node is allowed everywhere: reads return defaults, searches find nothing, writes do nothing. As with a
// pointer, a constant handle may change its node.
class WXmlNode {
public:
    bool IsValid() const { return record.Get() != nullptr; }
    bool operator==(const WXmlNode&) const = default;

    TmsStringT<wchar_t> GetName() const;
    WXmlNode GetParent() const;  // the parent of the top element is the document node, whose name is empty
    WXmlDoc GetOwnerDocument() const;  // for a detached node: a document with only its tree
    std::vector<TmsStringT<wchar_t>> GetAttributeNames() const;
    TmsStringT<wchar_t> GetValue() const;
    void SetValue(const TmsStringT<wchar_t>& text) const;
    // Decodes the text, which is hexadecimal or base64, into the buffer. Returns how many bytes it copied,
    // `size` at most.
    size_t GetBytes(void* buffer, size_t size) const;

    WXmlNode GetNode(const WXPath& path) const;
    bool DoesNodeExist(const WXPath& path) const;
    WXmlNodeList GetNodes(const WXPath& path) const;
    void GetNodes(const WXPath& path, WXmlNodeList& nodes) const;  // replaces the list
    // Returns the node at the path and creates it if necessary, with the elements above it. The missing steps
    // must be names, maybe with attributes, as in "a[@b='c']/@d".
    WXmlNode EnsureDescendantExists(const WXPath& path) const;
    // Returns access to the value at the path: "@name", "a/b/@c", or an element, whose text is the value. The
    // attribute need not exist yet.
    WXmlValueAccessor Attribute(const wchar_t* path) const;
    // The attribute becomes empty if the source lacks it.
    void CopyAttributeFrom(const WXmlNode& source, const wchar_t* name) const;

    WXmlNode CreateChild(const wchar_t* name) const;  // adds a new element as the last child
    WXmlNode Clone(bool deep) const;  // a detached copy; not deep: the element with its attributes only
    // Moves `node` into this node, even from another document. `position` counts child elements, -1: at the
    // end. Returns `node`, or an invalid node if the move is impossible, for instance because `node` contains
    // this node.
    WXmlNode Graft(WXmlNode node, int position = -1) const;
    WXmlNode Graft(WXmlNode node, const WXmlNode& before) const;
    void Prune() const;  // detaches the node, which becomes the top of its own tree
    size_t DeleteNodes(const WXPath& path) const;

    TmsStringT<wchar_t> GetXml() const;  // the XML text of this node and its descendants

private:
    friend TmsXml::Detail::Access;
    TmsXml::Detail::Handle<TmsXml::Detail::Record> record;
};

// A list of nodes. WXmlNode::GetNodes returns each node once, in document order. Nodes may be deleted from
// their document during a loop over the list.
class WXmlNodeList {
public:
    size_t Count() const { return nodes.size(); }
    const WXmlNode& operator[](size_t index) const { return nodes[index]; }
    auto begin() const { return nodes.begin(); }
    auto end() const { return nodes.end(); }
    void Add(WXmlNode node) { nodes.push_back(std::move(node)); }

private:
    friend TmsXml::Detail::Access;
    std::vector<WXmlNode> nodes;
};

// Reads and writes the value of one attribute, or the text of one element. The getters return `missing` if
// there is no value or it cannot be converted. If `value` equals `unlessEqual`, the setters remove the
// attribute or element instead of writing it.
class WXmlValueAccessor {
public:
    WXmlValueAccessor() = default;

    bool Exists() const;
    void Delete();

    TmsStringT<wchar_t> GetString(const TmsStringT<wchar_t>& missing = {}) const;
    void SetString(const TmsStringT<wchar_t>& value);
    void SetString(const TmsStringT<wchar_t>& value, const TmsStringT<wchar_t>& unlessEqual);
    bool GetBool(bool missing = false) const;
    void SetBool(bool value);
    void SetBool(bool value, bool unlessEqual);
    int GetInt(int missing = 0) const;
    void SetInt(int value);
    void SetInt(int value, int unlessEqual);
    double GetDouble(double missing = 0) const;
    void SetDouble(double value);
    void SetDouble(double value, double unlessEqual);
    CSize GetSize(CSize missing = {}) const;
    void SetSize(CSize value);
    void SetSize(CSize value, CSize unlessEqual);
    CPoint GetPoint(CPoint missing = {}) const;
    void SetPoint(CPoint value);
    void SetPoint(CPoint value, CPoint unlessEqual);
    CRect GetRect(const CRect& missing = {}) const;
    void SetRect(const CRect& value);
    void SetRect(const CRect& value, const CRect& unlessEqual);

private:
    friend TmsXml::Detail::Access;
    WXmlValueAccessor(const WXmlNode& start, std::string valuePath,
                      std::shared_ptr<TmsXml::Detail::Layers> both = {}, bool readsBoth = false)
        : node(start), path(std::move(valuePath)), layers(std::move(both)), readsBothLayers(readsBoth) {}
    bool Read(TmsStringT<wchar_t>& text) const;  // false: there is no value
    void Write(const TmsStringT<wchar_t>& text);

    WXmlNode node;     // where the path starts if `layers` is null
    std::string path;  // UTF-8
    std::shared_ptr<TmsXml::Detail::Layers> layers;
    bool readsBothLayers = false;
};

// A counted handle of a document: copies share it and see its new content after a load or a transformation.
class WXmlDoc {
public:
    WXmlDoc();
    explicit WXmlDoc(bool);  // the argument has no effect
    bool operator==(const WXmlDoc&) const = default;

    // Load and LoadFromString replace the content of the document. False: the text is missing, unreadable or
    // not well-formed, and the document is unchanged.
    bool Load(const TmsStringT<wchar_t>& path);
    bool Load(TmsUtils::Stream& stream);
    bool LoadFromString(const TmsStringT<wchar_t>& text);
    bool LoadFromNode(const WXmlNode& element);  // a copy of the element becomes the content
    bool IsLoaded() const;
    WXmlNode GetRootNode() const;  // the top element

    WXmlNode CreateNode(const wchar_t* name);  // creates a detached element, even if the document is empty
    // Replaces the content of this document by the result of the style sheet. Elements that are also in the
    // result remain the same nodes, so handles of them stay correct. False: one of the documents is empty.
    // Throws a TmsStringT<wchar_t> and leaves the document unchanged if the sheet does not compile, fails or
    // does not return exactly one element, or if HasStyleSheets is false.
    bool ApplyXSLT(const WXmlDoc& sheet);
    // Sets the namespaces for XPath on this document, each as prefix and name. They survive a reload.
    void SetSelectionNamespaces(std::vector<std::pair<TmsStringT<wchar_t>, TmsStringT<wchar_t>>> namespaces);

    TmsStringT<wchar_t> GetXml() const;
    // Saves in UTF-8. Other programs see either the old file or the new one, unless the folder allows no new
    // files: then the old file is overwritten.
    bool Save(const TmsStringT<wchar_t>& path) const;

private:
    friend TmsXml::Detail::Access;
    explicit WXmlDoc(TmsXml::Detail::Handle<TmsXml::Detail::Document> shared) : document(std::move(shared)) {}

    TmsXml::Detail::Handle<TmsXml::Detail::Document> document;
};

// The element at one path in two documents. Values are read from the user's document, or from the
// application's if the user's has none. They are written to the user's. Both documents may change while such
// an object exists.
class WXmlCompositeNode {
public:
    WXmlCompositeNode() = default;
    // Both paths are relative to the top element. If the application's document has no node at `path`,
    // CreateReadWriteNode(true) copies its node at `fallbackPath` instead.
    WXmlCompositeNode(const WXmlDoc& application, const WXmlDoc& user, const WXPath& path,
                      const WXPath& fallbackPath = {});
    // `extension`: such as "/table[1]" or "/..".
    WXmlCompositeNode(const WXmlCompositeNode& base, const WXPath& extension);

    bool Validate() const;              // whether the application's or the user's document has the node
    WXmlNode GetReadOnlyNode() const;   // the application's node; may be invalid
    WXmlNode GetReadWriteNode() const;  // the user's node; may be invalid

    // The user's value if the user's document has the attribute, otherwise the application's. The second
    // argument has no effect.
    WXmlValueAccessor ReadableAttribute(const wchar_t* name, bool = false) const;
    // Reads and writes only the user's document. If the node is missing there, the first write creates it.
    WXmlValueAccessor WriteableAttribute(const wchar_t* name) const;

    // Creates the user's node and its parents if they are missing. `copy`: a new node is a deep copy of the
    // application's node, if there is one. False: the node cannot be created.
    bool CreateReadWriteNode(bool copy = false, bool = false);

    // GetNode and GetNodes search both documents. They ignore an element of the application if the user's
    // document has one at the same place, with the same name and identifying attribute, such as @guid. The
    // user's elements come first, unless `applicationOrder` is true.
    WXmlNode GetNode(const WXPath& path, bool applicationOrder = false) const;
    WXmlNodeList GetNodes(const WXPath& path, bool applicationOrder = false) const;

private:
    std::shared_ptr<TmsXml::Detail::Layers> layers;
};
