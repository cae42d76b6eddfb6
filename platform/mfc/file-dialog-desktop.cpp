#include "platform/mfc/file-request.h"
#include "platform/mfc/window.h"
#include "platform/windows/desktop.h"

namespace {

using TmsDisplay::IFilePortal;

// Never visible: a modal dialog that blocks input to the program while the desktop shows its own dialog.
class WaitingDialog final : public CDialog {
public:
    explicit WaitingDialog(const FileRequest& request)
        : CDialog(IDD_AFX_PLAIN, request.parent), request(request) {}

    std::wstring GetPath() const { return portal->GetPath(); }

private:
    const AFX_MSGMAP* GetMessageMap() const override {
        static const AFX_MSGMAP map(CDialog::GetMessageMap(),
                                    {On<WM_TIMER, &WaitingDialog::OnTimer>(),
                                     On<WM_WINDOWPOSCHANGING, &WaitingDialog::OnWindowPosChanging>()});
        return &map;
    }

    BOOL OnInitDialog() override {
        portal = TmsDisplay::OpenFilePortal(request, ExportWindow(::GetWindow(m_hWnd, GW_OWNER)));
        if (!portal) {
            EndDialog(IDABORT);
            return FALSE;
        }
        constexpr UINT interval = 50;
        SetTimer(1, interval);
        SetActiveWindow();  // this window gets the keys until the desktop's dialog is open
        return FALSE;
    }
    void OnOK() override {}
    void OnWindowPosChanging(WINDOWPOS* position) { position->flags &= ~SWP_SHOWWINDOW; }

    void OnTimer(UINT_PTR) {
        const IFilePortal::Answer answer = portal->GetAnswer();
        if (answer != IFilePortal::Waiting)
            EndDialog(answer == IFilePortal::Chosen      ? IDOK
                      : answer == IFilePortal::Cancelled ? IDCANCEL
                                                         : IDABORT);
    }

    const FileRequest& request;
    std::unique_ptr<IFilePortal> portal;
};

}  // namespace

std::optional<std::wstring> AskDesktopDialog(const FileRequest& request) {
    // True: the desktop's file dialog is not available. It is not requested again, because waiting for a
    // service that does not answer takes seconds.
    static bool isMissing = false;
    if (isMissing) return std::nullopt;
    WaitingDialog dialog(request);
    const int result = dialog.DoModal();
    isMissing = result == IDABORT;
    if (isMissing) return std::nullopt;
    return result == IDOK ? dialog.GetPath() : std::wstring();
}
