#pragma once
// Creates windows with names, and logs the messages that they receive.

#include "platform/display.h"
#include "platform/windows/window.h"

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAre;
using testing::IsEmpty;

struct Shape {
    DWORD style = WS_POPUP | WS_VISIBLE, exStyle = 0;
    RECT rect{100, 100, 300, 200};
    HWND parent = nullptr;
    const wchar_t* windowClass = L"Stage";
};

class Stage : public testing::Test {
public:
    // Gets a message before the default handling. If it returns a value, that is the result of the message.
    using Handler = std::function<std::optional<LRESULT>(HWND, UINT, WPARAM, LPARAM)>;

    Stage();
    ~Stage() override;

    HWND Make(const std::string& name, const Shape& shape = {});
    HWND MakeChild(const std::string& name, HWND parent, RECT rect, DWORD style = 0, DWORD exStyle = 0) {
        return Make(
            name,
            {.style = WS_CHILD | WS_VISIBLE | style, .exStyle = exStyle, .rect = rect, .parent = parent});
    }
    void On(HWND window, UINT message, Handler handler) { handlers[{window, message}] = std::move(handler); }
    void Answer(HWND window, UINT message, LRESULT result) {
        On(window, message, [=](HWND, UINT, WPARAM, LPARAM) { return result; });
    }

    // Logs these messages from now on, and clears the log.
    void LogMessages(std::set<UINT> messages) {
        logged = std::move(messages);
        log.clear();
    }
    std::vector<std::string> TakeLog() { return std::exchange(log, {}); }
    void AddToLog(std::string text) { log.push_back(std::move(text)); }

    std::string NameOf(HWND window) const;
    HeadlessDisplay& display = HeadlessDisplay::Get();

private:
    static LRESULT Procedure(HWND, UINT, WPARAM, LPARAM);
    void Write(HWND, UINT, WPARAM, LPARAM);

    std::map<HWND, std::string> names;
    std::string nextName;
    std::map<std::pair<HWND, UINT>, Handler> handlers;
    std::set<UINT> logged;
    std::vector<std::string> log;
};
