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
constexpr UINT longestLoad = 20'000, longestStep = 10'000, longestPicture = 2'000,
               longestStall = 60'000;  // milliseconds
constexpr int markHeight = 32;   // pixels of a strip below each sheet, whose colour tells which one it is
constexpr int widestPage = 300;  // percent of the paper's width up to which a page is shrunk to fit
constexpr const char* paperStyles = ".svgdark { display: none; }\n::-webkit-scrollbar { display: none; }\n";

// Loads the copies of all frames and applies the style rules for print. Returns the page's width in percent
// of the paper's.
constexpr const char* preparingScript = R"js(
    const fill = page => Promise.all([...page.querySelectorAll('iframe[data-tms-page]')].map(async frame => {
        const isThere = new Promise(done => { frame.onload = done, setTimeout(done, 2000); });
        frame.srcdoc = frame.dataset.tmsPage;
        await isThere;
        if (frame.contentDocument) await fill(frame.contentDocument);
    }));
    await fill(document);
    const choose = media => {
        const text = media.mediaText;
        if (/print/.test(text)) media.mediaText = 'all';
        else if (/screen/.test(text)) media.mediaText = 'not all';
    };
    for (const sheet of document.styleSheets) {
        choose(sheet.media);
        try {
            for (const rule of sheet.cssRules) if (rule.media) choose(rule.media);
        } catch (error) {}  // a sheet of another origin
    }
    document.querySelectorAll('img').forEach(image => { image.decoding = 'sync'; });
    return Math.ceil(100 * document.documentElement.scrollWidth / innerWidth);
)js";

// Returns where the sheets begin, and where the last one ends.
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
        for (let last; last !== cut;) {  // rows share their borders
            last = cut;
            for (const [from, to] of parts) if (from > top && from < cut && to > cut + 1) cut = from;
        }
        // If parts side by side leave no other place, cuts through them.
        if (cut < top + height / 8) cut = top + height;
        cuts.push(top = Math.floor(cut));
    }
    root.append(mark);
    root.style.paddingBottom = 2 * height + 'px';  // so that the last page can be scrolled to
    return [...cuts, Math.ceil(end)].join(' ');
)js";

int unprinted = 0, stepsDone = 0;  // of all pages

// Prints the copy of a page. Its hidden window gets the messages of the thread that does the slow steps.
// Deletes itself when all is printed or has failed.
class PaperPage final : public CWnd, private IEngineOwner {
public:
    PaperPage(IEngine& engine, std::unique_ptr<PrintJob> printJob, std::string html, std::string address)
        : engine(engine),
          html(std::move(html)),
          address(std::move(address)),
          work(std::make_shared<Work>(std::move(printJob))) {
        ++unprinted;
        CreateEx(0, AfxRegisterWndClass(0), L"", 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr);
        Do(&Work::MakeRoom, &PaperPage::Load);
    }
    ~PaperPage() override { --unprinted; }

private:
    // The slow steps. They run on another thread, one after the other.
    struct Work {
        explicit Work(std::unique_ptr<PrintJob> job) : job(std::move(job)) {}

        void MakeRoom() {
            for (SkBitmap& sheet : sheets) {
                sheet.allocN32Pixels(job->GetPageSize().cx, job->GetPageSize().cy, true);
                sheet.eraseColor(SK_ColorWHITE);
            }
        }
        void Add() { job->Add(taken); }
        void HandOver() { refusal = job->HandOver(); }

        const std::unique_ptr<PrintJob> job;
        SkBitmap sheets[2], taken;  // the page is painted into one while the other is compressed
        std::optional<std::wstring> refusal;
    };
    void Do(void (Work::*step)(), void (PaperPage::*next)()) {
        then = next;
        std::thread([work = work, step, window = m_hWnd] {
            (*work.*step)();
            PostMessageW(window, WM_STEPDONE);
        }).detach();
    }

    void Load() {
        page = engine.MakePage(*this, true);
        page->SetSize(work->job->GetPageSize() + CSize(0, markHeight));
        page->SetZoom(zoom);
        page->SetGround(SK_ColorWHITE);
        page->SetStyles(paperStyles);
        page->SetState(true, false);
        Expect(longestLoad, &PaperPage::OnLoaded);  // when the time is over, prints without what is missing
        page->LoadText(html, address);
    }

    void Expect(UINT milliseconds, void (PaperPage::*ifLate)()) {
        late = ifLate;
        SetTimer(1, milliseconds);
    }
    void Ask(const std::string& code, void (PaperPage::*next)(const std::string& answer)) {
        Expect(longestStep, &PaperPage::OnFailed);
        page->Run(code, IEnginePage::World::Watcher, [this, next](const std::optional<std::string>& answer) {
            answer ? (this->*next)(*answer) : Fail();
        });
    }

    void OnLoaded() override {
        if (!std::exchange(isLoaded, true)) Ask(preparingScript, &PaperPage::OnPrepared);
    }
    void OnPrepared(const std::string& width) {
        zoom *= 100.0 / std::clamp(std::atoi(width.c_str()), 100, widestPage);
        page->SetZoom(zoom);
        const std::string whole = std::to_string(work->job->GetPageSize().cy + markHeight);
        Ask("const markHeight = innerHeight * " + std::to_string(markHeight) + " / " + whole + ";" +
                cutScript,
            &PaperPage::OnCut);
    }
    void OnCut(const std::string& answer) {
        std::istringstream numbers(answer);
        for (int cut = 0; numbers >> cut;) cuts.push_back(cut);
        cuts.size() < 2 ? Fail() : ShowSheet();
    }
    void ShowSheet() {
        Ask("return await show(" + std::to_string(sheet) + "," + std::to_string(cuts[sheet]) + ")",
            &PaperPage::OnScrolled);
    }
    void OnScrolled(const std::string& scrolled) {
        if (!isShown && scrolled == std::to_string(sheet)) Expect(longestPicture, &PaperPage::OnShown);
    }
    void OnShown() {
        KillTimer(1);
        isShown = true;
        if (!isAdding) TakeSheet();
    }
    // Takes the sheet up to the cut; what is below that is on the next one. The page shows the next sheet
    // while this one is compressed.
    void TakeSheet() {
        const SkBitmap& picture = work->sheets[sheet % 2];
        const int height = static_cast<int>((cuts[sheet + 1] - cuts[sheet]) * zoom);
        picture.extractSubset(&work->taken,
                              SkIRect::MakeWH(picture.width(), std::clamp(height, 1, picture.height())));
        isShown = false;
        isAdding = true;
        Do(&Work::Add, &PaperPage::OnAdded);
        if (++sheet + 1 < cuts.size()) ShowSheet();
    }
    void OnAdded() {
        isAdding = false;
        if (isShown) return TakeSheet();
        if (sheet + 1 < cuts.size()) return;
        page.reset();
        Do(&Work::HandOver, &PaperPage::OnHandedOver);
    }
    void OnHandedOver() {
        const std::optional<std::wstring> refusal = work->refusal;
        DestroyWindow();
        if (refusal) PrintJob::ShowRefusal(*refusal);
    }

    void Fail() { PostMessage(WM_FAILED); }  // posted, since a caller may be waiting for another page now
    void OnFailed() {
        DestroyWindow();
        TellPageIsSilent();
    }
    void PostNcDestroy() override { delete this; }

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_STEPDONE) return ++stepsDone, (this->*then)(), 0;
        if (message == WM_FAILED) return OnFailed(), 0;
        if (message != WM_TIMER) return CWnd::WindowProc(message, wParam, lParam);
        KillTimer(1);
        (this->*late)();
        return 0;
    }

    // The copy never leads to another page.
    bool MayNavigate(const std::string&, Cause, bool) override { return false; }
    void OnStarted(const std::string&) override {}
    void OnCommitted(const std::string&) override {}
    void OnMoved(const std::string&) override {}
    void OnFile(const std::string&) override {}
    void OnPicture(const SkBitmap& pixels) override {
        page->NextPicture();
        if (cuts.empty() || isShown || sheet + 1 >= cuts.size()) return;
        const SkBitmap& picture = work->sheets[sheet % 2];
        if (pixels.height() != picture.height() + markHeight) return;  // painted before the size was set
        pixels.readPixels(picture.pixmap());
        const SkColor mark = pixels.getColor(pixels.width() / 2, pixels.height() - markHeight / 2);
        if ((mark & 0xFFFFFF) == sheet + 1) OnShown();
    }
    void OnNote(const std::string&) override {}
    void OnDialog(DialogKind, const std::string&, const std::string&) override { page->AnswerDialog({}); }
    void OnOptions(const std::vector<PageOption>&, const CRect&) override { page->ChooseOption(-1); }
    void OnDied() override { Fail(); }

    IEngine& engine;
    const std::string html, address;
    const std::shared_ptr<Work> work;
    void (PaperPage::*then)() = nullptr;  // called when the step is done
    void (PaperPage::*late)() = nullptr;  // called when the time is over
    std::unique_ptr<IEnginePage> page;    // null until the copy begins to load, and after the last sheet
    std::vector<int> cuts;                // where sheets begin, and where the last one ends
    size_t sheet = 0;                     // index of the sheet that the page shows
    double zoom = work->job->GetDpi() / 96.0;
    bool isLoaded = false, isShown = false, isAdding = false;
    const HeadlessDisplay::PendingExternalWork pendingWork;
};

// Asks for the printer when the page's own window is destroyed.
class LateQuestion final : public CWnd {
public:
    LateQuestion(IEngine* engine, std::string paper, std::string shown)
        : engine(engine), paper(std::move(paper)), shown(std::move(shown)) {
        ++unprinted;
        CreateEx(0, AfxRegisterWndClass(0), L"", 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr);
        PostMessage(WM_STEPDONE);
    }
    ~LateQuestion() override { --unprinted; }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != WM_STEPDONE) return CWnd::WindowProc(message, wParam, lParam);
        const Alive alive(this);
        PrintPaper(engine, CWnd::GetActiveWindow(), paper, shown);
        ++stepsDone;
        if (alive) DestroyWindow();
        return 0;
    }
    void PostNcDestroy() override { delete this; }

    IEngine* const engine;
    const std::string paper, shown;
};

// Completes the printing before the program ends, unless it makes no progress or the desktop's session ends,
// too.
bool FinishPrinting() {
    UINT_PTR timer = 0;
    MSG message;
    for (int last = -1; unprinted;) {
        if (std::exchange(last, stepsDone) != stepsDone) {
            KillTimer(nullptr, timer);
            timer = SetTimer(nullptr, 0, longestStall, nullptr);
        }
        if (GetMessageW(&message, nullptr, 0, 0) <= 0) break;
        if (message.message == WM_TIMER && !message.hwnd && message.wParam == timer) break;
        DispatchMessageW(&message);
    }
    KillTimer(nullptr, timer);
    return true;
}
void FinishAtEnd() {
    static const TmsUtl::ShutdownHook atEnd({nullptr, [](void*) { return FinishPrinting(); }});
}

}  // namespace

void PrintPaper(IEngine* engine, CWnd* owner, const std::string& paper, const std::string& shown) {
    if (paper.empty() || !engine) return TellPageIsSilent();
    std::istringstream lines(paper);
    std::string title, address;
    std::getline(lines, title);
    std::getline(lines, address);
    std::string html = paper.substr(std::min(title.size() + address.size() + 2, paper.size()));
    // A frame may have no address of its own. A page from elsewhere must not claim that of a local file, or
    // its copy could show files of this machine. Both get the address of the shown page.
    const bool isFile = address.starts_with("file:");
    if (address.starts_with("about:") || (isFile && !shown.starts_with("file:"))) address = shown;

    std::unique_ptr<PrintJob> job = PrintJob::Ask(owner, TmsPlatform::FromUtf8(title).ToStdString());
    if (!job) return;
    FinishAtEnd();
    new PaperPage(*engine, std::move(job), std::move(html), std::move(address));  // deletes itself
}

void PrintPaperLater(IEngine* engine, std::string paper, std::string shown) {
    FinishAtEnd();
    new LateQuestion(engine, std::move(paper), std::move(shown));  // deletes itself
}

void TellPageIsSilent() {
    TmsComponent::MessageMgr::ShowError(Framework::Resources::GetString(L"tmsfrmwk_page_silent"));
}

}  // namespace TmsBrowser
