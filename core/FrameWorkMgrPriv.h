#pragma once

#include <memory>

#include "platform/xml.h"

class IDataContext;
class WAppUIConfig;
class WCmnUI_FrameWrkMgr;
class WDragMgr;
class WUserInterfaceMgr;
class WUserUIConfig;

// The internals of a framework manager: data contexts, documents, the user-interface manager.
class WCmnUI_FrameWorkMgrPriv {
public:
    // If `root` is null, creates the context "FrameRoot" with the standard data sources.
    WCmnUI_FrameWorkMgrPriv(WCmnUI_FrameWrkMgr* manager, IDataContext* root);
    virtual ~WCmnUI_FrameWorkMgrPriv();

    IDataContext* GetDataContext() const { return root; }
    WDragMgr& DragMgr() const { return *dragMgr; }
    WUserInterfaceMgr* GetUIMgr() const { return uiMgr.get(); }
    WAppUIConfig& GetAppUIConfig() const { return *appConfig; }
    WUserUIConfig& GetUserUIConfig() const { return *userConfig; }
    // The caption that the branding of the product gives to an item. Null: none.
    const TmsStringT<wchar_t>* GetBrandedCaption(const TmsStringT<wchar_t>& itemGuid) const;
    void Shutdown();

private:
    struct Branding;

    WCmnUI_FrameWrkMgr* manager;
    IDataContext* root;  // owned
    std::unique_ptr<WDragMgr> dragMgr;
    std::unique_ptr<WUserInterfaceMgr> uiMgr;
    std::unique_ptr<WAppUIConfig> appConfig;
    std::unique_ptr<WUserUIConfig> userConfig;
    std::unique_ptr<Branding> branding;
    int shutdownState = 0;
    IDataContext* noDoc = nullptr;
    IDataContext* noView = nullptr;
};
