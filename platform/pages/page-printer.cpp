#include "platform/pages/page-printer.h"

#include <algorithm>
#include <cstdlib>
#include <sstream>
#include <thread>
#include <vector>

#include "platform/display.h"
#include "platform/host.h"
#include "platform/mfc/window.h"
#include "platform/resources.h"
#include "platform/utils/hooks.h"

namespace TmsBrowser {
namespace {

constexpr UINT WM_STEPDONE = WM_USER + 1, WM_FAILED = WM_USER + 2;
constexpr UINT loadTimeout = 20'000, stepTimeout = 10'000, pictureTimeout = 2'000,
               exitTimeout = 60'000;  // milliseconds
constexpr int markHeight = 32;  // pixels; a strip below each sheet, whose color tells the sheet's number
// In percent of the paper's width. Pages up to this width are shrunk to fit the paper; wider ones are cut
// off.
constexpr int maxPageWidth = 300;
constexpr const char* printStyles = ".svgdark { display: none; }\n::-webkit-scrollbar { display: none; }\n";

// Loads the copied frames and applies the style rules for print. Returns the page's width in percent of the
// paper's.
constexpr const char* preparingScript = R"js(
    const loadFrames = page => Promise.all([...page.querySelectorAll('iframe[data-tms-page]')].map(async frame => {
        const isLoaded = new Promise(done => { frame.onload = done, setTimeout(done, 2000); });
        frame.srcdoc = frame.dataset.tmsPage;
        await isLoaded;
        if (frame.contentDocument) await loadFrames(frame.contentDocument);
    }));
    await loadFrames(document);
    const applyPrintMedia = media => {
        const text = media.mediaText;
        if (/print/.test(text)) media.mediaText = 'all';
        else if (/screen/.test(text)) media.mediaText = 'not all';
    };
    for (const sheet of document.styleSheets) {
        applyPrintMedia(sheet.media);
        try {
            for (const rule of sheet.cssRules) if (rule.media) applyPrintMedia(rule.media);
        } catch (error) {}  // the rules of a style sheet from another origin cannot be read
    }
    document.querySelectorAll('img').forEach(image => { image.decoding = 'sync'; });
    return Math.ceil(100 * document.documentElement.scrollWidth / innerWidth);
)js";

// Returns where the sheets begin, and where the last one ends. Defines `show`, which scrolls to a sheet.
constexpr const char* cutScript = R"js(
    const mark = document.createElement('div'), root = document.documentElement;
    mark.style.cssText = `all: initial; position: fixed; left: 0; bottom: 0; width: 100%; height: ${markHeight}px;
                          z-index: 2147483647`;
    globalThis.show = async (sheet, top) => {
        scrollTo(0, top);
        for (let i = 0; i < 2; ++i) await new Promise(done => requestAnimationFrame(done));
        mark.style.backgroundColor = '#' + (sheet + 1).toString(16).padStart(6, '0');
        return sheet;
    };
    const height = Math.floor(innerHeight - markHeight);
    const end = Math.max(root.scrollHeight > innerHeight ? root.scrollHeight : 0,
                         document.body ? document.body.getBoundingClientRect().bottom : 0);
    const parts = [];
    const add = rect => { if (rect.height > 0 && rect.height < height) parts.push([rect.top, rect.bottom]); };
    const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
    const range = document.createRange();
    while (texts.nextNode()) {
        range.selectNodeContents(texts.currentNode);
        [...range.getClientRects()].forEach(add);
    }
    document.querySelectorAll('tr, img, svg, canvas, video, input, button, select, textarea')
        .forEach(element => add(element.getBoundingClientRect()));
    const cuts = [0];
    for (let top = 0; top + height < end;) {
        let cut = top + height;
        for (let last; last !== cut;) {
            last = cut;
            // Ignores 1 pixel, since the rows of a table may overlap.
            for (const [from, to] of parts) if (from > top && from < cut && to > cut + 1) cut = from;
        }
        // Cuts through texts or pictures if the sheet would otherwise be almost empty.
        if (cut < top + height / 8) cut = top + height;
        cuts.push(top = Math.floor(cut));
    }
    root.append(mark);
    root.style.paddingBottom = 2 * height + 'px';  // so that the last sheet can be scrolled to
    return [...cuts, Math.ceil(end)].join(' ');
)js";

int unfinishedPrints = 0, stepsDone = 0;  // totals of all print jobs

// Prints the copy of a page, and then deletes itself, even if printing has failed. Slow steps run on other
// threads. When a step is done, its thread posts a message to this window, which is never shown.
class PrintedPage final : public CWnd, private IEngineOwner {
public:
    PrintedPage(IEngine& engine, std::unique_ptr<PrintJob> printJob, std::string html, std::string address)
        : engine(engine),
          html(std::move(html)),
          address(std::move(address)),
          work(std::make_shared<Work>(std::move(printJob))) {
        ++unfinishedPrints;
        CreateEx(0, AfxRegisterWndClass(0), L"", 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr);
        Do(&Work::AllocateSheets, &PrintedPage::Load);
    }
    ~PrintedPage() override { --unfinishedPrints; }

private:
    // The slow steps of printing. They run on another thread, one after the other.
    struct Work {
        explicit Work(std::unique_ptr<PrintJob> job) : job(std::move(job)) {}

        void AllocateSheets() {
            for (SkBitmap& sheet : sheets) {
                sheet.allocN32Pixels(job->GetPageSize().cx, job->GetPageSize().cy, true);
                sheet.eraseColor(SK_ColorWHITE);
            }
        }
        void Add() { job->Add(finishedSheet); }
        void HandOver() { refusal = job->HandOver(); }

        const std::unique_ptr<PrintJob> job;
        // The page is painted into the two `sheets` in turn: one is painted while the other is compressed.
        // `finishedSheet` shares the pixels of the sheet that is being compressed.
        SkBitmap sheets[2], finishedSheet;
        std::optional<std::wstring> refusal;
    };
    void Do(void (Work::*step)(), void (PrintedPage::*next)()) {
        nextStep = next;
        std::thread([work = work, step, window = m_hWnd] {
            (*work.*step)();
            PostMessageW(window, WM_STEPDONE);
        }).detach();
    }

    void Load() {
        page = engine.MakePage(*this, true);
        page->SetSize(work->job->GetPageSize() + CSize(0, markHeight));
        page->SetZoom(zoom);
        page->SetBackground(SK_ColorWHITE);
        page->SetStyles(printStyles);
        page->SetState(true, false);
        // If loading takes too long, prints what has been loaded.
        StartTimeout(loadTimeout, &PrintedPage::OnLoaded);
        page->LoadText(html, address);
    }

    void StartTimeout(UINT milliseconds, void (PrintedPage::*ifLate)()) {
        onTimeout = ifLate;
        SetTimer(1, milliseconds);
    }
    void RunStepScript(const std::string& code, void (PrintedPage::*next)(const std::string& answer)) {
        StartTimeout(stepTimeout, &PrintedPage::OnFailed);
        page->Run(code, IEnginePage::World::Watcher, [this, next](const std::optional<std::string>& answer) {
            answer ? (this->*next)(*answer) : Fail();
        });
    }

    void OnLoaded() override {
        if (!std::exchange(isLoaded, true)) RunStepScript(preparingScript, &PrintedPage::OnPrepared);
    }
    void OnPrepared(const std::string& width) {
        zoom *= 100.0 / std::clamp(std::atoi(width.c_str()), 100, maxPageWidth);
        page->SetZoom(zoom);
        const std::string viewHeight = std::to_string(work->job->GetPageSize().cy + markHeight);
        RunStepScript("const markHeight = innerHeight * " + std::to_string(markHeight) + " / " + viewHeight +
                          ";" + cutScript,
                      &PrintedPage::OnCut);
    }
    void OnCut(const std::string& answer) {
        std::istringstream numbers(answer);
        for (int cut = 0; numbers >> cut;) cuts.push_back(cut);
        cuts.size() < 2 ? Fail() : ShowSheet();
    }
    void ShowSheet() {
        RunStepScript("return await show(" + std::to_string(sheet) + "," + std::to_string(cuts[sheet]) + ")",
                      &PrintedPage::OnScrolled);
    }
    void OnScrolled(const std::string& scrolled) {
        if (!isShown && scrolled == std::to_string(sheet))
            StartTimeout(pictureTimeout, &PrintedPage::OnShown);
    }
    void OnShown() {
        KillTimer(1);
        isShown = true;
        if (!isAdding) TakeSheet();
    }
    // Cuts off the picture where the next sheet begins, and has it compressed. Meanwhile the page shows the
    // next sheet.
    void TakeSheet() {
        const SkBitmap& picture = work->sheets[sheet % 2];
        const int height = static_cast<int>((cuts[sheet + 1] - cuts[sheet]) * zoom);
        picture.extractSubset(&work->finishedSheet,
                              SkIRect::MakeWH(picture.width(), std::clamp(height, 1, picture.height())));
        isShown = false;
        isAdding = true;
        Do(&Work::Add, &PrintedPage::OnAdded);
        if (++sheet + 1 < cuts.size()) ShowSheet();
    }
    void OnAdded() {
        isAdding = false;
        if (isShown) return TakeSheet();
        if (sheet + 1 < cuts.size()) return;
        page.reset();
        Do(&Work::HandOver, &PrintedPage::OnHandedOver);
    }
    void OnHandedOver() {
        const std::optional<std::wstring> refusal = work->refusal;
        DestroyWindow();
        if (refusal) PrintJob::ShowRefusal(*refusal);
    }

    // Posts the message, because no error may be shown while the program is waiting for another page.
    void Fail() { PostMessage(WM_FAILED); }
    void OnFailed() {
        DestroyWindow();
        ReportUnresponsivePage();
    }
    void PostNcDestroy() override { delete this; }

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_STEPDONE) return ++stepsDone, (this->*nextStep)(), 0;
        if (message == WM_FAILED) return OnFailed(), 0;
        if (message != WM_TIMER) return CWnd::WindowProc(message, wParam, lParam);
        KillTimer(1);
        (this->*onTimeout)();
        return 0;
    }

    // The copy must not navigate to another page.
    bool MayNavigate(const std::string&, Cause, bool) override { return false; }
    void OnStarted(const std::string&) override {}
    void OnCommitted(const std::string&) override {}
    void OnMovedWithinPage(const std::string&) override {}
    void OnUnsupportedFile(const std::string&) override {}
    void OnPicture(const SkBitmap& pixels) override {
        page->NextPicture();
        if (cuts.empty() || isShown || sheet + 1 >= cuts.size()) return;
        const SkBitmap& picture = work->sheets[sheet % 2];
        if (pixels.height() != picture.height() + markHeight) return;  // painted before the size was set
        pixels.readPixels(picture.pixmap());
        const SkColor mark = pixels.getColor(pixels.width() / 2, pixels.height() - markHeight / 2);
        if ((mark & 0xFFFFFF) == sheet + 1) OnShown();
    }
    void OnWatcherMessage(const std::string&) override {}
    void OnDialog(DialogKind, const std::string&, const std::string&) override { page->AnswerDialog({}); }
    void OnOptions(const std::vector<PageOption>&, const CRect&) override { page->ChooseOption(-1); }
    void OnProcessEnded() override { Fail(); }

    IEngine& engine;
    const std::string html, address;
    const std::shared_ptr<Work> work;
    void (PrintedPage::*nextStep)() = nullptr;   // called when the step is done
    void (PrintedPage::*onTimeout)() = nullptr;  // called when the time is over
    std::unique_ptr<IEnginePage> page;  // null before loading begins, and after the last sheet is finished
    std::vector<int> cuts;              // where sheets begin, and where the last one ends
    size_t sheet = 0;                   // index of the sheet that the page shows
    double zoom = work->job->GetDpi() / 96.0;
    bool isLoaded = false, isShown = false, isAdding = false;
    const HeadlessDisplay::PendingExternalWork pendingWork;
};

// Asks for the printer after the page's own window was destroyed.
class DelayedPrintQuestion final : public CWnd {
public:
    DelayedPrintQuestion(IEngine* engine, std::string pageCopy, std::string shownAddress)
        : engine(engine), pageCopy(std::move(pageCopy)), shownAddress(std::move(shownAddress)) {
        ++unfinishedPrints;
        CreateEx(0, AfxRegisterWndClass(0), L"", 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr);
        PostMessage(WM_STEPDONE);
    }
    ~DelayedPrintQuestion() override { --unfinishedPrints; }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != WM_STEPDONE) return CWnd::WindowProc(message, wParam, lParam);
        const Alive alive(this);
        PrintPage(engine, CWnd::GetActiveWindow(), pageCopy, shownAddress);
        ++stepsDone;
        if (alive) DestroyWindow();
        return 0;
    }
    void PostNcDestroy() override { delete this; }

    IEngine* const engine;
    const std::string pageCopy, shownAddress;
};

// Before the program ends, waits until all is printed. Gives up if the printing makes no progress, or if the
// desktop's session ends.
bool FinishPrinting() {
    UINT_PTR timer = 0;
    MSG message;
    for (int last = -1; unfinishedPrints;) {
        if (std::exchange(last, stepsDone) != stepsDone) {
            KillTimer(nullptr, timer);
            timer = SetTimer(nullptr, 0, exitTimeout, nullptr);
        }
        if (GetMessageW(&message, nullptr, 0, 0) <= 0) break;
        if (message.message == WM_TIMER && !message.hwnd && message.wParam == timer) break;
        DispatchMessageW(&message);
    }
    KillTimer(nullptr, timer);
    return true;
}
void FinishPrintingAtExit() {
    static const TmsUtl::ShutdownHook atEnd({nullptr, [](void*) { return FinishPrinting(); }});
}

}  // namespace

void PrintPage(IEngine* engine, CWnd* owner, const std::string& pageCopy, const std::string& shownAddress) {
    if (pageCopy.empty() || !engine) return ReportUnresponsivePage();
    std::istringstream lines(pageCopy);
    std::string title, address;
    std::getline(lines, title);
    std::getline(lines, address);
    std::string html = pageCopy.substr(std::min(title.size() + address.size() + 2, pageCopy.size()));
    // If the printed frame has no address of its own, uses the address of the shown page, unless that is a
    // local file: the frame may come from the web, and could otherwise print files of this machine.
    if (address.starts_with("about:") && !shownAddress.starts_with("file:")) address = shownAddress;

    std::unique_ptr<PrintJob> job = PrintJob::Ask(owner, TmsPlatform::FromUtf8(title).ToStdString());
    if (!job) return;
    FinishPrintingAtExit();
    new PrintedPage(*engine, std::move(job), std::move(html), std::move(address));  // deletes itself
}

void PrintPageLater(IEngine* engine, std::string pageCopy, std::string shownAddress) {
    FinishPrintingAtExit();
    new DelayedPrintQuestion(engine, std::move(pageCopy), std::move(shownAddress));  // deletes itself
}

void ReportUnresponsivePage() {
    TmsComponent::MessageMgr::ShowError(Framework::Resources::GetString(L"tmsfrmwk_page_silent"));
}

}  // namespace TmsBrowser
