#pragma once

class IDataContext;

namespace Framework {

class IImage;

class MessageBoxW {
public:
    // Flags_FreeWidth: the dialog determines its width itself.
    enum Flags : unsigned { Flags_None = 0, Flags_FreeWidth = 1 };

    // Shows a modal message box and returns IDYES, IDCANCEL and so on. Null stands for whatever is not
    // wanted. Returns the default answer at once if the user has switched off the warning `warningName`, if
    // it is not registered with WarningManager, or if the host suppresses message boxes. `type` is the sum of
    // the buttons (0: OK, 1: OK and Cancel, 3: Yes, No and Cancel, 4: Yes and No, 5: Retry and Cancel), the
    // picture (0x10: an error, 0x20: a question, 0x30: a warning, 0x40: a notice), and 0x100 if the second
    // button is the default.
    static int Show(const wchar_t* text, const wchar_t* instruction, unsigned type, IImage* image = nullptr,
                    const wchar_t* helpTopic = nullptr, const wchar_t* warningName = nullptr,
                    Flags flags = Flags_None, IDataContext* dataContext = nullptr);
};

}  // namespace Framework
