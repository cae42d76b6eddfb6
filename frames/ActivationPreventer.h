#pragma once

#include <vector>

#include "platform/kernel/types.h"

class IUserInterfaceMgr;

// Sends windows a message that asks them to stay active while another window is shown or focused. The message
// is meant for the program's windows: those of the library ignore it.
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

// Only does something while the application frame is active inside another program's window.
class IPFrameActivationPreventer : public ActivationPreventer {
public:
    explicit IPFrameActivationPreventer(const IUserInterfaceMgr* manager);
    void AddFrame(HWND window) override;

private:
    const IUserInterfaceMgr* manager;
};
