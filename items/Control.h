#pragma once

#include "binding/ControlBinding.h"
#include "binding/TamsoBinding.h"
#include "items/BindingOwner.h"
#include "items/WrittenLater.h"
#include "platform/glazier/images.h"
#include "platform/utils/any.h"

class IDataContext;
class WCmnUI_GlobalItemProperties;
class _ICmnUI_UIItem;

// Base of all controls that documents define: holds their bindable properties. `GetUIItem` returns the item
// that shows the control. For most controls, this is the same object.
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
    // Default attributes for the elements of this class. An empty node: there are none.
    static WXmlNode GetXmlTemplate(IDataContext* context, const WXmlNode& node);

    // Logs a fault in the document's definition of this control.
    void LogFault(const TmsStringT<wchar_t>& what) const;
    // To be called in a catch block: logs the exception as a fault of the property `failed`.
    void LogFault(const ControlBinding& failed) const;
    // Returns the value of a property of any type, if the value is a T. Otherwise returns an empty T, and
    // logs a fault unless the property is empty.
    template <class T>
    T ValueOf(const ITamsoBinding<TmsUtils::Any>& binding, const wchar_t* property) const {
        const TmsUtils::Any& value = binding.GetValue();
        if (const T* held = value.TryGet<T>()) return *held;
        if (!value.IsEmpty()) LogWrongType(property);
        return T();
    }

    // To be called when the container was enabled or disabled.
    void RefreshEnabled() { UpdateAvailableForEnable(); }

    // Called by programs that use this library, never by the library itself.
    ITamsoBinding<TmsStringT<wchar_t>>& IconRefBinding() { return iconRef; }
    ITamsoBinding<int>& IsCustomizableBinding() { return isCustomizable; }

protected:
    virtual void EnableControl(int enabled) = 0;
    virtual void ShowControl(int shown) = 0;
    virtual void SetToolTip(TmsStringT<wchar_t> text) = 0;

    // These are called when the value of their property may have changed.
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

    // Called when the control has lost the focus. If some of the selected objects have kept their values, it
    // must no longer show what the user has entered as the value of all.
    virtual void ShowWhetherObjectsDiffer() { ShowIfStillAmbiguous(showAmbiguous); }

    // Updates the properties in `map`, with `force` also the unchanged ones. Afterwards, `GetForceRefresh`
    // returns false.
    void UpdateMap(BindingMap map, bool force);

private:
    void LogWrongType(const wchar_t* property) const;

    WCmnUI_GlobalItemProperties& properties;
    std::shared_ptr<WBindCollection> usedBinds;  // must outlive the members below, which use them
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
