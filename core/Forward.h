/*
 * Declares types without defining them, so that headers can name each other's types without
 * including each other, which also breaks include cycles. A class declared here is incomplete:
 * pointers, references and function declarations may use it, but deriving from it, creating it,
 * calling its members or taking its size needs the header that defines it. The enumerations are
 * complete, because their underlying type is given. Each declaration has to agree with its
 * definition in namespace, template parameters and underlying type. If a definition moves to
 * another namespace, the old line here still compiles and declares an unrelated type.
 */
#pragma once
// Names of the framework's classes and enumerations, for headers that only need pointers and references to
// them.

#include <cstdint>

// core/
class ICmnUI_Unknown;
// SetFrameworkManagerForTests converts a pointer to `_ICmnUI_FrameWrkMgr` into one to this class.
// Such a conversion needs the definition of the derived class, since these names say nothing about
// inheritance. A C-style cast between two classes that are only declared does compile, but it
// reinterprets the address without adjusting it to the base, which goes wrong where the base does
// not lie at offset 0.
class ICmnUI_FrameWrkMgr;
class _ICmnUI_FrameWrkMgr;
class CMNUI_FRMWK_INITDATA;
// The fixed type `int` is what allows this declaration without the list of enumerators. Values of
// the type can be passed and stored, but enumerators such as CMNUI_EVENT_MGR need the defining
// header. This enumeration and the next are distinct types in spite of their equal size, and so
// WCmnUI_FrameWrkMgr can overload GetInterface for both.
enum CMNUI_FRAMEWRK_TYPE : int;
enum CMNUI_INTERFACE_TYPE : int;
class WCmnUI_FrameWrkMgr;
class WAppFrameWrkMgr;
// A class that holds one of these types in a std::unique_ptr must define its destructor where the
// type is complete, because the deleter needs the definition. WCmnUI_FrameWorkMgrPriv shows the
// pattern: its header only declares WDragMgr and others, and its source file includes their
// headers and defines the constructor and the destructor.
class WCmnUI_FrameWorkMgrPriv;
class WLogicalDrawingMgr;
class IRadialCtlMgr;
class IAppFramework;
class WCmnUI_AppFramework;
class IDataboundAppHost;
class DATABOUNDAPP_INITDATA;
class WApplication;
class TabletModeMixin;
class AsyncToken;
class WClipboardListener;
// Nested types cannot be reached through a declaration: a header that uses
// `_ICmnUI_EventMgr::Callback` has to include core/EventMgr.h.
class _ICmnUI_EventMgr;
class WCmnUI_EventMgr;
class IExtensionXsltApplier;
class WCmnUI_ExtensionXsltApplier;
class WCmnUI_DynamicCategory;
class ICmnUI_DynamicCommandsMgr;
class _ICmnUI_DynamicCommandsMgr;
class WCmnUI_DynamicCommandsMgr;
class InteropLoader;
class RulerSystem;
class RulerSet;
class IAppEventBroadcaster;
class IAppEventListener;
class AppEventListener;
class WAppEventRegistrar;
class IGlobalEventBroadcaster;
class IAppPrefObject;
// Takes two parameters, unlike the three templates below it. No default arguments appear here, so
// code that sees only this declaration must name both. The language lets a default argument be
// given just once among the declarations that a source file sees, so a second one in another
// header would not compile.
template <class T, class M>
class CPrefObject;
template <class T>
class CAppPrefObject;
template <class T>
class CBoxPrefObject;
template <class T>
class CSecretAppPrefObject;
class IRecentFilesList;
class RecentFilesList;
class ICmnUI_UIItemFactory;
class _ICmnUI_UIItemFactory;
class WCmnUI_UIItemFactory;
class IControlFactoryFactory;
class WControlTypeRegistrar;
class KeyDisplayNameTable;
namespace Framework::UI {
class WinApplication;
class WinFrameWindow;
class WinMainFrameWindow;
}  // namespace Framework::UI
namespace TmsFrmWk {
class WelcomeScreenDependency;
class FrameworkObjectModelDependency;
}  // namespace TmsFrmWk
namespace Framework::Internal {
class ICustomize;
class CustomizeImpl;
}  // namespace Framework::Internal
namespace Framework {
class CAddRuntimeClassToApplicationModule;
class WarningManager;
}  // namespace Framework
namespace TmsPref {
class GenericPrefs;
// The namespace keeps names as general as Reader and Writer apart from global ones. A using
// directive in a header would undo this for every file that includes it.
class Reader;
class Writer;
class IoPolicy;
class PrefNotFound;
class RegistryIoPolicy;
class NullIoPolicy;
}  // namespace TmsPref
namespace TmsPref::Detail {
class BadConversion;
}  // namespace TmsPref::Detail
namespace Framework::UI::Experimental {
class PlatformElementCreators;
class ButtonImplCreators;
class VisualCreators;
class UIItemCreators;
class PopupPositionDeterminator;
}  // namespace Framework::UI::Experimental

// uiconfig/
class WAppUIConfig;
class WUserUIConfig;
class WExportStyleSheetBuilder;
class WFloatFrameExtractor;
class WAddonUIConfig;
class WCmnUI_UIItemBmp;
class WCmnUI_SmartItemBitmap;
class WImportWorkspaceDS;
class WExportWorkspaceDS;
class WCmnUI_GlobalItemProperties;
class WCmnUI_TemporaryGlobalItemProperties;
class WCmnUI_TempXmlGlobalItemProperties;
class WContainerGIP;
class WCommandBarGIP;
class _ICmnUI_GlobalItemPropMgr;
class WCmnUI_GlobalItemPropMgr;
class XmlAttribProxy;
template <class T>
class XmlAttribProxyT;
class XmlContainer;
class XmlItem;
class XmlItemRef;
class XmlCommandBar;
class XmlColumn;
namespace Framework::Internal {
class IItemProperties;
class IItems;
}  // namespace Framework::Internal

// binding/
namespace Framework {
class IBaseBind;
enum BindTypeEnum : int;
enum UpdateTypeEnum : int;
class IBaseDataBind;
template <class T>
class IDataBind;
template <class T>
class WOneTimeConstantBind;
template <class T>
class WDataBind;
template <class T>
class DynamicDataContextBind;
class BindParseContext;
template <class F>
class WEventBind;
class DropData;
class DataSourceProxy;
}  // namespace Framework
class WDynamicPropertyBase;
template <class T>
class WDynamicProperty;
// The framework's internals release their contexts with IDataContext::Destroy. A plain `delete`
// through a class that is only declared may compile with a warning, but the compiler does not know
// the destructor, and if that destructor does any work, the behavior is undefined.
class IDataContext;
class DataContext;
template <class T>
class ITamsoBinding;
class WBindingEngine;
class WBindingEngineImpl;
class ControlBinding;
template <class C, class T>
class ControlPropT;
template <class C, class E>
class ControlPropT_enum;
template <class C, class F>
class ControlEvent;
class BindingMapDestructor;
class WBindCollection;
class IBindingTracker;
class BindingTracker;
class WCmnUI_ChunkData;
class WCmnUI_ListItem;
template <class T>
class WCmnUI_BaseList;
class WCmnUI_List;
class WCmnUI_ListIter;
class WCmnUI_PlaceholderContentData;
class WDynamicDataSource;
class WXmlNodeDataSource;
class ActiveViewDataContextDS;
namespace Framework::BindingHelpers {
class IInvokableBase;
class NoEventType;
}  // namespace Framework::BindingHelpers
namespace Bindery {
class QueryEngine;
}  // namespace Bindery
namespace Framework::Internal {
class VariantDataBind;
class VariantEventBind;
}  // namespace Framework::Internal

// items/
class WCmnUI_Guid;
// Easily confused with the enumeration below it, whose name only adds `_TYPE`. This class is
// incomplete here and can only be referred to, whereas the enumeration can be a member by value.
class CMNUI_DOCK_POSITION;
enum CMNUI_DOCK_POSITION_TYPE : int;
enum DockPosition : int;
class CoordinateSystem;
enum Orientation : int;
// A catch clause needs the complete class, even if it catches by reference, so code that handles
// one of these classes has to include its definition.
class WCmnUI_Exception;
class WCmnUI_ExceptionItemNotAvailable;
class WCmnUI_ExceptionItemPostConstruct;
class WCmnUI_ExceptionItemNotInBaseline;
class DockSideAccessors;
class DpiAxisScalers;
class WCmnUI_ItemLayoutMgr;
class WCmnUI_FixedWidthLayoutMgr;
class WCmnUI_PopupMenu_ItemLayoutMgr;
class INavigableItem;
enum NavigateBy : int;
class ICmnUI_UIItem;
class _ICmnUI_UIItem;
enum CMNUI_ITEM_CATEGORY : int;
class CMNUI_ITEM_APPEARANCE;
class CMNUI_DRAWINGMGR_ITEMSTATE;
class CMNUI_DRAWINGMGR_BUTTONSTATE;
class CMNUI_DRAWINGMGR_COMMANDDROPDOWNSTATE;
class _ICmnUI_ItemDrawingMgr;
class WCmnUI_ItemDrawingMgr;
class WCmnUI_UIItem;
class WCmnUI_UIItem_NonWnd;
class WCmnUI_UIItem_Spacer;
class ILabeledControlItem;
enum CMNUI_UIITEM_LABEL_POSITION : int;
class WCmnUI_UIItem_Wnd_NoWnd;
class WCmnUI_UIItem_Wnd;
class WCmnUI_AbstractItemVisitor;
class WCmnUI_UIItemCmdUpdate;
class WCmnUI_ReadableCCmdUI;
class IOverlayWindow;
class WOverlayWnd;
class _ICmnUI_ItemBundle;
class CMNUI_ITEM_INIT_INFO;
class WCmnUIItemBundle;
class WCmnUI_TmpItemBundle;
class _ICmnUI_UIItemContainerData;
class WCmnUI_UIItemContainerData;
class WTmpContainerData;
class _ICmnUI_ModeData;
class WCmnUI_ModeData;
class WCmnUI_ItemIterator;
class _ICmnUI_UIItemContainer;
class CWndBase;
class WCmnUI_UIItemContainerWnd;
// Declaring a class more than once is harmless: core/FrameWorkMgrPriv.h repeats this line for
// itself.
class WDragMgr;
class WCmnUIDropSource;
class WCmnUIDropTarget;
class WCmnUI_CustMarker;
class IControlFactory;
class IBindingOwner;
class WCmnUI_Control;
class WCmnUI_LabeledControl;
enum LegacyIconSize : int;
class WSeparator;
class WSpacer;
class WGroupButtonBegin;
class WGroupButtonEnd;
namespace Framework {
class ILayoutItem;
class WLayoutItem;
class IWindowMover;
class WWindowMover;
class ILayoutMgr;
}  // namespace Framework
namespace Framework::Internal {
class IObjectModel;
class ObjectModelImpl;
class WUIDriver;
class IItemIterator;
class OleClipboardInterface;
}  // namespace Framework::Internal
namespace Framework::UI {
// Shares its short name with the global OLE interface IDropSource from the Windows headers. Inside
// Framework::UI the unqualified name means this class and hides the other, which has to be written
// ::IDropSource. A using directive for Framework::UI in a file with the OLE headers makes the
// plain name ambiguous.
class IDropSource;
}  // namespace Framework::UI

// frames/
class IParent;
class IElement;
class WContainer;
class WItem;
class WView;
class WDocker;
class WToolbar;
class WDockHostElement;
class WViewHostElement;
class IVisual;
class WMFCVisual;
class WMFCContainerVisual;
class WMFCViewVisual;
class WMFCDockerVisual;
class IVisitor;
class WVisualVisitor;
class WMFCButtonVisitor;
class WMFCSetDefButtonVisitor;
class WMFCFireDefButtonVisitor;
class IVisitableButton;
// ReloadUI casts an IElement pointer down to this class with static_cast. That compiles only where
// the definition is included, since the compiler must know where the IElement part lies in the
// object.
class WFrameWindow;
class WDialog;
enum CMNUI_FLYOUT_ANIMATION_STYLE : int;
class WCustomTooltip;
class IMainFrame;
class WMainFrame;
class WInPlaceFrame;
class COleResizeBar2;
class WSubFrame;
class SDIFrameDS;
class IUserInterfaceMgr;
class WUserInterfaceMgr;
class ActivationPreventer;
class IPFrameActivationPreventer;
class ITopLevelVisual;
class IFrameVisual;
class IDialogVisual;
class IFrameMessageFilter;
class WSizingMixin;
class WMovingMixin;
class WMFCFrameVisual;
class WMFCMainFrameVisual;
class WMFCInPlaceFrameVisual;
class WMFCToolFrameVisual;
class WMFCDialogVisual;
class IPopup;
class WMFCPopupDialogVisual;
class WMFCFlyoutVisual;
class WMFCPopupWidgetVisual;
class WMFCTooltipVisual;
class CustomTooltip;
class WBehaviorBase;
class WBehavior;
class WTabBehavior;
class WClickTabBehavior;
class WUpdateTabBehavior;
class WRPopupMenuBehavior;
class WInsertBeforeBehavior;
class WInsertAfterBehavior;
class WSheetTabWnd;
class WItemInfo;
class WSheetTabInfoArray;
class WSheetTabStatButton;
class CTabOleDropTarget;
class TABCLICKINFO;
class WTabView;
class WDragWnd;
class TaskbarCallbacks;
class Win7Taskbar;
class ProxyWnd;
class PopupMenuDS;
namespace Framework::Internal {
class IFrameWindow;
class IUIMgr;
}  // namespace Framework::Internal
namespace Glazier {
class FrameData;
}  // namespace Glazier
namespace Framework::UI {
class ISizingMixin;
}  // namespace Framework::UI
namespace Framework {
class IAppTabView;
class IDesktopTaskbar;
}  // namespace Framework

// containers/
namespace Framework {
class IDockItem;
class IDockSource;
class IDockTarget;
}  // namespace Framework
class DropZone;
class ICompositeItem;
class ICompositeItemVisualChild;
class WDragSourceMixin;
class WBasePopupDialogOwner;
class IScrollHandler;
class WCompositeItemBase;
class ItemContDS;
class WCompositeItem;
class WGridContainer;
class WCmnUI_DockPanelLayoutMgr;
class WTrackerWnd;
class WDockHost;
class DockHostLayout;
class WViewHost;
class WViewContainer;
class WDockerContainer;
class DocumentTabSwitcher;
class ITabStripOwner;
class WTabStripMixin;
class WTabStripTab;
class ButtonStrategy;
class ViewHostDS;
class WViewAddRemovePopupOwner;
class WSplitterItem;
class WSplitLayoutMgr;
class WCmnUI_UIStandaloneItemContainer;
namespace Framework::Internal {
class IAbstractDockItem;
class IAbstractDockItemCoupler;
class IDockHost;
class IViewHost;
class IViewContainer;
}  // namespace Framework::Internal

// commandbars/
namespace Framework::Internal {
class IKeySequence;
class IKeyIterator;
class IBarData;
class IBarInstance;
class IBarDataCollection;
}  // namespace Framework::Internal
class WKeySequence;
// The only struct in this header. The keyword should match the definition: the language treats
// class and struct alike here, but Microsoft's compiler encodes the difference in the names it
// gives to the linker, so a mismatch can leave functions unresolved.
struct KeyRecord;
class _ICmnUI_KeyMgr;
class WCmnUI_KeyMgr;
class _ICmnUI_KeyTable;
class WCmnUI_KeyTable;
class WCmnUI_KeyIterator;
class ICmnUI_ShortCutKeyMgr;
class _ICmnUI_ShortCutKeyMgr;
class WCmnUI_ShortCutKeyMgr;
class ICmnUI_ModifierKeyMgr;
class _ICmnUI_ModifierKeyMgr;
class WCmnUI_ModifierKeyMgr;
class WCmnUI_BarDataMgr;
class BarReloadState;
class WCmnUI_ToolBarData;
class WCommandHandlingEmulator;
class WQuickCustomizeDS;
class WToolbarContainer;
class WTBCPopupDialogOwner;
class WTBContextPopupDialogOwner;
class WTBOverflowPopupDialogOwner;
class WTBCQuickCustPopupDialogOwner;
class WMenuBarContainer;
class WPopupMenuContainer;

// buttons/
class IPopupDialogOwner;
class WFlyoutConductor;
template <class T>
class WPianoFlyoutOwner;
class WCanBlockPianoMode;
class WDropDownWindowLauncher;
class WDropDownButtonHelper;
class WSimpleDropDownButtonHelper;
class WCommandDropDownButtonHelper;
class WCmnUI_UIItem_Button;
class WCmnUI_UIItem_InvisibleButton;
class WCmnUI_UIItem_BaseDropDownButton;
class WCmnUI_UIItem_SimpleDropDownButton;
class WCmnUI_UIItem_CommandDropDownButton;
class WCmnUI_DropDownDlgBtn;
class WCmnUI_UIItem_MenuButton;
class WCmnUI_UIItem_FlyoutButton;
class WCmnUI_UIItem_TimedFlyoutButton;
class WCmnUI_ToolFlyoutButton;
class WCmnUI_UIItem_FlyoutBuddyButton;
class WCmnUI_FlyoutButton;
class WButtonFlyoutPair;
class WCmnUI_UIItem_MacroButton;
class IControlImpl;
class IButtonImpl;
class AbstractButtonImpl;
class ICheckButtonImpl;
class AbstractCheckButtonImpl;
class IRadioImpl;
class AbstractRadioButtonImpl;
class WControl;
class WButton;
class WButtonFactory;
class WCheckButton;
class WCheckButtonFactory;
class WRadioButton;
class WGroupedRadioButtonFactory;
class IdentifierButton;
class ID_CString;
class WVisitorButton;
template <class T>
class WBaseWindowlessButtonImpl;
template <class T>
class WWindowlessButtonImpl;
class WWindowlessLinkButtonImpl;
class WCustomImageButtonImpl;
class WWindowlessFlyoutButtonImpl;
class WIdFlyoutButtonImpl;
class WWindowlessCheckImpl;
class WWindowlessRadioImpl;
template <class T>
class WBaseWindowedItemImpl;
class WMFCButtonImpl;
class WMFCCheckImpl;
class WMFCRadioImpl;
class WCmnUI_DynamicButton;
class WDynamicButtonFactoryBase;
class WDynamicButtonFactory;
class WDynamicMenu;
class WDynamicMenuFactoryBase;
class WDynamicMenuFactory;
class WCmnUI_UIItem_PlaceHolder;
class WCmnUI_UIItem_ToolsPlaceholder;
class WCmnUI_PlaceHolder;
class WCmnUI_ToolTray;
namespace Framework::Internal {
class IFlyoutConductor;
}  // namespace Framework::Internal

// datasources/
class ModalResultDS;
class WDeleteWorkspaceConfirmDS;
class NewWorkspaceDS;
class WPaletteGridDS;
class WResizedIcon;
class FrameWndDataSource;
class WWhatsNewDataSource;
class HelpLinks;
class WheelRouting;
class MessageBoxDS;
class ProgressBarDialogDS;
class WAboutBoxDS;
class WAboutInfo;
class LegalNoticeLicenseHtmlDS;
class WSysInfoDS;
namespace Framework {
// The Windows headers declare a function with this name and, in Unicode builds, define MessageBox
// as a macro for it. Therefore `Framework::MessageBox` also arrives at this class after those
// headers. Within the namespace Framework, a call of the Windows function has to be written
// ::MessageBoxW, because this class hides it.
class MessageBoxW;
}  // namespace Framework

// xplatform/
namespace Framework::UI::Experimental {
class IPlatformElementHolder;
class WItemBase;
class WDocumentView;
// A different type from the global WBrowser further down. The same holds for WDateTime and
// WListBox, which also exist in both scopes. Code inside Framework::UI::Experimental gets the
// nested class by the plain name and needs `::WBrowser` for the global one. If this line were
// missing, the same code could quietly pick the global class instead.
class WBrowser;
}  // namespace Framework::UI::Experimental
class PlatformTooltipHelper;
class ILiquidZoomPanView;
class WDocumentViewDS;
class WDocumentViewFactoryDS;
namespace Framework::UI {
class SimpleNativeElement;
}  // namespace Framework::UI
namespace Framework {
class ICWndReplacement;
}  // namespace Framework

// xplatform/lists/
template <class T>
class WListDataControl;
class WNavigableList;
class WNavigableListEntryBase;
class WNavigableListEntry;
class WNavigableListFlyoutOwner;
template <class B>
class WNavigableListCompositeEntry;
class PartRecord;
class CellComboBoxDS;
class WComboBoxExDS;
namespace Framework::UI::Experimental {
class ListItem;
class WXmlListItemModel;
class ItemBaseMixinHost;
class CrossplatformWindowLessItemMixinHost;
class WDateTime;
class WListBox;
class WContentListBox;
class WCellCombo;
class WComboBoxEx;
class WGridPicker;
}  // namespace Framework::UI::Experimental
namespace Framework::UI {
template <class T>
class WXmTreeItemModelBase;
}  // namespace Framework::UI
namespace Framework {
class ITreeCtrlListener;
}  // namespace Framework

// xplatform/grids/
namespace Framework::UI::Experimental {
class WScrollSupport;
class WColorGrid;
class WCrossPlatformPaletteGrid;
class WStaticImageControl;
class WImageControl;
class WImageSlider;
class WAnchorsControl;
class WMarkersControl;
class WPopupSlider;
class WThumbScroll;
class WSpinControlValueUtility;
class WCustomControlHost;
}  // namespace Framework::UI::Experimental
namespace Framework {
class Marker;
class MarkerLink;
}  // namespace Framework
class MarkerImage;
class Hash3Fields;

// controls/
class WCmnUI_ProgressCtrl;
class WCmnUI_UIItem_StatusText;
class WCmnUI_UIItem_ColorSwatch;
class WCmnUI_StatusText;
class WBrowser;
class WDocEventHandler;
class WCmnUI_UIItem_ComboBox;
class WCmnUI_UIItem_ComboEdit;
class WCmnUI_ComboBox;
class WCmnUI_ComboEdit;
class WCmnUI_ComboBoxEx;
class WCmnUI_ComboExEdit;
class WComboBoxContentButton;
class ComboBoxExDS;
class WCmnUI_CellCombo;
class WCmnUI_PreviewWindow;
class WCmnUI_UIItem_EditBox;
class WCmnUI_EditBox;
class WDateTime;
class WCmnUI_GridPicker;
class WCmnUI_UIItem_LegacyDialog;
class WCmnUI_WPFHost;
class WWPFHostFactoryBase;
class WWPFHostFactory;
class WPFHostSizeInfo;
// Naming a pointer to a specialization such as CForwardingOleDropTarget<WListBox> does not
// instantiate the template, so its argument may be incomplete as well. Creating an object or
// calling a member does instantiate it and needs the definition of the template.
template <class T>
class CForwardingOleDropTarget;
class WListBox;
namespace Framework::Internal {
class IBrowser;
}  // namespace Framework::Internal

// controls/grids/
class WPaletteGrid;
class WMouseClickMixin;
class WrappingGrid;
class WCmnUI_UIItem_SpinBase;
class WCmnUI_UIItem_SpinCtrl;
class WCmnUI_SpinCtrl;
class WCmnUI_UIItem_SliderCtrl;
class WCmnUI_Slider;
class WCmnUI_UIItem_PopupSliderSpinCtrl;
class WCmnUI_PopupSlider;
class WCmnUI_UIItem_StackedSpinCtrl;
class WCmnUI_StackedSpinCtrl;
class WStackedSpinCtrlFactory;
class WCmnUI_Scrollbar;
class WCmnUI_TreeCtrl;
class CTreeDropTarget;
class Markers;
class WVariableItemListBox;
