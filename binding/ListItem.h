#pragma once

#include <optional>

#include "binding/ChunkData.h"
#include "items/Guid.h"
#include "platform/glazier/images.h"
#include "platform/mfc/dc.h"

class CDC;

// One entry of a list that a data source hands to a control.
class WCmnUI_ListItem {
public:
    using PaintItemCallback = void (*)(const WCmnUI_ListItem&);

    WCmnUI_ListItem() = default;
    virtual ~WCmnUI_ListItem() = default;
    WCmnUI_ListItem(const WCmnUI_ListItem&) = default;
    WCmnUI_ListItem& operator=(const WCmnUI_ListItem&) = default;

    void SetString(TmsStringT<wchar_t> newText);  // also sets `drawFrame` to false
    const TmsStringT<wchar_t>& GetString() const { return text; }
    void SetTooltipString(TmsStringT<wchar_t> newTooltip) { tooltip = newTooltip; }
    const TmsStringT<wchar_t>& GetTooltipString() const { return tooltip; }
    void SetPreviewAvail(bool available) { previewAvailable = available; }
    bool IsPreviewAvail() const { return previewAvailable; }
    void SetSize(const CSize& newSize) { size = newSize; }
    void SetPaintItemCallback(PaintItemCallback callback) { paintItem = callback; }
    void SetData(const WCmnUI_ChunkData& newData) { data = newData; }
    const WCmnUI_ChunkData& GetData() const { return data; }
    void SetItemData(unsigned long long newItemData) { itemData = newItemData; }
    unsigned long long GetItemData() const { return itemData; }
    void SetDataString(const TmsStringT<wchar_t>& newDataString) { dataString = newDataString; }
    const TmsStringT<wchar_t>& GetDataString() const { return dataString; }
    void SetCanStretch(bool can) { canStretch = can; }

    void SetImage(Framework::IImage* newImage) {
        image = newImage;
        iconEffect.reset();
    }
    void SetImage(TmsUtils::comlike_ptr<Framework::IImage>&& newImage) { SetImage(newImage.get()); }
    void SetIcon(const TmsStringT<wchar_t>& name, std::optional<Framework::IImage::Effect> effect = {});
    Framework::IImage* GetImage() const { return image; }
    bool HasBitmap() const { return GetImage() != nullptr; }

    CRect GetRect(const Glazier::IMetrics& metrics, const CRect* bounds) const;
    CRect GetRect_Deprecated_DoNotCall(const CRect* bounds) const;
    CRect GetPreviewRect() const;

    // Returns a device context in which the program paints the item's image before it calls `EndPaint`. Null:
    // the image cannot be created. `EndPaint` makes the item unequal to earlier copies.
    CDC* BeginPaint(CSize paintSize, bool stretch) const;
    void EndPaint(CDC* dc) const;
    CDC* BeginPaintPreview(CSize paintSize) const;
    void EndPaintPreview(CDC* dc) const;

    void Paint(Framework::DCXCDC dc, const CRect& rect, const Glazier::IMetrics& metrics, bool highlighted,
               bool inset, bool enabled, Framework::IImage::Effect effect) const;
    void PaintDisabled(Framework::DCXCDC dc, const CRect& rect, const Glazier::IMetrics& metrics) const;
    void PaintPreview(Framework::DCXCDC dc, const CRect& rect, const Glazier::IMetrics& metrics) const;

    bool operator==(const WCmnUI_ListItem& other) const;

    // Called by programs that use this library, never by the library itself.
    void SetDrawFrame(bool draw) { drawFrame = draw; }
    bool IsDrawFrame() const { return drawFrame; }
    void SetDrawBackground(bool draw) { drawBackground = draw; }
    void SetDrawDropShadow(bool draw) { drawDropShadow = draw; }
    void SetPreviewImage(Framework::IImage* newImage) { previewImage = newImage; }

private:
    TmsStringT<wchar_t> text;
    TmsStringT<wchar_t> tooltip;
    bool previewAvailable = false;
    bool drawFrame = false;
    CSize size;
    PaintItemCallback paintItem = nullptr;
    WCmnUI_ChunkData data;
    mutable TmsUtils::comlike_ptr<Framework::IImage> image;
    // Drawing effect of the icon. Overrides the one that is passed to Paint.
    mutable std::optional<Framework::IImage::Effect> iconEffect;
    mutable bool canStretch = true;
    mutable TmsUtils::comlike_ptr<Framework::IImage> previewImage;
    // Changes when the image or preview has been painted, so that the item is unequal to earlier copies.
    mutable WCmnUI_Guid imageIdentity;
    unsigned long long itemData = 0;
    TmsStringT<wchar_t> dataString;
    mutable int savedPaintState = -1;
    mutable int savedPreviewState = -1;
    bool drawBackground = true;
    bool drawDropShadow = false;
};
