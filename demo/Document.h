#pragma once

#include "binding/IDataContext.h"
#include "demo/Drawing.h"
#include "demo/DrawingView.h"

class DrawingDS;

// An open drawing with its view, which is in a tab or in its own frame.
class Document {
public:
    using Str = TmsStringT<wchar_t>;

    Document(IDataContext* parent, ToolSettings& tools, const Str& newTitle);
    ~Document();

    Drawing& GetDrawing() { return drawing; }
    DrawingView& GetView() { return view; }
    IDataContext* GetContext() const { return context; }
    Str GetTitle() const;
    // Shows the drawing in the viewHost with the id `host`, or in the active one if `host` is empty. In
    // single-document mode, the drawing opens in its own frame instead.
    bool Show(const TmsStringT<wchar_t>& host);
    void Hide();
    void Activate();
    void LoadCopy(const Str& file);  // may throw, see Drawing::Load. Saving the copy asks for another file
    bool IsShown() const;
    void Refresh();  // updates the title and the file name in the user interface
    void SetDiscarded(bool newDiscarded) { discarded = newDiscarded; }
    bool NeedsSaving() const { return !discarded && (drawing.IsModified() || drawing.IsFileMissing()); }
    // Whether the drawing has unsaved changes or no file. A deleted file may be noticed a second late,
    // because not every call looks for the file.
    bool CanSave();

private:
    Str newTitle;  // the title until the drawing is saved to a file
    Drawing drawing;
    IDataContext* context;
    DrawingView view;
    DrawingDS* source = nullptr;
    Str viewId;
    bool discarded = false;
    bool wasFileMissing = false;
    uint64_t lastFileCheck = 0;  // when CanSave last looked for the file
};
