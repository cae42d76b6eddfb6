#pragma once

#include <array>
#include <memory>
#include <vector>

#include "platform/glazier/metrics.h"
#include "platform/mfc/window.h"

class CWnd;

// Fonts, lengths and images for the rulers of one window. If the images or the font cannot be loaded, all
// lengths but `horizontalUnit` and `verticalUnit` are 0. Copies share the images.
class RulerSet {
public:
    // `a`, `b` and `c` are indices of `marks`: these marks get the size `markSize`, the others stay empty. An
    // index that does not exist is ignored. `d` is stored as `option`.
    RulerSet(CWnd* window, const Glazier::IMetrics& metrics, int a, int b, int c, int d);
    void CleanupResources();

    HFONT font = nullptr;
    HFONT verticalFont = nullptr;
    int textHeight = 0;
    int heightAndHalf = 0;
    int halfHeightAboveDescent = 0;
    int widthOfW = 0;
    int innerExtent = 0;
    int outerExtent = 0;
    std::array<CSize, 3> marks;
    int markSize = 0;
    int gap = 0;
    int option = 0;
    int horizontalUnit = 0;  // in pixels: 16 at 96 dpi, 32 at 192 dpi
    int verticalUnit = 0;
    HIMAGELIST GetNarrowImages() const { return narrowImages.get(); }  // 8 pixels wide
    CWnd* GetWindow() const { return window; }

    // Called by programs that use this library, never by the library itself.
    HIMAGELIST GetWideImages() const { return wideImages.get(); }  // 12 pixels wide

private:
    using Images = std::shared_ptr<std::remove_pointer_t<HIMAGELIST>>;

    bool LoadResources(const Glazier::IMetrics& metrics);

    CWnd* window;
    Images narrowImages;
    Images wideImages;
};

// The ruler sets of all windows.
class RulerSystem {
public:
    // Returns the set of a window. The first call for the window creates it; later calls ignore the other
    // arguments. If `window` is null, returns a common set for the primary display.
    RulerSet& GetRulerSet(CWnd* window, const Glazier::IMetrics& metrics, int a, int b, int c, int d);

    // Called by programs that use this library, never by the library itself.
    void ResetRulerSet(CWnd* window);

private:
    std::unique_ptr<RulerSet> defaultSet;
    std::vector<std::unique_ptr<RulerSet>> sets;
};
