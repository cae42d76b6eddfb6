#pragma once
// Parts without a window of their own, such as the buttons in a caption.

#include <functional>
#include <memory>
#include <optional>

#include "platform/glazier/images.h"
#include "platform/glazier/mixins.h"
#include "platform/glazier/painter.h"
#include "platform/glazier/tracking.h"

namespace Glazier {

class IItemLikeThing {
public:
    virtual ~IItemLikeThing() = default;
    virtual void SetThingRect(const CRect& rect) = 0;
    virtual CRect GetThingRect() const = 0;
    virtual CSize GetThingSize() const = 0;
    virtual void PaintThing(const Framework::DCXCDC& dc, std::optional<unsigned> state = {}) = 0;
    virtual double GetLayoutFactor() const { return layoutFactor; }
    virtual void SetLayoutFactor(double factor) { layoutFactor = factor; }
    virtual int GetBorders() const { return borders; }
    virtual void SetBorders(int newBorders) { borders = newBorders; }
    virtual void SetFixedSize(int size) { fixedSize = size; }
    virtual int GetFixedSize() const { return fixedSize; }
    virtual void SetSideOffset(int offset) { sideOffset = offset; }
    virtual int GetSideOffset() const { return sideOffset; }

    // Called by programs that use this library, never by the library itself.
    virtual const void* GetTrackingHandle() const { return this; }

private:
    double layoutFactor = 1;
    int borders = 0;
    int fixedSize = -1;
    int sideOffset = 0;
};

// The base of all parts, also of buttons. A part with an empty rectangle is neither drawn nor hit.
class WStaticLikeThing : public IItemLikeThing {
public:
    void SetThingRect(const CRect& newRect) override { ThingSetRect(newRect); }
    CRect GetThingRect() const override { return rect; }
    CSize GetThingSize() const override { return rect.Size(); }

    void ThingSetRect(const CRect& newRect, bool repaintOld = true, bool repaintNew = true);
    void ThingEnable(bool enable);
    bool ThingIsEnabled() const { return enabled; }
    // Scales what a `Button` draws, not its rectangle. Has no effect on other parts.
    void ThingSetScale(double x, double y) { scaleX = x, scaleY = y; }
    // Draws a `Button` only while it, or the list row that contains it, is hot. Has no effect on other parts.
    void ThingSetShowOnHot(bool show) { showOnHot = show; }

protected:
    virtual void LayoutParts(const CRect&) {}  // called after each change of the rectangle
    virtual void HotTrackInvalidate(const CRect&) {}
    virtual void OnThingUnreachable() {}  // called when the part is disabled or its rectangle becomes empty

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

// A part that tracks the pointer. Its functions that handle mouse events may delete the part.
class WHotTrackedLikeThingBase : public WStaticLikeThing, public TmsUtils::LifetimeTracked {
public:
    ~WHotTrackedLikeThingBase() override { EndLifetime(); }
    bool ThingIsHot() const { return hot; }

protected:
    virtual void OnThingHotChanged() {}
    virtual bool ThingWantTip() { return false; }
    virtual void ThingGetTipInfo(ThingTipInfo&) {}
    // Called for events inside the rectangle. The `int` is the mouse button: 1 left, 2 middle, 3 right. The
    // `unsigned` has the flags of the mouse message, or the modifiers if the part is on a platform
    // element. True: handled, and the remaining parts do not get the event.
    virtual bool OnMouseMove(CPoint, unsigned) { return false; }
    virtual bool OnMouseDown(int, CPoint, unsigned) { return false; }
    virtual bool OnMouseUp(int, CPoint, unsigned) { return false; }
    virtual bool OnMouseDoubleClick(int, CPoint, unsigned) { return false; }  // false: OnMouseDown is called
    virtual bool OnShowTooltip(CPoint) { return false; }  // true: has shown a tooltip itself
    void OnThingUnreachable() override { SetHot(false); }

    void SetHot(bool isHot);
    // Derived classes pass the host's events to these.
    bool PointerMoved(CPoint point, unsigned flags);
    bool PointerPressed(int button, CPoint point, unsigned flags, bool isDouble);
    bool PointerReleased(int button, CPoint point, unsigned flags);

private:
    bool hot = false;
};

// A part that is drawn on a window. The part is a mixin, so that it can handle the window's messages.
class WHotTrackedLikeThing : public WHotTrackedLikeThingBase, public IMixin {
public:
    explicit WHotTrackedLikeThing(IMixinHost* host, const TmsStringT<wchar_t>& name = {})
        : host(host), name(name) {}

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;
    IMixinHost* GetHost() const { return host; }
    const TmsStringT<wchar_t>& GetName() const { return name; }
    void PaintThing(const Framework::DCXCDC&, std::optional<unsigned>) override {}

protected:
    void HotTrackInvalidate(const CRect& area) override;

private:
    LRESULT AnswerToolTipQuery(WPARAM request, LPARAM query, int& handled);

    IMixinHost* host;
    TmsStringT<wchar_t> name;
};

// A part on a platform element, which gets the element's events.
class WCrossPlatformThing : public WHotTrackedLikeThingBase {
public:
    explicit WCrossPlatformThing(IMixinHost* host);
    ~WCrossPlatformThing() override;
    WCrossPlatformThing(const WCrossPlatformThing&) = delete;
    WCrossPlatformThing& operator=(const WCrossPlatformThing&) = delete;

    IMixinHost* GetHost() const { return host; }
    void PaintThing(const Framework::DCXCDC&, std::optional<unsigned>) override {}

protected:
    void HotTrackInvalidate(const CRect& area) override;

private:
    IMixinHost* host;
    TmsStringT<wchar_t> key;
};

// A small button with a caption, an icon or a picture.
template <class Thing>
class Button : public Thing {
public:
    using Action = std::function<void()>;
    struct Events {
        Action onClick, onRightClick, onDoubleClick, onDragStart;
        std::function<void(CPoint, const CRect&)> onTooltip;
    };

    // `content`: an icon ("guid://", or a bare GUID) or else the caption. `repeats`: acts again and again
    // while the button is held.
    Button(IMixinHost* host, Action onClick, bool repeats, StyleId style, const TmsStringT<wchar_t>& content);
    Button(IMixinHost* host, Events events, bool repeats, StyleId style, const TmsStringT<wchar_t>& content);
    Button(IMixinHost* host, Events events, bool repeats, StyleId style,
           const Framework::IImageDelayedPtr& image);

    void SetCaption(const TmsStringT<wchar_t>& text);
    void SetIcon(const TmsStringT<wchar_t>& newIcon);
    void SetImage(const Framework::IImageDelayedPtr& newImage);
    void SetFillColor(Framework::Theme::ARGB color);
    // `newAlignment`: as in WGlazier::DrawUIText. `newLayout`: 5 if ThingSetScale shall also change the size
    // of the text; other values have no effect.
    void SetTextStyle(Font newFont, int newAlignment, int newLayout);
    void SetTooltip(const TmsStringT<wchar_t>& text) { tooltip = text; }
    void ButtonCheck(bool check);
    bool ButtonIsPressed() const { return pressed; }
    void ButtonSetRect(const CRect& newRect, double x, double y);
    void PaintThing(const Framework::DCXCDC& dc, std::optional<unsigned> state = {}) override;
    CSize GetThingSize() const override;  // size of the caption, or of the rectangle if there is no caption

protected:
    bool OnMouseMove(CPoint point, unsigned flags) override;
    bool OnMouseDown(int button, CPoint point, unsigned flags) override;
    bool OnMouseUp(int button, CPoint point, unsigned flags) override;
    bool OnMouseDoubleClick(int button, CPoint point, unsigned flags) override;
    void OnThingHotChanged() override;
    bool ThingWantTip() override { return !tooltip.IsEmpty(); }
    void ThingGetTipInfo(ThingTipInfo& info) override { info.text = tooltip; }
    bool OnShowTooltip(CPoint point) override;

private:
    void Repaint() { this->HotTrackInvalidate(this->rect); }
    void SetPressed(bool press);
    void OnRepeat();

    Events events;
    bool repeats;
    StyleId style;
    TmsStringT<wchar_t> caption, icon, tooltip;
    Framework::IImageDelayedPtr image;
    std::optional<Framework::Theme::ARGB> fill;
    std::optional<Font> font;
    int alignment = 48, layout = 3;
    bool checked = false;
    bool pressed = false;
    HeldPress heldPress;
    CPoint pressPoint;
    WTimer repeatTimer;
};
extern template class Button<WHotTrackedLikeThing>;
extern template class Button<WCrossPlatformThing>;

class WFontGlyphButton : public WHotTrackedLikeThing {
public:
    // `toggles`: a click also turns the checked look on or off. The glyph's size is 0.8 * `scale` * the
    // button's shorter side; Style_CaptionButton ignores `scale`.
    WFontGlyphButton(IMixinHost* host, std::function<void()> action, bool toggles, StyleId style, int purpose,
                     double scale);

    void SetGlyphPurpose(int newPurpose);
    void SetGlyphStyle(StyleId newStyle);
    void SetTooltip(const TmsStringT<wchar_t>& text) { tooltip = text; }
    void SetChecked(bool check);
    bool IsChecked() const { return checked; }
    void PaintThing(const Framework::DCXCDC& dc, std::optional<unsigned> state = {}) override;

protected:
    bool OnMouseDown(int button, CPoint point, unsigned flags) override;
    bool OnMouseUp(int button, CPoint point, unsigned flags) override;
    void OnThingHotChanged() override;
    bool ThingWantTip() override { return !tooltip.IsEmpty(); }
    void ThingGetTipInfo(ThingTipInfo& info) override { info.text = tooltip; }

    std::function<void()> action;
    bool pressed = false;

private:
    HeldPress heldPress;
    bool toggles;
    bool checked = false;
    StyleId style;
    int purpose;
    double scale;
    TmsStringT<wchar_t> tooltip;
};

// Scrolls by a line, with Ctrl by a page, and repeats this while the button is held.
class WScrollButton : public WFontGlyphButton {
public:
    WScrollButton(IMixinHost* host, std::function<void()> pageAction, std::function<void()> lineAction,
                  double scale);

protected:
    bool OnMouseDown(int button, CPoint point, unsigned flags) override;
    bool OnMouseUp(int button, CPoint point, unsigned flags) override;
    void OnThingHotChanged() override;

private:
    void Scroll();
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
