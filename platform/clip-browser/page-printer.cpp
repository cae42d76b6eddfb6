/*
 * Lays HTML out in an engine page of its own, as large as a sheet, and hands the job one bitmap
 * per sheet. A script in the page first works out where the sheets end; the page is then scrolled
 * to each of these cuts in turn, and the latest picture from the engine is added to the job.
 * Everything happens within one call, which waits on the engine with time limits, while callbacks
 * set the flags and the picture that those waits and the next sheet depend on.
 */
#include "platform/clip-browser/page-printer.h"

#include <sstream>

#include "include/core/SkCanvas.h"

namespace TmsBrowser {
namespace {

constexpr int longestLoad = 20'000, longestPage = 10'000;  // milliseconds
// Scrollbars would otherwise be part of the pictures that go to paper.
constexpr const char* paperStyles = ".svgdark { display: none; }\n::-webkit-scrollbar { display: none; }\n";

// Takes the rules for paper, and answers where the pages begin and where the last one ends.
constexpr const char* cutScript = R"js(
    const choose = media => {
        const text = media.mediaText;
        if (/print/.test(text)) media.mediaText = 'all';
        else if (/screen/.test(text)) media.mediaText = 'not all';
    };
    for (const sheet of document.styleSheets) {
        choose(sheet.media);
        try {
            for (const rule of sheet.cssRules) if (rule.media) choose(rule.media);
        } catch (error) {}  // of another origin
    }
    const height = innerHeight, root = document.documentElement;
    const end = Math.max(root.scrollHeight > height ? root.scrollHeight : 0,
                         document.body ? document.body.getBoundingClientRect().bottom : 0);
    const parts = [];
    const add = rect => { if (rect.height > 0 && rect.height < height) parts.push([rect.top, rect.bottom]); };
    const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
    const range = document.createRange();
    while (texts.nextNode()) {
        range.selectNodeContents(texts.currentNode);
        [...range.getClientRects()].forEach(add);
    }
    document.querySelectorAll('img, svg, canvas, video, input, button, select, textarea')
        .forEach(element => add(element.getBoundingClientRect()));
    const cuts = [0];
    for (let top = 0; top + height < end;) {
        let cut = top + height;
        for (let last; last !== cut;) {
            last = cut;
            for (const [from, to] of parts) if (from > top && from < cut && to > cut) cut = from;
        }
        cuts.push(top = Math.floor(cut));
    }
    root.style.paddingBottom = 2 * height + 'px';  // so that the last page can be scrolled to
    return [...cuts, Math.ceil(end)].join(' ');
)js";

class PaperPage : public IEngineOwner {
public:
    PaperPage(IEngine& engine, PrintJob& job) : engine(engine), job(job), page(engine.MakePage(*this, true)) {
        page->SetSize(job.GetPageSize());
        page->SetZoom(GetZoom());
        // Matches the white that AddPage fills in below a cut.
        page->SetGround(SK_ColorWHITE);
        page->SetStyles(paperStyles);
        page->SetState(true, false);
    }

    bool Print(const std::string& html, const std::string& address) {
        page->LoadText(html, address);
        if (!engine.Wait([&] { return isLoaded || isDead; }, longestLoad) || isDead) return false;
        // With a window 1000 high, a line of text from 990 to 1010 and an end at 1500, the first
        // cut moves up from 1000 to 990 and the answer is "0 990 1500".
        const auto cuts = Ask(cutScript);
        if (!cuts) return false;
        std::istringstream numbers(*cuts);
        int top = 0, next = 0;
        // Neighbouring numbers bound a sheet, so "0 990 1500" gives two: 0 to 990 and 990 to 1500.
        // Sheets added before a failure stay in the job.
        for (numbers >> top; numbers >> next; top = next) {
            // The first callback runs before the scrolled page is painted, so a second frame is
            // awaited before the picture is used.
            if (!Ask(
                    "scrollTo(0, " + std::to_string(top) +
                    "); await new Promise(done => requestAnimationFrame(() => requestAnimationFrame(done)))"))
                return false;
            // Cuts are in CSS pixels, the picture in those of the printer: at 300 dpi the zoom is
            // 3.125, and 990 becomes 3093.
            AddPage(static_cast<int>((next - top) * GetZoom()));
        }
        return true;
    }

private:
    double GetZoom() const { return job.GetDpi() / 96.0; }

    // Turns the engine's callback into a plain return value. When time runs out or the page dies
    // first, the page is destroyed, because the callback refers to locals of this call. `page` is
    // null from then on, so callers have to stop at an empty answer.
    std::optional<std::string> Ask(const std::string& code) {
        std::optional<std::string> answer;
        bool isDone = false;
        page->Run(code, IEnginePage::World::Watcher, [&](const std::optional<std::string>& text) {
            answer = text;
            isDone = true;
        });
        if (!engine.Wait([&] { return isDone || isDead; }, longestPage) || !isDone)
            page.reset();  // forgets `answer`
        return answer;
    }

    // What lies below the cut is on the next page.
    void AddPage(int height) {
        // Draws straight into `picture`, which the next OnPicture overwrites as a whole.
        SkCanvas canvas(picture);
        SkPaint white;
        white.setColor(SK_ColorWHITE);
        canvas.drawRect(SkRect::MakeLTRB(0, static_cast<float>(height), static_cast<float>(picture.width()),
                                         static_cast<float>(picture.height())),
                        white);
        job.Add(picture);
    }

    bool MayNavigate(const std::string&, Cause) override { return false; }  // it stays the page that it is
    void OnStarted(const std::string&) override {}
    void OnCommitted(const std::string&) override {}
    void OnLoaded() override { isLoaded = true; }
    void OnMoved(const std::string&) override {}
    void OnFile(const std::string&) override {}
    void OnPicture(const SkBitmap& pixels) override {
        // Memory is allocated anew only when the size changes.
        if (picture.dimensions() != pixels.dimensions()) picture.allocPixels(pixels.info());
        pixels.readPixels(picture.pixmap());
        page->NextPicture();
    }
    void OnNote(const std::string&) override {}
    // Nobody is there to answer, so dialogs are dismissed at once and lists closed without a
    // choice, rather than holding up the page until the wait runs out.
    void OnDialog(DialogKind, const std::string&, const std::string&) override { page->AnswerDialog({}); }
    void OnOptions(const std::vector<PageOption>&, const CRect&) override { page->ChooseOption(-1); }
    // Ends a running wait early instead of letting it use up its time.
    void OnDied() override { isDead = true; }

    IEngine& engine;
    PrintJob& job;
    std::unique_ptr<IEnginePage> page;
    SkBitmap picture;
    bool isLoaded = false, isDead = false;
};

}  // namespace

// The page lives just as long as this call, so `engine` and `job` need to outlast no more than
// that.
bool PrintPage(IEngine& engine, PrintJob& job, const std::string& html, const std::string& address) {
    return PaperPage(engine, job).Print(html, address);
}

}  // namespace TmsBrowser
