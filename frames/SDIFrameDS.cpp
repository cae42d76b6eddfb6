/*
 * Serves properties that are not registered in advance but recognised by their names. FindWindow
 * parses a name such as "docker:" + id and keeps one Window for each property in `windows`.
 * GetDynamicType tells the type behind a name, and GetDynamicDelegate binds a getter or setter to
 * the Window. Reading then asks the user interface manager whether the window is open, and writing
 * opens or closes it, both in the data context that FindContext picks at that moment. The
 * delegates point directly to a Window, so entries of the map must not be removed while delegates
 * are in use.
 */
#include "frames/SDIFrameDS.h"

#include "binding/ActiveViewDataContextDS.h"
#include "binding/IDataContext.h"
#include "commandbars/BarDataMgr.h"
#include "core/DocumentLog.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "frames/MainFrame.h"
#include "frames/UserInterfaceMgr.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/UserUIConfig.h"

namespace {

using Str = TmsStringT<wchar_t>;

[[maybe_unused]] DataSourceFactory<SDIFrameDS> frameFactory(L"view");

}  // namespace

// A property for a panel, dialog or toolbar: 1 while it is open.
struct SDIFrameDS::Window {
    enum Kind { Docker, Dialog, Toolbar };

    // Returns the data context in which the panel, dialog or toolbar `id` is opened and closed. This is the
    // data context of the application frame if `id` is already open in this data context, or if there is no
    // document. Otherwise, it is the data context of the active document's frame.
    IDataContext* FindContext() const {
        WUserInterfaceMgr* manager = FindManager();
        WFrameWindow* frame = manager ? manager->FindActiveViewFrame() : nullptr;
        WFrameWindow* main = manager ? manager->GetMainFrame() : nullptr;
        // The main frame wins only if the window is already open there. So closing reaches a
        // window of the main frame even while a document is active.
        if (main && manager->IsFrameOpen(id, main->GetDataContext())) frame = main;
        return frame ? frame->GetDataContext() : nullptr;
    }
    WUserInterfaceMgr* FindManager() const { return UIMgrOf(source.DataSourceImpl::GetDataContext()); }
    bool FindDefinition(const wchar_t* path) const {
        IDataContext* const context = source.DataSourceImpl::GetDataContext();
        ICmnUI_FrameWrkMgr* const manager = context ? context->GetFrameworkManager() : nullptr;
        WCmnUI_FrameWorkMgrPriv* const priv = PrivOf(manager);
        const WXPath definition = WXPath::Format(path, id);
        // Without the private manager there is nothing to search, so the window counts as defined
        // and no fault is logged.
        if (!priv || priv->GetAppUIConfig().GetDoc().GetRootNode().DoesNodeExist(definition) ||
            priv->GetUserUIConfig().GetDoc().GetRootNode().DoesNodeExist(definition))
            return true;
        WCmnUI_BarDataMgr* const bars = BarDataMgrOf(manager);
        // Toolbars can also be known to the bar manager without being in either configuration, so
        // they get this second search.
        return kind == Toolbar && bars && bars->FindBarData(WCmnUI_Guid(id), context);
    }
    int IsOpen() {
        IDataContext* context = FindContext();
        // A context that is not null implies a manager that is not null, as FindContext gets its
        // frame from the manager. SetOpen relies on this, too.
        return context && FindManager()->IsFrameOpen(id, context);
    }
    void SetOpen(const int& open) {
        IDataContext* context = FindContext();
        if (!context) return;
        WUserInterfaceMgr& manager = *FindManager();
        const WCmnUI_Guid guid(id);
        // Closing is the same for all three kinds. Any value but 0 opens the window.
        if (!open) return manager.CloseDialog(guid, IUserInterfaceMgr::CloseAtOnce, context);
        if (kind == Dialog)
            manager.ShowDialog(guid, context);
        else if (kind == Toolbar)
            manager.ShowToolbar(guid, guid, context, nullptr);
        else {
            const SDIFrameDS* frame = FindSDIFrameDS(context);
            // Only a panel of the main frame is asked to float, and only in SDI mode. A context
            // without an SDIFrameDS counts as not being the main frame.
            const bool floats = manager.IsSDIMode() && frame && EqualsNoCase(frame->frameId, MainFrameId);
            manager.ShowDocker(guid, context, floats, nullptr);
        }
    }

    SDIFrameDS& source;
    Kind kind;
    Str id;
    bool isDefined = true;
};

SDIFrameDS::~SDIFrameDS() {
    // Without a frame id, this object never named a frame, so there is none to close.
    if (frameId.IsEmpty()) return;
    IDataContext* context = DataSourceImpl::GetDataContext();
    if (IUserInterfaceMgr* manager = context ? context->GetUIMgr() : nullptr)
        manager->HideOrDestroyFrame(frameId, context);
}

SDIFrameDS::Window* SDIFrameDS::FindWindow(const Str& property) {
    static constexpr struct {
        const wchar_t* prefix;
        Window::Kind kind;
        const wchar_t *definition, *name;
    } kinds[] = {{L"docker:", Window::Docker, L"dockers/dockerData[@guid='%s']", L"panel "},
                 {L"dialog:", Window::Dialog, L"dialogs/dialog[@guid='%s']", L"dialog "},
                 {L"toolbar:", Window::Toolbar, L"commandBars/commandBarData[@guid='%s']", L"toolbar "}};
    for (const auto& [prefix, kind, definition, name] : kinds) {
        if (!property.BeginsWith(prefix)) continue;
        // For a new property, this inserts a null pointer that is filled at once. The definition
        // is therefore searched only on first use, and one that is added later goes unnoticed.
        auto& window = windows[property];
        if (!window) {
            // The id is what follows the prefix: "docker:abc" gives "abc", as the prefix has 7
            // characters.
            window.reset(new Window{*this, kind, property.Mid(static_cast<int>(std::wcslen(prefix)))});
            window->isDefined = window->FindDefinition(definition);
        }
        // The fault is logged at each lookup, but the Window is still returned, so the property
        // exists and can be read and set.
        if (!window->isDefined)
            Framework::DocumentPlace::LogFault(Str(L"there is no ") + name + L"\"" + window->id + L"\"");
        return window.get();
    }
    return nullptr;
}

TmsUtils::DelegateMemento SDIFrameDS::GetDynamicDelegate(const Str& name, const runtime_type_base& type) {
    const bool reads = name.BeginsWith(L"get_") && type.IsSameType(TypeOf<int()>());
    const bool writes = name.BeginsWith(L"put_") && type.IsSameType(TypeOf<void(const int&)>());
    // Drops the four characters of "get_" or "put_": "get_docker:abc" looks up "docker:abc". A
    // name with the wrong function type gets an empty delegate.
    Window* window = reads || writes ? FindWindow(name.Mid(4)) : nullptr;
    if (!window) return {};
    return reads ? TmsUtils::DelegateMemento(TmsUtils::MakeDelegate<&Window::IsOpen>(window))
                 : TmsUtils::DelegateMemento(TmsUtils::MakeDelegate<&Window::SetOpen>(window));
}

const runtime_type_base* SDIFrameDS::GetDynamicType(const Str& name) {
    // The bare name has the type of the value, while the names with "get_" and "put_" have the
    // types of the functions that GetDynamicDelegate accepts.
    if (FindWindow(name)) return &TypeOf<int>();
    if (name.BeginsWith(L"get_") && FindWindow(name.Mid(4))) return &TypeOf<int()>();
    if (name.BeginsWith(L"put_") && FindWindow(name.Mid(4))) return &TypeOf<void(const int&)>();
    return nullptr;
}

SDIFrameDS* AddSDIFrameDS(IDataContext* context) {
    if (!context) return nullptr;
    IDataSource* held =
        context->AddDataSource(SDIFrameDS::CreateDataSourceInstance(context->GetDataSourceProvider()));
    // Uses what AddDataSource returns and not the new instance, because the context may already
    // hold one. The cast turns null into null.
    return dynamic_cast<SDIFrameDS*>(held);
}

SDIFrameDS* FindSDIFrameDS(IDataContext* context) { return Framework::FindDataSource<SDIFrameDS>(context); }
