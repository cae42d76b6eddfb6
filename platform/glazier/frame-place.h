#pragma once
// The place of a frame, which is remembered from one run to the next.

#include "platform/glazier/frame-chrome.h"

#include <optional>

namespace Glazier {

struct RememberedPlace {
    CRect rect;    // of the window when neither maximized nor minimized
    int dpi = 96;  // of the monitor at this place
    bool maximized = false;
    // The initial rectangle that the application requested for the frame, stored together with the place. If
    // the application later requests a rectangle that differs from `initial`, the frame opens there, and not
    // at the saved place.
    CRect initial;

    // The place with its size scaled to another dpi, so that the window looks as large as before. RectNow
    // uses the dpi that the monitor at this place has now.
    CRect RectAt(int otherDpi) const;
    CRect RectNow() const;

    static std::optional<RememberedPlace> FromText(const TmsStringT<wchar_t>& text);
    TmsStringT<wchar_t> ToText() const;
};

// Stores the place of a frame.
class IFramePlace {
public:
    virtual ~IFramePlace() = default;
    virtual std::optional<RememberedPlace> Read() = 0;
    virtual void Write(const RememberedPlace& place) = 0;
    virtual void Delete() = 0;
};
// Stores the place in the application's preferences, under the frame's id. Without an id nothing is stored.
class PlaceInPreferences : public IFramePlace {
public:
    explicit PlaceInPreferences(TmsStringT<wchar_t> id) : id(std::move(id)) {}
    std::optional<RememberedPlace> Read() override;
    void Write(const RememberedPlace& place) override;
    void Delete() override;

private:
    TmsStringT<wchar_t> id;
};

// The data of a frame whose place is saved. Position, size and most other values are kept in `record`.
class PersistentFrameData : public IPrivateFrameData {
public:
    PersistentFrameData(std::unique_ptr<IPrivateFrameData> record, const TmsStringT<wchar_t>& id,
                        std::optional<RememberedPlace> place);

    std::unique_ptr<IPrivateFrameData> TakeRecord() { return std::move(record); }
    const CRect& GetInitialRect() const { return initial; }
    bool HasPlace() const { return hasPlace; }
    // The place as it was saved, not yet scaled to the present dpi.
    const std::optional<RememberedPlace>& GetRemembered() const { return remembered; }

    void SetFactoryPlacement(CSize size, bool maximized) override;
    void SetInitialRect(const CRect& rect) override;
    void SetPosition(CPoint position) override {
        hasPlace = true;
        record->SetPosition(position);
    }
    void SetScale(double scale) override { record->SetScale(scale); }
    void SetSize(CSize size, const IMetrics& metrics) override { record->SetSize(size, metrics); }
    CPoint GetPosition() const override { return record->GetPosition(); }
    CSize GetSize() const override { return record->GetSize(); }
    void SetAutoCenter(bool center) override { autoCenter = center; }
    bool GetAutoCenter() const override { return autoCenter; }
    bool IsMaximized() const override { return record->IsMaximized(); }
    float GetDpiScaleFactor() const override { return record->GetDpiScaleFactor(); }
    FramePlacement GetPlacement() const override { return record->GetPlacement(); }
    bool Query13() const override { return record->Query13(); }
    void Notify14() override { record->Notify14(); }
    void SetMaximized(bool maximized) override { record->SetMaximized(maximized); }
    double GetScale() const override { return record->GetScale(); }
    void SetScaleValue(double scale) override { record->SetScaleValue(scale); }
    unsigned GetValue3() const override { return record->GetValue3(); }
    void SetValue3(unsigned value) override { record->SetValue3(value); }
    int GetDpiScale() const override { return record->GetDpiScale(); }
    void CopyFrom(const IFrameData& other) override { record->CopyFrom(other); }

private:
    void SetUnscaledSize(CSize size);

    std::unique_ptr<IPrivateFrameData> record;
    std::optional<RememberedPlace> remembered;
    CRect initial;
    bool hasPlace = false;
    bool autoCenter = false;
};

}  // namespace Glazier
