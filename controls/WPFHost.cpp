/*
 * Hosts a managed control through functions loaded at run time from an interop module. The factory
 * loads the module, asks it for the properties and events of the managed type, and creates their
 * binds. CreateItem then lets the module create the window, attaches it to this object and gets
 * the wanted sizes in `sizeInfo`, which Measure refreshes and the layout reads. DestroyItem undoes
 * this, detaching the window before the module destroys it.
 */
#include "controls/WPFHost.h"

#include <unordered_map>

#include "containers/UIStandaloneItemContainer.h"
#include "core/DpiScale.h"
#include "items/Exception.h"
#include "platform/host.h"
#include "platform/kernel/modules.h"
#include "platform/tmsctl/application.h"
#include "uiconfig/GlobalItemProperties.h"

using TmsUtils::MakeDelegate;

namespace {

using ManagedName = TmsStringT<wchar_t>;
using SizeScaling = TmsUtils::Delegate<CSize(CSize)>;

const ElementRegistration<WWPFHostFactory> wpfhost_factoryfactory(L"wpfhost");

// Key of the layout event in the shared binds. SetBinds, CreateItem and DestroyItem must agree on
// it.
constexpr const wchar_t* layoutChangedName = L"OnInvalidateLayout";

// The functions that the interop module exports. Each may be null. The module is never unloaded.
struct InteropModule {
    void (*lookupProperties)(const ManagedName& type, std::unordered_map<ManagedName, ManagedName>& types);
    void (*lookupEvents)(const ManagedName& type, std::vector<ManagedName>& names);
    void (*querySizeInfo)(HWND window, WPFHostSizeInfo& sizeInfo, const SizeScaling& scaling);
    void (*setTransformScaleFactor)(HWND window, double factor);
    HWND(*createChild)
    (HWND parent, const RECT& rect, const ManagedName& type, WBindCollection& binds,
     WPFHostSizeInfo& sizeInfo, const SizeScaling& scaling, IDispatch* hostObject);
    void (*destroyInterop)(HWND window);
    BOOL (*preTranslateMessage)(MSG* message);

    void Load();
};
InteropModule interop{};

void InteropModule::Load() {
    // A found `lookupProperties` marks the module as loaded, so later factories return here. As
    // long as it is null, each new factory tries again.
    if (lookupProperties || !TmsUtl::IsDotNetInstalled()) return;
    const HMODULE module = LoadLibraryW(SystemIO::Path::Combine(INIGetConnectDir(), L"TmsInterop.dll"));
    if (!module) return;
    // F is deduced from the field, so the cast follows the field's declared signature. A name that
    // the module does not export stores null.
    const auto find = [module]<class F>(const char* name, F*& entry) {
        entry = reinterpret_cast<F*>(GetProcAddress(module, name));
    };
    find("LookupProperties", lookupProperties);
    find("LookupEvents", lookupEvents);
    find("QuerySizeInfo", querySizeInfo);
    find("SetTransformScaleFactor", setTransformScaleFactor);
    find("CreateChild", createChild);
    find("DestroyInterop", destroyInterop);
    find("PreTranslateMessage", preTranslateMessage);
}

// The binds of managed properties

template <class T>
Framework::IBaseBind& BindManaged(IControlFactory& factory, const WXmlNode& node, IDataContext* context,
                                  const ManagedName& name, WBindCollection& owner) {
    return factory.CreateDataBind<T>(node, context, name, owner);
}
constexpr struct {
    const wchar_t* name;
    decltype(&BindManaged<int>) bind;
} managedTypes[] = {
    {L"System.String", BindManaged<ManagedName>}, {L"System.Int32", BindManaged<int>},
    {L"System.Int64", BindManaged<long long>},    {L"System.UInt64", BindManaged<unsigned long long>},
    {L"System.IntPtr", BindManaged<long long>},   {L"System.UIntPtr", BindManaged<long long>},
    {L"System.UInt32", BindManaged<unsigned>},    {L"System.Double", BindManaged<double>},
    {L"System.Boolean", BindManaged<int>},
};

Framework::IEventBind* MakeManagedEvent(void*) { return new Framework::WEventBind<void()>(); }

}  // namespace

// The factory

WWPFHostFactory::WWPFHostFactory(const TmsStringT<wchar_t>& elementName, ICmnUI_FrameWrkMgr& manager)
    : WWPFHostFactoryBase(elementName, manager) {
    interop.Load();
}

void WWPFHostFactory::CreateBinds(WXmlNode node, IDataContext* context, WBindCollection& binds) {
    WWPFHostFactoryBase::CreateBinds(node, context, binds);
    ManagedName type;
    // The base class has to create the binds first, because the type name is read from one of
    // them.
    static_cast<Framework::IDataBind<ManagedName>*>(binds.GetBind(L"hostedType"))->Read(type);
    const auto add = [&](const ManagedName& name, auto&& makeBind) {
        if (!node.DoesNodeExist(ManagedName(L"@") + name)) return;
        try {
            binds.SetAt(name, &makeBind());
        } catch (const WCmnUI_ExceptionItemPostConstruct&) {  // skips this attribute, but binds the others
        }
    };

    std::unordered_map<ManagedName, ManagedName> properties;
    // Without this function the map stays empty, and the loop below binds nothing.
    if (interop.lookupProperties) interop.lookupProperties(type, properties);
    for (const auto& [name, valueType] : properties)
        for (const auto& known : managedTypes)
            if (valueType == known.name)
                add(
                    name, [&]() -> auto& { return known.bind(*this, node, context, name, binds); });

    std::vector<ManagedName> events;
    if (interop.lookupEvents) interop.lookupEvents(type, events);
    // MakeManagedEvent ignores its argument, so the object pointer in this delegate has no
    // meaning.
    const TmsUtils::Delegate<Framework::IEventBind*()> maker(const_cast<char*>(""), &MakeManagedEvent);
    for (const ManagedName& name : events)
        add(
            name, [&]() -> auto& { return CreateEventBind(node, context, name, maker, binds); });
}

// The control

WCmnUI_WPFHost::WCmnUI_WPFHost(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties), layoutChanged(MakeDelegate<&WCmnUI_WPFHost::OnInvalidateLayout>(this)) {}

BindingMap WCmnUI_WPFHost::GetBindingMap() {
    static const BindingMapDestructor map{Prop(L"hostedType", &WCmnUI_WPFHost::hostedType)};
    return map;
}

void WCmnUI_WPFHost::SetBinds(WBindCollection& binds) {
    binds.SetAt(layoutChangedName, &layoutChanged);
    WCmnUI_Control::SetBinds(binds);
}

int WCmnUI_WPFHost::CreateItem(CWnd* parent) {
    if (!interop.createChild) return 0;
    window = this;
    OnItemCreated();
    // Brings the type name up to date before it is passed to the module below.
    hostedType.Update(true);

    CRect rect = GetLayoutRect();
    constexpr int unlimited = 0x1FFFFF;  // the control finds its own size
    // Only the position comes from the layout rectangle. The layout later sets the real size.
    rect.right = rect.left + unlimited;
    rect.bottom = rect.top + unlimited;
    WBindCollection& binds = GlobalProperties()._Binds();
    // All controls of the same item share `binds`, so the event stored there may belong to another control.
    binds.SetAt(layoutChangedName, &layoutChanged);
    ITamsoCmn_App* const app = TmsComponent::GetAppInterface();
    const TmsUtils::comlike_ptr<IDispatch> hostObject =
        app ? app->GetHostedControlObject() : TmsUtils::comlike_ptr<IDispatch>();
    const HWND hosted =
        interop.createChild(parent ? parent->GetSafeHwnd() : nullptr, rect, hostedType, binds, sizeInfo,
                            MakeDelegate<&WCmnUI_WPFHost::ScaleSize>(this), hostObject.get());
    if (!hosted) {
        LogFault(L"\"hostedType\": the program created no control for \"" + hostedType.GetValue() + L"\"");
        return 0;
    }
    // From here on this object stands for the hosted window, which InvalidateLayoutMetrics below
    // needs in order to pass on the scale factor and measure again.
    Attach(hosted);
    const int result = WCmnUI_UIItem_Wnd::CreateItem(parent);
    InvalidateLayoutMetrics();
    return result;
}

void WCmnUI_WPFHost::DestroyItem() {
    // Detach gives null when there is no window, so a second call, or one after a failed creation,
    // goes straight to the base class.
    if (const HWND hosted = Detach()) {
        if (interop.destroyInterop) interop.destroyInterop(hosted);
        WBindCollection& binds = GlobalProperties()._Binds();
        // Another control may have replaced the entry with its own event, which must stay.
        if (binds.Find(layoutChangedName) == &layoutChanged) binds.Remove(layoutChangedName);
    }
    WCmnUI_UIItem_Wnd::DestroyItem();
}

// Keys

int WCmnUI_WPFHost::OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) {
    if (key != VK_RETURN || !GetSafeHwnd()) return 0;
    const HWND focus = ::GetFocus();
    // Rebuilds the key message for the focused child, or for the host window if the focus is
    // elsewhere. The repeat count goes into the low word and the flags into the high word: 1 and
    // 0x1C give 0x001C0001.
    const MSG message{.hwnd = ::IsChild(m_hWnd, focus) ? focus : m_hWnd,
                      .message = WM_KEYDOWN,
                      .wParam = VK_RETURN,
                      .lParam = MAKELPARAM(repeat, flags)};
    // Posts the WM_CHAR that belongs to the key, for controls that react to the character.
    TranslateMessage(&message);
    DispatchMessageW(&message);
    return 1;
}

BOOL WCmnUI_WPFHost::PreTranslateMessage(MSG* message) {
    // The range covers WM_KEYDOWN, WM_KEYUP and WM_CHAR, which are 0x100 to 0x102. Combinations
    // with Alt start at 0x104 and are left out.
    const bool isKey = message->message >= WM_KEYDOWN && message->message <= WM_CHAR;
    return isKey && interop.preTranslateMessage && interop.preTranslateMessage(message);
}

// Size

CSize WCmnUI_WPFHost::ScaleSize(CSize size) {
    return DpiScale::ScaleSize(GetLayoutMetrics(), size.cx, size.cy);
}

void WCmnUI_WPFHost::Measure() {
    if (interop.querySizeInfo && HasWindow())
        interop.querySizeInfo(m_hWnd, sizeInfo, MakeDelegate<&WCmnUI_WPFHost::ScaleSize>(this));
}

void WCmnUI_WPFHost::OnInvalidateLayout() {
    if (!interop.querySizeInfo || !HasWindow()) return;
    // Measures before the parent is invalidated, because the new layout reads `sizeInfo`.
    Measure();
    InvalidateParentLayout();
    if (auto* const alone = dynamic_cast<WCmnUI_UIStandaloneItemContainer*>(GetItemContainer()))
        alone->UpdateItems();
}

void WCmnUI_WPFHost::InvalidateLayoutMetrics() {
    // The scale factor goes first, so that the measurement below sees the control at its new
    // scale.
    if (interop.setTransformScaleFactor && HasWindow())
        interop.setTransformScaleFactor(m_hWnd, GetLayoutMetrics().Scale());
    Measure();
    WCmnUI_UIItem_Wnd::InvalidateLayoutMetrics();
}

Framework::LayoutProperties WCmnUI_WPFHost::CalculateLayoutProperties(CMNUI_DOCK_POSITION) {
    const CRect padding = GetPadding();
    // Gives the padded minimum, capped by the maximum but not below the padded desired size. With
    // desired 100, maximum 300 and padding 10, a minimum of 50 gives 110 and a minimum of 200
    // gives 210.
    const auto fit = [](int desired, int minimum, int maximum, int pad) {
        return std::max(std::min(minimum + pad, maximum), desired + pad);
    };
    const CSize pad(padding.left + padding.right, padding.top + padding.bottom);
    const auto& [desired, minimum, maximum] = sizeInfo;
    Framework::LayoutProperties properties;
    properties.preferred = desired + pad;
    properties.minimum = CSize(fit(desired.cx, minimum.cx, maximum.cx, pad.cx),
                               fit(desired.cy, minimum.cy, maximum.cy, pad.cy));
    // Raised to the preferred size where the control's own maximum is smaller: maximum 80, desired
    // 100 and padding 10 give 110. Together with the cap in `fit`, this keeps the minimum from
    // exceeding the maximum.
    properties.maximum =
        CSize(std::max<int>(maximum.cx, desired.cx + pad.cx), std::max<int>(maximum.cy, desired.cy + pad.cy));
    const bool isAlone = dynamic_cast<WCmnUI_UIStandaloneItemContainer*>(GetItemContainer());
    properties.stretchFlags = Framework::Stretch_Both;
    if (isAlone) properties.stretchFlags &= ~uint32_t{Framework::Stretch_Bottom};
    return properties;
}

void WCmnUI_WPFHost::PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) {
    UTLRemoveCompositedStyle(window);
    WCmnUI_UIItem_Wnd::PerformLayoutInRect(rect, mover);
}
