#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <memory>

#include "include/core/SkBitmap.h"
#include "platform/drawing/gdiplus.h"
#include "platform/drawing/tms2d.h"
#include "platform/glazier/metrics.h"
#include "platform/utils/lifetime.h"

class CDC;

namespace Framework {

// A reference-counted picture. Its width and height may be 0, for instance before it is loaded.
class IImage {
public:
    enum Effect : unsigned {
        Plain = 0,
        Icon = 1,  // dark strokes become light in a dark scheme
        Hot = 4,
        Disabled = 16,
        SelectedInactive = 32,
        Picture = 64,  // keeps its colors, unless disabled
        Selected = 256,
    };
    enum Placement : int { Fit = 0, Fill = 2, Natural = 3, Largest = 6 };
    struct DrawParams {
        CRect bounds;
        CRect imageRect;
        const CRect* imageRectGiven = nullptr;
        const Glazier::IMetrics* metrics = nullptr;
        int placement = Fit;
        Effect effect = Plain;
        const CRect* source = nullptr;  // the part of the picture to draw; null: all of it
        int radii[4] = {0, 0, 0, 0};    // top left, top right, bottom left, bottom right
    };

    virtual unsigned long AddRef() = 0;
    virtual unsigned long Release() = 0;
    virtual int GetWidth(const CRect* bounds) = 0;
    virtual int GetHeight(const CRect* bounds) = 0;
    virtual bool HasPicture() = 0;
    // `text`: "guid://" and an id, or the path of a file. `size` 0: any size. Returns false if there is no
    // picture.
    virtual bool Load(const TmsStringT<wchar_t>& text, int size) = 0;
    virtual bool ProcessMessage(unsigned message, int x, int y) = 0;
    virtual void Draw(const DCXCDC& dc, const DrawParams& params) = 0;

    void Draw(const DCXCDC& dc, const CRect& rect, const Glazier::IMetrics& metrics, int placement,
              Effect effect);
    void Draw(const DCXCDC& dc, const CRect& rect, Effect effect);
    void Draw(const DCXCDC& dc, const CRect& bounds, const CRect& imageRect, Effect effect);
    void Draw(const DCXCDC& dc, const CRect& rect, const int (&radii)[4], Effect effect);
    void DrawFrom(const DCXCDC& dc, const CRect& rect, const CRect& source, Effect effect);

    // Completes `params`: without an `imageRect`, the picture gets the whole `bounds`. Returns false if
    // nothing can be drawn. If `targets & 2` is set, also returns false if `dc` has no canvas. The other bits
    // of `targets` have no effect.
    static bool SanitizeDrawParams(const DCXCDC& dc, DrawParams& params, unsigned targets);

protected:
    ~IImage() = default;
};
constexpr IImage::Effect operator|(IImage::Effect a, IImage::Effect b) {
    return static_cast<IImage::Effect>(static_cast<unsigned>(a) | static_cast<unsigned>(b));
}

// A picture that the program draws or sets itself.
class IBitmap : public IImage {
public:
    virtual CDC* OpenDC(CSize size) = 0;  // black at first; null: not possible, or open already
    virtual void CloseDC(CDC* dc) = 0;    // the picture takes over what was drawn
    virtual void SetBitmap(const SkBitmap& pixels) = 0;
    virtual void SetIconHandle(HICON icon) = 0;  // copies the icon

protected:
    ~IBitmap() = default;
};

// Base of pictures that draw themselves in any size.
class FlexibleImage : public TmsUtils::refcount_helper<FlexibleImage, IImage> {
public:
    using IImage::Draw;
    void Draw(const DCXCDC& dc, const DrawParams& params) override = 0;
    bool HasPicture() override { return true; }
    virtual ~FlexibleImage() = default;

    int GetWidth(const CRect* bounds) override { return bounds ? bounds->Width() : 0; }
    int GetHeight(const CRect* bounds) override { return bounds ? bounds->Height() : 0; }
    bool Load(const TmsStringT<wchar_t>&, int) override { return true; }
    bool ProcessMessage(unsigned, int, int) override { return false; }
};

class IImageList {
public:
    virtual ~IImageList() = default;
    // Raised with the name of a changed picture, perhaps on another thread.
    virtual TmsUtils::Event<void(const TmsStringT<wchar_t>&)>& GetImageUpdatedEvent() = 0;
    virtual TmsUtils::comlike_ptr<IImage> GetItem(const TmsStringT<wchar_t>& name) = 0;
};

// Pictures by name, without regard to case. The name "guid://ID" finds the icon ID of `Resources`.
class ImageListBase : public IImageList {
public:
    explicit ImageListBase(size_t maximum = 0);  // number of pictures that are kept; 0: no limit
    ~ImageListBase() override;

    TmsUtils::comlike_ptr<IImage> GetItem(const TmsStringT<wchar_t>& name) override;
    void SetItem(const TmsStringT<wchar_t>& name, IImage* image);
    void RemoveAll();
    void SetInstance(HINSTANCE module);  // without effect: icons are found by name, not by number
    TmsUtils::Event<void(const TmsStringT<wchar_t>&)>& GetImageUpdatedEvent() override { return updated; }

    static IBitmap* CreateNewBitmap();  // with one reference, which the caller releases
    static IBitmap* CreateNewIcon();

private:
    struct Entries;
    std::unique_ptr<Entries> entries;
    TmsUtils::Event<void(const TmsStringT<wchar_t>&)> updated;
};

// Copies share one image list.
class ImageList {
public:
    ImageList() = default;
    explicit ImageList(ImageListBase* list) : list(list) {}  // takes ownership

    ImageListBase* Get() const { return list.get(); }
    ImageListBase* operator->() const { return list.get(); }
    explicit operator bool() const { return list != nullptr; }
    bool operator==(const ImageList& other) const = default;

private:
    std::shared_ptr<ImageListBase> list;
};

// Names a picture of a list and gets it on first use.
class IImageDelayedPtr {
public:
    IImageDelayedPtr() = default;
    IImageDelayedPtr(IImageList* list, const TmsStringT<wchar_t>& name) : list(list), name(name) {}
    IImage* GetIImage();
    const TmsStringT<wchar_t>& GetName() const { return name; }

private:
    IImageList* list = nullptr;
    TmsStringT<wchar_t> name;
    TmsUtils::comlike_ptr<IImage> image;
};

// `fading`: 0 as it is, 1 invisible.
void DrawIcon(const DCXCDC& dc, const TmsStringT<wchar_t>& icon, const CRect& rect, int placement,
              IImage::Effect effect, double fading = 0);

class ImageScaler {
public:
    ImageScaler(HBITMAP bitmap, CSize sourceSize, CSize targetSize);
    std::unique_ptr<Gdiplus::Bitmap> Scale();

private:
    HBITMAP bitmap;
    CSize sourceSize, targetSize;
};

}  // namespace Framework
