// Lists in a panel call functions of the active document. They must not do so after that document was closed.

#include "binding/ActiveViewDataContextDS.h"
#include "core/PlatformCreators.h"
#include "frames/MainFrame.h"
#include "frames/tests/framework.h"
#include "items/UIDriver.h"
#include "platform/bindery/provider.h"
#include "platform/elements.h"
#include "platform/utils/any.h"

namespace {

using Str = TmsStringT<wchar_t>;
using TmsUtils::Any;
using TmsUtils::MakeDelegate;

// The rows of a document. Each shows the document's name, and there are as many rows as letters in the name.
class RowsDS : public DataSource<RowsDS> {
public:
    using Row = unsigned long long;

    void FillDataSourceMap() {
        RegisterProperty<&RowsDS::GetItems>(L"Items");
        RegisterProperty<&RowsDS::GetSize>(L"Size");
        RegisterProperty<&RowsDS::GetRowDelegate>(L"Row");
        RegisterProperty<&RowsDS::GetKeyDelegate>(L"Key");
        RegisterProperty<&RowsDS::GetNumberDelegate>(L"Number");
        RegisterProperty<&RowsDS::GetSearch>(L"Search");
        RegisterProperty<&RowsDS::GetSame>(L"Same");
        items.LoadFromString(L"<items/>");
    }

    WXmlNode GetItems() { return items.GetRootNode(); }
    Any GetSize() { return MakeDelegate<&RowsDS::Count>(this); }
    Any GetRowDelegate() { return MakeDelegate<&RowsDS::GetRow>(this); }
    Any GetKeyDelegate() { return MakeDelegate<&RowsDS::GetKey>(this); }
    Any GetNumberDelegate() { return MakeDelegate<&RowsDS::GetNumber>(this); }
    Any GetSearch() { return MakeDelegate<&RowsDS::Find>(this); }
    Any GetSame() { return MakeDelegate<&RowsDS::Same>(this); }

    Row Count() { return name.size(); }
    WXmlNode GetRow(Row) {
        WXmlDoc row;
        row.LoadFromString(Str::Format(L"<itemData text='%s'/>", name.c_str()));
        ++asked;
        return row.GetRootNode();
    }
    Str GetKey(Row row) { return Str(name + std::to_wstring(row)); }
    Row GetNumber(const Str& key) { return static_cast<Row>(key.AsView().back() - L'0'); }
    Row Find(const Str&, Row first, Row) { return name.empty() ? ~0ull : first; }
    Row Same(Row row) { return name.empty() ? 0 : row; }

    std::wstring name;
    int asked = 0;

private:
    WXmlDoc items;
};

#define FUNCTION(attribute, path) attribute "='*Bind(DataSource=RowsDS;Path=" path ")' "
constexpr const wchar_t* functions =
    FUNCTION(L"items", L"Items") FUNCTION(L"virtualSize", L"Size") FUNCTION(L"virtualIndexToItem", L"Row")
        FUNCTION(L"virtualIndexToKey", L"Key") FUNCTION(L"virtualKeyToIndex", L"Number")
            FUNCTION(L"virtualSearchToIndex", L"Search") FUNCTION(L"treeShownRowToIndex", L"Same")
                FUNCTION(L"treeIndexToShownRow", L"Same") FUNCTION(L"treeIndexToNextShownIndex", L"Same");

class DocumentFunctions : public FramesTest, public testing::WithParamInterface<const wchar_t*> {
protected:
    DocumentFunctions() {
        Framework::UI::Experimental::GetPlatformElementCreators().listBoxControl = [](auto&&... arguments) {
            return Framework::UI::ElementCreation::CreatePlatformListBoxControl(arguments...);
        };
        Load(
            Str::Format(LR"xml(<items><itemData guid="it" %s minHeight="90" %s/></items>
            <dockers><dockerData guid="panel"><item guidRef="it" dock="top"/></dockerData></dockers>
            <frame><templates><viewHost category="view+docker" tabString="1" titleBar="1"/></templates>
              <container guid="Framework_MainFrame-layout"><dockHost guid="panels" orientation="horizontal"
                categories="host+view+docker" dock="fill"/></container></frame>)xml",
                        GetParam(), functions));
        WMainFrame* const main =
            uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                  manager.GetDataContext(), nullptr, false);
        main->Show();
        window = main->GetVisual()->GetWindow();
        window->SetWindowPos(nullptr, 100, 100, 900, 600, SWP_NOZORDER | SWP_SHOWWINDOW);
    }
    RowsDS* Open(const wchar_t* name) {
        IDataContext* const context = manager.GetDataContext()->CreateChildDataContext(name, L"view,sdiView");
        auto* const rows = RowsDS::CreateDataSourceInstance(context->GetDataSourceProvider());
        context->AddDataSource(rows);
        rows->name = name;
        return rows;
    }
    void BringToFront(RowsDS* document) {
        Framework::FindDataSource<ActiveViewDataContextDS>(manager.GetDataContext())
            ->put_ActiveViewDataContext(document ? document->GetDataContext() : nullptr);
    }
    // Repaints the control, clicks it and types, all without an idle pass of the program.
    void Use() {
        window->RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN | RDW_UPDATENOW);
        CRect rect;
        Framework::Internal::WUIDriver().GetItemScreenRect(L"", L"it", rect);
        display.Click(rect.TopLeft() + CSize(40, 10));
        display.Type(L"o");
        display.Run();
    }
    std::vector<SkColor> TakePicture() {
        Run();
        const SkBitmap desktop = display.GetDesktop();
        std::vector<SkColor> picture;
        for (int y = 100; y < 700; ++y)
            for (int x = 100; x < 1000; ++x) picture.push_back(desktop.getColor(x, y));
        return picture;
    }

    CWnd* window = nullptr;
};

}  // namespace

TEST_P(DocumentFunctions, AreNotCalledAfterTheirDocumentIsClosed) {
    RowsDS *const none = Open(L""), *const first = Open(L"Oak"), *const second = Open(L"Maple");
    BringToFront(none);
    uiMgr.ShowDocker(WCmnUI_Guid(L"panel"), manager.GetDataContext(), false, nullptr);
    Run();
    Use();
    const auto withoutRows = TakePicture();

    BringToFront(second);
    Run();
    Use();
    EXPECT_GT(second->asked, 0);
    BringToFront(first);
    IDataContext::Destroy(second->GetDataContext());
    Use();
    Run();
    EXPECT_GT(first->asked, 0);

    BringToFront(nullptr);
    IDataContext::Destroy(first->GetDataContext());
    Use();
    const bool keepsWhatIsTyped = std::wstring_view(GetParam()).find(L"editable") != std::wstring::npos;
    EXPECT_TRUE(keepsWhatIsTyped || TakePicture() == withoutRows)
        << "still shows rows of the closed document";
    RowsDS* const next = Open(L"Fir");
    BringToFront(next);
    Run();
    Use();
    EXPECT_GT(next->asked, 0);
    for (RowsDS* const each : {next, none}) IDataContext::Destroy(each->GetDataContext());
}

INSTANTIATE_TEST_SUITE_P(Lists, DocumentFunctions,
                         testing::Values(L"type='listBox'", L"type='listBoxEx'",
                                         L"type='contentListBox' navigableItemMode='composite'",
                                         L"type='comboBoxEx' editable='1'",
                                         L"type='comboBoxExEx' editable='1'"));
