/*
 * Implements the methods of a visual with empty bodies and neutral results, on top of an interface
 * chosen by the test. `Face` must declare all of these methods as virtual, or `override` fails to
 * compile.
 */
#pragma once

#include "frames/Visual.h"

// A visual that shows nothing. `Face`: the interface that the tested code needs.
template <class Face = IVisual>
class FakeVisual : public Face {
public:
    // Reports success although no window arises; GetWindow() stays null even afterwards.
    bool Create() override { return true; }
    void Destroy() override {}
    void Update() override {}
    void Focus() override {}
    TmsStringT<wchar_t> GetFocusId() override { return {}; }
    void SetWindowCaption(const TmsStringT<wchar_t>&) override {}
    Framework::ILayoutItem* GetLayoutItem() override { return nullptr; }
    bool AreMnemonicsShown() override { return false; }
    void FocusItem(IElement*) override {}
    void OnElementFocused(IElement*) override {}
    bool ReturnKeyThrowsFocus() override { return false; }
    bool FireDefaultButton() override { return false; }
    IElement* GetElement() override { return nullptr; }
    Framework::PEHandle GetNativeHandle() override { return {}; }
    CWnd* GetWindow() override { return nullptr; }
};
