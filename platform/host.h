#pragma once
// Interfaces between the framework and the program, its host. The framework also works if the host overrides
// only the pure virtual functions.

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "platform/bindery/data-source.h"
#include "platform/host/unknown.h"
#include "platform/kernel/types.h"
#include "platform/ole/values.h"
#include "platform/utils/any.h"
#include "platform/utils/files.h"
#include "platform/utils/text.h"
#include "platform/utils/workspace.h"

class CMenu;
class CWinApp;
class CWnd;
class ICmnUI_FrameWrkMgr;
class ICmnUI_ModifierKeyMgr;
class ICmnUI_ShortCutKeyMgr;
class IDataContext;
class ITamsoCmn_View;
class WCmnUI_Guid;
namespace Tms2D {
class MappingState;
}
namespace TmsPref {
class GenericPrefs;
}

class ITamsoCmn_Document {
public:
    virtual ~ITamsoCmn_Document() = default;
};

// Runs the commands of embedded objects, which have the numbers 57872 to 57887.
class IOleCommandHandler {
public:
    virtual void InvokeOleMenuCommand(unsigned int command) = 0;

protected:
    ~IOleCommandHandler() = default;
};

namespace TmsComponent {

// Starts and stops the program's extensions. The error callback may be called on any thread.
class IExtensionManager {
public:
    using ErrorCallback = std::function<void()>;
    // The cause of an error. `name`: the add-on that could not be loaded, if known.
    struct ErrorSource {
        TmsStringT<wchar_t> source;
        std::optional<TmsStringT<wchar_t>> name;
    };
    // The callback of QueryErrors. It is called once, with the sources of all errors and one message for all
    // of them.
    using ErrorQuery = std::function<void(std::span<const ErrorSource>, const TmsStringT<wchar_t>& message)>;

    virtual ~IExtensionManager() = default;
    virtual void StartB() = 0;
    virtual void StartA() = 0;
    virtual void PostStartB() = 0;
    virtual void Stop() = 0;
    virtual void QueryErrors(const ErrorQuery& query) = 0;
    virtual void SetErrorCallback(ErrorCallback callback) = 0;
    virtual void AcknowledgeErrors() = 0;
    virtual void PostStartA() = 0;
};

}  // namespace TmsComponent

inline constexpr GUID kPenServiceId = {
    0x33F7BA40, 0xCA64, 0x4E12, {0x89, 0xB2, 0x79, 0x68, 0xF4, 0x2B, 0xAA, 0x62}};
inline constexpr GUID kExtensionServiceId = {
    0x5F3D1849, 0xA26B, 0x4B18, {0x99, 0x0A, 0xF5, 0x84, 0x53, 0xA1, 0xF1, 0xA1}};
inline constexpr GUID kLiquidZoomPanViewId = {
    0x6A5F36BF, 0x0381, 0x4151, {0x87, 0x46, 0x5E, 0xB4, 0xA0, 0x86, 0xE3, 0x1A}};

// Lists the style sheets of add-ons. Those in `app` change the program's UI document, those in `user` the
// user's workspaces.
class IAddonStreams {
public:
    using Callback = std::function<void(std::span<const TmsUtils::NamedStream> app,
                                        std::span<const TmsUtils::NamedStream> user, bool)>;
    virtual bool Enumerate(const Callback& callback) = 0;

protected:
    ~IAddonStreams() = default;
};

class ITamsoCmn_App {
public:
    virtual ~ITamsoCmn_App() = default;
    virtual bool FindInterfaceByIID(const GUID&, void**) { return false; }
    virtual bool QueryService(const GUID&, TmsUtils::Any&) { return false; }
    virtual CWnd* GetMainWnd() = 0;
    virtual ICmnUI_FrameWrkMgr* GetFrameworkManager() = 0;
    virtual IDataContext* GetDataContext() = 0;
    virtual ITamsoCmn_Document* ActiveDocument() { return nullptr; }
    virtual ITamsoCmn_View* ActiveView() { return GetActiveView(); }
    virtual const std::vector<ITamsoCmn_Document*>* GetDocumentList() { return nullptr; }
    virtual ITamsoCmn_View* GetActiveView() { return nullptr; }
    virtual ITamsoCmn_View* GetViewOfDataContext(IDataContext*) { return nullptr; }
    virtual TmsPref::GenericPrefs* GetPreferences() = 0;
    virtual bool HandleText(const TmsStringT<wchar_t>&) { return false; }
    virtual void ReportActivity(const TmsStringT<wchar_t>&) {}
    virtual void NotifyWhatsNewHighlight(const TmsStringT<wchar_t>&) {}
    virtual IOleCommandHandler* GetOleCommandHandler() { return nullptr; }
    virtual bool GetAppIcon(HINSTANCE&, int&) { return false; }
    virtual TmsUtils::comlike_ptr<IDispatch> GetHostedControlObject() { return {}; }
    // A filter that returns true suppresses the boxes of Framework::MessageBoxW: each returns its default
    // answer at once.
    virtual const std::function<bool()>* GetMessageBoxFilter() { return nullptr; }
    virtual TmsStringT<wchar_t> GetMessageBoxCaption() = 0;
    virtual CWnd* GetMessageBoxOwner() { return nullptr; }  // null: the active window
};

// One view on a document. It outlives the document view element that shows it.
class ITamsoCmn_View {
public:
    virtual ~ITamsoCmn_View() = default;
    virtual IDataContext* GetDataContext() = 0;
    virtual bool QueryViewInterface(const GUID&, void**) { return false; }
    virtual Tms2D::MappingState* GetMappingState() { return nullptr; }
    virtual void ReleaseMappingState(Tms2D::MappingState*) {}
};

// Gives the program access to documents, views and key managers. The framework manager implements this
// interface.
class ITamsoCmn_Frame : public ITamsoGeneric {
public:
    virtual ITamsoCmn_Document* ActiveDocument() = 0;
    virtual ITamsoCmn_View* ActiveView() = 0;
    virtual const std::vector<ITamsoCmn_Document*>* GetDocumentList() = 0;
    virtual ICmnUI_FrameWrkMgr* GetFrameworkManager() = 0;
    virtual const ICmnUI_FrameWrkMgr* GetFrameworkManager() const = 0;
    virtual ICmnUI_ModifierKeyMgr* GetModifierKeyMgr() = 0;
    virtual ICmnUI_ShortCutKeyMgr* GetShortCutKeyMgr() = 0;
    virtual const ICmnUI_ShortCutKeyMgr* GetShortCutKeyMgr() const = 0;
    virtual TmsStringT<wchar_t> GetModifierKeyString(const WCmnUI_Guid& item) = 0;

    // Called by programs that use this library, never by the library itself.
    virtual CWnd* GetCWnd() = 0;
    virtual CWnd* GetActiveWnd() = 0;
};

// Finds the workspaces of the user and their files.
class IWorkspaceManagerCore : public ICmnUI_Unknown {
public:
    virtual TmsStringT<wchar_t> GetIniFile() = 0;
    virtual std::vector<WorkspaceFile> GetWorkspaceFiles() = 0;  // also called on a background thread
    virtual WorkspaceFile GetCurrentWorkspaceFile() = 0;
    virtual std::optional<WorkspaceFile> FindWorkspaceFile(const TmsStringT<wchar_t>& name) = 0;
    virtual TmsStringT<wchar_t> GetWorkspaceFolder() = 0;  // of the current workspace; no final separator
    virtual TmsStringT<wchar_t> GetDefaultBase() = 0;      // proposed as the base of a new workspace
    virtual std::vector<std::pair<TmsStringT<wchar_t>, TmsStringT<wchar_t>>> GetIcons() = 0;  // name, file
    // 1: the main frame starts maximized if no place was saved for it.
    virtual int GetStartState() = 0;
};

// Switches, creates, exports and imports workspaces. Functions that return int return 0 for success.
class IWorkspaceManager : public IWorkspaceManagerCore {
public:
    virtual int ReadExportSettings(const TmsStringT<wchar_t>& path,
                                   WorkspaceFileExportSettings& settings) = 0;
    // Copies what the host itself stores in workspaces, such as icons, from `file` to the current workspace.
    virtual void ImportHostData(const WorkspaceFile& file) = 0;
    virtual void BeginChange(int, bool) = 0;
    virtual void EndChange(int, bool) = 0;
    // Makes the previous workspace the current one again after a reload failed. The framework loads it
    // afterwards.
    virtual void Restore() = 0;
    virtual int SwitchTo(const TmsStringT<wchar_t>& name, int, int) = 0;
    virtual void OnSwitchFailed(const TmsStringT<wchar_t>& name) = 0;
    virtual int CreateWorkspace(const TmsStringT<wchar_t>& name, const TmsStringT<wchar_t>& base,
                                const TmsUtils::MultiLanguageString& displayName,
                                const TmsUtils::MultiLanguageString& description) = 0;
    virtual TmsStringT<wchar_t> GetCurrent() = 0;
    virtual TmsStringT<wchar_t> GetDescription(const TmsStringT<wchar_t>& workspace) = 0;
    virtual bool GetBaseValue(const TmsStringT<wchar_t>& name, TmsStringT<wchar_t>& value) = 0;
    virtual TmsStringT<wchar_t> GetWorkspaceDisplayName(
        const TmsStringT<wchar_t>& name) = 0;  // returns an empty text if the workspace does not exist
    virtual bool GetWorkspaceNameFromDisplayName(const TmsStringT<wchar_t>& text,
                                                 TmsStringT<wchar_t>& name) = 0;
    virtual TmsStringT<wchar_t> GetFilesFolder() = 0;
    virtual void RememberFilesFolder(const TmsStringT<wchar_t>& folder) = 0;
    virtual int Export(const TmsStringT<wchar_t>& path, const WorkspaceFileExportSettings& settings) = 0;
    virtual int ImportApplicationPart(const TmsStringT<wchar_t>& file) = 0;
    // Returns the name under which the current workspace now contains the icon. Empty: it was not stored.
    virtual TmsStringT<wchar_t> StoreIcon(const TmsStringT<wchar_t>& path) = 0;
    virtual bool SetInteractionMode(int mode) = 0;
};

// Automation by other programs. Implemented in a separate module.
class IInterop {
public:
    virtual ~IInterop() = default;
};

namespace TmsComponent {

ITamsoCmn_App* GetAppInterface();  // null while there is no host
void SetAppInterface(ITamsoCmn_App* app);
void SetWinApp(CWinApp* app);
bool IsOnMainThread();

// Modal message boxes that need no framework manager. On the headless display the messages are only printed
// and recorded, see ShownTexts.
class MessageMgr {
public:
    static void ShowError(const TmsStringT<wchar_t>& text);
    static void ShowMessage(const TmsStringT<wchar_t>& text);
    static void ShowWarning(const TmsStringT<wchar_t>& text);
    static int ShowConfirmation(unsigned int type,
                                const TmsStringT<wchar_t>& text);  // `type`: see MessageType
    static bool Confirm(const TmsStringT<wchar_t>& question);      // a warning with Yes and No; true: Yes
    static int ShowMessageDialog(const TmsStringT<wchar_t>& text, const TmsStringT<wchar_t>& caption,
                                 const TmsStringT<wchar_t>& instruction, unsigned int type, CWnd* owner);

    // On the headless display the functions above open no dialog. ShownTexts collects the texts of the
    // messages. A test fills Answers with results such as IDYES: each message takes the next one, or uses its
    // default button if there is none.
    static std::vector<TmsStringT<wchar_t>>& ShownTexts();
    static std::vector<int>& Answers();
};

class MenuMgr {
public:
    // The owner receives the chosen command as WM_COMMAND, unless TPM_RETURNCMD or TPM_NONOTIFY is set.
    static BOOL TrackPopupMenu(CMenu* menu, unsigned int flags, int x, int y, CWnd* owner,
                               const RECT* exclude, bool);
};

}  // namespace TmsComponent
