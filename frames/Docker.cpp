#include "frames/Docker.h"

#include "frames/MFCDockerVisual.h"

WDocker::WDocker(IParent* parent, const WXmlNode& layoutNode, IDataContext* context)
    : WView(parent, layoutNode, context) {
    SetId(Attribute(L"@guid").GetString());
    Attribute(L"@dock").SetString(L"fill");
    category = L"view+docker";
    key = L"docker:" + GetId();
    userVisible = sourceNode.Attribute(L"@userVisibility").GetBool(true);
}

IVisual* WDocker::CreateVisual() { return new WMFCDockerVisual(this); }
