#pragma once

#include "platform/glazier/frame-chrome.h"
#include "platform/mfc/application.h"

// For the library's own dialogs, which no UI document describes. They have the same frame as other dialogs,
// and open in the middle of their owner.
class WPlainDialog : public CDialog, public WFrameChromeMixin {
public:
    WPlainDialog(UINT templateId, CWnd* owner);

protected:
    int Scaled(int units) const;                                   // from pixels at 96 dpi
    int GetButtonWidth(const TmsStringT<wchar_t>& caption) const;  // with the padding around the caption
    CSize GetFrameSize() const;                                    // caption and borders
    void SetContentSize(CSize size) { contentSize = size; }        // call it once, in OnInitDialog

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
