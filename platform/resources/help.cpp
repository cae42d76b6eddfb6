// Help pages, and the detection of touch screens.
#include "platform/display.h"
#include "platform/mfc/object.h"
#include "platform/resources.h"
#include "platform/utils/files.h"
#include "platform/utils/services.h"

using Str = TmsStringT<wchar_t>;

// Silently does nothing if the topic is refused or has no page.
void HelpUtils::ShowHelp(int, const Str& topic) {
    // The topic becomes part of a path: "intro" passes, but "../intro" could lead out of the help
    // folder.
    const bool isPlainName =
        topic.AsView().find_first_of(L"/\\:") == Str::npos && !topic.BeginsWith(L".") && !topic.IsEmpty();
    // No separator is added here, so the folder must end with one.
    const Str page = INIGetHelpFileDir() + topic + L".html";
    if (isPlainName && SystemIO::File::Exists(page))
        IDisplay::Get().OpenTarget(TmsPlatform::ToUtf8(SystemIO::URL::FromFilePath(page).AsView()));
}
// ShowHelp ignores the 15.
void UTLShowHelp(const Str& topic) { HelpUtils::ShowHelp(15, topic); }

bool IsMultiTouchScreenDetected() { return IDisplay::Get().HasMultiTouch(); }
