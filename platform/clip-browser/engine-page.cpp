/*
 * Shows web pages in a window by means of a browser engine. CreateIn asks for the engine and
 * OnEngine makes the page; an address or size that comes earlier is remembered and applied then.
 * WindowProc turns messages into input for the page, while the engine calls back when a page is
 * committed, painted or asks something, and a watching script sends notes. Owners' callbacks and
 * modal windows may destroy this window or close the page, so methods copy a callback before
 * calling it and check Alive and `page` afterwards. What changes the page mostly goes through Use,
 * by which a desktop in memory knows that it has to wait.
 */
#include "platform/clip-browser/engine-page.h"

#include "platform/clip-browser/browser.h"
#include "platform/clip-browser/engine-link.h"
#include "platform/clip-browser/page-drags.h"
#include "platform/clip-browser/page-printer.h"
#include "platform/clip-browser/page-scripts.h"
#include "platform/clip-browser/text-question.h"
#include "platform/clipboard.h"
#include "platform/comctl/edit.h"
#include "platform/comctl/looks.h"
#include "platform/display/scan-codes.h"
#include "platform/drawing/dc.h"
#include "platform/drawing/skia-version.h"
#include "platform/glazier.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/mfc/controls.h"
#include "platform/ole.h"
#include "platform/resources.h"
#include "platform/resources/texts.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/pens.h"
#include "platform/windows/sight.h"
#include "platform/windows/typed-text.h"

#include <unistd.h>

#include <charconv>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <set>
#include <sstream>

namespace TmsBrowser {
namespace {

// The window posts these to itself, so that modal windows and owners' callbacks run from the
// message loop and not inside a call from the engine.
constexpr UINT WM_ASKPERSON = WM_USER + 1, WM_TELLEMPTY = WM_USER + 2, WM_SETTLE = WM_USER + 3,
               WM_PRINT = WM_USER + 4, WM_DRAG = WM_USER + 5, WM_TELLTOOLARGE = WM_USER + 6;
// A drag waits longestThought at each move, a Tab longestTab. On a desktop in memory both use
// longestValue instead.
constexpr int longestThought = 100, longestTab = 300;  // milliseconds
constexpr UINT longestCopy = 10'000;
constexpr unsigned okOrCancel = 0x21;
constexpr UINT_PTR composingTimer = 1, printTimer = 2, pictureTimer = 3, touchTimer = 4;

using Framework::Resources;
using TmsPlatform::FromUtf8;
using TmsPlatform::ToUtf8;
std::wstring ToWide(const std::string& text) { return FromUtf8(text).ToStdString(); }

// An address for the engine, where owners may name a path.
std::string ToAddress(const std::wstring& wanted) {
    if (wanted.empty()) return "about:blank";
    if (!SchemeOf(wanted).empty()) return ToUtf8(wanted);
    // Only the path is converted. The mark is appended as it stands, since its # would otherwise
    // be taken for a part of the file name: "/a b#c" becomes the URL of "/a b" followed by "#c".
    const std::wstring file = WithoutMark(wanted);
    return ToUtf8(
        (SystemIO::URL::FromFilePath(file) + TmsStringT<wchar_t>(wanted.substr(file.size()))).AsView());
}
// Without a # find returns npos, and substr then returns the whole address.
std::string WithoutMarkOf(const std::string& address) { return address.substr(0, address.find('#')); }

// Where links have led. Owners hear of these addresses and may ask for them again, in another window too:
// that makes them none of the program's.
std::set<std::string>& GetForeignAddresses() {
    // One set for all pages of the process, so an address that a link has reached in one window
    // counts as foreign in the others.
    static std::set<std::string> addresses;
    return addresses;
}

unsigned Modifiers() {
    // GetKeyState tells how the keys stood when the current message was made, not how they stand
    // now. A negative value means that the key is down.
    return (GetKeyState(VK_CONTROL) < 0 ? PageControl : 0u) | (GetKeyState(VK_SHIFT) < 0 ? PageShift : 0u) |
           (GetKeyState(VK_MENU) < 0 ? PageAlt : 0u);
}

bool IsFarFrom(CPoint begin, CPoint point) {
    return std::abs(point.x - begin.x) >= GetSystemMetrics(SM_CXDRAG) ||
           std::abs(point.y - begin.y) >= GetSystemMetrics(SM_CYDRAG);
}

// The drag that a page has begun.
struct RunningDrag {
    // Null while no page of this process is being dragged from; what arrives then comes from
    // elsewhere.
    const EnginePage* page = nullptr;
    DWORD allowed = DROPEFFECT_NONE;
};
// Set by Drag for as long as DoDragDrop runs, and read by the drop target of whichever page is
// under the pointer.
RunningDrag running;

char32_t CharacterOfCommand(int key, bool isShifted) {
    // Commands go by the Latin letter of a key if it has one, so that Ctrl+C works while a layout
    // with other letters is active.
    const wchar_t latin = TmsWindows::LatinCharacterOfKey(key, isShifted);
    return static_cast<char32_t>(latin ? latin : TmsWindows::CharacterOfKey(key, isShifted));
}

// An element by the steps that lead to it from the root.
class EngineElement : public PageElement {
public:
    using Page = std::weak_ptr<EnginePage* const>;  // as long as it is shown

    EngineElement(Page page, std::vector<int> path, std::string html = {})
        : page(std::move(page)), path(std::move(path)), html(std::move(html)) {}

    std::string GetOuterHtml() override {
        // The text from the moment of the click is preferred, since the page may have changed
        // since then.
        if (!html.empty()) return html;
        // Each step is an index among the children: the path {1, 0} gives
        // document.documentElement.children[1].children[0].
        std::string expression = "document.documentElement";
        for (const int step : path) expression += ".children[" + std::to_string(step) + "]";
        const auto open = page.lock();
        // The lock fails once EngineDocument::Close has run. An element that its owner keeps for
        // longer then answers with an empty text.
        return open ? (*open)->Evaluate(expression + ".outerHTML").value_or("") : "";
    }
    std::shared_ptr<PageElement> GetParent() override {
        if (path.empty()) return nullptr;
        // The parent gets no stored text, so it asks the page when its HTML is wanted. The root
        // has an empty path and no parent.
        return std::make_shared<EngineElement>(page, std::vector(path.begin(), path.end() - 1));
    }

private:
    const Page page;
    const std::vector<int> path;
    const std::string html;  // at the click; empty: ask
};

// Holds the one lasting reference to the pointer that its elements know weakly. Close drops it,
// and with that the elements of this document can no longer reach the page. The page object itself
// is not owned here.
class EngineDocument : public PageDocument {
public:
    explicit EngineDocument(EnginePage* page) : page(std::make_shared<EnginePage* const>(page)) {}
    std::shared_ptr<PageElement> GetBody() override {
        const std::string index =
            page ? (*page)
                       ->Evaluate("[...document.documentElement.children].indexOf(document.body)")
                       .value_or("")
                 : "";
        // Stays -1 if the answer is empty, because from_chars then leaves it alone. indexOf also
        // gives -1 for a document without a body, and both end in null.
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
    // The cast holds because OnCommitted puts nothing but an EngineDocument into `document`.
    return static_cast<EngineDocument&>(*document);
}

const wchar_t* CursorOf(std::string_view style) {
    static constexpr std::pair<std::string_view, const wchar_t*> names[] = {
        {"pointer", IDC_HAND},       {"text", IDC_IBEAM},         {"vertical-text", IDC_IBEAM},
        {"wait", IDC_WAIT},          {"crosshair", IDC_CROSS},    {"help", IDC_HELP},
        {"not-allowed", IDC_NO},     {"no-drop", IDC_NO},         {"move", IDC_SIZEALL},
        {"all-scroll", IDC_SIZEALL}, {"grab", IDC_HAND},          {"grabbing", IDC_HAND},
        {"ew-resize", IDC_SIZEWE},   {"e-resize", IDC_SIZEWE},    {"w-resize", IDC_SIZEWE},
        {"col-resize", IDC_SIZEWE},  {"ns-resize", IDC_SIZENS},   {"n-resize", IDC_SIZENS},
        {"s-resize", IDC_SIZENS},    {"row-resize", IDC_SIZENS},  {"nwse-resize", IDC_SIZENWSE},
        {"nw-resize", IDC_SIZENWSE}, {"se-resize", IDC_SIZENWSE}, {"nesw-resize", IDC_SIZENESW},
        {"ne-resize", IDC_SIZENESW}, {"sw-resize", IDC_SIZENESW}};
    const auto found = std::ranges::find(names, style, &std::pair<std::string_view, const wchar_t*>::first);
    // Styles that are not listed, such as "default", get the arrow.
    return found == std::end(names) ? IDC_ARROW : found->second;
}

// Copies a picture; answers the rows that have changed.
std::pair<int, int> CopyRows(const SkBitmap& from, SkBitmap& to) {
    // If no row differs, the result is {height, 0}: a begin behind the end, by which OnPicture
    // sees that nothing has changed. If rows 3 and 7 differ, it is {3, 8}, with the equal rows
    // between them included.
    int first = from.height(), last = -1;
    // Four bytes for each pixel. Both pictures must have the same size, which OnPicture checks
    // before.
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
    // Cleared first, so that nothing that happens during closing reaches an owner that may be
    // going away itself.
    owner = {};
    Close();
    if (m_hWnd) DestroyWindow();
}

// Nothing of the page goes on without its window.
void EnginePage::Close() {
    // Comes first because it may still wait for the page to deliver the copy that is to be
    // printed. Close can run twice, from WM_DESTROY and from the destructor; the second time it
    // finds nothing to do.
    LeavePaper();
    if (document) Of(document).Close();
    if (bridge) bridge->Close();
    page.reset();
    errand.reset();
}

bool EnginePage::CreateIn(CWnd& parent, const CRect& rect) {
    if (!PageWindow::CreateIn(parent, rect)) return false;
    dropTarget.Register(this);
    TmsWindows::WatchSight(m_hWnd);
    errand.emplace();  // the engine is being loaded
    EngineLink::Get().Open(*this, [this](IEngine* opened) { OnEngine(opened); });
    return true;
}

void EnginePage::OnEngine(IEngine* opened) {
    if (!opened) {
        errand.reset();
        // The owner may destroy this window while it replaces it, so the callback is copied and no
        // member is touched after it.
        const auto replace = owner.onUnusable;
        return replace();
    }
    engine = opened;
    page = engine->MakePage(*this);
    bridge = std::make_shared<PageBridge>(
        *engine, *page, [this] { return owner.getExternal ? owner.getExternal() : PageBridge::Object(); },
        [this] { Use(); });
    CRect client;
    GetClientRect(client);
    // The window may have been resized, zoomed, shown or focused while the engine was loading. The
    // handlers skip a missing page, so the present state is handed over here.
    page->SetSize(client.Size());
    page->SetZoom(zoom / 100.0);
    page->SetState(isVisible, hasFocus);
    UpdateStyles();
    Invalidate(FALSE);
    UpdateErrand();
    // Navigate was called before there was a page and has only noted the address.
    if (isWanted) Navigate(wanted);
}

// Navigation

void EnginePage::Navigate(const std::wstring& address) {
    wanted = address;
    isWanted = true;
    if (!page) return;                       // as soon as there is an engine
    if (address.empty() && shown.empty()) {  // nobody goes back to no page
        // There is nothing to load, but the owner still hears of an empty page, and as with a real
        // one only after this call has returned.
        PostMessage(WM_TELLEMPTY);
        return;
    }
    const Alive alive(this);
    // The question may run code that destroys this window, so `alive` is checked after it.
    if (!PageWindow::MayNavigate(address, false) || !alive) return;
    engine->AllowInternet(TmsUtl::IsUserAllowedToUseInternet());
    // The address as the engine writes it. NameOf compares with it in order to give owners back
    // the name that they used themselves.
    ownAddress = Leave().Load(ToAddress(address));
    const std::string whole = WithoutMarkOf(ownAddress);
    // An address that a link has reached before does not become the program's by being asked for
    // again.
    if (!GetForeignAddresses().contains(whole)) ownAddresses.insert(whole);
}

void EnginePage::Refresh() {
    if (!page) return;
    // No page has been committed yet, so there is nothing to reload. The wanted address is tried
    // again, if there is one.
    if (shown.empty()) return wanted.empty() ? void() : Navigate(wanted);
    engine->AllowInternet(TmsUtl::IsUserAllowedToUseInternet());
    Leave().Reload();
}

void EnginePage::Go(int steps) {
    const auto target = page ? page->GetNeighbour(steps) : std::nullopt;
    const Alive alive(this);
    // The same question as for a new address, but with the address of the neighbour in the
    // history. Without a neighbour nothing happens.
    if (target && PageWindow::MayNavigate(NameOf(*target), false) && alive) Leave().Go(steps);
}

// A page that was silenced may ask for ever, and would not hear that it shall go.
IEnginePage& EnginePage::Leave() {
    // A navigation by the program or the person starts the counts anew: questions in a row, and
    // pages that came without a press.
    asksInRow = visits = 0;
    if (std::exchange(isMuted, false)) page->Kill();
    return Use();
}

bool EnginePage::MayNavigate(const std::string& address, Cause cause) {
    engine->AllowInternet(TmsUtl::IsUserAllowedToUseInternet());
    const std::wstring name = NameOf(address);
    // The second argument tells whether somebody other than the program wants to go there.
    if (!PageWindow::MayNavigate(name, cause != Cause::Program)) return false;
    // Nothing would come, and what stands here would be lost.
    if (TmsUtl::IsUserAllowedToUseInternet() || !SystemIO::URL::IsWebAddress(name)) return true;
    if (!isSilent) TmsComponent::MessageMgr::ShowMessage(Resources::GetString(kOfflineText));
    return false;
}

// The program's object is for pages that it has brought itself: those it asks for, unless anybody on the way
// could change them, and those that were installed with it.
bool EnginePage::IsTrusted(const std::string& address) const {
    const std::wstring scheme = SchemeOf(ToWide(address));
    if (scheme == L"file") {
        // Resolves links and "..", so that a path which merely begins like the program's directory
        // but leads out of it does not match. After an error the path is empty, and the size check
        // below rejects it.
        const auto whole = [](const std::wstring& path) {
            std::error_code unknown;
            return std::filesystem::weakly_canonical(TmsKernel::NativePath(path), unknown).native();
        };
        const std::string installed = whole(INIGetAppDir().ToStdString());
        if (installed.size() > 1 &&
            whole(PathOfAddress(WithoutMark(ToWide(address)))).starts_with(installed + '/'))
            return true;
    }
    // ownAddresses holds addresses without marks, hence the mark is cut off here too.
    return scheme != L"http" && ownAddresses.contains(WithoutMarkOf(address));
}

void EnginePage::OnStarted(const std::string& address) {
    UpdateStyles();
    // Set anew at each start, because the page before may have been entitled to the program's
    // object while this one is not.
    page->SetScripts(watcherScript, std::string(printScript) + transferScript,
                     owner.getExternal && IsTrusted(address) ? bridge->GetScript() : "");
}

std::wstring EnginePage::NameOf(const std::string& address) const {
    // An owner that asked for a path hears that path again and not the URL made from it.
    return address == ownAddress ? wanted : ToWide(address);
}

void EnginePage::OnCommitted(const std::string& address) {
    // A silenced page stays silent when it is loaded again or just moves to another mark. Another
    // address ends that.
    if (WithoutMarkOf(std::exchange(shown, address)) != WithoutMarkOf(address)) isMuted = false;
    isDead = isSettling = hasChanged = canUndo = canRedo = false;
    // Counts pages since the last press or navigation from here. UpdateErrand gives up waiting for
    // pages that keep leading to others.
    ++visits;
    tip.clear();
    // A question that the former page left open must not stop Evaluate in the new one.
    awaited.reset();
    silentSince.reset();
    // The elements of the former document lose the page before there is a new document. Their
    // paths would otherwise point into a different tree.
    if (document) Of(document).Close();
    document = std::make_shared<EngineDocument>(this);
    isOwn = IsTrusted(address);
    if (!isOwn) GetForeignAddresses().insert(WithoutMarkOf(address));
    // The bridge has to know which page it serves before the owner hears of it and begins to use
    // it.
    bridge->Reset(isOwn);
    // Cleared before the owner is told, because the owner may call SetEditable in its callback.
    // The engine is switched back below only if the owner has not done so.
    const bool wasEditable = std::exchange(isEditable, false);
    const Alive alive(this);
    TellNavigated(NameOf(address));
    if (alive && page && wasEditable && !isEditable) page->SetEditable(false);
}

void EnginePage::TellNavigated(const std::wstring& address) {
    const Alive alive(this);
    // A copy, since onNavigated may give this window another owner or destroy it.
    const Owner told = owner;
    if (told.onNavigated) told.onNavigated(address);
    if (alive && told.onHistoryChanged) told.onHistoryChanged();
}

void EnginePage::OnMoved(const std::string& address) {
    // The address has changed within the same document, which is why `document` and its elements
    // stay valid here.
    if (address.empty() || std::exchange(shown, address) == address) return;
    if (!isOwn && !IsTrusted(address)) GetForeignAddresses().insert(WithoutMarkOf(address));
    TellNavigated(NameOf(address));
}

// The desktop opens it as a document. No link runs a program.
void EnginePage::OnFile(const std::string& address) {
    const std::wstring name = ToWide(address);
    const std::string file = TmsKernel::NativePath(PathOfAddress(name));
    if (SchemeOf(name) == L"file" && access(file.c_str(), X_OK) == 0) return;
    ShellExecuteW(m_hWnd, nullptr, name.c_str(), nullptr, nullptr, SW_SHOWNORMAL);
}

void EnginePage::OnLoaded() {
    const Alive alive(this);
    const auto onCompleted = owner.onCompleted;
    if (onCompleted) onCompleted(NameOf(shown));
    if (!alive || !page) return;
    const auto pointer = FindPointer();
    if (pointer) page->MovePointer(*pointer, 0, Modifiers());  // it rests where the former page had it
    Use();
    // Print was called before there was anything to print.
    if (std::exchange(printsWhenLoaded, false)) Print();
}

void EnginePage::OnDied() {
    bridge->Reset(false);
    // Holds until the next page is committed. Meanwhile no script is run to ask the page for
    // values.
    isDead = true;
    silentSince.reset();
    isSettling = hasChanged = false;
    // Nobody is left to take the answer. ShowDialog notices the change if it is still showing the
    // question.
    dialog.reset();
    picture.reset();
    Invalidate(FALSE);
    UpdateErrand();
}

// The document

// Whoever waits for a page that hangs would hold up all windows. What the person does in it, or on the way
// out, tells how long it has been silent already.
void EnginePage::Listen(int rounds) {
    // One question at a time: silentSince is set from the asking until the answer.
    if (!page || isDead || dialog || shown.empty() || silentSince) return;
    silentSince = Clock::now();
    // The script does nothing. That it is answered at all shows that the page still works.
    page->Run("return ''", IEnginePage::World::Watcher, [this, rounds](const std::optional<std::string>&) {
        silentSince.reset();
        if (rounds > 1) Listen(rounds - 1);
    });
}
// It waited for us.
void EnginePage::ForgiveSilence() {
    // The clock starts again instead of stopping, since the answer is still due.
    if (silentSince) silentSince = Clock::now();
}
int EnginePage::GetRest(int patience) const {
    constexpr int shortest = 100;  // what it has said may not have come in yet
    if (!silentSince) return patience;
    const auto silence = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - *silentSince);
    // With a patience of 300, a page silent for 120 ms gets another 180. After 250 ms only 50
    // would be left, so it gets the shortest time, 100.
    return static_cast<int>(std::max<int64_t>(patience - silence.count(), shortest));
}

std::optional<std::string> EnginePage::Evaluate(const std::string& expression, int patience) {
    if (!page || isDead || shown.empty()) return {};
    // The page is in the middle of a call to the program's object, so the expression takes the way
    // through the bridge.
    if (bridge->IsAsked()) return bridge->Evaluate("String(" + expression + ")");
    if (dialog && isSilent) AnswerDialog({});
    // A page with an open question cannot answer, and one that still owes an earlier answer would
    // just cost the same wait again.
    if (dialog || (awaited && !*awaited)) return {};
    // Shared with the callback, which may come long after this method has given up.
    const auto answer = std::make_shared<Answer>();
    page->Run("return String(await " + expression + ")", IEnginePage::World::Watcher,
              [answer](const std::optional<std::string>& text) { *answer = text; });
    const Alive alive(this);
    // The wait also ends when the window goes, the page dies or a question appears, as no answer
    // is to be expected then.
    const bool isLate =
        !engine->Wait([&] { return *answer || !alive || isDead || dialog; }, GetRest(patience));
    // Remembered so that the following calls return at once until this answer has arrived.
    if (isLate && alive) awaited = answer;
    return answer->value_or(std::nullopt);
}

void EnginePage::AskSource(std::function<void(const std::string& html)> tell) {
    if (!page || shown.empty()) return tell({});
    Use().Run("return document.documentElement.outerHTML", IEnginePage::World::Watcher,
              [tell = std::move(tell)](const std::optional<std::string>& html) {
                  // A page that cannot answer causes no call at all, whereas a missing page is
                  // reported above with an empty text.
                  if (html) tell(*html);
              });
}

void EnginePage::RunScript(const std::wstring& code, const std::wstring&) {
    // Runs among the page's own scripts, so it can use their functions and variables. The requests
    // of this class run in the world of the watcher.
    if (page) Use().Run(ToUtf8(code), IEnginePage::World::Page, {});
}

void EnginePage::SetEditable(bool editable) {
    isEditable = editable;
    if (page) Use().SetEditable(editable);
}

// Whoever prints twice while he is asked is asked once.
void EnginePage::Print() {
    if (shown.empty()) {
        // OnLoaded makes up for it, provided that an address is on its way.
        printsWhenLoaded = isWanted && !wanted.empty();
        return;
    }
    if (!page) return;
    if (isDead) return TellPageIsSilent();
    // If the copy has not come when the timer fires, WindowProc clears isCopying and tells the
    // person.
    SetTimer(printTimer, longestCopy);
    isCopying = true;
    Use().Run("return tms.paper()", IEnginePage::World::Watcher,
              [this](const std::optional<std::string>& copy) {
                  // A copy that comes after the timer, or the second one after two calls, finds
                  // the flag cleared and is dropped.
                  if (!std::exchange(isCopying, false)) return;
                  KillTimer(printTimer);
                  paper = copy.value_or("");
                  PostMessage(WM_PRINT);
              });
}

// The sheets don't need this window any more.
void EnginePage::AskForPrinter(const std::string& asked) {
    // The questions of the printer run a message loop, in which another request may arrive.
    if (std::exchange(isAskingForPrinter, true)) return;
    const Alive alive(this);
    PrintPaper(engine, this, asked, shown);
    if (alive) isAskingForPrinter = false;
}

// Nor does what was asked for just before it goes.
void EnginePage::LeavePaper() {
    // The copy may be nearly done, so it gets a last chance while there still is a page. An open
    // question would keep it from ever coming.
    if (isCopying && page && !dialog)
        engine->Wait([&] { return !isCopying || isDead || dialog; }, GetRest(longestValue));
    // The empty text is not the same as no value: it still causes a print below, only without a
    // copy of the page.
    if (std::exchange(isCopying, false) || std::exchange(printsWhenLoaded, false)) paper = "";
    if (paper) PrintPaperLater(engine, *std::exchange(paper, {}), shown);
}

// Looks

void EnginePage::SetZoom(int percent) {
    // The lower bound also keeps InPage from dividing by zero.
    zoom = std::clamp(percent, 10, 1000);
    if (page) Use().SetZoom(zoom / 100.0);
}

// Pages without colours of their own are as white as they are written for, unless the owner has some.
void EnginePage::UpdateStyles() {
    if (!page) return;
    std::string styles = owner.getStyles ? owner.getStyles() : std::string();
    // Paint uses the same colour where the picture does not reach yet.
    ground = styles.empty() ? SK_ColorWHITE : Glazier::SchemeColorAt(Glazier::Color_Field).ToSkColor();
    Use().SetGround(ground);
    if (!styles.empty()) {  // what one writes in looks like the text around it
        // Put in front, so that rules of the owner with the same weight come later and win.
        styles.insert(0, "button, input, select, textarea { font: inherit; }\n");
        if (Glazier::Schemes().IsDark()) styles.insert(0, ":root { color-scheme: dark; }\n");
    }
    page->SetStyles(styles);
}

void EnginePage::OnPicture(const SkBitmap& pixels) {
    // Comparing rows needs equal sizes. After a resize the picture is taken over whole and the
    // window painted anew.
    if (picture.dimensions() != pixels.dimensions()) {
        picture.allocPixels(pixels.info());
        pixels.readPixels(picture.pixmap());
        return Invalidate(FALSE);
    }
    const auto [first, end] = CopyRows(pixels, picture);
    const CRect changed(0, first, pixels.width(), end);
    if (first < end) InvalidateRect(changed, FALSE);
    // Paint asks for the next picture. If no row has changed or nothing of the window is left to
    // paint, no WM_PAINT comes, and without this call the pictures would stop.
    if (first >= end || (isVisible && !GetUpdateRect(nullptr))) AskForPicture();  // nothing of it is in sight
}

// A desktop in memory has a clock of its own, which stands still while it waits for the page.
void EnginePage::AskForPicture() {
    const int rate = TmsWindows::GetPictureRate(m_hWnd);
    if (!IDisplay::Get().IsHeadless()) return page->NextPicture(rate);
    // Somebody is waiting for the page, so the picture is wanted at once and not at the pace of
    // the timer.
    if (errand) return page->NextPicture();
    // The timer follows the clock of that desktop: a rate of 50 gives 20 ms. It fires once, as
    // WindowProc kills it.
    SetTimer(pictureTimer, static_cast<UINT>(1000 / rate));
}

// The page paints the next picture when this one has been shown: none while the window is hidden.
void EnginePage::Paint() {
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    SkCanvas* const canvas = TmsDrawing::GetCanvas(dc);
    if (!canvas) return;
    SkPaint paint;
    paint.setColor(ground);
    // After a resize the picture has the former size until the engine delivers a new one. The
    // ground fills the rest.
    if (picture.width() < client.Width() || picture.height() < client.Height())
        canvas->drawRect(SkRect::MakeIWH(client.Width(), client.Height()), paint);
    if (!picture.drawsNothing())
        canvas->drawImage(SkImages::RasterFromPixmap(picture.pixmap(), nullptr, nullptr), 0, 0);
    if (page) AskForPicture();
}

// Notes of the watching script

void EnginePage::OnNote(const std::string& text) {
    std::istringstream lines(text);
    std::string kind, value;
    // A note has its kind in the first line, a value in the second and, for tips and clicks, free
    // text behind them, which may have several lines itself.
    std::getline(lines, kind);
    std::getline(lines, value);
    if (kind == "cursor") {
        cursor = CursorOf(value);
        // Otherwise another window decides on the cursor. The name is kept in any case for the
        // next WM_SETCURSOR.
        if (GetCapture() == this || FindPointer())  // it may have gone on
            SetCursor(LoadCursorW(nullptr, cursor.c_str()));
    } else if (kind == "tip") {
        // The 2 stands for the two line ends. With "tip" and a value of 15 characters the text
        // begins at 3 + 15 + 2 = 20.
        tip = value.empty() ? std::wstring() : ToWide(text.substr(kind.size() + value.size() + 2));
        std::istringstream numbers(value);
        int x = 0, y = 0;
        numbers >> x >> y;
        // The sides are in units of the page and are scaled, while x and y are added as they come:
        // x = 10 and a side of 20 at 150 percent give 40. Each call reads the next number, so the
        // order of the four lines below matters.
        const auto next = [&] {
            double side = 0;
            numbers >> side;
            return static_cast<int>(std::lround(side * zoom / 100));
        };
        tipRect.left = x + next();
        tipRect.top = y + next();
        tipRect.right = x + next();
        tipRect.bottom = y + next();
    } else if (kind == "past") {
        // Two digits, first undo and then redo: "10" means that there is something to undo but
        // nothing to redo.
        canUndo = value.starts_with('1');
        canRedo = value.ends_with('1');
    } else if (kind == "frame") {
        OnFrame(value);
    } else if (kind == "released") {
        OnClicked();
    } else if (kind == "press") {
        selects = value == "selects";
        // Without a starting point OnMouse begins no drag, however far the pointer goes.
        if (value != "drags") dragFrom.reset();
        drags = value == "drags";
    } else if (kind == "copied") {
        OnCopied();
    } else if ((kind == "click" || kind == "dblclick") && document) {
        std::vector<int> path;
        std::istringstream steps(value);
        // "1.0.3" becomes {1, 0, 3}, the steps that EngineElement follows from the root.
        for (std::string step; std::getline(steps, step, '.');) path.push_back(std::atoi(step.c_str()));
        const size_t head = kind.size() + value.size() + 2;
        // If the note ends after the value, the element gets no text and asks the page for it
        // later.
        const auto element = std::make_shared<EngineElement>(
            Of(document).GetPage(), path, head < text.size() ? text.substr(head) : std::string());
        const auto onClick = owner.onClick;
        if (onClick) onClick(element, kind == "dblclick");
    }
}

// What an element has as its title. Elsewhere the windows around may have a tip.
bool EnginePage::TellTip(ToolTipRequest request, ToolTipQuery& query) {
    if (tip.empty() || request == ToolTipRequest::CustomTip) return false;
    if (request == ToolTipRequest::MayShow) query.flags |= 1;
    if (request == ToolTipRequest::FindTool) query.id = 0;
    if (request == ToolTipRequest::Texts) {
        query.text = tip;
        query.rect = tipRect;
        // The rectangle is kept in coordinates of the window, but the tip wants those of the
        // screen.
        ClientToScreen(query.rect);
    }
    return true;
}

// The page draws its own caret; this one tells input methods where they are wanted.
void EnginePage::OnCaret(const std::optional<CRect>& place, bool isSecret) {
    // A caret without height counts as none.
    caret = place && place->Height() ? place : std::nullopt;
    if (::GetFocus() != m_hWnd) return;
    if (!caret) {
        DestroyCaret();
        return;
    }
    TmsWindows::CreateCaret(m_hWnd, 0, caret->Height(),
                            isSecret ? TmsWindows::CaretFor::Signs : TmsWindows::CaretFor::Text);
    PlaceCaret();
}

void EnginePage::PlaceCaret() {
    if (!caret || ::GetFocus() != m_hWnd) return;
    CPoint corner = caret->TopLeft();
    // The place is relative to the innermost frame, so the offsets of the frames around it are
    // added. At 200 percent, frames at (10, 20) and (5, 5) add (30, 50).
    for (const CSize& frame : frames) corner += CSize(frame.cx * zoom / 100, frame.cy * zoom / 100);
    SetCaretPos(corner.x, corner.y);
}

// Its depth, and where the one stands in it that has the focus, if any.
void EnginePage::OnFrame(const std::string& place) {
    std::istringstream numbers(place);
    size_t depth = 0;
    double left = 0, top = 0;
    numbers >> depth;
    // Frames at this depth and below are forgotten before the new one is added. With two known, "1
    // 30 40" keeps the outer one and replaces the inner; "0" leaves none.
    frames.resize(std::min(depth, frames.size()));
    if (numbers >> left >> top) frames.push_back(CSize(static_cast<int>(left), static_cast<int>(top)));
    PlaceCaret();
}

// Questions

void EnginePage::OnDialog(DialogKind kind, const std::string& message, const std::string& text) {
    const Alive alive(this);
    // Calls to the program's object arrive as prompts too. The bridge answers those, and no
    // question is shown.
    if (kind == DialogKind::Prompt && bridge->Answer(message, text)) {
        if (alive) ForgiveSilence();
        return;
    }
    // Shared, because ShowDialog holds on to it during modal windows and compares it afterwards to
    // see whether this question still stands.
    dialog = std::make_shared<Dialog>(Dialog{kind, message, text});
    // An open question waits for the person, so the page no longer counts as busy.
    UpdateErrand();
    if (isSilent) return ShowDialog();
    bridge->StopWaiting();
    PostMessage(WM_ASKPERSON);  // somebody may be waiting for the page right now
}

// Whoever is asked again and again, without a press in the page, may silence it.
void EnginePage::ShowDialog() {
    // The message may arrive when the question has been answered already or is just being shown.
    if (!dialog || std::exchange(dialog->isShown, true)) return;
    const auto held = dialog;
    const Dialog& asked = *held;
    const Alive alive(this);
    const bool isLeaving = asked.kind == DialogKind::Leave;
    // The question whether to leave a page does not count, and it is still put to the person after
    // the page was silenced.
    const int row = isLeaving ? 0 : ++asksInRow;
    const bool isHeard = !isSilent && IsWindowVisible() && (!isMuted || isLeaving);
    bool isEnough = isMuted;
    std::optional<std::string> answer;
    if (!isHeard) {
        // With nobody to ask, leaving is agreed to. Other questions get no answer, as if they had
        // been cancelled.
        if (isLeaving) answer = "";
    } else if (asked.kind == DialogKind::Prompt && asked.message == "tms-print") {
        AskForPrinter(asked.text);
    } else if (asked.kind == DialogKind::Prompt) {
        const auto text = AskForText(this, ToWide(asked.message), ToWide(asked.text));
        if (text) answer = ToUtf8(*text);
    } else if (asked.kind == DialogKind::Alert && row > 1) {
        // From the second message in a row on, a line is added and Cancel silences the page.
        const auto text = FromUtf8(asked.message) + L"\n\n" + Resources::GetString(L"tmsfrmwk_page_enough");
        isEnough = TmsComponent::MessageMgr::ShowConfirmation(okOrCancel, text) != IDOK;
    } else if (asked.kind == DialogKind::Alert) {
        TmsComponent::MessageMgr::ShowMessage(FromUtf8(asked.message));
    } else if (TmsComponent::MessageMgr::ShowConfirmation(okOrCancel, FromUtf8(asked.message)) == IDOK) {
        answer = "";
    }
    // From the third question in a row on, one that was declined is followed by the question
    // whether the page may go on asking. An answered one is not.
    if (alive && isHeard && row > 2 && !answer && asked.kind != DialogKind::Alert)
        isEnough = TmsComponent::MessageMgr::ShowConfirmation(
                       okOrCancel, Resources::GetString(L"tmsfrmwk_page_again")) != IDOK;
    // While the window was open the page may have died, or this question may have been replaced.
    // An answer would go to the wrong one.
    if (!alive || dialog != held) return;
    isMuted = isEnough;
    AnswerDialog(answer);
}

void EnginePage::AnswerDialog(const std::optional<std::string>& answer) {
    // Cleared before the page goes on, since it may ask the next question right away.
    dialog.reset();
    // The time that the person took to think is not silence of the page.
    ForgiveSilence();
    if (page) Use().AnswerDialog(answer);
    UpdateErrand();
}

void EnginePage::OnOptions(const std::vector<PageOption>& options, const CRect& field) {
    CMenu menu;
    menu.CreatePopupMenu();
    UINT number = 0;
    for (const PageOption& option : options)
        AppendMenuW(menu.m_hMenu,
                    MF_STRING | (option.isEnabled && !option.isGroup ? 0u : MF_GRAYED) |
                        (option.isSelected ? MF_CHECKED | MF_HILITE : 0u),  // begins there
                    ++number, ToMenuText(FromUtf8(option.text)).c_str());
    CPoint place(field.left, field.bottom);
    ClientToScreen(&place);
    const Alive alive(this);
    const BOOL chosen = ::TrackPopupMenu(menu.m_hMenu, TPM_RETURNCMD, place.x, place.y, 0, m_hWnd, nullptr);
    if (alive && page) Use().ChooseOption(chosen - 1);
}

void EnginePage::OnFileField() {
    const Alive alive(this);
    CFileDialog dialog(TRUE, nullptr, nullptr, OFN_FILEMUSTEXIST, nullptr, this);
    const bool isChosen = dialog.DoModal() == IDOK;
    // The page is answered after Cancel too, with an empty name.
    if (alive && page) Use().ChooseFile(isChosen ? TmsKernel::NativePath(dialog.GetPathName()) : "");
}

void EnginePage::OnGiven(const std::string& file, const std::string& name) {
    // The name comes from outside and may contain directories. Just its last part is proposed:
    // "a/b.txt" becomes "b.txt".
    const auto shownName = ToWide(std::filesystem::path(name).filename());
    CFileDialog dialog(FALSE, nullptr, shownName.c_str(), OFN_OVERWRITEPROMPT | OFN_PATHMUSTEXIST, nullptr,
                       this);
    if (!isSilent && IsWindowVisible() && dialog.DoModal() == IDOK) {
        const std::string target = TmsKernel::NativePath(dialog.GetPathName());
        std::error_code error;  // it may lie on another disk
        std::filesystem::copy_file(file, target, std::filesystem::copy_options::overwrite_existing, error);
        if (error)
            TmsComponent::MessageMgr::ShowError(TmsStringT<wchar_t>::FormatTexts(
                Resources::GetString(L"tmsfrmwk_file_not_made").c_str(), {FromUtf8(target)}));
    }
    // The delivered file is removed whether it was copied, declined or could not be copied.
    unlink(file.c_str());
}

void EnginePage::OnLogin(const std::string& place) {
    const Alive alive(this);
    const auto ask = [&](const wchar_t* question, bool isSecret) {
        const auto text =
            TmsStringT<wchar_t>::FormatTexts(Resources::GetString(question).c_str(), {FromUtf8(place)});
        return AskForText(this, text.ToStdString(), {}, isSecret);
    };
    // UpdateErrand must not count the page as busy while it waits for a person to type.
    isAskingForLogin = true;
    UpdateErrand();
    std::optional<std::wstring> name, password;
    if (!isSilent && IsWindowVisible()) name = ask(L"tmsfrmwk_page_name", false);
    if (name && alive) password = ask(L"tmsfrmwk_page_password", true);
    if (!alive || !page) return;
    isAskingForLogin = false;
    // A name without a password counts as cancelled.
    if (password)
        Use().LogIn(std::pair(ToUtf8(*name), ToUtf8(*password)));
    else
        Use().LogIn({});
}

void EnginePage::ShowMenu(CPoint screen) {
    // The menu key has no position, which the message expresses by (-1, -1). The menu then opens
    // at the upper left corner.
    const bool isByKey = screen == CPoint(-1, -1);
    CPoint point = screen;
    if (isByKey)
        ClientToScreen(&screen), point = {};
    else
        ScreenToClient(&point);
    // A page that cannot be asked still gets a menu. This text neither begins with "edit" nor ends
    // with "selected", so it brings the entries for moving.
    if (!page || isDead || shown.empty()) return ShowMenu(screen, "show nothing");
    page->Run(
        "return await tms.menu(" + InPage(point) + ")", IEnginePage::World::Watcher,
        [this, screen](const std::optional<std::string>& offer) { ShowMenu(screen, offer.value_or("")); });
}

void EnginePage::ShowMenu(CPoint screen, const std::string& offer) {
    const Alive alive(this);
    const auto onContextMenu = owner.onContextMenu;
    // No menu appears if the page offers none or the owner has shown its own.
    if (offer.empty() || (onContextMenu && onContextMenu(screen)) || !alive) return;
    const bool canEdit = offer.starts_with("edit"), isSelected = offer.ends_with("selected");
    // Starts at 1, since 0 means that nothing was chosen. From Cut on, the order must be that of
    // `commands` below.
    enum : UINT { Back = 1, Forward, Reload, Undo, Cut, Copy, Paste, SelectAll };
    struct Entry {
        UINT id;
        const wchar_t* caption;
        bool isOn;
    };
    const Entry moves[] = {{Back, L"tmsfrmwk_page_back", CanGo(-1)},
                           {Forward, L"tmsfrmwk_page_forward", CanGo(1)},
                           {Reload, L"tmsfrmwk_page_refresh", true}};
    const Entry edits[] = {
        {Undo, L"tmsfrmwk_edit_undo", true},
        {Cut, L"tmsfrmwk_edit_cut", isSelected},
        {Copy, L"tmsfrmwk_edit_copy", isSelected},
        {Paste, L"tmsfrmwk_edit_paste", IsClipboardFormatAvailable(CF_UNICODETEXT) != FALSE},
        {SelectAll, L"tmsfrmwk_edit_all", true}};
    CMenu menu;
    menu.CreatePopupMenu();
    const auto add = [&](const Entry& entry) {
        AppendMenuW(menu.m_hMenu, entry.isOn ? MF_STRING : MF_STRING | MF_GRAYED, entry.id,
                    Resources::GetString(entry.caption).c_str());
    };
    if (canEdit)
        std::ranges::for_each(edits, add);
    else
        std::ranges::for_each(moves, add);
    if (!canEdit && isSelected) {
        AppendMenuW(menu.m_hMenu, MF_SEPARATOR, 0, nullptr);
        // The entry for Copy, which is useful outside of fields as well.
        add(edits[2]);
    }
    const BOOL chosen = ::TrackPopupMenu(menu.m_hMenu, TPM_RETURNCMD, screen.x, screen.y, 0, m_hWnd, nullptr);
    if (!alive || !page) return;
    if (chosen == Back) Go(-1);
    if (chosen == Forward) Go(1);
    if (chosen == Reload) Refresh();
    if (chosen == Undo) Use().Run("return await tms.undo()", IEnginePage::World::Watcher, {});
    // Must come before the command below, which pastes what the page has been given here.
    if (chosen == Paste) OfferClipboard();
    static constexpr const char* commands[] = {"Cut", "Copy", "Paste", "SelectAll"};
    // Paste is 7 and Cut is 5, so the index is 2, "Paste".
    if (chosen >= static_cast<BOOL>(Cut)) Use().Edit(commands[chosen - static_cast<BOOL>(Cut)]);
}

// The clipboard

// The page hears of it before it has written: what it answers afterwards comes behind.
void EnginePage::OnCopied() {
    page->Run("return ''", IEnginePage::World::Watcher, [this](const std::optional<std::string>&) {
        // The text may be stored under either of the two names; the one with the character set is
        // tried first.
        std::wstring text = ToWide(page->GetCopied("text/plain;charset=utf-8"));
        if (text.empty()) text = ToWide(page->GetCopied("text/plain"));
        const std::string html = page->GetCopied("text/html");
        if (text.empty() && html.empty()) return;
        const HGLOBAL block = TmsOle::BlockFromText(text);
        const auto* const bytes = static_cast<const BYTE*>(GlobalLock(block));
        // The bytes are copied into the vector, so the block can be freed before the data is
        // handed over.
        std::vector<std::pair<std::wstring, std::vector<BYTE>>> contents = {
            {L"CF_UNICODETEXT", {bytes, bytes + GlobalSize(block)}}};
        GlobalFree(block);
        if (!html.empty()) contents.push_back({L"text/html", {html.begin(), html.end()}});
        TmsClip::SetClipboardData(TmsClip::MimeDataView(std::move(contents)));
    });
}

void EnginePage::OfferClipboard() {
    COleDataObject clipboard;
    clipboard.AttachClipboard();
    const TmsClip::MimeDataView data(clipboard.GetIDataObject());
    std::vector<std::pair<std::string, std::string>> offered = {
        {"text/plain;charset=utf-8", ToUtf8(data.Text())}};
    const std::vector<BYTE> html = data.Get(L"text/html");
    if (!html.empty()) offered.push_back({"text/html", {html.begin(), html.end()}});
    // Replaces what was offered before. It has to run before the key or command that pastes.
    page->SetPasted(offered);
}

// Drags

void EnginePage::BeginDrag(CPoint point) {
    // Taken away at once, so that further moves of the mouse don't begin the same drag again.
    const CPoint from = *std::exchange(dragFrom, std::nullopt);
    Use().Run("return await tms.dragStart(" + InPage(from) + ")", IEnginePage::World::Watcher,
              [this, point](const std::optional<std::string>& answer) {
                  dragged = answer.value_or("");
                  // The page has nothing to drag at this point, and the press goes on as usual.
                  if (dragged.empty()) return;
                  page->PressButton(point, 1, false, 0);  // the rest of it is no click
                  PostMessage(WM_DRAG);
              });
}

void EnginePage::Drag() {
    const auto drag = ReadPageDrag(std::exchange(dragged, {}), picture, zoom);
    const Alive alive(this);
    DWORD effect = DROPEFFECT_NONE;
    if (drag) {
        // The capture from the press would keep the drag from seeing the windows under the
        // pointer.
        if (GetCapture() == this) ReleaseCapture();
        COleDataSource* const source = TmsClip::MakeDataSource(drag->data);
        // The former value is put back afterwards, in case a drag is begun while another one runs.
        const auto former = std::exchange(running, {this, drag->allowed});
        effect = source->DoDragDrop(drag->allowed);
        running = former;
        source->Release();
    }
    // Told even if nothing could be dragged: the page has had its dragStart and needs the end as
    // well, with the effect none.
    if (alive && page)
        Use().Run("return await tms.dragEnd('" + std::string(NameOfEffect(effect)) + "')",
                  IEnginePage::World::Watcher, {});
}

// Within a page texts are moved, elsewhere copied, unless a key says otherwise.
DWORD EnginePage::DropTarget::ChooseEffect(DWORD keys) const {
    const bool canMove = running.allowed & DROPEFFECT_MOVE,
               canCopy = !running.page || (running.allowed & DROPEFFECT_COPY);
    // If a page allows both, a drag within it moves, and with Ctrl it copies. Into another page it
    // copies, and with Shift it moves. From elsewhere `allowed` is none, so copying is what
    // remains.
    const bool moves = keys & MK_CONTROL ? false : keys & MK_SHIFT ? true : running.page == &page;
    if (canMove && (moves || !canCopy)) return DROPEFFECT_MOVE;
    return canCopy ? DROPEFFECT_COPY : running.allowed;
}

DWORD EnginePage::DropTarget::OnDataEnter(CWnd* window, TmsClip::DataPtr data, DWORD keys, CPoint point) {
    types = WriteTypes(data, page.isOwn);
    // A question from an earlier drag may still be open. Its answer goes into the old object and
    // is not read any more.
    asked.reset();
    last = CPoint(-1, -1);
    lastEffect = DROPEFFECT_NONE;
    return OnDataOver(window, data, keys, point);
}

DWORD EnginePage::DropTarget::OnDataOver(CWnd*, TmsClip::DataPtr, DWORD keys, CPoint point) {
    return Ask(NameOfEffect(ChooseEffect(keys)), point,
               IDisplay::Get().IsHeadless() ? longestValue : longestThought);
}

// A page that thinks for long is asked again when it has answered.
DWORD EnginePage::DropTarget::Ask(const char* effect, CPoint point, int patience) {
    if (!page.page || page.isDead || page.shown.empty() || page.dialog || page.bridge->IsAsked())
        return DROPEFFECT_NONE;
    const auto isAnswered = [this] { return asked->has_value(); };
    const Alive alive(&page);
    // While a question is open no second one is sent; this call just waits a little longer for the
    // first.
    if (!asked) {
        asked = std::make_shared<std::optional<std::string>>();
        last = point;
        page.Use().Run("return await tms.dragOver(" + page.InPage(point) + "," + types + ",'" + effect + "')",
                       IEnginePage::World::Watcher, [answer = asked](const std::optional<std::string>& text) {
                           *answer = text.value_or("none");
                       });
    }
    page.engine->Wait([&] { return !alive || isAnswered(); }, patience);
    // The page is still thinking. The last known effect stands until it has answered.
    if (!alive || !isAnswered()) return alive ? lastEffect : DROPEFFECT_NONE;
    std::istringstream answer(**std::exchange(asked, nullptr));
    std::string allowed, caret;
    answer >> allowed >> caret;
    // A second word in the answer asks for the caret to be put where the drag is. A click does
    // that, at the point that was asked about and not where the pointer is by now.
    if (!caret.empty()) {
        page.page->MovePointer(last, 0, 0);
        page.page->PressButton(last, 1, true, 0);
        page.page->PressButton(last, 1, false, 0);
    }
    return lastEffect = EffectNamed(allowed);
}

void EnginePage::DropTarget::OnDragLeave(CWnd*) {
    if (!page.page) return;
    page.Use().Run(asked ? "return await tms.dragLeave(true)" : "return await tms.dragLeave()",
                   IEnginePage::World::Watcher, {});
}

bool EnginePage::DropTarget::OnDataDrop(CWnd*, TmsClip::DataPtr data, DWORD effect, CPoint point) {
    const Alive alive(&page);
    const char* const name = NameOfEffect(effect);
    // An answer that is still due is fetched first; with a question open, the page could not be
    // asked about the final point.
    if (asked) Ask(name, point, longestValue);
    if (alive && !asked && last != point) Ask(name, point, longestValue);  // the caret has yet to come here
    if (!alive || !page.page) return false;
    // Evaluate does not go through Use, so the change that the drop brings is announced here.
    page.Use();
    std::vector<std::wstring> tooLarge;
    const auto done = page.Evaluate("tms.drop(" + page.InPage(point) + "," +
                                    WriteContents(data, page.isOwn, tooLarge) + ",'" + name + "')");
    if (alive && !tooLarge.empty()) {
        page.tooLarge.clear();
        for (const std::wstring& file : tooLarge)
            page.tooLarge += (page.tooLarge.empty() ? L"" : L", ") + file;
        page.PostMessage(WM_TELLTOOLARGE);  // whoever has brought them waits for an answer
    }
    return EffectNamed(done.value_or("none")) != DROPEFFECT_NONE;
}

// Input

std::string EnginePage::InPage(CPoint point) const {
    // From pixels of the window to units of the page: at 200 percent (50, 30) becomes "25,15".
    // Fractions are cut off.
    return std::to_string(point.x * 100 / zoom) + "," + std::to_string(point.y * 100 / zoom);
}

std::optional<CPoint> EnginePage::FindPointer() {
    CPoint point;
    GetCursorPos(&point);
    // Another window may lie over this one at that point.
    if (::WindowFromPoint(point) != m_hWnd) return {};
    ScreenToClient(&point);
    return point;
}

LRESULT EnginePage::OnMouse(UINT message, WPARAM keys, CPoint point) {
    const Alive alive(this);
    const bool isPress =
        message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK || message == WM_MBUTTONDOWN;
    // Text that is still being composed belongs to the place where the caret is now, so it is
    // finished before the press moves the caret.
    if (isPress) TmsWindows::FinishComposition();
    if (isPress && alive && ::GetFocus() != m_hWnd) SetFocus();
    if (!alive || !page) return 0;
    // One bit for each button: 1 for the left one, 4 for the middle one.
    const unsigned held = (keys & MK_LBUTTON ? 1u : 0u) | (keys & MK_MBUTTON ? 4u : 0u);
    switch (message) {
        case WM_MOUSEMOVE: {
            TRACKMOUSEEVENT leave{.dwFlags = TME_LEAVE, .hwndTrack = m_hWnd};
            // Windows reports the leaving once for each request, so it is asked for again at every
            // move.
            TrackMouseEvent(&leave);
            Use().MovePointer(point, held, Modifiers());
            // Pressing again with Shift extends the selection to the pointer.
            if ((held & 1) && selects) page->PressButton(point, 1, true, PageShift);
            if ((held & 1) && drags && dragFrom && IsFarFrom(*dragFrom, point)) BeginDrag(point);
            break;
        }
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            // The release then arrives here even if it happens outside the window.
            SetCapture();
            // Unknown until the script has said what the press does, by a note of the kind
            // "press". Until then dragFrom just marks a possible start.
            selects = drags = false;
            dragFrom = point;
            presses = CountPresses(message == WM_LBUTTONDBLCLK, point);
            if (presses == 1) unheardClicks = 0;
            Use().MovePointer(point, 0, Modifiers());
            page->PressButton(point, 1, true, Modifiers());
            break;
        case WM_LBUTTONUP:
            dragFrom.reset();
            if (GetCapture() == this) ReleaseCapture();
            Use().PressButton(point, 1, false, Modifiers());
            // Counts releases that the script has yet to report; OnClicked waits until it has
            // reported them.
            ++unheardClicks;
            // What a click starts may hang the page, and from here on its silence is measured.
            Listen();
            break;
        case WM_MBUTTONDOWN:
        case WM_MBUTTONUP:
            Use().PressButton(point, 3, message == WM_MBUTTONDOWN, Modifiers());
            break;
        default:
            break;
    }
    return 0;
}

void EnginePage::OnWheel(int turn, bool isAcross, CPoint screen) {
    if (!page) return;
    ScreenToClient(&screen);
    // Turning by 120 at 150 percent gives -180, which scrolls up. Across, the sign is turned round
    // again.
    const int pixels = -turn * zoom / 100;  // a notch is 120
    Use().Scroll(screen, isAcross ? CSize(-pixels, 0) : CSize(0, pixels), Modifiers());
}

int EnginePage::CountPresses(bool isDouble, CPoint point) {
    const LONG now = GetMessageTime();
    // Windows reports double clicks, not triple ones. `presses` still holds the former count here,
    // so a single press soon after a double one and close to it is the third.
    const bool isThird = presses == 2 && now - doubleClickTime <= static_cast<LONG>(GetDoubleClickTime()) &&
                         !IsFarFrom(doubleClickPoint, point);
    doubleClickTime = now;
    doubleClickPoint = point;
    return isDouble ? 2 : isThird ? 3 : 1;
}

// The engine knows single clicks only. What several mean is done when it has done its part.
void EnginePage::OnClicked() {
    if (unheardClicks) --unheardClicks;
    // After two quick clicks the first note leaves one unheard and returns. The second leaves
    // none, and then the double click is carried out.
    if (unheardClicks || presses < 2) return;
    Use().Run((presses == 2 ? "return await tms.double(" : "return await tms.triple(") +
                  InPage(doubleClickPoint) + ")",
              IEnginePage::World::Watcher, {});
}

// A finger that rests asks for the menu, and then clicks nothing.
void EnginePage::OnTouch() {
    constexpr UINT longTouch = 600;  // milliseconds
    const Alive alive(this);
    for (const TouchPoint& touch : GetTouches()) {
        CPoint point = touch.point;
        ScreenToClient(&point);
        const bool begins = touch.phase == PointerPhase::Begin;
        const int phase = begins ? 0 : touch.phase == PointerPhase::Continue ? 1 : 2;
        if (begins) {
            finished = -1;
            if (::GetFocus() != m_hWnd) SetFocus();
            if (!alive || !page) return;
            // A second finger makes it a gesture, which never asks for the menu.
            resting = GetTouches().size() == 1 ? std::optional(touch) : std::nullopt;
            if (resting) SetTimer(touchTimer, longTouch, nullptr);
        } else if (phase == 2 || !resting || IsFarFrom(resting->point, touch.point)) {
            // The timer may still fire, but OnLongTouch does nothing without `resting`.
            resting.reset();
        }
        // The page was already told that this finger is gone when the menu was opened.
        if (touch.finger != finished) Use().Touch(touch.finger, point, phase);
    }
}

void EnginePage::OnLongTouch() {
    KillTimer(touchTimer);
    if (!resting || !page) return;
    const TouchPoint touch = *std::exchange(resting, std::nullopt);
    CPoint point = touch.point;
    ScreenToClient(&point);
    finished = touch.finger;
    // Sent before the end of the touch, which the page would otherwise take for a click.
    Use().Run("return await tms.skipClick(" + InPage(point) + ")", IEnginePage::World::Watcher, {});
    page->Touch(touch.finger, point, 2);
    ShowMenu(touch.point);
}

// Tab goes from field to field and out at the end. Return, Escape and what Alt begins are the dialog's,
// unless the owner sends them here.
bool EnginePage::TakeKey(MSG& message) {
    const auto key = static_cast<UINT>(message.wParam);
    if (message.message != WM_KEYDOWN || isDead || key == VK_RETURN || key == VK_ESCAPE) return false;
    if (key == VK_TAB) {
        if (GetKeyState(VK_CONTROL) < 0 || shown.empty()) return false;
        constexpr PageKey tab{.key = VK_TAB, .place = 0x0F};
        const Alive alive(this);
        // A Shift that the page has not heard yet would hold it up. A page that thinks for long gets no Tab:
        // it would move on later, when nobody expects it.
        const int patience = IDisplay::Get().IsHeadless() ? longestValue : longestTab;
        // An answer shows that the page has caught up with earlier input. If none comes, the Tab
        // is swallowed.
        if (!Evaluate("1", patience) || !alive || !page) return true;
        page->PressKey(tab, true, Modifiers());
        Use().PressKey(tab, false, Modifiers());
        // Only "0" says that the focus has left the last field; then the dialog gets the Tab and
        // moves on. Without an answer the Tab counts as taken.
        return Evaluate("tms.hasFocus()", patience) != "0";  // a field that was left may ask something
    }
    // Sent to the window directly, so that the dialog does not use keys such as the arrows for
    // itself.
    TranslateMessage(&message);
    DispatchMessageW(&message);
    return true;
}

// Pages hear of a key together with what it types.
void EnginePage::OnKeyDown(UINT key, LPARAM word) {
    typing.reset();
    if (!page) return;
    EndComposing();
    const PageKey pressed{.key = static_cast<int>(key),
                          .place = HIWORD(word) & (TmsDisplay::kExtendedKey | 0xFF)};
    if (TmsWindows::HasTyped(pressed.key)) {
        // The character follows as WM_CHAR. OnCharacter joins the two and sends the key then.
        typing = pressed;
        return;
    }
    const unsigned modifiers = Modifiers();
    // Pages paste what they have been given, so the clipboard has to be there before the key is.
    if ((key == 'V' && modifiers == PageControl) || (key == VK_INSERT && modifiers == PageShift))
        OfferClipboard();
    PressKey(pressed);
}

void EnginePage::PressKey(PageKey key) {
    unsigned modifiers = Modifiers();
    if (key.typed)
        modifiers &= PageShift;  // others have chosen the character
    else if (modifiers & (PageControl | PageAlt))
        key.typed = CharacterOfCommand(key.key, modifiers & PageShift);
    // The release has to describe the same key and character as the press did.
    held[key.key] = key;
    Use().PressKey(key, true, modifiers);
    Listen();
}

void EnginePage::ReleaseKey(UINT key) {
    // A release whose press this window has not seen, or has forgotten with the focus, is not
    // passed on.
    const auto released = held.extract(static_cast<int>(key));
    if (page && released) Use().PressKey(released.mapped(), false, Modifiers());
}

void EnginePage::OnCharacter(wchar_t character) {
    if (!page) return;
    const bool isSign = character >= L' ' && character != 127;
    if (typing) {
        PageKey key = *std::exchange(typing, std::nullopt);
        // Keys such as Return produce control characters, which are sent as a key that types
        // nothing.
        key.typed = isSign ? static_cast<char32_t>(character) : 0;
        return PressKey(key);
    }
    if (!isSign) return;
    // -1 means that no key types this character. While something is composed it is used on
    // purpose, since the characters are then the result of the composition.
    const SHORT place = isComposing ? SHORT(-1) : VkKeyScanW(character);
    if (place == -1) {
        isComposing = isComposed = false;
        return Use().Write(ToUtf8(std::wstring(1, character)));
    }
    // It came without a key. Pages may wait for one all the same.
    const int key = place & 0xFF;
    const PageKey pressed{key, static_cast<char32_t>(character),
                          static_cast<int>(MapVirtualKeyW(static_cast<UINT>(key), MAPVK_VK_TO_VSC))};
    const unsigned modifiers = place & 0x100 ? PageShift : 0u;
    Use().PressKey(pressed, true, modifiers);
    page->PressKey(pressed, false, modifiers);
}

// At its end the characters follow that came of it, or none.
void EnginePage::OnComposing() {
    const TmsWindows::Composition& composition = TmsWindows::GetComposition();
    isComposed = isComposing && composition.text.empty();
    // Timers come after posted messages, so characters that result from the composition arrive
    // first and clear isComposed. If none do, EndComposing removes the composed text from the
    // page.
    if (isComposed) SetTimer(composingTimer, 0, nullptr);
    if (!page || composition.text.empty()) return;
    isComposing = true;
    Use().Compose(ToUtf8(composition.text), composition.caret);
}
void EnginePage::EndComposing() {
    KillTimer(composingTimer);
    if (!std::exchange(isComposed, false)) return;
    isComposing = false;
    if (page) Use().Compose({}, 0);
}

LRESULT EnginePage::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    // A press shows that somebody is there, so neither questions nor pages count as running on by
    // themselves any more.
    if (message == WM_LBUTTONDOWN || message == WM_KEYDOWN) asksInRow = visits = 0;
    // The release of the right button is left to the default handling, which makes WM_CONTEXTMENU
    // of it.
    if (message >= WM_MOUSEFIRST && message <= WM_MBUTTONDBLCLK && message != WM_RBUTTONUP)
        return OnMouse(message, wParam, CPoint(lParam));
    switch (message) {
        case WM_DESTROY:
            Close();
            break;
        case WM_ASKPERSON:
            ShowDialog();
            return 0;
        case WM_PRINT:
            if (paper) AskForPrinter(*std::exchange(paper, {}));
            return 0;
        case WM_DRAG:
            Drag();
            return 0;
        case WM_TELLTOOLARGE:
            TmsComponent::MessageMgr::ShowMessage(TmsStringT<wchar_t>::FormatTexts(
                Resources::GetString(L"tmsfrmwk_page_files").c_str(), {tooLarge}));
            return 0;
        case WM_SETTLE:
            Settle();
            return 0;
        case WM_TELLEMPTY: {
            const Alive alive(this);
            TellNavigated({});
            const auto onCompleted = owner.onCompleted;
            if (alive && onCompleted) onCompleted({});
            return 0;
        }
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS | DLGC_WANTCHARS | DLGC_HASSETSEL;  // it has fields of its own
        case WM_ERASEBKGND:
            // Paint covers the whole window, and erasing it before would flicker.
            return 1;
        case WM_PAINT:
            Paint();
            return 0;
        case WM_SIGHTCHANGED:
            isVisible = wParam != 0;
            isSettling &= isVisible;  // it paints nothing any more that could be waited for
            if (page) Use().SetState(isVisible, hasFocus);
            return 0;
        case WM_TAMSOTOOLTIP:
            return TellTip(static_cast<ToolTipRequest>(wParam), *reinterpret_cast<ToolTipQuery*>(lParam));
        case EM_CANUNDO:
            return canUndo;
        case EM_CANREDO:
            return canRedo;
        case WM_SIZE: {
            const CSize size(LOWORD(lParam), HIWORD(lParam));
            // A window without extent keeps the page at its last size.
            if (page && size.cx > 0 && size.cy > 0) Use().SetSize(size);
            return 0;
        }
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            hasFocus = message == WM_SETFOCUS;
            EndComposing();
            // The releases of these keys will go to another window.
            held.clear();
            if (page) Use().SetState(isVisible, hasFocus);
            // The focus came by Tab, so the page is told from which end to enter: with Shift from
            // the back.
            if (page && hasFocus && GetKeyState(VK_TAB) < 0)
                page->Run(GetKeyState(VK_SHIFT) < 0 ? "return await tms.enter(true)"
                                                    : "return await tms.enter(false)",
                          IEnginePage::World::Watcher, {});
            if (!hasFocus) DestroyCaret(), Listen();
            return 0;
        case Glazier::WM_COLORSCHEMECHANGED:
            UpdateStyles();
            return 0;
        case WM_MOUSELEAVE:
            // A point outside, so that nothing in the page stays highlighted as if the pointer
            // were over it.
            if (page) Use().MovePointer({-1, -1}, 0, 0);
            Listen();
            return 0;
        case WM_MOUSEWHEEL:
        case WM_MOUSEHWHEEL:
            OnWheel(GET_WHEEL_DELTA_WPARAM(wParam), message == WM_MOUSEHWHEEL, CPoint(lParam));
            return 0;
        case WM_TOUCH:
            if (!page) return 0;
            OnTouch();
            return TOUCH_TAKEN;
        case WM_KEYDOWN:
            OnKeyDown(static_cast<UINT>(wParam), lParam);
            return 0;
        case WM_KEYUP:
            ReleaseKey(static_cast<UINT>(wParam));
            return 0;
        case WM_CHAR:
            OnCharacter(static_cast<wchar_t>(wParam));
            return 0;
        case WM_IME_COMPOSITION:
            OnComposing();
            return 0;
        case WM_TIMER:
            if (wParam == composingTimer) EndComposing();
            if (wParam == touchTimer) OnLongTouch();
            if (wParam == pictureTimer && KillTimer(pictureTimer) && page) page->NextPicture();
            // A page that asks something goes on afterwards.
            if (wParam == printTimer && !dialog && KillTimer(printTimer) && std::exchange(isCopying, false))
                TellPageIsSilent();
            return 0;
        case WM_CONTEXTMENU:
            ShowMenu(CPoint(lParam));
            return 0;
        case WM_SETCURSOR:
            if (LOWORD(lParam) != HTCLIENT || cursor.empty()) break;
            SetCursor(LoadCursorW(nullptr, cursor.c_str()));
            return TRUE;
        default:
            break;
    }
    return CWnd::WindowProc(message, wParam, lParam);
}

// A desktop in memory has no clock that pages could follow. It waits for them.

IEnginePage& EnginePage::Use() {
    // The first change since the last settling posts one message, and further ones join it. There
    // must be a page here, so callers check that before.
    if (!std::exchange(hasChanged, true) && IDisplay::Get().IsHeadless()) {
        PostMessage(WM_SETTLE);
        UpdateErrand();
    }
    return *page;
}

void EnginePage::Settle() {
    if (isSettling || !std::exchange(hasChanged, false)) return;
    // A page that is hidden, dead or empty paints nothing, so waiting for a picture would never
    // end.
    isSettling = isVisible && !isDead && !shown.empty();
    if (isSettling) {
        page->NextPicture();
        page->Run("await tms.painted()", IEnginePage::World::Watcher,
                  [this, settled = document](const std::optional<std::string>&) {
                      // Another page has been committed meanwhile. OnCommitted has reset the
                      // flags, and this answer says nothing about the new page.
                      if (settled != document) return;
                      isSettling = false;
                      // What changed during the wait may not be in the picture yet, so another
                      // round follows.
                      hasChanged ? Settle() : UpdateErrand();
                  });
    }
    UpdateErrand();
}

// But for one that waits for the person itself, or that goes on and on by itself.
void EnginePage::UpdateErrand() {
    constexpr int mostVisits = 5;
    // More than five pages without a press count as going on by themselves.
    const bool isWaited = page && !isAskingForLogin && !dialog && visits <= mostVisits;
    const bool isBusy = isWaited && (hasChanged || isSettling || page->IsLoading());
    // The errand is begun or ended only when the state changes, so repeated calls do no harm to
    // one that is running.
    if (isBusy != errand.has_value()) isBusy ? void(errand.emplace()) : errand.reset();
}

}  // namespace TmsBrowser
