#pragma once

#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/UserUIConfig.h"

// Both configuration documents; empty ones without a manager.
struct ConfigDocuments {
    WXmlDoc application;
    WXmlDoc user;
};
inline ConfigDocuments Config(ICmnUI_FrameWrkMgr* frameworkManager) {
    WCmnUI_FrameWorkMgrPriv* const documents = PrivOf(frameworkManager);
    if (!documents) return {};
    return {documents->GetAppUIConfig().GetDoc(), documents->GetUserUIConfig().GetDoc()};
}

// A node as both documents define it: the user's settings come before the application's.
inline WXmlCompositeNode ConfigNode(ICmnUI_FrameWrkMgr* frameworkManager, const WXPath& path) {
    const ConfigDocuments documents = Config(frameworkManager);
    return WXmlCompositeNode(documents.application, documents.user, path);
}
