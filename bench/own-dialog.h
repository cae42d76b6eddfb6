#pragma once

// Shows the controls to measure in a dialog, on a display in memory.

#include "binding/IDataContext.h"
#include "core/AppFrameWrkMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "frames/UserInterfaceMgr.h"
#include "items/UIDriver.h"
#include "platform/display.h"
#include "platform/utils/string.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/UserUIConfig.h"

class OwnDialog {
public:
    using Str = TmsStringT<wchar_t>;

    // `items` is the XML for <items>. `content` is the XML for the container of the dialog, usually
    // references to these items.
    OwnDialog(const Str& items, const Str& content) {
        auto& priv = *manager.GetFrameWorkMgrPriv();
        priv.GetAppUIConfig().GetDoc().LoadFromString(
            L"<uiConfig><items>" + items +
            L"</items><dialogs><dialog guid='window' modeless='true'><container guid='content'>" + content +
            L"</container></dialog></dialogs></uiConfig>");
        priv.GetUserUIConfig().GetDoc().LoadFromString(L"<uiConfig/>");
        manager.StartupFinished();
    }
    ~OwnDialog() {
        Close();
        display.Reset();
    }
    OwnDialog(const OwnDialog&) = delete;
    OwnDialog& operator=(const OwnDialog&) = delete;

    void Open() {
        uiMgr.ShowDialog(L"window", manager.GetDataContext());
        Run();
    }
    void Close() {
        uiMgr.CloseAllFrames();
        display.Run();
    }
    // Handles all messages and runs an idle update, so that the controls are up to date and painted.
    void Run() {
        display.Run();
        uiMgr.OnIdleUpdate();
        display.Run();
    }

    template <class Item>
    Item& GetItem(const wchar_t* guid) {
        return dynamic_cast<Item&>(*Framework::Internal::WUIDriver().GetItemInstance(L"window", guid));
    }
    template <class Source>
    Source& GetSource(const wchar_t* name) {
        return dynamic_cast<Source&>(manager.GetDataContext()->GetDataSourceReference(name));
    }

    HeadlessDisplay& display = HeadlessDisplay::Get();
    WAppFrameWrkMgr manager{nullptr};
    WUserInterfaceMgr& uiMgr = *manager.GetFrameWorkMgrPriv()->GetUIMgr();
};
