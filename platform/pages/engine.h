#pragma once
// What runs pages with scripts. It lives in a library of its own, which the first page loads, and shows its
// pages by processes of its own. All calls come from the windows' thread. Texts are in UTF-8.

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "include/core/SkBitmap.h"
#include "platform/mfc/values.h"

namespace TmsBrowser {

enum class Cause { Program, Link, NewWindow };  // of a navigation; the history counts as the program
enum class DialogKind { Alert, Confirm, Prompt, Leave };

struct PageOption {
    std::string text;
    bool isGroup = false, isEnabled = true, isSelected = false;
};

// Whoever shows a page hears of it while the engine turns, and may end the page in any of these.
class IEngineOwner {
public:
    // `byPerson`: one click lets one thing open outside.
    virtual bool MayNavigate(const std::string& address, Cause cause, bool byPerson) = 0;
    // A page comes in from there. It has its scripts by then.
    virtual void OnStarted(const std::string& address) = 0;
    virtual void OnCommitted(const std::string& address) = 0;  // what came before has gone
    virtual void OnLoaded() = 0;                               // or failed
    virtual void OnMoved(const std::string& address) = 0;      // within the page
    virtual void OnFile(const std::string& address) = 0;       // that was asked for and that no page can show
    virtual void OnPicture(const SkBitmap& pixels) = 0;        // valid during the call
    virtual void OnNote(const std::string& text) = 0;          // of the script that watches over pages
    // The page stands still until `AnswerDialog`.
    virtual void OnDialog(DialogKind kind, const std::string& message, const std::string& text) = 0;
    virtual void OnOptions(const std::vector<PageOption>& options, const CRect& field) = 0;
    virtual void OnLogin(const std::string& place) {}  // a server wants a name and a password: `LogIn`
    virtual void OnFileField() {}                      // it wants a file: `ChooseFile`
    // A link of the page gives what it has made. It lies there until the owner takes it away.
    virtual void OnGiven(const std::string& file, const std::string& name) {}
    virtual void OnDied() = 0;  // `Reload` brings the page back
    // Where one writes, within the innermost frame; nothing: nowhere.
    virtual void OnCaret(const std::optional<CRect>& place, bool isSecret) {}

protected:
    ~IEngineOwner() = default;
};

enum PageModifiers : unsigned { PageControl = 1, PageShift = 2, PageAlt = 4 };

struct PageKey {
    int key = 0;         // virtual
    char32_t typed = 0;  // what is on it, 0: nothing
    int place = 0;       // its scan code, and 0x100 for a key that stands beside the letters as well
};

class IEnginePage {
public:
    virtual ~IEnginePage() = default;

    // Answers how the engine writes the address. `isAskedFor`: a file that no page shows may go elsewhere.
    virtual std::string Load(const std::string& address, bool isAskedFor) = 0;
    virtual void LoadText(const std::string& html, const std::string& address) = 0;
    virtual void Reload() = 0;
    virtual void Go(int steps) = 0;                                  // 1 or -1
    virtual std::optional<std::string> GetNeighbour(int steps) = 0;  // in the history; nothing: there is none
    virtual bool IsLoading() = 0;                                    // or has not shown itself yet
    virtual void Kill() = 0;

    virtual void SetSize(CSize size) = 0;
    virtual void SetZoom(double zoom) = 0;
    virtual void SetState(bool isVisible, bool isFocused) = 0;
    virtual void SetGround(SkColor color) = 0;              // under what the page paints
    virtual void SetStyles(const std::string& styles) = 0;  // at once
    // For the pages to come, before their own scripts: one in a world of its own and one in theirs, both in
    // every frame, and one in the page itself or none.
    virtual void SetScripts(const std::string& watcher, const std::string& frames,
                            const std::string& page) = 0;
    virtual void SetEditable(bool isEditable) = 0;
    virtual void Edit(const std::string& command) = 0;
    virtual void NextPicture(
        int rate = 0) = 0;  // the last one has been shown; a second has so many, 0: at once

    enum class World { Page, Watcher };
    using Answer = std::function<void(const std::optional<std::string>& text)>;  // nothing: an error
    virtual void Run(const std::string& code, World world, Answer answer) = 0;   // a promise is waited for
    virtual void AnswerDialog(const std::optional<std::string>& text) = 0;       // nothing: refused
    using Login = std::pair<std::string, std::string>;
    virtual void LogIn(const std::optional<Login>& login) = 0;  // nothing: refused
    virtual void ChooseFile(const std::string& path) = 0;       // empty: none
    virtual void ChooseOption(int index) = 0;                   // -1: none

    virtual void MovePointer(CPoint point, unsigned buttons, unsigned modifiers) = 0;
    virtual void PressButton(CPoint point, int button, bool isDown, unsigned modifiers) = 0;
    virtual void Scroll(CPoint point, CSize pixels, unsigned modifiers) = 0;
    virtual void Touch(int finger, CPoint point, int phase) = 0;  // 0 begins, 1 goes on, 2 ends
    virtual void PressKey(const PageKey& key, bool isDown, unsigned modifiers) = 0;
    // An input method's text: not final yet, empty when that is over; and one that is.
    virtual void Compose(const std::string& text, size_t caret) = 0;
    virtual void Write(const std::string& text) = 0;

    // What pages have copied, and what they paste.
    virtual std::string GetCopied(const char* type) = 0;
    virtual void SetPasted(const std::vector<std::pair<std::string, std::string>>& data) = 0;
};

class IEngine {
public:
    virtual ~IEngine() = default;
    // For print, the page runs no scripts of its own.
    virtual std::unique_ptr<IEnginePage> MakePage(IEngineOwner& owner, bool isForPrint = false) = 0;
    virtual void AllowInternet(bool isAllowed) = 0;
    // The program ends: what only stands ready ends with it, as it would complain while it still begins.
    virtual void Rest() = 0;
    virtual void Turn() = 0;  // does what is due. Then `wake` is called when there is more, from any thread.
    // Turns until it is done or the time is over. Meanwhile owners hear of dialogs and answers alone.
    virtual bool Wait(const std::function<bool()>& isDone, int milliseconds) = 0;
};

// The library's "PrepareEngine" may take its time on any thread; what it answers opens the engine, or null
// when that cannot run. `shutsAway`: this machine lets processes be shut away from it.
using OpenEngineFunction = IEngine* (*)(std::function<void()> wake);
using PrepareEngineFunction = OpenEngineFunction (*)(bool shutsAway);

}  // namespace TmsBrowser
