#pragma once
// A framework with its own UI documents, and simulated input for its windows.

#include "core/AppFrameWrkMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "frames/Dialog.h"
#include "frames/KeptContent.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/Visual.h"
#include "items/IItemBundle.h"
#include "items/IUIItem.h"
#include "items/UIItemContainer.h"
#include "tests/support/user.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/UserUIConfig.h"

class FramesTest : public UserTest {
protected:
    using Str = TmsStringT<wchar_t>;

    struct Manager : WAppFrameWrkMgr {
        using WAppFrameWrkMgr::WAppFrameWrkMgr;
        int IsWorkspaceChanging() override { return isChanging; }
        bool isChanging = false;
    };

    ~FramesTest() override {
        uiMgr.CloseAllFrames();
        display.Reset();
    }

    // Loads the application's document. `xml` contains the children of its root element.
    void Load(const Str& xml) {
        ASSERT_TRUE(Application().LoadFromString(Str(L"<uiConfig>") + xml + L"</uiConfig>"));
        User().LoadFromString(L"<uiConfig/>");
        manager.StartupFinished();
    }
    WXmlDoc& Application() { return manager.GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc(); }
    WXmlDoc& User() { return manager.GetFrameWorkMgrPriv()->GetUserUIConfig().GetDoc(); }

    // Runs an idle pass, and handles all messages before and after it.
    void Run(uint64_t rest = 0) override {
        display.Run(rest);
        uiMgr.OnIdleUpdate();
        display.Run();
    }
    static CRect RectOf(IElement* element) {
        CRect rect;
        if (CWnd* window = element && element->GetVisual() ? element->GetVisual()->GetWindow() : nullptr)
            window->GetWindowRect(&rect);
        return rect;
    }

    static CRect ItemRect(IElement* element) {
        auto* const bundle = element ? dynamic_cast<_ICmnUI_ItemBundle*>(element->GetVisual()) : nullptr;
        _ICmnUI_UIItem* const item = bundle ? bundle->GetItem(1, false) : nullptr;
        if (!item) return {};
        CRect rect = item->GetLayoutRect();
        item->GetParentContainerWnd()->ClientToScreen(&rect);
        return rect;
    }

    // Finds the screen rectangle of an item in a window or its children, also in bars and menus.
    static void FindIn(HWND window, const wchar_t* guid, CRect& rect) {
        auto* const container = dynamic_cast<_ICmnUI_UIItemContainer*>(CWnd::FromHandlePermanent(window));
        _ICmnUI_ItemBundle* const bundle = container ? container->FindItem(WCmnUI_Guid(guid)) : nullptr;
        if (_ICmnUI_UIItem* const item = bundle ? bundle->GetItem(1, false) : nullptr) {
            rect = item->GetLayoutRect();
            container->ClientToScreen(&rect);
        }
        for (HWND child = ::GetWindow(window, GW_CHILD); child && rect.IsRectEmpty();
             child = ::GetWindow(child, GW_HWNDNEXT))
            if (IsWindowVisible(child)) FindIn(child, guid, rect);
    }

    // Reloads the layouts of the frames, like a change of workspace, but does not load the UI documents.
    void ReloadLayouts(WFrameWindow& main, const WorkspaceComparison* comparison) {
        manager.isChanging = true;
        std::vector<WFrameWindow*> frames = main.GetDocumentFrames();
        frames.insert(frames.begin(), &main);
        std::vector<std::pair<TmsUtils::Weak<IElement>, std::unique_ptr<WKeptContent>>> layouts;
        for (WFrameWindow* const frame : frames)
            layouts.emplace_back(TmsUtils::GetWeak<IElement>(frame), frame->ReadNextLayout(comparison));
        const auto forEach = [&](void (WFrameWindow::*step)(WKeptContent&)) {
            for (const auto& [frame, kept] : layouts)
                if (auto* const living = static_cast<WFrameWindow*>(frame.Lock())) (living->*step)(*kept);
        };
        forEach(&WFrameWindow::DeleteFormerLayout);
        forEach(&WFrameWindow::BuildNextLayout);
        layouts.clear();
        main.EndLayoutReload();
        manager.isChanging = false;
    }

    Manager manager{nullptr};
    WUserInterfaceMgr& uiMgr = *manager.GetFrameWorkMgrPriv()->GetUIMgr();
};
