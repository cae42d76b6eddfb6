/*
 * Declares the main frame's window on top of the general frame window: it adds its own message
 * handlers, two caption buttons and an activation flag that other code reads through
 * IsApplicationActive.
 */
#pragma once

#include <memory>

#include "core/TabletModeMixin.h"
#include "frames/MFCFrameVisual.h"

class WMainFrame;

// The window of the application frame. Closing it ends the program's message loop; the frames are destroyed
// afterwards.
class WMFCMainFrameVisual : public WMFCFrameVisual {
public:
    explicit WMFCMainFrameVisual(WMainFrame* frame);
    ~WMFCMainFrameVisual() override;

    Str GetWindowClassName() override;
    bool IsApplicationActive() override { return isApplicationActive; }
    void OnWindowPosChanged(const WINDOWPOS* position) override;

    BOOL PreTranslateMessage(MSG* message) override;
    const AFX_MSGMAP* GetMessageMap() const override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    // The pointer can't be changed after construction, and being raw, it doesn't keep the frame
    // alive.
    WMainFrame* const mainFrame;

private:
    using CaptionButton = Glazier::Button<Glazier::WHotTrackedLikeThing>;
    std::unique_ptr<CaptionButton> MakeCaptionButton(const wchar_t* glyph, const wchar_t* tip,
                                                     std::function<void()> action);

    void OnEnable(BOOL enabled);
    void OnClose();
    // Returns 0 without calling Default(), so this handler passes nothing on to the base class.
    LRESULT OnTaskbarButtonCreated() { return 0; }
    void OnActivateApp(BOOL active, DWORD thread);
    void OnSetFocus(CWnd* former);
    LRESULT OnSchemeMessage();
    LRESULT OnKeyboardChange();

    // Members are destroyed in reverse order: the buttons first, then this window's share of
    // `tabletMode`, then this list.
    MixinList ownMixins;
    std::shared_ptr<TabletModeMixin> tabletMode;
    // Starts as false, so IsApplicationActive returns false until this is set.
    bool isApplicationActive = false;
    std::unique_ptr<CaptionButton> optionsButton;
    std::unique_ptr<CaptionButton> helpButton;
};
