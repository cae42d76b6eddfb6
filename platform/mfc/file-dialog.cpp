/*
 * Asks the user for the path of a file to open or save. CFileDialog::DoModal takes a queued answer
 * if there is one; otherwise it builds a FileRequest and shows the desktop's dialog, or Chooser
 * where the desktop has none. Without a screen and without a queued answer, the request counts as
 * cancelled. Between these functions an empty path means that the user cancelled. The folder of a
 * request and of Chooser ends with a separator, so that a name can simply be appended. The queue
 * and the latest folder are shared by all file dialogs of the program.
 */
#include "platform/mfc/file-request.h"

#include "platform/display.h"
#include "platform/drawing/text.h"
#include "platform/host.h"
#include "platform/host/message-type.h"
#include "platform/host/plain-dialog.h"
#include "platform/kernel/files.h"
#include "platform/kernel/text.h"
#include "platform/mfc/buttons.h"
#include "platform/mfc/combo-box.h"
#include "platform/mfc/dc.h"
#include "platform/mfc/edit.h"
#include "platform/mfc/file-dialog.h"
#include "platform/mfc/list-ctrl.h"
#include "platform/resources.h"
#include "platform/resources/texts.h"
#include "platform/utils/log.h"
#include "platform/utils/text.h"
#include "platform/windows/desktop.h"

#include <algorithm>
#include <deque>

namespace {

using Framework::Resources;
using Str = TmsStringT<wchar_t>;

// The queue is never deleted, so it can still be used while other static objects are destroyed at
// exit. LatestFolder does the same.
std::deque<std::wstring>& Answers() {
    static auto& answers = *new std::deque<std::wstring>;
    return answers;
}

std::wstring FullPath(const std::wstring& path) {
    wchar_t buffer[4096];
    const DWORD length = GetFullPathNameW(path.c_str(), 4096, buffer, nullptr);
    // The function returns 0 if it fails, and the size that it needs if the buffer is too small.
    // In both cases the path is returned as it was given.
    return length && length < 4096 ? std::wstring(buffer, length) : path;
}

// "/a/b.txt" gives "/a/" and "b.txt", "/a/" gives "/a/" and an empty name, and "b.txt" gives an
// empty folder. Both parts joined are the path again.
std::pair<std::wstring, std::wstring> SplitPath(const std::wstring& path) {
    const size_t at = TmsKernel::FindLastSeparator(path);
    if (at == std::wstring::npos) return {L"", path};
    return {path.substr(0, at + 1), path.substr(at + 1)};
}

// The folder of the file that was chosen last. The next dialog begins there, unless it is given an existing
// folder.
std::wstring& LatestFolder() {
    static auto& folder = *new std::wstring;
    return folder;
}

// Whether the name is a pattern for the files to list. When saving, "?" may be part of a name.
bool IsPattern(std::wstring_view name, bool open) {
    return name.find_first_of(open ? L"*?" : L"*") != std::wstring_view::npos;
}

std::vector<Str> PatternsIn(const Str& text) { return TmsUtils::String::Split(text, L";", true, true); }

// Reads a filter such as "text|pattern|text|pattern||".
std::vector<TmsDisplay::FileKind> KindsIn(const Str& filter) {
    const std::vector<Str> parts = TmsUtils::String::Split(filter, L"|");
    std::vector<TmsDisplay::FileKind> kinds;
    // "Text|*.txt;*.md|All|*||" gives two kinds, the first with two patterns. An empty title ends
    // the list, and a last title without a pattern is left out.
    for (size_t i = 0; i + 1 < parts.size() && !parts[i].IsEmpty(); i += 2)
        kinds.push_back({parts[i], PatternsIn(parts[i + 1])});
    return kinds;
}

// Whether a name has an extension. In "Plan 1.2" and "J. Smith" the dot is part of the name.
bool HasExtension(const std::wstring& path, const std::wstring& usual) {
    // Searches the name alone, because a folder such as "v1.2/" may contain a dot, too.
    const size_t dot = SplitPath(path).second.rfind(L'.');
    if (dot == std::wstring::npos) return false;
    const std::wstring last = SplitPath(path).second.substr(dot + 1);
    const auto isLetter = [](wchar_t c) { return (c >= L'a' && c <= L'z') || (c >= L'A' && c <= L'Z'); };
    const auto isPlain = [&](wchar_t c) { return isLetter(c) || (c >= L'0' && c <= L'9'); };
    // An ending counts if it is the usual one in any letter case, or if it consists of ASCII
    // letters and digits with at least one letter. "mp3" passes; "2" from "Plan 1.2" has no
    // letter, and " Smith" contains a space.
    return TmsKernel::CompareNoCase(last, usual) == 0 ||
           (std::ranges::any_of(last, isLetter) && std::ranges::all_of(last, isPlain));
}

// Adds the extension to a name that has none, unless a file with the given name exists, in any letter case.
std::wstring WithExtension(const std::wstring& path, const std::wstring& extension) {
    if (extension.empty() || HasExtension(path, extension) || TmsKernel::GetFileInfo(path)) return path;
    // "plan" becomes "plan.txt", and so does "plan.", which already has its dot.
    return path + (path.ends_with(L'.') ? L"" : L".") + extension;
}

bool MayReplace(const std::wstring& path, CWnd* parent) {
    using Type = TmsComponent::MessageType;
    // The letter case of the existing name may differ from the given one.
    const std::wstring existing = TmsKernel::FromUtf8(TmsKernel::NativePath(path));
    // The second button, No, is the default, so that Return pressed by habit does not replace the
    // file.
    return TmsComponent::MessageMgr::ShowMessageDialog(
               Str::FormatTexts(Resources::GetString(L"tmsfrmwk_file_replace").c_str(),
                                {SplitPath(existing).second}),
               Resources::GetString(L"tmsfrmwk_file_save_as"), {},
               Type::YesNo | Type::Warning | Type::SecondIsDefault, parent) == IDYES;
}

// The program's own file dialog, for desktops that have none. It shows a folder, the name of the file, and
// which kinds of files are listed.
class Chooser final : public WPlainDialog {
public:
    // Folder, name and patterns are copied because they change while the user browses. The request
    // itself is only referred to and must outlive the dialog.
    explicit Chooser(const FileRequest& request)
        : WPlainDialog(IDD_AFX_RESIZABLE, request.parent),
          request(request),
          folder(request.folder),
          fileName(request.name),
          patterns(request.patterns) {}

    // Set by OnOK just before the dialog closes, so it is valid only if DoModal returned IDOK.
    std::wstring path;

private:
    static constexpr UINT ListId = 100, NameId = 101, KindId = 102, NewFolderId = 103;

    const AFX_MSGMAP* GetMessageMap() const override {
        static const AFX_MSGMAP map(WPlainDialog::GetMessageMap(),
                                    {On<WM_SIZE, &Chooser::OnSize>(), On<WM_NOTIFY, &Chooser::OnListNotify>(),
                                     OnControl<CBN_SELCHANGE, KindId, &Chooser::OnKind>(),
                                     OnCommandId<NewFolderId, &Chooser::OnNewFolder>()});
        return &map;
    }

    BOOL OnInitDialog() override {
        SetWindowText(request.title.c_str());
        // The controls are created without a size; OnSize places them once SetContentSize has
        // sized the dialog.
        const RECT none;
        statusLine.Create(nullptr, WS_VISIBLE | SS_NOPREFIX | SS_CENTERIMAGE, none, this);
        newFolder.Create(Resources::GetString(L"tmsfrmwk_file_new_folder").c_str(), WS_VISIBLE | WS_TABSTOP,
                         none, this, NewFolderId);
        list.Create(WS_VISIBLE | WS_TABSTOP | WS_BORDER | LVS_REPORT | LVS_SINGLESEL | LVS_SHOWSELALWAYS |
                        LVS_NOCOLUMNHEADER,
                    none, this, ListId);
        list.InsertColumn(0, L"", LVCFMT_LEFT);
        name.Create(WS_VISIBLE | WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, none, this, NameId);
        kindList.Create(WS_VISIBLE | WS_TABSTOP | CBS_DROPDOWNLIST, none, this, KindId);
        for (const TmsDisplay::FileKind& each : request.kinds) kindList.AddString(each.title.c_str());
        kindList.SetCurSel(0);
        kindList.ShowWindow(request.kinds.empty() ? SW_HIDE : SW_SHOW);
        accept.Create(GetVerb().c_str(), WS_VISIBLE | WS_TABSTOP | BS_DEFPUSHBUTTON, none, this, IDOK);
        // Has to be created last: OnSize and OnScaleChanged take its window as the sign that all
        // controls exist.
        cancel.Create(Resources::GetString(kCancelText).c_str(), WS_VISIBLE | WS_TABSTOP, none, this,
                      IDCANCEL);
        // The fonts are set before the size, because OnSize shortens the status line to fit its
        // font.
        SetFonts();
        SetContentSize({Scaled(560), Scaled(390)});
        ShowFolder();
        name.SetWindowText(request.name.c_str());
        name.SetFocus();
        name.SetSel(0, -1);
        // The field has the focus already, and TRUE would let CDialog move it to the first tab
        // stop.
        return FALSE;
    }

    void SetFonts() {
        LOGFONTW record;
        GetObjectW(GetStockObject(DEFAULT_GUI_FONT), sizeof(record), &record);
        record.lfHeight = Scaled(record.lfHeight);
        CFont former;  // deleted only after all controls have the new font
        former.Attach(font.Detach());
        font.CreateFontIndirect(&record);
        for (CWnd* control :
             std::initializer_list<CWnd*>{&statusLine, &newFolder, &list, &name, &kindList, &accept, &cancel})
            control->SendMessage(WM_SETFONT, reinterpret_cast<WPARAM>(font.m_hObject), TRUE);
    }
    void OnScaleChanged(double) override {
        if (!cancel.m_hWnd) return;
        SetFonts();
        UpdateStatusLine();
        FitRows();
    }

    Str GetVerb() const {
        return Resources::GetString(request.open ? L"tmsfrmwk_file_open" : L"tmsfrmwk_file_save");
    }
    void ShowStatus(const wchar_t* text, const std::wstring& path) {
        ShowStatus(Str::FormatTexts(Resources::GetString(text).c_str(), {path}).ToStdString());
    }
    void ShowStatus(const std::wstring& text) {
        // The full text is kept, so that a wider window can show more of it again.
        statusText = text;
        UpdateStatusLine();
    }
    // If the text is too long, shortens it in the middle, so that the end of the path stays visible.
    void UpdateStatusLine() {
        CRect place;
        statusLine.GetClientRect(place);
        statusLine.SetWindowText(TmsDrawing::ShortenText(static_cast<HFONT>(font.m_hObject), statusText,
                                                         place.Width(), TmsDrawing::Ellipsis::InMiddle)
                                     .c_str());
    }
    // Rows are as wide as the list without its scroll bar.
    void FitRows() {
        CRect place;
        // Called only for its side effect: the list shows or hides its scroll bar, which changes the client
        // area.
        list.GetItemRect(0, place, LVIR_BOUNDS);
        list.GetClientRect(place);
        list.SendMessage(LVM_SETCOLUMNWIDTH, 0, place.Width());
    }

    void OnSize(UINT, int width, int height) {
        Default();
        if (!cancel.m_hWnd) return;
        // The same distances as in dialogs of UI documents.
        const int margin = Scaled(12), gap = Scaled(8), row = Scaled(24);
        // With a client area of 560 by 390 at scale 1, `right` is 548, `last` 354, `second` 322
        // and `top` 44. The list is then 536 wide and 270 high. With buttons 80 wide, they begin
        // at 380 and 468, and the list of kinds is 360 wide, which leaves a gap of 8 before the
        // first button.
        const int longer = Scaled(128), right = width - margin, last = height - margin - row;
        const int second = last - gap - row, top = margin + row + gap;
        // Includes the text that the accept button has while a folder is being named, so the
        // buttons need not move when that text changes.
        const int button = std::max({Scaled(80), GetButtonWidth(GetVerb()),
                                     GetButtonWidth(Resources::GetString(kCancelText)),
                                     GetButtonWidth(Resources::GetString(L"tmsfrmwk_file_create"))});
        // In a very small window the difference becomes negative, so the width is held at 0 or
        // more.
        statusLine.MoveWindow(margin, margin, std::max(right - longer - gap - margin, 0), row);
        newFolder.MoveWindow(right - longer, margin, longer, row);
        list.MoveWindow(margin, top, right - margin, std::max(second - gap - top, 0));
        name.MoveWindow(margin, second, right - margin, row);
        kindList.MoveWindow(margin, last, std::max(right - 2 * (button + gap) - margin, 0), row);
        accept.MoveWindow(right - 2 * button - gap, last, button, row);
        cancel.MoveWindow(right - button, last, button, row);
        UpdateStatusLine();
        FitRows();
    }

    void ShowFolder() {
        ShowStatus(folder);
        std::vector<TmsKernel::FolderEntry> entries = TmsKernel::ListFolder(folder, L"*");
        std::erase_if(entries, [this](const TmsKernel::FolderEntry& entry) {
            // Hides names that begin with a dot, except the way up. Folders are listed whatever
            // the patterns are, since the user must be able to walk through them; without
            // patterns, all other files are listed.
            return (entry.name.front() == L'.' && entry.name != L"..") ||
                   (!entry.isFolder && !patterns.empty() &&
                    std::ranges::none_of(patterns, [&](const Str& pattern) {
                        return TmsKernel::MatchesPattern(entry.name, pattern.AsView());
                    }));
        });
        std::ranges::sort(entries, [](const TmsKernel::FolderEntry& a, const TmsKernel::FolderEntry& b) {
            // Folders come before files, and within each group the letter case does not matter.
            return a.isFolder != b.isFolder ? a.isFolder : TmsKernel::CompareNoCase(a.name, b.name) < 0;
        });
        list.DeleteAllItems();
        shown.clear();
        for (const TmsKernel::FolderEntry& entry : entries) {
            // `shown` gets one entry per row, in the order of the rows, because OnListNotify uses
            // the row as its index.
            shown.push_back(entry.isFolder ? entry.name + L"/" : entry.name);
            LVITEMW item;
            item.mask = LVIF_TEXT;
            item.iItem = static_cast<int>(shown.size()) - 1;
            item.pszText = shown.back().data();
            list.InsertItem(&item);
        }
        FitRows();
    }

    void OnKind() {
        const int row = kindList.GetCurSel();
        if (row < 0) return;
        // The row is also the index in the request, because the box was filled in that order and
        // has no CBS_SORT style.
        patterns = request.kinds[static_cast<size_t>(row)].patterns;
        ShowFolder();
    }

    // Remembers the text of the field as the name of the file, unless it is a path. The names of folders in
    // the list end with "/", so they count as paths and are not remembered.
    void RememberFileName() {
        const std::wstring text = name.GetWindowText();
        if (TmsKernel::FindLastSeparator(text) == std::wstring::npos && text != L"..") fileName = text;
    }
    void OnNewFolder() {
        // A second press would remember the new folder's name as the name of the file.
        if (isNamingFolder) return;
        isNamingFolder = true;
        // Must come before the field is overwritten, since EndNamingFolder puts the remembered
        // name back.
        RememberFileName();
        ShowStatus(L"tmsfrmwk_file_name_folder", folder);
        accept.SetWindowText(Resources::GetString(L"tmsfrmwk_file_create").c_str());
        name.SetWindowText(Resources::GetString(L"tmsfrmwk_file_new_folder_name").c_str());
        name.SetFocus();
        name.SetSel(0, -1);
    }
    void EndNamingFolder() {
        isNamingFolder = false;
        accept.SetWindowText(GetVerb().c_str());
        ShowFolder();
        name.SetWindowText(fileName.c_str());
        name.SetFocus();
        name.SetSel(0, -1);
    }
    void CreateNamedFolder(const std::wstring& text) {
        const std::wstring fresh = FullPath(folder + text);
        // If the name is taken or the folder cannot be made, the dialog stays in this mode, so the
        // user can try another name.
        if (TmsKernel::GetFileInfo(fresh) || !TmsKernel::CreateFolders(fresh))
            return ShowStatus(L"tmsfrmwk_file_not_made", fresh);
        folder = fresh + L"/";
        EndNamingFolder();
    }

    void OnCancel() override {
        // The first cancel only ends the naming of a folder and brings the file's name back; the
        // next one closes the dialog.
        if (isNamingFolder) return EndNamingFolder();
        CDialog::OnCancel();
    }

    LRESULT OnListNotify(WPARAM, LPARAM lParam) {
        const NMHDR& header = *reinterpret_cast<const NMHDR*>(lParam);
        if (header.hwndFrom != list.m_hWnd) return Default();
        const int row = list.GetNextItem(-1, LVNI_SELECTED);
        // The field holds the name of the new folder now, so a click in the list must not
        // overwrite it.
        if (isNamingFolder) return 0;
        if (row >= 0 && header.code == LVN_ITEMCHANGED) {
            // If the user types "report" and then selects "docs/", "report" is kept. When saving,
            // OpenFolder writes it into the field again.
            RememberFileName();
            name.SetWindowText(shown[static_cast<size_t>(row)].c_str());
        }
        // OnOK reads the field, which received the name of the row when the row was selected.
        if (row >= 0 && (header.code == NM_DBLCLK || header.code == NM_RETURN)) OnOK();
        // Backspace opens the folder above: from "/a/b/", the path "/a/b/.." leads to "/a", and
        // OpenFolder adds the separator.
        if (header.code == LVN_KEYDOWN && reinterpret_cast<const NMLVKEYDOWN*>(lParam)->wVKey == VK_BACK)
            OpenFolder(FullPath(folder + L".."));
        return 0;
    }

    void OpenFolder(const std::wstring& next) {
        folder = next;
        // `next` must not be empty, because its last character is read.
        if (!TmsKernel::IsSeparator(folder.back())) folder += L'/';
        ShowFolder();
        // A file to open was in the former folder, so its name is dropped. A file to save keeps
        // its name in the new folder.
        if (request.open) fileName.clear();
        name.SetWindowText(fileName.c_str());
        name.SetSel(0, -1);
    }

    // Reads the field as the name of a new folder, a pattern, a folder or a file, in this order.
    // Only a file closes the dialog; the other cases change what it shows.
    void OnOK() override {
        std::wstring text = name.GetWindowText();
        // The tests below read the first character, so an empty field must end here.
        if (text.empty()) return;
        if (isNamingFolder) return CreateNamedFolder(text);
        if (IsPattern(text, request.open)) {
            // Typing "*.txt" filters the list until another pattern is entered or another kind is
            // selected.
            patterns = PatternsIn(text);
            return ShowFolder();
        }
        const bool absolute = TmsKernel::IsSeparator(text.front());
        // A relative text starts from the folder on display, not from the current directory of the
        // program. In "/a/b/", "../c.txt" means the file c.txt in "/a".
        const std::wstring given = FullPath(absolute ? text : folder + text);
        if (const auto info = TmsKernel::GetFileInfo(given); info && info->isFolder) {
            RememberFileName();  // the user may have meant a file of this name, not the folder
            return OpenFolder(given);
        }

        // Added only after the test for a folder, so that "docs" opens a folder of this name
        // instead of becoming "docs.txt".
        const std::wstring chosen = WithExtension(given, request.extension);
        const bool exists = TmsKernel::GetFileInfo(chosen).has_value();
        const auto target = TmsKernel::GetFileInfo(SplitPath(chosen).first);
        // A file to open must exist, while a file to save needs only an existing folder. Otherwise
        // the status line tells the user, and the dialog stays open.
        if ((request.open && !exists) || !target || !target->isFolder)
            return ShowStatus(L"tmsfrmwk_file_missing", chosen);
        const bool confirms = !request.open && request.flags & OFN_OVERWRITEPROMPT;
        // After a No the dialog stays open with the name in the field.
        if (exists && confirms && !MayReplace(chosen, this)) return;
        path = chosen;
        CDialog::OnOK();
    }

    const FileRequest& request;
    // While true, the name field and the accept button serve the new folder instead of the file.
    bool isNamingFolder = false;
    std::wstring folder;
    std::wstring fileName;    // kept while the field shows the name of a folder
    std::wstring statusText;  // the full text of the line above the list
    // If empty, files of every name are listed.
    std::vector<Str> patterns;
    std::vector<std::wstring> shown;
    CFont font;
    CStatic statusLine;
    CListCtrl list;
    CEdit name;
    CComboBox kindList;
    CButton newFolder, accept, cancel;
};

void ApplyPath(const std::wstring& path, FileRequest& request) {
    std::tie(request.folder, request.name) = SplitPath(path);
    // If the folder of the path is gone, the latest folder takes its place, and if that does not
    // exist either, the next line uses the current directory. The name is kept in each case.
    if (!TmsKernel::GetFileInfo(request.folder)) request.folder = LatestFolder();
    request.folder = FullPath(TmsKernel::GetFileInfo(request.folder) ? request.folder : L".");
    if (!TmsKernel::IsSeparator(request.folder.back())) request.folder += L'/';
    if (IsPattern(request.name, request.open)) request.patterns = PatternsIn(std::exchange(request.name, {}));
}

std::wstring AskOwnDialog(const FileRequest& request) {
    Chooser chooser(request);
    return chooser.DoModal() == IDOK ? chooser.path : std::wstring();
}

// The request is taken by value, because each round may change its folder, name and patterns.
std::wstring AskForFile(FileRequest request) {
    for (;;) {
        // The desktop's dialog asks before it replaces a file, so it must know the complete name.
        if (!request.open && !request.name.empty())
            request.name = SplitPath(WithExtension(request.folder + request.name, request.extension)).second;
        const std::optional<std::wstring> chosen = AskDesktopDialog(request);
        if (!chosen) return AskOwnDialog(request);
        // The empty text of a cancelled dialog must stay empty; with an extension added it would
        // look like a chosen file.
        const std::wstring path =
            request.open || chosen->empty() ? *chosen : WithExtension(*chosen, request.extension);
        // The desktop's dialog has asked the user whether to replace a file, but only if a file with exactly
        // the chosen name exists. `path` may be another existing file, because an extension was added or the
        // letter case differs. Then MayReplace asks the user.
        const bool isConfirmed = request.open || TmsKernel::NativePath(path) == TmsKernel::ToUtf8(*chosen);
        if (isConfirmed || !TmsKernel::GetFileInfo(path) || MayReplace(path, request.parent)) return path;
        // The user refused to replace the file, so the next round begins with the refused folder
        // and name.
        ApplyPath(path, request);
    }
}

}  // namespace

// Null texts are stored as empty ones. An empty default extension means that none is added to a
// name.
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
    bool opensDialog = !IDisplay::Get().IsHeadless();
    // A queued answer has priority, with or without a screen. An empty one stands for a cancelled
    // dialog.
    if (!Answers().empty()) {
        answer = std::move(Answers().front());
        Answers().pop_front();
        opensDialog = answer == L"?";  // for tests of the dialog itself
    }
    if (opensDialog) {
        FileRequest request{
            {.open = open != FALSE, .kinds = KindsIn(filter)}, flags, defaultExtension, {}, parent};
        request.title =
            Resources::GetString(open ? L"tmsfrmwk_file_open" : L"tmsfrmwk_file_save_as").ToStdString();
        // Must come before ApplyPath, which replaces these patterns if the path ends with one.
        if (!request.kinds.empty()) request.patterns = request.kinds.front().patterns;
        ApplyPath(path, request);
        // The answer is empty here if nothing was queued. With "?" it is not, and the program's
        // own dialog opens without trying the desktop's.
        answer = answer.empty() ? AskForFile(std::move(request)) : AskOwnDialog(request);
    } else
        TmsPlatform::WriteToStandardError(L"The program asked for a file [" +
                                          (answer.empty() ? L"none" : answer) + L"]");
    // Returns before the path and the latest folder change, so a cancelled dialog leaves both as
    // they were.
    if (answer.empty()) return IDCANCEL;
    path = FullPath(answer);
    LatestFolder() = SplitPath(path).first;
    return IDOK;
}

std::wstring CFileDialog::GetFileName() const { return SplitPath(path).second; }

std::wstring CFileDialog::GetFileExt() const {
    const std::wstring name = GetFileName();
    // Takes whatever follows the last dot: "a.tar.gz" gives "gz" and, unlike in HasExtension,
    // "Plan 1.2" gives "2".
    const size_t dot = name.rfind(L'.');
    return dot == std::wstring::npos ? std::wstring() : name.substr(dot + 1);
}

// Each DoModal takes one answer, the oldest first, whichever CFileDialog it is called on.
void CFileDialog::QueueAnswer(std::wstring path) { Answers().push_back(std::move(path)); }
