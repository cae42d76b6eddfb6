/*
 * Fills a table of functions that create the controls, windows and dialogs of the Windows
 * platform, so that callers depend on the table and not on the classes behind it. The table is
 * built once, at the first call of GetPlatformElementCreators, and building it creates no element.
 * Most entries only pass their arguments on; document views, frame windows and the application
 * have code of their own.
 */
#include "core/PlatformCreators.h"

#include "core/IFrameWrkMgr.h"
#include "core/PrefObject.h"
#include "core/WinApplication.h"
#include "core/WinMainFrameWindow.h"

namespace Framework::UI::Experimental {
namespace {

CAppPrefObject<PEDisplayType> displayType(L"DebugComponent", L"DocumentDisplaySettings_DisplayType",
                                          PEDisplayType::Default);

std::unique_ptr<IPlatformDocumentView> CreateDocumentView(
    const IPlatformElement& parent, const IPlatformDocumentView::RequestHandlers& requests,
    const IPlatformDocumentView::EventHandlers& events) {
    // Read at each call and not when the table is built, so a changed setting can apply to the
    // views created next.
    const PEDisplayType type = displayType;
    // Both Qt values use the overload without a type; with any other value, such as Default, the
    // type is passed along.
    if (type == PEDisplayType::QtRaster || type == PEDisplayType::QtOpenGL)
        return ElementCreation::CreatePlatformDocumentView(parent, requests, events);
    return ElementCreation::CreatePlatformDocumentView(parent, type, requests, events);
}

}  // namespace

PlatformElementCreators& GetPlatformElementCreators() {
    // Shared by all callers and not const: an entry that one of them replaces is replaced for the
    // others too. C++ initializes it once, even if several threads make the first call together.
    static PlatformElementCreators creators = [] {
        using namespace ElementCreation;
        PlatformElementCreators table;
        // The lambda lets the compiler choose among overloads and add default arguments. It passes
        // the arguments on as lvalues, so a creator that takes an rvalue reference would need a
        // lambda that forwards them.
        table.button = [](auto&&... arguments) { return CreatePlatformButton(arguments...); };
        table.imageControl = [](auto&&... arguments) { return CreatePlatformImageControl(arguments...); };
        table.spinControl = [](auto&&... arguments) { return CreatePlatformSpinControl(arguments...); };
        table.stackedSpinControl = [](auto&&... arguments) {
            return CreatePlatformStackedSpinControl(arguments...);
        };
        table.editControl = [](auto&&... arguments) { return CreatePlatformEditControl(arguments...); };
        table.cellComboControl = [](auto&&... arguments) {
            return CreatePlatformCellComboControl(arguments...);
        };
        table.progressControl = [](auto&&... arguments) {
            return CreatePlatformProgressControl(arguments...);
        };
        table.popupSliderControl = [](auto&&... arguments) {
            return CreatePlatformPopupSliderControl(arguments...);
        };
        table.treeControl = [](auto&&... arguments) { return CreatePlatformTreeControl(arguments...); };
        table.browserControl = [](auto&&... arguments) { return CreatePlatformBrowserControl(arguments...); };
        table.dateTimeControl = [](auto&&... arguments) {
            return CreatePlatformDateTimeControl(arguments...);
        };
        table.comboBoxControl = [](auto&&... arguments) {
            return CreatePlatformComboBoxControl(arguments...);
        };
        table.comboBoxExControl = [](auto&&... arguments) {
            return CreatePlatformComboBoxExControl(arguments...);
        };
        table.sliderControl = [](auto&&... arguments) { return CreatePlatformSliderControl(arguments...); };
        table.container = [](auto&&... arguments) { return CreatePlatformContainer(arguments...); };
        table.contentListBoxControl = [](auto&&... arguments) {
            return CreatePlatformContentListBoxControl(arguments...);
        };
        table.paletteGrid = [](auto&&... arguments) { return CreatePlatformPaletteGrid(arguments...); };
        table.customControlHost = [](auto&&... arguments) {
            return CreatePlatformCustomControlHost(arguments...);
        };
        table.tooltip = [](auto&&... arguments) { return CreatePlatformTooltip(arguments...); };
        // A function of its own, because the overload is chosen at run time.
        table.documentView = CreateDocumentView;
        table.documentViewInHandle = [](auto&&... arguments) {
            return CreatePlatformDocumentViewGivenPEHParent(arguments...);
        };
        table.frameWindow = [](auto&&... arguments) {
            return std::make_unique<WinFrameWindow>(arguments...);
        };
        table.mainFrameWindow = [](auto&&... arguments) {
            // The framework manager is asked for when a window is created, so it need not exist
            // when the table is built.
            return std::make_unique<WinMainFrameWindow>(arguments..., GetFrameworkManager());
        };
        // The second argument belongs to the signature of the entry but is not passed to
        // WinApplication.
        table.application = [](const auto& data, const auto&, const auto& events) {
            return std::make_unique<WinApplication>(data, events);
        };
        table.systemDialogQuery = [] { return CreateSystemDialogQuery(); };
        return table;
    }();
    return creators;
}

}  // namespace Framework::UI::Experimental
