// The element of a palette, with at most one scroll bar. The palette's control paints the contents.
#include "platform/elements/element-window.h"
#include "platform/elements/scroll-axis.h"

namespace Framework::UI {
namespace {

using namespace Elements;
using GridRecords = Records<IPlatformPaletteGrid>;

// Keeps the extent and page itself and passes them to whichever axis is current, so they can be
// set before a bar is shown and outlast a switch between bars.
class GridWindow : public ElementWindow {
public:
    // The base is initialized before `records`, so `given` is still intact when the pointers into
    // its record are taken. Moving the shared pointer afterwards leaves the record where it is.
    explicit GridWindow(std::shared_ptr<const GridRecords> given)
        : ElementWindow({given, &given->requests.common, &given->events.common, &given->events.element}),
          records(std::move(given)) {}

    void ShowBar(bool show, int mode) {
        // Mode 0 selects the vertical bar and mode 1 the horizontal one; any other mode hides
        // both.
        ScrollAxis* const shown = !show || mode < 0 || mode > 1 ? nullptr
                                  : mode == 0                   ? &vertical
                                                                : &horizontal;
        // The axis not shown gets an empty range. With extent 500 and page 100, ShowBar(true, 1)
        // sets the vertical axis to (0, 0), and Apply then gives the horizontal one (500, 100).
        for (ScrollAxis* const axis : {&vertical, &horizontal})
            if (axis != shown) axis->SetRange(0, 0);
        current = shown;
        Apply();
    }
    void SetRange(int newExtent) { extent = newExtent, Apply(); }
    void SetPage(int newPage) { page = newPage, Apply(); }
    // The step is not stored for Apply, so both axes get it, whichever is shown later.
    void SetLine(int line) { vertical.SetLine(line), horizontal.SetLine(line); }
    int GetPosition() const { return current ? current->GetPosition() : 0; }
    void SetPosition(int position) {
        if (current && current->MoveTo(position)) Invalidate(FALSE);
    }

protected:
    void PaintElement(SkCanvas& canvas, const CRect&) override {
        // The paint handler may destroy this window, so members must not be touched afterwards
        // without this check. The focus mark comes last so that the contents do not cover it.
        const Alive alive(this);
        CallHandler(records->requests.paint, &canvas);
        if (alive) MarkFocus(canvas);
    }
    // The orientation can be ignored, because only the current axis has a range.
    void OnScrolled(ScrollbarOrientation, int code, int) override {
        if (current && current->MoveBy(code)) Invalidate(FALSE);
    }

private:
    void Apply() {
        if (current) current->SetRange(extent, page);
    }

    std::shared_ptr<const GridRecords> records;
    ScrollAxis vertical{*this, ScrollbarOrientation::Vertical},
        horizontal{*this, ScrollbarOrientation::Horizontal};
    // Points to one of the two axes above, or is null while no bar is shown; the position then
    // reads as 0 and requests to move are ignored.
    ScrollAxis* current = nullptr;
    int extent = 0, page = 0;
};

class PaletteGrid : public WindowedKind<IPlatformPaletteGrid, GridWindow> {
public:
    using WindowedKind::WindowedKind;
    bool CreateIn(PEHandle parent) { return window.CreateIn(parent); }
    void SetScrollBarPosition(int position) override { window.SetPosition(position); }
    void ShowScrollBar(bool show, int mode) override { window.ShowBar(show, mode); }
    int GetScrollBarPosition() const override { return window.GetPosition(); }
    void SetScrollBarRange(int extent) override { window.SetRange(extent); }
    void SetScrollBarLineStep(int step) override { window.SetLine(step); }
    void SetScrollBarPageStep(int step) override { window.SetPage(step); }
};

}  // namespace

namespace ElementCreation {
Created<IPlatformPaletteGrid> CreatePlatformPaletteGrid(PEHandle parent,
                                                        IPlatformPaletteGrid::RequestHandlers const& requests,
                                                        IPlatformPaletteGrid::EventHandlers const& events) {
    return Make<PaletteGrid>(parent, Copy<IPlatformPaletteGrid>(requests, events));
}
}  // namespace ElementCreation

}  // namespace Framework::UI
