#pragma once

#include "platform/elements/records.h"
#include "platform/utils/string.h"

class CWnd;
class IElement;
namespace Framework {
class ILayoutItem;
}

// The native side of an element. It exists only while the element is shown.
class IVisual {
public:
    virtual bool Create() = 0;
    virtual void Destroy() = 0;  // the only way to delete this object
    virtual void Update() = 0;
    virtual void Focus() = 0;
    virtual TmsStringT<wchar_t> GetFocusId() = 0;
    virtual void SetWindowCaption(const TmsStringT<wchar_t>& caption) = 0;
    virtual Framework::ILayoutItem* GetLayoutItem() = 0;
    virtual bool AreMnemonicsShown() = 0;
    virtual void FocusItem(IElement* focused) = 0;
    virtual void OnElementFocused(IElement* element) = 0;
    virtual bool ReturnKeyThrowsFocus() = 0;
    virtual bool FireDefaultButton() = 0;
    virtual IElement* GetElement() = 0;
    virtual Framework::PEHandle GetNativeHandle() = 0;
    virtual CWnd* GetWindow() = 0;

    // Called by programs that use this library, never by the library itself.
    virtual int GetKind() { return 5; }

protected:
    virtual ~IVisual() = default;
};
