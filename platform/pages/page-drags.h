#pragma once
// Lets the user drag out of a page that the browser engine runs, and drop onto it.

#include <memory>
#include <optional>
#include <string>

#include "platform/clipboard.h"

namespace TmsBrowser {

class EnginePage;

class PageDrags : public TmsClip::DropTarget {
public:
    explicit PageDrags(EnginePage& window) : window(window) {}

    // A press may become a drag if the page reports that there is something to drag (OnPressReported).
    void OnPress(CPoint point);
    void OnPressReported(bool isDraggable);
    void OnMove(CPoint point);
    void OnRelease() { pressPoint.reset(); }

    void Run();                  // called for WM_DRAG: the page has begun a drag
    void ReportTooLargeFiles();  // called for WM_REPORTTOOLARGE

private:
    DWORD OnDataEnter(CWnd*, TmsClip::DataPtr data, DWORD keys, CPoint point) override;
    DWORD OnDataOver(CWnd*, TmsClip::DataPtr data, DWORD keys, CPoint point) override;
    bool OnDataDrop(CWnd*, TmsClip::DataPtr data, DWORD effect, CPoint point) override;
    void OnDragLeave(CWnd*) override;

    void StartDrag(CPoint point);
    DWORD ChooseEffect(DWORD keys) const;
    DWORD AskForEffect(const char* effect, CPoint point, int timeout);

    EnginePage& window;
    // Drags out of the page
    std::optional<CPoint> pressPoint;
    bool canDrag = false;
    std::string dragAnswer;  // the result of the page's `dragStart`, until the drag begins
    // Drags onto the page
    std::shared_ptr<std::optional<std::string>> pendingAnswer;  // null: no answer is pending
    std::string types;
    CPoint lastPoint;
    DWORD lastEffect = DROPEFFECT_NONE;
    std::wstring tooLarge;  // names of files that the page did not get
};

}  // namespace TmsBrowser
