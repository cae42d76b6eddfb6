/*
 * Gives the tests a framework manager with an empty user document and a visible window as its
 * frame. Commands that reach the frame end in OnCmdMsg, which accepts the ids in enabled and
 * records those that are run. Tests set that list, trigger commands, let RunMessages deliver
 * posted messages and then read the record.
 */
#pragma once
// A framework manager with its own UI documents, and a frame that handles a few commands.

#include <gtest/gtest.h>

#include <map>
#include <set>

#include "core/AppEventBroadcaster.h"
#include "core/AppFrameWrkMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "frames/FrameVisual.h"
#include "platform/glazier/frame-chrome.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/UserUIConfig.h"

class FrameworkTest : public testing::Test {
protected:
    using Str = TmsStringT<wchar_t>;

    struct Frame : CWnd {
        std::set<UINT> enabled;
        std::vector<UINT> commands;  // the commands that the frame has run
        int shortcutsReleased = 0;
        std::function<void()> onUpdate;

        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
            if (message == WM_NOTIFYAPP && wParam == 15) ++shortcutsReleased;
            return CWnd::WindowProc(message, wParam, lParam);
        }
        BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO*) override {
            // Returning FALSE tells the caller that the command has no handler here.
            if (!enabled.contains(id)) return FALSE;
            if (code == CN_UPDATE_COMMAND_UI) {
                if (onUpdate) onUpdate();
                static_cast<CCmdUI*>(extra)->Enable();
            } else {
                commands.push_back(id);
            }
            return TRUE;
        }
    };

    FrameworkTest() {
        frame.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300),
                       nullptr, 0);
        manager.SetFrameWnd(&frame);
        User().LoadFromString(L"<uiConfig/>");
    }
    // The frame is declared after the manager and so is destroyed first; the manager has to let go
    // of it before that.
    ~FrameworkTest() override { manager.SetFrameWnd(nullptr); }

    WXmlDoc& Application() { return manager.GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc(); }
    WXmlDoc& User() { return manager.GetFrameWorkMgrPriv()->GetUserUIConfig().GetDoc(); }
    static void RunMessages() {
        for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);) DispatchMessageW(&message);
    }

    WAppFrameWrkMgr manager{nullptr};
    Frame frame;
};
