#pragma once
// Plug-ins extend controls, for example by a setting for their look.

#include "platform/mfc/window.h"

#include <memory>
#include <vector>

class WWndPlugIn {
public:
    virtual ~WWndPlugIn() = default;
};

// The look of a control. Appearance 1 is flat, for bars and palettes; any other value stands for the ordinary
// frame.
class WWndAppearancePlugIn : public WWndPlugIn {
public:
    explicit WWndAppearancePlugIn(CWnd& window) : window(window) {}

    virtual void SetWindowAppearance(int appearance);
    int GetWindowAppearance() const { return appearance; }

protected:
    CWnd& window;

private:
    int appearance = 0;
};

class WCCBWndAppearancePlugIn : public WWndAppearancePlugIn {
public:
    using WWndAppearancePlugIn::WWndAppearancePlugIn;

    // Called by programs that use this library, never by the library itself.
    void EnableInvalidateAll(bool) {}  // no effect: the control is always repainted as a whole
};

// A base class of controls that have plug-ins.
class WWndPlugInClient {
public:
    template <class T>
    T* GetPlugIn() const {
        for (const auto& plugIn : plugIns)
            if (T* found = dynamic_cast<T*>(plugIn.get())) return found;
        return nullptr;
    }

protected:
    virtual ~WWndPlugInClient() = default;

    void AddPlugIn(std::unique_ptr<WWndPlugIn> plugIn) { plugIns.push_back(std::move(plugIn)); }

private:
    std::vector<std::unique_ptr<WWndPlugIn>> plugIns;
};
