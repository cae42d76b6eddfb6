#pragma once
// The interface of the engine that runs pages with scripts. The engine is a library of its own, which is
// loaded for the first page, and runs pages in processes of their own. IEngine, IEnginePage and IEngineOwner
// are only called on the thread of the windows. Texts are in UTF-8.

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "include/core/SkBitmap.h"
#include "platform/mfc/values.h"

namespace TmsBrowser {

// What has caused a navigation. `Program` stands for the program itself, and also for a script, the history
// and any other cause that has no value of its own.
enum class Cause { Program, Link, NewWindow };
enum class DialogKind { Alert, Confirm, Prompt, Leave };

struct PageOption {
    std::string text;
    bool isGroup = false, isEnabled = true, isSelected = false;
};

// Callbacks to the owner of a page, made during IEngine::HandleEvents and Wait. Any of them except OnPicture
// may delete the page.
class IEngineOwner {
public:
    // Returns whether the page may navigate to the address. `byUser` is true only if a click or key press of
    // the user has caused the navigation. An address such as "mailto:" may then open another program. Each
    // click or key press counts only once, because a script could otherwise open any number of programs.
    virtual bool MayNavigate(const std::string& address, Cause cause, bool byUser) = 0;
    // Called before the new page is shown. Scripts that are set during this call already run in that page.
    virtual void OnStarted(const std::string& address) = 0;
    virtual void OnCommitted(const std::string& address) = 0;  // the new page replaces the former one
    virtual void OnLoaded() = 0;                               // called even if loading has failed
    // The address has changed without loading a page: only its "#..." is different, or a script has changed
    // the history.
    virtual void OnMovedWithinPage(const std::string& address) = 0;
    // The user or the program has requested a file that the engine cannot show.
    virtual void OnUnsupportedFile(const std::string& address) = 0;
    virtual void OnPicture(const SkBitmap& pixels) = 0;  // `pixels` are only valid during the call
    // The watcher script has sent a message, see SetScripts.
    virtual void OnWatcherMessage(const std::string& text) = 0;
    // The page is blocked until `AnswerDialog`.
    virtual void OnDialog(DialogKind kind, const std::string& message, const std::string& text) = 0;
    virtual void OnOptions(const std::vector<PageOption>& options, const CRect& field) = 0;
    virtual void OnLogin(const std::string& place) {}  // a server wants a name and a password: call `LogIn`
    virtual void OnFileRequested() {}                  // the page asks for a file: call `ChooseFile`
    // The page has downloaded a file. `file` is a temporary copy, which is deleted after the call; empty: the
    // download has failed. `name` is the suggested name.
    virtual void OnDownloaded(const std::string& file, const std::string& name) {}
    virtual void OnProcessEnded() = 0;  // the page has crashed or was killed; `Reload` restores it
    // The caret's rectangle, relative to the HTML frame that contains it; nullopt: no field has the focus.
    // `isPassword`: the caret is in a password field.
    virtual void OnCaret(const std::optional<CRect>& place, bool isPassword) {}

protected:
    ~IEngineOwner() = default;
};

enum PageModifiers : unsigned { PageControl = 1, PageShift = 2, PageAlt = 4 };

struct PageKey {
    int key = 0;         // virtual key code
    char32_t typed = 0;  // the character that the key types, 0: none
    int scanCode = 0;    // plus 0x100 for an extended key, such as an arrow outside the number pad
};

class IEnginePage {
public:
    virtual ~IEnginePage() = default;

    // Navigates to the address, and returns the engine's spelling of the address. `isRequested`: the user or
    // the program has requested the address. If this is false, the engine does not call
    // IEngineOwner::OnUnsupportedFile for a file that it cannot show.
    virtual std::string Load(const std::string& address, bool isRequested) = 0;
    virtual void LoadText(const std::string& html, const std::string& address) = 0;
    virtual void Reload() = 0;
    virtual void Go(int steps) = 0;                                       // 1: forward, -1: back
    virtual std::optional<std::string> GetHistoryAddress(int steps) = 0;  // nullopt: there is no such entry
    virtual bool IsLoading() = 0;  // a visible page counts as loading until it is painted in a stable size
    virtual void Kill() = 0;

    virtual void SetSize(CSize size) = 0;
    virtual void SetZoom(double zoom) = 0;
    virtual void SetState(bool isVisible, bool isFocused) = 0;
    virtual void SetBackground(SkColor color) = 0;  // seen where the page has no background of its own
    // Changes the shown page, too, not only later ones.
    virtual void SetStyles(const std::string& styles) = 0;
    // Sets scripts that run in every new page before the page's own scripts. `watcher` and `frames` run in
    // every frame, `watcher` in an isolated world. `page` runs only in the main frame, and may be empty.
    virtual void SetScripts(const std::string& watcher, const std::string& frames,
                            const std::string& page) = 0;
    virtual void SetEditable(bool isEditable) = 0;
    virtual void Edit(const std::string& command) = 0;
    // Must be called when a picture has been shown; otherwise the page paints no further picture. `rate`: the
    // maximum number of pictures per second; 0: no limit.
    virtual void NextPicture(int rate = 0) = 0;

    // Page: the code runs among the page's own scripts. Watcher: the code is the body of an async function,
    // which runs in the isolated world of the watcher script.
    enum class World { Page, Watcher };
    using Answer = std::function<void(const std::optional<std::string>& text)>;  // nullopt: an error
    virtual void Run(const std::string& code, World world, Answer answer) = 0;
    virtual void AnswerDialog(const std::optional<std::string>& text) = 0;  // nullopt: cancelled
    using Login = std::pair<std::string, std::string>;
    virtual void LogIn(const std::optional<Login>& login) = 0;  // nullopt: cancelled
    virtual void ChooseFile(const std::string& path) = 0;       // empty: none
    virtual void ChooseOption(int index) = 0;                   // -1: none

    virtual void MovePointer(CPoint point, unsigned buttons, unsigned modifiers) = 0;
    virtual void PressButton(CPoint point, int button, bool isDown, unsigned modifiers) = 0;
    virtual void Scroll(CPoint point, CSize pixels, unsigned modifiers) = 0;
    virtual void Touch(int finger, CPoint point, int phase) = 0;  // phase: 0 begins, 1 moves, 2 ends
    virtual void PressKey(const PageKey& key, bool isDown, unsigned modifiers) = 0;
    // Text from an input method: `Compose` shows what is not final yet (empty: composing is over), `Write`
    // enters final text.
    virtual void Compose(const std::string& text, size_t caret) = 0;
    virtual void Write(const std::string& text) = 0;

    // The engine's own clipboard, which pages use to copy and paste.
    virtual std::string ReadClipboard(const char* type) = 0;
    virtual void WriteClipboard(const std::vector<std::pair<std::string, std::string>>& data) = 0;
};

class IEngine {
public:
    virtual ~IEngine() = default;
    // `isForPrint`: the page runs no scripts of its own.
    virtual std::unique_ptr<IEnginePage> MakePage(IEngineOwner& owner, bool isForPrint = false) = 0;
    virtual void AllowInternet(bool isAllowed) = 0;
    // Ends the process that is kept ready for the next page. Must be called before the program ends, since a
    // process that is still starting would log errors.
    virtual void EndSpareProcess() = 0;
    // Handles pending events. When more arrive, the engine calls `wake` (see OpenEngineFunction) on any
    // thread.
    virtual void HandleEvents() = 0;
    // Handles events until `isDone` returns true or the time is over. False: the time is over. Meanwhile only
    // pictures, dialogs, answers and the end of a process are reported.
    virtual bool Wait(const std::function<bool()>& isDone, int milliseconds) = 0;
};

// Opens the engine. For `wake` see IEngine::HandleEvents.
using OpenEngineFunction = IEngine* (*)(std::function<void()> wake);
// The library exports this function as "PrepareEngine". It may take long and may be called on any thread.
// Null: the engine cannot run. `usesSandbox`: pages run in a sandbox.
using PrepareEngineFunction = OpenEngineFunction (*)(bool usesSandbox);

}  // namespace TmsBrowser
