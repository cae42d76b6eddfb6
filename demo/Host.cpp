/*
 * Connects the application framework to the open documents, and lets a second instance pass its
 * files to the first. The sender gives one command per file, the prefix "open " and then the path;
 * the receiver strips the prefix and opens the rest. Commands are taken from OnStarted until just
 * before the base class exits.
 */
#include "demo/Host.h"

#include <algorithm>

#include "demo/Document.h"

namespace {
constexpr wchar_t applicationKey[] = L"Demo";
constexpr wchar_t openCommand[] = L"open ";  // a path follows
}  // namespace

// The base class reads newOptions before it is moved from. After that, documents has to use the
// member.
Host::Host(Options newOptions)
    : DataboundApp(applicationKey, !newOptions.hasFrameForEachDrawing),
      options(std::move(newOptions)),
      documents(options.drawings),
      handOver(applicationKey) {
    data.onDdeCommand = TmsUtils::MakeDelegate<&Host::OnCommandOfOtherInstance>(this);
    data.closeQuery = TmsUtils::MakeDelegate<&Documents::MayCloseAll>(&documents);
    // This instance takes no commands before OnStarted, so a taker found here is another one.
    if (handOver.IsAnyoneTaking()) documents.DontReopenFormerFiles();
    if (options.commandLine.IsEmpty()) documents.OfferSample();
}

void Host::AttachWinApp(CWinApp* app) {
    app->SetCommandTarget(&documents);
    DataboundApp::AttachWinApp(app);
    for (const Str& file : options.files) documents.Open(file);
}
void Host::OnStarted() { handOver.StartTaking(); }
void Host::OnApplicationExit() {
    handOver.StopTaking();
    DataboundApp::OnApplicationExit();
}

void Host::OpenInRunningProgram(std::vector<Str>& files) {
    HandOver running(applicationKey);
    // If b is refused among a, b and c, then a is erased, c is not tried, and b and c remain.
    const auto refused = std::find_if(files.begin(), files.end(),
                                      [&](const Str& file) { return !running.Give(openCommand + file); });
    files.erase(files.begin(), refused);
}
bool Host::OnCommandOfOtherInstance(const Str& command) {
    if (!command.BeginsWith(openCommand)) return false;
    documents.Open(command.Mid(Str(openCommand).GetLength()));
    return true;
}

bool Host::QueryService(const GUID& id, TmsUtils::Any& service) {
    if (id != kExtensionServiceId) return false;
    service = std::shared_ptr<TmsComponent::IExtensionManager>(extensions);
    return true;
}

ITamsoCmn_View* Host::GetActiveView() {
    Document* document = documents.GetActive();
    return document ? &document->GetView() : nullptr;
}
ITamsoCmn_View* Host::GetViewOfDataContext(IDataContext* context) {
    Document* document = documents.Find(context);
    return document ? &document->GetView() : nullptr;
}
