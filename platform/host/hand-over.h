#pragma once
// When a program is started again, the new process passes its command, such as a file to open, to the running
// process.

#include "platform/mfc/window.h"
#include "platform/utils/string.h"

class HandOver : public CWnd {
public:
    using Str = TmsStringT<wchar_t>;

    // Processes find each other if they have the same application, user, profile and desktop. Without a
    // screen the desktop has no name, and nothing is handed over. If another process of the program is just
    // starting, the constructor waits until that process calls StartTaking or ends, at most 10 seconds.
    explicit HandOver(const Str& application, const Str& desktop = GetDesktop());
    ~HandOver() override;

    // Passes a command to the running process. False: the command was not accepted, for instance because
    // there is no such process, or it shows a dialog.
    bool Give(const Str& command, unsigned patience = 3000);  // in milliseconds
    // From now on, this process accepts the commands of processes that were started after this one, unless a
    // dialog is open. For each command, this process brings its window to the front and calls
    // CWinApp::OnDDECommand, which returns FALSE to refuse the command.
    void StartTaking();
    void StopTaking();
    bool IsAnyoneTaking() const;

    const AFX_MSGMAP* GetMessageMap() const override;

private:
    static Str GetDesktop();
    LRESULT TakeCommands(WPARAM, LPARAM);
    void OnTimer(UINT_PTR timer);
    void CarryOut(const std::string& file);

    std::string folder, name;  // empty: nothing is handed over
    int takerLock = -1;        // a file that is locked while this process takes commands
};
