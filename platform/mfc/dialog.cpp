/*
 * Opens dialogs as windows whose frame style follows from a template id, runs the modal ones in a
 * message loop of their own, and passes commands from frames and dialogs on to other targets.
 * DoModal creates the window, runs the loop until WF_CONTINUEMODAL is cleared, and then destroys
 * the window. EndDialog only stores the result, clears that flag, hides the window and wakes the
 * loop, so it may be called as early as in OnInitDialog. Handlers may delete the dialog that they
 * run for, so code that sends messages holds an Alive and tests it before it uses members again.
 */
#include "platform/display.h"
#include "platform/mfc/application.h"
#include "platform/mfc/dialog-keys.h"
#include "platform/mfc/handling.h"
#include "platform/mfc/window.h"
#include "platform/utils/log.h"
#include "platform/windows/desktop.h"
#include "platform/windows/input.h"
#include "platform/windows/questions.h"

const CRuntimeClass CFrameWnd::classCFrameWnd = {"CFrameWnd", sizeof(CFrameWnd), 0xFFFF, nullptr,
                                                 &CWnd::classCWnd};
const CRuntimeClass CDialog::classCDialog = {"CDialog", sizeof(CDialog), 0xFFFF, nullptr, &CWnd::classCWnd};
const CRuntimeClass CControlBar::classCControlBar = {"CControlBar", sizeof(CControlBar), 0xFFFF, nullptr,
                                                     &CWnd::classCWnd};

const CRuntimeClass* CFrameWnd::GetRuntimeClass() const { return &classCFrameWnd; }
const CRuntimeClass* CDialog::GetRuntimeClass() const { return &classCDialog; }
const CRuntimeClass* CControlBar::GetRuntimeClass() const { return &classCControlBar; }

// Frames

const AFX_MSGMAP* CFrameWnd::GetMessageMap() const {
    static const AFX_MSGMAP map(CWnd::GetMessageMap(), {On<WM_INITMENUPOPUP, &CFrameWnd::OnInitMenuPopup>()});
    return &map;
}

// The active view is asked first, then the frame, then the application, and the first one that
// handles the command ends the search.
BOOL CFrameWnd::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handlerInfo) {
    const Alive alive(this);
    if (CWnd* const view = GetActiveView(); view && view->OnCmdMsg(id, code, extra, handlerInfo)) return TRUE;
    // If the view's handler deleted the frame, the command counts as handled, because asking the
    // frame would use a deleted object.
    if (!alive || CWnd::OnCmdMsg(id, code, extra, handlerInfo)) return TRUE;
    CWinThread* const application = AfxGetThread();
    return application && application->OnCmdMsg(id, code, extra, handlerInfo);
}

void CFrameWnd::OnInitMenuPopup(CMenu* menu, UINT, BOOL system) {
    if (!system && menu) AfxUpdateMenu(menu, this, TRUE);
}

// Dialogs

const AFX_MSGMAP* CDialog::GetMessageMap() const {
    static const AFX_MSGMAP map(
        CWnd::GetMessageMap(),
        {On<WM_INITDIALOG, &CDialog::OnInitDialogMessage>(), On<WM_CLOSE, &CDialog::OnCloseDialog>(),
         OnCommandId<IDOK, &CDialog::OnCommandOK>(), OnCommandId<IDCANCEL, &CDialog::OnCommandCancel>()});
    return &map;
}

// Messages sent during this destruction reach the handlers of CDialog, not those of a derived
// class, whose part of the object is already gone.
CDialog::~CDialog() {
    if (m_hWnd) DestroyWindow();
}

static void DiscardInput(HWND dialog) {
    // Otherwise the letters that the user is still composing would be written when the dialog closes.
    if (IsChild(dialog, GetFocus())) TmsWindows::FinishComposition();
    // Climbs from the focused control towards the dialog. IsChild is false for the dialog itself,
    // so the walk ends below it, and does not start if the focus is elsewhere.
    HWND each = GetFocus();
    while (each && IsChild(dialog, each) && !SendMessageW(each, WM_DISCARDINPUT, 0, 0))
        each = GetParent(each);
}

BOOL CDialog::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handlerInfo) {
    const Alive alive(this);
    // Comes before the search for a handler, so that the input is gone by the time a handler
    // closes the dialog.
    if (id == IDCANCEL && code == CN_COMMAND) DiscardInput(m_hWnd);
    if (!alive) return TRUE;
    // A deleted dialog also gives TRUE, because the search for the owner below needs the object.
    if (CWnd::OnCmdMsg(id, code, extra, handlerInfo) || !alive) return TRUE;
    if (code != CN_COMMAND && code != CN_UPDATE_COMMAND_UI) return FALSE;  // only commands go to the owner
    if (CWnd* const owner = GetOwner(); owner && owner->OnCmdMsg(id, code, extra, handlerInfo)) return TRUE;
    CWinThread* const application = AfxGetThread();
    return application && application->OnCmdMsg(id, code, extra, handlerInfo);
}

BOOL CDialog::PreTranslateMessage(MSG* message) {
    if (CWnd::PreTranslateMessage(message)) return TRUE;
    const bool key = message->message >= WM_KEYDOWN && message->message <= 0x109;
    const bool mouse = message->message >= WM_MOUSEMOVE && message->message <= WM_MOUSEWHEEL;
    return (key || mouse) && IsDialogMessage(message);
}

BOOL CWnd::IsDialogMessage(MSG* message) { return m_hWnd && AfxIsDialogMessage(m_hWnd, message); }

// The id selects just the frame style; an unknown id fails before anything is created. The window
// starts hidden and with no size, so OnInitDialog has to give it one.
BOOL CDialog::CreateFromTemplate(UINT templateId, CWnd* parent) {
    DWORD style = WS_POPUP | WS_CAPTION | WS_SYSMENU;
    switch (templateId) {
        case IDD_AFX_PLAIN:
            break;
        case IDD_AFX_RESIZABLE:
            style |= WS_THICKFRAME;
            break;
        case IDD_AFX_MAXIMIZABLE:
            style |= WS_THICKFRAME | WS_MAXIMIZEBOX;
            break;
        default:
            return FALSE;
    }
    static const HCURSOR arrow = LoadCursorW(nullptr, IDC_ARROW);
    CWnd* const owner = parent ? parent->GetParentOwner() : nullptr;
    const HWND ownerWindow = AfxSafeHwnd(owner);
    const Alive alive(this);
    // Set before CreateEx, because messages that arrive during creation already depend on it, such
    // as WM_ERASEBKGND in DefWindowProc.
    fromTemplate = true;
    if (!CreateEx(WS_EX_DLGMODALFRAME | WS_EX_CONTROLPARENT,
                  AfxRegisterWndClass(CS_DBLCLKS | CS_SAVEBITS, arrow), nullptr, style, 0, 0, 0, 0,
                  ownerWindow, nullptr)) {
        if (alive) fromTemplate = false;
        return FALSE;
    }
    if (IsModal()) TmsWindows::Question::SetWindow(m_hWnd);
    SendMessage(WM_INITDIALOG);
    // OnInitDialog may have destroyed the window or the object. DoModal then starts no loop.
    return alive && m_hWnd;
}

LRESULT CDialog::OnInitDialogMessage(WPARAM, LPARAM) {
    const Alive alive(this);
    // Zero means that OnInitDialog has placed the focus itself, so it is not moved.
    if (!OnInitDialog()) return FALSE;
    if (alive && m_hWnd) AfxFocusFirst(m_hWnd);
    return FALSE;  // the focus is set already
}

BOOL CDialog::Create(UINT templateId, CWnd* parent) {
    m_nTemplate = templateId;
    return CreateFromTemplate(templateId, parent ? parent : AfxGetMainWnd());
}

int CDialog::DoModal() {
    CWnd* const owner = GetSafeOwner_(m_pParentWnd);
    const Alive alive(this);
    // Remains the result if no window could be created, or if the loop stops without a call of
    // EndDialog.
    modalResult = -1;
    m_nFlags |= WF_MODALLOOP | WF_CONTINUEMODAL;  // set now: OnInitDialog may already end the dialog
    {
        // Opening the dialog disables other windows, whose handlers may close windows. The owner must not be
        // destroyed before the dialog is open.
        std::optional<AfxHandling> opening(std::in_place, AfxSafeHwnd(owner));
        const TmsWindows::Question question;
        const bool isOpen = CreateFromTemplate(m_nTemplate, owner);
        opening.reset();
        if (isOpen) RunModalLoop();
        // EndDialog hides the window itself, but after WM_QUIT the loop stops with the window
        // still visible.
        if (alive && m_hWnd)
            SetWindowPos(nullptr, 0, 0, 0, 0,
                         SWP_HIDEWINDOW | SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE | SWP_NOZORDER);
    }
    if (!alive) return -1;
    m_nFlags &= ~(WF_MODALLOOP | WF_CONTINUEMODAL);
    DestroyWindow();
    // Destroying the window may delete the object, and then the result can no longer be read.
    return alive ? modalResult : -1;
}

// Runs a message loop until the dialog is ended, its window is destroyed, or the program quits.
void CDialog::RunModalLoop() {
    const Alive alive(this);
    const HWND window = m_hWnd;
    // `alive` has to be tested first, since the other two conditions read members. A window that
    // was destroyed and created again has another handle and ends this loop as well.
    const auto isRunning = [&] { return alive && m_hWnd == window && (m_nFlags & WF_CONTINUEMODAL); };
    AFX_THREAD_STATE& state = *AfxGetThreadState();
    // Counts down on every way out of the method. It refers to the state of the thread, not to the
    // dialog, so it works even if the dialog was deleted meanwhile.
    struct Counted {
        int& loops;
        explicit Counted(int& loops) : loops(loops) { ++loops; }
        ~Counted() { --loops; }
    } const counted(state.m_nModalLoops);

    // Without a screen the dialog answers itself: by Return, then by Escape, then by closing.
    int attempts = 0;
    const auto answer = [&] {
        if (!isRunning()) return;
        if (attempts == 0)
            TmsPlatform::WriteToStandardError(
                L"The dialog \"" + GetWindowText() +
                L"\" was opened without a screen, and is closed with its default answer");
        // `attempts` is 0 at the first call, which sends Return, and 1 at the second, which sends
        // Escape. From the third call on, EndDialog is called directly, so an OnOK or OnCancel
        // that refuses to close cannot keep the loop running.
        if (attempts < 2) return HeadlessDisplay::Get().Key(attempts++ ? VK_ESCAPE : VK_RETURN);
        EndDialog(IDCANCEL);
    };
    const auto question =
        IDisplay::Get().IsHeadless() ? std::make_unique<HeadlessDisplay::ModalLoop>(answer) : nullptr;

    // OnInitDialog may have ended the dialog already, and then it must not appear.
    if (isRunning() && !IsWindowVisible()) ShowWindow(SW_SHOW);
    bool idle = true;
    LPARAM count = 0;
    while (isRunning()) {
        MSG waiting;
        // While the queue is empty, idle work is requested with a count of 0, 1, 2 and so on,
        // until the answer is 0. After that AfxPumpMessage waits for the next message.
        while (idle && isRunning() && !PeekMessageW(&waiting, nullptr, 0, 0, PM_NOREMOVE)) {
            idle = SendMessage(WM_KICKIDLE, 0, count++) != 0;
            AfxDeleteTemporaries();
        }
        if (!isRunning()) break;
        if (!AfxPumpMessage()) {
            AfxPostQuitMessage(static_cast<int>(state.m_msgCur.wParam));  // ends the outer loop, too
            break;
        }
        CWinThread* const application = AfxGetThread();
        // Only a message that counts as activity starts the idle work again, from count 0.
        if (!application || application->IsIdleMessage(&state.m_msgCur)) {
            idle = true;
            count = 0;
        }
    }
}

void CDialog::EndDialog(int result) {
    if (!m_hWnd || !fromTemplate) return;
    // Hiding the window can run handlers that delete the dialog. From there on only this copy of
    // the handle is used, and no member.
    const HWND window = m_hWnd;
    modalResult = result;
    m_nFlags &= ~WF_CONTINUEMODAL;
    // Hidden at once: the caller may open another dialog next, and this one would stay visible behind it.
    ::ShowWindow(window, SW_HIDE);
    PostMessageW(window, WM_NULL);  // wakes the loop
}

void CDialog::OnOK() { EndDialog(IDOK); }
void CDialog::OnCancel() { EndDialog(IDCANCEL); }

void CDialog::OnCloseDialog() {
    const Alive alive(this);
    DiscardInput(m_hWnd);
    if (!alive) return;
    // A modal dialog closes through OnCancel, so a derived class can refuse or do something else.
    // Without a modal loop, EndDialog would merely hide the window, so it is destroyed here.
    if (m_nFlags & WF_MODALLOOP)
        OnCancel();
    else
        DestroyWindow();
}

// Idle work and restoring the focus are part of the default handling: a handler in a derived class gets both
// by calling Default().
LRESULT CDialog::DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    // While a modal dialog is open, the program's own loop is waiting, so its idle work is done here.
    if (message == WM_KICKIDLE && IsModal()) {
        CWinThread* const application = AfxGetThread();
        // `lParam` is the count from RunModalLoop, and a result other than 0 asks for another
        // round.
        return application && application->OnIdle(static_cast<LONG>(lParam));
    }
    // Erased with the color that the containers of the dialog's items have, too.
    if (message == WM_ERASEBKGND && fromTemplate) {
        CRect client;
        GetClientRect(&client);
        return ::FillRect(reinterpret_cast<HDC>(wParam), &client,
                          reinterpret_cast<HBRUSH>(SendMessage(WM_CTLCOLORDLG, wParam, 0)));
    }
    if (message != WM_ACTIVATE) return CWnd::DefWindowProc(message, wParam, lParam);
    if (LOWORD(wParam) == WA_INACTIVE) {
        const HWND focus = ::GetFocus();
        // Kept for the next activation, and only if the focus was inside this dialog.
        if (focus && ::IsChild(m_hWnd, focus)) lastFocus = focus;
        return CWnd::DefWindowProc(message, wParam, lParam);
    }
    // Cleared when it is read, so that an old handle is not used at a later activation.
    const HWND inside = std::exchange(lastFocus, nullptr);
    // The high word is nonzero while the window is minimized. The remembered control may also have
    // been destroyed since, which IsChild detects.
    if (HIWORD(wParam) || !inside || !::IsChild(m_hWnd, inside))
        return CWnd::DefWindowProc(message, wParam, lParam);
    ::SetFocus(inside);
    return 0;
}
