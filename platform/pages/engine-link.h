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
    bool IsMissing();  // also if the engine is switched off by SetPlain
    // Loads the engine in the background, then calls `onOpened` with it; null: it cannot be used. If that is
    // known already, calls at once. Does not call if the page's window is destroyed meanwhile.
    using OnOpened = std::function<void(IEngine* engine)>;
    void Open(CWnd& page, OnOpened onOpened);

private:
    class Listener : public CWnd {
    protected:
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    };
    struct Waiting {
        HWND page;  // may be destroyed meanwhile
        OnOpened onOpened;
    };

    void Listen();
    void OnLoaded();

    enum class State { Unknown, Loading, Ready, Missing } state = State::Unknown;
    bool isPlain = false;
    IEngine* engine = nullptr;  // never deleted: its processes end with this one
    std::vector<Waiting> waiting;
    Listener listener;
    std::atomic<HWND> listenerWindow = nullptr;
    OpenEngineFunction open = nullptr;   // written by the loading thread
    std::atomic<bool> isLoaded = false;  // set after `open`
};

}  // namespace TmsBrowser
