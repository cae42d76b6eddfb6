#pragma once

#include "uiconfig/GlobalItemProperties.h"

// Properties of a command bar. They are read from the element inside its <commandBarData>, such as <toolbar>.
class WCommandBarGIP : public WCmnUI_GlobalItemProperties {
public:
    WCommandBarGIP(_ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* context, const WCmnUI_Guid& barGuid,
                   const Str& elementName, std::unique_ptr<WXmlCompositeNode> node);

    const Str& GetType() override;
    WXmlCompositeNode& FindCompositeNodeInUIConfigFiles() override;
    void ResetCache() override;

private:
    Str elementName;
};
