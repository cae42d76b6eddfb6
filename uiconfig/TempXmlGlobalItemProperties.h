#pragma once

#include "uiconfig/TemporaryGlobalItemProperties.h"

// Properties of an item, read from a copy of one node instead of the application's and the user's document.
class WCmnUI_TempXmlGlobalItemProperties : public WCmnUI_TemporaryGlobalItemProperties {
public:
    WCmnUI_TempXmlGlobalItemProperties(_ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* context,
                                       const WCmnUI_Guid& guid, const WXmlNode& itemNode,
                                       bool withContent = true)
        : WCmnUI_TemporaryGlobalItemProperties(frameworkManager, context, guid,
                                               std::unique_ptr<WXmlCompositeNode>()),
          itemNode(itemNode.Clone(withContent)) {
        isBlank = false;
    }

protected:
    void LoadDocument() override;

private:
    WXmlNode itemNode;
};
