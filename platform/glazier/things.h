#pragma once
// Windowless painted parts: they know their rectangle, track the pointer, and act.

#include <functional>
#include <memory>
#include <optional>

#include "platform/glazier/images.h"
#include "platform/glazier/mixins.h"
#include "platform/glazier/painter.h"

namespace Glazier {

class IItemLikeThing {
public:
    virtual ~IItemLikeThing() = default;
    virtual void SetThingRect(const CRect& rect) = 0;
    virtual CRect GetThingRect() const = 0;
    virtual CSize GetThingSize() const = 0;
    virtual void PaintThing(const Framework::DCXCDC& dc, std::optional<unsigned> state = {}) = 0;
    virtual const void* GetTrackingHandle() const { return this; }
    virtual double GetLayoutFactor() const { return layoutFactor; }
    virtual void SetLayoutFactor(double factor) { layoutFactor = factor; }
    virtual int GetBorders() const { return borders; }
    virtual void SetBorders(int newBorders) { borders = newBorders; }
    virtual void SetFixedSize(int size) { fixedSize = size; }
    virtual int GetFixedSize() const { return fixedSize; }
    virtual void SetSideOffset(int offset) { sideOffset = offset; }
    virtual int GetSideOffset() const { return sideOffset; }

private:
    double layoutFactor = 1;
    int borders = 0;
    int fixedSize = -1;
    int sideOffset = 0;
};

// A part that only shows something. An empty rectangle is neither drawn nor hit.
class WStaticLikeThing : public IItemLikeThing {
public:
    void SetThingRect(const CRect& newRect) override { ThingSetRect(newRect); }
    CRect GetThingRect() const override { return rect; }
    CSize GetThingSize() const override { return rect.Size(); }

    void ThingSetRect(const CRect& newRect, bool repaintOld = true, bool repaintNew = true);
    void ThingEnable(bool enable);
    bool ThingIsEnabled() const { return enabled; }
    void ThingSetScale(double x, double y) { scaleX = x, scaleY = y; }
    void ThingSetShowOnHot(bool show) { showOnHot = show; }

protected:
    virtual void LayoutParts(const CRect&) {}
    virtual void HotTrackInvalidate(const CRect&) {}

    CRect rect;
    bool enabled = true;
    bool showOnHot = false;
    double scaleX = 1, scaleY = 1;
};

class WEmptyLikeThing : public WStaticLikeThing {
public:
    void PaintThing(const Framework::DCXCDC&, std::optional<unsigned>) override {}
};

struct ThingTipInfo {
    TmsStringT<wchar_t> header;
    TmsStringT<wchar_t> text;
    CRect rect;  // in the host's coordinates
};

class WHotTrackedLikeThingBase : public WStaticLikeThing {
public:
    bool ThingIsHot() const { return hot; }

protected:
    virtual void OnThingHotChanged() {}
    virtual bool ThingWantTip() { return false; }
    virtual void ThingGetTipInfo(ThingTipInfo&) {}
    // Buttons: 1 left, 2 middle, 3 right. True: handled, and it goes no further.
    virtual bool OnMouseMove(CPoint, unsigned) { return false; }
    virtual bool OnMouseDown(int, CPoint, unsigned) { return false; }
    virtual bool OnMouseUp(int, CPoint, unsigned) { return false; }
    virtual bool OnMouseDoubleClick(int, CPoint, unsigned) { return false; }
    virtual bool OnShowTooltip(CPoint) { return false; }

    void SetHot(bool isHot);

private:
    bool hot = false;
};

// On a window, and a mixin of it.
class WHotTrackedLikeThing : public WHotTrackedLikeThingBase, public IMixin, public TmsUtils::LifetimeTracked {
public:
    explicit WHotTrackedLikeThing(IMixinHost* host, const TmsStringT<wchar_t>& name = {});
    ~WHotTrackedLikeThing() override;

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;
    IMixinHost* GetHost() const { return host; }
    const TmsStringT<wchar_t>& GetName() const { return name; }

protected:
    void HotTrackInvalidate(const CRect& area) override;

private:
    IMixinHost* host;
    TmsStringT<wchar_t> name;
};

// The same on an element without a window.
class WCrossPlatformThing : public WHotTrackedLikeThingBase {
public:
    explicit WCrossPlatformThing(IMixinHost* host);
    ~WCrossPlatformThing() override;

protected:
    void HotTrackInvalidate(const CRect& area) override;

    IMixinHost* host;

private:
    TmsStringT<wchar_t> key;
};

// A small button: a caption, an icon or a picture.
template <class Thing>
class Button : public Thing {
public:
    using Action = std::function<void()>;
    // Click, right click, double click, start of a drag, request for a tip.
    struct Events {
        Action onClick, onRightClick, onDoubleClick, onDragStart;
        std::function<void(CPoint, const CRect&)> onTooltip;
    };

    Button(IMixinHost* host, Action onClick, bool repeats, StyleId style, const TmsStringT<wchar_t>& textOrIcon);
    Button(IMixinHost* host, Events events, bool repeats, StyleId style, const TmsStringT<wchar_t>& textOrIcon);
    ~Button() override;

    void SetCaption(const TmsStringT<wchar_t>& text);
    void SetIcon(const TmsStringT<wchar_t>& newIcon);
    void SetImage(const Framework::IImageDelayedPtr& newImage);
    void SetFillColor(Framework::Theme::ARGB color);
    void SetTooltip(const TmsStringT<wchar_t>& text) { tooltip = text; }
    void ButtonCheck(bool check);
    void ButtonSetRect(const CRect& newRect, double x, double y);
    void PaintThing(const Framework::DCXCDC& dc, std::optional<unsigned> state = {}) override;

protected:
    bool OnMouseMove(CPoint point, unsigned flags) override;
    bool OnMouseDown(int button, CPoint point, unsigned flags) override;
    bool OnMouseUp(int button, CPoint point, unsigned flags) override;
    bool OnMouseDoubleClick(int button, CPoint point, unsigned flags) override;
    void OnThingHotChanged() override;
    bool ThingWantTip() override { return !tooltip.IsEmpty(); }
    void ThingGetTipInfo(ThingTipInfo& info) override;
    bool OnShowTooltip(CPoint point) override;

private:
    void OnRepeat();

    Events events;
    bool repeats;
    StyleId style;
    TmsStringT<wchar_t> caption, icon, tooltip;
    Framework::IImageDelayedPtr image;
    std::optional<Framework::Theme::ARGB> fill;
    bool checked = false;
    bool pressed = false;
    CPoint pressPoint;
    WTimer repeatTimer;
};
using WindowButton = Button<WHotTrackedLikeThing>;
using ElementButton = Button<WCrossPlatformThing>;
extern template class Button<WHotTrackedLikeThing>;
extern template class Button<WCrossPlatformThing>;

class WFontGlyphButton : public WHotTrackedLikeThing {
public:
    WFontGlyphButton(IMixinHost* host, std::function<void()> action, bool toggles, StyleId style, int purpose,
                     double scale);

    void SetGlyphPurpose(int newPurpose);
    int GetGlyphPurpose() const { return purpose; }
    void SetTooltip(const TmsStringT<wchar_t>& text) { tooltip = text; }
    void SetChecked(bool check);
    bool IsChecked() const { return checked; }
    void PaintThing(const Framework::DCXCDC& dc, std::optional<unsigned> state = {}) override;

protected:
    bool OnMouseDown(int button, CPoint point, unsigned flags) override;
    bool OnMouseUp(int button, CPoint point, unsigned flags) override;
    void OnThingHotChanged() override;
    bool ThingWantTip() override { return !tooltip.IsEmpty(); }
    void ThingGetTipInfo(ThingTipInfo& info) override;

    std::function<void()> action;
    bool pressed = false;

private:
    bool toggles;
    bool checked = false;
    StyleId style;
    int purpose;
    double scale;
    TmsStringT<wchar_t> tooltip;
};

// Scrolls by a line, with Ctrl by a page, for as long as it is held.
class WScrollButton : public WFontGlyphButton {
public:
    WScrollButton(IMixinHost* host, std::function<void()> pageAction, std::function<void()> lineAction, int purpose,
                  double scale);

protected:
    bool OnMouseDown(int button, CPoint point, unsigned flags) override;
    bool OnMouseUp(int button, CPoint point, unsigned flags) override;
    void OnThingHotChanged() override;

private:
    void OnRepeat();

    std::function<void()> pageAction;
    WTimer repeatTimer;
};

}  // namespace Glazier
using Glazier::WEmptyLikeThing;
using Glazier::WFontGlyphButton;
using Glazier::WHotTrackedLikeThing;
using Glazier::WScrollButton;
using Glazier::WStaticLikeThing;
