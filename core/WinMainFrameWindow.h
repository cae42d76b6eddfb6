#pragma once

#include <memory>

#include "core/TabletModeMixin.h"
#include "core/WinFrameWindow.h"

namespace Framework::UI {

// The window of the application frame. Closing it ends the message loop.
class WinMainFrameWindow : public WinFrameWindow {
public:
    WinMainFrameWindow(IVisual& visual, WFrameWindow& frame, const RequestHandlers& requests,
                       const EventHandlers& events, ICmnUI_FrameWrkMgr* manager);

    BOOL PreTranslateMessage(MSG* message) override;
    const AFX_MSGMAP* GetMessageMap() const override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void OnClose();

    MixinList ownMixins;
    std::shared_ptr<TabletModeMixin> tabletMode;
};

}  // namespace Framework::UI
