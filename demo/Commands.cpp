/*
 * Registers the demo's commands with the UI framework. A table ties each command id to its item
 * name and, for some, an icon; CreateCommandItems walks through it, creates an item for each row
 * and then sets the icon on the item's global properties. It needs the framework manager and its
 * data context to exist already.
 */
#include "demo/Commands.h"

#include "binding/IDataContext.h"
#include "core/IFrameWrkMgr.h"
#include "core/IUIItemFactory.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

namespace {

// `item` is the GUID of the command in DemoUI.xml, and the identifier of its texts in Demo.xml.
struct CommandInfo {
    Command id;
    const wchar_t* item;
    // Null means that CreateCommandItems sets no icon, as for CommandSaveAs.
    const wchar_t* icon = nullptr;
};

// A command without a row here gets no item from CreateCommandItems.
constexpr CommandInfo commands[] = {
    {CommandNew, L"demo-new", L"guid://demo-new"},
    {CommandOpen, L"demo-open", L"guid://demo-open"},
    {CommandSave, L"demo-save", L"guid://demo-save"},
    {CommandSaveAs, L"demo-save-as"},
    {CommandExit, L"demo-exit"},
    {CommandUndo, L"demo-undo", L"guid://demo-undo"},
    {CommandRedo, L"demo-redo", L"guid://demo-redo"},
    {CommandCopy, L"demo-copy"},
    {CommandDelete, L"demo-delete", L"guid://demo-delete"},
    {CommandSelectAll, L"demo-select-all"},
    {CommandBringToFront, L"demo-front"},
    {CommandSendToBack, L"demo-back"},
    {CommandZoomIn, L"demo-zoom-in", L"guid://demo-zoom-in"},
    {CommandZoomOut, L"demo-zoom-out", L"guid://demo-zoom-out"},
    {CommandZoomActual, L"demo-zoom-actual"},
    {CommandZoomAll, L"demo-zoom-all", L"guid://demo-zoom-all"},
    {CommandDarkScheme, L"demo-dark"},
    {CommandHelp, L"demo-help-index"},
    {CommandAbout, L"demo-about"},
};

}  // namespace

void CreateCommandItems() {
    ICmnUI_FrameWrkMgr* manager = GetFrameworkManager();
    auto* factory = manager->GetInterface<_ICmnUI_UIItemFactory>();
    IDataContext* context = manager->GetDataContext();
    for (const CommandInfo& command : commands) {
        // The item has to be created first, since the GUID returned here is the key to the
        // properties that take the icon.
        const WCmnUI_Guid guid = factory->CreateTemporaryCommandItem(context, command.id, command.item);
        if (command.icon) context->GetGIPMgr()->GetItemProperties(guid).SetIcon(command.icon);
    }
}
