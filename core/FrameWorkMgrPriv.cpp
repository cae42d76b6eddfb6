/*
 * Builds and tears down what a framework manager owns: the tree of data contexts, the
 * user-interface manager, the configuration documents and the captions from the branding file. The
 * constructor creates a tree of its own only when the caller passes none. Shutdown detaches the
 * user-interface manager and shuts the root down. The destructor then destroys the contexts from
 * the leaves to the root, and after them the objects that they may use.
 */
#include "core/FrameWorkMgrPriv.h"

#include <unordered_map>

#include "binding/ActiveViewDataContextDS.h"
#include "binding/DataContext.h"
#include "core/AppFramework.h"
#include "core/FrameWrkMgr.h"
#include "core/StringHash.h"
#include "frames/UserInterfaceMgr.h"
#include "items/DragMgr.h"
#include "platform/host.h"
#include "platform/resources.h"
#include "platform/utils/services.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/UserUIConfig.h"

using Str = TmsStringT<wchar_t>;

// Captions that the file BrandingConfig.Xml in the skin folder gives to items. Empty without this file.
struct WCmnUI_FrameWorkMgrPriv::Branding {
    Branding() {
        if (!SystemIO::File::Exists(INIGetSkinDir())) return;
        const Str path = SystemIO::Path::Combine(INIGetSkinDir(), L"BrandingConfig.Xml");
        if (!SystemIO::File::Exists(path)) return;
        if (!document.Load(path)) {
            ShowLoadError(path);
            return;
        }
        for (const WXmlNode& item : document.GetRootNode().GetNodes(L"items/itemData")) {
            const Str guid = item.Attribute(L"@guid").GetString(),
                      caption = item.Attribute(L"@caption").GetString();
            // Items without a GUID or caption are skipped. If a GUID occurs twice, the later
            // caption wins.
            if (!guid.IsEmpty() && !caption.IsEmpty()) captions[guid] = caption;
        }
    }

    std::unordered_map<Str, Str> captions;
    WXmlDoc document;
};

WCmnUI_FrameWorkMgrPriv::WCmnUI_FrameWorkMgrPriv(WCmnUI_FrameWrkMgr* manager, IDataContext* root)
    : manager(manager),
      root(root),
      dragMgr(std::make_unique<WDragMgr>()),
      uiMgr(std::make_unique<WUserInterfaceMgr>(manager)),
      appConfig(std::make_unique<WAppUIConfig>(manager)),
      userConfig(std::make_unique<WUserUIConfig>(manager)),
      branding(std::make_unique<Branding>()) {
    // A root that the caller passes gets no standard data sources here, but the destructor
    // destroys it all the same.
    if (root) return;  // the host has contexts of its own
    const bool isSingle = WCmnUI_AppFramework::IsSingleDocumentMode();
    this->root =
        new DataContext(manager, L"FrameRoot", isSingle ? L"frame" : L"frame,sdiView,sdiDoc", nullptr);
    uiMgr->PostConstruct();
    this->root->AddDataSource(uiMgr.get());
    auto* active = ActiveViewDataContextDS::CreateDataSourceInstance(this->root->GetDataSourceProvider());
    this->root->AddDataSource(active);
    if (!isSingle) return;
    // Code that needs the context of a document or view uses these contexts while no document is open.
    noDoc = this->root->CreateChildDataContext(L"NoDoc", L"sdiDoc");
    noView = noDoc->CreateChildDataContext(L"NoView", L"view,sdiView");
    active->SetDefaultDataContext(noView);
    // The same context is the default and also the active one from the start, as no document is
    // open yet.
    active->put_ActiveViewDataContext(noView);
}

WCmnUI_FrameWorkMgrPriv::~WCmnUI_FrameWorkMgrPriv() {
    Shutdown();
    IDataContext::Destroy(std::exchange(noView, nullptr));
    IDataContext::Destroy(std::exchange(noDoc, nullptr));
    // `root` stays set during the call: its data sources may still use it.
    IDataContext::Destroy(root);
    root = nullptr;
    branding.reset();
    userConfig.reset();
    appConfig.reset();
    uiMgr.reset();
    dragMgr.reset();
}

void WCmnUI_FrameWorkMgrPriv::Shutdown() {
    // The first call makes both passes, with `shutdownState` 0 and 1. Later calls find 2 and do
    // nothing, so the destructor may follow an explicit Shutdown.
    for (; root && shutdownState < 2; ++shutdownState) {
        root->RemoveDataSource(uiMgr.get());
        root->Shutdown();
    }
}

const Str* WCmnUI_FrameWorkMgrPriv::GetBrandedCaption(const Str& itemGuid) const {
    const auto found = branding->captions.find(itemGuid);
    // The pointer stays valid as long as `branding` exists, as the map is filled only in the
    // constructor of Branding.
    return found == branding->captions.end() ? nullptr : &found->second;
}
