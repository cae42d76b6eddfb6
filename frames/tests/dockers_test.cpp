// Panels beside the documents, docked and floating.

#include "binding/IDataContext.h"
#include "containers/ViewHost.h"
#include "frames/MainFrame.h"
#include "frames/tests/framework.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr const wchar_t* layout = LR"xml(
<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
  <itemData guid="tool" type="button" userCaption="Tool"/></items>
<views><viewTemplate guid="drawing" category="document"><container guid="drawing-content"/></viewTemplate></views>
<dockers>
  <dockerData guid="colors" caption="Colors"><item guidRef="tool" dock="top"/></dockerData>
  <dockerData guid="texts" caption="Texts"><item guidRef="tool" dock="top"/></dockerData>
</dockers>
<frame>
  <templates>%s</templates>
  <container guid="Framework_MainFrame-layout">
    <dockHost guid="main-host" orientation="horizontal" categories="any" dock="fill">
      <viewHost guid="documents" category="view+document" tabString="1" dock="fill"/>
      <viewHost guid="panels" category="view+docker" tabString="1" titleBar="1" dock="right"/>
    </dockHost>
  </container>
</frame>)xml";
constexpr const wchar_t* floatingFrame =
    LR"xml(<frame category="view+docker"><container guid="float-layout"><dockHost guid="float-host" contentNode="true"
      orientation="horizontal" categories="view+docker" dock="fill"/></container></frame>)xml";

class DockersTest : public FramesTest {
protected:
    void Start(const wchar_t* templates) {
        Load(Str::Format(layout, templates));
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"), manager.GetDataContext(), nullptr, false);
        ASSERT_TRUE(main);
        ASSERT_TRUE(main->Show());
        main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 100, 100, 800, 500, SWP_NOZORDER | SWP_SHOWWINDOW);
        Run();
    }
    Str ShowDocker(const wchar_t* guid, bool floating = false) {
        const Str id = uiMgr.ShowDocker(WCmnUI_Guid(guid), manager.GetDataContext(), floating, nullptr);
        Run();
        return id;
    }
    WMainFrame* main = nullptr;
};

}  // namespace

TEST_F(DockersTest, Look) {
    Start(floatingFrame);
    printf("%ls\n", ShowDocker(L"colors").c_str());
    display.SavePng("/tmp/k1.png");
    printf("%ls\n", ShowDocker(L"texts", true).c_str());
    display.SavePng("/tmp/k2.png");
}
