#include "platform/display.h"
#include "platform/host.h"
#include "platform/host/message-dialog.h"

namespace TmsComponent {
namespace {

// What only tells: one button.
void Tell(const TmsStringT<wchar_t>& text, unsigned icon) {
    ITamsoCmn_App* const app = GetAppInterface();
    MessageMgr::ShowMessageDialog(text, app ? app->GetMessageBoxCaption() : TmsStringT<wchar_t>(), {}, icon,
                                  app ? app->GetMessageBoxOwner() : nullptr);
}

}  // namespace

void MessageMgr::ShowError(const TmsStringT<wchar_t>& text) { Tell(text, MessageType::Error); }
void MessageMgr::ShowMessage(const TmsStringT<wchar_t>& text) { Tell(text, MessageType::Information); }
void MessageMgr::ShowWarning(const TmsStringT<wchar_t>& text) { Tell(text, MessageType::Warning); }

int MessageMgr::ShowConfirmation(unsigned int type, const TmsStringT<wchar_t>& text) {
    ITamsoCmn_App* const app = GetAppInterface();
    return ShowMessageDialog(text, app ? app->GetMessageBoxCaption() : TmsStringT<wchar_t>(), {}, type,
                             app ? app->GetMessageBoxOwner() : nullptr);
}

int MessageMgr::ShowMessageDialog(const TmsStringT<wchar_t>& text, const TmsStringT<wchar_t>& caption,
                                  const TmsStringT<wchar_t>& instruction, unsigned int type, CWnd* owner) {
    if (!IDisplay::Get().IsHeadless()) return MessageDialog(text, caption, instruction, type, owner).Ask();

    ShownTexts().push_back(text);
    std::vector<int>& answers = Answers();
    if (answers.empty()) return MessageType(type).GetDefaultResult();
    const int answer = answers.front();
    answers.erase(answers.begin());
    return answer;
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
