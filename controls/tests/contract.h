#pragma once
// Tests of the behavior that controls share. Each test of the suite "Contract" runs for every element of the
// table in contract_elements.h, but skips elements that it does not concern. It simulates a user who works
// with the element, and checks what the element writes, reports and shows. To run all tests of one element:
//
//     test_controls --gtest_filter='Contract.*/comboBox'

#include <algorithm>
#include <functional>
#include <sstream>

#include "binding/DropData.h"
#include "binding/IDataContext.h"
#include "binding/List.h"
#include "buttons/IdentifierButton.h"
#include "commandbars/IShortCutKeyMgr.h"
#include "core/IUIItemFactory.h"
#include "core/PlatformCreators.h"
#include "frames/MainFrame.h"
#include "frames/tests/framework.h"
#include "items/UIDriver.h"
#include "platform/bindery/provider.h"
#include "platform/elements.h"
#include "platform/glazier/frame-chrome.h"
#include "platform/kernel/text.h"
#include "platform/mfc/buttons.h"
#include "platform/mfc/date-time.h"
#include "platform/windows/desktop.h"
#include "xplatform/grids/Marker.h"

using Str = TmsStringT<wchar_t>;

// Values as text, for the log. Numbers of type double are multiplied by 100: 0.4 becomes "40".
inline std::wstring Describe(const Str& text) { return text.ToStdString(); }
inline std::wstring Describe(int number) { return std::to_wstring(number); }
inline std::wstring Describe(unsigned number) { return std::to_wstring(number); }
inline std::wstring Describe(const CPoint& point) {
    return Describe(static_cast<int>(point.x)) + L"," + Describe(static_cast<int>(point.y));
}
inline std::wstring Describe(const CSize& size) { return Describe(CPoint(size)); }
inline std::wstring Describe(double number) { return std::to_wstring(std::lround(number * 100)); }
inline std::wstring Describe(const WXmlNode& node) {
    std::wstring texts;
    if (node.IsValid())
        for (const WXmlNode& row : node.GetNodes(L"descendant-or-self::itemData"))
            texts += row.Attribute(row.Attribute(L"@text").Exists() ? L"@text" : L"@guid")
                         .GetString()
                         .ToStdString();
    return texts;
}
inline std::wstring Describe(const Framework::DropDataPtr& drop) {
    return drop ? Describe(drop->target) : L"";
}
inline std::wstring Describe(const WCmnUI_Guid& guid) { return guid.GetString(); }
inline std::wstring Describe(const WCmnUI_ListItem& item) {
    return item.GetString().ToStdString() + L"#" + std::to_wstring(item.GetItemData());
}
inline std::wstring Describe(const WCmnUI_List& list) {
    std::wstring items;
    for (const WCmnUI_ListItem& item : list) items += Describe(item);
    return items;
}
inline std::wstring Describe(const Framework::ImageList&) { return {}; }
inline std::wstring Describe(const TmsUtils::Any& value) {
    std::wstring text;
    if (const auto* date = value.TryGet<ATL::COleDateTime>()) return Describe(date->m_dt);
    if (const auto* markers = value.TryGet<Framework::MarkerList>())
        for (const auto& marker : *markers) text += Describe(marker.x) + L"," + Describe(marker.y) + L" ";
    if (const auto* chosen = value.TryGet<Framework::MarkerSelection>())
        for (const auto& id : *chosen) text += std::to_wstring(id.bytes[0]);
    return text;
}

inline WXmlNode Parse(const wchar_t* xml) {
    WXmlDoc document;
    document.LoadFromString(xml);
    return document.GetRootNode();
}

// Logs which values controls write and which events they fire: "Text=ab event(ab) ". The brackets contain the
// value that was written last.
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
        for (const wchar_t* const name : {L"a", L"b", L"c", L"d"}) {
            SkBitmap pixels;
            pixels.allocN32Pixels(16, 16);
            pixels.eraseColor(0xFF205080 + 0x2000 * static_cast<unsigned>(*name));
            const auto bitmap = TmsUtils::comlike_ptr<Framework::IBitmap>::Attach(
                Framework::ImageListBase::CreateNewBitmap());
            bitmap->SetBitmap(pixels);
            images->SetItem(name, bitmap.get());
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
        Publish<&ContractDS::before>(L"Before");
        Publish<&ContractDS::text>(L"Text");
        Publish<&ContractDS::number>(L"Number");
        Publish<&ContractDS::second>(L"Second");
        Publish<&ContractDS::fraction>(L"Fraction");
        Publish<&ContractDS::whole>(L"Whole");
        Publish<&ContractDS::tool>(L"Tool");
        Publish<&ContractDS::word>(L"Word");
        Publish<&ContractDS::words>(L"Words");
        Publish<&ContractDS::cell>(L"Cell");
        Publish<&ContractDS::cells>(L"Cells");
        Publish<&ContractDS::chosenCells>(L"ChosenCells");
        Publish<&ContractDS::row>(L"Row");
        Publish<&ContractDS::rows>(L"Rows");
        Publish<&ContractDS::columns>(L"Columns");
        Publish<&ContractDS::editor>(L"Editor");
        Publish<&ContractDS::swatches>(L"Swatches");
        Publish<&ContractDS::wheelMarkers>(L"WheelMarkers");
        Publish<&ContractDS::selection>(L"Selection");
        Publish<&ContractDS::images>(L"Images");
        Publish<&ContractDS::date>(L"Date");
        Publish<&ContractDS::markers>(L"Markers");
        Publish<&ContractDS::selectedMarkers>(L"SelectedMarkers");
        Publish<&ContractDS::any>(L"Any");
        Publish<&ContractDS::node>(L"Node");
        Publish<&ContractDS::point>(L"Point");
        Publish<&ContractDS::size>(L"Size");
        Publish<&ContractDS::code>(L"Code");
        Publish<&ContractDS::drop>(L"Drop");
        Publish<&ContractDS::menu>(L"Menu");
        Publish<&ContractDS::ambiguous>(L"Ambiguous");
        Publish<&ContractDS::available>(L"Available");
        RegisterProperty<&ContractDS::GetRowCount>(L"RowCount");
        RegisterProperty<&ContractDS::GetRowDelegate>(L"RowDelegate");
        RegisterProperty<&ContractDS::GetKeyDelegate>(L"KeyDelegate");
        RegisterProperty<&ContractDS::GetNumberDelegate>(L"NumberDelegate");
        RegisterMethod<&ContractDS::OnEvent>(L"OnEvent");
        RegisterMethod<&ContractDS::OnShortcut>(L"OnShortcut");
    }
    TmsUtils::Any GetRowCount() { return TmsUtils::MakeDelegate<&ContractDS::CountRows>(this); }
    TmsUtils::Any GetRowDelegate() { return TmsUtils::MakeDelegate<&ContractDS::GetRow>(this); }
    TmsUtils::Any GetKeyDelegate() { return TmsUtils::MakeDelegate<&ContractDS::GetKey>(this); }
    TmsUtils::Any GetNumberDelegate() { return TmsUtils::MakeDelegate<&ContractDS::GetNumber>(this); }
    unsigned long long CountRows() { return rows.GetNodes(L"itemData").Count(); }
    WXmlNode GetRow(unsigned long long row) {
        return Parse(Str::Format(L"<itemData guid='%d' text='A'><container type='listItemComposite'>"
                                 L"<itemData type='caption' id='c' text='A'/></container></itemData>",
                                 static_cast<int>(row))
                         .c_str());
    }
    Str GetKey(unsigned long long row) {
        return row < CountRows() ? rows.GetNodes(L"itemData")[row].Attribute(L"@guid").GetString() : Str();
    }
    unsigned long long GetNumber(const Str& key) {
        unsigned long long row = 0;
        while (row < CountRows() && GetKey(row) != key) ++row;
        return row < CountRows() ? row : ~0ull;
    }
    void OnEvent() { AddToLog(L"event(" + lastValue + L") "); }
    void OnShortcut() { AddToLog(L"shortcut(" + lastValue + L") "); }

    void AddToLog(const std::wstring& what) {
        log += what;
        if (const auto answer = onReport) answer();
    }
    std::wstring TakeLog() { return std::exchange(log, {}); }

    // Inserts a row and a cell before all others.
    void AddFirstRow() {
        const WXmlNode row = Parse(L"<itemData guid='n' text='New' image='a' icon='a'/>");
        rows = rows.Clone(true), swatches = swatches.Clone(true);
        for (const WXmlNode& list : {rows, swatches.GetNode(L"container")}) list.Graft(row.Clone(true), 0);
        WCmnUI_ListItem cell = cells.GetAtIndex(0);
        cell.SetItemData(99);
        cells.InsertBefore(cells.begin(), cell);
        WCmnUI_ListItem word;
        word.SetString(L"New");
        words.InsertBefore(words.begin(), word);
        UpdateListeners(L"Rows,Swatches,Cells,Words");
    }

    // Replaces the contents of `rows`, `swatches` and `cells`. Each list gets one entry for each letter, with
    // this letter as its text.
    void SetRows(std::wstring_view letters) {
        rows = Parse(L"<items/>");
        swatches = Parse(L"<items><container/></items>");
        cells = WCmnUI_List();
        for (const wchar_t letter : letters) {
            const Str name(std::wstring(1, letter));
            const WXmlNode row = rows.CreateChild(L"itemData");
            for (const wchar_t* const each : {L"@guid", L"@text"}) row.Attribute(each).SetString(name);
            const WXmlNode swatch = swatches.GetNode(L"container").Graft(row.Clone(true));
            for (const wchar_t* const each : {L"@image", L"@icon"}) swatch.Attribute(each).SetString(L"a");
            cells.AddItem(name);
        }
        UpdateListeners(L"Rows,Swatches,Cells");
    }

    void ClearSelection() {
        selection = Parse(L"<container/>"), chosenCells = {}, cell = {};
        UpdateListeners(L"Selection,ChosenCells,Cell");
    }

    // Replaces the rows and swatches by equal copies, and makes the controls read most values again.
    // `withOtherValues`: also changes the text, the number and some other values.
    void Reload(bool withOtherValues) {
        for (WXmlNode* const each : {&rows, &swatches, &wheelMarkers}) *each = each->Clone(true);
        if (withOtherValues) {
            text = L"News";
            number = 55;
            fraction = 0.6;
            word = words.GetAtIndex(3);
            row = rows.GetNodes(L"itemData")[3];
            date = ATL::COleDateTime(2025, 3, 30, 10, 0, 0);
        }
        UpdateListeners(
            L"Rows,Words,Cells,Swatches,WheelMarkers,Markers,Text,Number,Fraction,Word,Cell,Row,Date,Whole,"
            L"Tool");
    }

    // The name under which Publish makes a member available to UI documents
    template <auto field>
    static inline const wchar_t* nameOf = nullptr;
    template <auto field>
    auto Get() {
        return this->*field;
    }
    template <auto field>
    void Set(const std::remove_cvref_t<decltype(std::declval<ContractDS&>().*field)>& value) {
        const auto store = [this, value] {
            this->*field = value;
            UpdateListeners(notifiesAll ? L"*" : nameOf<field>);
        };
        storesLater ? delayedWrites.push_back(store) : store();
        lastValue = Describe(value);
        AddToLog(nameOf<field> + (L"=" + lastValue) + L" ");
    }
    template <auto field>
    void Publish(const wchar_t* name) {
        nameOf<field> = name;
        RegisterReadWriteProperty<&ContractDS::Get<field>, &ContractDS::Set<field>>(name);
    }

    std::wstring GetValues() const {
        return Describe(number) + L" " + Describe(fraction) + L" " + Describe(markers) +
               Describe(wheelMarkers);
    }

    void RunDelayedWrites() {
        for (const auto& store : std::exchange(delayedWrites, {})) store();
    }

    std::wstring log, lastValue;
    bool storesLater = false;  // stores a written value only in RunDelayedWrites
    bool notifiesAll = false;  // each write notifies the listeners of all values
    std::vector<std::function<void()>> delayedWrites;
    std::function<void()> onReport;  // called after each new entry in the log

    Str before, text = L"Old", tool = L"line";
    double number = 40, second = 25, fraction = 0.4;
    int whole = 4, ambiguous = 0, available = 0;
    WCmnUI_List words, cells, chosenCells;
    WCmnUI_ListItem word, cell;
    WXmlNode rows = Parse(
        L"<items><itemData guid='a' text='Ash' image='a'/><itemData guid='b' text='Birch' image='b'/>"
        L"<itemData guid='c' text='Cedar' image='c'/><itemData guid='d' text='Dogwood' image='d'/></items>");
    WXmlNode swatches = Parse(
        L"<items><container><itemData guid='a' text='Ash' image='a' icon='a'/><itemData guid='b' "
        L"text='Birch' "
        L"image='b' icon='b'/>"
        L"<itemData guid='c' text='Cedar' image='c' icon='c'/><itemData guid='d' text='Dogwood' "
        L"image='d' icon='d'/></container></items>");
    WXmlNode wheelMarkers =
        Parse(L"<items><itemData guid='a' x='0.3' y='0.3'/><itemData guid='b' x='0.7' y='0.7'/></items>");
    WXmlNode columns = Parse(L"<header><itemData text='Name' xpath='@text' length='90'/></header>");
    WXmlNode editor = Parse(L"<editorData editor='editor' doesKillFocusCommit='1'/>");
    WXmlNode row, selection = Parse(L"<container/>");
    TmsUtils::Any date, markers, selectedMarkers, any;
    WXmlNode node;
    CPoint point;
    CSize size;
    unsigned code = 0;
    Framework::DropDataPtr drop;
    WCmnUI_Guid menu;
    Framework::ImageList images{new Framework::ImageListBase};
};
inline const DataSourceFactory<ContractDS> contractFactory(L"frame");

class ElementUser;
using UserAction = void (*)(ElementUser&);

enum Trait {
    HasTextField = 1,
    HasDropDown = 2,            // an arrow opens a list, grid or slider
    FillsPlace = 4,             // has no size of its own
    HasSpinBesideDropDown = 8,  // arrows that step the value, to the right of the drop-down arrow
    HasDateParts = 16,          // typed digits change the day, month or year, not a text
    IsList = 32,                // a list or a tree, which keeps the focus after a click
    SelectsOnReturn = 64,       // arrow keys only move a mark, and Return selects the marked cell
    HasThumb = 128,             // a thumb or marker that can be dragged
};

// An element, and how it is bound to the data source. In its attributes, `{Path}` stands for a binding.
// `{Path*}` is the binding to which the tested input is written.
struct Element {
    bool WritesValue() const { return std::wstring_view(attributes).find(L'*') != std::wstring_view::npos; }

    const wchar_t* type;  // may have a suffix, to test one type in several ways: "comboBox.editable"
    const wchar_t* attributes;
    // `mouse` and `keys` simulate a user who selects another value or presses the button, by mouse or by
    // keyboard. The Return key is not pressed, so typed text and marked rows are not confirmed. Null: not
    // tested that way.
    UserAction mouse, keys;
    int traits = 0;
};
inline void PrintTo(const Element& element, std::ostream* out) { *out << TmsPlatform::ToUtf8(element.type); }

// The places where an element is tested. Use these constants, not equal texts, because places are compared by
// address.
inline constexpr wchar_t dialog[] = L"dialog";
inline constexpr wchar_t panel[] = L"panel";
inline constexpr wchar_t bar[] = L"bar";
inline constexpr wchar_t popUp[] = L"pop-up";          // opened by a button of the toolbar
inline constexpr wchar_t page[] = L"page";             // in the document view
inline constexpr wchar_t ownDialog[] = L"own dialog";  // created by the program, without a UI document

// The tested element "it" is placed between the fields "before" and "after". The document view contains the
// field "drawing", which has the focus at first.
inline constexpr const wchar_t* contractDocument =
    LR"xml(
<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
  <itemData guid="before" type="editBox" length="160" text="*Bind(DataSource=ContractDS;Path=Before;BindType=TwoWay;UpdateType=OnLostFocus)"/>
  <itemData guid="after" type="editBox" length="160"/>
  <itemData guid="name" type="editBox" text="*Bind(DataSource=ContractDS;Path=Text;BindType=TwoWay;UpdateType=OnLostFocus)"/>
  <itemData guid="opener" type="button" userCaption="Open" popupRef="pop-up"/>
  <itemData guid="drawing" type="editBox"/><itemData guid="shortcut" type="button" appearance="dialog" userCaption="&amp;Zoom" onInvoke="%s"/>
  <itemData guid="c35ecbfe-ed73-4beb-8a00-5bc01da13bc7" type="button" appearance="dialog" userCaption="Cancel"/>
  <itemData guid="it" type="%s" length="100" %s/></items>
<views><viewTemplate guid="view" category="document"><item guidRef="drawing" dock="top"/>%s</viewTemplate></views>
<dialogs><dialog guid="dialog" modeless="true" defaultPushButton="shortcut"
  shortCutsTable="bc175625-191c-4b95-9053-756e5eee26fe"><container>%s</container></dialog>
  <dialog guid="question"><container><item guidRef="shortcut" dock="top"/></container></dialog>
  <dialog guid="editor" popUp="true"><container><item guidRef="name" dock="fill"/></container></dialog>
  <dialog guid="pop-up" popUp="true"><container>%s</container></dialog>
</dialogs>
<dockers><dockerData guid="panel">%s</dockerData></dockers>
<commandBars><commandBarData guid="bar" type="toolbar"><toolbar itemFace="textOnly">%s</toolbar></commandBarData></commandBars>
<shortcutKeyTables><table tableID="bc175625-191c-4b95-9053-756e5eee26fe">%s</table></shortcutKeyTables>
<frame><templates><viewHost category="view+docker" tabString="1" titleBar="1"/></templates>
  <container guid="Framework_MainFrame-layout">
    <dockHost guid="panels" orientation="horizontal" categories="host+view+docker" dock="fill">
      <dockHost guid="documents" orientation="horizontal" categories="host+view+document" dock="fill">
        <viewHost guid="views" category="view+document" tabString="1" dock="fill"/></dockHost>
    </dockHost>
    <toolbar guidRef="bar" dock="top"/>
  </container>
</frame>)xml";

inline constexpr wchar_t cancelButton[] = L"c35ecbfe-ed73-4beb-8a00-5bc01da13bc7";
inline constexpr const wchar_t* dialogButtons =
    L"<container dock='bottom'><item guidRef='c35ecbfe-ed73-4beb-8a00-5bc01da13bc7' "
    L"dock='right'/></container>"
    L"<item guidRef='shortcut' dock='bottom'/>";

struct Options {
    const wchar_t* place = dialog;
    const wchar_t* update = L"Immediate";
    const wchar_t* more = L"";       // additional attributes of the element
    bool storesLater = false;        // the data source stores written values with a delay
    const wchar_t* shortcuts = L"";  // keys separated by blanks: "^s" is Ctrl+S
    bool isFirst = false;            // places no text field before the tested element
    bool scrolls = false;            // puts the element into a scrollable container
};

// A dialog that the program creates itself. Its OK button calls OnShortcut, like the button "shortcut", which
// is the default button of the dialog in the UI document.
class OwnDialog : public CDialog {
public:
    void Open(ICmnUI_UIItemFactory& factory, ContractDS& source) {
        this->source = &source;
        Create(IDD_AFX_PLAIN);
        SetWindowPos(nullptr, 200, 150, 400, 330, SWP_NOZORDER);
        const std::pair<const wchar_t*, CRect> items[] = {{L"before", {10, 10, 170, 32}},
                                                          {L"it", {10, 40, 170, 140}},
                                                          {L"after", {10, 150, 170, 172}},
                                                          {L"shortcut", {100, 200, 180, 224}}};
        for (const auto& [item, rect] : items)
            factory.CreateItemWindow(item, this, rect, 0, 0, 0, nullptr, 0);
        ok.Create(L"OK", WS_CHILD | WS_VISIBLE | WS_TABSTOP | BS_DEFPUSHBUTTON, {10, 200, 90, 224}, this,
                  IDOK);
        cancel.Create(L"Cancel", WS_CHILD | WS_VISIBLE, {190, 200, 270, 224}, this, IDCANCEL);
        ShowWindow(SW_SHOW);
    }
    void OnOK() override { source->OnShortcut(); }
    CButton cancel;

private:
    ContractDS* source = nullptr;
    CButton ok;
};

// A program that shows the tested element in one place, and the user who works with it.
class ElementUser : public FramesTest {
public:
    ElementUser(const Element& element, const Options& options) : element(element), options(options) {
        const auto bind = [&](const std::wstring& path) {
            const bool isChoice = path.back() == L'*';
            return Str::Format(L"*Bind(DataSource=ContractDS;Path=%s;BindType=TwoWay;UpdateType=%s)",
                               path.substr(0, path.find(L'*')).c_str(),
                               isChoice ? options.update : L"Immediate")
                .ToStdString();
        };
        std::wstring attributes = element.attributes + std::wstring(L" ") + options.more;
        for (size_t start; (start = attributes.find(L'{')) != std::wstring::npos;) {
            const size_t length = attributes.find(L'}', start) - start;
            attributes.replace(start, length + 1, bind(attributes.substr(start + 1, length - 1)));
        }
        const std::wstring type =
            std::wstring(element.type).substr(0, std::wstring_view(element.type).find(L'.'));
        const Str it = element.traits & FillsPlace
                           ? L"<gridContainer rowDefs='80' colDefs='160' dock='top'><item guidRef='it' "
                             L"dock='fill'/></gridContainer>"
                           : L"<item guidRef='it' dock='top'/>";
        const Str before = options.isFirst ? L"" : L"<item guidRef='before' dock='top'/>";
        Str content = before + it + L"<item guidRef='after' dock='top'/>";
        if (options.scrolls)
            content = L"<container vertScrollable='true' dock='fill'>" + content + L"</container>";
        const auto contentOf = [&](const wchar_t* each) {
            if (options.place == popUp && each == bar) return Str(L"<item guidRef='opener'/>");
            return options.place != each ? Str() : each == dialog ? content + dialogButtons : content;
        };
        Str keys;
        std::wistringstream names(options.shortcuts);
        for (std::wstring key; names >> key;)
            keys += Str::Format(L"<keySequence itemRef='shortcut'><key %s>%s</key></keySequence>",
                                key[0] == L'^' ? L"ctrl='true'" : L"", key.c_str() + (key[0] == L'^'));
        Load(Str::Format(contractDocument, bind(L"OnShortcut").c_str(), type.c_str(), attributes.c_str(),
                         contentOf(page), contentOf(dialog), contentOf(popUp), contentOf(panel),
                         contentOf(bar), keys));
        if (*options.shortcuts) {
            manager.SetAvailableFeatures(CMNUI_SHORTCUT_KEY_MGR);
            dynamic_cast<_ICmnUI_ShortCutKeyMgr&>(*manager.GetInterface<ICmnUI_ShortCutKeyMgr>()).Load();
        }
        Framework::UI::Experimental::GetPlatformElementCreators().listBoxControl = [](auto&&... arguments) {
            return Framework::UI::ElementCreation::CreatePlatformListBoxControl(arguments...);
        };
        source = dynamic_cast<ContractDS*>(&manager.GetDataContext()->GetDataSourceReference(L"ContractDS"));
        source->storesLater = options.storesLater;
        WMainFrame* const main =
            uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                  manager.GetDataContext(), nullptr, false);
        main->Show();
        main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 100, 100, 900, 600,
                                                     SWP_NOZORDER | SWP_SHOWWINDOW);
        uiMgr.ShowView(L"view", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
        Run();
        document = GetFocus();
        if (options.place == dialog) uiMgr.ShowDialog(dialog, manager.GetDataContext());
        if (options.place == panel)
            uiMgr.ShowDocker(WCmnUI_Guid(panel), manager.GetDataContext(), false, nullptr);
        Run();
        if (options.place == popUp) Click(At({8, 8}, L"opener"));
        if (options.place == ownDialog)
            own.Open(*manager.GetInterface<ICmnUI_UIItemFactory>(), *source), Run();
    }
    void TestBody() override {}

    using FramesTest::display;
    using FramesTest::Key;
    using FramesTest::manager;
    using FramesTest::uiMgr;

    void Run(uint64_t rest = 0) override {
        FramesTest::Run(rest);
        if (!source || source->delayedWrites.empty()) return;
        source->RunDelayedWrites();
        FramesTest::Run();
    }
    void Click(CPoint point) {
        display.MovePointer(point);
        display.PressButton(button);
        Run();
        if (duringPress) duringPress();
        display.ReleaseButton(button);
        Run();
    }
    CRect RectOf(const wchar_t* item = L"it") {
        CRect rect;
        if (options.place == ownDialog && item == cancelButton) return own.cancel.GetWindowRect(&rect), rect;
        if (options.place == ownDialog) return FindIn(own.m_hWnd, item, rect), rect;
        Framework::Internal::WUIDriver().GetItemScreenRect(options.place == dialog ? dialog : L"", item,
                                                           rect);
        return rect;
    }
    // The offset is relative to the left and upper edge of the item. A negative offset is relative to the
    // right or lower edge.
    CPoint At(CPoint offset, const wchar_t* item = L"it") {
        const CRect rect = RectOf(item);
        return {(offset.x < 0 ? rect.right : rect.left) + offset.x,
                (offset.y < 0 ? rect.bottom : rect.top) + offset.y};
    }
    // Replaces the text of the focused field.
    void Type(const wchar_t* text) {
        Key('A', {VK_CONTROL});
        display.Type(text);
        Run();
    }
    void TabInto() {
        Click(At({8, 8}, L"before"));
        Key(VK_TAB);
    }
    void Choose(bool byMouse) {
        if (byMouse) return element.mouse(*this);
        TabInto();
        element.keys(*this);
    }
    void ClickNextField() { Click(At({8, 8}, L"after")); }
    void ClearValues() {
        source->row = {}, source->word = {}, source->cell = {};
        source->UpdateListeners(L"Row,Word,Cell");
        Run();
    }
    void SetAvailable(int available) {
        source->available = available;
        source->UpdateListeners(L"Available");
        Run();
    }
    CPoint GetCloseButton() {
        CRect window;
        GetWindowRect(GetActiveWindow(), &window);
        CPoint point(window.right, window.top + 14);
        while (point.x > window.left &&
               SendMessageW(GetActiveWindow(), WM_NCHITTEST, 0, MAKELPARAM(point.x, point.y)) != HTCLOSE)
            --point.x;
        return point;
    }
    bool IsDialogOpen() {
        if (options.place == ownDialog) return own.IsWindowVisible();
        return options.place != dialog || uiMgr.IsFrameOpen(dialog, manager.GetDataContext());
    }
    std::wstring TakeLog() { return source->TakeLog(); }
    // The pixels of the element and of a narrow frame around it, where a focus border may be painted
    std::vector<SkColor> TakePicture() {
        CRect rect = RectOf();
        rect.InflateRect(2, 2);
        const SkBitmap desktop = display.GetDesktop();
        std::vector<SkColor> picture;
        for (int y = rect.top; y < rect.bottom; ++y)
            for (int x = rect.left; x < rect.right; ++x) picture.push_back(desktop.getColor(x, y));
        return picture;
    }

    const Element& element;
    const Options options;
    ContractDS* source = nullptr;
    std::function<void()> duringPress;  // called in each click before the button is released
    int button = 1;                     // for clicks; 2: the right mouse button
    HWND document = nullptr;            // the field "drawing" in the document view
    OwnDialog own;
};

// Ignores slight differences, because a partial repaint gives letters and rounded corners other shades.
inline bool LooksAlike(const std::vector<SkColor>& a, const std::vector<SkColor>& b) {
    return std::ranges::equal(a, b, [](SkColor one, SkColor other) {
        for (const int shift : {0, 8, 16})
            if (std::abs(static_cast<int>(one >> shift & 255) - static_cast<int>(other >> shift & 255)) > 16)
                return false;
        return true;
    });
}

class Contract : public testing::TestWithParam<Element> {
protected:
    void TearDown() override { EXPECT_TRUE(faults.empty()) << faults; }

    void AddFault(const ElementUser& user, const std::string& what) { AddFault(user.options, what); }
    void AddFault(const Options& options, const std::string& what) {
        faults += "\n    " + TmsPlatform::ToUtf8(options.place) + ", " + TmsPlatform::ToUtf8(options.update) +
                  ": " + what;
    }
    // Returns the combinations of places and update types to test. All `updates` are tested in a dialog, but
    // only the first one in a panel and only the last one in a toolbar, because an update type works almost
    // the same in all places. Elements without a size of their own are not tested in a toolbar.
    static std::vector<Options> GetOptionsToTry(const std::vector<const wchar_t*>& updates) {
        std::vector<Options> options;
        for (const wchar_t* const update : updates) options.push_back({.place = dialog, .update = update});
        options.push_back({.place = panel, .update = updates.front()});
        if (!(GetParam().traits & FillsPlace)) options.push_back({.place = bar, .update = updates.back()});
        return options;
    }
    // GetOptionsToTry combines update types with places, such as a dialog or a toolbar. `check` tests each
    // combination with the mouse, and also with the keyboard if the element has `keys`.
    template <class Check>
    void ForEachCombination(const std::vector<const wchar_t*>& updates, Check check,
                            const wchar_t* more = L"") {
        for (Options options : GetOptionsToTry(updates)) {
            options.more = more;
            for (const bool byMouse : {true, false}) {
                if (!byMouse && !GetParam().keys) continue;
                if constexpr (std::is_invocable_v<Check, Options, bool>) {
                    check(options, byMouse);
                } else {
                    ElementUser user(GetParam(), options);
                    check(user, byMouse);
                }
            }
        }
    }

    std::string faults;
};

inline const std::vector<const wchar_t*> updateTypes = {L"Immediate", L"SuperImmediate", L"TimeDelayed",
                                                        L"OnCommit", L"OnLostFocus"};

// Splits the log of the data source. `writes` contains the written values. `events` contains one value for
// each event: the value that was written last before the event.
struct LogEntries {
    explicit LogEntries(const std::wstring& log) {
        std::wistringstream words(log);
        for (std::wstring word; words >> word;) {
            if (const size_t sign = word.find(L'='); sign != std::wstring::npos)
                writes.push_back(word.substr(sign + 1));
            else if (word.starts_with(L"event("))
                events.push_back(word.substr(6, word.size() - 7)), before.push_back(writes.size());
        }
    }
    std::vector<std::wstring> writes, events;
    std::vector<size_t> before;  // for each event, the number of writes before it
};
