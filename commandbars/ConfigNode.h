#pragma once

#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/UserUIConfig.h"

// A node of the configuration, the user's document over the application's. Without a manager it is not valid.
inline WXmlCompositeNode ConfigNode(ICmnUI_FrameWrkMgr* frameworkManager, const WXPath& path) {
    auto* const manager = dynamic_cast<_ICmnUI_FrameWrkMgr*>(frameworkManager);
    WCmnUI_FrameWorkMgrPriv* const documents = manager ? manager->GetFrameWorkMgrPriv() : nullptr;
    if (!documents) return {};
    return WXmlCompositeNode(documents->GetAppUIConfig().GetDoc(), documents->GetUserUIConfig().GetDoc(), path);
}
