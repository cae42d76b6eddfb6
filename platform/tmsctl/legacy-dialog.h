#pragma once
// Lets programs show resource dialogs in the framework's containers, and scales these dialogs.

#include "platform/glazier/mixins.h"

#include <memory>
#include <vector>

// A resource dialog that the program shows as an item of a container.
class WCmnUI_Dialog : public CDialog {
public:
    using CDialog::CDialog;

    CSize GetDesignSizeInDialogUnits() const { return designSize; }

protected:
    CSize designSize;  // set by the derived class, which lays out the dialog
};

inline constexpr UINT WM_GETLEGACYSCALER = 0xB452;  // lParam: an ILegacyDialogScaler**, which gets the scaler

class ILegacyDialogScaler {
public:
    virtual ~ILegacyDialogScaler() = default;
    virtual void ScaleRootWindow(const Glazier::IMetrics& metrics, bool resizeRoot) = 0;
    virtual void AddChild(HWND window, bool withChildren) = 0;
};

// Scales the windows of a dialog, starting from the rectangles that they had at 96 dpi.
class WWin32ScalerMixin : public IMixin, public ILegacyDialogScaler {
public:
    explicit WWin32ScalerMixin(HWND root) : root(root) {}

    void Init(bool withChildren);  // records the present layout as the one at 96 dpi
    void ScaleRootWindow(const Glazier::IMetrics& metrics, bool resizeRoot) override;
    void AddChild(HWND window, bool withChildren) override;

private:
    struct Design {
        HWND window;
        double x, y, width, height;  // in the parent's client area, in pixels at 96 dpi
    };
    void RecordDesign(HWND window);
    void RecordDesignOfChildren(HWND window);

    HWND root;
    CSize rootSize;
    std::vector<Design> designs;
    double scale = 1.0;
};
