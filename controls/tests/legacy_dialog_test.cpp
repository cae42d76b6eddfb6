/*
 * Checks how a mixin scales a legacy dialog: it reports a layout size before the window exists,
 * but has a scaler only after the dialog has been created. The host hands each message to its
 * mixin list together with a call of its base class as the fallback. It also answers the idle
 * update by updating the item again, and this recursion is what the test relies on.
 */
#include <gtest/gtest.h>

#include "controls/UIItem_LegacyDialog.h"
#include "platform/mfc/application.h"

namespace {

class HostDialog : public WCmnUI_Dialog {
public:
    HostDialog() { designSize = CSize(200, 100); }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        updates += message == WM_IDLEUPDATECMDUI;
        // Updates the item in the midst of its own update. If the item did not ignore this, the
        // two would call each other without end.
        if (message == WM_IDLEUPDATECMDUI && item) item->UpdateItem();
        return mixins.WindowProc(message, wParam, lParam,
                                 [&] { return WCmnUI_Dialog::WindowProc(message, wParam, lParam); });
    }

    MixinList mixins;
    WCmnUI_UIItem_LegacyDialog* item = nullptr;
    int updates = 0;
};

}  // namespace

TEST(LegacyDialog, IsScaledFromItsDesignSizeAfterItsInitialization) {
    HostDialog dialog;
    WCmnUI_UIItem_LegacyDialog item(&dialog, true);
    dialog.item = &item;
    dialog.mixins.Add(&item);
    item.InvalidateLayoutMetrics();
    EXPECT_FALSE(item.LegacyUIScaler());
    const Framework::LayoutProperties size = item.GetLayoutProperties(CMNUI_DOCK_POSITION());
    EXPECT_EQ(size.preferred, CSize(300, 162));
    EXPECT_EQ(size.minimum, size.maximum);

    ASSERT_TRUE(dialog.Create(IDD_AFX_PLAIN));
    ASSERT_TRUE(item.LegacyUIScaler());
    ILegacyDialogScaler* answer = nullptr;
    // The answer comes back through the pointer in `lParam`, not as the result of the message.
    dialog.SendMessage(WM_GETLEGACYSCALER, 0, reinterpret_cast<LPARAM>(&answer));
    EXPECT_EQ(answer, item.LegacyUIScaler());
    struct : CWinApp {
        // Counts the idle passes; FALSE says that no further pass is wanted.
        BOOL OnIdle(LONG) override { return ++passes, FALSE; }
        int passes = 0;
    } application;
    item.UpdateItem();
    EXPECT_EQ(dialog.updates, 1) << "an update during an update is ignored";
    EXPECT_EQ(application.passes, 0) << "an update does not cause another idle pass";
    // `item` is destroyed before `dialog`, which still points to it, so the window must be gone by
    // then.
    dialog.DestroyWindow();
}
