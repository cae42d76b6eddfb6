// A small drawing program.

#include <vector>

#include "include/DataSources.h"
#include "include/EventsAndServices.h"
#include "include/FrameworkManager.h"
#include "include/Views.h"
#include "include/core/SkCanvas.h"
#include "include/core/SkPath.h"

namespace {

CAppPrefObject<double> penWidth(L"Picture", L"PenWidth", 4);  // stored in the user's settings

// The picture. Controls in UIConfig/MinimalUI.xml bind to the properties and methods that it registers.
class PictureDS : public DataSource<PictureDS> {
public:
    void FillDataSourceMap() {
        RegisterMethod<&PictureDS::Exit>(L"Exit");
        RegisterMethod<&PictureDS::Undo>(L"Undo");
        RegisterMethod<&PictureDS::Clear>(L"Clear");
        RegisterProperty<&PictureDS::HasStrokes>(L"HasStrokes");
        RegisterReadWriteProperty<&PictureDS::GetPenWidth, &PictureDS::SetPenWidth>(L"PenWidth");
        RegisterProperty<&PictureDS::GetCreateDelegate>(L"CreateView");
    }

private:
    struct Stroke {
        SkPath path;
        // Copied from the setting when the stroke begins, so a later change of the pen width
        // leaves finished strokes as they are.
        double width;
    };

    void Exit() { IAppFramework::GetInstance().ExitApp(); }
    void Undo() {
        // pop_back must not be called on an empty vector.
        if (!strokes.empty()) strokes.pop_back();
        OnChanged();
    }
    void Clear() {
        strokes.clear();
        OnChanged();
    }
    int HasStrokes() const { return !strokes.empty(); }
    double GetPenWidth() const { return penWidth; }
    void SetPenWidth(double width) {
        penWidth = width;
        UpdateListeners(L"PenWidth");  // updates other controls that show the width
    }
    // For changes to the number of strokes: controls bound to "HasStrokes" read it again, and the
    // view is repainted.
    void OnChanged() {
        UpdateListeners(L"HasStrokes");
        view.Invalidate(0);
    }

    // The delegate refers to this object, so it must not be called after the object is destroyed.
    TmsUtils::Any GetCreateDelegate() { return TmsUtils::MakeDelegate<&PictureDS::CreateView>(this); }
    Framework::PEHandle CreateView(Framework::PEHandle& parent) {
        // The handlers are set before the window is created, so that they are in place for its
        // first messages.
        view.onPaint = [this](const Framework::DCXCDC& dc) { Paint(*dc.getSkCanvas()); };
        view.messageHandlers.onLButtonDown = [this](UINT, CPoint at) {
            strokes.push_back({SkPath().moveTo(at.x, at.y), penWidth});
            view.SetFocus();
            OnChanged();
        };
        view.messageHandlers.onMouseMove = [this](UINT keys, CPoint at) {
            // The button can be down without any stroke, for instance if it was pressed outside
            // the view. back() would then have nothing to return.
            if (!(keys & MK_LBUTTON) || strokes.empty()) return;
            strokes.back().path.lineTo(at.x, at.y);
            // Only repaints, without OnChanged: a longer stroke does not change "HasStrokes".
            view.Invalidate(0);
        };
        view.CreatePlatformElement(parent);
        return view.GetSafeHwnd();
    }
    void Paint(SkCanvas& canvas) const {
        // Each paint draws the whole picture again, beginning with the background.
        canvas.drawColor(SK_ColorWHITE);
        SkPaint pen;
        pen.setAntiAlias(true);
        // Otherwise Skia would fill the paths instead of drawing lines along them.
        pen.setStyle(SkPaint::kStroke_Style);
        for (const Stroke& stroke : strokes) {
            pen.setStrokeWidth(stroke.width);
            canvas.drawPath(stroke.path, pen);
        }
    }

    std::vector<Stroke> strokes;
    // Declared after `strokes` and therefore destroyed before them, because its handlers use them.
    Framework::UI::Experimental::WDocumentView view;
};
DataSourceFactory<PictureDS> pictureDSFactory(L"frame");

class Minimal : public DataboundApp {
public:
    Minimal() : DataboundApp(L"Minimal") {}

private:
    void OnStarted() override { ShowView(L"picture"); }
};

}  // namespace

int main() { return Minimal().Run(); }
