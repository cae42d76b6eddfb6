/*
 * Joins a drawing to its view, its data context and its data source. The constructor wires the
 * callbacks: a change of the drawing goes to the view first and then to Documents, while a change
 * of the visible area updates the data source and then Documents. The document has no place in the
 * user interface until Show stores a viewId, on which Hide, Activate and IsShown depend.
 */
#include "demo/Document.h"

#include "core/IFrameWrkMgr.h"
#include "demo/Documents.h"
#include "demo/DrawingDS.h"
#include "frames/FrameWindow.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/Guid.h"
#include "platform/display.h"
#include "platform/windows/desktop.h"

Document::Document(IDataContext* parent, ToolSettings& tools, const Str& newTitle)
    : newTitle(newTitle),
      context(parent->CreateChildDataContext(newTitle.c_str(), L"view,sdiView")),
      view(drawing, tools, context),
      source(DrawingDS::CreateDataSourceInstance(context->GetDataSourceProvider())) {
    // The source keeps a pointer to this document until the destructor clears it.
    source->SetDocument(this);
    context->AddDataSource(source);
    view.onDragOver = [](const TmsClip::DataPtr& data) { return Documents::GetDropEffect(data); };
    view.onDrop = [](const TmsClip::DataPtr& data) { return Documents::Get().OpenDropped(data); };
    view.onVisibleAreaChanged = [this] {
        source->UpdateListeners(L"Across,AcrossHeld,AcrossSeen,AcrossRange,Down,DownHeld,DownSeen,DownRange");
        Documents::Get().OnVisibleAreaChanged(*this);
    };
    drawing.onChange = [this](const SkRect& changed) {
        view.OnDrawingChanged(changed);
        Documents::Get().OnChanged(*this);
    };
}

// The source loses its pointer first, the view ends while its context still exists, and the
// context goes last.
Document::~Document() {
    source->SetDocument(nullptr);
    view.Destroy();
    IDataContext::Destroy(context);
}

TmsStringT<wchar_t> Document::GetTitle() const {
    return drawing.GetPath().IsEmpty() ? newTitle : drawing.GetName();
}

bool Document::CanSave() {
    if (drawing.IsModified() || drawing.GetPath().IsEmpty()) return true;
    constexpr uint64_t pause = 1000;  // milliseconds
    // After the file was found, the next look waits: calls at 5000 and 5400 look once, one at 6000
    // looks again. While the file is missing, each call looks.
    if (const uint64_t now = IDisplay::Get().GetTime(); wasFileMissing || now - lastFileCheck >= pause) {
        wasFileMissing = drawing.IsFileMissing();
        lastFileCheck = now;
    }
    return wasFileMissing;
}

bool Document::Show(const TmsStringT<wchar_t>& host) {
    IUserInterfaceMgr* uiManager = context->GetUIMgr();
    // Where the drawing's own frame opens in single-document mode: below the main frame, which then contains
    // only a menu and a status bar.
    CRect place;
    if (uiManager->IsSDIMode()) {
        GetFrameworkManager()->GetFrameWnd()->GetWindowRect(&place);
        // With captions 20 pixels high and a main frame 1200 wide, the frame opens 100 lower and
        // measures 1200 by 600.
        place = CRect(place.TopLeft() + CPoint(0, 5 * GetSystemMetrics(SM_CYCAPTION)),
                      CSize(place.Width(), place.Width() / 2));
    }
    viewId = uiManager->ShowView(WCmnUI_Guid(L"demo-drawing"), context,
                                 uiManager->IsSDIMode() ? TmsStringT<wchar_t>() : host, 0,
                                 uiManager->IsSDIMode() ? &place : nullptr, WFrameWindow::NoHolder());
    return !viewId.IsEmpty();
}
void Document::Hide() { context->GetUIMgr()->DestroyFrame(viewId, context); }
void Document::Activate() { context->GetUIMgr()->ActivateView(WCmnUI_Guid(viewId), nullptr); }
void Document::LoadCopy(const Str& file) {
    drawing.Load(file);
    // Takes the name while the drawing still has its file, because GetTitle needs newTitle
    // afterwards.
    newTitle = drawing.GetName();
    drawing.ForgetFile();
}
bool Document::IsShown() const {
    return !viewId.IsEmpty() && context->GetUIMgr()->IsFrameOpen(viewId, context);
}
void Document::Refresh() { source->UpdateListeners(L"Title,FilePath,Modified"); }
