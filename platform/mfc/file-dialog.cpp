#include "platform/display.h"
#include "platform/kernel/files.h"
#include "platform/kernel/text.h"
#include "platform/mfc/controls.h"

#include <algorithm>
#include <deque>

namespace {

std::deque<std::wstring>& Answers() {
    static auto& answers = *new std::deque<std::wstring>;
    return answers;
}

std::wstring FullPath(const std::wstring& path) {
    wchar_t buffer[4096];
    const DWORD length = GetFullPathNameW(path.c_str(), 4096, buffer, nullptr);
    return length && length < 4096 ? std::wstring(buffer, length) : path;
}

std::pair<std::wstring, std::wstring> SplitPath(const std::wstring& path) {
    const size_t at = TmsKernel::FindLastSeparator(path);
    if (at == std::wstring::npos) return {L"", path};
    return {path.substr(0, at + 1), path.substr(at + 1)};
}

bool IsPattern(std::wstring_view name) { return name.find_first_of(L"*?") != std::wstring_view::npos; }

std::vector<std::wstring> PatternsIn(std::wstring_view text) {
    std::vector<std::wstring> patterns;
    for (size_t start = 0; start < text.size();) {
        const size_t end = std::min(text.find(L';', start), text.size());
        if (end > start) patterns.emplace_back(text.substr(start, end - start));
        start = end + 1;
    }
    return patterns;
}

// A plain chooser: the folder, what is in it, and the name.
class Chooser final : public CDialog {
public:
    Chooser(bool open, DWORD flags, std::wstring extension, const std::wstring& start,
            std::wstring_view filter, CWnd* parent)
        : CDialog(IDD_AFX_RESIZABLE, parent), open(open), flags(flags), extension(std::move(extension)) {
        std::tie(folder, startName) = SplitPath(start);
        folder = FullPath(folder.empty() ? L"." : folder);
        if (!TmsKernel::IsSeparator(folder.back())) folder += L'/';
        const size_t first = filter.find(L'|');
        if (first != std::wstring_view::npos) {
            const std::wstring_view rest = filter.substr(first + 1);
            patterns = PatternsIn(rest.substr(0, rest.find(L'|')));
        }
        if (IsPattern(startName)) patterns = PatternsIn(std::exchange(startName, {}));
    }

    std::wstring path;

private:
    static constexpr UINT ListId = 100, NameId = 101;

    const AFX_MSGMAP* GetMessageMap() const override {
        static const AFX_MSGMAP map(CDialog::GetMessageMap(),
                                    {On<WM_SIZE, &Chooser::OnSize>(), On<WM_NOTIFY, &Chooser::OnListNotify>(),
                                     On<WM_ERASEBKGND, &Chooser::OnErase>()});
        return &map;
    }

    int Scaled(int pixels) const { return MulDiv(pixels, static_cast<int>(GetDpiForWindow(m_hWnd)), 96); }

    BOOL OnInitDialog() override {
        SetWindowText(open ? L"Open" : L"Save As");
        const RECT none;
        where.Create(nullptr, WS_VISIBLE | SS_NOPREFIX, none, this);
        list.Create(WS_VISIBLE | WS_TABSTOP | WS_BORDER | LVS_REPORT | LVS_SINGLESEL | LVS_SHOWSELALWAYS |
                        LVS_NOCOLUMNHEADER,
                    none, this, ListId);
        list.InsertColumn(0, L"", LVCFMT_LEFT, Scaled(500));
        name.Create(WS_VISIBLE | WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, none, this, NameId);
        accept.Create(open ? L"Open" : L"Save", WS_VISIBLE | WS_TABSTOP | BS_DEFPUSHBUTTON, none, this, IDOK);
        cancel.Create(L"Cancel", WS_VISIBLE | WS_TABSTOP, none, this, IDCANCEL);
        for (CWnd* control : std::initializer_list<CWnd*>{&where, &list, &name, &accept, &cancel})
            control->SendMessage(WM_SETFONT, reinterpret_cast<WPARAM>(GetStockObject(DEFAULT_GUI_FONT)));

        MONITORINFO monitor;
        GetMonitorInfoW(MonitorFromWindow(m_hWnd, MONITOR_DEFAULTTONEAREST), &monitor);
        const CPoint middle = CRect(monitor.rcWork).CenterPoint();
        const CSize size(Scaled(560), Scaled(420));
        SetWindowPos(nullptr, middle.x - size.cx / 2, middle.y - size.cy / 2, size.cx, size.cy,
                     SWP_NOZORDER | SWP_NOACTIVATE);
        ShowFolder();
        name.SetWindowText(startName.c_str());
        name.SetFocus();
        return FALSE;
    }

    void OnSize(UINT, int width, int height) {
        Default();
        if (!cancel.m_hWnd) return;
        const int gap = Scaled(8), row = Scaled(24), button = Scaled(88);
        where.MoveWindow(gap, gap, width - 2 * gap, row);
        list.MoveWindow(gap, gap + row, width - 2 * gap, std::max(height - 3 * row - 4 * gap, 0));
        name.MoveWindow(gap, height - 2 * (row + gap), width - 2 * gap, row);
        accept.MoveWindow(width - 2 * (button + gap), height - row - gap, button, row);
        cancel.MoveWindow(width - button - gap, height - row - gap, button, row);
    }

    BOOL OnErase(CDC* dc) {
        CRect rect;
        GetClientRect(rect);
        FillRect(*dc, rect, GetSysColorBrush(COLOR_BTNFACE));
        return TRUE;
    }

    void ShowFolder() {
        where.SetWindowText(folder.c_str());
        std::vector<TmsKernel::FolderEntry> entries = TmsKernel::ListFolder(folder, L"*");
        std::erase_if(entries, [this](const TmsKernel::FolderEntry& entry) {
            return entry.name == L"." || (!entry.isFolder && !patterns.empty() &&
                                          std::ranges::none_of(patterns, [&](const std::wstring& pattern) {
                                              return TmsKernel::MatchesPattern(entry.name, pattern);
                                          }));
        });
        std::ranges::sort(entries, [](const TmsKernel::FolderEntry& a, const TmsKernel::FolderEntry& b) {
            return a.isFolder != b.isFolder ? a.isFolder : TmsKernel::CompareNoCase(a.name, b.name) < 0;
        });
        list.DeleteAllItems();
        shown.clear();
        for (const TmsKernel::FolderEntry& entry : entries) {
            shown.push_back(entry.isFolder ? entry.name + L"/" : entry.name);
            LVITEMW item;
            item.mask = LVIF_TEXT;
            item.iItem = static_cast<int>(shown.size()) - 1;
            item.pszText = shown.back().data();
            list.InsertItem(&item);
        }
    }

    LRESULT OnListNotify(WPARAM, LPARAM lParam) {
        const NMHDR& header = *reinterpret_cast<const NMHDR*>(lParam);
        if (header.hwndFrom != list.m_hWnd) return Default();
        const int row = list.GetNextItem(-1, LVNI_SELECTED);
        if (row >= 0 && header.code == LVN_ITEMCHANGED)
            name.SetWindowText(shown[static_cast<size_t>(row)].c_str());
        if (row >= 0 && (header.code == NM_DBLCLK || header.code == NM_RETURN)) OnOK();
        return 0;
    }

    void OnOK() override {
        std::wstring text = name.GetWindowText();
        if (text.empty()) return;
        if (IsPattern(text)) {
            patterns = PatternsIn(text);
            return ShowFolder();
        }
        const bool absolute = TmsKernel::IsSeparator(text.front());
        std::wstring chosen = FullPath(absolute ? text : folder + text);
        auto info = TmsKernel::GetFileInfo(chosen);
        if (info && info->isFolder) {
            folder = chosen;
            if (!TmsKernel::IsSeparator(folder.back())) folder += L'/';
            name.SetWindowText(L"");
            return ShowFolder();
        }
        if (!info && !extension.empty() && SplitPath(chosen).second.find(L'.') == std::wstring::npos) {
            chosen += L"." + extension;
            info = TmsKernel::GetFileInfo(chosen);
        }
        const auto target = TmsKernel::GetFileInfo(SplitPath(chosen).first);
        if ((open && !info) || !target || !target->isFolder) {
            where.SetWindowText((chosen + L": not found").c_str());
            return;
        }
        if (!open && info && (flags & OFN_OVERWRITEPROMPT) && std::exchange(askedAbout, chosen) != chosen) {
            where.SetWindowText((chosen + L" exists. Save again to replace it.").c_str());
            return;
        }
        path = chosen;
        CDialog::OnOK();
    }

    bool open;
    DWORD flags;
    std::wstring extension, folder, startName, askedAbout;
    std::vector<std::wstring> patterns, shown;
    CStatic where;
    CListCtrl list;
    CEdit name;
    CButton accept, cancel;
};

}  // namespace

CFileDialog::CFileDialog(BOOL open, const wchar_t* defaultExtension, const wchar_t* fileName, DWORD flags,
                         const wchar_t* filter, CWnd* parent)
    : open(open),
      defaultExtension(defaultExtension ? defaultExtension : L""),
      path(fileName ? fileName : L""),
      filter(filter ? filter : L""),
      flags(flags),
      parent(parent) {}

int CFileDialog::DoModal() {
    std::wstring answer;
    if (!Answers().empty()) {
        answer = std::move(Answers().front());
        Answers().pop_front();
    } else if (!IDisplay::Get().IsHeadless()) {
        Chooser chooser(open != FALSE, flags, defaultExtension, path, filter, parent);
        if (chooser.DoModal() == IDOK) answer = chooser.path;
    }
    if (answer.empty()) return IDCANCEL;
    path = FullPath(answer);
    return IDOK;
}

std::wstring CFileDialog::GetFileName() const { return SplitPath(path).second; }

std::wstring CFileDialog::GetFileExt() const {
    const std::wstring name = GetFileName();
    const size_t dot = name.rfind(L'.');
    return dot == std::wstring::npos ? std::wstring() : name.substr(dot + 1);
}

void CFileDialog::QueueAnswer(std::wstring path) { Answers().push_back(std::move(path)); }
void CFileDialog::ClearAnswers() { Answers().clear(); }
