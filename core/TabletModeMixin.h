#pragma once

#include <memory>

#include "platform/glazier/mixins.h"

class ICmnUI_FrameWrkMgr;
struct AsyncToken;

// Notifies the workspace manager when the computer switches to tablet mode or back.
class TabletModeMixin : public IMixin {
public:
    TabletModeMixin(CWnd& mainFrame, ICmnUI_FrameWrkMgr* manager) : mainFrame(mainFrame), manager(manager) {}
    ~TabletModeMixin() override;

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;

private:
    CWnd& mainFrame;
    ICmnUI_FrameWrkMgr* manager;
    std::shared_ptr<AsyncToken> pending;
};
