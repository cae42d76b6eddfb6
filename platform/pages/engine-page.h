#pragma once
// The window of a page that the engine runs: navigation, painting, and the program's access to the page. User
// input and the page's questions to the user are handled by its members, each in a file of its own.

#include <chrono>
#include <memory>
#include <optional>
#include <set>
#include <string>

#include "include/core/SkBitmap.h"
#include "platform/display.h"
#include "platform/pages/engine.h"
#include "platform/pages/page-bridge.h"
#include "platform/pages/page-drags.h"
#include "platform/pages/page-keys.h"
#include "platform/pages/page-pointer.h"
#include "platform/pages/page-questions.h"
#include "platform/pages/page-window.h"

namespace TmsBrowser {

// Messages that the window and its members post to themselves, for what the present call must not do.
enum PageMessage : UINT {
    WM_ASKPERSON = WM_USER + 1,
    WM_TELLEMPTY,
    WM_SETTLE,
    WM_PRINT,
    WM_DRAG,
    WM_TELLTOOLARGE,
    WM_BEGIN
};
enum PageTimer : UINT_PTR { composingTimer = 1, printTimer, pictureTimer, touchTimer };

class EnginePage : public PageWindow, private IEngineOwner {
public:
    explicit EnginePage(Owner owner) : PageWindow(std::move(owner)) {}
    ~EnginePage() override;

    bool CreateIn(CWnd& parent, const CRect& rect) override;
    void Navigate(const std::wstring& address) override;
    void Refresh() override;
    void Go(int steps) override;
    bool CanGo(int steps) const override { return page && page->GetNeighbour(steps); }
    void SetZoom(int percent) override;
    void UpdateStyles() override;
    std::shared_ptr<PageDocument> GetDocument() override { return document; }
    void AskSource(std::function<void(const std::string& html)> tell) override;
    void RunScript(const std::wstring& code, const std::wstring& language) override;
    void SetEditable(bool isEditable) override;
    void SuppressDialogs(bool suppresses) override { questions.Silence(suppresses); }
    void Print() override;
    bool TakeKey(MSG& message) override { return keys.Take(message); }

    // Returns the value of an expression in the shown page. nullopt: an error, or the page cannot answer in
    // time.
    static constexpr int longestValue = 2'000;  // milliseconds
    std::optional<std::string> Evaluate(const std::string& expression, int patience = longestValue);

    // For the window's members
    IEnginePage* GetPage() const { return page.get(); }  // null until the engine is there
    // Returns the page, which must exist, for a call that changes it. A desktop in memory then waits until
    // the change is painted.
    IEnginePage& Use();
    bool IsDead() const { return isDead; }
    bool HasPage() const { return page && !isDead && !shown.empty(); }
    bool IsFree() const;  // the page can answer at once
    bool IsOwn() const { return isOwn; }
    int GetZoom() const { return zoom; }
    const SkBitmap& GetPicture() const { return picture; }
    PageDrags& GetDrags() { return drags; }
    PageKeys& GetKeys() { return keys; }
    std::string InPage(CPoint point) const;  // the point without zoom, as arguments of a script
    void Wait(const std::function<bool()>& isDone, int patience) { engine->Wait(isDone, patience); }
    // Measures how long the page does not react. In several rounds, because the engine passes mouse events to
    // a page one by one.
    void MeasureSilence(int rounds = 3);
    void ForgiveSilence();
    void UpdatePendingWork();
    void AskForPrinter(const std::string& paper);

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool MayNavigate(const std::string& address, Cause cause, bool byPerson) override;
    void OnStarted(const std::string& address) override;
    void OnCommitted(const std::string& address) override;
    void OnLoaded() override;
    void OnMoved(const std::string& address) override;
    void OnFile(const std::string& address) override;
    void OnPicture(const SkBitmap& pixels) override;
    void OnNote(const std::string& text) override;
    void OnDialog(DialogKind kind, const std::string& message, const std::string& text) override;
    void OnOptions(const std::vector<PageOption>& options, const CRect& field) override {
        questions.ChooseOption(options, field);
    }
    void OnFileField() override { questions.ChooseFile(); }
    void OnGiven(const std::string& file, const std::string& name) override {
        questions.SaveGiven(file, name);
    }
    void OnLogin(const std::string& place) override { questions.LogIn(place); }
    void OnDied() override;
    void OnCaret(const std::optional<CRect>& place, bool isSecret) override { keys.OnCaret(place, isSecret); }

    void OnEngine(IEngine* opened);
    void Begin();
    bool MayBegin() const;
    // Id of the text that is shown instead of the page until the user clicks it; null: the page is shown.
    const wchar_t* GetNotice() const;
    IEnginePage& Leave();
    void TellNavigated(const std::wstring& address);
    std::wstring NameOf(const std::string& address) const;  // as the owner wrote it, if it is the owner's
    bool IsTrusted(const std::string& address) const;
    void RememberForeignAddress(const std::string& address) const;

    bool IsDark() const;  // the scheme that the page is told
    void TellScheme();
    void CheckColours();

    void Close();
    int GetRemainingPatience(int patience) const;
    void Paint();
    void AskForPicture();
    void PrintPendingCopy();
    void Settle();

    PageQuestions questions{*this};
    PagePointer pointer{*this};
    PageKeys keys{*this};
    PageDrags drags{*this};

    IEngine* engine = nullptr;
    std::unique_ptr<IEnginePage> page;
    std::shared_ptr<PageBridge> bridge;
    std::shared_ptr<PageDocument> document;
    using Answer = std::optional<std::optional<std::string>>;  // nullopt: not yet
    std::shared_ptr<Answer> lateAnswer;                        // the answer to a call that has timed out
    using Clock = std::chrono::steady_clock;
    std::optional<Clock::time_point> silentSince;  // nullopt: the page has reacted to the last input
    std::string shown, ownAddress;  // the shown page, and the last one that the program asked for
    // All that the program has asked for, except addresses that a link had led to before.
    std::set<std::string> ownAddresses;
    bool isOwn = false;      // the shown page is trusted
    bool isWanted = false;   // `wanted` is an address
    bool isCounted = false;  // in foreignPages
    bool isEditable = false, isDead = false;
    bool canUndo = false, canRedo = false;  // in the page's fields

    SkBitmap picture;
    SkColor ground = SK_ColorWHITE;
    bool staysLight = false;  // the page cannot be read on a dark background
    bool isVisible = false, hasFocus = false;

    // Copy of the page, to be printed; empty: the page has not answered.
    std::optional<std::string> paper;
    bool isCopying = false, isAskingForPrinter = false, printsWhenLoaded = false;

    std::optional<HeadlessDisplay::PendingExternalWork> pendingWork;
    bool isSettling = false, hasChanged = false;
    int visits = 0;  // pages loaded since the program asked for one, or the user clicked or typed
};

}  // namespace TmsBrowser
