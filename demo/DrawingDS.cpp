#include "demo/DrawingDS.h"

#include "demo/Document.h"
#include "demo/Documents.h"

void DrawingDS::FillDataSourceMap() {
    RegisterStringProperty<&DrawingDS::GetTitle>(L"Title");
    RegisterStringProperty<&DrawingDS::GetFilePath>(L"FilePath");
    RegisterProperty<&DrawingDS::IsModified>(L"Modified");
    RegisterProperty<&DrawingDS::GetCreateDelegate>(L"CreateView");
    RegisterProperty<&DrawingDS::GetDestroyDelegate>(L"DestroyView");
    RegisterMethod<&DrawingDS::OnSetFocus>(L"OnSetFocus");
    RegisterMethod<&DrawingDS::OnClose>(L"OnClose");
    RegisterMethod<&DrawingDS::OnQueryPreventClose>(L"OnQueryPreventClose");
    RegisterMethod<&DrawingDS::OnQueryCanClose>(L"OnQueryCanClose");
}

// With a mark while there is something to save.
TmsStringT<wchar_t> DrawingDS::GetTitle() const {
    if (!document) return Str();
    return document->GetTitle() + (document->GetDrawing().IsModified() ? L"*" : L"");
}
TmsStringT<wchar_t> DrawingDS::GetFilePath() const {
    return document ? document->GetDrawing().GetPath() : Str();
}
int DrawingDS::IsModified() const { return document && document->GetDrawing().IsModified(); }

TmsUtils::Any DrawingDS::GetCreateDelegate() { return TmsUtils::MakeDelegate<&DrawingDS::CreateView>(this); }
TmsUtils::Any DrawingDS::GetDestroyDelegate() {
    return TmsUtils::MakeDelegate<&DrawingDS::DestroyView>(this);
}
Framework::PEHandle DrawingDS::CreateView(Framework::PEHandle& parent) {
    return document ? document->GetView().Create(parent) : Framework::PEHandle();
}
void DrawingDS::DestroyView(Framework::PEHandle&) {
    if (document) document->GetView().Destroy();
}

// Arrives late: another drawing may have been activated since, and would lose the focus again.
void DrawingDS::OnSetFocus() {
    if (document && document == Documents::Get().GetActive()) document->GetView().Focus();
}
void DrawingDS::OnClose() {
    if (document) Documents::Get().OnClosed(*document);
}
void DrawingDS::OnQueryPreventClose(bool& prevent) {
    if (document && !Documents::Get().MayClose(*document)) prevent = true;
}
void DrawingDS::OnQueryCanClose(bool& canClose) { canClose = true; }
