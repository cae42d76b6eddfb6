#pragma once
// Drags that begin in a page that the engine runs, and those that come over it, which the page judges itself.

#include <memory>
#include <optional>
#include <string>

#include "platform/clipboard.h"

namespace TmsBrowser {

class EnginePage;

class PageDrags : public TmsClip::DropTarget {
public:
    explicit PageDrags(EnginePage& window) : window(window) {}

    // A press may become a drag, if the page says that it gives something there.
    void OnPress(CPoint point);
    void OnPressed(bool gives);
    void OnMove(CPoint point);
    void OnRelease() { from.reset(); }

    void Run();           // WM_DRAG: the page has given something
    void TellTooLarge();  // WM_TELLTOOLARGE

private:
    DWORD OnDataEnter(CWnd*, TmsClip::DataPtr data, DWORD keys, CPoint point) override;
    DWORD OnDataOver(CWnd*, TmsClip::DataPtr data, DWORD keys, CPoint point) override;
    bool OnDataDrop(CWnd*, TmsClip::DataPtr data, DWORD effect, CPoint point) override;
    void OnDragLeave(CWnd*) override;

    void Begin(CPoint point);
    DWORD ChooseEffect(DWORD keys) const;
    DWORD Ask(const char* effect, CPoint point, int patience);

    EnginePage& window;
    // Out of the page
    std::optional<CPoint> from;
    bool isGiven = false;
    std::string given;  // until the drag begins
    // Onto it
    std::shared_ptr<std::optional<std::string>> asked;  // what the page is thinking about
    std::string types;
    CPoint last;
    DWORD lastEffect = DROPEFFECT_NONE;
    std::wstring tooLarge;  // names of files that the page has not got
};

}  // namespace TmsBrowser
