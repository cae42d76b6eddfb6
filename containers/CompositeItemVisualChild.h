#pragma once

class IElement;
class IVisual;
class _ICmnUI_ItemBundle;
class _ICmnUI_UIItem;
class _ICmnUI_UIItemContainerData;

// A container window, as seen by the visual that created it.
class ICompositeItemVisualChild {
public:
    virtual ~ICompositeItemVisualChild() = default;
    virtual bool Create(IVisual* visual, _ICmnUI_ItemBundle* bundle, IElement* element,
                        bool returnFocusToDocument) = 0;
    virtual void DestroyItem() = 0;
    virtual void InsertChild(_ICmnUI_ItemBundle* bundle, int position) = 0;  // -1: at the end
    virtual void RemoveChild(_ICmnUI_ItemBundle* bundle) = 0;                // deletes the bundle
    virtual IElement* GetElement() = 0;
    virtual _ICmnUI_UIItem* AsUIItem() = 0;
    virtual _ICmnUI_UIItemContainerData* GetContainerData() = 0;
    virtual bool UpdateItems() = 0;
};
