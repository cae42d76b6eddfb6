#pragma once
// The engine of this program, from the first page on.

#include <atomic>
#include <functional>
#include <vector>

#include "platform/mfc/window.h"
#include "platform/pages/engine.h"

namespace TmsBrowser {

class EngineLink {
public:
    static EngineLink& Get();  // lives as long as the process

    void SetPlain(bool plain) { isPlain = plain; }
    bool IsMissing();  // or not wanted
    // Begins to load it. Tells when it is there, or null when it cannot be used; at once when it is known.
    using Tell = std::function<void(IEngine* engine)>;
    void Open(CWnd& page, Tell tell);

private:
    class Listener : public CWnd {
    protected:
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    };
    struct Waiting {
        HWND page;  // which may go meanwhile
        Tell tell;
    };

    void Listen();
    void OnLoaded();

    enum class State { Unknown, Loading, Ready, Missing } state = State::Unknown;
    bool isPlain = false;
    IEngine* engine = nullptr;  // never ends: its processes go with ours
    std::vector<Waiting> waiting;
    Listener listener;
    std::atomic<HWND> listening = nullptr;
    OpenEngineFunction open = nullptr;   // written by the thread that loads,
    std::atomic<bool> isLoaded = false;  // which then says so
};

}  // namespace TmsBrowser
