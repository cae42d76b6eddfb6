#pragma once
// Separates the logic of the framework from native code: tables of functions that create platform elements,
// visuals and implementations of buttons. An entry may be empty, so callers have to check it.

#include "core/UIItemCreators.h"
#include "platform/elements.h"

class IButtonImpl;
class ICheckButtonImpl;
class IPopupDialogOwner;
class IRadioImpl;
class IVisual;
class WButton;
class WCheckButton;
class WCmnUI_ToolBarData;
class WDialog;
class WFrameWindow;
class WMainFrame;
class WRadioButton;
enum CMNUI_FLYOUT_ANIMATION_STYLE : int;
struct DATABOUNDAPP_INITDATA;

namespace Framework::UI::Experimental {

template <class Kind, class... Args>
using ElementCreator = std::function<std::unique_ptr<Kind>(Args...)>;
template <class Kind>
using ControlCreator = ElementCreator<Kind, PEHandle, const typename Kind::RequestHandlers&,
                                      const typename Kind::EventHandlers&>;
// For elements that only have the common handlers.
template <class Kind, class... Args>
using PlainCreator = ElementCreator<Kind, PEHandle, Args..., const IPlatformElement::CommonRequestHandlers&,
                                    const IPlatformElement::CommonEventHandlers&>;

// The labels of a group of buttons in a native toolbar. Only the creator `toolbarGroupBegin` gets them; the
// other creators get empty functions.
struct GroupLabels {
    std::function<TmsStringT<wchar_t>()> shortLabel;
    std::function<TmsStringT<wchar_t>()> longLabel;
};

// The colors of a palette in a touch bar.
struct TouchbarPalette {
    std::function<int()> getItemCount;
    std::function<int()> getSelectedItem;  // -1: no selection
    std::function<void(SkCanvas*, int index, const CRect&)> paintItem;
    std::function<void(int index)> onSelect;
};

// The commands of the application menu and of window tabs, for desktops that have these.
class IPlatformApplicationMenu {
public:
    virtual ~IPlatformApplicationMenu() = default;
    virtual void Hide() = 0;
    virtual void HideOthers() = 0;
    virtual void ShowAll() = 0;
    virtual void Minimize() = 0;
    virtual void ToggleFullScreen() = 0;
    virtual void ToggleToolbar() = 0;
    virtual void CustomizeToolbar() = 0;
    virtual void Zoom() = 0;
    virtual void ArrangeInFront() = 0;
    virtual void MoveTabToNewWindow() = 0;
    virtual void MergeAllWindows() = 0;
    virtual void ShowPreviousTab() = 0;
    virtual void ShowNextTab() = 0;
    virtual void ToggleTabBar() = 0;
    virtual void ToggleTabOverview() = 0;
    virtual TmsStringT<wchar_t> GetApplicationName() = 0;
};

class PlatformElementCreators {
public:
    PlainCreator<IPlatformButton, IPlatformButton::SubType> button;
    ControlCreator<IPlatformImageControl> imageControl;
    PlainCreator<IPlatformSpinControl> spinControl;
    PlainCreator<IPlatformStackedSpinControl> stackedSpinControl;
    PlainCreator<IPlatformEditControl> editControl;
    ControlCreator<IPlatformCellComboControl> cellComboControl;
    PlainCreator<IPlatformProgressControl> progressControl;
    ControlCreator<IPlatformPopupSliderControl> popupSliderControl;
    PlainCreator<IPlatformTreeControl> treeControl;
    ControlCreator<IPlatformBrowserControl> browserControl;
    ControlCreator<IPlatformDateTimeControl> dateTimeControl;
    PlainCreator<IPlatformComboBoxControl> comboBoxControl;
    ControlCreator<IPlatformComboBoxExControl> comboBoxExControl;
    ElementCreator<IPlatformSliderControl, PEHandle, const IPlatformElement::CommonRequestHandlers&,
                   const IPlatformElement::CommonEventHandlers&, bool, bool>
        sliderControl;
    // The int is the kind of view: 1 for a list of rows, 2 for a grid of icons. This creator is empty until
    // the application starts.
    ElementCreator<IPlatformListBoxControl, PEHandle, int, bool,
                   const IPlatformListBoxControl::RequestHandlers&,
                   const IPlatformListBoxControl::EventHandlers&>
        listBoxControl;
    PlainCreator<IPlatformContainer> container;
    ControlCreator<IPlatformContentListBoxControl> contentListBoxControl;
    ControlCreator<IPlatformPaletteGrid> paletteGrid;
    ElementCreator<IPlatformCustomControlHost, PEHandle> customControlHost;
    ElementCreator<IPlatformTooltip, PEHandle> tooltip;

    ElementCreator<IPlatformDocumentView, const IPlatformElement&,
                   const IPlatformDocumentView::RequestHandlers&, const IPlatformDocumentView::EventHandlers&>
        documentView;
    ControlCreator<IPlatformDocumentView> documentViewInHandle;

    using FrameWindowCreator = ElementCreator<IPlatformFrameWindow, IVisual&, WFrameWindow&,
                                              const IPlatformFrameWindow::RequestHandlers&,
                                              const IPlatformFrameWindow::EventHandlers&>;
    FrameWindowCreator frameWindow;
    FrameWindowCreator mainFrameWindow;
    ElementCreator<IPlatformApplication, const DATABOUNDAPP_INITDATA&,
                   const IPlatformApplication::RequestHandlers&, const IPlatformApplication::EventHandlers&>
        application;
    ElementCreator<ISystemDialogQuery> systemDialogQuery;

    // Creators for parts of native menus, toolbars and touch bars. All are empty, because the supported
    // desktops have no such parts. A text argument is the GUID of the item.
    ElementCreator<IPlatformKind, PEHandle> menuSeparator;
    ElementCreator<IPlatformKind, PEHandle> toolbarSpacer;
    ElementCreator<IPlatformKind, PEHandle> toolbarFlexibleSpacer;
    ElementCreator<IPlatformKind, PEHandle, const GroupLabels&> toolbarGroupBegin;
    ElementCreator<IPlatformKind, PEHandle, const GroupLabels&> toolbarGroupEnd;
    ElementCreator<IPlatformKind, PEHandle, const GroupLabels&> groupBegin;
    ElementCreator<IPlatformKind, PEHandle, const GroupLabels&> groupEnd;
    ElementCreator<IPlatformKind, PEHandle, const TmsStringT<wchar_t>&> touchbarGroupBegin;
    ElementCreator<IPlatformKind, PEHandle, const TmsStringT<wchar_t>&> touchbarGroupEnd;
    ElementCreator<IPlatformKind, PEHandle> touchbarFlexibleSpacer;
    ElementCreator<IPlatformKind, PEHandle, const TmsStringT<wchar_t>&, const TouchbarPalette&>
        touchbarPalette;
    ElementCreator<IPlatformApplicationMenu> applicationMenu;
};
PlatformElementCreators& GetPlatformElementCreators();

// The created objects own the control that is passed to these functions.
class ButtonImplCreators {
public:
    template <class Impl, class Control, class... Args>
    using Creator = std::function<Impl*(Control&, Args...)>;

    Creator<IButtonImpl, WButton> windowlessButton;
    Creator<IButtonImpl, WButton, bool> textLink;  // the `bool`: whether the text is centered
    Creator<IButtonImpl, WButton> customImage;
    Creator<IButtonImpl, WButton> windowedButton;
    Creator<IButtonImpl, WButton> popupButton;
    Creator<IButtonImpl, WButton> flyoutButton;
    Creator<IButtonImpl, WButton> windowedFlyoutButton;  // always empty
    Creator<ICheckButtonImpl, WCheckButton> windowlessCheck;
    Creator<ICheckButtonImpl, WCheckButton> windowedCheck;
    Creator<IRadioImpl, WRadioButton> windowlessRadio;
    Creator<IRadioImpl, WRadioButton> windowedRadio;
};
ButtonImplCreators& GetButtonImplCreators();

// The element takes ownership of what these functions create.
class VisualCreators {
public:
    std::function<IVisual*(WMainFrame&)> mainFrame;
    std::function<IVisual*(WDialog&, IPopupDialogOwner&, WCmnUI_ToolBarData*, CMNUI_FLYOUT_ANIMATION_STYLE)>
        flyout;
};
VisualCreators& GetVisualCreators();

}  // namespace Framework::UI::Experimental
