#pragma once

#include "platform/utils/exceptions.h"
#include "platform/utils/string.h"

// Thrown if an item cannot be found, created or bound, or if it is destroyed during its own update.
class WCmnUI_Exception : public std::exception {
public:
    explicit WCmnUI_Exception(const TmsStringT<wchar_t>& message) { SetMessage(message); }

    const char* what() const noexcept override { return narrowMessage.c_str(); }

    virtual const TmsStringT<wchar_t>& GetMessage() const { return message; }
    virtual const TmsStringT<wchar_t>& GetLocation() const { return location; }
    virtual void SetMessage(const TmsStringT<wchar_t>& text) {
        message = text;
        narrowMessage = TmsPlatform::ToUtf8(text.AsView());
    }
    virtual void SetLocation(const TmsStringT<wchar_t>& text) { location = text; }

private:
    TmsStringT<wchar_t> message;
    std::string narrowMessage;
    TmsStringT<wchar_t> location;  // the function that threw the exception, "Class::Operation()"
};

// The item has no definition, or its control cannot be created.
class WCmnUI_ExceptionItemNotAvailable : public WCmnUI_Exception {
public:
    using WCmnUI_Exception::WCmnUI_Exception;
};

// A property of a control could not be bound.
class WCmnUI_ExceptionItemPostConstruct : public WCmnUI_Exception {
public:
    using WCmnUI_Exception::WCmnUI_Exception;
};

// The item is in neither the application's nor the user's document.
class WCmnUI_ExceptionItemNotInBaseline : public WCmnUI_Exception {
public:
    using WCmnUI_Exception::WCmnUI_Exception;
};

using TmsPlatform::Guarded;

// Throws `Exception` with both texts set.
template <class Exception>
[[noreturn]] void ThrowItemException(const TmsStringT<wchar_t>& message, const wchar_t* location) {
    Exception exception(message);
    exception.SetLocation(location);
    throw exception;
}
