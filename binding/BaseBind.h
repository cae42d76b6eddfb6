#pragma once

#include "platform/utils/string.h"

class runtime_type_base;

namespace Framework {

struct BindParseContext;

// Whether a control reads the value once, follows its changes, or also writes it.
enum BindTypeEnum : int { OneTime = 0, OneWay = 1, TwoWay = 2 };

// Determines when a control writes a new value to the data source, and when an event calls the method bound
// to it.
enum UpdateTypeEnum : int {
    NoUpdate = 0,
    Immediate = 1,
    OnLostFocus = 2,
    Explicit = 3,
    Timer = 4,  // a little later, when a posted message arrives; no timer is used
    SuperImmediate = 5,
    OnCommit = 6,
};

// Placeholders for the context, data source and path of an event that is not bound. `Describe` leaves them
// out.
inline constexpr const wchar_t* kNullData = L"TmsFrmWk::NullData";
inline constexpr const wchar_t* kNullPath = L"TmsFrmWk::NullPath";

// Base of data binds, which give access to a value, and of event binds, which call a method.
class IBaseBind {
public:
    virtual ~IBaseBind() = default;
    virtual const runtime_type_base& GetValueType() const = 0;
    virtual BindTypeEnum GetBindType() const = 0;
    virtual const TmsStringT<wchar_t>& GetContextName() const { return contextName; }
    virtual const TmsStringT<wchar_t>& GetDataSourceName() const { return dataSourceName; }
    virtual const TmsStringT<wchar_t>& GetPath() const { return path; }
    virtual UpdateTypeEnum GetUpdateType() const = 0;
    virtual TmsStringT<wchar_t> Describe() const;

protected:
    IBaseBind() = default;
    IBaseBind(const IBaseBind&) = delete;
    IBaseBind& operator=(const IBaseBind&) = delete;

    TmsStringT<wchar_t> contextName;
    TmsStringT<wchar_t> dataSourceName;
    TmsStringT<wchar_t> path;
};

}  // namespace Framework
