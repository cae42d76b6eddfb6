// Runs pages with WPE WebKit, which paints them into shared memory.
#include "platform/pages/engine.h"

#include "platform/display/scan-codes.h"
#include "platform/kernel/process.h"
#include "platform/pages/page-bridge.h"
#include "platform/pages/webkit/input-method.h"
#include "platform/pages/webkit/loop.h"
#include "platform/pages/webkit/versions.h"
#include "platform/resources.h"
#include "platform/resources/texts.h"
#include "platform/windows/keys.h"

#include <wayland-server.h>
#include <wpe/fdo.h>
#include <wpe/unstable/fdo-shm.h>

#include <unistd.h>

#include <algorithm>
#include <deque>
#include <string_view>
#include <utility>

using namespace TmsBrowser;

namespace TmsPages {
namespace {

constexpr const char* watcherWorld = "watcher";
constexpr const char* ownerMark = "tms-page";  // key under which a view stores its Page
// The text of a question that the user never sees. A script in the page asks the question to signal to the
// program that the whole page is about to be replaced, not only one of its frames. The engine itself does not
// report this.
constexpr const char* leaveQuestionText = "tms-way-out";
constexpr const char* webFrameMessage = "web frame";  // a message of the watcher script
// Milliseconds that OnResponsive waits before it kills a page that hangs.
constexpr guint hangTimeout = 200;
// After a page has painted, a process for the next page is started with this delay in milliseconds.
constexpr guint spareDelay = 1'000;
// Milliseconds for which the spare process is kept after the last page was closed.
constexpr guint spareLifetime = 10'000;

bool hasSandbox = false;

std::string TakeText(char* text) {
    const std::string copy = text ? text : "";
    g_free(text);
    return copy;
}
std::string ToString(const char* text) { return text ? text : ""; }
std::string_view WithoutFragment(std::string_view address) { return address.substr(0, address.find('#')); }
bool HasScheme(std::string_view address, std::initializer_list<std::string_view> schemes) {
    return std::ranges::any_of(schemes, [&](std::string_view scheme) {
        return g_ascii_strncasecmp(address.data(), scheme.data(), scheme.size()) == 0;
    });
}

template <class T>
void Unref(T*& object) {
    if (object) g_object_unref(std::exchange(object, nullptr));
}

// Collects events for the owners of pages. Reports them only when the engine's functions have returned,
// because an owner may respond by deleting the page.
class Events {
public:
    using Token = std::weak_ptr<void>;  // expires when the page is deleted
    enum class Kind { Plain, Commit, Urgent, Question };

    void Add(const std::shared_ptr<void>& page, std::function<void()> callback, Kind kind) {
        events.push_back({page, std::move(callback), kind});
    }
    void Report(bool onlyUrgent) {
        for (;;) {
            const auto next = std::ranges::find_if(events, [&](const Event& e) {
                return !onlyUrgent || e.kind == Kind::Urgent ||
                       (e.kind == Kind::Question && !HasUnreportedCommit(e.page));
            });
            if (next == events.end()) return;
            const Event event = std::move(*next);
            events.erase(next);
            if (!event.page.expired()) event.callback();
        }
    }

private:
    struct Event {
        Token page;
        std::function<void()> callback;
        Kind kind;
    };
    // Whether the owner must still be told that a new page has replaced the former one. Until then, questions
    // of the new page must wait.
    bool HasUnreportedCommit(const Token& page) const {
        return std::ranges::any_of(events, [&](const Event& e) {
            return e.kind == Kind::Commit && !e.page.owner_before(page) && !page.owner_before(e.page);
        });
    }
    std::deque<Event> events;
};

class Page;

// What the engine paints into. Deleted after the view.
struct Canvas {
    Page* page = nullptr;
    wpe_view_backend_exportable_fdo* exported = nullptr;
    bool hasPicture = false;     // there is a picture; the engine waits until it has been shown
    bool hasPainted = false;     // the engine has painted at least one picture
    CSize size;                  // of the last picture
    bool hasStableSize = false;  // two pictures in a row had the same size
};

struct View {
    Canvas* canvas;
    wpe_view_backend* input;
    WebKitUserContentManager* content;
    WebKitWebView* view;
};

class Engine final : public IEngine {
public:
    explicit Engine(std::function<void()> wake) : loop(std::move(wake)) {
        g_signal_connect(session.GetDownloader(), "download-started", G_CALLBACK(OnDownload), nullptr);
    }

    std::unique_ptr<IEnginePage> MakePage(IEngineOwner& owner, bool isForPrint) override;
    void AllowInternet(bool isAllowed) override;
    void EndSpareProcess() override;
    bool MayUseInternet() const { return mayUseInternet.value_or(false); }
    View TakeView();
    void OnPainted();
    void OnClosed();
    void HandleEvents() override {
        loop.HandleEvents();
        events.Report(false);
    }
    bool Wait(const std::function<bool()>& isDone, int milliseconds) override {
        const auto look = [&] {
            events.Report(true);
            return isDone();
        };
        return loop.HandleEventsUntil(look, milliseconds);
    }

    Loop loop;
    Events events;

private:
    View MakeView();
    void ScheduleSpareView(guint milliseconds);
    static void OnDownload(GObject* session, WebKitDownload* download, gpointer);

    Session session{hasSandbox};
    int pages = 0;  // open pages
    std::optional<bool> mayUseInternet;
    // A view that is ready for the next page, since its process takes half a second to start.
    std::optional<View> spare;
    guint spareTimer = 0;
};

// Each page has a process of its own, so that a crash ends only one page.
class Page final : public IEnginePage, private View {
public:
    Page(Engine& engine, IEngineOwner& owner, bool isForPrint);
    ~Page() override;

    std::string Load(const std::string& address, bool isRequested) override {
        isByUser = mayOpenFile = isRequested;
        StartNavigation([this, address] { webkit_web_view_load_uri(UseView(), address.c_str()); });
        return ToString(webkit_web_view_get_uri(view));
    }
    void LoadText(const std::string& html, const std::string& address) override {
        StartNavigation(
            [this, html, address] { webkit_web_view_load_html(UseView(), html.c_str(), address.c_str()); });
    }
    void Reload() override {
        // Reloading now would cancel the owner's last request and return to the former page.
        if (unstartedNavigation) return;
        StartNavigation([this] { webkit_web_view_reload(UseView()); });
    }
    void Go(int steps) override {
        StartNavigation([this, steps] {
            steps < 0 ? webkit_web_view_go_back(UseView()) : webkit_web_view_go_forward(UseView());
        });
    }
    std::optional<std::string> GetHistoryAddress(int steps) override {
        WebKitBackForwardListItem* const item =
            webkit_back_forward_list_get_nth_item(webkit_web_view_get_back_forward_list(view), steps);
        return item ? std::optional(ToString(webkit_back_forward_list_item_get_uri(item))) : std::nullopt;
    }
    bool IsLoading() override {
        const bool isUnpainted = hasPage && isVisible && !canvas->hasStableSize;
        return webkit_web_view_is_loading(view) || isUnpainted;
    }
    void Kill() override { webkit_web_view_terminate_web_process(UseView()); }

    void SetSize(CSize size) override {
        wpe_view_backend_dispatch_set_size(UseInput(), static_cast<uint32_t>(std::max(size.cx, 1)),
                                           static_cast<uint32_t>(std::max(size.cy, 1)));
    }
    void SetZoom(double zoom) override { webkit_web_view_set_zoom_level(UseView(), zoom); }
    void SetState(bool visible, bool focused) override {
        isVisible = visible;
        isFocused = focused;
        UpdateActivityState();
    }
    void SetBackground(SkColor color) override {
        background = {SkColorGetR(color) / 255.0, SkColorGetG(color) / 255.0, SkColorGetB(color) / 255.0,
                      SkColorGetA(color) / 255.0};
        webkit_web_view_set_background_color(UseView(), &background);
    }
    void SetStyles(const std::string& styles) override;
    void SetScripts(const std::string& watcher, const std::string& frames, const std::string& page) override;
    void SetEditable(bool isEditable) override { webkit_web_view_set_editable(UseView(), isEditable); }
    void Edit(const std::string& command) override {
        webkit_web_view_execute_editing_command(UseView(), command.c_str());
    }
    void NextPicture(int rate) override;

    void Run(const std::string& code, World world, Answer answer) override;
    void AnswerDialog(const std::optional<std::string>& text) override;
    void ChooseOption(int index) override;
    void ChooseFile(const std::string& path) override;
    void LogIn(const std::optional<Login>& login) override;

    void MovePointer(CPoint point, unsigned buttons, unsigned modifiers) override;
    void PressButton(CPoint point, int button, bool isDown, unsigned modifiers) override;
    void Scroll(CPoint point, CSize pixels, unsigned modifiers) override;
    void Touch(int finger, CPoint point, int phase) override;
    void PressKey(const PageKey& key, bool isDown, unsigned modifiers) override;
    void Compose(const std::string& text, size_t caret) override {
        engine.loop.OnEngineUsed();
        inputMethod->Compose(text, caret);
    }
    void Write(const std::string& text) override {
        engine.loop.OnEngineUsed();
        inputMethod->Write(text);
    }

    std::string ReadClipboard(const char* type) override;
    void WriteClipboard(const std::vector<std::pair<std::string, std::string>>& data) override;

private:
    friend Engine;

    // Each use of the engine may cause events, so the loop must check for them.
    WebKitWebView* UseView() {
        engine.loop.OnEngineUsed();
        return view;
    }
    wpe_view_backend* UseInput() {
        engine.loop.OnEngineUsed();
        return input;
    }
    void QueueEvent(std::function<void()> event, Events::Kind kind = Events::Kind::Plain) {
        engine.events.Add(life, std::move(event), kind);
    }
    template <class R, class... A>
    void Connect(gpointer object, const char* signal, R (*handler)(A...)) {
        g_signal_connect(object, signal, G_CALLBACK(handler), this);
    }

    void StartNavigation(const std::function<void()>& go);
    void UpdateActivityState();
    void ClearNavigation() {
        isStarting = false;
        allowedAddress.clear();
        unstartedNavigation = pendingNavigation = {};
    }
    // Whether a click or key of the user has caused this action. Each press counts only once. Otherwise a
    // script could open any number of pages and programs.
    bool ConsumePress(WebKitNavigationAction* action) {
        return webkit_navigation_action_is_user_gesture(action) && std::exchange(hasUserInput, false);
    }
    bool IsAsking() const { return dialog || openDecisions; }  // the page waits for an answer
    // Whether the page's process hangs. False while the process is still starting: it does not react then
    // either, but killing it would only start another one.
    bool HasHung() const { return hasPage && !webkit_web_view_get_is_web_process_responsive(view); }
    bool IsAllowed(std::string_view address) const {
        return WithoutFragment(allowedAddress) == WithoutFragment(address);
    }
    void ConnectAll();
    void FindFileName(const std::string& address,
                      std::function<void(const std::optional<std::string>&)> callback);
    struct PendingDownload;
    void SaveDownload(WebKitDownload* download);
    void OnPixels(wpe_fdo_shm_exported_buffer* buffer);
    void PaintAgain();
    static void OnLoad(WebKitWebView* view, WebKitLoadEvent event, Page* page);
    static gboolean OnFailed(WebKitWebView* view, WebKitLoadEvent event, char* address, GError* error,
                             Page* page);
    static gboolean OnPolicy(WebKitWebView* view, WebKitPolicyDecision* decision,
                             WebKitPolicyDecisionType type, Page* page);
    void FindFrame(const std::string& address, std::function<void(bool isFrame)> callback);
    void OpenHere(const std::string& address, Cause cause, bool byUser);
    static gboolean OnDialog(WebKitWebView* view, WebKitScriptDialog* dialog, Page* page);
    static gboolean OnOptions(WebKitWebView* view, WebKitOptionMenu* menu, WebKitRectangle* field,
                              Page* page);
    static void OnResponsive(WebKitWebView* view, GParamSpec* property, Page* page);

    Engine& engine;
    IEngineOwner& owner;
    const bool isForPrint;
    const std::shared_ptr<void> life = std::make_shared<int>();
    std::optional<InputMethod> inputMethod;
    WebKitScriptDialog* dialog = nullptr;
    WebKitOptionMenu* options = nullptr;
    WebKitFileChooserRequest* fileField = nullptr;
    WebKitAuthenticationRequest* loginRequest = nullptr;
    // The owner's navigation, if the page has not begun it yet.
    std::function<void()> unstartedNavigation;
    // Starts the owner's navigation again, for instance if the process of the previous page hung and was
    // killed. Empty once the navigation has succeeded or failed.
    std::function<void()> pendingNavigation;
    int openDecisions = 0;  // decisions that the owner has not made yet
    bool isVisible = false, isFocused = false;
    bool isNavigating = true;    // until the owner's navigation has ended
    bool isStarting = false;     // a page is loading and not shown yet
    std::string allowedAddress;  // the address that the owner has allowed
    // An address that a frame of the page has requested, either for itself or for the whole page.
    std::string frameTarget;
    // Whether the last navigation may download a file: only if the user clicked a link, or if `Load` was
    // called with `isRequested`.
    bool isByUser = false;
    bool mayOpenFile = false;   // the owner may open the requested file if the engine cannot show it
    bool hasUserInput = false;  // the user has pressed something that ConsumePress has not counted yet
    std::string downloadName;   // suggested for the next download
    std::vector<std::shared_ptr<PendingDownload>> downloads;  // not finished yet
    bool hasPage = false;  // false: no page has been loaded yet, or its process has ended
    bool isLocal = false;  // the page is a file, and none of its frames came from the web
    // A login was requested before the load had started, so the load is repeated.
    bool repeatsLoad = false;
    WebKitColor background{1, 1, 1, 1};
    gint64 pictureDue = 0;  // microseconds; when the engine may paint the next picture
    guint pictureTimer = 0, silenceTimer = 0;
    std::vector<wpe_input_touch_event_raw> fingers;
};

void ReleaseCanvas(gpointer data) {
    auto* const canvas = static_cast<Canvas*>(data);
    // Disconnects the view, which is already deleted. Otherwise destroying `exported` would report a picture
    // to it.
    wpe_view_backend_set_backend_client(wpe_view_backend_exportable_fdo_get_view_backend(canvas->exported),
                                        nullptr, nullptr);
    wpe_view_backend_exportable_fdo_destroy(canvas->exported);
    delete canvas;
}

std::unique_ptr<IEnginePage> Engine::MakePage(IEngineOwner& owner, bool isForPrint) {
    return std::make_unique<Page>(*this, owner, isForPrint);
}

View Engine::MakeView() {
    static const wpe_view_backend_exportable_fdo_client client = {
        nullptr, nullptr,
        [](void* data, wpe_fdo_shm_exported_buffer* buffer) {
            auto* const canvas = static_cast<Canvas*>(data);
            if (canvas->page) return canvas->page->OnPixels(buffer);
            wpe_view_backend_exportable_fdo_dispatch_release_shm_exported_buffer(canvas->exported, buffer);
            canvas->hasPicture = canvas->hasPainted = true;
        },
        nullptr, nullptr};
    auto* const canvas = new Canvas;
    canvas->exported = wpe_view_backend_exportable_fdo_create(&client, canvas, 1, 1);
    wpe_view_backend* const input = wpe_view_backend_exportable_fdo_get_view_backend(canvas->exported);
    wpe_view_backend_add_activity_state(input,
                                        wpe_view_activity_state_in_window | wpe_view_activity_state_visible);
    WebKitUserContentManager* const content = webkit_user_content_manager_new();
    WebKitSettings* settings = webkit_settings_new();
    webkit_settings_set_default_charset(settings, "utf-8");
    webkit_settings_set_enable_page_cache(settings, FALSE);  // going back loads the page anew
    webkit_settings_set_enable_media_stream(settings, FALSE);
    WebKitWebView* const view =
        session.MakeView(webkit_web_view_backend_new(input, ReleaseCanvas, canvas), content, settings);
    Unref(settings);
    return {canvas, input, content, view};
}

View Engine::TakeView() {
    ++pages;
    if (spareTimer) g_source_remove(std::exchange(spareTimer, 0));
    if (const auto ready = std::exchange(spare, {})) return *ready;
    return MakeView();
}

void Engine::OnPainted() {
    if (!spare && !spareTimer) ScheduleSpareView(spareDelay);
}

void Engine::OnClosed() {
    if (!--pages) ScheduleSpareView(spareLifetime);
}

// Keeps a spare view ready while pages are open, and closes it some time after the last page was closed.
void Engine::ScheduleSpareView(guint milliseconds) {
    if (spareTimer) g_source_remove(spareTimer);
    spareTimer = g_timeout_add_full(
        G_PRIORITY_LOW, milliseconds,
        [](gpointer data) -> gboolean {
            auto* const engine = static_cast<Engine*>(data);
            engine->spareTimer = 0;
            if (engine->pages && !engine->spare) {
                engine->spare = engine->MakeView();
                // Starts the process of the spare view.
                RunScript(engine->spare->view, "0", nullptr, nullptr);
            } else if (!engine->pages) {
                engine->EndSpareProcess();
            }
            return G_SOURCE_REMOVE;
        },
        this, nullptr);
    loop.OnEngineUsed();
}

void Engine::EndSpareProcess() {
    if (spareTimer) g_source_remove(std::exchange(spareTimer, 0));
    if (!spare) return;
    webkit_web_view_terminate_web_process(spare->view);
    Unref(spare->view);
    Unref(spare->content);
    spare.reset();
}

// Without permission all requests to servers go to a proxy that cannot exist, also those of scripts.
void Engine::AllowInternet(bool isAllowed) {
    if (mayUseInternet == isAllowed) return;
    mayUseInternet = isAllowed;
    WebKitNetworkProxySettings* const nowhere =
        webkit_network_proxy_settings_new("http://0.0.0.0:0", nullptr);
    session.SetProxy(isAllowed ? WEBKIT_NETWORK_PROXY_MODE_DEFAULT : WEBKIT_NETWORK_PROXY_MODE_CUSTOM,
                     isAllowed ? nullptr : nowhere);
    webkit_network_proxy_settings_free(nowhere);
}

Page::Page(Engine& engine, IEngineOwner& owner, bool isForPrint)
    : View(engine.TakeView()), engine(engine), owner(owner), isForPrint(isForPrint) {
    canvas->page = this;
    g_object_set_data(G_OBJECT(view), ownerMark, this);
    if (isForPrint) webkit_settings_set_enable_javascript_markup(webkit_web_view_get_settings(view), FALSE);
    inputMethod.emplace(view, [this](const std::optional<CRect>& place, bool isPassword) {
        QueueEvent([this, place, isPassword] { this->owner.OnCaret(place, isPassword); });
    });
    ConnectAll();
    // A view that was prepared in advance may already have painted a picture. The engine paints no further
    // picture until `NextPicture` is called.
    NextPicture(0);
}

struct Page::PendingDownload {
    PendingDownload(Page& page, WebKitDownload* download, std::string name)
        : page(page), life(page.life), download(download), name(std::move(name)) {}
    ~PendingDownload() { DeleteFile(); }
    void DeleteFile() const {
        if (!file.empty()) unlink(file.c_str());
    }

    Page& page;
    const std::weak_ptr<void> life;  // of the page
    WebKitDownload* const download;
    std::string name;
    std::string file;  // the temporary file, empty until the download has begun
    bool hasFailed = false;
};

// Ends the page at once, whatever it is doing.
Page::~Page() {
    canvas->page = nullptr;
    g_object_set_data(G_OBJECT(view), ownerMark, nullptr);
    inputMethod.reset();
    for (const guint timer : {pictureTimer, silenceTimer})
        if (timer) g_source_remove(timer);
    g_signal_handlers_disconnect_by_data(view, this);
    g_signal_handlers_disconnect_by_data(content, this);
    AnswerDialog({});
    ChooseOption(-1);
    ChooseFile({});
    LogIn({});
    // The engine may go on for a moment. The file is deleted now, because the program may be about to end.
    for (const auto& pending : std::exchange(downloads, {})) {
        webkit_download_cancel(pending->download);
        pending->DeleteFile();
    }
    webkit_web_view_terminate_web_process(view);
    Unref(view);
    Unref(content);
    engine.OnClosed();
}

void Page::ConnectAll() {
    Connect(view, "load-changed", OnLoad);
    Connect(view, "decide-policy", OnPolicy);
    Connect(view, "script-dialog", OnDialog);
    Connect(view, "show-option-menu", OnOptions);
    Connect(
        view, "run-file-chooser",
        +[](WebKitWebView*, WebKitFileChooserRequest* request, Page* page) -> gboolean {
            page->ChooseFile({});
            page->fileField = WEBKIT_FILE_CHOOSER_REQUEST(g_object_ref(request));
            page->QueueEvent([page] { page->owner.OnFileRequested(); });
            return TRUE;
        });
    Connect(
        view, "authenticate",
        +[](WebKitWebView*, WebKitAuthenticationRequest* request, Page* page) -> gboolean {
            const auto scheme = webkit_authentication_request_get_scheme(request);
            const bool isCertificate = scheme > WEBKIT_AUTHENTICATION_SCHEME_NEGOTIATE;
            if (isCertificate || page->isForPrint) return FALSE;
            // If a login request comes before the load has started, the engine would ignore the user's
            // answer. In this case, cancels the request, so that the load fails and OnFailed repeats it.
            page->repeatsLoad = !page->isStarting && !page->allowedAddress.empty();
            if (page->repeatsLoad) return webkit_authentication_request_cancel(request), TRUE;
            page->LogIn({});
            page->loginRequest = WEBKIT_AUTHENTICATION_REQUEST(g_object_ref(request));
            const std::string place = ToString(webkit_authentication_request_get_host(request)) + ":" +
                                      std::to_string(webkit_authentication_request_get_port(request));
            page->QueueEvent([page, place] { page->owner.OnLogin(place); });
            return TRUE;
        });
    Connect(view, "notify::is-web-process-responsive", OnResponsive);
    Connect(
        view, "notify::uri", +[](WebKitWebView* view, GParamSpec*, Page* page) {
            if (page->isStarting || webkit_web_view_is_loading(view)) return;
            page->ClearNavigation();  // the address has changed without loading a page
            page->QueueEvent([page, address = ToString(webkit_web_view_get_uri(view))] {
                page->owner.OnMovedWithinPage(address);
            });
        });
    Connect(
        view, "notify::is-loading", +[](WebKitWebView* view, GParamSpec*, Page* page) {
            if (webkit_web_view_is_loading(view)) return;
            // The owner's navigation has ended. Forgets it here, because "notify::uri" does not come if the
            // address has stayed the same.
            page->unstartedNavigation = page->pendingNavigation = {};
            page->isNavigating = false;
            page->UpdateActivityState();
        });
    Connect(
        view, "create", +[](WebKitWebView*, WebKitNavigationAction* action, Page* page) -> WebKitWebView* {
            WebKitURIRequest* const request = webkit_navigation_action_get_request(action);
            const std::string address = ToString(webkit_uri_request_get_uri(request));
            // Only local pages may open files. The engine does not check this here.
            if (page->isLocal || !HasScheme(address, {"file:"}))
                page->OpenHere(address, Cause::NewWindow, page->ConsumePress(action));
            return nullptr;
        });
    Connect(view, "load-failed", OnFailed);
    Connect(
        view, "web-process-terminated", +[](WebKitWebView*, WebKitWebProcessTerminationReason, Page* page) {
            page->AnswerDialog({});
            page->hasPage = false;
            page->QueueEvent([page] { page->owner.OnProcessEnded(); }, Events::Kind::Urgent);
        });
    Connect(
        content, "script-message-received::watcher",
        +[](WebKitUserContentManager*, ScriptMessage* value, Page* page) {
            const std::string text = TakeText(GetMessageText(value));
            if (text == webFrameMessage) page->isLocal = false;
            page->QueueEvent([page, text] { page->owner.OnWatcherMessage(text); });
        });
    RegisterMessageHandler(content, "watcher", watcherWorld);
}

// Loading

// Starts a navigation that the owner has requested or allowed. If the current page hangs, its process is
// killed, since the page would not react to the navigation.
void Page::StartNavigation(const std::function<void()>& go) {
    if (!IsAsking() && HasHung()) Kill();
    unstartedNavigation = pendingNavigation = go;
    frameTarget.clear();
    isNavigating = true;
    UpdateActivityState();
    go();
    allowedAddress = ToString(webkit_web_view_get_uri(view));
    if (IsAsking()) OnResponsive(view, nullptr, this);
}

void Page::OnLoad(WebKitWebView* view, WebKitLoadEvent event, Page* page) {
    const std::string address = ToString(webkit_web_view_get_uri(view));
    switch (event) {
        case WEBKIT_LOAD_STARTED:
            page->isStarting = true;
            page->unstartedNavigation = {};
            break;
        case WEBKIT_LOAD_REDIRECTED:
            break;
        case WEBKIT_LOAD_COMMITTED:
            page->hasPage = true;
            page->isLocal = HasScheme(address, {"file:"});
            page->ClearNavigation();
            page->QueueEvent([page, address] { page->owner.OnCommitted(address); }, Events::Kind::Commit);
            break;
        case WEBKIT_LOAD_FINISHED:
            // If the next page is already loading, ClearNavigation would discard what is stored for it.
            if (!webkit_web_view_is_loading(view)) page->ClearNavigation();
            page->QueueEvent([page] { page->owner.OnLoaded(); });
            break;
    }
}

bool IsWeb(std::string_view address) { return HasScheme(address, {"http:", "https:"}); }
bool IsShown(std::string_view address) {
    return IsWeb(address) || HasScheme(address, {"about:", "file:", "data:", "blob:"});
}
// Asks the owner whether the page may navigate, usually before a request is sent. But if a script opens a
// page that needs no server, such as a local file, the owner is asked only after loading has begun. Before
// that, it is not known whether the whole page or only a frame navigates.
gboolean Page::OnPolicy(WebKitWebView* view, WebKitPolicyDecision* decision, WebKitPolicyDecisionType type,
                        Page* page) {
    const std::shared_ptr<WebKitPolicyDecision> held(
        WEBKIT_POLICY_DECISION(g_object_ref(decision)),
        [](WebKitPolicyDecision* held) { g_object_unref(held); });
    const auto decideLater = [page, held](std::function<bool()> decide) {
        ++page->openDecisions;
        page->QueueEvent([page, held, decide = std::move(decide)] {
            const std::weak_ptr<void> life = page->life;
            const bool isAllowed = decide();
            isAllowed ? webkit_policy_decision_use(held.get()) : webkit_policy_decision_ignore(held.get());
            if (life.expired()) return;
            --page->openDecisions;
            page->engine.loop.OnEngineUsed();
        });
        return TRUE;
    };
    if (type == WEBKIT_POLICY_DECISION_TYPE_RESPONSE) {
        auto* const response = WEBKIT_RESPONSE_POLICY_DECISION(decision);
        const std::string address =
            ToString(webkit_uri_request_get_uri(webkit_response_policy_decision_get_request(response)));
        const bool isShown = webkit_response_policy_decision_is_mime_type_supported(response) != FALSE;
        // No page is starting, so the response is for a frame.
        if (!page->isStarting) return decideLater([isShown] { return isShown; });
        return decideLater([page, address, isShown, isAsked = page->IsAllowed(address)] {
            const std::weak_ptr<void> life = page->life;
            const bool isAllowed =
                isShown && (isAsked || page->owner.MayNavigate(address, Cause::Program, false));
            if (life.expired()) return isAllowed;
            page->allowedAddress = isAllowed ? address : "";
            if (isAllowed)
                page->owner.OnStarted(address);
            else
                page->isStarting = false;
            if (!isShown && isAsked && std::exchange(page->mayOpenFile, false))
                page->owner.OnUnsupportedFile(address);
            return isAllowed;
        });
    }
    WebKitNavigationAction* const action =
        webkit_navigation_policy_decision_get_navigation_action(WEBKIT_NAVIGATION_POLICY_DECISION(decision));
    WebKitURIRequest* const request = webkit_navigation_action_get_request(action);
    const std::string address = ToString(webkit_uri_request_get_uri(request));
    const bool isNewWindow = type == WEBKIT_POLICY_DECISION_TYPE_NEW_WINDOW_ACTION;
    const WebKitNavigationType kind = webkit_navigation_action_get_navigation_type(action);
    const bool isRedirect = webkit_navigation_action_is_redirect(action) != FALSE;
    const bool isLink = !isRedirect && kind == WEBKIT_NAVIGATION_TYPE_LINK_CLICKED;
    const bool isPressed = (isNewWindow || isLink || !IsShown(address)) && page->ConsumePress(action);
    if (isNewWindow) {
        // A POST form is not opened, since OpenHere would load its address without the data.
        const bool isPost = ToString(webkit_uri_request_get_http_method(request)) == "POST";
        if (!isPost) page->OpenHere(address, Cause::NewWindow, isPressed);
        webkit_policy_decision_ignore(decision);
        return TRUE;
    }
    if (isRedirect && !page->isStarting) return FALSE;  // only a frame is redirected, not the whole page
    if (!isRedirect && page->unstartedNavigation && page->IsAllowed(address))
        return FALSE;  // the owner has started this navigation itself
    if (!isRedirect) {
        page->isByUser = isLink && webkit_navigation_action_is_user_gesture(action);
        page->mayOpenFile = isLink && isPressed;
    }
    const auto ask = [page, address, isLink, isPressed] {
        const std::weak_ptr<void> life = page->life;
        const bool isAllowed =
            page->owner.MayNavigate(address, isLink ? Cause::Link : Cause::Program, isPressed);
        if (!life.expired()) page->allowedAddress = isAllowed ? address : "";
        return isAllowed;
    };
    if (isLink && HasScheme(address, {"blob:", "data:"})) {
        page->FindFileName(address, [page, held, ask, decideLater](const std::optional<std::string>& name) {
            if (!name) return void(decideLater(ask));
            page->downloadName = *name;
            webkit_policy_decision_download(held.get());
        });
        return TRUE;
    }
    const bool isForm = kind == WEBKIT_NAVIGATION_TYPE_FORM_SUBMITTED;
    if (isLink || isForm || isRedirect || !IsShown(address)) return decideLater(ask);
    const std::string shown = ToString(webkit_web_view_get_uri(view));
    if (!IsWeb(address) || WithoutFragment(address) == WithoutFragment(shown)) return FALSE;
    SoupMessageHeaders* const headers = webkit_uri_request_get_http_headers(request);
    const char* const source = headers ? soup_message_headers_get_one(headers, "Referer") : nullptr;
    // If the referrer is not the page itself, a frame has sent this request, either for itself or to replace
    // the whole page. The engine does not tell which. So guardWayOut makes the page ask the question
    // `leaveQuestionText` if the whole page is about to be replaced. OnDialog then keeps the page, and asks
    // the owner for permission to open the address.
    if (source && !shown.starts_with(source)) {
        page->frameTarget = address;
        page->Run("tms.guardWayOut('" + std::string(leaveQuestionText) + "')", World::Watcher, {});
        return FALSE;
    }
    page->FindFrame(address, [decideLater, ask](bool isFrame) {
        decideLater(isFrame ? [] { return true; } : std::function<bool()>(ask));
    });
    return TRUE;
}

// Finds out whether a frame of the page has this address. The engine does not tell whether a navigation is
// for a frame or for the whole page.
void Page::FindFrame(const std::string& address, std::function<void(bool isFrame)> callback) {
    constexpr const char* search =
        "const find = page => [...page.querySelectorAll('iframe, frame, object, embed')].some(part =>"
        "(part.src || part.data) === address || (part.contentDocument && find(part.contentDocument)));"
        "return find(document) ? 1 : 0";
    struct Question {
        std::weak_ptr<void> page;
        std::function<void(bool)> callback;
        // True if the address contains a "#": the navigation may then move a frame to another place in the
        // frame's own document. The engine blocks the page until the program has decided about such a move,
        // so the script that searches for the frame cannot answer. Therefore, if `blocksPage` is true and no
        // answer comes, the navigation is treated as one for a frame.
        bool blocksPage;
        void Answer(bool isFrame) {
            if (const auto receiver = std::exchange(callback, {}); receiver && !page.expired())
                receiver(isFrame);
        }
    };
    using Shared = std::shared_ptr<Question>;
    const auto question = std::make_shared<Question>(
        Question{life, std::move(callback), address.find('#') != std::string::npos});
    Run("const address = " + Quote(address) + ";" + search, World::Watcher,
        [question](const std::optional<std::string>& answer) { question->Answer(answer == "1"); });
    const guint longest = question->blocksPage ? 500 : 5'000;  // milliseconds
    g_timeout_add_full(
        G_PRIORITY_DEFAULT, longest,
        [](gpointer data) -> gboolean {
            const Shared& late = *static_cast<Shared*>(data);
            return late->Answer(late->blocksPage), G_SOURCE_REMOVE;
        },
        new Shared(question), [](gpointer data) { delete static_cast<Shared*>(data); });
}

// Called when loading has failed:
// - If `repeatsLoad` is set, repeats the load.
// - The owner is sometimes asked for permission only when the server responds. If the load of a web address
// has failed before the response, asks the owner now. If the owner agrees, loads the address again. Otherwise
// the present page stays.
// - If the owner has allowed the web address, but the user has no permission to use the internet, shows a
// text that says so.
gboolean Page::OnFailed(WebKitWebView* view, WebKitLoadEvent, char* address, GError* error, Page* page) {
    if (std::exchange(page->repeatsLoad, false)) {
        page->QueueEvent([page, again = page->pendingNavigation, to = std::string(address)] {
            again ? page->StartNavigation(again) : void(page->Load(to, page->mayOpenFile));
        });
        return TRUE;
    }
    const bool isRefused = error->domain == WEBKIT_POLICY_ERROR ||
                           g_error_matches(error, WEBKIT_NETWORK_ERROR, WEBKIT_NETWORK_ERROR_CANCELLED);
    if (isRefused || !IsWeb(address)) return FALSE;
    if (!page->IsAllowed(address)) {
        page->OpenHere(address, Cause::Program, false);
        return TRUE;
    }
    if (page->engine.MayUseInternet()) return FALSE;
    const auto text = Framework::Resources::GetString(kOfflineText);
    const std::string shown = TakeText(g_markup_escape_text(TmsPlatform::ToUtf8(text.AsView()).c_str(), -1));
    webkit_web_view_load_alternate_html(view, shown.c_str(), address, nullptr);
    return TRUE;
}

// Files

void Engine::OnDownload(GObject*, WebKitDownload* download, gpointer) {
    WebKitWebView* const view = webkit_download_get_web_view(download);
    auto* const page = view ? static_cast<Page*>(g_object_get_data(G_OBJECT(view), ownerMark)) : nullptr;
    page && page->isByUser ? page->SaveDownload(download) : webkit_download_cancel(download);
}

// Finds out whether the clicked link starts a download. If so, passes the suggested file name to `callback`;
// this name may be empty. If the link opens a page, passes nullopt. If the page contains no link to
// `address`, passes an empty name, because a script has then probably made a temporary link for a download.
void Page::FindFileName(const std::string& address,
                        std::function<void(const std::optional<std::string>&)> callback) {
    Run("const address = " + Quote(address) +
            "; const link = [...document.querySelectorAll('a')].find(each => each.href === address);"
            "return link && !link.hasAttribute('download') ? '' :"
            "'file ' + (link ? link.getAttribute('download') : '')",
        World::Watcher, [callback = std::move(callback)](const std::optional<std::string>& answer) {
            const bool isFile = answer && answer->starts_with("file ");
            callback(isFile ? std::optional(answer->substr(5)) : std::nullopt);
        });
}

// Saves a download to a temporary file. The user is asked for the final place only afterwards, because the
// engine cannot wait for the answer.
void Page::SaveDownload(WebKitDownload* download) {
    using Shared = std::shared_ptr<PendingDownload>;
    const auto pending = std::make_shared<PendingDownload>(*this, download, std::exchange(downloadName, {}));
    const auto connect = [&](const char* signal, GCallback handler) {
        const GClosureNotify end = [](gpointer data, GClosure*) { delete static_cast<Shared*>(data); };
        g_signal_connect_data(download, signal, handler, new Shared(pending), end,
                              static_cast<GConnectFlags>(0));
    };
    downloads.push_back(pending);
    connect("decide-destination",
            G_CALLBACK(+[](WebKitDownload* download, char* name, Shared* data) -> gboolean {
                PendingDownload& pending = **data;
                if (pending.name.empty()) pending.name = ToString(name);
                pending.file = std::string(g_get_tmp_dir()) + "/tms-" + TakeText(g_uuid_string_random());
                Session::SaveTo(download, pending.file);
                return TRUE;
            }));
    connect("failed", G_CALLBACK(+[](WebKitDownload*, GError*, Shared* data) { (*data)->hasFailed = true; }));
    connect("finished", G_CALLBACK(+[](WebKitDownload*, Shared* data) {
                if ((*data)->life.expired()) return;
                Page& page = (*data)->page;
                std::erase(page.downloads, *data);
                page.QueueEvent([&page, done = *data] {
                    page.owner.OnDownloaded(done->hasFailed ? "" : done->file, done->name);
                });
            }));
}

// Asks the owner and opens the address in this window, even if the page wants a new one: pages cannot open
// windows.
void Page::OpenHere(const std::string& address, Cause cause, bool byUser) {
    if (address.empty() || HasScheme(address, {"about:"})) return;  // an empty window for a script to fill
    QueueEvent([this, address, cause, byUser] {
        const std::weak_ptr<void> alive = life;
        if (owner.MayNavigate(address, cause, byUser) && !alive.expired()) Load(address, byUser);
    });
}

// Kills a page that hangs, but only if the owner has requested another one. Otherwise leaves it alone: the
// page may recover, and killing it would lose what the user has typed there.
void Page::OnResponsive(WebKitWebView*, GParamSpec*, Page* page) {
    if (page->silenceTimer) g_source_remove(std::exchange(page->silenceTimer, 0));
    if (!page->HasHung() || !page->pendingNavigation) return;
    page->silenceTimer = g_timeout_add(
        hangTimeout,
        [](gpointer data) -> gboolean {
            auto* const page = static_cast<Page*>(data);
            if (page->IsAsking()) return G_SOURCE_CONTINUE;
            page->silenceTimer = 0;
            if (const auto again = page->pendingNavigation) page->Kill(), page->StartNavigation(again);
            return G_SOURCE_REMOVE;
        },
        page);
}

// Pictures

void Page::OnPixels(wpe_fdo_shm_exported_buffer* buffer) {
    wl_shm_buffer* const pixels = wpe_fdo_shm_exported_buffer_get_shm_buffer(buffer);
    // Without this call, the program could crash if the page's process made the shared memory smaller.
    wl_shm_buffer_begin_access(pixels);
    SkBitmap picture;
    picture.installPixels(SkImageInfo::Make(wl_shm_buffer_get_width(pixels), wl_shm_buffer_get_height(pixels),
                                            kBGRA_8888_SkColorType, kPremul_SkAlphaType),
                          wl_shm_buffer_get_data(pixels),
                          static_cast<size_t>(wl_shm_buffer_get_stride(pixels)));
    canvas->hasPicture = true;
    const CSize size(picture.width(), picture.height());
    canvas->hasStableSize |= std::exchange(canvas->size, size) == size;
    if (!canvas->hasStableSize) PaintAgain();
    engine.OnPainted();
    owner.OnPicture(picture);
    wl_shm_buffer_end_access(pixels);
    wpe_view_backend_exportable_fdo_dispatch_release_shm_exported_buffer(canvas->exported, buffer);
    // Asks for the second picture at once, because the first one is blank: it was painted before the page had
    // any content.
    if (!std::exchange(canvas->hasPainted, true) && std::exchange(canvas->hasPicture, false))
        wpe_view_backend_exportable_fdo_dispatch_frame_complete(canvas->exported);
}

// Makes the engine paint the page again, by changing the background color for a moment. Otherwise the page
// could stay empty: if the size of the page changes before the first picture, some versions of the engine
// paint an empty picture and then stop.
void Page::PaintAgain() {
    WebKitColor other = background;
    other.alpha = background.alpha / 2;
    for (WebKitColor* const color : {&other, &background})
        webkit_web_view_set_background_color(UseView(), color);
}

void Page::NextPicture(int rate) {
    if (!std::exchange(canvas->hasPicture, false)) return;
    const gint64 now = g_get_monotonic_time();
    pictureDue = std::max(pictureDue + (rate ? G_USEC_PER_SEC / rate : 0), now);
    pictureTimer = g_timeout_add(
        static_cast<guint>(rate ? (pictureDue - now) / 1000 : 0),
        [](gpointer data) -> gboolean {
            auto* const page = static_cast<Page*>(data);
            page->pictureTimer = 0;
            wpe_view_backend_exportable_fdo_dispatch_frame_complete(page->canvas->exported);
            return G_SOURCE_REMOVE;
        },
        this);
    engine.loop.OnEngineUsed();
}

// Until a page is loaded, the engine is told that the page is visible, even if its window is hidden.
// Otherwise the page could become visible while its first pictures are made, and some versions of the engine
// would crash.
void Page::UpdateActivityState() {
    const auto set = [&](uint32_t state, bool isOn) {
        isOn ? wpe_view_backend_add_activity_state(UseInput(), state)
             : wpe_view_backend_remove_activity_state(UseInput(), state);
    };
    set(wpe_view_activity_state_visible, isVisible || isNavigating);
    set(wpe_view_activity_state_focused, isFocused);
}

// Styles and scripts

void Page::SetStyles(const std::string& styles) {
    webkit_user_content_manager_remove_all_style_sheets(content);
    engine.loop.OnEngineUsed();
    if (styles.empty()) return;
    WebKitUserStyleSheet* const sheet =
        webkit_user_style_sheet_new(styles.c_str(), WEBKIT_USER_CONTENT_INJECT_ALL_FRAMES,
                                    WEBKIT_USER_STYLE_LEVEL_USER, nullptr, nullptr);
    webkit_user_content_manager_add_style_sheet(content, sheet);
    webkit_user_style_sheet_unref(sheet);
}

void Page::SetScripts(const std::string& watcher, const std::string& frames, const std::string& page) {
    const auto add = [&](WebKitUserScript* script) {
        webkit_user_content_manager_add_script(content, script);
        webkit_user_script_unref(script);
    };
    webkit_user_content_manager_remove_all_scripts(content);
    add(webkit_user_script_new_for_world(watcher.c_str(), WEBKIT_USER_CONTENT_INJECT_ALL_FRAMES,
                                         WEBKIT_USER_SCRIPT_INJECT_AT_DOCUMENT_START, watcherWorld, nullptr,
                                         nullptr));
    add(webkit_user_script_new(frames.c_str(), WEBKIT_USER_CONTENT_INJECT_ALL_FRAMES,
                               WEBKIT_USER_SCRIPT_INJECT_AT_DOCUMENT_START, nullptr, nullptr));
    if (!page.empty())
        add(webkit_user_script_new(page.c_str(), WEBKIT_USER_CONTENT_INJECT_TOP_FRAME,
                                   WEBKIT_USER_SCRIPT_INJECT_AT_DOCUMENT_START, nullptr, nullptr));
}

void Page::Run(const std::string& code, World world, Answer answer) {
    struct Request {
        Page* page;
        std::weak_ptr<void> life;
        Answer answer;
        bool isFunction;
    };
    const bool isFunction = world == World::Watcher;
    auto* const request = new Request{this, life, std::move(answer), isFunction};
    const Finished done = [](GObject* object, GAsyncResult* result, gpointer data) {
        const std::unique_ptr<Request> request(static_cast<Request*>(data));
        char* const text = TakeResult(WEBKIT_WEB_VIEW(object), result, request->isFunction);
        const std::optional<std::string> value = text ? std::optional(TakeText(text)) : std::nullopt;
        if (!request->life.expired() && request->answer)
            request->page->QueueEvent([answer = std::move(request->answer), value] { answer(value); },
                                      Events::Kind::Urgent);
    };
    isFunction ? RunFunction(UseView(), code, watcherWorld, done, request)
               : RunScript(UseView(), code, done, request);
}

// Questions of the page to the user

gboolean Page::OnDialog(WebKitWebView*, WebKitScriptDialog* dialog, Page* page) {
    page->AnswerDialog({});
    page->dialog = webkit_script_dialog_ref(dialog);
    const auto type = webkit_script_dialog_get_dialog_type(dialog);
    const DialogKind kind = type == WEBKIT_SCRIPT_DIALOG_ALERT     ? DialogKind::Alert
                            : type == WEBKIT_SCRIPT_DIALOG_CONFIRM ? DialogKind::Confirm
                            : type == WEBKIT_SCRIPT_DIALOG_PROMPT  ? DialogKind::Prompt
                                                                   : DialogKind::Leave;
    const std::string message = ToString(webkit_script_dialog_get_message(dialog));
    if (kind == DialogKind::Leave && message == leaveQuestionText) {
        page->QueueEvent(
            [page, address = std::exchange(page->frameTarget, {})] {
                page->AnswerDialog(address.empty() ? std::optional<std::string>("") : std::nullopt);
                page->OpenHere(address, Cause::Program, false);
            },
            Events::Kind::Urgent);
        return TRUE;
    }
    const std::string text = kind == DialogKind::Prompt
                                 ? ToString(webkit_script_dialog_prompt_get_default_text(dialog))
                                 : std::string();
    page->QueueEvent([page, kind, message, text] { page->owner.OnDialog(kind, message, text); },
                     Events::Kind::Question);
    return TRUE;
}

void Page::AnswerDialog(const std::optional<std::string>& text) {
    if (!dialog) return;
    WebKitScriptDialog* const answered = std::exchange(dialog, nullptr);
    const auto type = webkit_script_dialog_get_dialog_type(answered);
    if (type == WEBKIT_SCRIPT_DIALOG_PROMPT) {
        if (text) webkit_script_dialog_prompt_set_text(answered, text->c_str());
    } else if (type != WEBKIT_SCRIPT_DIALOG_ALERT) {
        webkit_script_dialog_confirm_set_confirmed(answered, text.has_value());
    }
    webkit_script_dialog_close(answered);
    webkit_script_dialog_unref(answered);
    engine.loop.OnEngineUsed();
}

gboolean Page::OnOptions(WebKitWebView*, WebKitOptionMenu* menu, WebKitRectangle* field, Page* page) {
    page->ChooseOption(-1);
    page->options = WEBKIT_OPTION_MENU(g_object_ref(menu));
    std::vector<PageOption> options;
    for (guint i = 0; i < webkit_option_menu_get_n_items(menu); ++i) {
        WebKitOptionMenuItem* const item = webkit_option_menu_get_item(menu, i);
        options.push_back({.text = ToString(webkit_option_menu_item_get_label(item)),
                           .isGroup = webkit_option_menu_item_is_group_label(item) != FALSE,
                           .isEnabled = webkit_option_menu_item_is_enabled(item) != FALSE,
                           .isSelected = webkit_option_menu_item_is_selected(item) != FALSE});
    }
    const CRect rect(field->x, field->y, field->x + field->width, field->y + field->height);
    page->QueueEvent([page, options, rect] { page->owner.OnOptions(options, rect); });
    return TRUE;
}

void Page::ChooseOption(int index) {
    if (!options) return;
    if (index >= 0) webkit_option_menu_activate_item(options, static_cast<guint>(index));
    webkit_option_menu_close(options);
    Unref(options);
    engine.loop.OnEngineUsed();
}

void Page::ChooseFile(const std::string& path) {
    if (!fileField) return;
    const char* const files[] = {path.c_str(), nullptr};
    if (path.empty())
        webkit_file_chooser_request_cancel(fileField);
    else
        webkit_file_chooser_request_select_files(fileField, files);
    Unref(fileField);
    engine.loop.OnEngineUsed();
}

void Page::LogIn(const std::optional<Login>& login) {
    if (!loginRequest) return;
    WebKitCredential* const credential =
        login ? webkit_credential_new(login->first.c_str(), login->second.c_str(),
                                      WEBKIT_CREDENTIAL_PERSISTENCE_FOR_SESSION)
              : nullptr;
    webkit_authentication_request_authenticate(loginRequest, credential);
    if (credential) webkit_credential_free(credential);
    Unref(loginRequest);
    engine.loop.OnEngineUsed();
}

// Input

uint32_t Now() { return static_cast<uint32_t>(g_get_monotonic_time() / 1000); }

static_assert(static_cast<unsigned>(wpe_input_keyboard_modifier_control) == PageControl &&
              static_cast<unsigned>(wpe_input_keyboard_modifier_shift) == PageShift &&
              static_cast<unsigned>(wpe_input_keyboard_modifier_alt) == PageAlt);

void Page::MovePointer(CPoint point, unsigned buttons, unsigned modifiers) {
    // The engine's bits for buttons have the same order as those of `buttons`.
    const uint32_t held = (buttons & 7) * wpe_input_pointer_modifier_button1;
    wpe_input_pointer_event event{
        wpe_input_pointer_event_type_motion, Now(), point.x, point.y, 0, 0, held | modifiers};
    wpe_view_backend_dispatch_pointer_event(UseInput(), &event);
}

void Page::PressButton(CPoint point, int button, bool isDown, unsigned modifiers) {
    const uint32_t held = isDown ? wpe_input_pointer_modifier_button1 << (button - 1) : 0;
    hasUserInput |= isDown;
    wpe_input_pointer_event event{wpe_input_pointer_event_type_button, Now(),  point.x,         point.y,
                                  static_cast<uint32_t>(button),       isDown, held | modifiers};
    wpe_view_backend_dispatch_pointer_event(UseInput(), &event);
}

void Page::Scroll(CPoint point, CSize pixels, unsigned modifiers) {
    wpe_input_axis_2d_event event{};
    event.base.type = static_cast<wpe_input_axis_event_type>(wpe_input_axis_event_type_mask_2d |
                                                             wpe_input_axis_event_type_motion_smooth);
    event.base.time = Now();
    event.base.x = point.x;
    event.base.y = point.y;
    event.base.modifiers = modifiers;
    event.x_axis = -pixels.cx;
    event.y_axis = -pixels.cy;
    wpe_view_backend_dispatch_axis_event(UseInput(), &event.base);
}

void Page::Touch(int finger, CPoint point, int phase) {
    const auto type = phase == 0   ? wpe_input_touch_event_type_down
                      : phase == 1 ? wpe_input_touch_event_type_motion
                                   : wpe_input_touch_event_type_up;
    hasUserInput = true;
    auto found = std::ranges::find(fingers, finger, &wpe_input_touch_event_raw::id);
    if (found == fingers.end()) found = fingers.insert(found, wpe_input_touch_event_raw{});
    *found = {type, Now(), finger, point.x, point.y};
    wpe_input_touch_event event{fingers.data(), fingers.size(), type, finger, Now(), 0};
    wpe_view_backend_dispatch_touch_event(UseInput(), &event);
    if (phase == 2) fingers.erase(found);
}

// Returns the key symbol of X11.
uint32_t CodeOf(const PageKey& key) {
    static const std::pair<int, uint32_t> codes[] = {
        {VK_BACK, WPE_KEY_BackSpace},   {VK_TAB, WPE_KEY_Tab},
        {VK_RETURN, WPE_KEY_Return},    {VK_ESCAPE, WPE_KEY_Escape},
        {VK_PRIOR, WPE_KEY_Page_Up},    {VK_NEXT, WPE_KEY_Page_Down},
        {VK_END, WPE_KEY_End},          {VK_HOME, WPE_KEY_Home},
        {VK_LEFT, WPE_KEY_Left},        {VK_UP, WPE_KEY_Up},
        {VK_RIGHT, WPE_KEY_Right},      {VK_DOWN, WPE_KEY_Down},
        {VK_INSERT, WPE_KEY_Insert},    {VK_DELETE, WPE_KEY_Delete},
        {VK_SHIFT, WPE_KEY_Shift_L},    {VK_CONTROL, WPE_KEY_Control_L},
        {VK_MENU, WPE_KEY_Alt_L},       {VK_CAPITAL, WPE_KEY_Caps_Lock},
        {VK_NUMLOCK, WPE_KEY_Num_Lock}, {VK_SCROLL, WPE_KEY_Scroll_Lock},
        {VK_PAUSE, WPE_KEY_Pause},      {VK_SNAPSHOT, WPE_KEY_Print},
        {VK_APPS, WPE_KEY_Menu},        {VK_LWIN, WPE_KEY_Super_L},
        {VK_RWIN, WPE_KEY_Super_R},     {VK_CLEAR, WPE_KEY_Clear}};
    if (key.key >= VK_F1 && key.key <= VK_F24) return WPE_KEY_F1 + static_cast<uint32_t>(key.key - VK_F1);
    const auto found = std::ranges::find(codes, key.key, &std::pair<int, uint32_t>::first);
    if (found != std::end(codes)) return found->second;
    return key.typed ? wpe_unicode_to_key_code(key.typed) : WPE_KEY_VoidSymbol;
}

void Page::PressKey(const PageKey& key, bool isDown, unsigned modifiers) {
    hasUserInput |= isDown;
    wpe_input_keyboard_event event{Now(), CodeOf(key), TmsDisplay::ToKeyCode(key.scanCode), isDown,
                                   modifiers};
    wpe_view_backend_dispatch_keyboard_event(UseInput(), &event);
}

// Copied texts

std::string Page::ReadClipboard(const char* type) {
    wpe_pasteboard_string text{};
    wpe_pasteboard_get_string(wpe_pasteboard_get_singleton(), type, &text);
    const std::string copy(text.data ? text.data : "", text.data ? text.length : 0);
    wpe_pasteboard_string_free(&text);
    return copy;
}

void Page::WriteClipboard(const std::vector<std::pair<std::string, std::string>>& data) {
    std::vector<wpe_pasteboard_string_pair> pairs(data.size());
    for (size_t i = 0; i < data.size(); ++i) {
        wpe_pasteboard_string_initialize(&pairs[i].type, data[i].first.data(), data[i].first.size());
        wpe_pasteboard_string_initialize(&pairs[i].string, data[i].second.data(), data[i].second.size());
    }
    wpe_pasteboard_string_map map{pairs.data(), pairs.size()};
    wpe_pasteboard_write(wpe_pasteboard_get_singleton(), &map);
    for (auto& [type, string] : pairs) {
        wpe_pasteboard_string_free(&type);
        wpe_pasteboard_string_free(&string);
    }
}

}  // namespace
}  // namespace TmsPages

namespace {

IEngine* OpenEngine(std::function<void()> wake) { return new TmsPages::Engine(std::move(wake)); }

}  // namespace

extern "C" OpenEngineFunction PrepareEngine(bool usesSandbox) {
    TmsPages::hasSandbox = usesSandbox;
    if (!usesSandbox)
        OutputDebugStringW(L"Web pages run without a sandbox, because bubblewrap does not work here\n");
    return wpe_loader_init("libWPEBackend-fdo-1.0.so.1") && wpe_fdo_initialize_shm() ? OpenEngine : nullptr;
}
