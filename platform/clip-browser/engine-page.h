#pragma once
// The window of a page that the engine runs.

#include <chrono>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "include/core/SkBitmap.h"
#include "platform/clip-browser/engine.h"
#include "platform/clip-browser/page-bridge.h"
#include "platform/clip-browser/page-window.h"
#include "platform/clipboard.h"
#include "platform/display.h"
#include "platform/windows/pens.h"

enum class ToolTipRequest : WPARAM;
struct ToolTipQuery;

namespace TmsBrowser {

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
    void SuppressDialogs(bool suppresses) override { isSilent = suppresses; }
    void Print() override;
    bool TakeKey(MSG& message) override;

    // The value of an expression in the page that is shown; nothing when it does not answer.
    static constexpr int longestValue = 2'000;  // milliseconds
    std::optional<std::string> Evaluate(const std::string& expression, int patience = longestValue);

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool MayNavigate(const std::string& address, Cause cause) override;
    void OnStarted(const std::string& address) override;
    void OnCommitted(const std::string& address) override;
    void OnLoaded() override;
    void OnMoved(const std::string& address) override;
    void OnFile(const std::string& address) override;
    void OnPicture(const SkBitmap& pixels) override;
    void OnNote(const std::string& text) override;
    void OnDialog(DialogKind kind, const std::string& message, const std::string& text) override;
    void OnOptions(const std::vector<PageOption>& options, const CRect& field) override;
    void OnFileField() override;
    void OnGiven(const std::string& file, const std::string& name) override;
    void OnLogin(const std::string& place) override;
    void OnDied() override;
    void OnCaret(const std::optional<CRect>& place, bool isSecret) override;

    void OnEngine(IEngine* opened);
    IEnginePage& Leave();
    void TellNavigated(const std::wstring& address);
    std::wstring NameOf(const std::string& address) const;  // as the owner called it
    bool IsTrusted(const std::string& address) const;

    void Close();
    void Listen(int rounds = 3);  // the engine gives a page one event of the mouse after the other
    void ForgiveSilence();
    int GetRest(int patience) const;
    void Paint();
    void AskForPicture();
    bool TellTip(ToolTipRequest request, ToolTipQuery& query);
    void ShowDialog();
    void AskForPrinter(const std::string& paper);
    void LeavePaper();
    void AnswerDialog(const std::optional<std::string>& answer);
    void OnFrame(const std::string& place);
    void PlaceCaret();
    void OnCopied();
    void OfferClipboard();
    void BeginDrag(CPoint point);
    void Drag();
    LRESULT OnMouse(UINT message, WPARAM keys, CPoint point);
    void OnWheel(int turn, bool isAcross, CPoint screen);
    void OnKeyDown(UINT key, LPARAM word);
    void OnCharacter(wchar_t character);
    void PressKey(PageKey key);
    void ReleaseKey(UINT key);
    void OnComposing();
    void EndComposing();
    int CountPresses(bool isDouble, CPoint point);
    void OnClicked();
    void OnTouch();
    void OnLongTouch();
    void ShowMenu(CPoint screen);
    void ShowMenu(CPoint screen, const std::string& offer);

    // For what changes the page: a desktop in memory waits until it is shown.
    IEnginePage& Use();
    void Settle();
    void UpdateErrand();
    std::string InPage(CPoint point) const;  // as arguments of a script
    std::optional<CPoint> FindPointer();     // where it is over the page

    IEngine* engine = nullptr;
    std::unique_ptr<IEnginePage> page;  // null until the engine is there
    std::shared_ptr<PageBridge> bridge;
    std::shared_ptr<PageDocument> document;
    using Answer = std::optional<std::optional<std::string>>;  // nothing: not yet
    std::shared_ptr<Answer> awaited;                           // for too long
    using Clock = std::chrono::steady_clock;
    std::optional<Clock::time_point> silentSince;  // it has not answered to the person
    std::string shown, ownAddress;       // the page that stands, and the last one that the program asked for
    std::set<std::string> ownAddresses;  // all of them, but those that a link has led to before
    bool isOwn = false;                  // the page that stands
    SkBitmap picture;
    SkColor ground = SK_ColorWHITE;

    struct Dialog {
        DialogKind kind;
        std::string message, text;
        bool isShown = false;
    };
    std::shared_ptr<Dialog> dialog;    // the page stands still until it is answered
    std::optional<std::string> paper;  // that the program prints
    bool isCopying = false, isAskingForPrinter = false, printsWhenLoaded = false;
    int asksInRow = 0;              // without a press in between
    int visits = 0;                 // of pages, since somebody wanted one
    bool isAskingForLogin = false;  // the desktop does not wait for that page
    bool isMuted = false;           // by the person, who had enough

    // What is dragged over the page is its own to judge.
    class DropTarget : public TmsClip::DropTarget {
    public:
        explicit DropTarget(EnginePage& page) : page(page) {}
        DWORD OnDataEnter(CWnd*, TmsClip::DataPtr data, DWORD keys, CPoint point) override;
        DWORD OnDataOver(CWnd*, TmsClip::DataPtr data, DWORD keys, CPoint point) override;
        bool OnDataDrop(CWnd*, TmsClip::DataPtr data, DWORD effect, CPoint point) override;
        void OnDragLeave(CWnd*) override;

    private:
        DWORD ChooseEffect(DWORD keys) const;
        DWORD Ask(const char* effect, CPoint point, int patience);

        EnginePage& page;
        std::shared_ptr<std::optional<std::string>> asked;  // what the page is thinking about
        std::string types;
        CPoint last;
        DWORD lastEffect = DROPEFFECT_NONE;
    };
    DropTarget dropTarget{*this};
    std::optional<CPoint> dragFrom;  // where a press stands that may become a drag
    std::string dragged;             // what the page gives, until the drag begins
    std::wstring tooLarge;           // names of files that a page has not got
    std::wstring cursor, tip;
    CRect tipRect;                       // of the element that has it
    int presses = 0, unheardClicks = 0;  // up to three in a row; of them, those that the page has to do yet
    LONG doubleClickTime = 0;
    CPoint doubleClickPoint;
    std::optional<TouchPoint> resting;  // a finger that may want the menu
    int finished = -1;                  // one that got it
    bool isWanted = false;              // `wanted` is an address
    bool isSilent = false, isEditable = false, isDead = false;
    bool canUndo = false, canRedo = false;  // what was written
    bool isVisible = false, hasFocus = false, selects = false, drags = false;
    std::optional<PageKey> typing;                 // what it types comes next
    std::map<int, PageKey> held;                   // by virtual key
    bool isComposing = false, isComposed = false;  // the latter: it is over, what came of it may follow
    std::optional<CRect> caret;                    // in the innermost frame
    std::vector<CSize> frames;  // where those stand that one writes in, from the outermost, unzoomed
    std::optional<HeadlessDisplay::Errand> errand;
    bool isSettling = false, hasChanged = false;
};

}  // namespace TmsBrowser
