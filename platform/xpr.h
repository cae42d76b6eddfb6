#pragma once
// The expression language of binding texts: parsing, evaluation, and the objects that expressions can use.

#include "platform/utils/string.h"

#include <atomic>
#include <utility>
#include <vector>

namespace TmsXPR {

class QueryEngine;
class ObjectList;
struct IObject;
struct MethodTable;

// An error message. The receiver has to release it.
struct IError {
    virtual TmsStringT<wchar_t> GetText() = 0;
    virtual void Release() = 0;

protected:
    virtual ~IError() = default;
};

struct Error {
    // The texts replace "%1", "%2" and so on.
    template <class... A>
    static IError* Create(const wchar_t* format, const A&... texts) {
        return CreateFromText(TmsStringT<wchar_t>::FormatMessage(format, texts...));
    }

private:
    static IError* CreateFromText(TmsStringT<wchar_t> text);
};

inline constexpr int TypeNull = 0;
inline constexpr int TypeInt = 1;
inline constexpr int TypeDouble = 2;
inline constexpr int TypeString = 3;
inline constexpr int TypeArray = 5;
inline constexpr int TypeGlobal = 7;
inline constexpr int TypeHost = 8;

// A reference-counted value. A new one has one reference, which the caller has to release.
struct IObject {
    virtual void AddRef() = 0;
    virtual void Release() = 0;
    virtual int GetType() = 0;
    virtual TmsStringT<wchar_t> GetTypeName() = 0;
    // ToInt, ToDouble and ToString convert the value. False: the value cannot be converted. Then `out` is
    // unchanged, and `*error` is set, unless `error` is null or `*error` is set already.
    virtual bool ToInt(int& out, IError** error) = 0;
    virtual bool ToDouble(double& out, IError** error) = 0;
    virtual bool ToString(TmsStringT<wchar_t>& out, IError** error) = 0;
    virtual const MethodTable* GetMethods() = 0;

protected:
    virtual ~IObject() = default;
};

// Called when an expression uses a member of an object. Null: the evaluation fails with the message in
// `*error`. If `*error` is not set, the message says that the arguments do not fit.
using MethodFunction = IObject* (*)(IObject* self, QueryEngine& engine, const wchar_t* nameUsed,
                                    const ObjectList& args, IError** error);
struct MethodEntry {
    // The member's name, case-insensitive. An entry with an empty name is used for names that have no entry,
    // and for names in back quotes.
    const wchar_t* name;
    // Describes the arguments for readers of the code; nothing checks it. "S" is a text, "I" an integer, "e"
    // any value, "e*" any number of values.
    const wchar_t* signature;
    MethodFunction call;
};
struct MethodTable {
    const MethodTable* base;
    const MethodEntry* entries;  // ended by an entry without function
};

// Base of all values. Code outside this folder derives further types from it, such as points and rectangles.
class ObjectBase : public IObject {
public:
    void AddRef() final;
    void Release() final;
    int GetType() override { return TypeHost; }
    TmsStringT<wchar_t> GetTypeName() override { return L"object"; }
    bool ToInt(int& out, IError** error) override;
    bool ToDouble(double& out, IError** error) override;
    bool ToString(TmsStringT<wchar_t>& out, IError** error) override;  // calls the other ToString
    virtual TmsStringT<wchar_t> ToString() { return GetTypeName(); }
    const MethodTable* GetMethods() override { return &methods; }
    static const MethodTable methods;  // empty; the base of the tables of derived classes

private:
    std::atomic<int> references = 1;
};

class ObjectNull : public ObjectBase {
public:
    int GetType() override { return TypeNull; }
    TmsStringT<wchar_t> GetTypeName() override { return L"null"; }
    bool ToInt(int& out, IError** error) override;
    bool ToDouble(double& out, IError** error) override;
    using ObjectBase::ToString;
    TmsStringT<wchar_t> ToString() override { return {}; }
};

class ObjectInt : public ObjectBase {
public:
    explicit ObjectInt(int number) : value(number) {}
    int GetType() override { return TypeInt; }
    TmsStringT<wchar_t> GetTypeName() override { return L"integer"; }
    bool ToInt(int& out, IError** error) override;
    bool ToDouble(double& out, IError** error) override;
    using ObjectBase::ToString;
    TmsStringT<wchar_t> ToString() override;

private:
    int value;
};

class ObjectDouble : public ObjectBase {
public:
    explicit ObjectDouble(double number) : value(number) {}
    int GetType() override { return TypeDouble; }
    TmsStringT<wchar_t> GetTypeName() override { return L"double"; }
    bool ToInt(int& out, IError** error) override;  // rounds towards zero
    bool ToDouble(double& out, IError** error) override;
    using ObjectBase::ToString;
    TmsStringT<wchar_t> ToString() override;

private:
    double value;
};

class ObjectString : public ObjectBase {
public:
    explicit ObjectString(const wchar_t* text) : value(text) {}
    explicit ObjectString(TmsStringT<wchar_t> text) : value(std::move(text)) {}
    int GetType() override { return TypeString; }
    TmsStringT<wchar_t> GetTypeName() override { return L"text"; }
    // Fails unless the text is a whole number that fits into an int, maybe with blanks around it.
    bool ToInt(int& out, IError** error) override;
    bool ToDouble(double& out, IError** error) override;
    using ObjectBase::ToString;
    TmsStringT<wchar_t> ToString() override { return value; }
    const MethodTable* GetMethods() override { return &methods; }
    static const MethodTable methods;

private:
    TmsStringT<wchar_t> value;
};

// Arguments and array items. Copies share the objects; each list holds a reference to each of its objects.
class ObjectList {
public:
    ObjectList() = default;
    ObjectList(const ObjectList& other);
    ObjectList(ObjectList&& other) noexcept = default;
    ObjectList& operator=(ObjectList other) noexcept;
    ~ObjectList();

    void Add(IObject* object);  // takes a reference of its own
    int GetCount() const { return static_cast<int>(objects.size()); }
    IObject* GetItem(int index) const;  // the caller does not release it; null: no such index

private:
    std::vector<IObject*> objects;
};

class ObjectArray : public ObjectBase {
public:
    explicit ObjectArray(const ObjectList& list) : items(list) {}
    int GetCount() const { return items.GetCount(); }
    IObject* GetItem(int index) const { return items.GetItem(index); }

    int GetType() override { return TypeArray; }
    TmsStringT<wchar_t> GetTypeName() override { return L"array"; }
    using ObjectBase::ToString;
    TmsStringT<wchar_t> ToString() override;  // "[a, b]"
    const MethodTable* GetMethods() override { return &methods; }
    static const MethodTable methods;

private:
    ObjectList items;
};

// Base of the global object, whose members are used without an object and a dot, as in "max(1, 2)". Has the
// built-in functions.
class ObjectGlobal : public ObjectBase {
public:
    int GetType() override { return TypeGlobal; }
    TmsStringT<wchar_t> GetTypeName() override { return L"global"; }
    using ObjectBase::ToString;
    TmsStringT<wchar_t> ToString() override { return {}; }
    const MethodTable* GetMethods() override { return &methods; }
    static const MethodTable methods;  // the built-in functions
};

// A parsed expression. It may be evaluated several times, even during its own evaluation.
struct IQueryElement {
    virtual void Release() = 0;

protected:
    virtual ~IQueryElement() = default;
};

class QueryEngine {
public:
    QueryEngine() = default;
    QueryEngine(const QueryEngine&) = delete;
    QueryEngine& operator=(const QueryEngine&) = delete;
    virtual ~QueryEngine();

    void SetGlobal(IObject* object);  // holds a reference
    IQueryElement* ParseQuery(const wchar_t* text, IError** error);
    // Returns the result, which the caller releases; null: there was an error. Each MethodFunction gets this
    // engine as an argument, and so can use what a derived class adds to it.
    IObject* Evaluate(IQueryElement* query, IError** error);

private:
    IObject* global = nullptr;
};

}  // namespace TmsXPR
