/*
 * Handles the test commands of the demo program and returns false for words it does not know.
 * Recorded command numbers are cleared once printed, whereas the extension calls stay and are
 * printed again next time. The search for blank items works on the pixels of the desktop image.
 */
#include "demo/Script.h"

#include <algorithm>

#include "core/ControlTypeRegistrar.h"
#include "demo/Extensions.h"
#include "items/IUIItem.h"
#include "platform/windows/desktop.h"

bool Script::RunProgramCommand(const Words& words, const std::wstring& rest) {
    const std::wstring& command = words[0];
    if (command == L"commands") {
        for (const unsigned id : commands) Print(std::to_wstring(id));
        commands.clear();
    } else if (command == L"extensions") {
        for (const std::wstring& call : extensions.GetCalls()) Print(call);
    } else if (command == L"fail" && words.size() > 2) {
        // For "fail spell Not found", rest is "spell Not found", and skipping 5 + 1 characters
        // leaves the message with its spaces. Without a message, the command counts as unknown.
        extensions.Fail(TmsStringT<wchar_t>(words[1]), TmsStringT<wchar_t>(rest.substr(words[1].size() + 1)));
    } else if (command == L"types") {
        for (const auto& name : WControlTypeRegistrar::GetInstance().GetElementNames())
            Print(L"type " + name.ToStdString());
    } else if (command == L"blank") {
        PrintBlankItems();
    } else {
        return false;
    }
    return true;
}

// Prints the items that show only a single color inside their borders.
void Script::PrintBlankItems() {
    const SkBitmap screen = display.GetDesktop();
    ForEachItem([&](_ICmnUI_UIItem& item, const CRect& place) {
        // An item of 100 x 12 pixels loses min(20, 2, 4) = 2 on each side, so small items keep an
        // interior.
        const int frame = std::min({place.Width() / 5, place.Height() / 5, 4});
        CRect seen = place;
        seen.DeflateRect(frame, frame);
        // Pixels outside the bitmap must not be read; items without a visible part are skipped.
        if (!seen.IntersectRect(seen, CRect(0, 0, screen.width(), screen.height()))) return;
        const uint32_t first = *screen.getAddr32(seen.left, seen.top);
        for (int y = seen.top; y < seen.bottom; ++y) {
            const uint32_t* const row = screen.getAddr32(seen.left, y);
            if (std::any_of(row, row + seen.Width(), [&](uint32_t pixel) { return pixel != first; })) return;
        }
        Print(std::wstring(L"blank ") + item.GetGUID().GetString());
    });
}
