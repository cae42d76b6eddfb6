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
    std::vector<HWND> below;  // what could be used without it
    KeyboardPlace keyboard;
    HWND capture = nullptr;
    uint64_t start = 0;
    std::optional<uint64_t> lastKey;  // as long as these belong to what was written before it came
};
std::vector<Entry> questions;    // the innermost last
constexpr uint64_t pause = 500;  // in which one sees it

}  // namespace

Question::Question() {
    Entry question{.capture = GetCapture()};
    if (question.capture) SendMessageW(question.capture, WM_CANCELMODE);
    ReleaseCapture();
    question.keyboard = GetKeyboardPlace();  // what was pressed may have given it back
    const IDisplay& display = IDisplay::Get();
    if (!IsCalledFor() && display.IsAttended()) question.lastKey = question.start = display.GetTime();
    for (const HWND each : TopLevelWindows())
        if (IsWindowEnabled(each)) question.below.push_back(each);
    const std::vector<HWND> below = question.below;
    questions.push_back(std::move(question));
    for (const HWND each : below) EnableWindow(each, FALSE);
}

Question::~Question() {
    const Entry ended = std::move(questions.back());
    questions.pop_back();
    for (auto each = ended.below.rbegin(); each != ended.below.rend(); ++each) EnableWindow(*each, TRUE);
    // Its own window is still the active one when it was never shown.
    const HWND active = GetActiveWindow();
    if (!active || active == ended.window) GiveKeyboardBack(ended.keyboard);
    if (ended.capture) GiveCaptureBack(ended.capture);
}

void Question::SetWindow(HWND window) { questions.back().window = window; }

HWND GetQuestion() {
    const auto canBeAnswered = [](const Entry& each) {
        return IsWindowVisible(each.window) && IsWindowEnabled(each.window);
    };
    const auto found = std::find_if(questions.rbegin(), questions.rend(), canBeAnswered);
    return found == questions.rend() ? nullptr : found->window;
}

bool IsBelowQuestion(const Window& w) {
    for (const Window* n = &w; n; n = n->owner) {
        if (std::ranges::any_of(questions,
                                [n](const Entry& q) { return std::ranges::count(q.below, n->handle); }))
            return true;
        if (std::ranges::count(questions, n->handle, &Entry::window)) return false;
    }
    return false;
}

void OnTopLevelMade(Window& w) {
    const bool takesInput = !w.Has(WS_DISABLED) && !w.HasEx(WS_EX_NOACTIVATE);
    if (!GetQuestion() || !takesInput || (w.owner && !IsBelowQuestion(*w.owner))) return;
    w.style |= WS_DISABLED;
    questions.back().below.push_back(w.handle);
}

void PassOnBelowQuestions(HWND focus) {
    for (Entry& each : questions)
        if (IsChild(each.keyboard.focus, focus)) each.keyboard.focus = focus;
}

// Who writes or draws while a question comes up by itself would answer it unread.
bool IsMeantForBelow(const DisplayEvent& press) {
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
