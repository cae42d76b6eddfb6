#pragma once

#include "platform/glazier/frame-chrome.h"
#include "platform/mfc/application.h"

// For the library's own questions, which need no document: framed as the dialogs of one, and in the middle of
// who asks.
class WPlainDialog : public CDialog, public WFrameChromeMixin {
public:
    WPlainDialog(UINT templateId, CWnd* owner);

protected:
    int Scaled(int units) const;                                   // of 96 an inch
    int GetButtonWidth(const TmsStringT<wchar_t>& caption) const;  // as wide as that needs
    CSize GetFrameSize() const;                                    // beside the content
    void SetContentSize(CSize size) { contentSize = size; }        // once, in OnInitDialog

    const AFX_MSGMAP* GetMessageMap() const override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void InitializeFrameSize(Glazier::IFrameData& data) override;
    void SetInitialGeometry(const Glazier::IFrameData&) override {}
    void OnScaleChanged(double) override {}
    void AddHostMixin(IMixin* mixin) override { mixins.Add(mixin); }

private:
    BOOL OnErase(CDC* dc);

    MixinList mixins;
    CSize contentSize;
};
