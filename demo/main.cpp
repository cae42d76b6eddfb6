// Shows the native controls in one window, in the light and the dark scheme.
//
//     demo                    opens it
//     demo --picture FILE     draws it without a screen, in both schemes, and ends

#include "platform/comctl.h"
#include "platform/display.h"
#include "platform/glazier.h"
#include "platform/mfc.h"
#include "platform/tmsctl.h"

#include <cstdio>
#include <cstring>
#include <deque>

namespace {

constexpr CSize kWindowSize(680, 296);

enum : UINT {
    IdStep = 1,  // of the progress bar's timer
    IdMenuCut = 50,
    IdMenuWrap = 51,
    IdMenuMore = 52,
    IdDark = 100,
    IdMenu = 101,
    IdDialog = 102,
    IdProgress = 103,
};

BOOL FillBackground(CWnd& window, CDC* dc) {
    CRect rect;
    window.GetClientRect(rect);
    dc->FillSolidRect(rect, Glazier::SchemeColorAt(Glazier::Color_Base).ToColorRef());
    return TRUE;
}

// Asks for a name.
class NameDialog : public CDialog {
public:
    explicit NameDialog(CWnd* parent) : CDialog(IDD_AFX_PLAIN, parent) {}
    std::wstring name;

protected:
    BOOL OnInitDialog() override {
        SetWindowText(L"Name");
        const Glazier::IMetrics& metrics = Glazier::Metrics(this);
        CRect owner;
        m_pParentWnd->GetWindowRect(owner);
        const CSize size(metrics.ScaleH(300), metrics.ScaleV(130));
        const CPoint corner = owner.CenterPoint() - CSize(size.cx / 2, size.cy / 2);
        SetWindowPos(nullptr, corner.x, corner.y, size.cx, size.cy, SWP_NOZORDER | SWP_NOACTIVATE);
        const auto rect = [&](int x, int y, int width) {
            return CRect(CPoint(metrics.ScaleH(x), metrics.ScaleV(y)),
                         CSize(metrics.ScaleH(width), metrics.ScaleV(24)));
        };
        edit.Create(WS_VISIBLE | WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, rect(12, 12, 270), this, 1000);
        accept.Create(L"OK", WS_VISIBLE | WS_TABSTOP | BS_DEFPUSHBUTTON, rect(122, 50, 75), this, IDOK);
        cancel.Create(L"Cancel", WS_VISIBLE | WS_TABSTOP, rect(207, 50, 75), this, IDCANCEL);
        metrics.ApplyFonts(m_hWnd);
        return TRUE;
    }
    void OnOK() override {
        name = edit.GetWindowText();
        CDialog::OnOK();
    }

private:
    const AFX_MSGMAP* GetMessageMap() const override {
        static const AFX_MSGMAP map(CDialog::GetMessageMap(), {On<WM_ERASEBKGND, &NameDialog::OnErase>()});
        return &map;
    }
    BOOL OnErase(CDC* dc) { return FillBackground(*this, dc); }

    CEdit edit;
    CButton accept, cancel;
};

class DemoWindow : public CWnd {
public:
    bool Open() {
        const Glazier::IMetrics& metrics = Glazier::MetricsPrimaryDisplay();
        CRect rect(CPoint(metrics.ScaleH(60), metrics.ScaleV(60)),
                   CSize(metrics.ScaleH(kWindowSize.cx), metrics.ScaleV(kWindowSize.cy)));
        const DWORD style = WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN;
        AdjustWindowRectEx(rect, style, FALSE, 0);
        if (!CreateEx(0, AfxRegisterWndClass(CS_DBLCLKS), L"Native controls", style, rect, nullptr, 0))
            return false;
        ShowWindow(SW_SHOWNORMAL);
        return true;
    }

protected:
    const AFX_MSGMAP* GetMessageMap() const override {
        static const AFX_MSGMAP map(
            CWnd::GetMessageMap(),
            {On<WM_CREATE, &DemoWindow::OnCreate>(), On<WM_ERASEBKGND, &DemoWindow::OnErase>(),
             On<WM_TIMER, &DemoWindow::OnStep>(), On<WM_DESTROY, &DemoWindow::OnDestroy>(),
             On<WM_CONTEXTMENU, &DemoWindow::OnContextMenu>(), On<WM_TAMSOTOOLTIP, &DemoWindow::OnToolTip>(),
             OnCommandId<IdDark, &DemoWindow::OnDark>(), OnCommandId<IdMenu, &DemoWindow::OnMenu>(),
             OnCommandId<IdDialog, &DemoWindow::OnDialog>(), OnCommandId<IdMenuWrap, &DemoWindow::OnWrap>()});
        return &map;
    }
    BOOL PreTranslateMessage(MSG* message) override {
        return message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST && IsDialogMessage(message);
    }

private:
    CRect Scaled(int x, int y, int width, int height) const {
        const Glazier::IMetrics& metrics = Glazier::Metrics(this);
        return {CPoint(metrics.ScaleH(x), metrics.ScaleV(y)),
                CSize(metrics.ScaleH(width), metrics.ScaleV(height))};
    }
    HWND Add(const wchar_t* windowClass, const wchar_t* text, DWORD style, const CRect& rect, UINT id = 0) {
        return CreateWindowExW(0, windowClass, text, WS_CHILD | WS_VISIBLE | style, rect.left, rect.top,
                               rect.Width(), rect.Height(), m_hWnd, reinterpret_cast<HMENU>(uintptr_t{id}),
                               nullptr, nullptr);
    }

    int OnCreate(CREATESTRUCT*) {
        AddFields();
        AddButtons();
        AddBars();
        AddSpins();
        Glazier::Metrics(this).ApplyFonts(m_hWnd);
        SetTimer(IdStep, 100);
        return 0;
    }

    void AddFields() {
        constexpr DWORD field = WS_BORDER | WS_TABSTOP | ES_AUTOHSCROLL;
        Add(L"STATIC", L"&Name:", SS_CENTERIMAGE, Scaled(12, 12, 60, 24));
        Add(L"EDIT", L"Ordinary text", field, Scaled(80, 12, 150, 24));
        const HWND search = Add(L"EDIT", L"", field, Scaled(240, 12, 150, 24));
        SendMessageW(search, EM_SETCUEBANNER, 0, reinterpret_cast<LPARAM>(L"Search"));
        Add(L"EDIT", L"Disabled", field | WS_DISABLED, Scaled(400, 12, 100, 24));
        Add(L"EDIT", L"password", field | ES_PASSWORD, Scaled(510, 12, 100, 24));
        Add(L"EDIT",
            L"Several lines of text that wrap at the right edge of the field.\r\nA second paragraph.\r\nA "
            L"third.",
            WS_BORDER | WS_TABSTOP | WS_VSCROLL | ES_MULTILINE, Scaled(12, 46, 218, 60));

        constexpr DWORD list = CBS_DROPDOWNLIST | WS_BORDER | WS_TABSTOP;
        const struct {
            DWORD style;
            int x;
            WPARAM chosen;
        } combos[] = {{list, 240, 2},
                      {CBS_DROPDOWN | CBS_AUTOHSCROLL | WS_BORDER | WS_TABSTOP, 370, 1},
                      {list | WS_DISABLED, 500, 0}};
        for (const auto& [style, x, chosen] : combos) {
            const HWND combo = Add(L"COMBOBOX", L"", style, Scaled(x, 46, 120, 24));
            for (const wchar_t* text : {L"Alpha", L"Beta", L"Gamma, a longer entry", L"Delta", L"Epsilon"})
                SendMessageW(combo, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
            SendMessageW(combo, CB_SETCURSEL, chosen);
        }
    }

    void AddButtons() {
        Add(L"BUTTON", L"&Menu", WS_TABSTOP, Scaled(12, 120, 75, 24), IdMenu);
        Add(L"BUTTON", L"&Dialog...", WS_TABSTOP, Scaled(97, 120, 75, 24), IdDialog);
        Add(L"BUTTON", L"Disabled", WS_TABSTOP | WS_DISABLED, Scaled(182, 120, 75, 24));
        Add(L"BUTTON", L"Dar&k scheme", WS_TABSTOP | BS_AUTOCHECKBOX, Scaled(282, 122, 120, 20), IdDark);

        const wchar_t* const states[] = {L"Off", L"On", L"Mixed"};
        for (int i = 0; i < 3; ++i) {
            const HWND check =
                Add(L"BUTTON", states[i], WS_TABSTOP | BS_AUTO3STATE, Scaled(12 + i * 80, 156, 75, 20));
            SendMessageW(check, BM_SETCHECK, static_cast<WPARAM>(i));
        }
        for (int i = 0; i < 3; ++i) {
            const DWORD group = i == 0 ? WS_GROUP | WS_TABSTOP : 0;
            const HWND radio = Add(L"BUTTON", (L"Choice &" + std::to_wstring(i + 1)).c_str(),
                                   group | BS_AUTORADIOBUTTON, Scaled(282 + i * 90, 156, 85, 20));
            SendMessageW(radio, BM_SETCHECK, i == 1);
        }
    }

    void AddBars() {
        Add(L"msctls_progress32", L"", PBS_SMOOTH, Scaled(12, 192, 240, 16), IdProgress);
        for (int i = 0; i < 2; ++i) {
            const HWND bar = Add(L"msctls_progress32", L"", PBS_SMOOTH, Scaled(282 + i * 130, 192, 120, 16));
            SendMessageW(bar, PBM_SETPOS, 60);
            SendMessageW(bar, PBM_SETSTATE, static_cast<WPARAM>(PBST_ERROR + i));
        }
        const SCROLLINFO range{.fMask = SIF_ALL, .nMax = 99, .nPage = 30, .nPos = 25};
        ::SetScrollInfo(Add(L"SCROLLBAR", L"", SBS_HORZ, Scaled(12, 224, 520, 17)), SB_CTL, &range, TRUE);
        ::SetScrollInfo(Add(L"SCROLLBAR", L"", SBS_VERT, Scaled(648, 12, 17, 270)), SB_CTL, &range, TRUE);
    }

    void AddSpins() {
        const DWORD styles[] = {0, SPS_HORIZONTAL, SPS_HIDEUNIT, SPS_HIDEARROWS};
        for (int i = 0; i < 4; ++i) {
            WSpinCtrl& spin = spins.emplace_back();
            spin.Create(WS_VISIBLE | WS_TABSTOP | styles[i], Scaled(12 + i * 130, 258, 120, 24), this,
                        static_cast<UINT>(200 + i));
            spin.Initialize(0, 1000, 12.5, nullptr, 17, 0, WUnitSpinBase::AutomaticDecimals, 0, 1, nullptr);
            spin.SetUnit(TmsUnit_Millimeter);
            spin.SetMaxValue(1000, TmsUnit_Millimeter);
            spin.SetValue(12.5, TmsUnit_Millimeter);
        }
    }

    BOOL OnErase(CDC* dc) { return FillBackground(*this, dc); }
    void OnStep(UINT_PTR) {
        progress = (progress + 1) % 101;
        ::SendMessageW(::GetDlgItem(m_hWnd, IdProgress), PBM_SETPOS, static_cast<WPARAM>(progress));
    }
    void OnDestroy() { PostQuitMessage(0); }

    void OnDark() {
        Glazier::Schemes().Select(::SendMessageW(::GetDlgItem(m_hWnd, IdDark), BM_GETCHECK) == BST_CHECKED);
        RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN | RDW_FRAME);
    }
    void OnDialog() {
        NameDialog dialog(this);
        if (dialog.DoModal() == IDOK) SetWindowText((L"Native controls - " + dialog.name).c_str());
    }
    void OnMenu() {
        CRect button;
        ::GetWindowRect(::GetDlgItem(m_hWnd, IdMenu), button);
        ShowMenu(CPoint(button.left, button.bottom));
    }
    void OnContextMenu(CWnd*, CPoint point) {
        if (point != CPoint(-1, -1)) ShowMenu(point);
    }
    void ShowMenu(CPoint point) {
        const HMENU menu = CreatePopupMenu(), more = CreatePopupMenu();
        AppendMenuW(more, MF_STRING, IdMenuMore, L"&Deeper");
        AppendMenuW(menu, MF_STRING | MF_GRAYED, IdMenuCut, L"&Cut\tCtrl+X");
        AppendMenuW(menu, MF_STRING | (wraps ? MF_CHECKED : 0), IdMenuWrap, L"&Wrap lines");
        AppendMenuW(menu, MF_SEPARATOR, 0, nullptr);
        AppendMenuW(menu, MF_POPUP, reinterpret_cast<UINT_PTR>(more), L"&More");
        TrackPopupMenu(menu, 0, point.x, point.y, 0, m_hWnd, nullptr);
        DestroyMenu(menu);
    }
    void OnWrap() { wraps = !wraps; }

    LRESULT OnToolTip(WPARAM request, LPARAM query) {
        auto& tip = *reinterpret_cast<ToolTipQuery*>(query);
        CRect menu;
        ::GetWindowRect(::GetDlgItem(m_hWnd, IdMenu), menu);
        switch (static_cast<ToolTipRequest>(request)) {
            case ToolTipRequest::MayShow:
                tip.flags |= 1;
                return 1;
            case ToolTipRequest::FindTool:
                tip.id = menu.PtInRect(tip.point) ? 1 : -1;
                return 1;
            case ToolTipRequest::Texts:
                tip.text = L"Opens a menu with another one inside";
                tip.rect = menu;
                return 1;
            default:
                return 0;
        }
    }

    std::deque<WSpinCtrl> spins;
    int progress = 30;
    bool wraps = true;
};

class DemoApp : public WTamsoWinApp {
public:
    DemoApp() : WTamsoWinApp(L"Demo") {}
    ~DemoApp() override { m_pMainWnd = nullptr; }

    BOOL InitInstance() override {
        m_pMainWnd = &window;
        return window.Open();
    }

private:
    DemoWindow window;
};

// "picture.png" and "picture-dark.png".
int DrawPictures(std::string path) {
    HeadlessDisplay& display = HeadlessDisplay::Get();
    AfxWinInit(nullptr, nullptr, L"", SW_SHOWNORMAL);
    DemoApp app;
    if (!app.InitInstance()) return 1;
    for (const bool dark : {false, true}) {
        if (dark) {
            ::SendMessageW(::GetDlgItem(*app.m_pMainWnd, IdDark), BM_CLICK);
            path.insert(path.ends_with(".png") ? path.size() - 4 : path.size(), "-dark");
        }
        display.Run(500);
        if (!display.SavePng(path)) {
            std::fprintf(stderr, "Cannot write %s\n", path.c_str());
            return 1;
        }
        std::printf("%s\n", path.c_str());
    }
    app.m_pMainWnd->DestroyWindow();
    return 0;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc == 3 && !std::strcmp(argv[1], "--picture")) return DrawPictures(argv[2]);
    if (argc > 1) {
        std::fprintf(stderr, "usage: %s [--picture FILE]\n", argv[0]);
        return 2;
    }
    AfxWinInit(nullptr, nullptr, L"", SW_SHOWNORMAL);
    DemoApp app;
    return app.InitInstance() ? app.Run() : 1;
}
