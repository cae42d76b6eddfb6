/*
 * Shows messages in a modal dialog, or prints them to standard error when the display is headless.
 * The calls with fixed icons and the confirmations take caption and owner from the application
 * object, then meet in ShowMessageDialog, which chooses between the two ways. Without a screen,
 * each text is appended to ShownTexts and the result comes from the front of Answers. Both lists
 * last until the program ends and are shared by its callers, so whoever counts texts or queues
 * answers has to clear old entries first.
 */
#include "platform/display.h"
#include "platform/host.h"
#include "platform/host/message-dialog.h"
#include "platform/resources.h"
#include "platform/utils/log.h"

#include <algorithm>

namespace TmsComponent {
namespace {

// For programs without a screen: prints the message and returns the next answer from MessageMgr::Answers(),
// or the result of the default button if there is none.
int AnswerWithoutScreen(const TmsStringT<wchar_t>& text, const TmsStringT<wchar_t>& instruction,
                        MessageType type) {
    std::vector<int>& answers = MessageMgr::Answers();
    int answer = type.GetDefaultResult();
    // Any message uses up a queued answer, even one with only an OK button. The answer is returned
    // even if the type has no such button; then no button is printed.
    if (!answers.empty()) {
        answer = answers.front();
        answers.erase(answers.begin());
    }
    std::wstring line = (instruction.IsEmpty() ? text : instruction + L" " + text).ToStdString();
    const auto buttons = type.GetButtons();
    const auto pressed = std::ranges::find(buttons, answer, &MessageType::Button::result);
    // The button is named only where there was a choice: type 0x34 answered with IDNO ends in
    // "[No]", an error with just OK prints its text alone.
    if (buttons.size() > 1 && pressed != buttons.end())
        line += L" [" + StripMenuText(Framework::Resources::GetString(pressed->caption)).ToStdString() + L"]";
    TmsPlatform::WriteToStandardError(line);
    return answer;
}

void ShowWithOkButton(const TmsStringT<wchar_t>& text, unsigned icon) {
    // Without an application object, the message still appears, with an empty caption and no
    // owner.
    ITamsoCmn_App* const app = GetAppInterface();
    MessageMgr::ShowMessageDialog(text, app ? app->GetMessageBoxCaption() : TmsStringT<wchar_t>(), {}, icon,
                                  app ? app->GetMessageBoxOwner() : nullptr);
}

}  // namespace

void MessageMgr::ShowError(const TmsStringT<wchar_t>& text) { ShowWithOkButton(text, MessageType::Error); }
void MessageMgr::ShowMessage(const TmsStringT<wchar_t>& text) {
    ShowWithOkButton(text, MessageType::Information);
}
void MessageMgr::ShowWarning(const TmsStringT<wchar_t>& text) {
    ShowWithOkButton(text, MessageType::Warning);
}

int MessageMgr::ShowConfirmation(unsigned int type, const TmsStringT<wchar_t>& text) {
    ITamsoCmn_App* const app = GetAppInterface();
    return ShowMessageDialog(text, app ? app->GetMessageBoxCaption() : TmsStringT<wchar_t>(), {}, type,
                             app ? app->GetMessageBoxOwner() : nullptr);
}

bool MessageMgr::Confirm(const TmsStringT<wchar_t>& question) {
    return ShowConfirmation(MessageType::YesNo | MessageType::Warning, question) == IDYES;
}

int MessageMgr::ShowMessageDialog(const TmsStringT<wchar_t>& text, const TmsStringT<wchar_t>& caption,
                                  const TmsStringT<wchar_t>& instruction, unsigned int type, CWnd* owner) {
    if (!IDisplay::Get().IsHeadless()) return MessageDialog(text, caption, instruction, type, owner).Ask();

    ShownTexts().push_back(text);
    return AnswerWithoutScreen(text, instruction, MessageType(type));
}

std::vector<TmsStringT<wchar_t>>& MessageMgr::ShownTexts() {
    static std::vector<TmsStringT<wchar_t>> texts;
    return texts;
}

std::vector<int>& MessageMgr::Answers() {
    static std::vector<int> answers;
    return answers;
}

}  // namespace TmsComponent
