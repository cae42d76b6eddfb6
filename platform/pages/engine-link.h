#pragma once
// Loads the engine for pages with scripts when the first page needs it.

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
    bool IsMissing();  // true also if SetPlain has switched the engine off
    using OnOpened = std::function<void(IEngine* engine)>;
    // Calls `onOpened` with the engine, or with null if the engine cannot run. If the engine must be loaded
    // first, the call comes later, and only if the page's window still exists then.
    void Open(CWnd& page, OnOpened onOpened);

private:
    class Listener : public CWnd {
    protected:
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    };
    struct Waiting {
        HWND page;  // may already be destroyed
        OnOpened onOpened;
    };

    void Listen();
    void OnLoaded();

    enum class State { Unknown, Loading, Ready, Missing } state = State::Unknown;
    bool isPlain = false;
    IEngine* engine = nullptr;  // never deleted; the engine's processes end with the program
    std::vector<Waiting> waiting;
    Listener listener;
    std::atomic<HWND> listenerWindow = nullptr;
    OpenEngineFunction open = nullptr;   // written by the loading thread
    std::atomic<bool> isLoaded = false;  // `open` has been set, and OnLoaded has not read it yet
};

}  // namespace TmsBrowser
