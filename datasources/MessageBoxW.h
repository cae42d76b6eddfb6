#pragma once

class IDataContext;

namespace Framework {

class IImage;

class MessageBoxW {
public:
    enum Flags : unsigned {
        Flags_None = 0,
        Flags_FreeWidth = 1
    };  // free: the dialog finds its width by itself

    // Modal; answers like a classic message box, whose type word it takes. Null stands for whatever is not
    // wanted. A warning that the user has switched off or that nobody has registered (WarningManager), or a
    // host that wants none, gives the default answer at once.
    // The type is the buttons (0: OK, 1: OK and Cancel, 3: Yes, No and Cancel, 4: Yes and No, 5: Retry and
    // Cancel) plus the picture (0x10: an error, 0x20: a question, 0x30: a warning, 0x40: a notice); with
    // 0x100 the second button is the default. The answer is IDYES, IDCANCEL and so on.
    static int Show(const wchar_t* text, const wchar_t* instruction, unsigned type, IImage* image = nullptr,
                    const wchar_t* helpTopic = nullptr, const wchar_t* warningName = nullptr,
                    Flags flags = Flags_None, IDataContext* dataContext = nullptr);
};

}  // namespace Framework
