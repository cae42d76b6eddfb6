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
    static int Show(const wchar_t* text, const wchar_t* instruction, unsigned type, IImage* image = nullptr,
                    const wchar_t* helpTopic = nullptr, const wchar_t* warningName = nullptr,
                    Flags flags = Flags_None, IDataContext* dataContext = nullptr);
};

}  // namespace Framework
