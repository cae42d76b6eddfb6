#pragma once

#include "platform/host/message-type.h"

class IDataContext;

namespace Framework {

class IImage;

class MessageBoxW {
public:
    using enum TmsComponent::MessageType::Part;

    // Flags_FreeWidth: the dialog determines its width itself.
    enum Flags : unsigned { Flags_None = 0, Flags_FreeWidth = 1 };

    // Shows a modal message box and returns the result of the chosen button, such as IDYES. `type` joins
    // buttons and an icon, such as YesNo | Warning. See MessageType. `image` replaces this icon.
    // `instruction` is shown above the text. `instruction` and `dataContext` may be null. Returns the default
    // answer without showing a box if the warning `warningName` is switched off or not registered with
    // WarningManager, or if the host suppresses message boxes.
    static int Show(const wchar_t* text, const wchar_t* instruction, unsigned type, IImage* image = nullptr,
                    const wchar_t* helpTopic = nullptr, const wchar_t* warningName = nullptr,
                    Flags flags = Flags_None, IDataContext* dataContext = nullptr);
};

}  // namespace Framework
