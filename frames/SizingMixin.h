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
    virtual void AdjustWindowRectUp(CRect& rect) = 0;    // from the client area to the window
    virtual void AdjustWindowRectDown(CRect& rect) = 0;  // from the window to the client area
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
    // If `frame` is null, the window is resizable and grows to the right and downwards.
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

    // Measures the content before the window is first shown. Nothing is laid out before this call or
    // MarkSizingInitialized.
    void ComputeFrameSize(Glazier::IFrameData& data);
    // If set, the window opens with the size that its content prefers, instead of the saved size.
    void SetSkipPlacement(bool skip) { skipPlacement = skip; }
    void SetBorderInsets(const CRect& insets) { borderInsets = insets; }
    void MarkSizingInitialized() { isInitialized = true; }
    // Lays the window out for a new display scale, and raises the program event `event`. The window must have
    // content.
    void AdaptToScale(const Glazier::IFrameData& source, const wchar_t* event);
    bool IsInSizeMove() const { return isSizing; }
    // Called after a pane was shown or hidden: the next layout gives the window the size that its content
    // prefers. Has no effect on windows that only grow.
    void TakeSizeOfContent() { awaitsContent = !increaseOnly; }
    const CRect& GetSavedRect() const { return savedRect; }
    void SetChildPlacement(const CRect& rect) { childPlacement = rect; }  // for frames that are child windows

private:
    WFrameChromeMixin* GetChrome() const;
    Framework::LayoutProperties MeasureContent(Framework::ILayoutItem& item) const;
    CSize GetBorders();
    CSize ConstrainSize(CSize size);
    bool IsChildFrame() const;
    bool IsFrameResizable() const;
    bool FitOnce(Framework::ILayoutItem& item);  // false: there is no content, or the window was destroyed

    CWnd& host;
    IVisual& visual;
    WFrameWindow* frame;
    CRect savedRect;  // the window's last rectangle while neither minimized nor maximized
    CRect borderInsets;
    CSize largestMinimum;
    CSize shift;  // how far the window had to be moved to keep its growing content on the screen
    // The window's top left corner after it was moved by `shift`.
    CPoint shiftedTo;
    CRect childPlacement;
    bool increaseOnly = false;
    bool isInitialized = false;
    bool awaitsContent = false;  // the next layout takes the content's preferred size
    bool skipPlacement = false;
    bool bordersAdded = false;
    bool isSizing = false;
};
