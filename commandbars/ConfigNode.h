#pragma once

#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/UserUIConfig.h"

// The application's and the user's configuration document. Both are empty without a framework manager.
struct ConfigDocuments {
    WXmlDoc application;
    WXmlDoc user;
};
inline ConfigDocuments Config(ICmnUI_FrameWrkMgr* frameworkManager) {
    WCmnUI_FrameWorkMgrPriv* const documents = PrivOf(frameworkManager);
    if (!documents) return {};
    return {documents->GetAppUIConfig().GetDoc(), documents->GetUserUIConfig().GetDoc()};
}

// Combines the nodes at `path` of both documents: the user's settings override the application's.
inline WXmlCompositeNode ConfigNode(ICmnUI_FrameWrkMgr* frameworkManager, const WXPath& path) {
    const ConfigDocuments documents = Config(frameworkManager);
    return WXmlCompositeNode(documents.application, documents.user, path);
}
