#pragma once
// A later start of a program hands what it is to open to the one that runs already.

#include "platform/mfc/window.h"
#include "platform/utils/string.h"

class HandOver : public CWnd {
public:
    using Str = TmsStringT<wchar_t>;

    // Programs meet under the same name when they have the same user, profile and desktop. Without a screen
    // the desktop has no name, and nobody meets. While another one starts this waits for it, and from then on
    // others wait for this process, until it takes commands or ends.
    explicit HandOver(const Str& application, const Str& desktop = GetDesktop());
    ~HandOver() override;

    // True: a running program has the command now. One that hangs, is about to end, has a dialog open or
    // doesn't know the command leaves it here.
    bool Give(const Str& command, unsigned patience = 3000);  // in milliseconds
    // From now on later starts find this program. It comes to the front, and its CWinApp::OnDDECommand gets
    // the command. FALSE gives it back.
    void StartTaking();
    void StopTaking();
    bool IsAnyoneTaking() const;

    const AFX_MSGMAP* GetMessageMap() const override;

private:
    static Str GetDesktop();
    LRESULT OnCommandWaits(WPARAM, LPARAM);
    void OnTimer(UINT_PTR timer);
    void Take(const std::string& file);

    std::string folder, name;  // empty: nobody meets
    int taking = -1;           // the file whose lock says that somebody takes commands
};
