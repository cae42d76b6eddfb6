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
    // An empty host is the one in use.
    bool Show(const TmsStringT<wchar_t>& host);
    void Hide();
    void Activate();
    bool IsShown() const;
    void Refresh();  // what the page shows about it
    void SetDiscarded(bool newDiscarded) { discarded = newDiscarded; }
    bool NeedsSaving() const { return !discarded && (drawing.IsModified() || drawing.IsFileGone()); }
    bool CanSave();  // asked at every movement of the mouse, and the file may lie on a slow share

private:
    Str newTitle;  // until there is a file
    Drawing drawing;
    IDataContext* context;
    DrawingView view;
    DrawingDS* source = nullptr;
    Str viewId;
    bool discarded = false;
    bool wasFileGone = false;
    uint64_t lookedAt = 0;  // for the file
};
