/*
 * Implements parts that are drawn inside a host instead of being windows themselves, and the
 * buttons built on them. Mouse input arrives as window messages or as element events; both routes
 * lead to PointerMoved, PointerPressed and PointerReleased, which keep the hot state and call the
 * OnMouse methods. The buttons turn this into pressed and checked states, ask the host to repaint,
 * and are drawn by PaintThing with the colors of the current scheme. A callback may delete the
 * part that runs it, so buttons update their state before they call an action.
 */
#include "platform/glazier/things.h"

#include "platform/glazier/canvas.h"
#include "platform/glazier/services.h"
#include "platform/glazier/tracking.h"
#include "platform/tmsctl/tooltips.h"

namespace Glazier {

// The old area is invalidated before `rect` changes, since afterwards it is no longer known. Inner
// parts are laid out before the new area is invalidated. Setting the same rectangle again does
// nothing, not even a repaint.
void WStaticLikeThing::ThingSetRect(const CRect& newRect, bool repaintOld, bool repaintNew) {
    if (newRect == rect) return;
    if (repaintOld) HotTrackInvalidate(rect);
    rect = newRect;
    // An empty rectangle cannot contain the pointer, so the part is told the same as when it is
    // disabled.
    if (rect.IsRectEmpty()) OnThingUnreachable();
    LayoutParts(rect);
    if (repaintNew) HotTrackInvalidate(rect);
}

void WStaticLikeThing::ThingEnable(bool enable) {
    if (enable == enabled) return;
    enabled = enable;
    if (!enabled) OnThingUnreachable();
    HotTrackInvalidate(rect);
}

// Tracking the pointer

void WHotTrackedLikeThingBase::SetHot(bool isHot) {
    // `hot` is set before the hook runs, because the overrides decide by the new state whether the
    // button looks pressed.
    if (isHot == hot) return;
    hot = isHot;
    OnThingHotChanged();
}

// Points outside matter too: they are how a part loses its hot state while the pointer moves
// elsewhere in the host. A disabled part counts as not under the pointer. SetHot may run code that
// deletes this object, hence the weak pointer.
bool WHotTrackedLikeThingBase::PointerMoved(CPoint point, unsigned flags) {
    const bool isInside = enabled && rect.PtInRect(point);
    const auto alive = TmsUtils::GetWeak(this);
    SetHot(isInside);
    return alive && isInside && OnMouseMove(point, flags);
}

// A double click that OnMouseDoubleClick declines is treated as another press, so fast clicks on a
// button without a double-click action are not lost. If the object was deleted meanwhile, the
// input counts as handled and OnMouseDown is not called.
bool WHotTrackedLikeThingBase::PointerPressed(int button, CPoint point, unsigned flags, bool isDouble) {
    if (!enabled || !rect.PtInRect(point)) return false;
    const auto alive = TmsUtils::GetWeak(this);
    if (isDouble && OnMouseDoubleClick(button, point, flags)) return true;
    return !alive || OnMouseDown(button, point, flags);
}

// Releases outside are not passed on. By then SetHot(false) has already cleared the pressed state
// of a button, so a press that is dragged away causes no click.
bool WHotTrackedLikeThingBase::PointerReleased(int button, CPoint point, unsigned flags) {
    return enabled && rect.PtInRect(point) && OnMouseUp(button, point, flags);
}

// Parts that are drawn on a window and handle its messages

LRESULT WHotTrackedLikeThing::MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) {
    // Meaningful only for the mouse messages, whose lParam holds client coordinates; the other
    // cases do not use it. Buttons are numbered 1 for left, 2 for middle and 3 for right.
    const CPoint point(lParam);
    const auto flags = static_cast<unsigned>(wParam);
    switch (message) {
        case WM_MOUSEMOVE:
            handled = PointerMoved(point, flags);
            return 0;
        case WM_LBUTTONDOWN:
            handled = PointerPressed(1, point, flags, false);
            return 0;
        case WM_MBUTTONDOWN:
            handled = PointerPressed(2, point, flags, false);
            return 0;
        case WM_RBUTTONDOWN:
            handled = PointerPressed(3, point, flags, false);
            return 0;
        case WM_LBUTTONDBLCLK:
            handled = PointerPressed(1, point, flags, true);
            return 0;
        case WM_MBUTTONDBLCLK:
            handled = PointerPressed(2, point, flags, true);
            return 0;
        case WM_RBUTTONDBLCLK:
            handled = PointerPressed(3, point, flags, true);
            return 0;
        case WM_LBUTTONUP:
            handled = PointerReleased(1, point, flags);
            return 0;
        case WM_MBUTTONUP:
            handled = PointerReleased(2, point, flags);
            return 0;
        case WM_RBUTTONUP:
            handled = PointerReleased(3, point, flags);
            return 0;
        // `handled` is left as it was, so a part does not claim a message that concerns other
        // parts as well.
        case WM_POINTERLEFT:
        case WM_CANCELMODE:
            SetHot(false);
            return 0;
        case WM_TAMSOTOOLTIP:
            return AnswerToolTipQuery(wParam, lParam, handled);
        default:
            return 0;
    }
}

// Only a hot part answers, so parts that share a window do not compete. Each return of 0 leboth
// `handled` and the caller's default untouched.
LRESULT WHotTrackedLikeThing::AnswerToolTipQuery(WPARAM request, LPARAM lParam, int& handled) {
    auto* const query = reinterpret_cast<ToolTipQuery*>(lParam);
    CWnd* const window = host ? host->GetMixinHostCWnd() : nullptr;
    if (!ThingIsHot() || !query || !window) return 0;
    switch (static_cast<ToolTipRequest>(request)) {
        case ToolTipRequest::MayShow: {
            CPoint point = query->point;
            window->ScreenToClient(&point);
            // OnShowTooltip may delete this part, so ThingWantTip is asked only if the part still
            // exists. The flag below is set only when the part has not shown a tooltip of its own.
            const auto alive = TmsUtils::GetWeak(this);
            const bool hasOwnTooltip = OnShowTooltip(point);
            if (!hasOwnTooltip && !(alive && ThingWantTip())) return 0;
            if (!hasOwnTooltip) query->flags |= 1;
            break;
        }
        case ToolTipRequest::FindTool:
            if (!ThingWantTip()) return 0;
            // The address serves as id, since it stays the same as long as the part exists. The
            // mask keeps the result a non-negative int: address 0x12345670 gives 0x1234567.
            query->id = static_cast<int>(reinterpret_cast<uintptr_t>(this) >> 4 & 0x7FFFFFFF);
            query->window = window;
            break;
        case ToolTipRequest::Texts: {
            if (!ThingWantTip()) return 0;
            // The part's own rectangle is the default, which ThingGetTipInfo can replace. The
            // conversion to screen coordinates comes after that call, so it covers either one.
            ThingTipInfo info{.rect = GetThingRect()};
            ThingGetTipInfo(info);
            window->ClientToScreen(&info.rect);
            query->header = info.header;
            query->text = info.text;
            query->rect = info.rect;
            break;
        }
        default:
            return 0;
    }
    handled = 1;
    return 1;
}

void WHotTrackedLikeThing::HotTrackInvalidate(const CRect& area) {
    if (host) host->InvalidateThing(area);
}

// Buttons and other parts that are drawn on a platform element and handle its events

WCrossPlatformThing::WCrossPlatformThing(IMixinHost* host) : host(host) {
    // Without a host nothing is attached, and the destructor has nothing to undo. Otherwise three
    // sets of listeners are attached under a key that no other part has, such as thing-1. They
    // capture `this`, so the object must stay at its address while they are attached.
    if (!host) return;
    static unsigned long long count = 0;
    key = TmsStringT<wchar_t>::Format(L"thing-%I64u", ++count);

    using Framework::UI::EventResult;
    using Framework::UI::IPlatformElement;
    // Bit 0 is tested first, then bit 1, and everything else counts as button 3. A mask of 3
    // therefore yields 1.
    const auto buttonOf = [](uint32_t mask) { return mask & 1 ? 1 : mask & 2 ? 2 : 3; };
    const auto press = [this, buttonOf](const IPlatformElement::MouseEvent& event, EventResult& result,
                                        bool isDouble) {
        // The call may delete this part, so afterwards only `result`, which belongs to the caller,
        // is used.
        if (PointerPressed(buttonOf(event.button), {event.x, event.y}, event.modifiers, isDouble))
            result.SetHandled();
    };
    IMixinHost::EventListeners handlers;
    handlers.onMouseMove = [this](const auto& event, EventResult& result) {
        if (PointerMoved({event.x, event.y}, event.modifiers)) result.SetHandled();
    };
    handlers.onMouseLeave = [this](const auto&, EventResult&) { SetHot(false); };
    handlers.onButtonDown = [press](const auto& event, EventResult& result) { press(event, result, false); };
    handlers.onDoubleClick = [press](const auto& event, EventResult& result) { press(event, result, true); };
    handlers.onButtonUp = [this, buttonOf](const auto& event, EventResult& result) {
        if (PointerReleased(buttonOf(event.button), {event.x, event.y}, event.modifiers)) result.SetHandled();
    };
    host->AttachEventListeners(key, handlers);

    IMixinHost::CommonListeners common;
    common.onTooltip = [this](const IPlatformElement::TooltipEvent& event) {
        IPlatformElement* const element = this->host->GetMixinHostElement();
        if (!element || !ThingIsHot()) return;
        const auto alive = TmsUtils::GetWeak(this);
        // The conversion takes a rectangle, so the point is wrapped in one of zero size. If the
        // part has shown its own tooltip or was deleted meanwhile, no standard one follows.
        // CMNUIIsToolTipsEnabled is asked only for the standard one.
        if (OnShowTooltip(element->ScreenToClient(CRect(event.point, CSize())).TopLeft()) || !alive) return;
        if (!ThingWantTip() || !CMNUIIsToolTipsEnabled()) return;
        ThingTipInfo info{.rect = GetThingRect()};
        ThingGetTipInfo(info);
        WToolTipController::Instance().ShowElementTip(info.header, info.text, event.point,
                                                      element->ClientToScreen(info.rect));
    };
    host->AttachEventListeners(key, common);

    IMixinHost::RequestListeners requests;
    // A disabled part reports an empty rectangle, which contains no point.
    requests.getMixinRect = [this](CRect& out) { out = enabled ? rect : CRect(); };
    host->AttachRequestListeners(key, requests);
}

WCrossPlatformThing::~WCrossPlatformThing() {
    // Detaches what the constructor attached under this key, because the listeners would otherwise
    // run with a dangling `this`. The empty objects tell by their type which listeners are meant.
    if (!host) return;
    host->DetachEventListeners(key, IMixinHost::EventListeners());
    host->DetachEventListeners(key, IMixinHost::CommonListeners());
    host->DetachRequestListeners(key);
}

void WCrossPlatformThing::HotTrackInvalidate(const CRect& area) {
    if (host) host->InvalidateThing(area);
}

// Buttons

namespace {

constexpr unsigned firstRepeat = 400, nextRepeats = 50;  // milliseconds

// Tests only the length and the hyphens, not the digits between them. A caption of 36 characters
// with hyphens at these four places is thus taken for an icon.
bool IsGuidText(const TmsStringT<wchar_t>& text) {
    return text.GetLength() == 36 && text.GetAt(8) == L'-' && text.GetAt(13) == L'-' &&
           text.GetAt(18) == L'-' && text.GetAt(23) == L'-';
}

// Resizes around the center and rounds to the nearest pixel: a width of 21 at a scale of 1.5 gives
// 31.5 and becomes 32.
CRect Scaled(const CRect& rect, double x, double y) {
    if (x == 1 && y == 1) return rect;
    return Paint::Centered(rect, static_cast<int>(rect.Width() * x + 0.5),
                           static_cast<int>(rect.Height() * y + 0.5));
}

}  // namespace

template <class Thing>
Button<Thing>::Button(IMixinHost* host, Action onClick, bool repeats, StyleId style,
                      const TmsStringT<wchar_t>& content)
    : Button(host, Events{.onClick = std::move(onClick)}, repeats, style, content) {}

template <class Thing>
Button<Thing>::Button(IMixinHost* host, Events events, bool repeats, StyleId style,
                      const TmsStringT<wchar_t>& content)
    : Thing(host), events(std::move(events)), repeats(repeats), style(style) {
    // A GUID names an icon, with or without the prefix, and is stored with it in both cases. Any
    // other text becomes the caption.
    if (content.BeginsWith(L"guid://"))
        icon = content;
    else if (IsGuidText(content))
        icon = L"guid://" + content;
    else
        caption = content;
    repeatTimer.Subscribe(TmsUtils::MakeDelegate<&Button::OnRepeat>(this));
}

template <class Thing>
Button<Thing>::Button(IMixinHost* host, Events events, bool repeats, StyleId style,
                      const Framework::IImageDelayedPtr& image)
    : Button(host, std::move(events), repeats, style, TmsStringT<wchar_t>()) {
    this->image = image;
}

template <class Thing>
void Button<Thing>::SetCaption(const TmsStringT<wchar_t>& text) {
    if (text == caption) return;
    caption = text;
    Repaint();
}
template <class Thing>
void Button<Thing>::SetIcon(const TmsStringT<wchar_t>& newIcon) {
    if (newIcon == icon) return;
    icon = newIcon;
    Repaint();
}
template <class Thing>
void Button<Thing>::SetImage(const Framework::IImageDelayedPtr& newImage) {
    image = newImage;
    Repaint();
}
template <class Thing>
void Button<Thing>::SetFillColor(Framework::Theme::ARGB color) {
    fill = color;
    Repaint();
}
template <class Thing>
void Button<Thing>::SetTextStyle(Font newFont, int newAlignment, int newLayout) {
    font = newFont;
    alignment = newAlignment;
    layout = newLayout;
    Repaint();
}
template <class Thing>
void Button<Thing>::ButtonCheck(bool check) {
    if (check == checked) return;
    checked = check;
    Repaint();
}
template <class Thing>
void Button<Thing>::ButtonSetRect(const CRect& newRect, double x, double y) {
    this->ThingSetScale(x, y);
    this->ThingSetRect(newRect);
}

template <class Thing>
CSize Button<Thing>::GetThingSize() const {
    // Without a caption or a host there is nothing to measure, so the current size is returned.
    // Otherwise the result is the bare extent of the text, without margins or room for an icon.
    if (caption.IsEmpty() || !this->GetHost()) return this->rect.Size();
    return this->GetHost()->MixinHostMetrics().TextExtent(caption,
                                                          font.value_or(Schemes().Style(style).font));
}

template <class Thing>
void Button<Thing>::PaintThing(const Framework::DCXCDC& dc, std::optional<unsigned> rowState) {
    // `rowState` describes the row that contains the button. It decides whether a showOnHot button
    // appears and which effect its icon gets, but it enters the button's own colors only if the
    // style has the row look.
    const unsigned row = rowState.value_or(0);
    constexpr unsigned dropRow = 16;
    if (this->rect.IsRectEmpty() || !this->GetHost()) return;
    if (this->showOnHot && !(row & State_Hot) && !this->ThingIsHot()) return;

    const StyleRecord& record = Schemes().Style(style);
    const bool isRow = record.look == ButtonLook::Row;
    unsigned state = (checked || pressed ? State_Pressed : 0u) | (this->ThingIsHot() ? State_Hot : 0u) |
                     (this->enabled ? 0u : State_Disabled);
    // The drop flag is removed from the state and shown as hot instead: a row state of 16 adds
    // just State_Hot.
    if (isRow) state |= (row & ~dropRow) | (row & dropRow ? State_Hot : 0u);

    const IMetrics& metrics = this->GetHost()->MixinHostMetrics();
    WGlazier painter(metrics);
    const CRect area = Scaled(this->rect, this->scaleX, this->scaleY);
    painter.DrawButton(dc, WGlazier::Button{.colors = record.colors,
                                            .rect = area,
                                            .state = state,
                                            .face = checked ? WGlazier::Face_Check : WGlazier::Face_Normal,
                                            .row = isRow});
    if (fill) {
        CRect swatch = area;
        swatch.DeflateRect(metrics.ScaleH(3), metrics.ScaleV(3));
        painter.FillSolidRect(dc, swatch, *fill);
        painter.FrameRectangle(dc, swatch, metrics.ScaleH(1), SchemeColorAt(Color_FieldBorder));
    }

    using Framework::IImage;
    // Judged by the row's state alone, so an icon in a flat button also gets the Selected effect
    // on a highlighted row. Disabled takes precedence.
    const bool isOnHighlight = ColorsState(row & ~dropRow, false, true) == ButtonColors::Focused;
    const IImage::Effect effect = !this->enabled  ? IImage::Disabled
                                  : isOnHighlight ? IImage::Selected
                                                  : IImage::Plain;
    // The image wins over the icon, which is drawn only while GetIImage() returns null. A caption
    // is painted afterwards in either case.
    if (IImage* const picture = image.GetIImage()) {
        picture->Draw(dc, area, metrics, IImage::Fit, IImage::Picture | effect);
    } else if (!icon.IsEmpty()) {
        // In a frame's caption, icons have the same size whatever the caption's height.
        const bool inCaption = style == Style_CaptionButton;
        const CRect place = inCaption ? Paint::Centered(area, metrics.ScaleH(16), metrics.ScaleV(16)) : area;
        Framework::DrawIcon(dc, icon, place, IImage::Fit, IImage::Icon | effect);
    }
    if (caption.IsEmpty()) return;

    constexpr int growing = 5;
    // In this layout the font grows with the vertical scale by way of the resolution: 96 dpi at a
    // scale of 1.5 gives metrics for 144 dpi.
    const IMetrics& textMetrics =
        layout == growing ? MetricsForDpi(static_cast<int>(metrics.DpiY() * this->scaleY + 0.5)) : metrics;
    const ButtonColors::State look = ColorsState(state, checked, isRow);
    // The style's text color may be illegible on a selected row. `true` lets DrawUIText replace it then.
    WGlazier(textMetrics)
        .DrawUIText(dc, caption, area, font.value_or(record.font),
                    record.colors.Get(look, ButtonColors::Text), alignment, layout, true);
}

template <class Thing>
void Button<Thing>::SetPressed(bool press) {
    // Clearing the state also stops the timer, so each path that releases the button through here
    // ends the repetition. Starting it is left to the callers, which choose different delays.
    if (press == pressed) return;
    pressed = press;
    if (!pressed) repeatTimer.Stop();
    Repaint();
}

template <class Thing>
bool Button<Thing>::OnMouseMove(CPoint point, unsigned) {
    if (!pressed || !events.onDragStart || !IsDrag(pressPoint, point)) return false;
    // The press ends before the drag starts. Without a held press, OnThingHotChanged does not
    // press the button again when the pointer returns, and without `pressed` the release causes no
    // click.
    heldPress = {};
    SetPressed(false);
    Action(events.onDragStart)();  // a copy: the action may delete the button
    return true;
}

template <class Thing>
bool Button<Thing>::OnMouseDown(int button, CPoint point, unsigned) {
    constexpr int left = 1;
    if (button != left) return false;
    pressPoint = point;
    heldPress = HeldPress::Begin();
    SetPressed(true);
    // A repeating button acts at once, again after 400 ms and then every 50 ms. The timer starts
    // before the first action, because that action may delete the button.
    if (!repeats) return true;
    repeatTimer.Start(firstRepeat);
    if (events.onClick) Action(events.onClick)();
    return true;
}

template <class Thing>
bool Button<Thing>::OnMouseUp(int button, CPoint, unsigned) {
    constexpr int left = 1, right = 3;
    if (button == right && events.onRightClick) {
        Action(events.onRightClick)();
        return true;
    }
    // A left release counts only while the button is pressed, so a press that began elsewhere
    // triggers nothing. Repeating buttons have already acted during the press and do not act
    // again.
    if (button != left || !pressed) return false;
    SetPressed(false);
    if (!repeats && events.onClick) Action(events.onClick)();
    return true;
}

template <class Thing>
bool Button<Thing>::OnMouseDoubleClick(int button, CPoint, unsigned) {
    constexpr int left = 1;
    if (button != left || !events.onDoubleClick) return false;
    // With `pressed` cleared, the release that follows the double click does not cause another
    // click.
    SetPressed(false);
    Action(events.onDoubleClick)();
    return true;
}

template <class Thing>
void Button<Thing>::OnThingHotChanged() {
    // If the pointer leaves the button and returns during the same press, the button is pressed again.
    SetPressed(this->ThingIsHot() && heldPress.IsHeld());
    // The timer was stopped when the pointer left. On its return the repetition goes on after 50
    // ms instead of the initial 400 ms.
    if (pressed && repeats) repeatTimer.Start(nextRepeats);
    Repaint();
}

template <class Thing>
bool Button<Thing>::OnShowTooltip(CPoint point) {
    if (!events.onTooltip) return false;
    const auto show = events.onTooltip;
    show(point, this->rect);
    return true;
}

template <class Thing>
void Button<Thing>::OnRepeat() {
    // Each tick arms the next. This comes before the action, so that an action that releases the
    // button still stops the timer, and one that deletes it leaves nothing to do afterwards.
    repeatTimer.Start(nextRepeats);
    if (events.onClick) Action(events.onClick)();
}

// The member templates are defined in this file, so each base class that other files use needs an
// instantiation here.
template class Button<WHotTrackedLikeThing>;
template class Button<WCrossPlatformThing>;

// Glyph buttons

WFontGlyphButton::WFontGlyphButton(IMixinHost* host, std::function<void()> action, bool toggles,
                                   StyleId style, int purpose, double scale)
    : WHotTrackedLikeThing(host),
      action(std::move(action)),
      toggles(toggles),
      style(style),
      purpose(purpose),
      scale(scale) {}

void WFontGlyphButton::SetGlyphPurpose(int newPurpose) {
    if (newPurpose == purpose) return;
    purpose = newPurpose;
    HotTrackInvalidate(rect);
}
void WFontGlyphButton::SetGlyphStyle(StyleId newStyle) {
    style = newStyle;
    HotTrackInvalidate(rect);
}
void WFontGlyphButton::SetChecked(bool check) {
    if (check == checked) return;
    checked = check;
    HotTrackInvalidate(rect);
}

void WFontGlyphButton::PaintThing(const Framework::DCXCDC& dc, std::optional<unsigned>) {
    if (rect.IsRectEmpty() || !GetHost()) return;
    const unsigned state = (pressed || checked ? State_Pressed : 0u) | (ThingIsHot() ? State_Hot : 0u) |
                           (enabled ? 0u : State_Disabled);
    const ButtonColors& colors = Schemes().Style(style).colors;
    WGlazier painter(GetHost()->MixinHostMetrics());
    painter.DrawButton(dc, WGlazier::Button{.colors = colors,
                                            .rect = rect,
                                            .state = state,
                                            .face = checked ? WGlazier::Face_Check : WGlazier::Face_Normal});
    // The glyph fills only 80 percent of the size that `scale` gives. In captions of frames all glyphs have
    // the same size.
    const int side = std::min(rect.Width(), rect.Height());
    int size = style == Style_CaptionButton ? painter.GetMetrics().ScaleH(10)
                                            : static_cast<int>(side * scale * 0.8 + 0.5);
    // With a shorter side of 23 and a scale of 1, the size is first 18, which leaves 5 pixels. It
    // is reduced to 17, with 3 on each side.
    size -= (side - size) % 2;  // equal margins on both sides
    painter.DrawGlyph(dc, Paint::Centered(rect, size, size), purpose,
                      colors.Get(ColorsState(state, checked), ButtonColors::Glyph));
}

bool WFontGlyphButton::OnMouseDown(int button, CPoint, unsigned) {
    if (button != 1) return false;
    heldPress = HeldPress::Begin();
    pressed = true;
    HotTrackInvalidate(rect);
    return true;
}

bool WFontGlyphButton::OnMouseUp(int button, CPoint, unsigned) {
    if (button != 1 || !pressed) return false;
    pressed = false;
    // The new checked state is in place before the action runs, so the action can rely on it.
    // Calling the copy `act` keeps the function itself alive if the button is deleted.
    if (toggles) checked = !checked;
    HotTrackInvalidate(rect);
    if (const auto act = action) act();  // may delete the button
    return true;
}

void WFontGlyphButton::OnThingHotChanged() {
    // Leaving the button releases it without running the action, and returning during the same
    // press makes it pressed again.
    pressed = ThingIsHot() && heldPress.IsHeld();
    HotTrackInvalidate(rect);
}

// The line action becomes the `action` of the base class, and Scroll chooses between it and the
// page action.
WScrollButton::WScrollButton(IMixinHost* host, std::function<void()> pageAction,
                             std::function<void()> lineAction, double scale)
    : WFontGlyphButton(host, std::move(lineAction), false, Style_GlyphButton, Glyph_Back, scale),
      pageAction(std::move(pageAction)) {
    repeatTimer.Subscribe(TmsUtils::MakeDelegate<&WScrollButton::OnRepeat>(this));
}

void WScrollButton::Scroll() {
    // Ctrl is read at each step, so pressing or releasing it during a hold switches between pages
    // and lines at the next step. The high bit of GetKeyState means that the key is down.
    const auto act = GetKeyState(VK_CONTROL) & 0x8000 ? pageAction : action;
    if (act) act();
}

bool WScrollButton::OnMouseDown(int button, CPoint point, unsigned flags) {
    if (!WFontGlyphButton::OnMouseDown(button, point, flags)) return false;
    // The timer starts before the first step, since the action may delete the button.
    repeatTimer.Start(firstRepeat);
    Scroll();
    return true;
}

bool WScrollButton::OnMouseUp(int button, CPoint, unsigned) {
    // The base method is not called, because it would run `action` and scroll one more line after
    // the steps made during the press.
    if (button != 1 || !pressed) return false;
    repeatTimer.Stop();
    pressed = false;
    HotTrackInvalidate(rect);
    return true;
}

void WScrollButton::OnThingHotChanged() {
    // The base method goes first, since it updates `pressed`, which decides about the timer.
    WFontGlyphButton::OnThingHotChanged();
    pressed ? repeatTimer.Start(nextRepeats) : repeatTimer.Stop();
}

void WScrollButton::OnRepeat() {
    repeatTimer.Start(nextRepeats);
    Scroll();
}

}  // namespace Glazier
