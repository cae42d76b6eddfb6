#pragma once

#include <memory>

#include "core/DataboundApp.h"
#include "demo/Documents.h"
#include "demo/Extensions.h"
#include "platform/host/hand-over.h"
#include "platform/mfc/application.h"

// The application object of the demo program.
class Host : public DataboundApp {
public:
    struct Options {
        Str commandLine;
        bool hasFrameForEachDrawing = false;
        int drawings = 1;  // opens new drawings at the start until this many are open
        std::vector<Str> files;
    };

    explicit Host(Options options);
    // Passes files to the running instance of the program, and removes them from `files`. Stops at the first
    // file that is not accepted.
    static void OpenInRunningProgram(std::vector<Str>& files);
    Documents& GetDocuments() { return documents; }
    Extensions& GetExtensions() { return *extensions; }

    void AttachWinApp(CWinApp* app) override;
    void OnApplicationExit() override;
    bool IsSingleDocumentMode() override { return options.hasFrameForEachDrawing; }
    const wchar_t* GetCommandLine() override { return options.commandLine.c_str(); }
    bool QueryService(const GUID& id, TmsUtils::Any& service) override;
    ITamsoCmn_View* GetActiveView() override;
    ITamsoCmn_View* GetViewOfDataContext(IDataContext* context) override;

private:
    void OnStarted() override;
    bool OnCommandOfOtherInstance(const Str& command);

    Options options;
    Documents documents;
    std::shared_ptr<Extensions> extensions = std::make_shared<Extensions>();
    HandOver handOver;
};
