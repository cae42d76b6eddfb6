#pragma once

#include "platform/glazier/frame-chrome.h"

class IVisual;
class WFrameWindow;

namespace Framework {

class ILayoutItem;
struct LayoutProperties;

namespace UI {

// Keeps a window's size in step with the layout inside it.
class ISizingMixin {
public:
    virtual void SetInitialRect(const Glazier::IFrameData& source) = 0;
    virtual void AdjustWindowRectUp(CRect& rect) = 0;    // client to window
    virtual void AdjustWindowRectDown(CRect& rect) = 0;  // window to client
    virtual void SetIncreaseOnly(bool increaseOnly) = 0;
    virtual void InflateSavedRect(const CRect& insets) = 0;
    virtual void SizeToContent() = 0;
    virtual void ConstrainSizingRect(unsigned edge, RECT* rect) = 0;
    virtual void LayoutToSize(CSize size) = 0;

protected:
    ~ISizingMixin() = default;
};

}  // namespace UI
}  // namespace Framework

class WSizingMixin : public IMixin, public Framework::UI::ISizingMixin {
public:
    // `frame` may be null: a window without an element is resizable and keeps its left and top edges.
    WSizingMixin(CWnd& host, IVisual& visual, WFrameWindow* frame)
        : host(host), visual(visual), frame(frame) {}

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;
    Framework::UI::IFrameChromeMixin* AsFrameChromeMixin() override;

    void SetInitialRect(const Glazier::IFrameData& source) override;
    void AdjustWindowRectUp(CRect& rect) override;
    void AdjustWindowRectDown(CRect& rect) override;
    void SetIncreaseOnly(bool increase) override { increaseOnly = increase; }
    void InflateSavedRect(const CRect& insets) override;
    void SizeToContent() override;
    void ConstrainSizingRect(unsigned edge, RECT* rect) override;
    void LayoutToSize(CSize size) override;

    // Measures the content before the window is first shown. Until then nothing is laid out.
    void ComputeFrameSize(Glazier::IFrameData& data);
    void SetSkipPlacement(bool skip) { skipPlacement = skip; }  // always as large as the content wants
    void SetBorderInsets(const CRect& insets) { borderInsets = insets; }
    void MarkSizingInitialized() { isInitialized = true; }
    bool IsInSizeMove() const { return isSizing; }
    void TakeSizeOfContent() { awaitsContent = !increaseOnly; }  // once, after a pane was shown or hidden
    const CRect& GetSavedRect() const { return savedRect; }
    void SetChildPlacement(const CRect& rect) { childPlacement = rect; }  // of a frame that is a child window

private:
    WFrameChromeMixin* GetChrome() const;
    Framework::LayoutProperties MeasureContent(Framework::ILayoutItem& item) const;
    CSize GetBorders();
    CSize ConstrainSize(CSize size);
    bool IsChildFrame() const;
    bool IsFrameResizable() const;
    bool FitOnce(Framework::ILayoutItem& item);  // false: nothing to lay out, or the window is gone

    CWnd& host;
    IVisual& visual;
    WFrameWindow* frame;
    CRect savedRect;  // of the window when it is neither minimised nor maximised
    CRect borderInsets;
    CSize largestMinimum;  // the largest minimum that the content has had
    CSize shift;           // how far growing content has pushed the window from where the user put it
    CPoint shiftedTo;
    CRect childPlacement;
    bool increaseOnly = false;
    bool isInitialized = false;
    bool awaitsContent = false;  // the next layout takes the content's preferred size
    bool skipPlacement = false;
    bool bordersAdded = false;
    bool isSizing = false;
};
