#pragma once
// Plug-ins extend controls, for example by a setting for their look.

#include "platform/mfc/window.h"

#include <memory>
#include <vector>

class WWndPlugIn {
public:
    virtual ~WWndPlugIn() = default;
};

// The look of a control. 1: flat, for bars and palettes. Any other value: with its ordinary frame.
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

    // Only for programs: the library itself never calls this function.
    void EnableInvalidateAll(bool) {}  // a change repaints the whole face in any case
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
