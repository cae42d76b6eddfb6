#include "datasources/MessageBoxDS.h"

#include <algorithm>
#include <optional>
#include <span>

#include "core/WarningManager.h"
#include "datasources/DialogDataContext.h"
#include "platform/display.h"
#include "platform/drawing/text.h"
#include "platform/elements.h"
#include "platform/host.h"
#include "platform/host/message-type.h"
#include "platform/ole/data.h"
#include "platform/resources.h"
#include "platform/windows/desktop.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr wchar_t messageBoxDialog[] = L"9da43edc-3d0e-04ab-4e25-f6bb51a28ad0";
constexpr wchar_t helpButton[] = L"19967e93-9930-0a8b-4a12-7c50a106edd4";
constexpr wchar_t userImage[] = L"UserSuppliedImage";
constexpr unsigned helpBit = 0x4000;

// `Button::caption` is the resource id of the button's text, and also the GUID of the button in the dialog.
using Button = TmsComponent::MessageType::Button;
std::span<const Button> GetButtons(unsigned type) { return TmsComponent::MessageType(type).GetButtons(); }

Str GetStockIcon(unsigned type) {
    const wchar_t* const icon = TmsComponent::MessageType(type).GetIcon();
    return icon ? Str(L"guid://") + icon : Str();
}

}  // namespace

void MessageBoxDS::FillDataSourceMap() {
    using Self = MessageBoxDS;
    RegisterStringProperty<&Self::GetCaption>(L"Caption");
    RegisterStringProperty<&Self::GetMainInstruction>(L"MainInstruction");
    RegisterStringProperty<&Self::GetMessageText>(L"Message");
    RegisterIntProperty<&Self::MessageWidth>(L"MessageWidth");
    RegisterStringProperty<&Self::GetIcon>(L"Icon");
    RegisterIntProperty<&Self::GetIconVisible>(L"IconVisible");
    RegisterProperty<&Self::GetImageList>(L"ImageList");
    RegisterIntProperty<&Self::GetButtonMode>(L"ButtonMode");
    RegisterIntProperty<&Self::GetHelpVisible>(L"HelpVisible");
    RegisterStringProperty<&Self::GetDefaultButton>(L"DefaultButton");
    RegisterIntProperty<&Self::GetDoNotShowAgain, &Self::SetDoNotShowAgain>(L"DoNotShowAgain");
    RegisterIntProperty<&Self::GetDoNotShowAgainVisible>(L"DoNotShowAgainVisible");
    RegisterIntProperty<&Self::GetCloseButtonEnabled>(L"CloseButtonEnabled");
    RegisterIntProperty<&Self::GetSupportEffect>(L"SupportEffect");

    RegisterMethod<&Self::OnButton<IDOK>>(L"OK");
    RegisterMethod<&Self::OnCancel>(L"Cancel");
    RegisterMethod<&Self::OnHelp>(L"Help");
    RegisterMethod<&Self::OnButton<IDABORT>>(L"Abort");
    RegisterMethod<&Self::OnButton<IDRETRY>>(L"Retry");
    RegisterMethod<&Self::OnButton<IDIGNORE>>(L"Ignore");
    RegisterMethod<&Self::OnButton<IDYES>>(L"Yes");
    RegisterMethod<&Self::OnButton<IDNO>>(L"No");
    RegisterMethod<&Self::OnButton<10>>(L"Try");
    RegisterMethod<&Self::OnButton<11>>(L"Continue");
    RegisterMethod<&Self::OnCopy>(L"Copy");
}

int MessageBoxDS::ShowMessageBox(unsigned newType, Str newInstruction, Str newMessage, Str newCaption,
                                 Framework::IImage* image, Str newHelpTopic, const wchar_t* newWarningName,
                                 Framework::MessageBoxW::Flags newFlags) {
    const auto showPlain = [&] {
        ITamsoCmn_App* const app = TmsComponent::GetAppInterface();
        return TmsComponent::MessageMgr::ShowMessageDialog(newMessage, newCaption, newInstruction, newType,
                                                           app ? app->GetMessageBoxOwner() : nullptr);
    };
    if (!TmsComponent::MessageMgr::Answers().empty()) return showPlain();  // a script has the answers ready
    // A second call must not overwrite the texts and the answer of the open box. Without a user, a dialog
    // would never be answered.
    if (isOpen || !IDisplay::Get().IsAttended()) return showPlain();
    type = newType;
    mainInstruction = newInstruction;
    message = newMessage;
    caption = newCaption;
    helpTopic = newHelpTopic;
    warningName = newWarningName;
    flags = newFlags;
    ResolveDefaultButton(type, defaultButton, result);
    if (image) {
        icon = userImage;
        imageList->SetItem(userImage, image);
    } else {
        icon = GetStockIcon(type);
        supportEffect = (type & 0xF0) == 0x80;
    }
    isOpen = true;
    isAnswered = false;
    doNotShowAgain = false;
    const int defaultResult = result;
    const bool recordsText = IDisplay::Get().IsHeadless();
    auto& shownTexts = TmsComponent::MessageMgr::ShownTexts();
    if (recordsText) shownTexts.push_back(message);  // a script may read the texts while the box is open
    const bool wasShown = !Framework::ShowDialogOf(*this, messageBoxDialog).IsEmpty();
    isOpen = false;
    if (!wasShown) {
        if (recordsText && !shownTexts.empty()) shownTexts.pop_back();
        return showPlain();
    }
    // A warning that is switched off always gets the default answer. So it is switched off only if the user
    // has chosen that answer.
    if (doNotShowAgain && isAnswered && result == defaultResult)
        Framework::WarningManager::SetWarningEnabled(warningName, false);
    // Without an answer, for example because the program ended while the box was open, the user has not
    // agreed to anything.
    return isAnswered ? result : TmsComponent::MessageType(type).GetResultWithoutAnswer();
}

void MessageBoxDS::ResolveDefaultButton(unsigned type, Str& guid, int& result) {
    const std::span<const Button> buttons = GetButtons(type);
    const unsigned requested = type >> 8 & 0xF;
    // `requested` is the index of the default button; only 0 to 3 are valid. If no button has this index, the
    // last button is the default.
    // Exception: if the message box has a help button, the indices 1 to 3 all select the help button, even if
    // another button has this index. The help button has no result of its own, so `result` is then that of
    // the first button.
    for (int position = requested <= 3 ? static_cast<int>(requested) : -1; position >= 0; --position) {
        if (static_cast<size_t>(position) < buttons.size()) {
            const Button& button = buttons[static_cast<size_t>(position)];
            result = button.result;
            if (guid.IsEmpty()) guid = button.caption;
        }
        if (position == 0) break;
        if (type & helpBit)
            guid = helpButton;
        else if (!guid.IsEmpty())
            break;
    }
    if (!guid.IsEmpty()) return;
    result = IDOK;
    guid = GetButtons(0)[0].caption;
}

// Properties

int MessageBoxDS::GetButtonMode() const { return static_cast<int>(type & 0xF); }
int MessageBoxDS::GetHelpVisible() const { return (type & helpBit) != 0; }
int MessageBoxDS::GetCloseButtonEnabled() const {
    const int mode = GetButtonMode();
    return mode != 2 && mode != 4;  // Abort/Retry/Ignore and Yes/No require a choice
}

void MessageBoxDS::SetDoNotShowAgain(int off) {
    if (!warningName) return;
    doNotShowAgain = off != 0;
    UpdateListeners(L"DoNotShowAgain");
}

// Returns the width of the message text in pixels at 96 dpi, or 0 if the dialog determines the width itself.
// Lays out the text in several ways, and chooses the narrowest layout that fits on the screen. If none fits,
// returns 7/8 of the available width.
int MessageBoxDS::MessageWidth() {
    if (flags & Framework::MessageBoxW::Flags_FreeWidth) return 0;

    int chromeWidth = 2 * GetSystemMetrics(SM_CXSIZEFRAME) + 25;
    int chromeHeight = 2 * GetSystemMetrics(SM_CYSIZEFRAME) + 78 + GetSystemMetrics(SM_CYCAPTION);
    if (!icon.IsEmpty()) chromeWidth += GetSystemMetrics(SM_CXICON);
    if (!mainInstruction.IsEmpty()) {
        chromeWidth -= 13;
        chromeHeight -= 13;
    }
    CRect area = TmsUtils::System::GetWorkAreaSizeWithoutTaskBarAndToolbarRectPixels();
    area.right -= chromeWidth;
    area.bottom -= chromeHeight;
    const int availableWidth = area.Width(), availableHeight = area.Height();

    const HWND desktop = GetDesktopWindow();
    const HDC dc = GetDC(desktop);
    const HGDIOBJ oldFont = SelectObject(dc, WindowMetrics::GetFont(Glazier::Font_Default));
    std::optional<int> best;
    const auto measure = [&](CRect rect, UINT wrap) {
        DrawTextW(dc, message, message.GetLength(), &rect, DT_CALCRECT | DT_NOPREFIX | wrap);
        if (rect.Width() < availableWidth && rect.Height() < availableHeight)
            best = std::min(best.value_or(rect.Width()), rect.Width());
    };
    measure(area, 0);
    static constexpr wchar_t letters[] = L"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    SIZE extent;
    GetTextExtentPoint32W(dc, letters, 52, &extent);
    measure(CRect(0, 0, MulDiv(278, (extent.cx / 26 + 1) / 2, 4) - chromeWidth, 0),
            DT_WORDBREAK | DT_BREAKWORDS);
    for (const int eighths : {5, 6, 7})
        measure(CRect(0, 0, availableWidth * eighths / 8, 0), DT_WORDBREAK | DT_BREAKWORDS);

    const int width = best.value_or(availableWidth * 7 / 8) * 96 / GetDeviceCaps(dc, LOGPIXELSY);
    SelectObject(dc, oldFont);
    ReleaseDC(desktop, dc);
    return width;
}

// Buttons

void MessageBoxDS::Close(int newResult) {
    result = newResult;
    isAnswered = true;
    Framework::CloseDialogOf(*this, messageBoxDialog, IUserInterfaceMgr::CloseWithOK);
}

template <int code>
void MessageBoxDS::OnButton() {
    Close(code);
}

void MessageBoxDS::OnCancel() {
    if (GetButtonMode() == 0) return Close(IDOK);  // OK is the only answer
    result = IDCANCEL;
    isAnswered = true;
    Framework::CloseDialogOf(*this, messageBoxDialog, IUserInterfaceMgr::CloseWithCancel);
}

void MessageBoxDS::OnHelp() {
    if (!helpTopic.IsEmpty()) HelpUtils::ShowHelp(15, helpTopic);
}

void MessageBoxDS::OnCopy() {
    Str buttons;
    for (const Button& button : GetButtons(type)) {
        if (!buttons.IsEmpty()) buttons += L"   ";
        buttons += StripMenuText(Framework::Resources::GetString(button.caption));
    }
    const Str rule = L"---------------------------\n";
    Str text = rule + caption + L"\n" + rule;
    if (!mainInstruction.IsEmpty()) text += mainInstruction + L"\n";
    text += message + L"\n" + rule + buttons + L"\n" + rule;

    IDataContext* const context = GetDataContext();
    IUserInterfaceMgr* const manager = context ? context->GetUIMgr() : nullptr;
    CopyToClipboard(manager ? manager->GetFrameHandle(messageBoxDialog, context).GetWindow() : nullptr,
                    text.AsView());
}
