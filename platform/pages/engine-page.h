#pragma once
// The window of a page that the engine runs: where it goes, how it looks, and what the program does with it.
// What the person does and is asked stands in classes of its own, one for each file beside this one.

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

// What the window and its parts put off.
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

    // The value of an expression in the page that is shown; nothing when it does not answer.
    static constexpr int longestValue = 2'000;  // milliseconds
    std::optional<std::string> Evaluate(const std::string& expression, int patience = longestValue);

    // For the window's parts
    IEnginePage* GetPage() const { return page.get(); }  // null until the engine is there
    IEnginePage& Use();  // for what changes the page: a desktop in memory waits until it is shown
    bool IsDead() const { return isDead; }
    bool HasPage() const { return page && !isDead && !shown.empty(); }
    bool IsFree() const;  // to answer at once
    bool IsOwn() const { return isOwn; }
    int GetZoom() const { return zoom; }
    const SkBitmap& GetPicture() const { return picture; }
    PageDrags& GetDrags() { return drags; }
    PageKeys& GetKeys() { return keys; }
    std::string InPage(CPoint point) const;     // as arguments of a script
    bool ShowsOwnersMenu(CPoint screen) const;  // in place of ours
    void Wait(const std::function<bool()>& isDone, int patience) { engine->Wait(isDone, patience); }
    void Listen(int rounds = 3);  // the engine gives a page one event of the mouse after the other
    void ForgiveSilence();
    void UpdateErrand();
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
    const wchar_t* GetNotice() const;  // what stands in place of a page until one clicks; null: the page
    IEnginePage& Leave();
    void TellNavigated(const std::wstring& address);
    std::wstring NameOf(const std::string& address) const;  // as the owner called it
    bool IsTrusted(const std::string& address) const;
    void NoteStranger(const std::string& address) const;

    bool IsDark() const;  // as the page is told
    void TellScheme();
    void CheckColours();

    void Close();
    int GetRest(int patience) const;
    void Paint();
    void AskForPicture();
    void LeavePaper();
    void Settle();

    PageQuestions questions{*this};
    PagePointer pointer{*this};
    PageKeys keys{*this};
    PageDrags drags{*this};

    IEngine* engine = nullptr;
    std::unique_ptr<IEnginePage> page;
    std::shared_ptr<PageBridge> bridge;
    std::shared_ptr<PageDocument> document;
    using Answer = std::optional<std::optional<std::string>>;  // nothing: not yet
    std::shared_ptr<Answer> awaited;                           // for too long
    using Clock = std::chrono::steady_clock;
    std::optional<Clock::time_point> silentSince;  // it has not answered to the person
    std::string shown, ownAddress;       // the page that stands, and the last one that the program asked for
    std::set<std::string> ownAddresses;  // all of them, but those that a link has led to before
    bool isOwn = false;                  // the page that stands
    bool isWanted = false;               // `wanted` is an address
    bool isCounted = false;              // among the pages that others than the program have named
    bool isEditable = false, isDead = false;
    bool canUndo = false, canRedo = false;  // what was written

    SkBitmap picture;
    SkColor ground = SK_ColorWHITE;
    bool staysLight = false;  // the page has colours that are not made for a dark ground
    bool isVisible = false, hasFocus = false;

    std::optional<std::string> paper;  // that the program prints
    bool isCopying = false, isAskingForPrinter = false, printsWhenLoaded = false;

    std::optional<HeadlessDisplay::Errand> errand;
    bool isSettling = false, hasChanged = false;
    int visits = 0;  // of pages, since somebody wanted one
};

}  // namespace TmsBrowser
