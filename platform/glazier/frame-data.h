#pragma once

#include "platform/glazier/frame-chrome.h"

namespace Glazier {

// Keeps the position and size of a frame. PersistentFrameData adds the place that was saved for it.
class FrameData : public IPrivateFrameData {
public:
    void SetFactoryPlacement(CSize, bool) override {}
    void SetInitialRect(const CRect&) override {}
    void SetPosition(CPoint newPosition) override { position = newPosition; }
    void SetScale(double newScale) override { scale = newScale; }
    void SetSize(CSize newSize, const IMetrics& metrics) override;
    CPoint GetPosition() const override { return position; }
    CSize GetSize() const override { return size; }
    void SetAutoCenter(bool) override {}
    bool GetAutoCenter() const override { return false; }
    bool IsMaximized() const override { return maximized; }
    float GetDpiScaleFactor() const override { return static_cast<float>(dpiScale) / 10000; }
    FramePlacement GetPlacement() const override {
        return {GetPosition(), GetSize(), GetDpiScaleFactor(), IsMaximized()};
    }
    bool Query13() const override { return false; }
    void Notify14() override {}
    void SetMaximized(bool isMaximized) override { maximized = isMaximized; }
    double GetScale() const override { return scale; }
    void SetScaleValue(double newScale) override { scale = newScale; }
    unsigned GetValue3() const override { return value3; }
    void SetValue3(unsigned value) override { value3 = value; }
    int GetDpiScale() const override { return dpiScale; }
    void CopyFrom(const IFrameData& other) override;

private:
    CPoint position;
    CSize size;
    double scale = 0;
    unsigned value3 = 0;
    int dpiScale = 10000;  // 10000 at 96 dpi
    bool maximized = false;
};

}  // namespace Glazier
