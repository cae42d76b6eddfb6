#pragma once

#include "binding/ControlBinding.h"
#include "binding/TamsoBinding.h"
#include "items/BindingOwner.h"
#include "platform/glazier/images.h"
#include "platform/utils/any.h"

class IDataContext;
class WCmnUI_GlobalItemProperties;
class _ICmnUI_UIItem;

// The data-bound side of every control that a document describes; the same object is a UI item too.
class WCmnUI_Control : public IBindingOwner {
public:
    explicit WCmnUI_Control(WCmnUI_GlobalItemProperties& properties);
    virtual ~WCmnUI_Control();
    WCmnUI_Control(const WCmnUI_Control&) = delete;
    WCmnUI_Control& operator=(const WCmnUI_Control&) = delete;

    void UpdateFromBindings(bool force) override;
    virtual void SetBinds(WBindCollection& binds);
    virtual void CreateControlImpl(bool) {}
    virtual _ICmnUI_UIItem* GetUIItem();
    virtual void OnItemCreated();

    ITamsoBinding<int>& VisibleBinding() { return visible; }
    ITamsoBinding<int>& EnableBinding() { return enable; }
    ITamsoBinding<int>& ShowAmbiguousBinding() { return showAmbiguous; }
    ITamsoBinding<TmsStringT<wchar_t>>& CaptionBinding() { return caption; }
    ITamsoBinding<TmsStringT<wchar_t>>& IconBinding() { return icon; }
    ITamsoBinding<TmsStringT<wchar_t>>& ToolTipBinding() { return toolTip; }
    ITamsoBinding<Framework::ImageList>& ImageListBinding() { return imageList; }
    ITamsoBinding<int>& ForceToolTipOnBinding() { return forceTooltipOn; }
    ITamsoBinding<TmsStringT<wchar_t>>& FocusStyleBinding() { return focusStyle; }
    Framework::ImageList GetImageList() const { return imageList.GetValue(); }
    WCmnUI_GlobalItemProperties& GlobalItemProps() const { return properties; }

    static BindingMap GetBindingMap();
    static void IterateBindings(Visit visit);
    // Attributes that every element of this class has unless it says otherwise; an empty node: none.
    static WXmlNode GetXmlTemplate(IDataContext* context, const WXmlNode& node);

    // Names in the log what is wrong with this control's part of the document.
    void LogFault(const TmsStringT<wchar_t>& what) const;
    void LogFault(const ControlBinding& failed) const;  // with the exception that is being handled
    // The value that a property of any type holds, if it has the type T. Another one counts as none, and is
    // logged.
    template <class T>
    T ValueOf(const ITamsoBinding<TmsUtils::Any>& binding, const wchar_t* property) const {
        const TmsUtils::Any& value = binding.GetValue();
        if (const T* held = value.TryGet<T>()) return *held;
        if (!value.IsEmpty()) LogWrongType(property);
        return T();
    }

    // When the container around it was enabled or disabled.
    void RefreshEnabled() { UpdateAvailableForEnable(); }

    // For programs; the library itself never calls these.
    ITamsoBinding<TmsStringT<wchar_t>>& IconRefBinding() { return iconRef; }
    ITamsoBinding<int>& IsCustomizableBinding() { return isCustomizable; }

protected:
    virtual void EnableControl(int enabled) = 0;
    virtual void ShowControl(int shown) = 0;
    virtual void SetToolTip(TmsStringT<wchar_t> text) = 0;

    // Run when the value of a property may have changed.
    virtual void UpdateAvailableForVisible() { ShowControl(visible); }
    virtual void UpdateAvailableForEnable();
    virtual void UpdateAvailableForShowAmbiguous() {}
    virtual void UpdateAvailableForToolTip() { SetToolTip(toolTip); }
    virtual void UpdateAvailableForCaption();
    virtual void UpdateAvailableForIcon() {}
    virtual void UpdateAvailableForImageList() {}
    virtual void UpdateAvailableIconRef() {}
    virtual void UpdateAvailableForBinds();
    virtual void UpdateAvailableForceToolTipOn() {}
    virtual void UpdateAvailableForFocusStyle() {}
    virtual void UpdateAvailableForIsCustomizable() {}

    // Updates the members of a derived class's own map and clears the mark of a forced refresh.
    void UpdateMap(BindingMap map, bool force);

private:
    void LogWrongType(const wchar_t* property) const;

    WCmnUI_GlobalItemProperties& properties;
    std::shared_ptr<WBindCollection> usedBinds;  // outlive the members that use them
    ITamsoBinding<int> visible;
    ITamsoBinding<int> enable;
    ITamsoBinding<int> showAmbiguous;
    ITamsoBinding<TmsStringT<wchar_t>> caption;
    ITamsoBinding<TmsStringT<wchar_t>> icon;
    ITamsoBinding<TmsStringT<wchar_t>> toolTip;
    ITamsoBinding<Framework::ImageList> imageList;
    ITamsoBinding<TmsStringT<wchar_t>> iconRef;
    ITamsoBinding<int> forceTooltipOn;
    ITamsoBinding<TmsStringT<wchar_t>> focusStyle;
    ITamsoBinding<int> isCustomizable;
    ITamsoBinding<WBindCollection*> binds;
};
