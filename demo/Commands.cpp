#include "demo/Commands.h"

#include "binding/IDataContext.h"
#include "core/IFrameWrkMgr.h"
#include "core/IUIItemFactory.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

namespace {

constexpr CommandInfo commands[] = {
    {CommandNew, L"demo-new", L"&New", L"New\nStarts an empty drawing.", L"guid://demo-new"},
    {CommandOpen, L"demo-open", L"&Open...", L"Open\nOpens a drawing from a file.", L"guid://demo-open"},
    {CommandSave, L"demo-save", L"&Save", L"Save\nWrites the drawing to its file.", L"guid://demo-save"},
    {CommandSaveAs, L"demo-save-as", L"Save &As...", L"Save As\nWrites the drawing to another file.", L""},
    {CommandExit, L"demo-exit", L"E&xit", L"Exit\nEnds the program.", L""},
    {CommandUndo, L"demo-undo", L"&Undo", L"Undo\nTakes back the last change.", L"guid://demo-undo"},
    {CommandRedo, L"demo-redo", L"&Redo", L"Redo\nMakes the change again.", L"guid://demo-redo"},
    {CommandCopy, L"demo-copy", L"&Copy as Picture",
     L"Copy as Picture\nOther programs can paste the selected shapes, or the whole drawing.", L""},
    {CommandDelete, L"demo-delete", L"&Delete", L"Delete\nRemoves the selected shapes.",
     L"guid://demo-delete"},
    {CommandSelectAll, L"demo-select-all", L"Select &All", L"Select All\nSelects every shape.", L""},
    {CommandBringToFront, L"demo-front", L"Bring to &Front",
     L"Bring to Front\nPuts the selection before all others.", L""},
    {CommandSendToBack, L"demo-back", L"Send to &Back",
     L"Send to Back\nPuts the selection behind all others.", L""},
    {CommandZoomIn, L"demo-zoom-in", L"Zoom &In", L"Zoom In\nShows the drawing larger.",
     L"guid://demo-zoom-in"},
    {CommandZoomOut, L"demo-zoom-out", L"Zoom &Out", L"Zoom Out\nShows the drawing smaller.",
     L"guid://demo-zoom-out"},
    {CommandZoomActual, L"demo-zoom-actual", L"&Actual Size",
     L"Actual Size\nShows the drawing as large as it is.", L""},
    {CommandZoomAll, L"demo-zoom-all", L"Zoom to &Fit", L"Zoom to Fit\nShows all of the drawing.",
     L"guid://demo-zoom-all"},
    {CommandDarkScheme, L"demo-dark", L"&Dark Colors", L"Dark Colors\nChanges the colors of the program.",
     L""},
    {CommandHelp, L"demo-help-index", L"&Help", L"Help\nExplains how to draw.", L""},
    {CommandAbout, L"demo-about", L"&About Demo", L"About Demo\nSays what this is.", L""},
};

}  // namespace

std::span<const CommandInfo> GetCommands() { return commands; }

void CreateCommandItems() {
    ICmnUI_FrameWrkMgr* manager = GetFrameworkManager();
    auto* factory = manager->GetInterface<_ICmnUI_UIItemFactory>();
    IDataContext* context = manager->GetDataContext();
    for (const CommandInfo& command : commands) {
        const WCmnUI_Guid guid = factory->CreateTemporaryCommandItem(context, command.id, command.item);
        WCmnUI_GlobalItemProperties& properties = context->GetGIPMgr()->GetItemProperties(guid);
        properties.SetUserCaption(command.caption);
        properties.SetUserToolTip(command.tip);
        if (*command.icon) properties.SetIcon(command.icon);
    }
}
