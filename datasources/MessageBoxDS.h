#pragma once

#include "datasources/MessageBoxW.h"
#include "platform/bindery/data-source.h"
#include "platform/glazier/images.h"

// The texts, the icon and the buttons of one message box.
class MessageBoxDS : public DataSource<MessageBoxDS> {
public:
    using Str = TmsStringT<wchar_t>;

    void FillDataSourceMap();

    int ShowMessageBox(unsigned newType, Str newInstruction, Str newMessage, Str newCaption,
                       Framework::IImage* image, Str newHelpTopic, const wchar_t* newWarningName,
                       Framework::MessageBoxW::Flags newFlags);
    // Finds the default button, and the result that the message box returns for this button. `type` contains
    // the index of the button. `guid` must be empty before the call.
    // In a message box with a help button, the indexes 1, 2 and 3 all mean the help button. The help button
    // has no result of its own, so `result` is then that of the first button.
    static void ResolveDefaultButton(unsigned type, Str& guid, int& result);

private:
    Str GetCaption() const { return caption; }
    Str GetMainInstruction() const { return mainInstruction; }
    Str GetMessageText() const { return message; }
    int MessageWidth();
    Str GetIcon() const { return icon; }
    int GetIconVisible() const { return !icon.IsEmpty(); }
    Framework::ImageList GetImageList() const { return imageList; }
    int GetButtonMode() const;
    int GetHelpVisible() const;
    Str GetDefaultButton() const { return defaultButton; }
    int GetDoNotShowAgain() const { return doNotShowAgain; }
    void SetDoNotShowAgain(int off);
    int GetDoNotShowAgainVisible() const { return warningName != nullptr; }
    int GetCloseButtonEnabled() const;
    int GetSupportEffect() const { return supportEffect; }

    template <int code>
    void OnButton();
    void OnCancel();
    void OnHelp();
    void OnCopy();
    void Close(int newResult);

    int result = 1;
    bool isOpen = false, isAnswered = false, doNotShowAgain = false;
    unsigned type = 0;
    Str mainInstruction;
    Str message;
    Str caption;
    Str helpTopic;
    Str defaultButton;
    const wchar_t* warningName = nullptr;
    Str icon;
    Framework::ImageList imageList{new Framework::ImageListBase};
    unsigned flags = 0;
    int supportEffect = 0;
};
