#pragma once

#include "platform/bindery/data-source.h"
#include "platform/elements.h"

class Document;

// The data source of a drawing, to which its tab or frame binds.
class DrawingDS : public DataSource<DrawingDS> {
public:
    using Str = TmsStringT<wchar_t>;

    void FillDataSourceMap();
    void SetDocument(Document* newDocument) { document = newDocument; }

private:
    Str GetTitle() const;
    Str GetFilePath() const;
    int IsModified() const;  // flags that controls bind to are an int, not a bool
    template <bool isDown>
    double GetPosition();
    template <bool isDown, bool isHeld>
    void SetPosition(double position);
    template <bool isDown>
    double GetPageLength();
    template <bool isDown>
    double GetRange();
    TmsUtils::Any GetCreateDelegate();
    TmsUtils::Any GetDestroyDelegate();
    void OnSetFocus();
    void OnClose();
    void OnQueryPreventClose(bool& prevent);
    void OnQueryCanClose(bool& canClose);
    Framework::PEHandle CreateView(Framework::PEHandle& parent);
    void DestroyView(Framework::PEHandle& child);

    Document* document = nullptr;
};
