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

// Messages that EnginePage and its members post to its window, for work that must wait until the current call
// has returned.
enum PageMessage : UINT {
    WM_ASKUSER = WM_USER + 1,
    WM_REPORTEMPTYPAGE,
    WM_AWAITPAINTING,
    WM_PRINT,
    WM_DRAG,
    WM_REPORTTOOLARGE,
    WM_CREATEPAGE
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
    bool CanGo(int steps) const override { return page && page->GetHistoryAddress(steps); }
    void SetZoom(int percent) override;
    void UpdateStyles() override;
    std::shared_ptr<PageDocument> GetDocument() override { return document; }
    void RequestSource(std::function<void(const std::string& html)> onSource) override;
    void RunScript(const std::wstring& code, const std::wstring& language) override;
    void SetEditable(bool isEditable) override;
    void SuppressDialogs(bool suppresses) override { questions.Silence(suppresses); }
    void Print() override;
    bool HandleKey(MSG& message) override { return keys.HandleKey(message); }

    static constexpr int valueTimeout = 2'000;  // milliseconds
    // Returns the value of an expression in the shown page. nullopt: there is no page, it cannot answer now
    // or in time, or the expression failed.
    std::optional<std::string> Evaluate(const std::string& expression, int timeout = valueTimeout);

    // Used by the members of this window, such as PageKeys and PageDrags
    IEnginePage* GetPage() const { return page.get(); }  // null: not created yet, or already closed
    // Returns the page, which must exist, for a call that changes it. The simulated desktop of the tests then
    // waits until the change is painted.
    IEnginePage& GetPageToChange();
    bool HasProcessEnded() const { return hasProcessEnded; }
    bool HasPage() const { return page && !hasProcessEnded && !shownAddress.empty(); }
    bool CanAnswerNow() const;  // false: there is no page, or it waits for an answer itself
    bool IsPageTrusted() const { return isPageTrusted; }
    int GetZoom() const { return zoom; }
    const SkBitmap& GetPicture() const { return picture; }
    PageDrags& GetDrags() { return drags; }
    PageKeys& GetKeys() { return keys; }
    // Converts a point of the window to CSS pixels. Returns it as "x,y", for a script.
    std::string FormatPagePoint(CPoint point) const;
    void Wait(const std::function<bool()>& isDone, int timeout) { engine->Wait(isDone, timeout); }
    // Measures how long the page takes to answer. Asks the page `rounds` times, one after the other: the
    // first answer may come before the latest input has reached the page.
    void MeasureResponseTime(int rounds = 3);
    void RestartResponseTime();
    void UpdatePendingWork();
    void AskForPrinter(const std::string& copyToPrint);
    // Whether this is the question by which the watcher script asks for a printer. The page's own scripts
    // don't know the question: they could otherwise have any text printed, together with files of this
    // machine.
    bool IsPrintQuestion(const std::string& question) const { return question == printQuestion; }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool MayNavigate(const std::string& address, Cause cause, bool byUser) override;
    void OnStarted(const std::string& address) override;
    void OnCommitted(const std::string& address) override;
    void OnLoaded() override;
    void OnMovedWithinPage(const std::string& address) override;
    void OnUnsupportedFile(const std::string& address) override;
    void OnPicture(const SkBitmap& pixels) override;
    void OnWatcherMessage(const std::string& text) override;
    void OnDialog(DialogKind kind, const std::string& message, const std::string& text) override;
    void OnOptions(const std::vector<PageOption>& options, const CRect& field) override {
        questions.ChooseOption(options, field);
    }
    void OnFileRequested() override { questions.ChooseFile(); }
    void OnDownloaded(const std::string& file, const std::string& name) override {
        questions.SaveDownload(file, name);
    }
    void OnLogin(const std::string& place) override { questions.LogIn(place); }
    void OnProcessEnded() override;
    void OnCaret(const std::optional<CRect>& place, bool isPassword) override {
        keys.OnCaret(place, isPassword);
    }

    void OnEngineOpened(IEngine* opened);
    void CreatePage();
    bool MayCreatePage() const;
    // Id of the text that is shown in place of the page, or null. A click on the text loads the page.
    const wchar_t* GetNotice() const;
    IEnginePage& PrepareNavigation();
    void NotifyNavigated(const std::wstring& address);
    // Converts an address from the engine for the owner. The engine may have changed the spelling of the
    // address that the owner requested last; this address gets the owner's spelling again. Other addresses
    // stay unchanged.
    std::wstring ToOwnerAddress(const std::string& address) const;
    bool IsTrusted(const std::string& address) const;
    void RememberUntrustedAddress(const std::string& address) const;

    bool IsDark() const;  // whether the page gets the dark color scheme
    void SendColorScheme();
    void CheckReadability();

    void Close();
    int GetRemainingTimeout(int timeout) const;
    void Paint();
    void AskForPicture();
    void PrintPendingCopy();
    void AwaitPainting();

    PageQuestions questions{*this};
    PagePointer pointer{*this};
    PageKeys keys{*this};
    PageDrags drags{*this};

    IEngine* engine = nullptr;
    std::unique_ptr<IEnginePage> page;
    std::shared_ptr<PageBridge> bridge;
    std::shared_ptr<PageDocument> document;
    using Answer = std::optional<std::optional<std::string>>;  // nullopt: pending; nullopt inside: an error
    std::shared_ptr<Answer> lateAnswer;  // the answer to a call of Evaluate that has timed out
    using Clock = std::chrono::steady_clock;
    std::optional<Clock::time_point> reactionAwaitedSince;  // nullopt: no reaction of the page is awaited
    std::string shownAddress, programAddress;               // `programAddress`: the program's last request
    // Addresses that the program has requested, except those that GetUntrustedAddresses contained at that
    // time.
    std::set<std::string> programAddresses;
    bool isPageTrusted = false;
    bool isAddressRequested = false;  // `requestedAddress` is valid, even if empty
    bool isCounted = false;           // counted in `foreignPages`
    bool isEditable = false, hasProcessEnded = false;
    bool canUndo = false, canRedo = false;  // whether something can be undone or redone in the page's fields

    SkBitmap picture;
    SkColor background = SK_ColorWHITE;
    bool staysLight = false;  // the page's text was unreadable on a dark background
    bool isVisible = false, hasFocus = false;

    // A copy of the page that is waiting to be printed. nullopt: nothing is waiting. Empty: the page could
    // not be copied, so an error message will be shown instead.
    std::optional<std::string> copyToPrint;
    const std::string printQuestion = MakeToken();
    bool isCopying = false, isAskingForPrinter = false, printsWhenLoaded = false;

    std::optional<HeadlessDisplay::PendingExternalWork> pendingWork;
    bool isAwaitingPainting = false, hasChanged = false;
    int visits = 0;  // pages loaded since the program's last request or the user's last click or key
};

}  // namespace TmsBrowser
