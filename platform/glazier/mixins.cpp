/*
 * Runs messages through lists of mixins that may vanish meanwhile, and implements two such mixins.
 * MixinList::WindowProc offers a message to the mixins, then to the window's own handling, then to
 * the mixins again. ForEach carries both passes over the mixins, and its `depth` tells Remove and
 * Clear whether they may shorten the list. Of the two mixins, one notices a new dpi, and the other
 * answers the WM_CTLCOLOR messages with scheme colors and lasting brushes.
 */
#include "platform/glazier/mixins.h"

#include "platform/windows/desktop.h"

#include <algorithm>
#include <utility>

// While a message runs through the list, a removed mixin leaves a null, so that the loop's index stays right.
void MixinList::Remove(IMixin* mixin) {
    if (!depth) {
        std::erase(mixins, mixin);
        return;
    }
    std::ranges::replace(mixins, mixin, nullptr);
}

void MixinList::Clear() {
    if (!depth) return mixins.clear();
    std::ranges::fill(mixins, nullptr);
}

// True: a mixin has handled the message, or this list was destroyed.
template <class F>
bool MixinList::ForEach(F&& visit) {
    // A visit may destroy this list, so `alive` is checked after each one, before any member is
    // used again. `depth` is not restored then, because it no longer exists.
    const auto alive = TmsUtils::GetWeak(this);
    ++depth;
    bool isDone = false;
    // The size is read again in each round, so a mixin added by a visit still gets this message.
    // The index survives a reallocation of the vector, an iterator would not.
    for (size_t i = 0; !isDone && i < mixins.size(); ++i) {
        IMixin* const mixin = mixins[i];
        if (!mixin || mixin->IsMixinDisabled()) continue;
        isDone = visit(*mixin);
        if (!alive) return true;
    }
    // Loops nest when a mixin causes another message. Only the outermost may drop the nulls, since
    // this would shift the positions under the others.
    if (--depth == 0) std::erase(mixins, nullptr);
    return isDone;
}

LRESULT MixinList::WindowProc(UINT message, WPARAM wParam, LPARAM lParam,
                              TmsUtils::function_view<LRESULT()> ownHandling) {
    const auto alive = TmsUtils::GetWeak(this);
    int isHandled = 0;
    LRESULT result = Offer(message, wParam, lParam, isHandled);
    // This also returns if a mixin has destroyed the list, so nothing below touches it then.
    if (isHandled) return result;

    result = ownHandling();
    if (!alive) return result;
    ForEach([&](IMixin& mixin) {
        int handled = 0;
        const LRESULT answer = mixin.MixinWindowProcPost(message, wParam, lParam, handled);
        if (handled) result = answer;
        return handled != 0;
    });
    return result;
}

LRESULT MixinList::Offer(UINT message, WPARAM wParam, LPARAM lParam, int& handled) {
    LRESULT result = 0;
    // If a mixin destroys the list without handling the message, `handled` still becomes 1, and
    // the result is 0.
    handled = ForEach([&](IMixin& mixin) {
        int isHandled = 0;
        const LRESULT answer = mixin.MixinWindowProc(message, wParam, lParam, isHandled);
        if (isHandled) result = answer;
        return isHandled != 0;
    });
    return result;
}

bool MixinList::PreTranslateMessage(MSG* message) {
    return ForEach([&](IMixin& mixin) { return mixin.MixinPreTranslateMessage(message) != 0; });
}

namespace Glazier {

void IMixinHost::InvalidateThing(const CRect& area) {
    if (area.IsRectEmpty()) return;
    if (Framework::UI::IPlatformElement* const element = GetMixinHostElement())
        return element->Invalidate(area, false);
    if (CWnd* const window = GetMixinHostCWnd(); window && window->GetSafeHwnd())
        window->InvalidateRect(&area, FALSE);
}

const IMixinHost::EventListeners& WindowMixinHost::RootEventHandlers() {
    static auto* const handlers = new EventListeners;
    return *handlers;
}

const IMixinHost::CommonListeners& WindowMixinHost::CommonEventHandlers() {
    static auto* const handlers = new CommonListeners{.onTooltip = [](const auto&) {}};
    return *handlers;
}

// The window gets no message about a new dpi. So this compares the dpi at messages that follow such a change,
// for instance WM_PAINT after a move to another monitor.
LRESULT WLegacyPanelHelper::MixinWindowProc(UINT message, WPARAM, LPARAM, int&) {
    const bool mayFollowNewDpi = message == WM_WINDOWPOSCHANGED || message == WM_SETFONT ||
                                 message == WM_DISPLAYCHANGE || message == WM_PAINT;
    if (!mayFollowNewDpi || !AfxSafeHwnd(window)) return 0;
    // The new dpi is stored before the callbacks run. If they cause another WM_SETFONT or
    // WM_PAINT, it finds no difference and does not start them again.
    const int now = Metrics(window).DpiX(), former = std::exchange(dpi, now);
    // The first check only records the dpi: going from 0 to 144 calls nothing, from 96 to 144
    // calls both functions.
    if (!former || former == now) return 0;
    OnScalingChanging();
    OnScalingChanged();
    return 0;
}

// Colors of controls

namespace {

constexpr int ColorOf(int type) {
    switch (type) {
        case WControlColorsMixin::Page:
            return Color_Page;
        case WControlColorsMixin::Shadowed:
            return Color_Shadowed;
        case WControlColorsMixin::Tooltip:
            return Color_Tooltip;
        default:
            return Color_Base;
    }
}

// One brush for each color that was ever shown. Never deleted, because the receivers of a brush may keep it.
HBRUSH BrushOf(COLORREF color) {
    static auto* const brushes = new std::map<COLORREF, HBRUSH>;
    HBRUSH& brush = (*brushes)[color];
    if (!brush) brush = CreateSolidBrush(color);
    return brush;
}

}  // namespace

COLORREF WControlColorsMixin::GetTextColor() const { return SchemeColorAt(Color_Text).ToColorRef(); }

COLORREF WControlColorsMixin::GetBackgroundColor() const {
    // The other window may in turn ask a source of its own, so sources must not form a circle.
    // Without a live source window, ColorOf gives the base color.
    if (type == Source && source && source->GetSafeHwnd()) return GetWindowCtlColor(source, WM_CTLCOLORDLG);
    return SchemeColorAt(static_cast<unsigned>(ColorOf(type))).ToColorRef();
}

LRESULT WControlColorsMixin::MixinWindowProc(UINT message, WPARAM wParam, LPARAM, int& handled) {
    if (message < WM_CTLCOLORMSGBOX || message > WM_CTLCOLORSTATIC) return 0;
    handled = 1;
    const HDC dc = reinterpret_cast<HDC>(wParam);
    SetTextColor(dc, GetTextColor());
    // Read-only and disabled edit fields send WM_CTLCOLORSTATIC, too, so they come here and do not
    // get the field color.
    if (message == WM_CTLCOLORSTATIC || message == WM_CTLCOLORBTN) {  // these controls are transparent
        SetBkMode(dc, TRANSPARENT);
        return reinterpret_cast<LRESULT>(GetStockObject(NULL_BRUSH));
    }
    const bool isField = message == WM_CTLCOLOREDIT || message == WM_CTLCOLORLISTBOX;
    const COLORREF color = isField ? SchemeColorAt(Color_Field).ToColorRef() : GetBackgroundColor();
    SetBkColor(dc, color);
    return reinterpret_cast<LRESULT>(BrushOf(color));
}

COLORREF WControlColorsMixin::GetWindowCtlColor(CWnd* window, UINT message) {
    const COLORREF standard = SchemeColorAt(Color_Base).ToColorRef();
    if (!window || !window->GetSafeHwnd()) return standard;
    // A handler may change the colors of the DC it gets, so it gets a temporary one. Only the
    // returned brush counts, and it still belongs to the window that answered.
    const HDC dc = CreateCompatibleDC(nullptr);
    const LRESULT brush = window->SendMessage(message, reinterpret_cast<WPARAM>(dc),
                                              reinterpret_cast<LPARAM>(window->GetSafeHwnd()));
    DeleteDC(dc);
    LOGBRUSH record;
    // A hollow or patterned brush has no single color. An example is the NULL_BRUSH with which
    // MixinWindowProc answers WM_CTLCOLORSTATIC.
    if (!brush || !GetObjectW(reinterpret_cast<HGDIOBJ>(brush), sizeof(record), &record) ||
        record.lbStyle != BS_SOLID)
        return standard;
    return record.lbColor;
}

}  // namespace Glazier
