// What people expect of every control alike: each element of the table below is worked by mouse and by keyboard,
// in a dialog, a panel and a toolbar, and each rule looks at what it did. One element or rule:
//
//     test_controls --gtest_filter='*Contract*/comboBox'     test_controls --gtest_filter='*Contract.EscapeTakesBack/*'

#include "binding/IDataContext.h"
#include "binding/List.h"
#include "buttons/IdentifierButton.h"
#include "core/ControlTypeRegistrar.h"
#include "frames/MainFrame.h"
#include "frames/tests/framework.h"
#include "items/UIDriver.h"
#include "platform/bindery.h"
#include "platform/glazier.h"
#include "xplatform/grids/Marker.h"

using Str = TmsStringT<wchar_t>;

namespace {

// Written down as texts

std::wstring Describe(const Str& text) { return text.ToStdString(); }
std::wstring Describe(int number) { return std::to_wstring(number); }
std::wstring Describe(double number) { return Str::Format(L"%g", number).ToStdString(); }
std::wstring Describe(const WXmlNode& node) {
    std::wstring guids;
    if (node.IsValid())
        for (const WXmlNode& row : node.GetNodes(L"descendant-or-self::itemData"))
            guids += row.Attribute(L"@guid").GetString().ToStdString() + row.Attribute(L"@text").GetString().ToStdString();
    return guids;
}
std::wstring Describe(const WCmnUI_ListItem& item) {
    return item.GetString().ToStdString() + L"#" + std::to_wstring(item.GetItemData());
}
std::wstring Describe(const WCmnUI_List& list) {
    std::wstring items;
    for (const WCmnUI_ListItem& item : list) items += Describe(item);
    return items;
}
std::wstring Describe(const TmsUtils::Any& value) {
    std::wstring text;
    if (const auto* date = value.TryGet<ATL::COleDateTime>()) return Describe(date->m_dt);
    if (const auto* markers = value.TryGet<Framework::MarkerList>())
        for (const auto& marker : *markers) text += Describe(marker.x) + L"," + Describe(marker.y) + L" ";
    if (const auto* chosen = value.TryGet<Framework::MarkerSelection>())
        for (const auto& id : *chosen) text += std::to_wstring(id.bytes[0]);
    return text;
}

WXmlNode Parse(const wchar_t* xml) {
    WXmlDoc document;
    document.LoadFromString(xml);
    return document.GetRootNode();
}

// Tells in its story what controls write and fire: "Text=ab told(ab) ". The bracket holds the value by then.
class ContractDS : public DataSource<ContractDS> {
public:
    ContractDS() {
        for (const wchar_t* const word : {L"pear", L"apple", L"cherry", L"fig"}) words.AddItem(word);
        for (unsigned cell = 0; cell < 8; ++cell) {
            WCmnUI_ListItem item;
            item.SetItemData(cell);
            CDC* const dc = item.BeginPaint({24, 16}, true);
            dc->FillSolidRect(CRect(0, 0, 24, 16), RGB(30 * cell, 100, 250 - 30 * cell));
            item.EndPaint(dc);
            cells.AddItem(item);
        }
        word = words.GetAtIndex(0);
        cell = cells.GetAtIndex(0);
        row = rows.GetNode(L"itemData");
        date = ATL::COleDateTime(2024, 2, 29, 12, 30, 0);
        Framework::MarkerList list(2);
        for (size_t i = 0; i < list.size(); ++i) {
            list[i].id.bytes[0] = static_cast<uint8_t>(i + 1);
            list[i].x = list[i].y = 0.3 + 0.4 * static_cast<double>(i);
        }
        markers = list;
        selectedMarkers = Framework::MarkerSelection();
    }
    void FillDataSourceMap() {
        Publish<&ContractDS::text>(L"Text");
        Publish<&ContractDS::number>(L"Number");
        Publish<&ContractDS::second>(L"Second");
        Publish<&ContractDS::whole>(L"Whole");
        Publish<&ContractDS::tool>(L"Tool");
        Publish<&ContractDS::word>(L"Word");
        Publish<&ContractDS::words>(L"Words");
        Publish<&ContractDS::cell>(L"Cell");
        Publish<&ContractDS::cells>(L"Cells");
        Publish<&ContractDS::chosenCells>(L"ChosenCells");
        Publish<&ContractDS::row>(L"Row");
        Publish<&ContractDS::rows>(L"Rows");
        Publish<&ContractDS::swatches>(L"Swatches");
        Publish<&ContractDS::wheelMarkers>(L"WheelMarkers");
        Publish<&ContractDS::selection>(L"Selection");
        Publish<&ContractDS::date>(L"Date");
        Publish<&ContractDS::markers>(L"Markers");
        Publish<&ContractDS::selectedMarkers>(L"SelectedMarkers");
        Publish<&ContractDS::ambiguous>(L"Ambiguous");
        Publish<&ContractDS::enabled>(L"Enabled");
        Publish<&ContractDS::shown>(L"Shown");
        RegisterMethod<&ContractDS::OnTold>(L"OnTold");
        RegisterMethod<&ContractDS::OnShortcut>(L"OnShortcut");
    }
    void OnTold() { Tell(L"told(" + current + L") "); }
    void OnShortcut() { Tell(L"shortcut(" + current + L") "); }

    void Tell(const std::wstring& what) {
        story += what;
        if (const auto answer = onTold) answer();
    }
    std::wstring TakeStory() { return std::exchange(story, {}); }

    // A member that documents read and write under a name.
    template <auto field>
    static inline const wchar_t* nameOf = nullptr;
    template <auto field>
    auto Get() {
        return this->*field;
    }
    template <auto field>
    void Set(const std::remove_cvref_t<decltype(std::declval<ContractDS&>().*field)>& value) {
        this->*field = value;
        current = Describe(value);
        Tell(nameOf<field> + (L"=" + current) + L" ");
        UpdateListeners(nameOf<field>);
    }
    template <auto field>
    void Publish(const wchar_t* name) {
        nameOf<field> = name;
        RegisterReadWriteProperty<&ContractDS::Get<field>, &ContractDS::Set<field>>(name);
    }

    std::wstring story, current;
    std::function<void()> onTold;

    Str text = L"Old", tool = L"line";
    double number = 40, second = 25;
    int whole = 4, ambiguous = 0, enabled = 1, shown = 1;
    WCmnUI_List words, cells, chosenCells;
    WCmnUI_ListItem word, cell;
    WXmlNode rows = Parse(L"<items><itemData guid='a' text='Ash'/><itemData guid='b' text='Birch'/>"
                          L"<itemData guid='c' text='Cedar'/><itemData guid='d' text='Dogwood'/></items>");
    WXmlNode swatches = Parse(L"<items><container><itemData guid='a' text='Ash'/><itemData guid='b' text='Birch'/>"
                              L"<itemData guid='c' text='Cedar'/><itemData guid='d' text='Dogwood'/></container></items>");
    WXmlNode wheelMarkers = Parse(L"<items><itemData guid='a' x='0.3' y='0.3'/><itemData guid='b' x='0.7' y='0.7'/></items>");
    WXmlNode row, selection = Parse(L"<container/>");
    TmsUtils::Any date, markers, selectedMarkers;
};
const DataSourceFactory<ContractDS> contractFactory(L"frame");

class Contract;
using Work = void (*)(Contract&);

// An element that takes input. `{Path}` in its attributes is a binding of the source; `value` and `path` say what it
// writes, `events` which events tell of it.
struct Element {
    const wchar_t* type;
    const wchar_t* attributes;
    const wchar_t* value;
    const wchar_t* path;
    std::vector<const wchar_t*> events;
    Work mouse, keys;  // choose something; what is typed or open is not confirmed yet
};
void PrintTo(const Element& element, std::ostream* out) { *out << TmsPlatform::ToUtf8(element.type); }

constexpr const wchar_t* places[] = {L"dialog", L"panel", L"bar"};

// Each place holds a field, the element, and another field. The drawing is a field too, so that one sees where keys go.
constexpr const wchar_t* contractDocument = LR"xml(
<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
  <itemData guid="drawing" type="editBox"/><itemData guid="shortcut" type="button" onInvoke="%s"/>%s</items>
<views><viewTemplate guid="view" category="document"><item guidRef="drawing" dock="top"/></viewTemplate></views>
<dialogs><dialog guid="dialog" modeless="true" shortCutsTable="main" caption="D"><container>%s</container></dialog></dialogs>
<dockers><dockerData guid="panel" caption="P">%s</dockerData></dockers>
<commandBars><commandBarData guid="bar" type="toolbar"><toolbar itemFace="textOnly">%s</toolbar></commandBarData></commandBars>
<shortcutKeyTables><table tableID="main"><keySequence itemRef="shortcut"><key ctrl="true">s</key></keySequence></table></shortcutKeyTables>
<frame><templates><viewHost category="view+docker" tabString="1" titleBar="1"/></templates>
  <container guid="Framework_MainFrame-layout">
    <dockHost guid="panels" orientation="horizontal" categories="host+view+docker" dock="fill">
      <dockHost guid="documents" orientation="horizontal" categories="host+view+document" dock="fill">
        <viewHost guid="views" category="view+document" tabString="1" dock="fill"/></dockHost>
    </dockHost>
    <toolbar guidRef="bar" dock="top"/>
  </container>
</frame>)xml";

class Contract : public FramesTest, public testing::WithParamInterface<Element> {
public:
    using FramesTest::Click;

    void Start(const Str& updateType = L"Immediate", const Str& more = Str()) {
        const Element& element = GetParam();
        const auto bind = [&](const Str& path, const Str& update) {
            return Str::Format(L"*Bind(DataSource=ContractDS;Path=%s;BindType=TwoWay;UpdateType=%s)", path, update);
        };
        std::wstring attributes = element.attributes;
        for (size_t start; (start = attributes.find(L'{')) != std::wstring::npos;) {
            const size_t end = attributes.find(L'}', start);
            attributes.replace(start, end - start + 1,
                               bind(attributes.substr(start + 1, end - start - 1), L"Immediate").ToStdString());
        }
        Str all = Str(attributes) + L" " + more;
        if (*element.value) all += Str::Format(L" %s='%s'", element.value, bind(element.path, updateType));
        for (const wchar_t* const event : element.events)
            all += Str::Format(L" %s='%s'", event, bind(L"OnTold", L"Immediate"));

        Str items, content[3];
        for (size_t i = 0; i < 3; ++i)
            for (const wchar_t* const part : {L"before", L"", L"after"}) {
                const Str guid = Str(places[i]) + L"-" + (*part ? part : L"it");
                items += *part ? Str::Format(L"<itemData guid='%s' type='editBox' length='40'/>", guid)
                               : Str::Format(L"<itemData guid='%s' type='%s' %s/>", guid, element.type, all);
                content[i] += Str::Format(L"<item guidRef='%s' %s/>", guid, i == 2 ? L"" : L"dock='top'");
            }
        Load(Str::Format(contractDocument, bind(L"OnShortcut", L"Immediate"), items, content[0], content[1], content[2]));
        source = dynamic_cast<ContractDS*>(&manager.GetDataContext()->GetDataSourceReference(L"ContractDS"));
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"), manager.GetDataContext(),
                                     nullptr, false);
        ASSERT_TRUE(main && main->Show());
        main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 100, 100, 900, 600, SWP_NOZORDER | SWP_SHOWWINDOW);
        uiMgr.ShowView(L"view", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
        Run();
    }
    void Show(const Str& newPlace) {
        place = newPlace;
        if (place == L"dialog") uiMgr.ShowDialog(place, manager.GetDataContext());
        if (place == L"panel") uiMgr.ShowDocker(WCmnUI_Guid(place), manager.GetDataContext(), false, nullptr);
        Run();
        source->TakeStory();
    }

    CRect RectOf(const wchar_t* part) {
        CRect rect;
        const Str bar = place == L"dialog" ? place : Str();  // the others are found without
        EXPECT_TRUE(Framework::Internal::WUIDriver().GetItemScreenRect(bar, place + L"-" + part, rect))
            << place.ToStdString() << part;
        return rect;
    }

    // The hand. Places are pixels from the left and upper edge of the element, or from the other edges when negative.
    void ClickAt(CPoint offset) { Click(At(offset)); }
    CPoint At(CPoint offset) {
        const CRect rect = RectOf(L"it");
        return {(offset.x < 0 ? rect.right : rect.left) + offset.x, (offset.y < 0 ? rect.bottom : rect.top) + offset.y};
    }
    void Key(int key, std::initializer_list<int> modifiers = {}) {
        display.Key(key, modifiers);
        Run();
    }
    void Type(const wchar_t* text) {
        Key('A', {VK_CONTROL});
        display.Type(text);
        Run();
    }

    ContractDS* source = nullptr;
    WMainFrame* main = nullptr;
    Str place;
};

// What many elements have in common
void ClickInside(Contract& user) { user.ClickAt({12, 10}); }
void ClickSecond(Contract& user) { user.ClickAt({40, 30}); }  // row
void ClickCell(Contract& user) { user.ClickAt({30, 10}); }
void ClickEnd(Contract& user) { user.ClickAt({-10, 10}); }
void ClickAndType(Contract& user) {
    user.ClickAt({12, 10});
    user.Type(L"7");
}
void Type(Contract& user) { user.Type(L"7"); }
void OpenAndClick(Contract& user) {
    user.ClickAt({-10, 10});
    const CRect rect = user.RectOf(L"it");
    user.Click({rect.left + 20, rect.bottom + 30});
}
template <int... keys>
void Keys(Contract& user) {
    (user.Key(keys), ...);
}

const Element elements[] = {
    {L"editBox", L"", L"text", L"Text", {L"onEnter"}, ClickAndType, Type},
    {L"comboBox", L"items='{Words}'", L"currentItem", L"Word", {L"onCommit"}, OpenAndClick, Keys<VK_DOWN, VK_DOWN>},
    {L"comboBoxEx", L"items='{Rows}'", L"currentItem", L"Row", {L"onCommit"}, OpenAndClick, Keys<VK_DOWN, VK_DOWN>},
    {L"comboBoxExEx", L"items='{Rows}'", L"currentItem", L"Row", {L"onCommit"}, OpenAndClick, Keys<VK_DOWN, VK_DOWN>},
    {L"dateTime", L"editable='1'", L"curSel", L"Date", {}, ClickAndType, Type},
    {L"dateTimeEx", L"editable='1'", L"curSel", L"Date", {}, ClickAndType, Type},
    {L"spinner", L"", L"value", L"Number", {L"onEnter"}, ClickAndType, Type},
    {L"stackedSpinCtrl", L"bottomValue='{Second}'", L"topValue", L"Number", {L"onEnter"}, ClickAndType, Type},
    {L"popupSlider", L"", L"value", L"Number", {}, ClickAndType, Type},
    {L"popupSliderEx", L"", L"value", L"Number", {}, ClickAndType, Type},
    {L"slider", L"", L"value", L"Number", {}, ClickInside, Keys<VK_RIGHT>},
    {L"scrollbar", L"", L"value", L"Number", {}, ClickEnd, Keys<VK_RIGHT>},
    {L"anchors", L"", L"selectedAnchor", L"Whole", {}, ClickInside, Keys<VK_RIGHT>},
    {L"listBox", L"items='{Rows}' minHeight='90'", L"currentSelection", L"Selection", {L"onItemClick"}, ClickSecond, Keys<VK_DOWN>},
    {L"listBoxEx", L"items='{Rows}' minHeight='90'", L"currentSelection", L"Selection", {L"onItemClick"}, ClickSecond, Keys<VK_DOWN>},
    {L"variableItemListBox", L"items='{Rows}' minHeight='90'", L"currentSelection", L"Selection", {L"onItemActivate"}, ClickSecond, Keys<VK_DOWN>},
    {L"treeControl", L"items='{Rows}'", L"currentSelection", L"Selection", {L"onItemActivate"}, ClickSecond, Keys<VK_DOWN>},
    {L"cellCombo", L"items='{Cells}' gridSize='(4,2)'", L"currentItem", L"Cell", {L"onApply"}, OpenAndClick, Keys<VK_DOWN, VK_RIGHT>},
    {L"cellComboEx", L"items='{Cells}' gridSize='(4,2)' cellSize='(24,16)'", L"currentItem", L"Cell", {L"onApply"}, OpenAndClick, Keys<VK_DOWN, VK_RIGHT>},
    {L"gridPicker", L"items='{Cells}' gridSize='(4,2)'", L"selectedItems", L"ChosenCells", {}, ClickCell, Keys<VK_RIGHT>},
    {L"gridPickerEx", L"items='{Cells}' gridSize='(4,2)'", L"currentItem", L"Cell", {L"onItemSelected"}, ClickCell, Keys<VK_RIGHT>},
    {L"wrappingGrid", L"items='{Swatches}' minRows='2'", L"selectedItems", L"Selection", {}, ClickCell, Keys<VK_RIGHT>},
    {L"paletteGrid", L"items='{Swatches}' minRows='2'", L"selectedItems", L"Selection", {L"onClick"}, ClickCell, Keys<VK_RIGHT>},
    {L"paletteGridEx", L"items='{Swatches}' maxRows='2' columnsCount='8'", L"selectedItems", L"Selection", {L"onClick"}, ClickCell, Keys<VK_RIGHT>},
    {L"imageSlider", L"", L"value", L"Number", {L"onCommit"}, ClickInside, Keys<VK_RIGHT>},
    {L"oldMarkers", L"radius='40' size='(80,80)' markers='{WheelMarkers}'", L"selectedMarker", L"Selection", {}, ClickInside, Keys<VK_RIGHT>},
    {L"markers", L"markers='{Markers}'", L"selectedMarkers", L"SelectedMarkers", {}, ClickInside, Keys<VK_RIGHT>},
    {L"button", L"caption='Go'", L"", L"", {L"onInvoke"}, ClickInside, Keys<VK_SPACE>},
    {L"checkButton", L"caption='Go'", L"check", L"Whole", {}, ClickInside, Keys<VK_SPACE>},
    {L"groupedRadioButton", L"caption='Go' identifier='pen'", L"currentActiveOfGroup", L"Tool", {}, ClickInside, Keys<VK_SPACE>},
};

INSTANTIATE_TEST_SUITE_P(, Contract, testing::ValuesIn(elements), [](const auto& info) {
    return TmsPlatform::ToUtf8(info.param.type);
});

}  // namespace

TEST_P(Contract, Look) {
    for (const wchar_t* const p : places)
        for (const bool byMouse : {true, false}) {
            Start();
            Show(p);
            if (byMouse) {
                GetParam().mouse(*this);
            } else {
                Click(RectOf(L"before").CenterPoint());
                Key(VK_TAB);
                GetParam().keys(*this);
            }
            display.SavePng("/tmp/contract/" + TmsPlatform::ToUtf8(GetParam().type) + TmsPlatform::ToUtf8(p) + (byMouse ? "m" : "k") + ".png");
            std::wstring first = source->TakeStory();
            Key(VK_RETURN);
            printf("%ls %ls %d: %ls|%ls\n", GetParam().type, p, byMouse, first.c_str(), source->TakeStory().c_str());
            uiMgr.CloseAllFrames();
            Run();
        }
}
