#pragma once
// Interfaces of the application object, of frame windows and of the thumb of a spin control.

#include "platform/elements/IPlatformElement.h"

class CWnd;
class IVisual;
struct MSG;

namespace Framework::UI {

class IFrameChromeMixin;
class ISizingMixin;
class IPlatformFrameWindow;

class IPlatformApplication {
public:
    struct RequestHandlers {
        std::function<void()> request0;
        std::function<bool()> request1;
        std::function<void(const TmsStringT<wchar_t>&)> request2;
    };
    struct EventHandlers {
        std::function<void()> onIdle;
        std::function<bool(const wchar_t*)> onText;
        std::function<void(IPlatformElement::KeyEvent const&, EventResult&)> onKey;
    };

    virtual ~IPlatformApplication() = default;
    virtual bool Initialize(int& exitCode) = 0;
    virtual void AttachHost() = 0;
    virtual void SetMainFrame(IVisual* frame) = 0;  // its window becomes the main window; null: none
    virtual int Run() = 0;
    virtual bool RunMessageLoop(bool argument) = 0;
    virtual void PostClose() = 0;
};

class IPlatformFrameWindow {
public:
    struct RequestHandlers {
        std::function<void(TmsStringT<wchar_t>&)> getTitle;
        std::function<void()> request1;
        std::function<void(void*)> changeChrome;  // gets the new scale (a double*) when the dpi changes
        std::function<bool(MSG*)> preTranslate;
        std::function<bool()> mayClose;
        std::function<bool()> mayEndSession;
        std::function<void()> request6;
        std::function<void()> request7;
    };
    struct EventHandlers {
        std::function<void()> event0;
        std::function<void()> onCreated;
        std::function<void(bool)> onApplicationActive;
        std::function<void(bool)> onActive;
        std::function<void(PEHandle)> onFocus;  // gets the window that had the focus before
        std::function<void()> onFocusLost;
        std::function<void()> event6, event7, event8;
        std::function<void(bool)> onEnabled;
        std::function<void()> event10, event11, event12, event13, event14, event15, event16, event17, event18,
            event19, event20;
    };

    virtual ~IPlatformFrameWindow() = default;
    virtual bool CreateFrame(const TmsStringT<wchar_t>& className, const TmsStringT<wchar_t>& iconName,
                             const TmsStringT<wchar_t>& title, int showState) = 0;
    virtual PEHandle GetFrameHandle() const = 0;
    virtual CWnd* GetWindow() = 0;
    virtual void ShowFrame(bool show) = 0;
    virtual void SetTitle(const TmsStringT<wchar_t>& title) = 0;

    // The following functions are only for programs: the library itself does not need them.
    virtual CRect GetFrameRect() const = 0;  // on the screen
    virtual CRect GetInnerRect() const = 0;  // the frame without its border and title
    virtual CRect GetFrameClientRect() const = 0;
    virtual bool IsInSizeMove() const = 0;
    virtual IFrameChromeMixin* GetFrameChromeMixin() = 0;
    virtual ISizingMixin* GetSizingMixin() = 0;
};

// Calculates by how much the value of a spin control changes while the user drags its thumb.
class IThumbScroll {
public:
    virtual void SetSpinning(bool spinning) = 0;
    virtual CRect GetScreenRect() const = 0;
    virtual void SetScreenRect(const CRect& rect) = 0;
    virtual void SetCurPos(CPoint point) = 0;
    virtual void SetCurGlobalPos(CPoint point) = 0;
    // 1: the pointer has jumped from the top edge of the screen to the bottom edge, -1: from the bottom to
    // the top.
    virtual void SetRollover(int rollover) = 0;
    virtual unsigned GetIncRate() const = 0;
    virtual unsigned GetIncTimes() const = 0;
    virtual void Process() = 0;
    virtual double GetIncrement() const = 0;
    virtual bool GetOnRollOverBorder() const = 0;
    virtual void SetOnRollOverBorder(bool onBorder) = 0;

    // Called by programs that use this library, never by the library itself.
    virtual bool GetSpinning() const = 0;
    virtual CPoint GetCurPos() const = 0;
    virtual CPoint GetCurGlobalPos() const = 0;
    virtual int GetRollover() const = 0;

protected:
    ~IThumbScroll() = default;
};

}  // namespace Framework::UI
