/*
 * Keeps the state of one frame in memory and registers a maker for such objects while static
 * variables are initialized. The setters write into one placement, which the getters read back.
 * The calls for factory placement, initial rectangle and centering have no effect.
 */
#pragma once
// What the platform layer's frames go by where there is no framework.

#include "platform/glazier/frame-chrome.h"

namespace Glazier {

class PlainFrameData : public IPrivateFrameData {
public:
    void SetFactoryPlacement(CSize, bool) override {}
    void SetInitialRect(const CRect&) override {}
    void SetPosition(CPoint p) override { placement.position = p; }
    void SetScale(double s) override { scale = s; }
    void SetSize(CSize s, const IMetrics& metrics) override {
        // The metrics passed with a size also set the DPI factor, so a frame that never got a size
        // still has the initial one.
        placement.size = s, placement.dpiScale = static_cast<float>(metrics.Scale());
    }
    CPoint GetPosition() const override { return placement.position; }
    CSize GetSize() const override { return placement.size; }
    void SetAutoCenter(bool) override {}
    bool GetAutoCenter() const override { return false; }
    bool IsMaximized() const override { return placement.maximized; }
    float GetDpiScaleFactor() const override { return placement.dpiScale; }
    FramePlacement GetPlacement() const override { return placement; }
    bool Query13() const override { return false; }
    void Notify14() override {}
    void SetMaximized(bool maximized) override { placement.maximized = maximized; }
    double GetScale() const override { return scale; }
    void SetScaleValue(double s) override { scale = s; }
    unsigned GetValue3() const override { return 0; }
    void SetValue3(unsigned) override {}
    // The factor in units of 1/10000, cut off to an integer: 1.5 gives 15000.
    int GetDpiScale() const override { return static_cast<int>(placement.dpiScale * 10000); }
    // Takes over position and size only; DPI factor, maximized state and scale stay as they were.
    void CopyFrom(const IFrameData& other) override {
        placement.position = other.GetPosition(), placement.size = other.GetSize();
    }

private:
    FramePlacement placement;
    double scale = 0;
};


// `inline` makes all sources that include this header share one variable, so the maker is
// registered once.
inline const bool hasPlainFrameData = [] {
    SetFrameDataMaker([](const TmsStringT<wchar_t>&) -> std::unique_ptr<IPrivateFrameData> {
        return std::make_unique<PlainFrameData>();
    });
    return true;
}();

}  // namespace Glazier
