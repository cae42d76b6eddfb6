#pragma once

#include "binding/IDataContext.h"
#include "demo/Drawing.h"
#include "demo/DrawingView.h"

class DrawingDS;

// An open drawing with its page.
class Document {
public:
    using Str = TmsStringT<wchar_t>;

    Document(IDataContext* parent, ToolSettings& tools, const Str& newTitle);
    ~Document();

    Drawing& GetDrawing() { return drawing; }
    DrawingView& GetView() { return view; }
    IDataContext* GetContext() const { return context; }
    Str GetTitle() const;
    // An empty `host` stands for the active one.
    bool Show(const TmsStringT<wchar_t>& host);
    void Hide();
    void Activate();
    bool IsShown() const;
    void Refresh();  // the title and the file that the page shows
    void SetDiscarded(bool newDiscarded) { discarded = newDiscarded; }
    bool NeedsSaving() const { return !discarded && (drawing.IsModified() || drawing.IsFileGone()); }
    bool CanSave();  // called on every mouse move, so it looks for the file only once a second

private:
    Str newTitle;  // of a drawing that has no file yet
    Drawing drawing;
    IDataContext* context;
    DrawingView view;
    DrawingDS* source = nullptr;
    Str viewId;
    bool discarded = false;
    bool wasFileGone = false;
    uint64_t lookedAt = 0;  // when CanSave last looked for the file
};
