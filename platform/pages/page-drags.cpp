/*
 * Carries drags between a page's scripts and OLE, in both directions. Outwards, a press that the
 * page reports as draggable and a sufficient move make StartDrag ask the page for its data; Run
 * later performs the drag with the stored answer and tells the page how it ended. Inwards,
 * entering and moving data ask the page through AskForEffect what a drop would do, with at most
 * one question open at a time, and OnDataDrop settles that question before it delivers the
 * contents. `running` connects both directions: it lets the target know which page the data comes
 * from.
 */
#include "platform/pages/page-drags.h"

#include "platform/glazier/tracking.h"
#include "platform/host.h"
#include "platform/pages/engine-page.h"
#include "platform/pages/page-drag-data.h"
#include "platform/resources.h"

#include <sstream>

namespace TmsBrowser {
namespace {

// Each movement of the data may block for this long, so a slow page costs little and the previous
// effect is shown meanwhile.
constexpr int dropEffectTimeout = 100;  // milliseconds

// The drag that a page has begun.
struct RunningDrag {
    // Null unless a page of this program is the source; `allowed` then says nothing about the
    // data.
    const EnginePage* page = nullptr;
    DWORD allowed = DROPEFFECT_NONE;
};
RunningDrag running;

}  // namespace

// Drags out of the page

void PageDrags::OnPress(CPoint point) {
    pressPoint = point;
    // Moves start no drag until the page has reported on this press.
    canDrag = false;
}

void PageDrags::OnPressReported(bool isDraggable) {
    if (!isDraggable) pressPoint.reset();
    canDrag = isDraggable;
}

void PageDrags::OnMove(CPoint point) {
    if (canDrag && pressPoint && Glazier::IsDrag(*pressPoint, point)) StartDrag(point);
}

void PageDrags::StartDrag(CPoint point) {
    // Taking the point out keeps further moves from starting a second drag. The page is asked
    // about the pressed place, not the one the mouse has reached since.
    const CPoint begin = *std::exchange(pressPoint, std::nullopt);
    window.GetPageToChange().Run("return await tms.dragStart(" + window.FormatPagePoint(begin) + ")",
                                 IEnginePage::World::Watcher,
                                 [this, point](const std::optional<std::string>& answer) {
                                     dragAnswer = answer.value_or("");
                                     if (dragAnswer.empty()) return;
                                     // The page gets no mouse events during the drag, so the button is
                                     // released now. `dragStart` makes the page ignore this click.
                                     window.GetPage()->PressButton(point, 1, false, 0);
                                     // Posted, because DoDragDrop does not return until the drag
                                     // ends and would hold up this callback.
                                     window.PostMessage(WM_DRAG);
                                 });
}

void PageDrags::Run() {
    const auto drag = ReadPageDrag(std::exchange(dragAnswer, {}), window.GetPicture(), window.GetZoom());
    // DoDragDrop handles messages while it runs, so the window may be destroyed before it returns.
    const CWnd::Alive alive(&window);
    DWORD effect = DROPEFFECT_NONE;
    if (drag) {
        if (CWnd::GetCapture() == &window) ReleaseCapture();
        COleDataSource* const source = TmsClip::MakeDataSource(drag->data);
        // Set only while DoDragDrop runs, so that the page under the mouse can see the source. The
        // former value is put back, not cleared, in case drags are nested.
        const auto former = std::exchange(running, {&window, drag->allowed});
        effect = source->DoDragDrop(drag->allowed);
        running = former;
        source->Release();
    }
    // Also reached if there was nothing to drag; the page then gets "none" to conclude its
    // `dragStart`.
    if (alive && window.GetPage())
        window.GetPageToChange().Run("return await tms.dragEnd('" + std::string(NameOfEffect(effect)) + "')",
                                     IEnginePage::World::Watcher, {});
}

// Drags onto the page

// A drop moves data within a page and copies it between pages, unless Ctrl, Shift or the allowed effects say
// otherwise. Data from elsewhere is always copied.
DWORD PageDrags::ChooseEffect(DWORD keys) const {
    const bool canMove = running.allowed & DROPEFFECT_MOVE,
               canCopy = !running.page || (running.allowed & DROPEFFECT_COPY);
    // Ctrl wins over Shift. Without keys, only a drop on the page where the drag began moves the
    // data.
    const bool moves = keys & MK_CONTROL ? false : keys & MK_SHIFT ? true : running.page == &window;
    if (canMove && (moves || !canCopy)) return DROPEFFECT_MOVE;
    // If only links are allowed, this returns the link effect. Data from elsewhere ends here as a
    // copy even with Shift, since `running.allowed` is then empty.
    return canCopy ? DROPEFFECT_COPY : running.allowed;
}

DWORD PageDrags::OnDataEnter(CWnd* target, TmsClip::DataPtr data, DWORD keys, CPoint point) {
    // Written once per drag and reused in each `dragOver` question.
    types = WriteTypes(data, window.IsPageTrusted());
    // An answer to a question of the former drag still arrives, but in an object that nobody reads
    // any more.
    pendingAnswer.reset();
    lastPoint = CPoint(-1, -1);
    lastEffect = DROPEFFECT_NONE;
    return OnDataOver(target, data, keys, point);
}

DWORD PageDrags::OnDataOver(CWnd*, TmsClip::DataPtr, DWORD keys, CPoint point) {
    return AskForEffect(NameOfEffect(ChooseEffect(keys)), point,
                        IDisplay::Get().IsHeadless() ? EnginePage::valueTimeout : dropEffectTimeout);
}

// Asks the page what a drop would do, unless an earlier question is still unanswered. If no answer comes in
// time, returns the previous answer.
DWORD PageDrags::AskForEffect(const char* effect, CPoint point, int timeout) {
    if (!window.CanAnswerNow()) return DROPEFFECT_NONE;
    const auto isAnswered = [this] { return pendingAnswer->has_value(); };
    const CWnd::Alive alive(&window);
    if (!pendingAnswer) {
        // The callback shares ownership, so a late answer has a valid place to go and cannot be
        // taken for the answer to a newer question.
        pendingAnswer = std::make_shared<std::optional<std::string>>();
        // Kept with the question: the answer applies to this point, even if the mouse has moved on
        // when it arrives.
        lastPoint = point;
        window.GetPageToChange().Run(
            "return await tms.dragOver(" + window.FormatPagePoint(point) + "," + types + ",'" + effect + "')",
            IEnginePage::World::Watcher, [answer = pendingAnswer](const std::optional<std::string>& text) {
                *answer = text.value_or("none");
            });
    }
    window.Wait([&] { return !alive || isAnswered(); }, timeout);
    // After a timeout the question stays open, and the next call waits for it again instead of
    // asking anew.
    if (!alive || !isAnswered()) return alive ? lastEffect : DROPEFFECT_NONE;
    std::istringstream answer(**std::exchange(pendingAnswer, nullptr));
    std::string allowed, caret;
    answer >> allowed >> caret;
    // A second word in the answer asks for the caret, which a simulated click puts at the point of
    // the question.
    if (!caret.empty()) {
        IEnginePage& page = *window.GetPage();
        page.MovePointer(lastPoint, 0, 0);
        page.PressButton(lastPoint, 1, true, 0);
        page.PressButton(lastPoint, 1, false, 0);
    }
    return lastEffect = ParseEffect(allowed);
}

void PageDrags::OnDragLeave(CWnd*) {
    if (!window.GetPage()) return;
    // The argument tells the page that a `dragOver` has not been answered yet.
    window.GetPageToChange().Run(
        pendingAnswer ? "return await tms.dragLeave(true)" : "return await tms.dragLeave()",
        IEnginePage::World::Watcher, {});
}

bool PageDrags::OnDataDrop(CWnd*, TmsClip::DataPtr data, DWORD effect, CPoint point) {
    const CWnd::Alive alive(&window);
    const char* const name = NameOfEffect(effect);
    // First collects the open answer, which may belong to an earlier point. If it was for (10,10)
    // and the drop is at (12,10), the next step asks again for (12,10). If it still does not come,
    // no second question is asked.
    if (pendingAnswer) AskForEffect(name, point, EnginePage::valueTimeout);
    if (alive && !pendingAnswer && lastPoint != point)
        AskForEffect(name, point, EnginePage::valueTimeout);  // moves the caret to the place of the drop
    if (!alive || !window.GetPage()) return false;
    window.GetPageToChange();
    std::vector<std::wstring> refused;
    const auto done =
        window.Evaluate("tms.drop(" + window.FormatPagePoint(point) + "," +
                        WriteContents(data, window.IsPageTrusted(), refused) + ",'" + name + "')");
    if (alive && !refused.empty()) {
        tooLarge.clear();
        for (const std::wstring& file : refused) tooLarge += (tooLarge.empty() ? L"" : L", ") + file;
        window.PostMessage(WM_REPORTTOOLARGE);  // posted: a dialog here would block the source of the drag
    }
    // No answer, or one that names no effect, counts as a refused drop.
    return ParseEffect(done.value_or("none")) != DROPEFFECT_NONE;
}

void PageDrags::ReportTooLargeFiles() {
    TmsComponent::MessageMgr::ShowMessage(TmsStringT<wchar_t>::FormatTexts(
        Framework::Resources::GetString(L"tmsfrmwk_page_files").c_str(), {tooLarge}));
}

}  // namespace TmsBrowser
