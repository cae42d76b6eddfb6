#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>

#include "platform/utils/any.h"
#include "platform/utils/string.h"

namespace TmsPref {

// Reads preferences as texts, for instance from the registry.
class Reader {
public:
    virtual ~Reader() = default;
    virtual bool Read(const TmsStringT<wchar_t>& key,
                      TmsStringT<wchar_t>& text) const = 0;  // false: not stored
};
class Writer {
public:
    virtual ~Writer() = default;
    virtual bool Write(const TmsStringT<wchar_t>& key, const TmsStringT<wchar_t>& text) = 0;
};
class IoPolicy : public Reader, public Writer {};

// Accepts or refuses a value, and may correct it.
class Validator {
public:
    virtual ~Validator() = default;
    virtual bool Validate(TmsUtils::Any& value, const TmsUtils::Any& defaultValue) const = 0;
    virtual std::unique_ptr<Validator> Clone() const = 0;
};
template <class T>
class NullValidator : public Validator {
public:
    bool Validate(TmsUtils::Any& value, const TmsUtils::Any& defaultValue) const override {
        T typed = value.Get<T>();
        const bool accepted = Validate(typed, defaultValue.Get<T>());
        value = typed;
        return accepted;
    }
    std::unique_ptr<Validator> Clone() const override { return std::make_unique<NullValidator>(); }

protected:
    virtual bool Validate(T&, const T&) const { return true; }
};

class PrefNotFound {};  // thrown for a key that is not registered

namespace Detail {

class BadConversion {};

// The largest type of the same kind. The functions below are instantiated for these three types only.
template <class T>
using Widest = std::conditional_t<std::is_floating_point_v<T>, double,
                                  std::conditional_t<std::is_unsigned_v<T>, uint64_t, int64_t>>;
template <class Number>
TmsStringT<wchar_t> NumberToText(Number value);
template <class Number>
// Throws BadConversion unless the whole text is a number.
Number TextToNumber(const TmsStringT<wchar_t>& text);

class IConversionPolicy {
public:
    virtual ~IConversionPolicy() = default;
    virtual TmsStringT<wchar_t> ToText(const TmsUtils::Any& value) const = 0;
    virtual TmsUtils::Any FromText(const TmsStringT<wchar_t>& text) const = 0;
    virtual std::unique_ptr<IConversionPolicy> Clone() const = 0;
};
template <class T>
class ConversionPolicy : public IConversionPolicy {
    static constexpr bool isText = std::is_same_v<T, TmsStringT<wchar_t>>;

public:
    TmsStringT<wchar_t> ToText(const TmsUtils::Any& value) const override {
        if constexpr (isText)
            return value.Get<T>();
        else
            return NumberToText(static_cast<Widest<T>>(value.Get<T>()));
    }
    TmsUtils::Any FromText(const TmsStringT<wchar_t>& text) const override {
        if constexpr (isText) {
            return text;
        } else if constexpr (std::is_same_v<T, bool>) {
            if (text != L"0" && text != L"1") throw BadConversion();
            return text == L"1";
        } else {
            const auto number = TextToNumber<Widest<T>>(text);
            const T value = static_cast<T>(number);
            if (!std::is_floating_point_v<T> && static_cast<Widest<T>>(value) != number)
                throw BadConversion();  // out of range
            return value;
        }
    }
    std::unique_ptr<IConversionPolicy> Clone() const override { return std::make_unique<ConversionPolicy>(); }
};

}  // namespace Detail

// The preferences of one preference manager, by key.
class GenericPrefs {
public:
    using Str = TmsStringT<wchar_t>;
    struct Record {
        TmsUtils::Any value;
        TmsUtils::Any defaultValue;
        // True: nothing is stored until the value differs from the default.
        bool hidden = false;
        int references = 0;
        // True: no valid value was loaded or set yet, so nothing is written.
        bool unset = true;
        std::optional<Str> stored;  // the text that this program has last read or written
        std::unique_ptr<Detail::IConversionPolicy> conversion;
        std::unique_ptr<Validator> validator;
    };

    GenericPrefs();
    ~GenericPrefs();  // first lets its preference manager save the values
    GenericPrefs(const GenericPrefs&) = delete;
    GenericPrefs& operator=(const GenericPrefs&) = delete;

    void SetMainPolicy(std::unique_ptr<IoPolicy> policy) { mainPolicy = std::move(policy); }
    void SetDefaultsPolicy(std::unique_ptr<IoPolicy> policy) { defaultsPolicy = std::move(policy); }

    // The reference stays valid until the last owner releases the key. If the key is already registered, its
    // type, default and validator stay, and so does a value that is not saved yet.
    template <class T>
    Record& Register(const Str& key, const T& defaultValue, bool hidden = false,
                     const Validator* validator = nullptr) {
        const NullValidator<T> none;
        const Validator& check = validator ? *validator : none;
        return Register(key, defaultValue, hidden, Detail::ConversionPolicy<T>(), check);
    }
    void Release(const Str& key, bool writeBack);
    void Save(const Str& key);  // writes the value at once, if it has changed
    void SaveAll();
    bool Reload(const Str& key);  // reads what another program has written; false: nothing new
    bool Contains(const Str& key) const { return records.contains(key); }

    // `Get`, `GetText` and `Set` throw PrefNotFound if the key is not registered. So do `Release`, `Save` and
    // `Reload`.
    template <class T>
    T Get(const Str& key) const {
        return Find(key).value.template Get<T>();
    }
    Str GetText(const Str& key) const;
    void Set(const Str& key, const TmsUtils::Any& value);

    void Assign(Record& record, const TmsUtils::Any& value);
    // Sets the value of a key that is registered later.
    void StageText(const Str& key, const Str& text) { staged[key] = text; }

private:
    Record& Register(const Str& key, const TmsUtils::Any& defaultValue, bool hidden,
                     const Detail::IConversionPolicy& conversion, const Validator& validator);
    const Record& Find(const Str& key) const;
    static void ApplyText(Record& record, const Str& text);
    static std::optional<Str> FindUnsavedText(const Record& record);
    void WriteBack(const Str& key, Record& record);

    std::map<Str, Record> records;
    std::map<Str, Str> staged;
    std::unique_ptr<IoPolicy> mainPolicy;
    std::unique_ptr<IoPolicy> defaultsPolicy;
};

}  // namespace TmsPref
