/*
 * Turns addresses into painted pages and window messages into scrolling, clicks and navigation.
 * Links and the program enter through NavigateTo, which asks the owner before Open loads the text,
 * builds a new Page and lays it out; Refresh goes to Open directly. The Page must be laid out
 * before its heights, hit tests and painting mean anything, so Relayout follows each change of
 * page, size, zoom or colors. Owner callbacks may destroy the window or open another page, so code
 * that runs after them first checks an Alive object, and sometimes the page too.
 */
#include "platform/pages/page-view.h"

#include "platform/comctl/looks.h"
#include "platform/drawing/dc.h"
#include "platform/drawing/pixels.h"
#include "platform/glazier/services.h"
#include "platform/glazier/theme.h"
#include "platform/host/printing.h"
#include "platform/kernel/files.h"
#include "platform/kernel/text.h"
#include "platform/pages.h"
#include "platform/resources.h"
#include "platform/utils/services.h"
#include "platform/windows/scroll-target.h"
#include "platform/windows/wheel.h"

#include <algorithm>
#include <utility>

namespace TmsBrowser {
namespace {

// Open posts this to its own window, and WindowProc answers it with NotifyLoaded.
constexpr UINT WM_COMPLETE = WM_USER + 1;

Loader& TheLoader() {
    static Loader loader;
    return loader;
}

// A refused or failed load gives an empty text, so the view then shows an empty page rather than
// an error.
std::string Load(const std::wstring& address) {
    if (address.empty() || SchemeOf(address) == L"about") return {};
    const std::wstring target = WithoutFragment(address);
    if (IsWeb(address)) {
        const Loader loader = TmsUtl::IsUserAllowedToUseInternet() ? TheLoader() : nullptr;
        return loader ? loader(target).value_or(std::string()) : std::string();
    }
    return TmsKernel::ReadFile(PathOfAddress(target)).value_or(std::string());
}

// Shares the page because `node` is a bare pointer into its tree. The owner may thus keep an
// element after the view has opened another page.
class TreeElement : public PageElement {
public:
    TreeElement(std::shared_ptr<Page> page, xmlNode* node) : page(std::move(page)), node(node) {}
    std::string GetOuterHtml() override { return page->GetOuterHtml(node); }
    std::shared_ptr<PageElement> GetParent() override {
        // The parent of the topmost element is the document node, which is not an element, so the
        // chain of parents ends there with null.
        const bool isElement = node->parent && node->parent->type == XML_ELEMENT_NODE;
        return isElement ? std::make_shared<TreeElement>(page, node->parent) : nullptr;
    }

private:
    std::shared_ptr<Page> page;
    xmlNode* node;
};

class TreeDocument : public PageDocument {
public:
    explicit TreeDocument(std::shared_ptr<Page> page) : page(std::move(page)) {}
    std::shared_ptr<PageElement> GetBody() override {
        xmlNode* const body = page->GetBody();
        return body ? std::make_shared<TreeElement>(page, body) : nullptr;
    }

private:
    std::shared_ptr<Page> page;
};

ScriptHook& TheScriptHook() {
    static ScriptHook hook;
    return hook;
}

}  // namespace

void SetScriptHook(ScriptHook hook) { TheScriptHook() = std::move(hook); }
void SetLoader(Loader loader) { TheLoader() = std::move(loader); }

PageView::~PageView() {
    // Drops the callbacks first, so that messages sent while the window is being destroyed no
    // longer reach the owner.
    owner = {};
    if (m_hWnd) DestroyWindow();
}

// Navigation

void PageView::NavigateTo(const std::wstring& address, bool byLink) {
    if (byLink && IsFile(address) && IsWeb(page->GetAddress())) return;  // a page from the web reads no files
    // Following a link counts as a request by the user. A call by the program counts as requested
    // only if the page is not foreign. After a refusal the window may be gone, so nothing here may
    // touch members.
    if (!(byLink ? MayNavigate(address, true, true) : MayNavigate(address))) return;
    // If the shown page is empty, the new one takes its place in the history.
    if (place >= 0 && history[static_cast<size_t>(place)].empty()) --place;
    // With history {""} and place 0, place has become -1, so the address is opened at 0 and
    // replaces the empty entry.
    Open(address, place + 1);
}

void PageView::Refresh() {
    // Open changes the history only for the place after the current one, so this reference into it
    // stays valid during a reload.
    if (place >= 0) Open(history[static_cast<size_t>(place)], place);
}

bool PageView::CanGo(int steps) const {
    return place + steps >= 0 && place + steps < static_cast<int>(history.size());
}

void PageView::Go(int steps) {
    if (!CanGo(steps)) return;
    const int target = place + steps;
    // A copy, since the owner's callback in MayNavigate may change the history.
    const std::wstring address = history[static_cast<size_t>(target)];
    if (MayNavigate(address)) Open(address, target);
}

void PageView::Open(const std::wstring& address, int newPlace) {
    // Must be computed before `place` changes. Opening the address that already comes next keeps
    // the forward entries: from A in {A, B, C}, B leaves the list as it is, while D turns it into
    // {A, D}.
    const bool isNew =
        newPlace == place + 1 && (!CanGo(1) || history[static_cast<size_t>(newPlace)] != address);
    const bool isReload = newPlace == place;
    if (isNew) {
        history.resize(static_cast<size_t>(newPlace));
        history.push_back(address);
    }
    place = newPlace;
    page = std::make_shared<Page>(address, Load(address));
    document = std::make_shared<TreeDocument>(page);
    // The element belongs to the former page, which may just have been freed.
    pressed = nullptr;
    if (!isReload) scroll = 0;
    Relayout();
    if (const size_t mark = WithoutFragment(address).size(); mark < address.size() && !isReload)
        if (xmlNode* const target = page->FindElement(TmsPlatform::ToUtf8(address.substr(mark + 1))))
            if (const int top = page->GetTop(target); top >= 0) ScrollTo(top);
    // Posts the message, since the owner may ask for another page in its callbacks.
    if (!std::exchange(isCompleting, true)) PostMessage(WM_COMPLETE);
}

void PageView::NotifyLoaded() {
    // Several pages opened before the message arrives cause one notification, for the last of
    // them. Clearing the flag before the callbacks lets a page opened by them post its own
    // message.
    if (!std::exchange(isCompleting, false) || !page) return;
    const Alive alive(this);
    const std::wstring address = page->GetAddress();
    // Copies the callbacks, since one of them may destroy this window and `owner` with it while it
    // is still running.
    const Owner callbacks = owner;
    if (callbacks.onNavigated) callbacks.onNavigated(address);
    if (alive && callbacks.onHistoryChanged) callbacks.onHistoryChanged();
    if (alive && callbacks.onCompleted) callbacks.onCompleted(address);
}

// Appearance

void PageView::SetZoom(int percent) {
    // Limits the zoom, so 5 becomes 10 and 2000 becomes 1000, and skips the layout if the zoom
    // already equals the request.
    if (std::exchange(zoom, std::clamp(percent, 10, 1000)) != percent) Relayout();
}

void PageView::Relayout() {
    if (!m_hWnd || !page) return;
    const std::string styles = owner.getStyles ? owner.getStyles() : std::string();
    const SkColor text = Glazier::SchemeColorAt(Glazier::Color_Text).ToSkColor(),
                  link = Glazier::SchemeColorAt(Glazier::Color_Link).ToSkColor();
    CRect client;
    // Lays the page out twice, because the first pass may show a scroll bar, which takes a part of the width.
    for (int pass = 0; pass < 2; ++pass) {
        GetClientRect(client);
        page->Layout(client.Width(), zoom / 100.0, text, link, styles);
        // The range includes its last value, hence the -1: a page of 500 pixels in a window of 500
        // gets the range 0 to 499 and needs no scroll bar.
        const SCROLLINFO info{.fMask = SIF_RANGE | SIF_PAGE,
                              .nMax = std::max(page->GetHeight() - 1, 0),
                              .nPage = static_cast<UINT>(std::max(client.Height(), 1))};
        ::SetScrollInfo(m_hWnd, SB_VERT, &info, TRUE);
    }
    // The new layout may be shorter. At height 1000 in a window of 400, the largest position is
    // 600.
    scroll = std::clamp(scroll, 0, std::max(page->GetHeight() - client.Height(), 0));
    ::SetScrollPos(m_hWnd, SB_VERT, scroll, TRUE);
    Invalidate(FALSE);
}

void PageView::Paint() {
    // Created before any return, because it marks the window as painted; otherwise Windows would
    // keep sending WM_PAINT.
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    SkCanvas* const canvas = TmsDrawing::GetCanvas(dc);
    if (!canvas) return;
    const SkColor standard = Glazier::SchemeColorAt(Glazier::Color_Field).ToSkColor();
    SkPaint paint;
    paint.setColor(page ? page->GetBackground(standard) : standard);
    canvas->drawRect(SkRect::MakeWH(static_cast<float>(client.Width()), static_cast<float>(client.Height())),
                     paint);
    if (page) page->Paint(*canvas, scroll, client.Height());
    TmsControls::PaintFocusRing(m_hWnd, dc);
}

void PageView::ScrollTo(int position) {
    CRect client;
    GetClientRect(client);
    position = std::clamp(position, 0, std::max((page ? page->GetHeight() : 0) - client.Height(), 0));
    if (std::exchange(scroll, position) == position) return;
    ::SetScrollPos(m_hWnd, SB_VERT, scroll, TRUE);
    Invalidate(FALSE);
}

void PageView::OnScroll(int code) {
    CRect client;
    GetClientRect(client);
    // A line is 40 pixels at 100 percent. Scrolling by a page leaves one line of the former view
    // visible, 360 of 400 pixels, but moves by at least a line in a very low window.
    const int line = 40 * zoom / 100;
    ScrollTo(GetScrollTarget(m_hWnd, SB_VERT, code, scroll, line, std::max(client.Height() - line, line)));
}

bool PageView::OnKey(UINT key) {
    switch (key) {
        case VK_UP:
            return OnScroll(SB_LINEUP), true;
        case VK_DOWN:
            return OnScroll(SB_LINEDOWN), true;
        case VK_PRIOR:
            return OnScroll(SB_PAGEUP), true;
        case VK_SPACE:
        case VK_NEXT:
            return OnScroll(SB_PAGEDOWN), true;
        case VK_HOME:
            return OnScroll(SB_TOP), true;
        case VK_END:
            return OnScroll(SB_BOTTOM), true;
        case VK_BACK:
            return Go(-1), true;
        default:
            return false;
    }
}

bool PageView::HandleKey(MSG& message) {
    return message.message == WM_KEYDOWN && OnKey(static_cast<UINT>(message.wParam));
}

void PageView::Print() {
    const Alive alive(this);
    const std::unique_ptr<PrintJob> job = page ? PrintJob::Ask(this, page->GetAddress()) : nullptr;
    if (!job || !alive) return;
    const CSize size = job->GetPageSize();
    // Reuses the shown page with the printer's scale, such as 3.125 at 300 dpi, and without the
    // owner's styles. Relayout must restore the screen layout afterwards.
    page->Layout(size.cx, job->GetDpi() / 96.0, SK_ColorBLACK, SK_ColorBLUE, {});
    // Ends only if FindPageBreak returns a position below `top` each time.
    for (int top = 0, next = 0; top < page->GetHeight(); top = next) {
        next = page->FindPageBreak(top, size.cy);
        SkBitmap picture = TmsDrawing::MakePixels(size.cx, size.cy);
        SkCanvas canvas(picture);
        canvas.clear(SK_ColorWHITE);
        // A break may come before the end of the sheet. Clipping leaves the rest white, so that
        // content of the next sheet is not printed twice.
        canvas.clipRect(SkRect::MakeIWH(size.cx, next - top));
        page->Paint(canvas, top, next - top);
        job->Add(picture);
    }
    Relayout();
    job->Finish();
}

void PageView::RunScript(const std::wstring& code, const std::wstring& language) {
    const ScriptHook hook = TheScriptHook();
    if (!hook) return;
    // The temporary pointer from GetExternal holds the object until the hook returns. It is null
    // for foreign pages.
    hook(code, language, GetExternal().get());
}

// Clicks, context menu and window messages

void PageView::OnClick(xmlNode* element, bool isDoubleClick) {
    const Alive alive(this);
    // Keeps the tree of `element` alive if a callback opens another page, and lets the code below
    // notice that; the link is then not followed.
    const std::shared_ptr<Page> shown = page;
    const auto onClick = owner.onClick;
    // The second click of a double click is reported twice, first as a click and then as a double
    // click.
    for (const bool isDouble : {false, true})
        if (onClick && (isDoubleClick || !isDouble) && alive && page == shown)
            onClick(std::make_shared<TreeElement>(page, element), isDouble);
    if (!alive || page != shown) return;
    if (xmlNode* const link = Page::LinkOf(element))
        NavigateTo(shown->Resolve(GetAttribute(link, "href")), true);
}

void PageView::ShowMenu(CPoint screen) {
    const Alive alive(this);
    if (screen == CPoint(-1, -1)) ClientToScreen(&screen);  // the menu was opened by a key
    if (ShowsOwnersMenu(screen) || !alive) return;
    // Starts at 1, because TrackPopupMenu returns 0 if the user closes the menu without a choice.
    enum : UINT { Back = 1, Forward, Reload };
    CMenu menu;
    menu.CreatePopupMenu();
    const auto add = [&](UINT id, const wchar_t* caption, bool isOn) {
        AppendMenuW(menu.m_hMenu, isOn ? MF_STRING : MF_STRING | MF_GRAYED, id,
                    Framework::Resources::GetString(caption).c_str());
    };
    add(Back, L"tmsfrmwk_page_back", CanGo(-1));
    add(Forward, L"tmsfrmwk_page_forward", CanGo(1));
    add(Reload, L"tmsfrmwk_page_refresh", true);
    const BOOL chosen = ::TrackPopupMenu(menu.m_hMenu, TPM_RETURNCMD, screen.x, screen.y, 0, m_hWnd, nullptr);
    // The menu runs its own message loop, in which the window may have been destroyed.
    if (!alive) return;
    if (chosen == Back) Go(-1);
    if (chosen == Forward) Go(1);
    if (chosen == Reload) Refresh();
}

LRESULT PageView::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    // Only meaningful for the mouse button messages, whose lParam holds client coordinates.
    const CPoint inPage = CPoint(lParam) + CPoint(0, scroll);
    switch (message) {
        case WM_COMPLETE:
            NotifyLoaded();
            return 0;
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS | DLGC_WANTCHARS;
        case WM_ERASEBKGND:
            // Paint fills the whole client area, so erasing it before would only cause flicker.
            return 1;
        case WM_PAINT:
            Paint();
            return 0;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            // Paint draws the focus ring, which has to appear or vanish now.
            Invalidate(FALSE);
            break;
        case WM_SIZE:
        case Glazier::WM_COLORSCHEMECHANGED:
            Relayout();
            return 0;
        case WM_VSCROLL:
            OnScroll(LOWORD(wParam));
            return 0;
        case WM_MOUSEWHEEL:
            ScrollTo(scroll - TmsWindows::CountWheelSteps(wheelRemainder, GET_WHEEL_DELTA_WPARAM(wParam),
                                                          120 * zoom / 100));
            return 0;
        case WM_KEYDOWN:
            if (OnKey(static_cast<UINT>(wParam))) return 0;
            break;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: {
            // SetFocus sends messages at once, and their handlers may destroy the window.
            const Alive alive(this);
            if (::GetFocus() != m_hWnd) SetFocus();
            if (!alive || !page) return 0;
            pressed = page->HitTest(inPage);
            // Windows sends the double-click message in place of the second button-down, so both
            // must set `pressed`.
            isDoublePress = message == WM_LBUTTONDBLCLK;
            return 0;
        }
        case WM_LBUTTONUP:
            // Counts as a click only if the button is released over the element where it was
            // pressed. `pressed` is cleared before OnClick runs, as that may destroy the window.
            if (page && pressed && page->HitTest(inPage) == pressed)
                OnClick(std::exchange(pressed, nullptr), isDoublePress);
            return 0;
        case WM_CONTEXTMENU:
            ShowMenu(CPoint(lParam));
            return 0;
        case WM_SETCURSOR: {
            // This message carries no position, so it is asked for and converted to page
            // coordinates here.
            CPoint pointer;
            GetCursorPos(&pointer);
            ScreenToClient(&pointer);
            if (!page || !Page::LinkOf(page->HitTest(pointer + CPoint(0, scroll)))) break;
            SetCursor(LoadCursorW(nullptr, IDC_HAND));
            return TRUE;
        }
        default:
            break;
    }
    return CWnd::WindowProc(message, wParam, lParam);
}

}  // namespace TmsBrowser
