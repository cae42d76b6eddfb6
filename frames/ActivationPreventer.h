#pragma once

#include <vector>

#include "platform/kernel/types.h"

class IUserInterfaceMgr;

// Sends the added windows a message that asks them to stay active from Start to Stop, even if another window
// gets the focus. It is meant for windows of the program: those of the library ignore it.
class ActivationPreventer {
public:
    ActivationPreventer() = default;
    ActivationPreventer(const ActivationPreventer&) = default;
    ActivationPreventer& operator=(const ActivationPreventer&) = default;
    virtual ~ActivationPreventer() { Stop(); }

    virtual void AddFrame(HWND window) { windows.push_back(window); }
    void Start() { Send(1); }
    void Stop() { Send(0); }

private:
    void Send(WPARAM hold);

    std::vector<HWND> windows;
};

// Does nothing unless the main frame is embedded in another program's window.
class IPFrameActivationPreventer : public ActivationPreventer {
public:
    explicit IPFrameActivationPreventer(const IUserInterfaceMgr* manager);
    void AddFrame(HWND window) override;

private:
    const IUserInterfaceMgr* manager;
};
