#pragma once
// Base class of tests with a window that contains the toolbar "bar".

#include <cstdlib>

#include "buttons/UIItem_SimpleDropDownButton.h"
#include "core/AppFrameWrkMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "frames/UserInterfaceMgr.h"
#include "items/UIDriver.h"
#include "platform/glazier/theme.h"
#include "tests/support/user.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/UserUIConfig.h"

// Returns the GUIDs of all items in a node as one text.
inline std::wstring GuidsIn(const WXmlNode& node) {
    std::wstring guids;
    if (!node.IsValid()) return guids;
    for (const WXmlNode& item : node.GetNodes(L"descendant-or-self::itemData"))
        guids += item.Attribute(L"@guid").GetString().ToStdString();
    return guids;
}

class WindowTest : public UserTest {
protected:
    using Str = TmsStringT<wchar_t>;

    // `items` and `bars` are the content of <items> and <commandBars>. `usersItems` is the content of <items>
    // in the user's document.
    WindowTest(const wchar_t* items, const wchar_t* bars, const wchar_t* dock = L"top",
               const wchar_t* usersItems = L"") {
        manager.GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc().LoadFromString(
            Str::Format(LR"xml(<uiConfig><items>
<controlResources><toolbar locked="0" hidden="0"/><menu locked="0" hidden="0"/></controlResources>%s</items><commandBars>%s</commandBars>
<dialogs><dialog guid="window" modeless="true"><container guid="content"><toolbar guidRef="bar" dock="%s"/></container>
</dialog></dialogs></uiConfig>)xml",
                        items, bars, dock));
        manager.GetFrameWorkMgrPriv()->GetUserUIConfig().GetDoc().LoadFromString(
            Str::Format(L"<uiConfig><items>%s</items></uiConfig>", usersItems));
        manager.StartupFinished();
        uiMgr.ShowDialog(L"window", manager.GetDataContext());
        Run();
    }
    ~WindowTest() override {
        uiMgr.CloseAllFrames();
        display.Reset();
    }

    template <class Item = _ICmnUI_UIItem>
    static Item* Get(const wchar_t* item, const wchar_t* bar = L"bar") {
        return dynamic_cast<Item*>(Framework::Internal::WUIDriver().GetItemInstance(bar, item));
    }
    static CPoint Center(const wchar_t* item, const wchar_t* bar = L"bar") {
        CRect rect;
        EXPECT_TRUE(Framework::Internal::WUIDriver().GetItemScreenRect(bar, item, rect)) << item;
        return rect.CenterPoint();
    }
    static bool IsOpen(const wchar_t* item, const wchar_t* bar = L"bar") {
        auto* const button = Get<WCmnUI_UIItem_BaseDropDownButton>(item, bar);
        return button && button->IsPopupOpen();
    }
    // Runs all messages, and updates the items as the idle loop does.
    void Run(uint64_t rest = 0) override {
        display.Run(rest);
        uiMgr.OnIdleUpdate();
        display.Run();
    }
    void ClickWith(int key, CPoint point) {
        display.PressKey(key);
        Click(point);
        display.ReleaseKey(key);
        Run(1000);
    }
    // Saves screenshots in light and dark colors to the folder in the environment variable TMS_PICTURES, if
    // that is set.
    void SavePictures(const char* name) {
        const char* const folder = std::getenv("TMS_PICTURES");
        for (const bool dark : {false, true}) {
            if (!folder) break;
            Glazier::Schemes().Select(dark);
            Run();
            display.SavePng(std::string(folder) + "/" + name + (dark ? "-dark" : "") + ".png");
        }
        Glazier::Schemes().Select(false);
        Run();
    }

    WAppFrameWrkMgr manager{nullptr};
    WUserInterfaceMgr& uiMgr = *manager.GetFrameWorkMgrPriv()->GetUIMgr();
};
