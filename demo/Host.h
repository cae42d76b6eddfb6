#pragma once

#include <memory>

#include "core/DataboundApp.h"
#include "demo/Documents.h"
#include "demo/Extensions.h"
#include "platform/host/hand-over.h"
#include "platform/mfc/application.h"

// The program, as seen by the framework.
class Host : public DataboundApp {
public:
    struct Options {
        Str commandLine;
        bool hasFrameForEachDrawing = false;
        int drawings = 1;  // number at the start
        std::vector<Str> files;
    };

    explicit Host(Options options);
    // Opens files in the program that runs already. Leaves in `files` the first one that it refuses, and all
    // after it.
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
    bool OnCommandOfLaterStart(const Str& command);

    Options options;
    Documents documents;
    std::shared_ptr<Extensions> extensions = std::make_shared<Extensions>();
    HandOver handOver;
};
