#pragma once
// The thread with the message loop, and the application object.

#include "platform/mfc/window.h"

// What all message loops of a thread share.
struct AFX_THREAD_STATE {
    MSG m_msgCur;  // the message last taken from the queue
    // Points to a message while PreTranslateMessage is called with this message. For WM_SETFOCUS,
    // WM_KILLFOCUS and WM_INITDIALOG, also while a window handles the message. Otherwise null.
    const MSG* m_pMsgPreTranslated = nullptr;
    const MSG* m_pMsgInDispatch = nullptr;  // returned by CWnd::GetCurrentMessage
    int m_nDispatchDepth = 0;               // number of handlers that have not returned
    int m_nModalLoops = 0;
    // The code and position of the last mouse move. Another move with the same values starts no idle work.
    UINT m_nMsgLast = 0;
    CPoint m_ptCursorLast;
};
AFX_THREAD_STATE* AfxGetThreadState();

class CWinThread : public CCmdTarget {
public:
    CWinThread();
    ~CWinThread() override;

    virtual BOOL InitInstance() { return FALSE; }  // non-zero: go on with Run
    virtual int Run();
    virtual BOOL PreTranslateMessage(MSG* message);
    virtual BOOL PumpMessage();                // handles one message; FALSE at WM_QUIT
    virtual BOOL OnIdle(LONG count);           // non-zero: more to do
    virtual BOOL IsIdleMessage(MSG* message);  // whether idle work starts again after the message
    virtual int ExitInstance();                // the exit code

    CWnd* m_pMainWnd = nullptr;
    // To be set by the program while its document is edited inside another program's window, otherwise null.
    CWnd* m_pActiveWnd = nullptr;
};

class CWinApp : public CWinThread {
public:
    explicit CWinApp(const wchar_t* name = nullptr, const wchar_t* helpFile = nullptr);
    ~CWinApp() override;

    virtual BOOL InitApplication() { return TRUE; }
    virtual BOOL OnDDECommand(const wchar_t*) { return FALSE; }

    // Looks for a handler in this object, then in the target that SetCommandTarget has set.
    BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handlerInfo) override;
    // `target` gets the commands that have no handler in this object. It must outlive this object, or be
    // removed by passing null.
    void SetCommandTarget(CCmdTarget* target) { commandTarget = target; }

    HINSTANCE m_hInstance = nullptr;
    std::wstring m_strCmdLine;
    int m_nCmdShow = SW_SHOWNORMAL;
    std::wstring m_pszAppName, m_pszHelpFilePath;

private:
    CCmdTarget* commandTarget = nullptr;
};

// Calls PreTranslateMessage of the message's window, then of its parents and owners, and last of the main
// window, until one returns TRUE: the message is then handled.
BOOL AfxPreTranslateInWindows(MSG* message);
void AfxReportException(const MSG& message);  // writes the caught exception to the log
void AfxConnectWindows();  // connects CWnd with the window system; further calls do nothing

CWinApp* AfxGetApp();        // may be null
CWinThread* AfxGetThread();  // may be null
CWnd* AfxGetMainWnd();
BOOL AfxWinInit(HINSTANCE instance, HINSTANCE previous, const wchar_t* commandLine, int show);
BOOL AfxPumpMessage();  // takes and handles one message; FALSE at WM_QUIT
void AfxPostQuitMessage(int exitCode);
