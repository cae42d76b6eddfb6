/*
 * Keeps the list of open drawings and applies the program's events and commands to them. Open adds
 * a document to the list, and a closed one stays there until a queued task removes it. Before the
 * program closes, the user is asked about unsaved drawings and the list of files is stored;
 * shutting down then hides and destroys the documents. The active document is found by looking up
 * the active data context in the list, and changes to it are passed on to the data sources of the
 * user interface.
 */
#include "demo/Documents.h"

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <utility>

#include "binding/ActiveViewDataContextDS.h"
#include "core/AppEventBroadcaster.h"
#include "core/AppFramework.h"
#include "core/IFrameWrkMgr.h"
#include "core/IRecentFilesList.h"
#include "core/PrefObject.h"
#include "datasources/AboutBoxDS.h"
#include "datasources/DialogDataContext.h"
#include "datasources/MessageBoxW.h"
#include "demo/Commands.h"
#include "demo/DemoDS.h"
#include "demo/Document.h"
#include "demo/ObjectsDS.h"
#include "demo/Texts.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/IUIItem.h"
#include "items/UIItemCmdUpdate.h"
#include "items/UIItemContainer.h"
#include "platform/clipboard.h"
#include "platform/kernel/text.h"
#include "platform/mfc/file-dialog.h"
#include "platform/utils/services.h"

namespace {

using Str = TmsStringT<wchar_t>;
using Framework::MessageBoxW;

// Zooming out uses the inverse, 0.8, so the factors of one step in and one step out cancel: 1.25 *
// 0.8 = 1.
constexpr double zoomStep = 1.25;

Documents* instance = nullptr;
CAppPrefObject<int> darkColors(L"Display", L"DarkColors", -1);     // -1: follows the desktop
CAppPrefObject<Str> openFiles(L"Documents", L"OpenFiles", Str());  // entries made by ToEntry
CAppPrefObject<Str> frontFile(L"Documents", L"FrontFile", Str());
CAppPrefObject<int> sampleShown(L"Documents", L"SampleShown", 0);
CAppPrefObject<int> lockToolbars(L"Framework", L"LockToolbars", 0);

IDataContext* GetRoot() {
    ICmnUI_FrameWrkMgr* manager = GetFrameworkManager();
    return manager ? manager->GetDataContext() : nullptr;
}

// The entries of `openFiles` are separated by "|". In file names, this character is written as "%7C".
Str ToEntry(Str file) { return file.Replace(L"%", L"%25").Replace(L"|", L"%7C") + L"|"; }
// Undoes the steps of ToEntry in reverse order. The name "a%7Cb" is stored as "a%257Cb" and comes
// back unchanged; if "%25" were replaced first, the result would be "a|b".
Str FromEntry(Str entry) { return entry.Replace(L"%7C", L"|").Replace(L"%25", L"%"); }

// Resolves links and "..", so that a file always has the same path.
Str GetRealPath(const Str& file) {
    std::error_code error;
    // The file need not exist, so this also works for the target of a first save. On failure the
    // result is empty, and the path is used as it was given.
    const std::filesystem::path real =
        std::filesystem::weakly_canonical(TmsKernel::NativePath(file.AsView()), error);
    return real.empty() ? file : Str(TmsPlatform::FromUtf8(real.string()));
}

void ShowWarning(const Str& why, const wchar_t* what) {
    MessageBoxW::Show(why.c_str(), Translated(what).c_str(), MessageBoxW::Warning);
}

void ShowAbout() {
    DialogDataContext<WAboutBoxDS> context(GetRoot(), L"About");
    context.GetSource()->ShowAboutBoxDialog({.title = L"Demo",
                                             .version = L"1.0",
                                             .splashImage = L"guid://demo-splash",
                                             .buildInfo = Translated(L"demo-description")});
}

void NotifySelectionListeners() {
    if (auto* source = Framework::FindDataSource<DemoDS>(GetRoot())) source->OnSelectionChanged();
    if (auto* source = Framework::FindDataSource<ObjectsDS>(GetRoot())) source->OnDrawingChanged();
}

std::vector<std::wstring> FindDrawings(const TmsClip::DataPtr& data) {
    std::vector<std::wstring> files = data.Files();
    // The extension has 8 characters with its dot. "Plan.DRAWING" is kept, while
    // "plan.drawing.bak" is dropped, because it ends in "wing.bak".
    std::erase_if(files, [](const Str& file) { return !EqualsNoCase(file.Right(8), L".drawing"); });
    return files;
}

}  // namespace

Documents::Documents(int countAtStart) : countAtStart(countAtStart) { instance = this; }
Documents::~Documents() { instance = nullptr; }
// Needs a living Documents object: the pointer is null before the constructor and after the
// destructor.
Documents& Documents::Get() { return *instance; }

// Opening and closing

void Documents::InitEventMap() {
    if (!BeginEventMap()) return;
    Listen<&Documents::OnStarted>(L"OnAppStartupFinished", this);
    Listen<&Documents::OnShuttingDown>(L"AppShuttingDown", this);
    Listen<&Documents::OpenFile>(L"OpenRecentFile", this);
    Listen<&Documents::OpenFirst>(L"OpenWelcomeScreen", this);
    Listen<&Documents::OnHelp>(L"OnHelp", this);
    Listen<&Documents::OnThemeChange>(L"OnThemeChange", this);
    Listen<&Documents::ShowOptions>(L"OnOptions", this);
    Listen<&Documents::ShowOptions>(L"GoToOptionsCustomizeCommandPage", this);
}

void Documents::OnStarted() {
    if (darkColors >= 0) Glazier::Schemes().Select(darkColors != 0);
    OnColorsChanged();
    lockToolbars = 0;  // so that the user can move the bars
    // Registered before any file opens, and unregistered with the same delegate and name in
    // OnShuttingDown.
    if (auto* active = Framework::FindDataSource<ActiveViewDataContextDS>(GetRoot()))
        active->Register(TmsUtils::MakeDelegate<&Documents::OnActiveViewChanged>(this),
                         L"ActiveViewDataContext");
    if (reopensFormerFiles) {
        const Str front = frontFile;  // a copy, because each file that opens becomes the front one
        for (const Str& file : TmsUtils::String::Split(openFiles, L"|"))
            if (!file.IsEmpty()) Open(FromEntry(file));
        // If the former front file could not be opened again, nothing is activated here.
        if (Document* const former = FindByFile(front)) former->Activate();
    }
    // OpenSample sets sampleShown, so the sample is offered once, and only if no former file was
    // opened.
    if (offersSample && !sampleShown && documents.empty()) OpenSample();
    // Fills up with new drawings: with countAtStart 3 and one reopened file, two are added. The
    // loop counts attempts, not documents, so it also ends if Open fails.
    for (int count = static_cast<int>(documents.size()); count < countAtStart; ++count) Open(Str());
}

void Documents::OnShuttingDown() {
    // Stops listening before the views close. Otherwise hiding them could lead to SaveOpenFiles,
    // which empties frontFile once no view is active.
    if (auto* active = Framework::FindDataSource<ActiveViewDataContextDS>(GetRoot()))
        active->UnRegister(TmsUtils::MakeDelegate<&Documents::OnActiveViewChanged>(this),
                           L"ActiveViewDataContext");
    for (const auto& document : documents) document->Hide();
    // The list is already empty while the documents are destroyed, so a callback that searches it
    // then cannot find one of them.
    std::exchange(documents, {}).clear();
    removal.reset();  // otherwise the task would save an empty list of open files
}

// Returns null if the drawing could not be opened or shown. An empty path makes a new drawing, and
// a file that is already open is activated instead of being loaded twice.
Document* Documents::Open(const Str& path, const Str& host) {
    if (opensNoDrawings) return nullptr;
    const Str file = GetRealPath(path);
    if (Document* const open = FindByFile(file)) return open->Activate(), open;
    // Works on a copy, so that opening a file uses up no number. If lastNumber is 2 and the title
    // with 3 is taken, a new drawing gets 4, and lastNumber becomes 4.
    int number = lastNumber;
    Str title;
    const auto isThis = [&](const auto& each) { return each->GetTitle() == title; };
    do title = Translated(L"demo-new-drawing", {Str(std::to_wstring(++number))});
    while (std::ranges::any_of(documents, isThis));  // an open file may have the same title
    auto opened = std::make_unique<Document>(GetRoot(), tools, title);
    if (file.IsEmpty()) {
        lastNumber = number;
    } else {
        try {
            // The document is not in the list yet, so after an error it is simply destroyed on
            // return.
            opened->GetDrawing().Load(file);
        } catch (const Str& why) {
            ShowWarning(why, L"demo-not-opened");
            return nullptr;
        }
        GetFrameworkManager()->GetRecentFileList()->AddFile(file);
    }
    // Joins the list before it is shown, because GetActive searches the list when the new view
    // becomes active. The pointer stays valid when the list grows, since the list holds unique
    // pointers. A document that cannot be shown is taken out again.
    Document* document = documents.emplace_back(std::move(opened)).get();
    if (!document->Show(host)) return documents.pop_back(), nullptr;
    IAppEventBroadcaster::GetInstance().NotifyListeners(L"NewWindowCreated");
    document->GetView().Focus();
    return document;
}
void Documents::OpenFile(Str file) { Open(file); }

DWORD Documents::GetDropEffect(const TmsClip::DataPtr& data) {
    return FindDrawings(data).empty() ? DROPEFFECT_NONE : DROPEFFECT_COPY;
}
// Opens the files after the drag has ended. Otherwise the other program would wait while a message about a
// damaged file is shown.
DWORD Documents::OpenDropped(const TmsClip::DataPtr& data) {
    // The task owns a copy of the paths, so it does not need the dropped data when it runs.
    const auto open = [this, files = FindDrawings(data)] {
        for (const std::wstring& file : files) Open(Str(file));
    };
    opening = GetRoot()->GetUIMgr()->QueueUITask(std::function<void()>(open));
    return GetDropEffect(data);
}

void Documents::OpenFirst() {
    if (documents.empty()) Open(Str());
}

void Documents::OpenSample() {
    // Set before loading, so that a sample that cannot be opened is not offered again at the next
    // start.
    sampleShown = 1;
    Document* const sample = Open(Str());
    if (!sample) return;
    try {
        // If this throws, the new drawing stays open with its numbered title.
        sample->LoadCopy(INIGetAppDir() + L"Resources/Harbour.drawing");
        lastNumber = 0;  // the next new drawing is the first one with a number in its title
    } catch (const Str& why) {
        ShowWarning(why, L"demo-not-opened");
    }
}

void Documents::ShowHelp() {
    MessageBoxW::Show(Translated(L"demo-help-text").c_str(), Translated(L"demo-help-title").c_str(),
                      MessageBoxW::Information);
}

void Documents::ShowOptions() { GetRoot()->GetUIMgr()->ShowDialog(WCmnUI_Guid(L"demo-options"), GetRoot()); }

// Returns true if nothing would be lost, or if the user has saved the drawing or given up its
// changes. Drawing is ended first, so that NeedsSaving judges the final state.
bool Documents::MayClose(Document& document) {
    document.GetView().Finish();
    if (!document.NeedsSaving()) return true;
    const Document* const active = GetActive();
    // Remembers the context instead of the document, which may be removed from the list while the
    // message box is open. Find then returns null. It also does so for a null context, when there
    // is nothing to return to.
    IDataContext* const shown = active && active != &document ? active->GetContext() : nullptr;
    const HWND focus = GetFocus();
    // Activating the active drawing again would take the focus from a field.
    if (&document != active) document.Activate();
    const wchar_t* const why =
        document.GetDrawing().IsFileMissing() ? L"demo-file-gone" : L"demo-unsaved-loss";
    const Str loss = Translated(why, {document.GetTitle()});
    const int answer = MessageBoxW::Show(loss.c_str(), Translated(L"demo-unsaved").c_str(),
                                         MessageBoxW::YesNoCancel | MessageBoxW::Question);
    // The mark keeps later calls from asking about this drawing again. MayCloseAll takes it back
    // if the program stays open.
    if (answer == IDNO) document.SetDiscarded(true);
    // After Yes, the drawing may close only if it was really saved: cancelling the file dialog
    // keeps it open. Cancel refuses as well.
    const bool mayClose = answer == IDNO || (answer == IDYES && Save(document));
    if (Document* const former = Find(shown)) {
        former->Activate();
        SetFocus(focus);  // otherwise the drawing would take the focus from a field in a panel
    }
    return mayClose;
}

bool Documents::MayCloseAll(bool) {
    if (AskBeforeClosingAll()) return true;
    // Since the program stays open, the next attempt to close it must ask about each unsaved drawing again.
    for (const auto& document : documents) document->SetDiscarded(false);
    return false;
}
bool Documents::AskBeforeClosingAll() {
    // Uses an index, because a queued command may open another drawing while a message box is shown.
    for (size_t i = 0; i < documents.size(); ++i)
        if (!MayClose(*documents[i])) return false;
    // Reached only after each drawing may close, and while the views still exist, so that the
    // active one can be stored as frontFile.
    SaveOpenFiles();
    // If the configuration cannot be saved, the user decides: OK closes the program anyway.
    if (GetFrameworkManager()->SaveUserConfig()) return true;
    return MessageBoxW::Show(Translated(L"demo-unsaved-windows-reason").c_str(),
                             Translated(L"demo-unsaved-windows").c_str(),
                             MessageBoxW::OkCancel | MessageBoxW::Warning) == IDOK;
}

void Documents::SaveOpenFiles() const {
    if (opensNoDrawings || !reopensFormerFiles) return;  // keeps the list of open files that was saved before
    Str files;
    for (const auto& document : documents)
        if (const Str& path = document->GetDrawing().GetPath(); !path.IsEmpty()) files += ToEntry(path);
    openFiles = files;
    Document* const active = GetActive();
    // A new drawing has no path and is missing from openFiles. If it is the active one, frontFile
    // becomes empty, and no file is brought to the front at the next start.
    frontFile = active ? active->GetDrawing().GetPath() : Str();
}

// Removes the document later, and only if it is still closed then. When the user drags a document to another
// window or group of tabs, the document closes, and then opens again there.
void Documents::OnClosed(Document&) {
    // One queued task is enough for all documents that close before it runs.
    if (removal) return;
    removal = GetRoot()->GetUIMgr()->QueueUITask(std::function<void()>([this] { RemoveClosed(); }));
}
void Documents::RemoveClosed() {
    // Reset first, so that a document that closes during the removal can queue another task.
    removal.reset();
    // Removes the closed documents from the list before destroying them. Otherwise, windows that close with a
    // document could find this document in the list while it is being destroyed.
    const auto firstClosed = std::stable_partition(documents.begin(), documents.end(),
                                                   [](const auto& document) { return document->IsShown(); });
    // Owns the closed documents until the end of the function. OnActiveViewChanged thus runs with
    // the shortened list before they are destroyed.
    const std::vector<std::unique_ptr<Document>> closed(std::make_move_iterator(firstClosed),
                                                        std::make_move_iterator(documents.end()));
    documents.erase(firstClosed, documents.end());
    OnActiveViewChanged();
}

Document* Documents::Find(IDataContext* context) const {
    const auto found = std::find_if(documents.begin(), documents.end(),
                                    [&](const auto& document) { return document->GetContext() == context; });
    return found == documents.end() ? nullptr : found->get();
}
// Compares paths exactly, including letter case, so a path from outside must pass through
// GetRealPath first. An empty path finds nothing, although new drawings have an empty path too.
Document* Documents::FindByFile(const Str& file) const {
    const auto found = std::ranges::find_if(
        documents, [&](const auto& document) { return document->GetDrawing().GetPath() == file; });
    return file.IsEmpty() || found == documents.end() ? nullptr : found->get();
}
// Null if no view is active or if the active context belongs to no document in the list.
Document* Documents::GetActive() const {
    auto* active = Framework::FindDataSource<ActiveViewDataContextDS>(GetRoot());
    return active ? Find(active->GetActiveViewDataContext()) : nullptr;
}

void Documents::OnActiveViewChanged() {
    // Stored at each change of the active view, so the list is current even if the program does
    // not close in the regular way.
    SaveOpenFiles();
    const Document* const active = GetActive();
    // Ends drawing in all other views: a view in its own frame does not notice that another one has become
    // active.
    for (const auto& document : documents)
        if (document.get() != active) document->GetView().Finish();
    IAppEventBroadcaster::GetInstance().NotifyListeners(L"ActiveViewChange");
    NotifySelectionListeners();
    if (auto* source = Framework::FindDataSource<DemoDS>(GetRoot())) source->OnZoomChanged();
}
// The title is updated for each document that changes, but the selection listeners only hear of
// the active one, whose shapes they show.
void Documents::OnChanged(const Document& document) {
    const_cast<Document&>(document).Refresh();
    if (&document == GetActive()) NotifySelectionListeners();
}
void Documents::OnVisibleAreaChanged(const Document& document) {
    auto* source = Framework::FindDataSource<DemoDS>(GetRoot());
    if (source && &document == GetActive()) source->OnZoomChanged();
}

// Files

void Documents::AskForFile() {
    CFileDialog dialog(TRUE, L"drawing", nullptr, OFN_FILEMUSTEXIST, Translated(L"demo-file-kinds").c_str());
    if (dialog.DoModal() == IDOK) Open(dialog.GetPathName());
}
// Returns false after a warning if the file belongs to another open document or cannot be written.
// Saving to the document's own file is allowed.
bool Documents::Save(Document& document, const Str& path) {
    document.GetView().Finish();
    const Str file = GetRealPath(path);
    // Open and FindByFile count on a path belonging to one document at most; two documents with
    // one file would also overwrite each other's changes.
    if (const Document* const other = FindByFile(file); other && other != &document) {
        ShowWarning(Translated(L"demo-file-in-use", {file}), L"demo-not-saved");
        return false;
    }
    try {
        document.GetDrawing().Save(file);
    } catch (const Str& why) {
        ShowWarning(why, L"demo-not-saved");
        return false;
    }
    GetFrameworkManager()->GetRecentFileList()->AddFile(file);
    // The document may have a new path now, so the stored list must follow.
    SaveOpenFiles();
    return true;
}
bool Documents::Save(Document& document) {
    const Str file = document.GetDrawing().GetPath();
    // The path of a missing file may lead to another one, whose name only differs in letter case.
    const bool isOther = document.GetDrawing().IsFileMissing() && GetRealPath(file) != file;
    if (file.IsEmpty() || isOther) return SaveAs(document);
    // The file differs from what this drawing last loaded or saved. Yes replaces it, No asks for
    // another file, and Cancel gives up and returns false.
    if (document.GetDrawing().IsFileChanged()) {
        const int answer = MessageBoxW::Show(Translated(L"demo-file-changed", {file}).c_str(),
                                             Translated(L"demo-replace-changed").c_str(),
                                             MessageBoxW::YesNoCancel | MessageBoxW::Question);
        if (answer != IDYES) return answer == IDNO && SaveAs(document);
    }
    return Save(document, file);
}
bool Documents::SaveAs(Document& document) {
    const Str file = document.GetDrawing().GetPath();
    // Proposes the current path, or the title for a drawing that has no file yet.
    CFileDialog dialog(FALSE, L"drawing", (file.IsEmpty() ? document.GetTitle() : file).c_str(),
                       OFN_OVERWRITEPROMPT, Translated(L"demo-file-kinds").c_str());
    return dialog.DoModal() == IDOK && Save(document, dialog.GetPathName());
}

// Commands

const AFX_MSGMAP* Documents::GetMessageMap() const {
    // Built at the first call and chained to the map of the base class. The handlers are bound to
    // the ids from CommandNew to CommandAbout, so a new command needs an id in this range.
    static const AFX_MSGMAP map(CCmdTarget::GetMessageMap(),
                                {OnCommandIds<CommandNew, CommandAbout, &Documents::OnCommand>(),
                                 OnUpdateIds<CommandNew, CommandAbout, &Documents::OnUpdate>()});
    return &map;
}

// Returns the document whose state a command item shows. In single-document mode, a drawing in the item's
// frame takes precedence over the active drawing.
Document* Documents::FindFor(const CCmdUI& ui) const {
    // The cast gives null if the update does not come from such an item; the active document is
    // used then.
    const auto* const update = dynamic_cast<const WCmnUI_UIItemCmdUpdate*>(&ui);
    _ICmnUI_UIItem* const item = update ? update->GetItem() : nullptr;
    if (!item || !item->GetItemContainer() || !GetRoot()->GetUIMgr()->IsSDIMode()) return GetActive();
    Framework::PEHandle bar;
    item->GetItemContainer()->GetPlatformWindow(bar);
    // An item and a drawing belong together if their windows have the same top-level window.
    // Hidden views are passed over, and without a match the active document is used.
    const HWND frame = GetAncestor(bar.GetWindow(), GA_ROOT);
    const auto found = std::ranges::find_if(documents, [&](const auto& document) {
        const HWND view = document->GetView().GetWindow();
        return IsWindowVisible(view) && GetAncestor(view, GA_ROOT) == frame;
    });
    return found == documents.end() ? GetActive() : found->get();
}

void Documents::OnUpdate(CCmdUI* ui) {
    Document* const document = FindFor(*ui);
    const bool hasSelection = document && !document->GetDrawing().GetSelection().empty();
    switch (ui->m_nID) {
        case CommandNew:
        case CommandOpen:
        case CommandExit:
        case CommandHelp:
        case CommandAbout:
            // These commands concern the whole program and work without a drawing.
            return ui->Enable(TRUE);
        case CommandDarkScheme:
            return ui->Enable(TRUE), ui->SetCheck(Glazier::Schemes().IsDark());
        case CommandSave:
            return ui->Enable(document && document->CanSave());
        case CommandUndo:
            // Undo is also enabled while the user is drawing, even with nothing else to undo,
            // because OnCommand calls Finish before Undo.
            return ui->Enable(document &&
                              (document->GetDrawing().CanUndo() || document->GetView().IsDrawing()));
        case CommandRedo:
            return ui->Enable(document && document->GetDrawing().CanRedo());
        case CommandCopy:
            // Copying takes a picture from the view, so it needs shapes but no selection.
            return ui->Enable(document && !document->GetDrawing().GetShapes().empty());
        case CommandDelete:
        case CommandBringToFront:
        case CommandSendToBack:
            return ui->Enable(hasSelection);
        // The remaining commands, such as zooming or saving under another name, only need a
        // drawing.
        default:
            return ui->Enable(document != nullptr);
    }
}

void Documents::SetDarkColors(bool dark) {
    // Leaves the preference alone if nothing changes. With darkColors at -1 on a dark desktop,
    // SetDarkColors(true) keeps -1, so the program still follows the desktop.
    if (dark == Glazier::Schemes().IsDark()) return;
    Glazier::Schemes().Select(dark);
    darkColors = dark;
    OnColorsChanged();
}

void Documents::Preview(std::optional<OutlineStyle> style) {
    const Document* const active = GetActive();
    // The other views get an empty value, which ends a preview left in a view that is no longer
    // active.
    for (const auto& document : documents)
        document->GetView().Preview(document.get() == active ? style : std::nullopt);
}

void Documents::OnThemeChange(unsigned long long, long long) { OnColorsChanged(); }
void Documents::OnColorsChanged() {
    if (auto* source = Framework::FindDataSource<DemoDS>(GetRoot())) source->UpdateListeners(L"DarkColors");
    for (const auto& document : documents) document->GetView().OnSchemeChanged();
}

void Documents::OnCommand(UINT id) {
    // Called before the command runs, and also for commands that then find no active drawing.
    if (onCommand) onCommand(id);
    switch (id) {
        case CommandNew:
            Open(Str());
            return;
        case CommandOpen:
            AskForFile();
            return;
        case CommandExit:
            // Posted rather than sent, so that this handler returns before the frame starts to
            // close.
            GetFrameworkManager()->GetFrameWnd()->PostMessage(WM_CLOSE);
            return;
        case CommandHelp:
            ShowHelp();
            return;
        case CommandAbout:
            ShowAbout();
            return;
        case CommandDarkScheme:
            SetDarkColors(!Glazier::Schemes().IsDark());
            return;
        default:
            break;
    }
    Document* document = GetActive();
    if (!document) return;
    Drawing& drawing = document->GetDrawing();
    DrawingView& view = document->GetView();
    // Zooming does not interrupt a shape that is being drawn; other commands end the drawing
    // first. The test needs the ids of the zoom commands to stay next to each other, from
    // CommandZoomIn to CommandZoomAll.
    const bool onlyLooks = id >= CommandZoomIn && id <= CommandZoomAll;
    if (!onlyLooks) view.Finish();
    switch (id) {
        case CommandSave:
            Save(*document);
            break;
        case CommandSaveAs:
            SaveAs(*document);
            break;
        case CommandUndo:
            drawing.Undo();
            break;
        case CommandRedo:
            drawing.Redo();
            break;
        case CommandCopy:
            TmsClip::SetClipboardData(TmsClip::MimeDataView(view.GetPicture()));
            break;
        case CommandDelete:
            drawing.DeleteSelection();
            break;
        case CommandSelectAll:
            drawing.SelectAll();
            break;
        case CommandBringToFront:
            drawing.MoveSelectionTo(true);
            break;
        case CommandSendToBack:
            drawing.MoveSelectionTo(false);
            break;
        case CommandZoomIn:
            view.ZoomBy(zoomStep);
            break;
        case CommandZoomOut:
            view.ZoomBy(1 / zoomStep);
            break;
        case CommandZoomActual:
            // Sets the zoom itself, while ZoomBy multiplies the current one.
            view.ZoomTo(1);
            break;
        case CommandZoomAll:
            view.ZoomToFit();
            break;
    }
}
