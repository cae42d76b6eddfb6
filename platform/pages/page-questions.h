#pragma once
// Questions to the user from a page that the engine runs, or from its server.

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
    bool HasPressed() const { return hasPressed; }
    bool IsOpen() const { return dialog != nullptr; }  // the page is blocked
    bool IsPersonAsked() const { return dialog || isAskingForLogin; }

    void Ask(DialogKind kind, const std::string& message, const std::string& text);
    void Show();  // WM_ASKPERSON
    void Answer(const std::optional<std::string>& answer);
    void Forget() { dialog.reset(); }
    void ChooseOption(const std::vector<PageOption>& options, const CRect& field);
    void ChooseFile();
    void SaveGiven(const std::string& file, const std::string& name);
    void LogIn(const std::string& place);

    // The user has clicked or typed in the page.
    void OnPress() {
        asksInRow = 0;
        hasPressed = true;
    }
    bool OnLeave();  // true: the user had silenced the page, so it may be asking for ever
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
    int asksInRow = 0;              // questions without a click or key in between
    bool isAskingForLogin = false;  // a desktop in memory does not wait for the page then
    bool isSilent = false;          // set by the program
    bool hasPressed = false;        // the user has clicked or typed in this window
    bool isMuted = false;           // by the user, after too many questions
};

}  // namespace TmsBrowser
