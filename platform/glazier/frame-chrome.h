#pragma once
// Caption, borders and system buttons of the program's frames, and the place that is remembered for a frame.

#include "platform/glazier/mixins.h"
#include "platform/glazier/things.h"

namespace Glazier {

enum class FrameType : int {
    InPlace = 0,
    Application = 1,
    Frame = 3,
    Docker = 4,
    Toolbar = 5,
    ToolbarWithoutCaption = 6,
    Palette = 7,
    Popup = 8,
    PopupWithClose = 9,
    ResizablePopup = 10,
    DialUp = 11,
    Tooltip = 12,
};

// Position and size of a frame, and whether it is maximized.
class IFrameData {
public:
    virtual ~IFrameData() = default;
    virtual void SetFactoryPlacement(CSize size, bool maximized) = 0;
    virtual void SetInitialRect(const CRect& rect) = 0;  // position in pixels, size in pixels at 96 dpi
    virtual void SetPosition(CPoint position) = 0;
    virtual void SetScale(double scale) = 0;
    virtual void SetSize(CSize size, const IMetrics& metrics) = 0;
    virtual CPoint GetPosition() const = 0;
    virtual CSize GetSize() const = 0;
    virtual void SetAutoCenter(bool center) = 0;
    virtual bool GetAutoCenter() const = 0;
    virtual bool IsMaximized() const = 0;

    static bool GetAutoCenterDialogs() { return true; }
};
class IFramePlace;
struct FramePlacement {
    CPoint position;
    CSize size;
    float dpiScale = 1;
    bool maximized = false;
};
class IPrivateFrameData : public IFrameData {
public:
    virtual float GetDpiScaleFactor() const = 0;
    virtual FramePlacement GetPlacement() const = 0;
    virtual bool Query13() const = 0;
    virtual void Notify14() = 0;
    virtual void SetMaximized(bool maximized) = 0;
    virtual double GetScale() const = 0;
    virtual void SetScaleValue(double scale) = 0;
    virtual unsigned GetValue3() const = 0;
    virtual void SetValue3(unsigned value) = 0;
    virtual int GetDpiScale() const = 0;
    virtual void CopyFrom(const IFrameData& other) = 0;

    TmsStringT<wchar_t> name;
};

namespace FrameChrome {
CRect GetInsets(const IMetrics& metrics, FrameType type);  // border widths; `top` includes the caption
void AdjustWindowRectUp(const IMetrics& metrics, FrameType type, CRect& rect, bool);    // client to window
void AdjustWindowRectDown(const IMetrics& metrics, FrameType type, CRect& rect, bool);  // window to client
// For a frame of this type, moves the rectangle to the right by the width of the left border, and down by the
// height of the top border and the caption. Used to find the step between cascaded windows.
void AdjustChildPos(CRect& rect, FrameType type);
}  // namespace FrameChrome

namespace OLE {
// For in-place editing in another application: dialogs then open in the middle of the container's frame. Pass
// null for both windows when the editing ends.
void RegisterHostWindow(CWnd* containerFrame, CWnd* ownFrame);
}  // namespace OLE

}  // namespace Glazier

namespace Framework::UI {

class IFrameChromeMixin {
public:
    virtual void SetGeometry(CPoint position, CSize size) = 0;

protected:
    ~IFrameChromeMixin() = default;
};

}  // namespace Framework::UI

// Caption, borders and system buttons of a top-level window, painted around its client area. Must be the
// first mixin of its host.
class WFrameChromeMixin : public IMixin,
                          public Framework::UI::IFrameChromeMixin,
                          public Glazier::WindowMixinHost {
public:
    // The frame's place is saved in the application's preferences under `frameId`, or in `place` if that is
    // given.
    WFrameChromeMixin(CWnd& window, const TmsStringT<wchar_t>& frameId, Glazier::FrameType type,
                      std::shared_ptr<Glazier::IFramePlace> place = nullptr);
    ~WFrameChromeMixin() override;
    WFrameChromeMixin(const WFrameChromeMixin&) = delete;
    WFrameChromeMixin& operator=(const WFrameChromeMixin&) = delete;

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;
    LRESULT MixinWindowProcPost(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;
    Framework::UI::IFrameChromeMixin* AsFrameChromeMixin() override { return this; }

    Glazier::IPrivateFrameData& FrameData();
    // Attaching reads the frame's saved place, and moves an open frame there unless `keepPlace` is true. The
    // constructor already attaches all frames except tooltips and other types whose place is never saved.
    // Detaching calls SavePlace, and so does destroying the window.
    void AttachPersistentFrameData(bool keepPlace);
    void DetachPersistentFrameData();
    void SavePlace();         // call it before preferences and layout are stored
    void DeleteSavedPlace();  // for a frame whose id is never used again
    void SetGeometry(CPoint position, CSize size) override;
    const Glazier::IMetrics& GetFrameMetrics() const;
    void UpdateFrameType(Glazier::FrameType type);
    Glazier::FrameType GetFrameType() const;
    // Adds a button left of the system buttons. This object must be the button's host, but does not own it.
    void AddFrameButton(Glazier::WHotTrackedLikeThing* button);
    bool SetSuperMaximized(bool maximize);         // returns whether the state has changed
    void AdjustWindowRectUp(CRect& rect) const;    // client to window
    void AdjustWindowRectDown(CRect& rect) const;  // window to client

    CWnd* GetMixinHostCWnd() override;
    const Glazier::IMetrics& MixinHostMetrics() override { return GetFrameMetrics(); }
    void InvalidateThing(const CRect& area) override;  // for the buttons in the caption

protected:
    virtual void InitializeFrameSize(Glazier::IFrameData& data) = 0;  // measures the content, sets the size
    virtual void SetInitialGeometry(const Glazier::IFrameData& source) = 0;
    virtual void OnScaleChanged(double scale) = 0;
    virtual void AddHostMixin(IMixin* mixin) = 0;

    // Passes the initial position and size to SetInitialGeometry. To be called in the host's constructor.
    void InitializeFrame();

private:
    struct Chrome;
    friend struct Chrome;
    std::unique_ptr<Chrome> chrome;
};
