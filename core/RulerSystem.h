#pragma once

#include <array>
#include <memory>
#include <vector>

#include "platform/glazier/metrics.h"
#include "platform/mfc/window.h"

class CWnd;

// Fonts, lengths and images for the rulers of one window. Without the images or the font all lengths are 0.
// Copies share the images.
class RulerSet {
public:
    // The marks number a, b and c (0 to 2) get a size; d is only kept.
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
    int horizontalUnit = 0;  // pixels for 16 units of 96 an inch
    int verticalUnit = 0;
    HIMAGELIST GetNarrowImages() const { return narrowImages.get(); }  // 8 pixels wide
    CWnd* GetWindow() const { return window; }

    // For programs; the library itself never calls these.
    HIMAGELIST GetWideImages() const { return wideImages.get(); }  // 12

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
    // The set first made for the window stays, whatever is asked for later. Null: one set for the primary
    // display.
    RulerSet& GetRulerSet(CWnd* window, const Glazier::IMetrics& metrics, int a, int b, int c, int d);

    // For programs; the library itself never calls these.
    void ResetRulerSet(CWnd* window);

private:
    std::unique_ptr<RulerSet> defaultSet;
    std::vector<std::unique_ptr<RulerSet>> sets;
};
