/*
 * Offers a drawing's state and commands to bound controls as named properties and methods, and
 * passes each request on to the current document, its view or the Documents list. Values are read
 * from the document at the moment they are asked for; the only thing kept here is the document
 * pointer. While that pointer is null, getters return empty or zero values, and methods that need
 * a document do nothing.
 */
#include "demo/DrawingDS.h"

#include "demo/Document.h"
#include "demo/Documents.h"
#include "platform/resources.h"

void DrawingDS::FillDataSourceMap() {
    RegisterStringProperty<&DrawingDS::GetTitle>(L"Title");
    RegisterStringProperty<&DrawingDS::GetFilePath>(L"FilePath");
    RegisterProperty<&DrawingDS::IsModified>(L"Modified");
    // The template arguments choose the axis and, for setters, whether the scroll bar is still
    // held. Across and AcrossHeld read the same position, but writing to AcrossHeld keeps the
    // scroll area fixed and leaves the focus where it is.
    RegisterReadWriteProperty<&DrawingDS::GetPosition<false>, &DrawingDS::SetPosition<false, false>>(
        L"Across");
    RegisterReadWriteProperty<&DrawingDS::GetPosition<false>, &DrawingDS::SetPosition<false, true>>(
        L"AcrossHeld");
    RegisterProperty<&DrawingDS::GetPageLength<false>>(L"AcrossSeen");
    RegisterProperty<&DrawingDS::GetRange<false>>(L"AcrossRange");
    RegisterReadWriteProperty<&DrawingDS::GetPosition<true>, &DrawingDS::SetPosition<true, false>>(L"Down");
    RegisterReadWriteProperty<&DrawingDS::GetPosition<true>, &DrawingDS::SetPosition<true, true>>(
        L"DownHeld");
    RegisterProperty<&DrawingDS::GetPageLength<true>>(L"DownSeen");
    RegisterProperty<&DrawingDS::GetRange<true>>(L"DownRange");
    RegisterProperty<&DrawingDS::GetCreateDelegate>(L"CreateView");
    RegisterProperty<&DrawingDS::GetDestroyDelegate>(L"DestroyView");
    RegisterMethod<&DrawingDS::OnSetFocus>(L"OnSetFocus");
    RegisterMethod<&DrawingDS::OnClose>(L"OnClose");
    RegisterMethod<&DrawingDS::OnQueryPreventClose>(L"OnQueryPreventClose");
    RegisterMethod<&DrawingDS::OnQueryCanClose>(L"OnQueryCanClose");
}

// Returns the title for captions: each "&" is doubled, and an asterisk marks unsaved changes.
TmsStringT<wchar_t> DrawingDS::GetTitle() const {
    if (!document) return Str();
    return ToMenuText(document->GetTitle()) + (document->GetDrawing().IsModified() ? L"*" : L"");
}
TmsStringT<wchar_t> DrawingDS::GetFilePath() const {
    return document ? document->GetDrawing().GetPath() : Str();
}
int DrawingDS::IsModified() const { return document && document->GetDrawing().IsModified(); }

// Scroll bars

template <bool isDown>
double DrawingDS::GetPosition() {
    // Position, page and range are in screen pixels, not in units of the drawing, so zooming
    // changes them too.
    return document ? document->GetView().GetScroll(isDown).position : 0;
}
template <bool isDown, bool isHeld>
void DrawingDS::SetPosition(double position) {
    if (!document) return;
    document->GetView().ScrollTo(isDown, position, isHeld);
    // Focuses the drawing, so that keys work there again.
    if (!isHeld) document->GetView().Focus();
}
template <bool isDown>
double DrawingDS::GetPageLength() {
    return document ? document->GetView().GetScroll(isDown).page : 0;
}
template <bool isDown>
double DrawingDS::GetRange() {
    return document ? document->GetView().GetScroll(isDown).range : 0;
}

// The view

TmsUtils::Any DrawingDS::GetCreateDelegate() { return TmsUtils::MakeDelegate<&DrawingDS::CreateView>(this); }
TmsUtils::Any DrawingDS::GetDestroyDelegate() {
    return TmsUtils::MakeDelegate<&DrawingDS::DestroyView>(this);
}
Framework::PEHandle DrawingDS::CreateView(Framework::PEHandle& parent) {
    return document ? document->GetView().Create(parent) : Framework::PEHandle();
}
// Ignores the handle, because the view destroys its own window.
void DrawingDS::DestroyView(Framework::PEHandle&) {
    if (document) document->GetView().Destroy();
}

void DrawingDS::OnSetFocus() {
    if (document) document->GetView().Focus();
}
void DrawingDS::OnClose() {
    if (document) Documents::Get().OnClosed(*document);
}
void DrawingDS::OnQueryPreventClose(bool& prevent) {
    // Sets the flag but does not clear it, so that a refusal already stored in it is kept.
    if (document && !Documents::Get().MayClose(*document)) prevent = true;
}
// Puts no condition on closing; a document can refuse in OnQueryPreventClose.
void DrawingDS::OnQueryCanClose(bool& canClose) { canClose = true; }
