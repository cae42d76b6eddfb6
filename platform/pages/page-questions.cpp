#include "platform/pages/page-questions.h"

#include "include/core/SkData.h"
#include "platform/host.h"
#include "platform/host/message-type.h"
#include "platform/kernel/files.h"
#include "platform/kernel/text.h"
#include "platform/mfc/file-dialog.h"
#include "platform/pages/engine-page.h"
#include "platform/pages/text-question.h"
#include "platform/resources.h"

#include <filesystem>

namespace TmsBrowser {
namespace {

constexpr unsigned okOrCancel = TmsComponent::MessageType::OkCancel | TmsComponent::MessageType::Question;

using Framework::Resources;
using TmsPlatform::FromUtf8;
using TmsPlatform::ToUtf8;

}  // namespace

// A foreign page, for instance from an imported workspace, may not ask anything before the user has clicked
// or typed in its window: there may be hundreds of such pages.
bool PageQuestions::IsSilent() const { return isSilent || (window.IsForeign() && !hasUserInput); }
bool PageQuestions::CanAsk() const { return !IsSilent() && window.IsWindowVisible(); }

bool PageQuestions::OnLeave() {
    asksInRow = 0;
    return std::exchange(isMuted, false);
}

void PageQuestions::Ask(DialogKind kind, const std::string& message, const std::string& text) {
    dialog = std::make_shared<Dialog>(Dialog{kind, message, text});
    window.UpdatePendingWork();
    if (IsSilent()) return Show();
    // Opens the dialog later, by a posted message. The program may be waiting for the page right now, and
    // would otherwise be blocked until the user closes the dialog.
    window.PostMessage(WM_ASKUSER);
}

// Asks the user the page's question, or answers it at once if the page may not ask. If the page asks again
// and again without a click or key in between, the user may refuse further questions.
void PageQuestions::Show() {
    if (!dialog || std::exchange(dialog->isShown, true)) return;
    const auto held = dialog;
    const Dialog& asked = *held;
    const CWnd::Alive alive(&window);
    const bool isLeaving = asked.kind == DialogKind::Leave;
    const int row = isLeaving ? 0 : ++asksInRow;
    const bool showsQuestion = CanAsk() && (!isMuted || isLeaving);
    bool mutesPage = isMuted;
    std::optional<std::string> answer;
    if (!showsQuestion) {
        if (isLeaving) answer = "";
    } else if (asked.kind == DialogKind::Prompt && window.IsPrintQuestion(asked.message)) {
        window.AskForPrinter(asked.text);
    } else if (asked.kind == DialogKind::Prompt) {
        const auto text =
            AskForText(&window, FromUtf8(asked.message).ToStdString(), FromUtf8(asked.text).ToStdString());
        if (text) answer = ToUtf8(*text);
    } else if (asked.kind == DialogKind::Alert && row > 1) {
        const auto text = FromUtf8(asked.message) + L"\n\n" + Resources::GetString(L"tmsfrmwk_page_enough");
        mutesPage = TmsComponent::MessageMgr::ShowConfirmation(okOrCancel, text) != IDOK;
    } else if (asked.kind == DialogKind::Alert) {
        TmsComponent::MessageMgr::ShowMessage(FromUtf8(asked.message));
    } else if (TmsComponent::MessageMgr::ShowConfirmation(okOrCancel, FromUtf8(asked.message)) == IDOK) {
        answer = "";
    }
    if (alive && showsQuestion && row > 2 && !answer && asked.kind != DialogKind::Alert)
        mutesPage = TmsComponent::MessageMgr::ShowConfirmation(
                        okOrCancel, Resources::GetString(L"tmsfrmwk_page_again")) != IDOK;
    if (!alive || dialog != held) return;
    isMuted = mutesPage;
    Answer(answer);
}

void PageQuestions::Answer(const std::optional<std::string>& answer) {
    dialog.reset();
    window.RestartResponseTime();
    if (window.GetPage()) window.GetPageToChange().AnswerDialog(answer);
    window.UpdatePendingWork();
}

void PageQuestions::ChooseOption(const std::vector<PageOption>& options, const CRect& field) {
    CMenu menu;
    menu.CreatePopupMenu();
    UINT number = 0;
    for (const PageOption& option : options)
        AppendMenuW(menu.m_hMenu,
                    MF_STRING | (option.isEnabled && !option.isGroup ? 0u : MF_GRAYED) |
                        (option.isSelected ? MF_CHECKED | MF_HILITE : 0u),  // highlighted when the menu opens
                    ++number, ToMenuText(FromUtf8(option.text)).c_str());
    CPoint place(field.left, field.bottom);
    window.ClientToScreen(&place);
    const CWnd::Alive alive(&window);
    const BOOL chosen =
        ::TrackPopupMenu(menu.m_hMenu, TPM_RETURNCMD, place.x, place.y, 0, window.m_hWnd, nullptr);
    if (alive && window.GetPage()) window.GetPageToChange().ChooseOption(chosen - 1);
}

void PageQuestions::ChooseFile() {
    const CWnd::Alive alive(&window);
    CFileDialog dialog(TRUE, nullptr, nullptr, OFN_FILEMUSTEXIST, nullptr, &window);
    const bool isChosen = dialog.DoModal() == IDOK;
    if (alive && window.GetPage())
        window.GetPageToChange().ChooseFile(isChosen ? TmsKernel::NativePath(dialog.GetPathName()) : "");
}

void PageQuestions::SaveDownload(const std::string& file, const std::string& name) {
    const auto shownName = FromUtf8(std::filesystem::path(name).filename().native()).ToStdString();
    const auto showFailure = [](const std::wstring& target) {
        TmsComponent::MessageMgr::ShowError(TmsStringT<wchar_t>::FormatTexts(
            Resources::GetString(L"tmsfrmwk_file_not_made").c_str(), {target.c_str()}));
    };
    if (!CanAsk()) return;
    if (file.empty()) return showFailure(shownName.empty() ? L"Download" : shownName);
    CFileDialog dialog(FALSE, nullptr, shownName.c_str(), OFN_OVERWRITEPROMPT | OFN_PATHMUSTEXIST, nullptr,
                       &window);
    if (dialog.DoModal() != IDOK) return;
    const std::wstring& target = dialog.GetPathName();
    // Maps the download instead of reading it, because it may be larger than the memory. An empty file cannot
    // be mapped.
    const sk_sp<SkData> mapped = SkData::MakeFromFileName(file.c_str());
    const std::string_view contents =
        mapped ? std::string_view(static_cast<const char*>(mapped->data()), mapped->size()) : "";
    std::error_code error;
    if (std::filesystem::file_size(file, error) != contents.size() ||
        !TmsKernel::ReplaceFile(target, contents))
        showFailure(target);
}

void PageQuestions::LogIn(const std::string& place) {
    const CWnd::Alive alive(&window);
    const auto ask = [&](const wchar_t* question, bool isPassword) {
        const auto text =
            TmsStringT<wchar_t>::FormatTexts(Resources::GetString(question).c_str(), {FromUtf8(place)});
        return AskForText(&window, text.ToStdString(), {}, isPassword);
    };
    isAskingForLogin = true;
    window.UpdatePendingWork();
    std::optional<std::wstring> name, password;
    if (CanAsk()) name = ask(L"tmsfrmwk_page_name", false);
    if (name && alive) password = ask(L"tmsfrmwk_page_password", true);
    if (!alive || !window.GetPage()) return;
    isAskingForLogin = false;
    if (password)
        window.GetPageToChange().LogIn(std::pair(ToUtf8(*name), ToUtf8(*password)));
    else
        window.GetPageToChange().LogIn({});
}

}  // namespace TmsBrowser
