#include "platform/windows/questions.h"

#include <algorithm>
#include <optional>

#include "platform/windows/input-internal.h"
#include "platform/windows/input.h"
#include "platform/windows/loops.h"

namespace TmsWindows {
namespace {

struct Entry {
    HWND window = nullptr;
    std::vector<HWND> disabledWindows;
    FocusState focusState;
    HWND capture = nullptr;
    uint64_t start = 0;
    // When the last key was pressed or, before the first key, when the question began. While this time is
    // set, keys and clicks may be ignored, because the user may have meant them for the window that the
    // question covers. nullopt: all keys and clicks count.
    std::optional<uint64_t> lastKey;
};
std::vector<Entry> questions;    // the innermost last
constexpr uint64_t pause = 500;  // milliseconds until the user has noticed the question

}  // namespace

Question::Question() {
    Entry question{.capture = GetCapture()};
    if (question.capture) SendMessageW(question.capture, WM_CANCELMODE);
    ReleaseCapture();
    question.focusState = GetFocusState();  // after WM_CANCELMODE, whose handlers may move the focus
    const IDisplay& display = IDisplay::Get();
    if (!IsCausedByUser() && display.IsAttended()) question.lastKey = question.start = display.GetTime();
    for (const HWND each : TopLevelWindows())
        if (IsWindowEnabled(each)) question.disabledWindows.push_back(each);
    const std::vector<HWND> disabledWindows = question.disabledWindows;
    questions.push_back(std::move(question));
    for (const HWND each : disabledWindows) EnableWindow(each, FALSE);
}

Question::~Question() {
    const Entry ended = std::move(questions.back());
    questions.pop_back();
    for (auto each = ended.disabledWindows.rbegin(); each != ended.disabledWindows.rend(); ++each)
        EnableWindow(*each, TRUE);
    // Restores the former focus, unless another window has become active. If the ended dialog was never
    // visible, it may still be the active window, because hiding it has changed nothing.
    const HWND active = GetActiveWindow();
    if (!active || active == ended.window) RestoreFocusState(ended.focusState);
    if (ended.capture) ReturnCaptureUntilRelease(ended.capture);
}

void Question::SetWindow(HWND window) { questions.back().window = window; }

HWND GetQuestion() {
    const auto canBeAnswered = [](const Entry& each) {
        return IsWindowVisible(each.window) && IsWindowEnabled(each.window);
    };
    const auto found = std::find_if(questions.rbegin(), questions.rend(), canBeAnswered);
    return found == questions.rend() ? nullptr : found->window;
}

bool IsBlockedByQuestion(const Window& w) {
    for (const Window* n = &w; n; n = n->owner) {
        if (std::ranges::any_of(
                questions, [n](const Entry& q) { return std::ranges::count(q.disabledWindows, n->handle); }))
            return true;
        if (std::ranges::count(questions, n->handle, &Entry::window)) return false;
    }
    return false;
}

void OnTopLevelCreated(Window& w) {
    const bool takesInput = !w.Has(WS_DISABLED) && !w.HasEx(WS_EX_NOACTIVATE);
    if (!GetQuestion() || !takesInput || (w.owner && !IsBlockedByQuestion(*w.owner))) return;
    w.style |= WS_DISABLED;
    questions.back().disabledWindows.push_back(w.handle);
}

void RedirectFocusToRestore(HWND focus) {
    for (Entry& each : questions)
        if (IsChild(each.focusState.focus, focus)) each.focusState.focus = focus;
}

// Whether a key or click is meant for a window that the question covers. Without this check, a question that
// appears while the user types or draws could be answered unread.
bool IsMeantForCoveredWindow(const DisplayEvent& press) {
    if (questions.empty() || !questions.back().lastKey) return false;
    Entry& question = questions.back();
    const bool isClick = press.type == DisplayEvent::ButtonDown;
    if (press.time >= (isClick ? question.start : *question.lastKey) + pause) {
        question.lastKey.reset();
        return false;
    }
    if (isClick) return true;
    question.lastKey = std::max(*question.lastKey, press.time);
    return !press.text.empty() || press.key == VK_RETURN;
}

std::vector<HWND> GetQuestions() {
    std::vector<HWND> windows;
    for (const Entry& each : questions)
        if (IsWindowVisible(each.window)) windows.push_back(each.window);
    return windows;
}

}  // namespace TmsWindows
