#pragma once
// What a page that the engine runs, or the server it comes from, asks the person.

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
    bool IsOpen() const { return dialog != nullptr; }  // the page stands still
    bool IsPersonAsked() const { return dialog || isAskingForLogin; }

    void Ask(DialogKind kind, const std::string& message, const std::string& text);
    void Show();  // WM_ASKPERSON
    void Answer(const std::optional<std::string>& answer);
    void Forget() { dialog.reset(); }
    void ChooseOption(const std::vector<PageOption>& options, const CRect& field);
    void ChooseFile();
    void SaveGiven(const std::string& file, const std::string& name);
    void LogIn(const std::string& place);

    // The person goes on by himself.
    void OnPress() {
        asksInRow = 0;
        hasPressed = true;
    }
    bool OnLeave();  // whether the page was silenced, as it may ask for ever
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
    int asksInRow = 0;              // without a press in between
    bool isAskingForLogin = false;  // the desktop does not wait for that page
    bool isSilent = false;          // the program wants no questions
    bool hasPressed = false;        // the person, in this window
    bool isMuted = false;           // by the person, who had enough
};

}  // namespace TmsBrowser
