#pragma once

#include "frames/MainFrame.h"
#include "frames/OleResizeBar2.h"

// Notifies the program while its document is edited inside another program's window.
class IInPlaceCallback {
public:
    virtual void OnPosRectChange(const RECT& rect) = 0;  // the user dragged the border
    virtual void OnBordersChanged() = 0;

protected:
    ~IInPlaceCallback() = default;
};

// The application frame of a program that can work inside another program's window.
class WInPlaceFrame : public WMainFrame {
public:
    WInPlaceFrame(WApplication* application, IParent* parent, const WXmlNode& node);

    bool Update() override;
    void InPlaceActivateFrame(CWnd* containerFrame, CWnd* site, CWnd* document,
                              IInPlaceCallback* callback) override;
    IVisual* CreateVisual() override;

    void InPlaceDeactivateFrame();
    void ShowFrameWindow(bool show);
    void MoveTo(const CRect& rect);  // `rect`: where the containing program wants the document
    IInPlaceCallback* GetCallback() const { return callback; }
    COleResizeBar2& GetResizeBar() { return resizeBar; }
    WViewHost* FindDocumentViewHost();

    // How much room the bars and panels around the document take at each edge of the frame, while the
    // document is edited in another program's window.
    const CRect& GetBorderWidths() const { return borderWidths; }
    void SetBorderWidths(const CRect& widths);
    const CRect& GetPositionRect() const { return positionRect; }
    void SetBorderSpace(const CRect& rect) { borderSpace = rect; }

private:
    CWnd* GetFrameWindow();

    IInPlaceCallback* callback = nullptr;
    COleResizeBar2 resizeBar;
    CWnd* previousParent = nullptr;  // the former parent of the document view host
    DWORD savedStyle = 0;
    CRect borderWidths;
    CRect positionRect;
    CRect borderSpace;
    bool bordersChanged = false;
};
