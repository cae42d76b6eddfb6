/*
 * Declares what a child element can ask of its parent: an implementation must supply the framework
 * manager and the data context, the other methods return null or do nothing by default.
 */
#pragma once

class ICmnUI_FrameWrkMgr;
class IDataContext;
class IElement;
class IVisual;

// What an element needs from its parent.
class IParent {
public:
    virtual ~IParent() = default;
    virtual IVisual* GetVisual() { return nullptr; }
    virtual IElement* GetElement() { return nullptr; }
    virtual ICmnUI_FrameWrkMgr* GetFrameWrkMgr() = 0;
    virtual IDataContext* GetDataContext() = 0;
    virtual void OnChildShown(IElement*, bool) {}
};
