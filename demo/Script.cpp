#include "demo/Script.h"

#include "demo/Extensions.h"

bool Script::RunOwn(const Words& words, const std::wstring& rest) {
    const std::wstring& command = words[0];
    if (command == L"commands") {
        for (const unsigned id : commands) Print(std::to_wstring(id));
        commands.clear();
    } else if (command == L"extensions") {
        for (const std::wstring& call : extensions.GetCalls()) Print(call);
    } else if (command == L"fail" && words.size() > 2) {
        extensions.Fail(TmsStringT<wchar_t>(words[1]), TmsStringT<wchar_t>(rest.substr(words[1].size() + 1)));
    } else {
        return false;
    }
    return true;
}
