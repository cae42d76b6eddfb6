#pragma once

#include "uiconfig/TempXmlGlobalItemProperties.h"

// Properties of a container without <commandBarData>. Its type is the name of its element.
class WContainerGIP : public WCmnUI_TempXmlGlobalItemProperties {
public:
    using WCmnUI_TempXmlGlobalItemProperties::WCmnUI_TempXmlGlobalItemProperties;

    WXmlCompositeNode& FindCompositeNodeInUIConfigFiles() override;

protected:
    void LoadDocument() override;
};
