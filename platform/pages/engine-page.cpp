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

constexpr UINT longestCopy = 10'000;

// Each page has a process of its own, and an imported workspace may contain any number of pages.
constexpr int mostForeignPages = 8;
int foreignPages = 0;

using Framework::Resources;
using TmsPlatform::FromUtf8;
using TmsPlatform::ToUtf8;
std::wstring ToWide(const std::string& text) { return FromUtf8(text).ToStdString(); }

// Converts the address for the engine. Owners may also name a path.
std::string ToAddress(const std::wstring& wanted) {
    if (wanted.empty()) return "about:blank";
    if (!SchemeOf(wanted).empty()) return ToUtf8(wanted);
    const std::wstring file = WithoutMark(wanted);
    return ToUtf8(
        (SystemIO::URL::FromFilePath(file) + TmsStringT<wchar_t>(wanted.substr(file.size()))).AsView());
}
std::string WithoutMarkOf(const std::string& address) { return address.substr(0, address.find('#')); }

// Addresses that links have led to. Owners are told of them and may ask for them again, even in another
// window. They are not trusted for that reason.
std::set<std::string>& GetForeignAddresses() {
    static std::set<std::string> addresses;
    return addresses;
}

// An element, found by the indices of its parents and itself among their siblings.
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
    const std::string html;  // as it was at the click; empty: read from the page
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
    CRect whole;
    window.GetClientRect(whole);
    TmsControls::Fill(dc, whole, TmsControls::FieldColour());
    const HFONT font = TmsControls::DefaultFont(window.m_hWnd);
    whole.DeflateRect(TmsControls::LineHeight(font) / 2, 0);
    CRect place = whole;
    const HGDIOBJ former = SelectObject(dc, font);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(TmsControls::SchemeColour(Glazier::Color_Text));
    DrawTextW(dc, text.c_str(), text.GetLength(), &place,
              DT_CENTER | DT_WORDBREAK | DT_NOPREFIX | DT_CALCRECT);
    place = CRect(whole.left, std::max((whole.Height() - place.Height()) / 2, 0), whole.right, whole.bottom);
    DrawTextW(dc, text.c_str(), text.GetLength(), &place, DT_CENTER | DT_WORDBREAK | DT_NOPREFIX);
    SelectObject(dc, former);
}

// Copies a picture. Returns the first row that has changed, and the one behind the last.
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

// Ends the page and all that refers to it. Called when the window is destroyed.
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
    pendingWork.emplace();  // the engine is being loaded
    EngineLink::Get().Open(*this, [this](IEngine* opened) { OnEngine(opened); });
    return true;
}

void EnginePage::OnEngine(IEngine* opened) {
    if (!opened) {
        pendingWork.reset();
        const auto replace = owner.onUnusable;
        return replace();
    }
    engine = opened;
    isWanted ? Begin() : void(PostMessage(WM_BEGIN));
}

bool EnginePage::MayBegin() const { return !IsForeign() || foreignPages < mostForeignPages; }

void EnginePage::Begin() {
    if (page || !engine || !m_hWnd) return;
    if (!MayBegin() && !questions.HasPressed()) {
        pendingWork.reset();
        return Invalidate(FALSE);
    }
    isCounted = IsForeign();
    foreignPages += isCounted;
    page = engine->MakePage(*this);
    bridge = std::make_shared<PageBridge>(
        *engine, *page, [this] { return GetExternal(); }, [this] { Use(); });
    CRect client;
    GetClientRect(client);
    page->SetSize(client.Size());
    page->SetZoom(zoom / 100.0);
    page->SetState(isVisible, hasFocus);
    UpdateStyles();
    Invalidate(FALSE);
    UpdatePendingWork();
    if (isWanted) Navigate(wanted);
}

// Navigation

void EnginePage::Navigate(const std::wstring& address) {
    wanted = address;
    isWanted = true;
    if (!page) return Begin();               // as soon as there is an engine
    if (address.empty() && shown.empty()) {  // an empty page is no entry of the history
        PostMessage(WM_TELLEMPTY);
        return;
    }
    const Alive alive(this);
    if (!PageWindow::MayNavigate(address) || !alive) return;
    engine->AllowInternet(TmsUtl::IsUserAllowedToUseInternet());
    ownAddress = Leave().Load(ToAddress(address), !IsForeign());
    const std::string whole = WithoutMarkOf(ownAddress);
    if (!GetForeignAddresses().contains(whole)) ownAddresses.insert(whole);
}

void EnginePage::Refresh() {
    if (!page) return;
    if (shown.empty()) return wanted.empty() ? void() : Navigate(wanted);
    engine->AllowInternet(TmsUtl::IsUserAllowedToUseInternet());
    Leave().Reload();
}

void EnginePage::Go(int steps) {
    const auto target = page ? page->GetNeighbour(steps) : std::nullopt;
    const Alive alive(this);
    if (target && PageWindow::MayNavigate(NameOf(*target)) && alive) Leave().Go(steps);
}

// Must be called before the owner leaves the page. If the user had silenced the page, this ends its process:
// it may be asking for ever, and would not react to the navigation.
IEnginePage& EnginePage::Leave() {
    visits = 0;
    if (questions.OnLeave()) page->Kill();
    return Use();
}

bool EnginePage::MayNavigate(const std::string& address, Cause cause, bool byPerson) {
    engine->AllowInternet(TmsUtl::IsUserAllowedToUseInternet());
    const std::wstring name = NameOf(address);
    if (!PageWindow::MayNavigate(name, cause != Cause::Program, byPerson)) return false;
    // Without permission for the internet the new page would not load, and the present one would be lost.
    if (TmsUtl::IsUserAllowedToUseInternet() || !SystemIO::URL::IsWebAddress(name)) return true;
    if (!questions.IsSilent()) TmsComponent::MessageMgr::ShowMessage(Resources::GetString(kOfflineText));
    return false;
}

// Whether the page may use the program's object `external`. Foreign pages may not. Others may if they were
// installed with the program, or if the program has asked for their address, except by "http:", where others
// could change the page on its way.
bool EnginePage::IsTrusted(const std::string& address) const {
    if (IsForeign()) return false;
    const std::wstring scheme = SchemeOf(ToWide(address));
    if (scheme == L"file" && IsInstalled(ToWide(address))) return true;
    return scheme != L"http" && ownAddresses.contains(WithoutMarkOf(address));
}

// Remembers an address that did not come from the program, so that it is not trusted later. Foreign pages are
// left out: the program is not told where they lead, so if it names such an address, it has it from
// elsewhere.
void EnginePage::RememberForeignAddress(const std::string& address) const {
    if (!IsForeign()) GetForeignAddresses().insert(WithoutMarkOf(address));
}

void EnginePage::OnStarted(const std::string& address) {
    staysLight = false;
    UpdateStyles();
    const std::string scheme = std::string(schemeScript) + (IsDark() ? "(true);" : "(false);");
    page->SetScripts(watcherScript, std::string(printScript) + transferScript + scheme,
                     owner.getExternal && IsTrusted(address) ? bridge->GetScript() : "");
}

std::wstring EnginePage::NameOf(const std::string& address) const {
    return address == ownAddress ? wanted : ToWide(address);
}

void EnginePage::OnCommitted(const std::string& address) {
    if (WithoutMarkOf(std::exchange(shown, address)) != WithoutMarkOf(address)) questions.OnOtherPage();
    isDead = isSettling = hasChanged = canUndo = canRedo = false;
    ++visits;
    pointer.ForgetTip();
    lateAnswer.reset();
    silentSince.reset();
    if (document) Of(document).Close();
    document = std::make_shared<EngineDocument>(this);
    isOwn = IsTrusted(address);
    if (!isOwn) RememberForeignAddress(address);
    bridge->Reset(isOwn);
    const bool wasEditable = std::exchange(isEditable, false);
    const Alive alive(this);
    TellNavigated(NameOf(address));
    if (alive && page && wasEditable && !isEditable) page->SetEditable(false);
}

void EnginePage::TellNavigated(const std::wstring& address) {
    const Alive alive(this);
    const Owner told = owner;
    if (told.onNavigated) told.onNavigated(address);
    if (alive && told.onHistoryChanged) told.onHistoryChanged();
}

void EnginePage::OnMoved(const std::string& address) {
    if (address.empty() || std::exchange(shown, address) == address) return;
    if (!isOwn && !IsTrusted(address)) RememberForeignAddress(address);
    TellNavigated(NameOf(address));
}

// Lets the desktop open the file as a document. Programs are never run.
void EnginePage::OnFile(const std::string& address) {
    const std::wstring target = PathOfAddress(ToWide(address));
    if (IsFile(target) && access(TmsKernel::NativePath(target).c_str(), X_OK) == 0) return;
    ShellExecuteW(m_hWnd, nullptr, target.c_str(), nullptr, nullptr, SW_SHOWNORMAL);
}

void EnginePage::OnLoaded() {
    const Alive alive(this);
    const auto onCompleted = owner.onCompleted;
    if (onCompleted) onCompleted(NameOf(shown));
    if (!alive || !page) return;
    const auto place = pointer.Find();
    // The pointer may rest there since the former page.
    if (place) page->MovePointer(*place, 0, HeldModifiers());
    CheckColours();
    Use();
    if (std::exchange(printsWhenLoaded, false)) Print();
}

void EnginePage::OnDied() {
    bridge->Reset(false);
    isDead = true;
    silentSince.reset();
    isSettling = hasChanged = false;
    questions.Forget();
    picture.reset();
    Invalidate(FALSE);
    UpdatePendingWork();
}

// The document

// Measures since when the page does not react. Waiting for a page that hangs blocks all windows, so
// GetRemainingPatience shortens later waits by that time. Called after input, and when the pointer or the
// focus leaves the page.
void EnginePage::MeasureSilence(int rounds) {
    if (!HasPage() || questions.IsOpen() || silentSince) return;
    silentSince = Clock::now();
    page->Run("return ''", IEnginePage::World::Watcher, [this, rounds](const std::optional<std::string>&) {
        silentSince.reset();
        if (rounds > 1) MeasureSilence(rounds - 1);
    });
}
// The page was waiting for the program or the user, so that time does not count.
void EnginePage::ForgiveSilence() {
    if (silentSince) silentSince = Clock::now();
}
int EnginePage::GetRemainingPatience(int patience) const {
    constexpr int shortest = 100;  // its reaction may already be on the way
    if (!silentSince) return patience;
    const auto silence = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - *silentSince);
    return static_cast<int>(std::max<int64_t>(patience - silence.count(), shortest));
}

std::optional<std::string> EnginePage::Evaluate(const std::string& expression, int patience) {
    if (!HasPage()) return {};
    if (bridge->IsAsked()) return bridge->Evaluate("String(" + expression + ")");
    if (questions.IsOpen() && questions.IsSilent()) questions.Answer({});
    if (questions.IsOpen() || (lateAnswer && !*lateAnswer)) return {};
    const auto answer = std::make_shared<Answer>();
    page->Run("return String(await " + expression + ")", IEnginePage::World::Watcher,
              [answer](const std::optional<std::string>& text) { *answer = text; });
    const Alive alive(this);
    const bool isLate = !engine->Wait([&] { return *answer || !alive || isDead || questions.IsOpen(); },
                                      GetRemainingPatience(patience));
    if (isLate && alive) lateAnswer = answer;
    return answer->value_or(std::nullopt);
}

void EnginePage::AskSource(std::function<void(const std::string& html)> tell) {
    if (!page || shown.empty()) return tell({});
    Use().Run("return document.documentElement.outerHTML", IEnginePage::World::Watcher,
              [tell = std::move(tell)](const std::optional<std::string>& html) {
                  if (html) tell(*html);
              });
}

void EnginePage::RunScript(const std::wstring& code, const std::wstring&) {
    if (page) Use().Run(ToUtf8(code), IEnginePage::World::Page, {});
}

void EnginePage::SetEditable(bool editable) {
    isEditable = editable;
    if (page) Use().SetEditable(editable);
}

// Gets a copy of the page, then asks for the printer (WM_PRINT).
void EnginePage::Print() {
    if (shown.empty()) {
        printsWhenLoaded = isWanted && !wanted.empty();
        return;
    }
    if (!page) return;
    if (isDead) return TellPageIsSilent();
    SetTimer(printTimer, longestCopy);
    isCopying = true;
    Use().Run("return tms.paper()", IEnginePage::World::Watcher,
              [this](const std::optional<std::string>& copy) {
                  if (!std::exchange(isCopying, false)) return;
                  KillTimer(printTimer);
                  paper = copy.value_or("");
                  PostMessage(WM_PRINT);
              });
}

// Shows the printer dialog, but never two at once. The printing itself does not need this window.
void EnginePage::AskForPrinter(const std::string& asked) {
    if (std::exchange(isAskingForPrinter, true)) return;
    const Alive alive(this);
    PrintPaper(engine, this, asked, shown);
    if (alive) isAskingForPrinter = false;
}

// Called before the page is destroyed: if something is to be printed, waits for the copy of the page and
// prints it without this window.
void EnginePage::PrintPendingCopy() {
    if (isCopying && page && !questions.IsOpen())
        engine->Wait([&] { return !isCopying || isDead || questions.IsOpen(); },
                     GetRemainingPatience(longestValue));
    if (std::exchange(isCopying, false) || std::exchange(printsWhenLoaded, false)) paper = "";
    if (paper) PrintPaperLater(engine, *std::exchange(paper, {}), shown);
}

// Looks

void EnginePage::SetZoom(int percent) {
    zoom = std::clamp(percent, 10, 1000);
    if (page) Use().SetZoom(zoom / 100.0);
}

bool EnginePage::IsDark() const { return Glazier::Schemes().IsDark() && !staysLight; }

// Without styles of the owner, the page gets a white background, as authors expect.
void EnginePage::UpdateStyles() {
    if (!page) return;
    std::string styles = owner.getStyles ? owner.getStyles() : std::string();
    const bool isWhite = styles.empty() || staysLight;
    ground = isWhite ? SK_ColorWHITE : Glazier::SchemeColorAt(Glazier::Color_Field).ToSkColor();
    Use().SetGround(ground);
    if (!styles.empty()) {  // fields get the font of the text around them
        styles.insert(0, "button, input, select, textarea { font: inherit; }\n");
        if (IsDark()) styles.insert(0, ":root { color-scheme: dark; }\n");
        if (staysLight) styles += "\nbody { background: white; color: black; }\na { color: -webkit-link; }\n";
    }
    page->SetStyles(styles);
}

void EnginePage::TellScheme() {
    if (HasPage())
        page->Run(std::string("dispatchEvent(new Event('tms-") + (IsDark() ? "dark" : "light") + "'))",
                  IEnginePage::World::Watcher, {});
}

// If the text of the page cannot be read on a dark background, shows the page in light colours.
void EnginePage::CheckColours() {
    if (!HasPage() || !IsDark()) return;
    page->Run("return tms.isReadable()", IEnginePage::World::Watcher,
              [this, checked = document](const std::optional<std::string>& answer) {
                  if (answer != "0" || checked != document || !IsDark()) return;
                  staysLight = true;
                  UpdateStyles();
                  TellScheme();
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
    // If no visible part has changed, no WM_PAINT will ask for the next picture.
    if (first >= end || (isVisible && !GetUpdateRect(nullptr))) AskForPicture();
}

// A desktop in memory has its own clock, which stands still while it waits for the page.
void EnginePage::AskForPicture() {
    const int rate = TmsWindows::GetRefreshRate(m_hWnd);
    if (!IDisplay::Get().IsHeadless()) return page->NextPicture(rate);
    if (pendingWork) return page->NextPicture();
    SetTimer(pictureTimer, static_cast<UINT>(1000 / rate));
}

const wchar_t* EnginePage::GetNotice() const {
    if (isDead && !page->IsLoading()) return L"tmsfrmwk_page_died";
    return engine && !page && isWanted ? L"tmsfrmwk_page_waits" : nullptr;
}

// The page paints the next picture only after this one was shown. So it paints nothing while the window is
// hidden.
void EnginePage::Paint() {
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    SkCanvas* const canvas = TmsDrawing::GetCanvas(dc);
    if (!canvas) return;
    SkPaint paint;
    paint.setColor(ground);
    if (picture.width() < client.Width() || picture.height() < client.Height())
        canvas->drawRect(SkRect::MakeIWH(client.Width(), client.Height()), paint);
    if (!picture.drawsNothing())
        canvas->drawImage(SkImages::RasterFromPixmap(picture.pixmap(), nullptr, nullptr), 0, 0);
    if (const wchar_t* const notice = GetNotice()) PaintNotice(*this, dc, Resources::GetString(notice));
    if (page) AskForPicture();
}

// Notes of the watching script

void EnginePage::OnNote(const std::string& text) {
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
        CheckColours();
    } else if (kind == "frame") {
        keys.OnFrame(value);
    } else if (kind == "released") {
        pointer.OnReleased();
    } else if (kind == "press") {
        pointer.OnPressed(value == "selects");
        drags.OnPressed(value == "drags");
    } else if (kind == "copied") {
        TakeCopied(*page);
    } else if ((kind == "click" || kind == "dblclick") && document) {
        std::vector<int> path;
        std::istringstream steps(value);
        for (std::string step; std::getline(steps, step, '.');) path.push_back(std::atoi(step.c_str()));
        const auto element = std::make_shared<EngineElement>(Of(document).GetPage(), path, text.substr(head));
        const auto onClick = owner.onClick;
        if (onClick) onClick(element, kind == "dblclick");
    }
}

// Questions

void EnginePage::OnDialog(DialogKind kind, const std::string& message, const std::string& text) {
    const Alive alive(this);
    if (kind == DialogKind::Prompt && bridge->Answer(message, text)) {
        if (alive) ForgiveSilence();
        return;
    }
    if (!questions.IsSilent()) bridge->StopWaiting();
    questions.Ask(kind, message, text);
}

// For the window's members

bool EnginePage::IsFree() const { return HasPage() && !questions.IsOpen() && !bridge->IsAsked(); }

std::string EnginePage::InPage(CPoint point) const {
    return std::to_string(point.x * 100 / zoom) + "," + std::to_string(point.y * 100 / zoom);
}

LRESULT EnginePage::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_LBUTTONDOWN || message == WM_KEYDOWN) {
        visits = 0;
        questions.OnPress();
        const bool isChosen = message == WM_LBUTTONDOWN || wParam == VK_SPACE || wParam == VK_RETURN;
        if (isChosen && GetNotice()) {
            const Alive alive(this);
            SetFocus();
            if (alive) page ? Refresh() : Begin();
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
        case WM_ASKPERSON:
            questions.Show();
            return 0;
        case WM_PRINT:
            if (paper) AskForPrinter(*std::exchange(paper, {}));
            return 0;
        case WM_DRAG:
            drags.Run();
            return 0;
        case WM_TELLTOOLARGE:
            drags.TellTooLarge();
            return 0;
        case WM_SETTLE:
            Settle();
            return 0;
        case WM_BEGIN:
            Begin();
            return 0;
        case WM_TELLEMPTY: {
            const Alive alive(this);
            TellNavigated({});
            const auto onCompleted = owner.onCompleted;
            if (alive && onCompleted) onCompleted({});
            return 0;
        }
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS | DLGC_WANTCHARS | DLGC_HASSETSEL;  // the page has fields of its own
        case WM_ERASEBKGND:
            return 1;
        case WM_PAINT:
            Paint();
            return 0;
        case WM_VISIBILITYCHANGED:
            isVisible = wParam != 0;
            // A hidden page paints no picture that Settle could wait for.
            if (!isVisible && std::exchange(isSettling, false)) PostMessage(WM_SETTLE);
            if (page) Use().SetState(isVisible, hasFocus);
            return 0;
        case WM_TAMSOTOOLTIP:
            return pointer.TellTip(static_cast<ToolTipRequest>(wParam),
                                   *reinterpret_cast<ToolTipQuery*>(lParam));
        case EM_CANUNDO:
            return canUndo;
        case EM_CANREDO:
            return canRedo;
        case WM_SIZE: {
            const CSize size(LOWORD(lParam), HIWORD(lParam));
            if (page && size.cx > 0 && size.cy > 0) Use().SetSize(size);
            return 0;
        }
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            hasFocus = message == WM_SETFOCUS;
            keys.EndComposing();
            if (page) Use().SetState(isVisible, hasFocus);
            keys.OnFocus(hasFocus);
            if (!hasFocus) DestroyCaret(), MeasureSilence();
            return 0;
        case Glazier::WM_COLORSCHEMECHANGED:
            staysLight = false;
            UpdateStyles();
            TellScheme();
            CheckColours();
            return 0;
        case WM_MOUSELEAVE:
            if (page) Use().MovePointer({-1, -1}, 0, 0);
            MeasureSilence();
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
            keys.OnComposing();
            return 0;
        case WM_TIMER:
            if (wParam == composingTimer) keys.EndComposing();
            if (wParam == touchTimer) pointer.OnLongTouch();
            if (wParam == pictureTimer && KillTimer(pictureTimer) && page) page->NextPicture();
            // A page that waits for the answer to a question can only continue afterwards.
            if (wParam == printTimer && !questions.IsOpen() && KillTimer(printTimer) &&
                std::exchange(isCopying, false))
                TellPageIsSilent();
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

// A desktop in memory has a clock that pages cannot follow. It waits for them instead.

IEnginePage& EnginePage::Use() {
    if (!std::exchange(hasChanged, true) && IDisplay::Get().IsHeadless()) {
        PostMessage(WM_SETTLE);
        UpdatePendingWork();
    }
    return *page;
}

void EnginePage::Settle() {
    if (isSettling || !std::exchange(hasChanged, false)) return;
    isSettling = isVisible && !isDead && !shown.empty();
    if (isSettling) {
        page->NextPicture();
        page->Run("await tms.painted()", IEnginePage::World::Watcher,
                  [this, settled = document](const std::optional<std::string>&) {
                      if (settled != document) return;
                      isSettling = false;
                      hasChanged ? Settle() : UpdatePendingWork();
                  });
    }
    UpdatePendingWork();
}

// Lets a desktop in memory wait while the page is busy. Not for a page that waits for the user, or that loads
// one page after the other by itself.
void EnginePage::UpdatePendingWork() {
    constexpr int mostVisits = 5;
    const bool isWaited = page && !questions.IsPersonAsked() && visits <= mostVisits;
    const bool isBusy = isWaited && (hasChanged || isSettling || page->IsLoading());
    if (isBusy != pendingWork.has_value()) isBusy ? void(pendingWork.emplace()) : pendingWork.reset();
}

}  // namespace TmsBrowser
