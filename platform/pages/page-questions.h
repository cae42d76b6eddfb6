#pragma once
// Questions to the user from a page that the browser engine runs, or from the page's server.

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/pages/engine.h"

namespace TmsBrowser {

class EnginePage;

class PageQuestions {
public:
    explicit PageQuestions(EnginePage& window) : window(window) {}

    void Silence(bool isSilenced) { isSilent = isSilenced; }
    bool IsSilent() const;
    bool HasUserInput() const { return hasUserInput; }
    bool IsOpen() const { return dialog != nullptr; }  // true: the page waits for an answer
    bool IsUserAsked() const { return dialog || isAskingForLogin; }

    void Ask(DialogKind kind, const std::string& message, const std::string& text);
    void Show();  // asks the user, or answers at once if the page may not ask
    void Answer(const std::optional<std::string>& answer);
    void DiscardDialog() { dialog.reset(); }
    void ChooseOption(const std::vector<PageOption>& options, const CRect& field);
    void ChooseFile();
    void SaveDownload(const std::string& file, const std::string& name);
    void LogIn(const std::string& place);

    // The user has clicked or typed in the page.
    void OnPress() {
        asksInRow = 0;
        hasUserInput = true;
    }
    // Called before each navigation that the program requests. Returns true if the user has refused further
    // questions from the page. The caller must then end the page's process, because a script may still be
    // asking in an endless loop.
    bool OnLeave();
    void OnOtherPage() { isMuted = false; }

private:
    struct Dialog {
        DialogKind kind;
        std::string message, text;
        bool isShown = false;
    };
    bool CanAsk() const;

    EnginePage& window;
    std::shared_ptr<Dialog> dialog;
    int asksInRow = 0;              // questions since the last click, key or navigation by the program
    bool isAskingForLogin = false;  // a dialog for a name and password is open
    bool isSilent = false;          // the program has refused all questions
    bool hasUserInput = false;      // the user has clicked or typed in this window
    bool isMuted = false;           // the user has refused more questions
};

}  // namespace TmsBrowser
