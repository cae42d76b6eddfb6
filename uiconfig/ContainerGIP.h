#pragma once

#include "uiconfig/TempXmlGlobalItemProperties.h"

// Of a container that a layout describes. Its kind is the name of its element.
class WContainerGIP : public WCmnUI_TempXmlGlobalItemProperties {
public:
    using WCmnUI_TempXmlGlobalItemProperties::WCmnUI_TempXmlGlobalItemProperties;

    WXmlCompositeNode& FindCompositeNodeInUIConfigFiles() override;

protected:
    void LoadDocument() override;
};
