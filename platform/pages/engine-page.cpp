#include "platform/pages/engine-page.h"

#include "platform/comctl/edit.h"
#include "platform/comctl/looks.h"
#include "platform/drawing/dc.h"
#include "platform/drawing/skia-version.h"
#include "platform/glazier/theme.h"
#include "platform/host.h"
#include "platform/kernel/shell.h"
#include "platform/kernel/text.h"
#include "platform/pages.h"
#include "platform/pages/engine-link.h"
#include "platform/pages/page-menu.h"
#include "platform/pages/page-printer.h"
#include "platform/pages/page-scripts.h"
#include "platform/resources.h"
#include "platform/resources/texts.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/utils/services.h"
#include "platform/windows/desktop.h"
#include "platform/windows/visibility.h"

#include <unistd.h>

#include <charconv>
#include <cstring>
#include <filesystem>
#include <sstream>

namespace TmsBrowser {
namespace {

constexpr UINT copyTimeout = 10'000;

// Limits how many foreign pages (see Owner::isForeign) start without a click of the user: each has a process
// of its own, and an imported workspace may contain any number of them.
constexpr int maxForeignPages = 8;
int foreignPages = 0;

using Framework::Resources;
using TmsPlatform::FromUtf8;
using TmsPlatform::ToUtf8;
std::wstring ToWide(const std::string& text) { return FromUtf8(text).ToStdString(); }

// Converts the address for the engine. `requestedAddress` may also be a path.
std::string ToAddress(const std::wstring& requestedAddress) {
    if (requestedAddress.empty()) return "about:blank";
    if (!SchemeOf(requestedAddress).empty()) return ToUtf8(requestedAddress);
    const std::wstring file = WithoutFragment(requestedAddress);
    return ToUtf8(
        (SystemIO::URL::FromFilePath(file) + TmsStringT<wchar_t>(requestedAddress.substr(file.size())))
            .AsView());
}
std::string RemoveFragment(const std::string& address) { return address.substr(0, address.find('#')); }

// Addresses of untrusted pages that were reported to the program. If the program requests such an address
// later, even in another window, the page must stay untrusted.
std::set<std::string>& GetUntrustedAddresses() {
    static std::set<std::string> addresses;
    return addresses;
}

// An element of a page, identified by its path from the root: the index of the child at each level.
class EngineElement : public PageElement {
public:
    using Page = std::weak_ptr<EnginePage* const>;  // valid while the page is shown

    EngineElement(Page page, std::vector<int> path, std::string html = {})
        : page(std::move(page)), path(std::move(path)), html(std::move(html)) {}

    std::string GetOuterHtml() override {
        if (!html.empty()) return html;
        std::string expression = "document.documentElement";
        for (const int step : path) expression += ".children[" + std::to_string(step) + "]";
        const auto open = page.lock();
        return open ? (*open)->Evaluate(expression + ".outerHTML").value_or("") : "";
    }
    std::shared_ptr<PageElement> GetParent() override {
        if (path.empty()) return nullptr;
        return std::make_shared<EngineElement>(page, std::vector(path.begin(), path.end() - 1));
    }

private:
    const Page page;
    const std::vector<int> path;
    const std::string html;  // HTML of the element when it was clicked; empty: GetOuterHtml asks the page
};

class EngineDocument : public PageDocument {
public:
    explicit EngineDocument(EnginePage* page) : page(std::make_shared<EnginePage* const>(page)) {}
    std::shared_ptr<PageElement> GetBody() override {
        const std::string index =
            page ? (*page)
                       ->Evaluate("[...document.documentElement.children].indexOf(document.body)")
                       .value_or("")
                 : "";
        int step = -1;
        std::from_chars(index.data(), index.data() + index.size(), step);
        return step < 0 ? nullptr : std::make_shared<EngineElement>(page, std::vector{step});
    }
    EngineElement::Page GetPage() const { return page; }
    void Close() { page.reset(); }

private:
    std::shared_ptr<EnginePage* const> page;
};

EngineDocument& Of(const std::shared_ptr<PageDocument>& document) {
    return static_cast<EngineDocument&>(*document);
}

void PaintNotice(CWnd& window, CDC& dc, const TmsStringT<wchar_t>& text) {
    CRect client;
    window.GetClientRect(client);
    TmsControls::Fill(dc, client, TmsControls::FieldColor());
    const HFONT font = TmsControls::DefaultFont(window.m_hWnd);
    client.DeflateRect(TmsControls::LineHeight(font) / 2, 0);
    CRect place = client;
    const HGDIOBJ former = SelectObject(dc, font);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(TmsControls::SchemeColorRef(Glazier::Color_Text));
    DrawTextW(dc, text.c_str(), text.GetLength(), &place,
              DT_CENTER | DT_WORDBREAK | DT_NOPREFIX | DT_CALCRECT);
    place =
        CRect(client.left, std::max((client.Height() - place.Height()) / 2, 0), client.right, client.bottom);
    DrawTextW(dc, text.c_str(), text.GetLength(), &place, DT_CENTER | DT_WORDBREAK | DT_NOPREFIX);
    SelectObject(dc, former);
}

// Copies the rows that differ. Returns the first of them and the row after the last; first >= end: none.
std::pair<int, int> CopyRows(const SkBitmap& from, SkBitmap& to) {
    int first = from.height(), last = -1;
    const size_t size = static_cast<size_t>(from.width()) * 4;
    for (int y = 0; y < from.height(); ++y) {
        if (!std::memcmp(to.getAddr32(0, y), from.getAddr32(0, y), size)) continue;
        std::memcpy(to.getAddr32(0, y), from.getAddr32(0, y), size);
        first = std::min(first, y);
        last = y;
    }
    return {first, last + 1};
}

}  // namespace

EnginePage::~EnginePage() {
    owner = {};
    Close();
    if (m_hWnd) DestroyWindow();
}

// Destroys the page and disconnects its document and scripts.
void EnginePage::Close() {
    PrintPendingCopy();
    if (document) Of(document).Close();
    if (bridge) bridge->Close();
    page.reset();
    pendingWork.reset();
    if (std::exchange(isCounted, false)) --foreignPages;
}

bool EnginePage::CreateIn(CWnd& parent, const CRect& rect) {
    if (!PageWindow::CreateIn(parent, rect)) return false;
    drags.Register(this);
    TmsWindows::WatchVisibility(m_hWnd);
    pendingWork.emplace();  // makes the simulated desktop of the tests wait for the engine
    EngineLink::Get().Open(*this, [this](IEngine* opened) { OnEngineOpened(opened); });
    return true;
}

void EnginePage::OnEngineOpened(IEngine* opened) {
    if (!opened) {
        pendingWork.reset();
        const auto replace = owner.onUnusable;
        return replace();
    }
    engine = opened;
    isAddressRequested ? CreatePage() : void(PostMessage(WM_CREATEPAGE));
}

bool EnginePage::MayCreatePage() const { return !IsForeign() || foreignPages < maxForeignPages; }

void EnginePage::CreatePage() {
    if (page || !engine || !m_hWnd) return;
    if (!MayCreatePage() && !questions.HasUserInput()) {
        pendingWork.reset();
        return Invalidate(FALSE);
    }
    isCounted = IsForeign();
    foreignPages += isCounted;
    page = engine->MakePage(*this);
    bridge = std::make_shared<PageBridge>(
        *engine, *page, [this] { return GetExternal(); }, [this] { GetPageToChange(); });
    CRect client;
    GetClientRect(client);
    page->SetSize(client.Size());
    page->SetZoom(zoom / 100.0);
    page->SetState(isVisible, hasFocus);
    UpdateStyles();
    Invalidate(FALSE);
    UpdatePendingWork();
    if (isAddressRequested) Navigate(requestedAddress);
}

// Navigation

void EnginePage::Navigate(const std::wstring& address) {
    requestedAddress = address;
    isAddressRequested = true;
    if (!page) return CreatePage();                 // navigates when the page is created
    if (address.empty() && shownAddress.empty()) {  // loading it would add an empty page to the history
        PostMessage(WM_REPORTEMPTYPAGE);
        return;
    }
    const Alive alive(this);
    if (!PageWindow::MayNavigate(address) || !alive) return;
    engine->AllowInternet(TmsUtl::IsUserAllowedToUseInternet());
    programAddress = PrepareNavigation().Load(ToAddress(address), !IsForeign());
    const std::string withoutFragment = RemoveFragment(programAddress);
    if (!GetUntrustedAddresses().contains(withoutFragment)) programAddresses.insert(withoutFragment);
}

void EnginePage::Refresh() {
    if (!page) return;
    if (shownAddress.empty()) return requestedAddress.empty() ? void() : Navigate(requestedAddress);
    engine->AllowInternet(TmsUtl::IsUserAllowedToUseInternet());
    PrepareNavigation().Reload();
}

void EnginePage::Go(int steps) {
    const auto target = page ? page->GetHistoryAddress(steps) : std::nullopt;
    const Alive alive(this);
    if (target && PageWindow::MayNavigate(ToOwnerAddress(*target)) && alive) PrepareNavigation().Go(steps);
}

// Must be called before the program makes the page navigate. If the user has chosen to see no more dialogs of
// the page, ends the page's process: a script may still be opening dialogs in an endless loop, and the page
// would then not react to the navigation.
IEnginePage& EnginePage::PrepareNavigation() {
    visits = 0;
    if (questions.OnLeave()) page->Kill();
    return GetPageToChange();
}

bool EnginePage::MayNavigate(const std::string& address, Cause cause, bool byUser) {
    engine->AllowInternet(TmsUtl::IsUserAllowedToUseInternet());
    const std::wstring name = ToOwnerAddress(address);
    if (!PageWindow::MayNavigate(name, cause != Cause::Program, byUser)) return false;
    if (TmsUtl::IsUserAllowedToUseInternet() || !SystemIO::URL::IsWebAddress(name)) return true;
    // Cancels the navigation: without permission for the internet, the web page would not load, and the
    // present page would be lost.
    if (!questions.IsSilent()) TmsComponent::MessageMgr::ShowMessage(Resources::GetString(kOfflineText));
    return false;
}

// Returns whether the page may use the program's object `external`. Foreign pages may not. Files that were
// installed with the program may. Any other page may only if its address is in `programAddresses` and does
// not begin with "http:", because others could change an unencrypted page during its transfer.
bool EnginePage::IsTrusted(const std::string& address) const {
    if (IsForeign()) return false;
    const std::wstring scheme = SchemeOf(ToWide(address));
    if (scheme == L"file" && IsInstalled(ToWide(address))) return true;
    return scheme != L"http" && programAddresses.contains(RemoveFragment(address));
}

// Remembers the address of an untrusted page, because the program is notified of this address and may request
// it later. The page must then stay untrusted, although pages that the program requests are usually trusted.
// Addresses of foreign pages (see Owner::isForeign) need not be remembered: the program never gets them.
void EnginePage::RememberUntrustedAddress(const std::string& address) const {
    if (!IsForeign()) GetUntrustedAddresses().insert(RemoveFragment(address));
}

void EnginePage::OnStarted(const std::string& address) {
    staysLight = false;
    UpdateStyles();
    const std::string scheme = std::string(schemeScript) + (IsDark() ? "(true);" : "(false);");
    page->SetScripts("globalThis.printQuestion = " + Quote(printQuestion) + ";" + watcherScript,
                     std::string(printScript) + transferScript + scheme,
                     owner.getExternal && IsTrusted(address) ? bridge->GetScript() : "");
}

std::wstring EnginePage::ToOwnerAddress(const std::string& address) const {
    return address == programAddress ? requestedAddress : ToWide(address);
}

void EnginePage::OnCommitted(const std::string& address) {
    if (RemoveFragment(std::exchange(shownAddress, address)) != RemoveFragment(address))
        questions.OnOtherPage();
    hasProcessEnded = isAwaitingPainting = hasChanged = canUndo = canRedo = false;
    ++visits;
    pointer.ClearTip();
    lateAnswer.reset();
    reactionAwaitedSince.reset();
    if (document) Of(document).Close();
    document = std::make_shared<EngineDocument>(this);
    isPageTrusted = IsTrusted(address);
    if (!isPageTrusted) RememberUntrustedAddress(address);
    bridge->Reset(isPageTrusted);
    const bool wasEditable = std::exchange(isEditable, false);
    const Alive alive(this);
    NotifyNavigated(ToOwnerAddress(address));
    if (alive && page && wasEditable && !isEditable) page->SetEditable(false);
}

void EnginePage::NotifyNavigated(const std::wstring& address) {
    const Alive alive(this);
    const Owner callbacks = owner;
    if (callbacks.onNavigated) callbacks.onNavigated(address);
    if (alive && callbacks.onHistoryChanged) callbacks.onHistoryChanged();
}

void EnginePage::OnMovedWithinPage(const std::string& address) {
    if (address.empty() || std::exchange(shownAddress, address) == address) return;
    if (!isPageTrusted && !IsTrusted(address)) RememberUntrustedAddress(address);
    NotifyNavigated(ToOwnerAddress(address));
}

// Lets the desktop open the file as a document. Programs are never run.
void EnginePage::OnUnsupportedFile(const std::string& address) {
    const std::wstring target = PathOfAddress(ToWide(address));
    if (IsFile(target) && access(TmsKernel::NativePath(target).c_str(), X_OK) == 0) return;
    ShellExecuteW(m_hWnd, nullptr, target.c_str(), nullptr, nullptr, SW_SHOWNORMAL);
}

void EnginePage::OnLoaded() {
    const Alive alive(this);
    const auto onCompleted = owner.onCompleted;
    if (onCompleted) onCompleted(ToOwnerAddress(shownAddress));
    if (!alive || !page) return;
    const auto place = pointer.GetPosition();
    // Tells the new page where the pointer is, even if it does not move.
    if (place) page->MovePointer(*place, 0, HeldModifiers());
    CheckReadability();
    GetPageToChange();
    if (std::exchange(printsWhenLoaded, false)) Print();
}

void EnginePage::OnProcessEnded() {
    bridge->Reset(false);
    hasProcessEnded = true;
    reactionAwaitedSince.reset();
    isAwaitingPainting = hasChanged = false;
    questions.DiscardDialog();
    picture.reset();
    Invalidate(FALSE);
    UpdatePendingWork();
}

// The document

// Measures how long the page has not reacted. GetRemainingTimeout shortens later waits by that time, because
// waiting for a page that hangs blocks all windows.
void EnginePage::MeasureResponseTime(int rounds) {
    if (!HasPage() || questions.IsOpen() || reactionAwaitedSince) return;
    reactionAwaitedSince = Clock::now();
    page->Run("return ''", IEnginePage::World::Watcher, [this, rounds](const std::optional<std::string>&) {
        reactionAwaitedSince.reset();
        if (rounds > 1) MeasureResponseTime(rounds - 1);
    });
}
// Measures the response time from now on, because the page was waiting for the program or the user.
void EnginePage::RestartResponseTime() {
    if (reactionAwaitedSince) reactionAwaitedSince = Clock::now();
}
int EnginePage::GetRemainingTimeout(int timeout) const {
    // Even a page that has not reacted for a long time gets this many milliseconds to answer, because it may
    // react again.
    constexpr int shortest = 100;
    if (!reactionAwaitedSince) return timeout;
    const auto silence =
        std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - *reactionAwaitedSince);
    return static_cast<int>(std::max<int64_t>(timeout - silence.count(), shortest));
}

std::optional<std::string> EnginePage::Evaluate(const std::string& expression, int timeout) {
    if (!HasPage()) return {};
    if (bridge->IsPageWaiting()) return bridge->Evaluate("String(" + expression + ")");
    if (questions.IsOpen() && questions.IsSilent()) questions.Answer({});
    if (questions.IsOpen() || (lateAnswer && !*lateAnswer)) return {};
    const auto answer = std::make_shared<Answer>();
    page->Run("return String(await " + expression + ")", IEnginePage::World::Watcher,
              [answer](const std::optional<std::string>& text) { *answer = text; });
    const Alive alive(this);
    const bool isLate =
        !engine->Wait([&] { return *answer || !alive || hasProcessEnded || questions.IsOpen(); },
                      GetRemainingTimeout(timeout));
    if (isLate && alive) lateAnswer = answer;
    return answer->value_or(std::nullopt);
}

void EnginePage::RequestSource(std::function<void(const std::string& html)> onSource) {
    if (!page || shownAddress.empty()) return onSource({});
    GetPageToChange().Run("return document.documentElement.outerHTML", IEnginePage::World::Watcher,
                          [onSource = std::move(onSource)](const std::optional<std::string>& html) {
                              if (html) onSource(*html);
                          });
}

void EnginePage::RunScript(const std::wstring& code, const std::wstring&) {
    if (page) GetPageToChange().Run(ToUtf8(code), IEnginePage::World::Page, {});
}

void EnginePage::SetEditable(bool editable) {
    isEditable = editable;
    if (page) GetPageToChange().SetEditable(editable);
}

// Gets a copy of the page, then asks for the printer (WM_PRINT).
void EnginePage::Print() {
    if (shownAddress.empty()) {
        printsWhenLoaded = isAddressRequested && !requestedAddress.empty();
        return;
    }
    if (!page) return;
    if (hasProcessEnded) return ReportUnresponsivePage();
    SetTimer(printTimer, copyTimeout);
    isCopying = true;
    GetPageToChange().Run("return tms.paper()", IEnginePage::World::Watcher,
                          [this](const std::optional<std::string>& copy) {
                              if (!std::exchange(isCopying, false)) return;
                              KillTimer(printTimer);
                              copyToPrint = copy.value_or("");
                              PostMessage(WM_PRINT);
                          });
}

// Lets the user choose a printer, then prints. Does nothing if the printer dialog is already open. The
// printing continues even if this window is destroyed.
void EnginePage::AskForPrinter(const std::string& asked) {
    if (std::exchange(isAskingForPrinter, true)) return;
    const Alive alive(this);
    PrintPage(engine, this, asked, shownAddress);
    if (alive) isAskingForPrinter = false;
}

// Called before the page is destroyed: if something is to be printed, waits for the copy of the page and
// prints it without this window.
void EnginePage::PrintPendingCopy() {
    if (isCopying && page && !questions.IsOpen())
        engine->Wait([&] { return !isCopying || hasProcessEnded || questions.IsOpen(); },
                     GetRemainingTimeout(valueTimeout));
    if (std::exchange(isCopying, false) || std::exchange(printsWhenLoaded, false)) copyToPrint = "";
    if (copyToPrint) PrintPageLater(engine, *std::exchange(copyToPrint, {}), shownAddress);
}

// Appearance

void EnginePage::SetZoom(int percent) {
    zoom = std::clamp(percent, 10, 1000);
    if (page) GetPageToChange().SetZoom(zoom / 100.0);
}

bool EnginePage::IsDark() const { return Glazier::Schemes().IsDark() && !staysLight; }

// Without styles of the owner, the page gets a white background, as authors expect.
void EnginePage::UpdateStyles() {
    if (!page) return;
    std::string styles = owner.getStyles ? owner.getStyles() : std::string();
    const bool isWhite = styles.empty() || staysLight;
    background = isWhite ? SK_ColorWHITE : Glazier::SchemeColorAt(Glazier::Color_Field).ToSkColor();
    GetPageToChange().SetBackground(background);
    if (!styles.empty()) {
        styles.insert(0, "button, input, select, textarea { font: inherit; }\n");
        if (IsDark()) styles.insert(0, ":root { color-scheme: dark; }\n");
        if (staysLight) styles += "\nbody { background: white; color: black; }\na { color: -webkit-link; }\n";
    }
    page->SetStyles(styles);
}

void EnginePage::SendColorScheme() {
    if (HasPage())
        page->Run(std::string("dispatchEvent(new Event('tms-") + (IsDark() ? "dark" : "light") + "'))",
                  IEnginePage::World::Watcher, {});
}

// If the text of the page cannot be read on a dark background, shows the page in light colors.
void EnginePage::CheckReadability() {
    if (!HasPage() || !IsDark()) return;
    page->Run("return tms.isReadable()", IEnginePage::World::Watcher,
              [this, checked = document](const std::optional<std::string>& answer) {
                  if (answer != "0" || checked != document || !IsDark()) return;
                  staysLight = true;
                  UpdateStyles();
                  SendColorScheme();
              });
}

void EnginePage::OnPicture(const SkBitmap& pixels) {
    UpdatePendingWork();
    if (picture.dimensions() != pixels.dimensions()) {
        picture.allocPixels(pixels.info());
        pixels.readPixels(picture.pixmap());
        return Invalidate(FALSE);
    }
    const auto [first, end] = CopyRows(pixels, picture);
    const CRect changed(0, first, pixels.width(), end);
    if (first < end) InvalidateRect(changed, FALSE);
    // Usually Paint asks for the next picture. But no WM_PAINT follows if the new picture is the same as the
    // last one, or differs only in hidden parts of the window. In these cases, asks for the next picture
    // here.
    if (first >= end || (isVisible && !GetUpdateRect(nullptr))) AskForPicture();
}

// Asks for the next picture of the page. The rate is limited to the refresh rate of the window's monitor. On
// a HeadlessDisplay, a timer ensures this. But while the clock of this display stands still to wait for the
// page (`pendingWork` is set), the timer would not fire, so the next picture is requested at once.
void EnginePage::AskForPicture() {
    const int rate = TmsWindows::GetRefreshRate(m_hWnd);
    if (!IDisplay::Get().IsHeadless()) return page->NextPicture(rate);
    if (pendingWork) return page->NextPicture();
    SetTimer(pictureTimer, static_cast<UINT>(1000 / rate));
}

const wchar_t* EnginePage::GetNotice() const {
    if (hasProcessEnded && !page->IsLoading()) return L"tmsfrmwk_page_died";
    return engine && !page && isAddressRequested ? L"tmsfrmwk_page_waits" : nullptr;
}

// Shows the last picture of the page, then asks for the next one. Otherwise the page would stop painting.
void EnginePage::Paint() {
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    SkCanvas* const canvas = TmsDrawing::GetCanvas(dc);
    if (!canvas) return;
    SkPaint paint;
    paint.setColor(background);
    if (picture.width() < client.Width() || picture.height() < client.Height())
        canvas->drawRect(SkRect::MakeIWH(client.Width(), client.Height()), paint);
    if (!picture.drawsNothing())
        canvas->drawImage(SkImages::RasterFromPixmap(picture.pixmap(), nullptr, nullptr), 0, 0);
    if (const wchar_t* const notice = GetNotice()) PaintNotice(*this, dc, Resources::GetString(notice));
    if (page) AskForPicture();
}

// Messages of the watcher script

void EnginePage::OnWatcherMessage(const std::string& text) {
    std::istringstream lines(text);
    std::string kind, value;
    std::getline(lines, kind);
    std::getline(lines, value);
    const size_t head = std::min(kind.size() + value.size() + 2, text.size());
    if (kind == "cursor") {
        pointer.OnCursor(value);
    } else if (kind == "tip") {
        pointer.OnTip(value, text.substr(head));
    } else if (kind == "past") {
        canUndo = value.starts_with('1');
        canRedo = value.ends_with('1');
    } else if (kind == "written") {
        CheckReadability();
    } else if (kind == "frame") {
        keys.OnFocusedFrame(value);
    } else if (kind == "released") {
        pointer.OnReleaseReported();
    } else if (kind == "press") {
        pointer.OnPressReported(value == "selects");
        drags.OnPressReported(value == "drags");
    } else if (kind == "copied") {
        CopyPageClipboardToDesktop(*page);
    } else if ((kind == "click" || kind == "dblclick") && document) {
        std::vector<int> path;
        std::istringstream steps(value);
        for (std::string step; std::getline(steps, step, '.');) path.push_back(std::atoi(step.c_str()));
        const auto element = std::make_shared<EngineElement>(Of(document).GetPage(), path, text.substr(head));
        const auto onClick = owner.onClick;
        if (onClick) onClick(element, kind == "dblclick");
    }
}

// Dialogs that the page's scripts open, such as alert and prompt

void EnginePage::OnDialog(DialogKind kind, const std::string& message, const std::string& text) {
    const Alive alive(this);
    if (kind == DialogKind::Prompt && bridge->Answer(message, text)) {
        if (alive) RestartResponseTime();
        return;
    }
    if (!questions.IsSilent()) bridge->StopWaiting();
    questions.Ask(kind, message, text);
}

// Used by the members of this window, such as PageKeys and PageDrags

bool EnginePage::CanAnswerNow() const { return HasPage() && !questions.IsOpen() && !bridge->IsPageWaiting(); }

std::string EnginePage::FormatPagePoint(CPoint point) const {
    return std::to_string(point.x * 100 / zoom) + "," + std::to_string(point.y * 100 / zoom);
}

// Messages of the window

LRESULT EnginePage::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_LBUTTONDOWN || message == WM_KEYDOWN) {
        visits = 0;
        questions.OnPress();
        const bool isChosen = message == WM_LBUTTONDOWN || wParam == VK_SPACE || wParam == VK_RETURN;
        if (isChosen && GetNotice()) {
            const Alive alive(this);
            SetFocus();
            if (alive) page ? Refresh() : CreatePage();
            return 0;
        }
    }
    if (message >= WM_MOUSEFIRST && message <= WM_MBUTTONDBLCLK && message != WM_RBUTTONUP) {
        pointer.OnMouse(message, wParam, CPoint(lParam));
        return 0;
    }
    switch (message) {
        case WM_DESTROY:
            Close();
            break;
        case WM_ASKUSER:
            questions.Show();
            return 0;
        case WM_PRINT:
            if (copyToPrint) AskForPrinter(*std::exchange(copyToPrint, {}));
            return 0;
        case WM_DRAG:
            drags.Run();
            return 0;
        case WM_REPORTTOOLARGE:
            drags.ReportTooLargeFiles();
            return 0;
        case WM_AWAITPAINTING:
            AwaitPainting();
            return 0;
        case WM_CREATEPAGE:
            CreatePage();
            return 0;
        case WM_REPORTEMPTYPAGE: {
            const Alive alive(this);
            NotifyNavigated({});
            const auto onCompleted = owner.onCompleted;
            if (alive && onCompleted) onCompleted({});
            return 0;
        }
        case WM_GETDLGCODE:
            // The page may have text fields, which use these keys.
            return DLGC_WANTARROWS | DLGC_WANTCHARS | DLGC_HASSETSEL;
        case WM_ERASEBKGND:
            return 1;
        case WM_PAINT:
            Paint();
            return 0;
        case WM_VISIBILITYCHANGED:
            isVisible = wParam != 0;
            // Ends the waiting of AwaitPainting, because a hidden page paints no picture.
            if (!isVisible && std::exchange(isAwaitingPainting, false)) PostMessage(WM_AWAITPAINTING);
            if (page) GetPageToChange().SetState(isVisible, hasFocus);
            return 0;
        case WM_TAMSOTOOLTIP:
            return pointer.AnswerToolTipQuery(static_cast<ToolTipRequest>(wParam),
                                              *reinterpret_cast<ToolTipQuery*>(lParam));
        case EM_CANUNDO:
            return canUndo;
        case EM_CANREDO:
            return canRedo;
        case WM_SIZE: {
            const CSize size(LOWORD(lParam), HIWORD(lParam));
            if (page && size.cx > 0 && size.cy > 0) GetPageToChange().SetSize(size);
            return 0;
        }
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            hasFocus = message == WM_SETFOCUS;
            keys.EndComposing();
            if (page) GetPageToChange().SetState(isVisible, hasFocus);
            keys.OnFocus(hasFocus);
            if (!hasFocus) DestroyCaret(), MeasureResponseTime();
            return 0;
        case Glazier::WM_COLORSCHEMECHANGED:
            staysLight = false;
            UpdateStyles();
            SendColorScheme();
            CheckReadability();
            return 0;
        case WM_MOUSELEAVE:
            if (page) GetPageToChange().MovePointer({-1, -1}, 0, 0);
            MeasureResponseTime();
            return 0;
        case WM_MOUSEWHEEL:
        case WM_MOUSEHWHEEL:
            pointer.OnWheel(GET_WHEEL_DELTA_WPARAM(wParam), message == WM_MOUSEHWHEEL, CPoint(lParam));
            return 0;
        case WM_TOUCH:
            if (!page) return 0;
            pointer.OnTouch();
            return TOUCH_TAKEN;
        case WM_KEYDOWN:
            keys.OnKeyDown(static_cast<UINT>(wParam), lParam);
            return 0;
        case WM_KEYUP:
            keys.OnKeyUp(static_cast<UINT>(wParam));
            return 0;
        case WM_CHAR:
            keys.OnCharacter(static_cast<wchar_t>(wParam));
            return 0;
        case WM_IME_COMPOSITION:
            keys.OnComposition();
            return 0;
        case WM_TIMER:
            if (wParam == composingTimer) keys.EndComposing();
            if (wParam == touchTimer) pointer.OnLongTouch();
            if (wParam == pictureTimer && KillTimer(pictureTimer) && page) page->NextPicture();
            // The page cannot make the copy while it asks the user something. So the timer runs on until the
            // user has answered.
            if (wParam == printTimer && !questions.IsOpen() && KillTimer(printTimer) &&
                std::exchange(isCopying, false))
                ReportUnresponsivePage();
            return 0;
        case WM_CONTEXTMENU:
            ShowPageMenu(*this, CPoint(lParam));
            return 0;
        case WM_SETCURSOR:
            if (LOWORD(lParam) == HTCLIENT && pointer.ShowCursor()) return TRUE;
            break;
        default:
            break;
    }
    return CWnd::WindowProc(message, wParam, lParam);
}

// Pages cannot follow the clock of the simulated desktop, so this desktop waits for them.

IEnginePage& EnginePage::GetPageToChange() {
    if (!std::exchange(hasChanged, true) && IDisplay::Get().IsHeadless()) {
        PostMessage(WM_AWAITPAINTING);
        UpdatePendingWork();
    }
    return *page;
}

void EnginePage::AwaitPainting() {
    if (isAwaitingPainting || !std::exchange(hasChanged, false)) return;
    isAwaitingPainting = isVisible && !hasProcessEnded && !shownAddress.empty();
    if (isAwaitingPainting) {
        page->NextPicture();
        page->Run("await tms.painted()", IEnginePage::World::Watcher,
                  [this, settled = document](const std::optional<std::string>&) {
                      if (settled != document) return;
                      isAwaitingPainting = false;
                      hasChanged ? AwaitPainting() : UpdatePendingWork();
                  });
    }
    UpdatePendingWork();
}

// Lets the simulated desktop wait while the page is busy. It does not wait while the page asks the user, or
// if the page opens one page after the other by itself.
void EnginePage::UpdatePendingWork() {
    constexpr int maxVisits = 5;
    const bool isWaited = page && !questions.IsUserAsked() && visits <= maxVisits;
    const bool isBusy = isWaited && (hasChanged || isAwaitingPainting || page->IsLoading());
    if (isBusy != pendingWork.has_value()) isBusy ? void(pendingWork.emplace()) : pendingWork.reset();
}

}  // namespace TmsBrowser
