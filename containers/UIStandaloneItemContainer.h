#pragma once

#include "items/LayoutMgr.h"
#include "items/UIItemContainerWnd.h"
#include "platform/drawing/tms2d.h"
#include "platform/glazier/mixins.h"

// A child window for one item, for parent windows that are not described in XML. The object deletes itself
// when the window is destroyed.
class WCmnUI_UIStandaloneItemContainer : public WCmnUI_UIItemContainerWnd,
                                         public Glazier::WLegacyPanelHelper,
                                         public Framework::ILayoutMgr {
public:
    using CWnd::Create;
    // Returns null if the window could not be created, or was destroyed by the first update of its item. If
    // `controlId` is 0, the window gets the item's command id.
    static WCmnUI_UIStandaloneItemContainer* Create(const WCmnUI_Guid& item, CWnd* parent, const CRect& rect,
                                                    unsigned controlId, unsigned drawOptionB,
                                                    unsigned drawOptionC, IDataContext* context, int border,
                                                    ICmnUI_FrameWrkMgr* frameworkManager);

    // Updates all visible containers of this class, because they belong to no frame that would update them.
    // Skips commands, which a program updates and enables by `UpdateDlgItems`.
    static void UpdateAll();

    _ICmnUI_UIItem* GetHostedItem();  // null: the item could not be created

    Framework::ILayoutMgr* GetItemLayoutMgr(int) override { return this; }
    const Glazier::IMetrics& GetMetrics() override;
    int GetContainerKind() override { return Standalone; }
    IDataContext* GetDataContext() const override { return context; }
    bool GetItemDrawInfo(int kind, CMNUI_ITEM_APPEARANCE& info) override;
    bool UpdateItems() override;
    bool IsNavigationKey(unsigned key) override;
    bool DoesContainerSupportCustomization() override { return false; }
    BOOL PreTranslateMessage(MSG* message) override;
    const AFX_MSGMAP* GetMessageMap() const override;
    void PostNcDestroy() override { delete this; }

    // ILayoutMgr
    void Measure(Framework::LayoutProperties& properties) override;
    int GetHeightForWidth(int, bool) override { return 0; }
    int GetWidthForHeight(int, bool) override { return 0; }
    void ResetMeasure() override {}
    bool Arrange(CRect& rect, Framework::IWindowMover* mover) override;

    void OnScalingChanged() override;

protected:
    bool CreateContainerWindow(CWnd* parent, const CRect& rect) override;
    void PaintBackground(const Framework::DCXCDC& dc) override;
    bool HandleKeyMessage(MSG* message) override;

private:
    WCmnUI_UIStandaloneItemContainer(ICmnUI_FrameWrkMgr* frameworkManager, _ICmnUI_UIItemContainerData* data);

    bool HostsCommand();
    int GetInset();
    void OnDestroy();
    LRESULT OnPressMnemonic(WPARAM, LPARAM message);
    LRESULT OnDiscardInput(WPARAM, LPARAM);
    void OnSetFocus(CWnd* former);
    void OnKillFocus(CWnd* next);
    void OnWindowPosChanged(WINDOWPOS* position);

    IDataContext* context = nullptr;
    unsigned controlId = 0;
    unsigned drawOptionB = 0;
    unsigned drawOptionC = 0;
    int border = 0;
    bool isUpdating = false;
};
