// What people expect of every control alike: each element of the table below is worked by mouse and by
// keyboard, in a dialog, a panel and a toolbar, and each rule looks at what it did. One element, or one rule:
//
//     test_controls --gtest_filter='Contract.*/comboBox'
//     test_controls --gtest_filter='Contract.Escape*'

#include <span>
#include <sstream>

#include "binding/IDataContext.h"
#include "binding/List.h"
#include "buttons/IdentifierButton.h"
#include "commandbars/IShortCutKeyMgr.h"
#include "core/ControlTypeRegistrar.h"
#include "core/PlatformCreators.h"
#include "frames/MainFrame.h"
#include "frames/tests/framework.h"
#include "items/UIDriver.h"
#include "platform/bindery/provider.h"
#include "platform/elements.h"
#include "platform/glazier/frame-chrome.h"
#include "platform/kernel/text.h"
#include "platform/mfc/date-time.h"
#include "platform/utils/typing.h"
#include "platform/windows/desktop.h"
#include "xplatform/grids/Marker.h"

using Str = TmsStringT<wchar_t>;

namespace {

// Written down as texts

std::wstring Describe(const Str& text) { return text.ToStdString(); }
std::wstring Describe(int number) { return std::to_wstring(number); }
std::wstring Describe(double number) { return std::to_wstring(std::lround(number * 100)); }
// Joins the names of the node itself and of the itemData below it, without anything between them.
// A row with @text gives that, one without gives its @guid, so a container that holds a bare guid
// 'b' gives "b". An invalid node gives an empty text.
std::wstring Describe(const WXmlNode& node) {
    std::wstring texts;
    if (node.IsValid())
        for (const WXmlNode& row : node.GetNodes(L"descendant-or-self::itemData"))
            texts += row.Attribute(row.Attribute(L"@text").Exists() ? L"@text" : L"@guid")
                         .GetString()
                         .ToStdString();
    return texts;
}
// The number behind "#" tells the painted cells apart, which get no text of their own: the fourth
// is described by its data 3. TakeLastChoice cuts this part off again.
std::wstring Describe(const WCmnUI_ListItem& item) {
    return item.GetString().ToStdString() + L"#" + std::to_wstring(item.GetItemData());
}
std::wstring Describe(const WCmnUI_List& list) {
    std::wstring items;
    for (const WCmnUI_ListItem& item : list) items += Describe(item);
    return items;
}
// An image list has nothing to tell, but Publish makes a Set for the images too, and Set calls
// Describe on its value. Without this overload that Set would not compile.
std::wstring Describe(const Framework::ImageList&) { return {}; }
// Looks at what the value holds. A date becomes its day number in hundredths, markers become pairs
// such as "30,30 70,70 ", and chosen markers give the first byte of each id. An empty value, or
// one of another type, gives an empty text.
std::wstring Describe(const TmsUtils::Any& value) {
    std::wstring text;
    if (const auto* date = value.TryGet<ATL::COleDateTime>()) return Describe(date->m_dt);
    if (const auto* markers = value.TryGet<Framework::MarkerList>())
        for (const auto& marker : *markers) text += Describe(marker.x) + L"," + Describe(marker.y) + L" ";
    if (const auto* chosen = value.TryGet<Framework::MarkerSelection>())
        for (const auto& id : *chosen) text += std::to_wstring(id.bytes[0]);
    return text;
}

// Each call builds a tree of its own, and the caller gets its root element, not the document.
WXmlNode Parse(const wchar_t* xml) {
    WXmlDoc document;
    document.LoadFromString(xml);
    return document.GetRootNode();
}

// Tells in its story what controls write and fire: "Text=ab told(ab) ". The bracket holds the value by then.
class ContractDS : public DataSource<ContractDS> {
public:
    // Fills the lists and then makes their first entries the current values, so an element starts
    // at pear, the first cell or Ash, and a test has to choose something else to see a write. The
    // initializers of the members run before this body, which is why rows can be read here.
    ContractDS() {
        for (const wchar_t* const word : {L"pear", L"apple", L"cherry", L"fig"}) words.AddItem(word);
        for (unsigned cell = 0; cell < 8; ++cell) {
            WCmnUI_ListItem item;
            item.SetItemData(cell);
            CDC* const dc = item.BeginPaint({24, 16}, true);
            // The colour depends on the number of the cell, so another choice looks different in a
            // picture. Cell 7 gets red 210 and blue 40. The formula stays within a byte up to cell
            // 8; a ninth step would give 270.
            dc->FillSolidRect(CRect(0, 0, 24, 16), RGB(30 * cell, 100, 250 - 30 * cell));
            item.EndPaint(dc);
            cells.AddItem(item);
        }
        for (const wchar_t* const name : {L"a", L"b", L"c", L"d"}) {
            SkBitmap pixels;
            pixels.allocN32Pixels(16, 16);
            // Each further letter adds 0x20 to the green part: a has 0x70, b 0x90, c 0xB0 and d
            // 0xD0. That is 32 between neighbours, more than the 16 that LooksAlike lets pass, so
            // a wrong or absent picture is noticed.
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
            // Puts the markers at (0.3, 0.3) and (0.7, 0.7), the same places as in wheelMarkers.
            // ClickMarker aims at seven tenths of the width and height and so meets the second,
            // whose id begins with 2.
            list[i].x = list[i].y = 0.3 + 0.4 * static_cast<double>(i);
        }
        markers = list;
        selectedMarkers = Framework::MarkerSelection();
    }
    // The names given here are the ones that stand in braces in the element tables. Publish also
    // stores the name that Set writes into the story, so a member has to pass through here before
    // a control can write it. The delegates are offered for reading, and the two methods as
    // commands.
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
        Publish<&ContractDS::ambiguous>(L"Ambiguous");
        Publish<&ContractDS::awake>(L"Awake");
        RegisterProperty<&ContractDS::GetRowCount>(L"RowCount");
        RegisterProperty<&ContractDS::GetRowDelegate>(L"RowDelegate");
        RegisterProperty<&ContractDS::GetKeyDelegate>(L"KeyDelegate");
        RegisterProperty<&ContractDS::GetNumberDelegate>(L"NumberDelegate");
        RegisterMethod<&ContractDS::OnTold>(L"OnTold");
        RegisterMethod<&ContractDS::OnShortcut>(L"OnShortcut");
    }
    // What the document reads is a function and not a number. The list calls it when it needs the
    // count, so it gets the present one after SetRows without a new binding. The delegates hold
    // this, so they must not be called after the source has gone.
    TmsUtils::Any GetRowCount() { return TmsUtils::MakeDelegate<&ContractDS::CountRows>(this); }
    TmsUtils::Any GetRowDelegate() { return TmsUtils::MakeDelegate<&ContractDS::GetRow>(this); }
    TmsUtils::Any GetKeyDelegate() { return TmsUtils::MakeDelegate<&ContractDS::GetKey>(this); }
    TmsUtils::Any GetNumberDelegate() { return TmsUtils::MakeDelegate<&ContractDS::GetNumber>(this); }
    unsigned long long CountRows() { return rows.GetNodes(L"itemData").Count(); }
    // The row is made up from its number and does not look into rows: number 1 gives guid '1', and
    // the caption is 'A' in each. The cast makes the argument fit the %d of the format.
    WXmlNode GetRow(unsigned long long row) {
        return Parse(Str::Format(L"<itemData guid='%d' text='A'><container type='listItemComposite'>"
                                 L"<itemData type='caption' id='c' text='A'/></container></itemData>",
                                 static_cast<int>(row))
                         .c_str());
    }
    // Past the end there is no key but an empty text, so a list that still asks for a row that has
    // just gone gets an answer.
    Str GetKey(unsigned long long row) {
        return row < CountRows() ? rows.GetNodes(L"itemData")[row].Attribute(L"@guid").GetString() : Str();
    }
    // The way back from GetKey, by trying one row after the other. With the rows a to d, "c" gives
    // 2, and a key that is not there gives ~0ull, which is no row number.
    unsigned long long GetNumber(const Str& key) {
        unsigned long long row = 0;
        while (row < CountRows() && GetKey(row) != key) ++row;
        return row < CountRows() ? row : ~0ull;
    }
    // The bracket shows what Set described last. When nothing has been written yet it is empty,
    // and the story says "told() ", which some tests expect literally.
    void OnTold() { Tell(L"told(" + current + L") "); }
    void OnShortcut() { Tell(L"shortcut(" + current + L") "); }

    // Runs for writes, events and shortcuts alike, after the entry has been added, so onTold can
    // read the story and the new value. The function is copied first because several tests clear
    // onTold from inside it, and a function object must not be destroyed while it runs.
    void Tell(const std::wstring& what) {
        story += what;
        if (const auto answer = onTold) answer();
    }
    // Hands out the story and leaves an empty one. A test that wants to judge one step calls this
    // before the step and drops the result.
    std::wstring TakeStory() { return std::exchange(story, {}); }

    // Another row and cell comes, and all others move on.
    void AddFirstRow() {
        const WXmlNode row = Parse(L"<itemData guid='n' text='New' image='a' icon='a'/>");
        // Works on copies, so a control that still holds the former tree does not see it change
        // under its hands; it learns of the new one through UpdateListeners.
        rows = rows.Clone(true), swatches = swatches.Clone(true);
        // The row is cloned for each list because a node has one parent. Index 0 puts it in front,
        // so a becomes the second row, b the third, and so on.
        for (const WXmlNode& list : {rows, swatches.GetNode(L"container")}) list.Graft(row.Clone(true), 0);
        WCmnUI_ListItem cell = cells.GetAtIndex(0);
        // None of the eight cells of the constructor has the number 99, so a choice that slipped
        // to the new cell shows up as "#99" in the story.
        cell.SetItemData(99);
        cells.InsertBefore(cells.begin(), cell);
        UpdateListeners(L"Rows,Swatches,Cells");
    }

    // Each letter is one, and a cell of the grids.
    void SetRows(std::wstring_view letters) {
        // Builds rows, swatches and cells from the same letters, so one test can compare lists and
        // grids. "ab" gives two entries whose guid and text are a and b. The current values and
        // the selection are left alone: what was chosen before may name a row that is no longer
        // there, which is what several tests want.
        rows = Parse(L"<items/>");
        swatches = Parse(L"<items><container/></items>");
        cells = WCmnUI_List();
        for (const wchar_t letter : letters) {
            const Str name(std::wstring(1, letter));
            const WXmlNode row = rows.CreateChild(L"itemData");
            for (const wchar_t* const each : {L"@guid", L"@text"}) row.Attribute(each).SetString(name);
            const WXmlNode swatch = swatches.GetNode(L"container").Graft(row.Clone(true));
            // Swatches need a picture to be seen, so all of them get the one named a. The rows
            // stay without.
            for (const wchar_t* const each : {L"@image", L"@icon"}) swatch.Attribute(each).SetString(L"a");
            cells.AddItem(name);
        }
        UpdateListeners(L"Rows,Swatches,Cells");
    }

    void ChooseNothing() {
        // The element types bind their choice to different members, so all three are emptied. This
        // goes past Set and therefore leaves nothing in the story.
        selection = Parse(L"<container/>"), chosenCells = {}, cell = {};
        UpdateListeners(L"Selection,ChosenCells,Cell");
    }

    // All lists come anew, with the same content; the values too, or others.
    void BringNews(bool hasOtherValues) {
        // The clones have the same guids and texts but are other nodes, so a control that compares
        // nodes by identity takes them for new rows.
        for (WXmlNode* const each : {&rows, &swatches, &wheelMarkers}) *each = each->Clone(true);
        if (hasOtherValues) {
            // Each of these differs from the value at the start: "Old" becomes "News", 40 becomes
            // 55, 0.4 becomes 0.6, and word and row go to the fourth entry. A control that writes
            // its former text back over them is thereby noticed.
            text = L"News";
            number = 55;
            fraction = 0.6;
            word = words.GetAtIndex(3);
            row = rows.GetNodes(L"itemData")[3];
            date = ATL::COleDateTime(2025, 3, 30, 10, 0, 0);
        }
        // Names also values that have not changed, such as Whole and Tool. Controls have to bear
        // being told of a value that they show already.
        UpdateListeners(
            L"Rows,Words,Cells,Swatches,WheelMarkers,Markers,Text,Number,Fraction,Word,Cell,Row,Date,Whole,"
            L"Tool");
    }

    // A member that documents read and write under a name.
    template <auto field>
    static inline const wchar_t* nameOf = nullptr;
    // The return type auto drops references, so a reader gets a copy of the member.
    template <auto field>
    auto Get() {
        return this->*field;
    }
    template <auto field>
    void Set(const std::remove_cvref_t<decltype(std::declval<ContractDS&>().*field)>& value) {
        // The value is captured by copy, because with isLate the closure runs after this call has
        // returned and the argument is gone.
        const auto store = [this, value] {
            this->*field = value;
            UpdateListeners(tellsAll ? L"*" : nameOf<field>);
        };
        // With isLate the member keeps its former value until AnswerLate, while the story and
        // current tell of the write at once. A control that reads the source right after writing
        // then sees the old value.
        isLate ? late.push_back(store) : store();
        current = Describe(value);
        // The parentheses make the right side a std::wstring first. Without them two plain
        // pointers would be added, which does not compile. For Text and "ab" the entry reads
        // "Text=ab ".
        Tell(nameOf<field> + (L"=" + current) + L" ");
    }
    template <auto field>
    void Publish(const wchar_t* name) {
        // nameOf is one static variable for each member, shared by all sources. A later source
        // stores the same literal again, so nothing changes for one that still exists.
        nameOf<field> = name;
        RegisterReadWriteProperty<&ContractDS::Get<field>, &ContractDS::Set<field>>(name);
    }

    // Reads the members and not the story, so a drag that was written and then taken back compares
    // equal to one that never happened.
    std::wstring GetValues() const {
        return Describe(number) + L" " + Describe(fraction) + L" " + Describe(markers) +
               Describe(wheelMarkers);
    }

    void AnswerLate() {
        // The list is emptied before the first closure runs. A closure tells the listeners, and
        // what they write in answer is appended to late; looping over the member itself would
        // break when it grows.
        for (const auto& store : std::exchange(late, {})) store();
    }

    // story collects entries since the last TakeStory, and current is the description of the last
    // write. TakeStory does not reset current.
    std::wstring story, current;
    bool isLate = false;    // what is written holds only after a while
    bool tellsAll = false;  // whatever has changed
    std::vector<std::function<void()>> late;
    // Called after each entry of the story, if set. Tests use it to act from within a write or an
    // event, for instance to show a question or to close a window.
    std::function<void()> onTold;

    Str before, text = L"Old", tool = L"line";
    double number = 40, second = 25, fraction = 0.4;
    // awake begins at 0, so an element with enable or visible bound to it starts disabled or
    // hidden until a test calls SetAwake(1). ambiguous and awake are used as 0 and 1.
    int whole = 4, ambiguous = 0, awake = 0;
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
    // Names the pop-up dialog "editor" of the document below, which holds the field "name", and
    // that field is bound to Text. This is why an edited row appears as "Text=" in stories.
    WXmlNode editor = Parse(L"<editorData editor='editor' doesKillFocusCommit='1'/>");
    WXmlNode row, selection = Parse(L"<container/>");
    TmsUtils::Any date, markers, selectedMarkers;
    Framework::ImageList images{new Framework::ImageListBase};
};
// Made during static initialization, so the source type is known before the first test loads a
// document that names it.
const DataSourceFactory<ContractDS> contractFactory(L"frame");

class Stage;
using Hand = void (*)(Stage&);

// Bits that a row of the table combines. Tests often compare two of them at once: (traits & (Types
// | Parts)) == Types is a text field that is no date, and (traits & (Types | Opens)) == Opens is
// something that drops down and has no text.
enum Trait {
    Types = 1,    // it has a text field
    Opens = 2,    // something drops down at its arrow
    Fills = 4,    // it is as large as its place
    Steps = 8,    // arrows for steps stand behind the one that opens it
    Parts = 16,   // what is typed goes into the parts of a date: there is no text to copy
    Lists = 32,   // one goes on by keys after a click
    Picks = 64,   // keys move a mark, and Return takes what it stands on
    Drags = 128,  // a thumb or marker
};

// An element that takes input. `{Path}` in its attributes is a binding of the source, `{Path*}` the one that
// it writes what is chosen to.
struct Element {
    // Any star in the attributes counts, since it marks the binding that receives the choice.
    // Buttons that merely fire OnTold have none, and tests judge them by their events instead.
    bool Writes() const { return std::wstring_view(attributes).find(L'*') != std::wstring_view::npos; }

    const wchar_t* type;  // and behind a point, which use of it
    const wchar_t* attributes;
    Hand mouse, keys;  // choose something else than there is; what is typed or open is not confirmed yet
    int traits = 0;
};
// googletest looks for this name to print a parameter. It shows the type where the bytes of the
// struct would appear otherwise.
void PrintTo(const Element& element, std::ostream* out) { *out << TmsPlatform::ToUtf8(element.type); }

// Places are compared by address, as in options.place == dialog. A test therefore has to pass one
// of these constants; another literal with the same letters need not be equal.
constexpr const wchar_t* dialog = L"dialog";
constexpr const wchar_t* panel = L"panel";
constexpr const wchar_t* bar = L"bar";
constexpr const wchar_t* popUp = L"pop-up";  // opened by a button of the bar
constexpr const wchar_t* page = L"page";     // of the document

// Each place holds a field, the element, and another field. The drawing is a field too.
constexpr const wchar_t* contractDocument =
    LR"xml(
<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
  <itemData guid="before" type="editBox" length="160" text="*Bind(DataSource=ContractDS;Path=Before;BindType=TwoWay;UpdateType=OnLostFocus)"/>
  <itemData guid="after" type="editBox" length="160"/>
  <itemData guid="name" type="editBox" text="*Bind(DataSource=ContractDS;Path=Text;BindType=TwoWay;UpdateType=OnLostFocus)"/>
  <itemData guid="opener" type="button" userCaption="Open" popupRef="pop-up"/>
  <itemData guid="drawing" type="editBox"/><itemData guid="shortcut" type="button" appearance="dialog" onInvoke="%s"/>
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

// The same identifier stands in the document as the Cancel button and in dialogButtons as the item
// that is docked. The three have to agree, or a click at this item finds nothing.
constexpr const wchar_t* cancel = L"c35ecbfe-ed73-4beb-8a00-5bc01da13bc7";
// Added to the content of the dialog alone. The button "shortcut" is the defaultPushButton there,
// so a Return that reaches the dialog is logged as "shortcut(...)".
constexpr const wchar_t* dialogButtons =
    L"<container dock='bottom'><item guidRef='c35ecbfe-ed73-4beb-8a00-5bc01da13bc7' "
    L"dock='right'/></container>"
    L"<item guidRef='shortcut' dock='bottom'/>";

struct Options {
    // Many tests fill the first three members by position, as in {panel, L"OnLostFocus", more}, so
    // their order is part of the contract. The texts are plain pointers and have to live as long
    // as the Stage that keeps a copy of these options.
    const wchar_t* place = dialog;
    const wchar_t* update = L"Immediate";
    const wchar_t* more = L"";       // attributes of the element
    bool isLate = false;             // the source answers after a while
    const wchar_t* shortcuts = L"";  // keys between blanks, with Ctrl behind "^"
    bool isFirst = false;            // without the field before it
    bool scrolls = false;            // all of it, where there is too little room
};

// A program with one element in one place, and its user.
class Stage : public FramesTest {
public:
    // Builds the program in steps that depend on each other: the bindings are written out, the
    // document is loaded, the shortcuts are read from it, the source is prepared, and then the
    // main frame and the view appear. The dialog, panel or pop-up comes last, after the window of
    // the document is known.
    Stage(const Element& element, const Options& options) : element(element), options(options) {
        // Turns a path into a binding. "Text*" with OnLostFocus gives Path=Text and
        // UpdateType=OnLostFocus; "Second" without a star is Immediate whatever the options say.
        // The path must not be empty, because its last letter is read.
        const auto bind = [&](const std::wstring& path) {
            const bool isChoice = path.back() == L'*';
            return Str::Format(L"*Bind(DataSource=ContractDS;Path=%s;BindType=TwoWay;UpdateType=%s)",
                               path.substr(0, path.find(L'*')).c_str(),
                               isChoice ? options.update : L"Immediate")
                .ToStdString();
        };
        std::wstring attributes = element.attributes + std::wstring(L" ") + options.more;
        // Replaces one pair of braces at a time, and ends because a binding contains none itself.
        // In "text='{Text*}'" the brace stands at 6 and length is 6, so seven letters are replaced
        // and the path is the five letters "Text*". An opening brace needs its closing one behind
        // it.
        for (size_t start; (start = attributes.find(L'{')) != std::wstring::npos;) {
            const size_t length = attributes.find(L'}', start) - start;
            attributes.replace(start, length + 1, bind(attributes.substr(start + 1, length - 1)));
        }
        // "slider.bare" becomes "slider", the type that the document knows. Without a point the
        // whole name is taken.
        const std::wstring type =
            std::wstring(element.type).substr(0, std::wstring_view(element.type).find(L'.'));
        // An element that is as large as its place gets a cell of 160 by 80 to fill. Docked at the
        // top like the others, it would have no height of its own to rely on.
        const Str it = element.traits & Fills
                           ? L"<gridContainer rowDefs='80' colDefs='160' dock='top'><item guidRef='it' "
                             L"dock='fill'/></gridContainer>"
                           : L"<item guidRef='it' dock='top'/>";
        const Str before = options.isFirst ? L"" : L"<item guidRef='before' dock='top'/>";
        Str content = before + it + L"<item guidRef='after' dock='top'/>";
        if (options.scrolls)
            content = L"<container vertScrollable='true' dock='fill'>" + content + L"</container>";
        // One place gets the fields, and the others stay empty so that "it" exists once. For the
        // pop-up, the bar receives the button that opens it.
        const auto contentOf = [&](const wchar_t* each) {
            if (options.place == popUp && each == bar) return Str(L"<item guidRef='opener'/>");
            return options.place != each ? Str() : each == dialog ? content + dialogButtons : content;
        };
        Str keys;
        std::wistringstream names(options.shortcuts);
        // Reads the names between blanks. "^s" becomes ctrl='true' with the key "s": the
        // comparison adds 1 to the pointer and so skips the "^". "VK_F2" goes in unchanged.
        for (std::wstring key; names >> key;)
            keys += Str::Format(L"<keySequence itemRef='shortcut'><key %s>%s</key></keySequence>",
                                key[0] == L'^' ? L"ctrl='true'" : L"", key.c_str() + (key[0] == L'^'));
        // The arguments follow the order of the %s in contractDocument: command, type, attributes,
        // then view, dialog, pop-up, panel, bar, and the shortcut keys at the end. Moving a part
        // of the document means moving its argument too.
        Load(Str::Format(contractDocument, bind(L"OnShortcut").c_str(), type.c_str(), attributes.c_str(),
                         contentOf(page), contentOf(dialog), contentOf(popUp), contentOf(panel),
                         contentOf(bar), keys));
        if (*options.shortcuts) {
            manager.SetAvailableFeatures(CMNUI_SHORTCUT_KEY_MGR);
            // Reads the key table of the document, so it has to come after Load(...) above. Tests
            // without shortcuts run without this manager.
            dynamic_cast<_ICmnUI_ShortCutKeyMgr&>(*manager.GetInterface<ICmnUI_ShortCutKeyMgr>()).Load();
        }
        Framework::UI::Experimental::GetPlatformElementCreators().listBoxControl = [](auto&&... arguments) {
            return Framework::UI::ElementCreation::CreatePlatformListBoxControl(arguments...);
        };
        source = dynamic_cast<ContractDS*>(&manager.GetDataContext()->GetDataSourceReference(L"ContractDS"));
        // Set before the frame exists, so that the first write of a control is already treated as
        // late.
        source->isLate = options.isLate;
        WMainFrame* const main =
            uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                  manager.GetDataContext(), nullptr, false);
        main->Show();
        main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 100, 100, 900, 600,
                                                     SWP_NOZORDER | SWP_SHOWWINDOW);
        uiMgr.ShowView(L"view", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
        Run();
        // Taken after the view has appeared and before the place is shown. At this moment the
        // drawing has the keyboard, so this is the window that tests expect it to return to.
        document = GetFocus();
        if (options.place == dialog) uiMgr.ShowDialog(dialog, manager.GetDataContext());
        if (options.place == panel)
            uiMgr.ShowDocker(WCmnUI_Guid(panel), manager.GetDataContext(), false, nullptr);
        Run();
        // The pop-up opens through the button in the bar, as a user would do it, and not by a call
        // to uiMgr.
        if (options.place == popUp) Click(At({8, 8}, L"opener"));
    }
    // A Stage is created inside other tests and never run as one itself. The empty body makes the
    // class concrete, and a test can make as many of them as it needs.
    void TestBody() override {}

    using FramesTest::display;
    using FramesTest::Key;
    using FramesTest::manager;
    using FramesTest::uiMgr;

    // Lets the program work, then stores what a late source has held back and lets the program
    // react to that. During the constructor source may still be null. What is written in the
    // second pass waits for the next Run.
    void Run(uint64_t rest = 0) override {
        FramesTest::Run(rest);
        if (!source || source->late.empty()) return;
        source->AnswerLate();
        FramesTest::Run();
    }
    // A click is a press and a release with a Run after each, so a control handles the press
    // before the release arrives. duringPress runs in between and lets a test change the rows or
    // move the pointer while the button is down.
    void Click(CPoint point) {
        display.MovePointer(point);
        display.PressButton(button);
        Run();
        if (duringPress) duringPress();
        display.ReleaseButton(button);
        Run();
    }
    // Places are pixels from the left and upper edge of an item, or from the other edges when negative.
    CRect RectOf(const wchar_t* item = L"it") {
        CRect rect;
        // Items in the dialog are looked up under its name, and those of the other places under an
        // empty one.
        Framework::Internal::WUIDriver().GetItemScreenRect(options.place == dialog ? dialog : L"", item,
                                                           rect);
        return rect;
    }
    // At({-8, 10}) is 8 pixels left of the right edge and 10 below the top. An offset of 0 counts
    // from the left or the top, so the right edge itself cannot be named this way.
    CPoint At(CPoint offset, const wchar_t* item = L"it") {
        const CRect rect = RectOf(item);
        return {(offset.x < 0 ? rect.right : rect.left) + offset.x,
                (offset.y < 0 ? rect.bottom : rect.top) + offset.y};
    }
    // Selects everything first, so the text replaces what is there. Tests that want to go on
    // behind the caret use display.Type directly.
    void Type(const wchar_t* text) {
        Key('A', {VK_CONTROL});
        display.Type(text);
        Run();
    }
    // Needs the field "before", so it does not go together with options.isFirst. It also leaves
    // the pointer over that field, away from the element, which matters for pictures and for the
    // wheel.
    void TabInto() {
        Click(At({8, 8}, L"before"));
        Key(VK_TAB);
    }
    // Leaves the choice unconfirmed, as the table says: the caller presses Return, leaves or calls
    // it off. keys is null for elements without keyboard use, so callers test it before they pass
    // false.
    void Choose(bool byMouse) {
        if (byMouse) return element.mouse(*this);
        TabInto();
        element.keys(*this);
    }
    // Clicks the next field. The element loses the focus, which is the moment when OnLostFocus
    // bindings write.
    void Leave() { Click(At({8, 8}, L"after")); }
    // Changes the source directly and tells the listeners, so the story stays as it was. Row, Word
    // and Cell are the current values of the combos.
    void Empty() {
        source->row = {}, source->word = {}, source->cell = {};
        source->UpdateListeners(L"Row,Word,Cell");
        Run();
    }
    void SetAwake(int awake) {
        source->awake = awake;
        source->UpdateListeners(L"Awake");
        Run();
    }
    // Asks the window what lies under each point, from the upper right corner to the left, until
    // it answers HTCLOSE. This works whatever size the buttons of the frame have. If there is no
    // cross, the search stops at the left edge.
    CPoint GetCross() {
        CRect window;
        GetWindowRect(GetActiveWindow(), &window);
        CPoint point(window.right, window.top + 14);
        while (point.x > window.left &&
               SendMessageW(GetActiveWindow(), WM_NCHITTEST, 0, MAKELPARAM(point.x, point.y)) != HTCLOSE)
            --point.x;
        return point;
    }
    // The other places cannot be closed by Escape or Cancel, so they count as open.
    bool IsOpen() { return options.place != dialog || uiMgr.IsFrameOpen(dialog, manager.GetDataContext()); }
    std::wstring TakeStory() { return source->TakeStory(); }
    // The element, with what is around its edge
    std::vector<SkColor> TakePicture() {
        // Takes two pixels more on each side, because a frame around the focus may lie outside the
        // element. The pixels come line by line, so two pictures can be compared only while the
        // element keeps its size.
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
    // Called by Click with the button down. It stays set, so a test that clicks elsewhere
    // afterwards clears it first.
    std::function<void()> duringPress;
    int button = 1;           // that clicks: 2 is the right one
    HWND document = nullptr;  // which has the keyboard when nobody else wants it
};

// To people: letters and corners painted alone differ by a shade from those painted with all around them.
bool LooksAlike(const std::vector<SkColor>& a, const std::vector<SkColor>& b) {
    // Compares the three colour channels and ignores alpha. 0x70 and 0x80 differ by 16 and pass,
    // 0x70 and 0x90 differ by 32 and do not. Pictures of unequal length are different.
    return std::ranges::equal(a, b, [](SkColor one, SkColor other) {
        for (const int shift : {0, 8, 16})
            if (std::abs(static_cast<int>(one >> shift & 255) - static_cast<int>(other >> shift & 255)) > 16)
                return false;
        return true;
    });
}

// What many elements have in common
void ClickInside(Stage& user) { user.Click(user.At({12, 10})); }
void ClickCorner(Stage& user) { user.Click(user.At({7, 7})); }
// Thirty pixels down is the second entry in the lists and grids of the row tests: with the rows
// "abcd" this chooses b. Row heights and cell sizes in those tables have to keep it so.
void ClickSecond(Stage& user) { user.Click(user.At({40, 30})); }  // row
// Ends with the letters in the open field and nothing written. Type replaces the former name, so
// an empty text erases it. The pause keeps the click and F2 apart.
void BeginName(Stage& user, const wchar_t* letters) {             // of that row
    ClickSecond(user);
    user.Run(1000);
    user.Key(VK_F2);
    user.Type(letters);
}
void ClickCell(Stage& user) { user.Click(user.At({30, 10})); }
// Meets the marker at 0.7 in both directions. In the place of 160 by 80 that is 112 pixels from
// the left and 56 from the top.
void ClickMarker(Stage& user) {
    const CRect rect = user.RectOf();
    user.Click({rect.left + rect.Width() * 7 / 10, rect.top + rect.Height() * 7 / 10});
}
// Three quarters along the width, for 160 pixels at 120. The source starts at 0.4, so this is a
// change.
void ClickBehindMiddle(Stage& user) {
    const CRect rect = user.RectOf();
    user.Click(rect.CenterPoint() + CSize(rect.Width() / 4, 0));
}
void ClickEnd(Stage& user) { user.Click(user.At({-8, 10})); }
void ClickAndType(Stage& user) {
    user.Click(user.At({12, 10}));
    user.Type(L"7");
}
void Type(Stage& user) { user.Type(L"7"); }
// The number field of a slider stands at its right end, hence the negative offset.
void ClickFieldAndType(Stage& user) {
    user.Click(user.At({-12, 10}));
    user.Type(L"7");
}
// Where arrows for steps stand at the right edge, the one that opens is further in: 24 pixels from
// the edge and not 10.
void Open(Stage& user) { user.Click(user.At({user.element.traits & Steps ? -24 : -10, 10})); }
// Aims below the element, so it expects that the list opens downwards and is already open.
void ClickBelow(Stage& user) {  // in what has dropped down
    const CRect rect = user.RectOf();
    user.Click({rect.left + 20, rect.bottom + 30});
}
void OpenAndClick(Stage& user) { Open(user), ClickBelow(user); }
// Presses the keys from left to right. Each list of keys makes a function of its own, and tests
// compare its address: an element whose keys are Keys<VK_SPACE> is treated as a button.
template <int... keys>
void Keys(Stage& user) {
    (user.Key(keys), ...);
}

// Elements of one type that are used in two ways differ by what stands behind the point.
const Element elements[] = {
    // Fields
    {L"editBox", L"text='{Text*}' onEnter='{OnTold}'", ClickAndType, Type, Types},
    {L"editBox.lines", L"multiLine='1' text='{Text*}' onEnter='{OnTold}'", ClickAndType, Type, Types},
    {L"dateTime", L"editable='1' curSel='{Date*}'", ClickAndType, Type, Types | Parts},
    {L"dateTimeEx", L"editable='1' curSel='{Date*}'", ClickAndType, Type, Types | Parts},
    {L"spinner", L"value='{Number*}' onEnter='{OnTold}'", ClickAndType, Type, Types},
    {L"stackedSpinCtrl", L"bottomValue='{Second}' topValue='{Number*}' onEnter='{OnTold}'", ClickAndType,
     Type, Types},
    {L"popupSlider", L"value='{Number*}'", ClickAndType, Type, Types | Opens | Steps | Drags},
    {L"popupSliderEx", L"value='{Number*}'", ClickAndType, Type, Types | Opens | Steps | Drags},
    {L"spinner.stepped", L"value='{Number*}'", ClickEnd},
    {L"stackedSpinCtrl.stepped", L"bottomValue='{Second}' topValue='{Number*}'", ClickEnd},
    {L"popupSlider.stepped", L"value='{Number*}'", ClickEnd},
    {L"popupSliderEx.stepped", L"value='{Number*}'", ClickEnd},
    {L"slider", L"value='{Number*}'", ClickFieldAndType, Type, Types | Drags},
    {L"slider.bare", L"showEdit='0' value='{Number*}'", ClickCell, Keys<VK_RIGHT>, Drags},
    {L"scrollbar", L"value='{Number*}'", ClickEnd, nullptr, Drags},

    // Combos
    {L"comboBox", L"items='{Words}' currentItem='{Word*}' onCommit='{OnTold}'", OpenAndClick,
     Keys<VK_DOWN, VK_DOWN>, Opens},
    {L"comboBox.editable", L"items='{Words}' editable='1' currentItem='{Word*}' onCommit='{OnTold}'",
     ClickAndType, Type, Types | Opens},
    {L"comboBoxEx", L"items='{Rows}' currentItem='{Row*}' onCommit='{OnTold}'", OpenAndClick,
     Keys<VK_DOWN, VK_DOWN>, Opens},
    {L"comboBoxEx.editable", L"items='{Rows}' editable='1' currentItem='{Row*}' onCommit='{OnTold}'",
     ClickAndType, Type, Types | Opens},
    {L"comboBoxExEx", L"items='{Rows}' currentItem='{Row*}' onCommit='{OnTold}'", OpenAndClick,
     Keys<VK_DOWN, VK_DOWN>, Opens},
    {L"comboBoxExEx.editable", L"items='{Rows}' editable='1' currentItem='{Row*}' onCommit='{OnTold}'",
     ClickAndType, Type, Types | Opens},
    {L"cellCombo", L"items='{Cells}' gridSize='(4,2)' currentItem='{Cell*}' onApply='{OnTold}'", OpenAndClick,
     Keys<VK_DOWN, VK_RIGHT>, Opens},
    {L"cellComboEx",
     L"items='{Cells}' gridSize='(4,2)' cellSize='(24,16)' currentItem='{Cell*}' onApply='{OnTold}'",
     OpenAndClick, Keys<VK_DOWN, VK_RIGHT>, Opens},

    // Lists and trees
    {L"listBox",
     L"items='{Rows}' minHeight='90' currentSelection='{Selection*}' onItemClick='{OnTold}' "
     L"onItemActivate='{OnTold}'",
     ClickSecond, Keys<VK_DOWN>, Lists},
    {L"listBoxEx",
     L"items='{Rows}' headerItems='{Columns}' minHeight='90' currentSelection='{Selection*}' "
     L"onItemClick='{OnTold}' onItemActivate='{OnTold}'",
     ClickSecond, Keys<VK_DOWN>, Lists},
    {L"contentListBox",
     L"navigableItemMode='composite' items='{Rows}' virtualSize='{RowCount}' "
     L"virtualIndexToItem='{RowDelegate}' "
     L"minHeight='90' iconSize='24' currentSelection='{Selection*}' onItemActivate='{OnTold}'",
     ClickSecond, Keys<VK_DOWN>, Lists},
    {L"variableItemListBox",
     L"items='{Rows}' minHeight='90' currentSelection='{Selection*}' onItemActivate='{OnTold}'", ClickSecond,
     Keys<VK_DOWN>, Lists},
    {L"treeControl", L"items='{Rows}' currentSelection='{Selection*}' onItemActivate='{OnTold}'", ClickSecond,
     Keys<VK_DOWN>, Lists},

    // Grids
    {L"gridPicker", L"items='{Cells}' gridSize='(4,2)' selectedItems='{ChosenCells*}'", ClickCell,
     Keys<VK_RIGHT>},
    {L"gridPickerEx",
     L"items='{Cells}' gridSize='(4,2)' cellSize='(24,16)' currentItem='{Cell*}' onItemSelected='{OnTold}'",
     ClickCell, Keys<VK_RIGHT>, Picks},
    {L"wrappingGrid", L"items='{Swatches}' imageList='{Images}' minRows='2' selectedItems='{Selection*}'",
     ClickCell},
    {L"paletteGrid", L"items='{Swatches}' imageList='{Images}' minRows='2' onClick='{OnTold}'", ClickCell},
    {L"paletteGridEx",
     L"items='{Swatches}' imageList='{Images}' maxRows='2' columnsCount='8' selectedItems='{Selection*}' "
     L"onClick='{OnTold}'",
     ClickCell, Keys<VK_RIGHT>},
    {L"anchors", L"selectedAnchor='{Whole*}'", ClickCorner},
    {L"imageSlider", L"value='{Fraction*}' onCommit='{OnTold}'", ClickBehindMiddle, nullptr, Fills | Drags},
    {L"oldMarkers",
     L"imageList='{Images}' image='a' radius='40' markers='{WheelMarkers}' selectedMarker='{Selection*}'",
     ClickMarker, nullptr, Fills},
    {L"markers", L"markers='{Markers}' multiSelect='1' selectedMarkers='{SelectedMarkers*}'", ClickMarker,
     nullptr, Fills | Drags},

    // Buttons
    {L"button", L"caption='Go' onInvoke='{OnTold}'", ClickInside, Keys<VK_SPACE>},
    {L"buttonFlyoutPair", L"caption='Go' onInvoke='{OnTold}'", ClickInside},
    {L"checkButton", L"caption='Go' check='{Whole*}'", ClickInside, Keys<VK_SPACE>},
    {L"groupedRadioButton", L"caption='Go' identifier='pen' currentActiveOfGroup='{Tool*}'", ClickInside,
     Keys<VK_SPACE>},
};

// Types without a row above, and why.
constexpr const wchar_t* noRow[] = {
    // The same control under another name
    L"listBoxOrcontentListBox", L"comboBoxOrCellComboBox",
    // They take no input
    L"statusText", L"progress", L"separator", L"spacer", L"groupButtonBegin", L"groupButtonEnd", L"image",
    L"staticImage",
    // They hold others
    L"", L"container", L"gridContainer", L"splitContainer", L"dockHost", L"viewHost", L"viewTemplate",
    L"dockerData", L"toolbar", L"menubar", L"menu", L"toolTray", L"placeHolder",
    // What they hold answers for itself
    L"browser", L"browserEx", L"customControlHost", L"wpfhost",
    // They open menus and bars, or stand in them
    L"dropDownDlgBtn", L"flyout", L"toolFlyout", L"dynamicButton", L"dynamicMenu", L"idButton",
    L"visitorButton"};

// Runs each test once for every row of the table. A test goes through many places, update types
// and ways, notes what is wrong with Fault and goes on, so one run shows all combinations that
// fail.
class Contract : public testing::TestWithParam<Element> {
protected:
    // The single expectation comes at the end. A test that returns early because the element has
    // no use for it leaves faults empty and passes.
    void TearDown() override { EXPECT_TRUE(faults.empty()) << faults; }

    void Fault(const Stage& user, const std::string& what) { Fault(user.options, what); }
    void Fault(const Options& options, const std::string& what) {
        faults += "\n    " + TmsPlatform::ToUtf8(options.place) + ", " + TmsPlatform::ToUtf8(options.update) +
                  ": " + what;
    }
    // When the source is told matters little to the place: a dialog tries all of it, a panel the first and a
    // toolbar the last.
    static std::vector<Options> Tries(const std::vector<const wchar_t*>& updates) {
        // With the five entries of updateTypes this gives five dialogs, a panel with Immediate and
        // a toolbar with OnLostFocus, seven in all. Elements that fill their place are not put
        // into a toolbar and get six. The list must not be empty, since front and back are read.
        std::vector<Options> tries;
        for (const wchar_t* const update : updates) tries.push_back({.place = dialog, .update = update});
        tries.push_back({.place = panel, .update = updates.front()});
        if (!(GetParam().traits & Fills)) tries.push_back({.place = bar, .update = updates.back()});
        return tries;
    }
    // Everywhere, by mouse and by keyboard
    template <class Judge>
    void Everywhere(const std::vector<const wchar_t*>& updates, Judge judge, const wchar_t* more = L"") {
        for (Options options : Tries(updates)) {
            options.more = more;
            for (const bool byMouse : {true, false}) {
                // Without keys there is nothing to do by keyboard, and Choose(false) would call a
                // null pointer.
                if (!byMouse && !GetParam().keys) continue;
                // A judge that takes Options builds its own stages, for instance two to compare.
                // One that takes a Stage gets a fresh one for each turn, so no turn sees what
                // another has left.
                if constexpr (std::is_invocable_v<Judge, Options, bool>) {
                    judge(options, byMouse);
                } else {
                    Stage user(GetParam(), options);
                    judge(user, byMouse);
                }
            }
        }
    }

    std::string faults;
};

// Names in googletest may not contain a point, so "slider.bare" runs as "slider_bare". A filter
// has to use the second form.
INSTANTIATE_TEST_SUITE_P(, Contract, testing::ValuesIn(elements), [](const auto& info) {
    std::string name = TmsPlatform::ToUtf8(info.param.type);
    std::ranges::replace(name, '.', '_');
    return name;
});

// The order matters to Tries: the first is what a panel gets, and the last goes to the toolbar.
const std::vector<const wchar_t*> updateTypes = {L"Immediate", L"SuperImmediate", L"TimeDelayed", L"OnCommit",
                                                 L"OnLostFocus"};

// What was written, and which value held when the events came
struct Told {
    // Splits a story at its blanks. "Text=ab told(ab) " gives one write "ab", one event "ab", and
    // before holds 1, because one write came first. Entries of shortcuts and the "| " that tests
    // insert contain neither sign and are passed over.
    explicit Told(const std::wstring& story) {
        std::wistringstream words(story);
        for (std::wstring word; words >> word;) {
            if (const size_t sign = word.find(L'='); sign != std::wstring::npos)
                writes.push_back(word.substr(sign + 1));
            else if (word.starts_with(L"told("))
                events.push_back(word.substr(5, word.size() - 6)), before.push_back(writes.size());
        }
    }
    std::vector<std::wstring> writes, events;
    std::vector<size_t> before;  // how many writes came before each event
};

}  // namespace

// Compares whole names, so "slider.bare" alone would not cover "slider". A newly registered type
// fails here until it gets a row in elements or a reason in noRow.
TEST(ContractTable, HasARowForEachElementThatTakesInput) {
    for (const Str& name : WControlTypeRegistrar::GetInstance().GetElementNames()) {
        const auto isIt = [&](const wchar_t* each) { return name == each; };
        EXPECT_TRUE(std::ranges::any_of(elements, isIt, &Element::type) || std::ranges::any_of(noRow, isIt))
            << TmsPlatform::ToUtf8(name.ToStdString());
    }
}

// Also over several objects with different values.
TEST_P(Contract, PassingByChangesNothing) {
    // Goes through the element without choosing. By mouse it turns the wheel, leaves, and opens
    // and closes what drops down; by keyboard it tabs past the element and back again. Elements
    // that write may still tell of events, while the story of the others has to be empty.
    const auto pass = [&](Stage& user, bool byMouse) {
        user.TabInto();
        if (byMouse) {
            user.display.TurnWheel(1);  // the pointer is over the field before it
            user.Leave();
            if (GetParam().traits & Opens) Open(user);
        } else {
            // Two steps forward and two back, so the element is entered from both sides.
            for (const auto& modifiers : {std::initializer_list<int>{}, {VK_SHIFT}})
                for (int i = 0; i < 2; ++i) user.Key(VK_TAB, modifiers);
        }
        // Closes what Open has opened, so that the click in Leave reaches the next field and does
        // not merely end the list.
        if (byMouse && (GetParam().traits & Opens)) user.Key(VK_ESCAPE);
        user.Leave();
        const std::wstring story = user.TakeStory();
        if (!Told(story).writes.empty() || (!GetParam().Writes() && !story.empty()))
            Fault(user, (byMouse ? "mouse wrote " : "keys wrote ") + TmsPlatform::ToUtf8(story));
    };
    Everywhere({L"Immediate", L"OnLostFocus"}, pass);
    Everywhere({L"OnLostFocus"}, pass, L"showAmbiguous='1'");
    if ((GetParam().traits & (Types | Parts)) != Types) return;
    Everywhere(
        {L"OnLostFocus"},
        [&](Stage& user, bool byMouse) {
            if (byMouse) return;
            user.TabInto();
            // With several values the field holds no common text. A digit that is erased again
            // leaves it as it was, and leaving must not write an empty text to all of them.
            user.Type(L"7");
            user.Key(VK_BACK);
            user.Leave();
            if (const std::wstring story = user.TakeStory(); !Told(story).writes.empty())
                Fault(user, "typed and erased: " + TmsPlatform::ToUtf8(story));
        },
        L"showAmbiguous='1'");
}

static void PointAtRow(Stage& user) {
    const CRect rect = user.RectOf();
    // Moves over several rows and ends 30 pixels below the edge, at the place where ClickBelow
    // would click.
    for (const int y : {20, 50, 30}) user.display.MovePointer({rect.left + 20, rect.bottom + y}), user.Run();
}

// Who points at a row and presses Return wants it, unless he is typing.
static bool TakesPointedRow(const Element& element) {
    constexpr std::wstring_view combos[] = {L"comboBox", L"comboBox.editable", L"comboBoxEx", L"comboBoxExEx",
                                            L"cellCombo"};
    // Compares letters and not addresses, since one side is a string_view.
    return std::ranges::count(combos, element.type) != 0;
}

// Opens the list by mouse or with F4, lets the pointer rest on a row and presses Return. One write
// is required: none would mean that the pointer was ignored, and two that the choice was told
// twice.
TEST_P(Contract, ReturnTakesThePointedRow) {
    if (!TakesPointedRow(GetParam())) return;
    for (const wchar_t* const more : {L"", L"showAmbiguous='1'"})
        for (const bool byMouse : {true, false}) {
            Stage user(GetParam(), {.more = more});
            user.TabInto();
            byMouse ? Open(user) : user.Key(VK_F4);
            PointAtRow(user);
            user.Key(VK_RETURN);
            const std::wstring story = user.TakeStory();
            if (Told(story).writes.size() != 1) Fault(user, "wrote " + TmsPlatform::ToUtf8(story));
        }
}

// With one object or several, whichever way one opens, looks and leaves. A mark that only stands there, or
// that the pointer passed over, is no choice.
TEST_P(Contract, WhoOnlyLooksChangesNothing) {
    if (!GetParam().Writes()) return;
    // Date fields open too, although their trait is Parts. For a button Return is a press and not
    // a look, so that ending is left out below.
    const bool opens = GetParam().traits & (Opens | Parts), isButton = GetParam().keys == Keys<VK_SPACE>;
    constexpr Hand stay = [](Stage&) {}, raise = [](Stage&user) { user.Key(VK_UP, {VK_MENU}); };
    constexpr Hand switchAway = [](Stage& user) {
        user.display.SwitchAway(), user.Run();
        user.display.SwitchBack(), user.Run();
    };
    // Each walk joins a beginning, a look and an ending, at most 4 * 2 * 7 = 56 for one Stage. The
    // names are put together in the fault, so a new entry needs one that reads well in that
    // sentence. applies leaves out what has no meaning for the element.
    const struct {
        const char* name;
        Hand hand;
        bool applies = true;
    } beginnings[] = {{"Tab", [](Stage& user) { user.TabInto(); }},
                      {"a press", Open, opens},
                      {"F4", [](Stage& user) { user.TabInto(), user.Key(VK_F4); }, opens},
                      {"Alt+Down", [](Stage& user) { user.TabInto(), user.Key(VK_DOWN, {VK_MENU}); }, opens}},
      looks[] = {{"", stay}, {", the pointer", PointAtRow}},
      ends[] = {{", a click", stay},
                {", Escape", Keys<VK_ESCAPE>},
                {", Tab", Keys<VK_TAB>},
                {", F4", Keys<VK_F4, VK_ESCAPE>},  // which may have opened it
                {", Alt+Up", raise, opens},
                {", Return", Keys<VK_RETURN>, !isButton},
                {", another program", switchAway}};
    for (const wchar_t* const update : {L"Immediate", L"OnLostFocus", L"TimeDelayed"})
        for (const wchar_t* const more :
             {L"", L"showAmbiguous='1' topShowAmbiguous='1' bottomShowAmbiguous='1'"}) {
            Stage user(GetParam(), {panel, update, more});
            for (const auto& begin : beginnings)
                for (const auto& look : looks)
                    for (const auto& end : ends) {
                        if (!begin.applies || !end.applies) continue;
                        // For these combos Return on a row under the pointer is a choice, as
                        // ReturnTakesThePointedRow requires, so this walk has no place here.
                        if (look.hand == PointAtRow && end.hand == Hand(Keys<VK_RETURN>) &&
                            TakesPointedRow(GetParam()))
                            continue;
                        for (const Hand hand : {begin.hand, look.hand, end.hand}) hand(user);
                        user.Click(user.At({8, 8}, L"before"));
                        // Without the pause a TimeDelayed write would turn up in the story of the
                        // next walk and be blamed on that.
                        user.Run(1000);  // until a delayed one is written
                        const std::wstring story = user.TakeStory();
                        if (!Told(story).writes.empty())
                            Fault(user, (*more ? "several, " : "") + std::string(begin.name) + look.name +
                                            end.name + ": " + TmsPlatform::ToUtf8(story));
                    }
        }
}

// Also when it is the value that the first of them has already.
TEST_P(Contract, WhatIsTypedForSeveralObjectsReachesAll) {
    if ((GetParam().traits & (Types | Parts)) != Types) return;
    const std::wstring_view attributes = GetParam().attributes;
    const auto has = [&](const wchar_t* path) { return attributes.find(path) != attributes.npos; };
    // The text is the one that the source holds already, so a control that merely compares with
    // the first object would see no change. With several objects it still has to be written.
    const wchar_t* const held = has(L"{Number*}") ? L"40"
                                : has(L"{Word*}") ? L"pear"
                                : has(L"{Row*}")  ? L"Ash"
                                                  : L"Old";
    Stage user(GetParam(), {panel, L"OnLostFocus", L"showAmbiguous='1' topShowAmbiguous='1'"});
    user.TabInto();
    user.display.Type(held);
    user.Leave();
    if (Told(user.TakeStory()).writes.empty()) Fault(user, "writes nothing");
}

TEST_P(Contract, DialogsOpenAtTheirFirstField) {
    if (!(GetParam().traits & Types)) return;
    // Types into the element in two ways: as the first field of a dialog that has just opened,
    // without any click, or after Tab from the field before. Both have to give the same story, so
    // the focus and the selected text must be alike.
    const auto type = [](const Options& options) {
        Stage user(GetParam(), options);
        options.isFirst ? user.Key(L'7') : user.Choose(false);  // over what stands there
        user.Leave();
        return user.TakeStory();
    };
    const Options first{.isFirst = true};
    const std::wstring story = type(first), expected = type({});
    if (story != expected)
        Fault(first, TmsPlatform::ToUtf8(story) + "in place of " + TmsPlatform::ToUtf8(expected));
}

TEST_P(Contract, WhatIsTakenBackIsNoEdit) {
    if ((GetParam().traits & (Types | Parts)) != Types) return;
    // News arrives either between the digit and Backspace or after both. In each case the field
    // has no edit left when Tab leaves it, so the former text must not go over the "News" or 55 of
    // the source.
    for (const bool isEarly : {true, false}) {
        Stage user(GetParam(), {.update = L"OnLostFocus"});
        user.TabInto();
        for (const int key : {VK_END, static_cast<int>('9')}) user.Key(key);
        if (isEarly) user.source->BringNews(true), user.Run();
        user.Key(VK_BACK);
        if (!isEarly) user.source->BringNews(true), user.Run();
        user.Key(VK_TAB);
        if (const std::wstring story = user.TakeStory(); !Told(story).writes.empty())
            Fault(user, "wrote over the news: " + TmsPlatform::ToUtf8(story));
    }
    {
        Stage several(GetParam(), {.more = L"showAmbiguous='1'"});
        several.TabInto();
        several.Key('7');
        // The first digit may have been written at once, as this Stage uses Immediate. That story
        // is dropped, and what counts is that the empty field afterwards writes nothing.
        several.TakeStory();
        for (const int key : {VK_BACK, VK_TAB}) several.Key(key);
        if (const std::wstring story = several.TakeStory(); !Told(story).writes.empty())
            Fault(several, "wrote nothing over different values: " + TmsPlatform::ToUtf8(story));
    }
    Stage user(GetParam(), {.update = L"Immediate"});
    user.TabInto();
    for (const int key : {VK_END, static_cast<int>('9')}) user.Key(key);
    // The digit has been written here already. The news that follows is newer, and leaving the
    // field must not write the digit a second time.
    if (Told(user.TakeStory()).writes.empty()) return;  // numbers are written when they are whole
    user.source->BringNews(true), user.Run();
    user.Key(VK_TAB);
    if (const std::wstring story = user.TakeStory(); !Told(story).writes.empty())
        Fault(user, "wrote again, over the news: " + TmsPlatform::ToUtf8(story));
}

// What Return has written is what the next edit begins with.
TEST_P(Contract, WhatFollowsReturnIsAnEdit) {
    if ((GetParam().traits & (Types | Parts)) != Types) return;
    for (const wchar_t* const update : {L"OnLostFocus", L"OnCommit", L"TimeDelayed"}) {
        Stage user(GetParam(), {.place = panel, .update = update});
        std::wstring story;
        // The first turn types "7" over the old text, the second appends "9", and the third erases
        // it again. A number is thus written as 700, 7900 and 700.
        for (const int key : {int{'7'}, int{'9'}, VK_BACK}) {
            user.TabInto();
            if (key != '7') user.Key(VK_END);
            user.Key(key);
            user.Key(VK_RETURN);
            story += user.TakeStory() + L"| ";
        }
        const Told told(story);
        // The third write is needed although it equals the first. A field that still compared with
        // its text from the beginning, or from the first Return, would leave it out.
        if (told.writes.size() != 3 || told.writes.front() != told.writes.back())
            Fault(user, "is not as before: " + TmsPlatform::ToUtf8(story));
    }
}

TEST_P(Contract, ChoicesArriveOnceAndBeforeTheirEvents) {
    const auto judge = [&](Stage& user, bool byMouse) {
        user.Choose(byMouse);
        const bool isButton = GetParam().keys == Keys<VK_SPACE>;  // Return would press it once more
        // Return confirms what the keys have chosen and what was typed after a click. A mouse
        // choice in a list is complete without it.
        if ((!byMouse && !isButton) || (GetParam().traits & Types)) user.Key(VK_RETURN);
        const std::wstring confirmed = user.TakeStory();
        user.Leave();
        // The blank and the bar keep the part before Leave apart from the rest in a fault text,
        // and Told passes over them.
        const std::wstring story = confirmed + L"| " + user.TakeStory();
        const Told told(story);
        const auto fault = [&](const char* what) {
            Fault(user, std::string(byMouse ? "mouse: " : "keys: ") + what + TmsPlatform::ToUtf8(story));
        };
        if (!GetParam().Writes()) return told.events.size() == 1 ? void() : fault("not told once: ");
        if (told.writes.empty()) return fault("not written: ");
        if (told.writes.size() > 1) return fault("more than once: ");
        if (told.writes.front().empty()) return fault("nothing is chosen: ");
        // Zero writes before the first event means that its receiver still found the former value
        // in the source.
        if (!told.before.empty() && !told.before.front()) return fault("told too early: ");
        // With OnCommit the value has to be there after Return. One that comes only when the
        // element is left passes the count above but is caught here.
        if (user.options.update == std::wstring(L"OnCommit") && !byMouse && Told(confirmed).writes.empty())
            fault("Return is no commit: ");
    };
    Everywhere(updateTypes, judge);
    // Repeats the choice by mouse with a source that stores late. The control then shows a value
    // that the source does not hold yet, and it must not write it again.
    Stage late(GetParam(), {.isLate = true});
    judge(late, true);
}

TEST_P(Contract, ShortcutsFindWhatWasChosen) {
    // Elements with Picks are left out, because their keys move a mark that is no choice before
    // Return.
    if (!GetParam().keys || !GetParam().Writes() || (GetParam().traits & Picks)) return;
    if ((GetParam().traits & (Types | Opens)) == Opens) return;  // the keys belong to the open list
    for (Options options : Tries(updateTypes)) {
        options.shortcuts = L"^s";
        Stage user(GetParam(), options);
        user.Choose(false);
        user.Key('S', {VK_CONTROL});
        const std::wstring story = user.TakeStory();
        const size_t shortcut = story.find(L"shortcut"), choice = story.find(L'=');
        // A story without a write has choice at npos, beyond any position, and so fails too.
        if (shortcut == story.npos || choice > shortcut) Fault(user, TmsPlatform::ToUtf8(story));
    }
}

// Another tab, a panel that closes, the end of the program
TEST_P(Contract, ClosingAPanelKeepsWhatWasChosen) {
    if (!GetParam().keys || !GetParam().Writes() || (GetParam().traits & Picks)) return;
    if ((GetParam().traits & (Types | Opens)) == Opens) return;
    for (const wchar_t* const update : {L"Immediate", L"OnLostFocus"})
        for (const bool isAll : {false, true}) {
            Stage user(GetParam(), {.place = panel, .update = update});
            user.Choose(false);
            // The panel goes in two ways, alone or together with all frames. There is no Leave, so
            // closing has to write what is pending, and exactly once.
            if (isAll)
                user.uiMgr.CloseAllFrames();
            else
                user.uiMgr.HideOrDestroyFrame(panel, user.manager.GetDataContext());
            user.Run();
            const std::wstring story = user.TakeStory();
            if (Told(story).writes.size() != 1) Fault(user, TmsPlatform::ToUtf8(story));
        }
}

// The next ones replace it.
TEST_P(Contract, LettersFindARowOfACombo) {
    const std::wstring_view type = GetParam().type;
    // The plain editable combo is left out, while the other combos stay in, also the editable ones
    // over Rows.
    if (!type.starts_with(L"comboBox") || type == L"comboBox.editable") return;
    Stage user(GetParam(), {});
    user.TabInto();
    for (const int letter : {'A', 'C'}) {
        user.Key(letter);
        user.Key(VK_RETURN);
        // Long enough that the second letter starts a new search. If the letters were joined to
        // "ac", no entry would match and the choice would stay at the first one.
        user.Run(1100);  // a new word
    }
    user.Leave();
    const std::wstring story = user.TakeStory();
    // The combos show either Rows, where C finds Cedar, or Words, where it finds cherry.
    if (story.find(L"=Cedar") == story.npos && story.find(L"=cherry") == story.npos)
        Fault(user, TmsPlatform::ToUtf8(story));
}

TEST_P(Contract, ArrowsStayInAList) {
    if (!(GetParam().traits & Lists)) return;
    Stage user(GetParam(), {panel});
    ClickSecond(user);
    const HWND list = GetFocus();
    // The second of four rows is chosen, so two Downs reach the last one, and the other two push
    // against the end. Neither they nor the arrows to the sides may move the focus out of the
    // list.
    for (const int key : {VK_LEFT, VK_RIGHT, VK_DOWN, VK_DOWN, VK_DOWN, VK_DOWN}) user.Key(key);
    if (GetFocus() != list) Fault(user, "they lead on");
}

TEST_P(Contract, ADisabledListIsPaleWhereARowIsChosenToo) {
    if (!(GetParam().traits & Lists)) return;
    Stage user(GetParam(), {panel, L"Immediate", L"enable='{Awake}'"});
    // The source chooses the row, since awake is 0 and the list is disabled from the start. A
    // chosen row has colours of its own, which must turn pale as well.
    user.source->selection = user.source->rows.GetNodes(L"itemData")[1].Clone(true);
    user.source->UpdateListeners(L"Selection");
    user.Run();
    const SkColor text = Glazier::SchemeColorAt(Glazier::Color_Text).ToSkColor();
    // Counts the pixels that have exactly the usual text colour. One is enough for a fault.
    if (std::ranges::count(user.TakePicture(), text)) Fault(user, "has text of the usual colour");
}

TEST_P(Contract, DeleteMeansWhatIsChosen) {
    const bool leavesItToProgram = GetParam().type == std::wstring_view(L"contentListBox");
    if (!(GetParam().traits & Lists) || !GetParam().keys || leavesItToProgram) return;
    Everywhere(
        updateTypes,
        [&](Stage& user, bool byMouse) {
            user.Choose(byMouse);
            user.TakeStory();
            // By keyboard a new row is chosen right before Delete. Its write has to come before
            // the event, also with OnLostFocus, so that the program deletes the row that is marked
            // and not the former one.
            if (!byMouse) user.Key(VK_DOWN);
            user.Key(VK_DELETE);
            const std::wstring story = user.TakeStory();
            const Told told(story);
            // After a mouse choice the story has been taken already, so the order of write and
            // event is checked for the keys alone.
            if (told.events.size() != 1 || (!byMouse && !told.before.back()))
                Fault(user, (byMouse ? "mouse: " : "keys: ") + TmsPlatform::ToUtf8(story));
        },
        L"onDeleteItem='{OnTold}'");
}

TEST_P(Contract, EscapeTakesBack) {
    if (!(GetParam().traits & (Types | Opens))) return;  // each click is a whole choice
    Everywhere({L"OnLostFocus", L"OnCommit"}, [&](Stage& user, bool byMouse) {
        // A click on an entry of a list is a finished choice, with nothing left for Escape to take
        // back.
        if (byMouse && !(GetParam().traits & Types)) return;
        user.Choose(byMouse);
        const bool isListOpen = !(GetParam().traits & Types);
        user.Key(VK_ESCAPE);
        // An open list uses the first Escape for itself. For a text field the same key may close
        // the dialog, so this is not asked there.
        if (isListOpen && !user.IsOpen()) Fault(user, "closed the dialog too");
        if (user.IsOpen()) user.Leave();
        const std::wstring story = user.TakeStory();
        if (!Told(story).writes.empty()) Fault(user, "wrote " + TmsPlatform::ToUtf8(story));
    });
}

// After Escape, and after a shortcut that shows the next object, if the focus stays in the field.
TEST_P(Contract, TheNextKeyReplacesTheText) {
    if ((GetParam().traits & (Types | Parts)) != Types) return;
    constexpr Hand escape = [](Stage& user) { user.Key('7'), user.Key(VK_ESCAPE); };
    constexpr Hand showNext = [](Stage& user) {
        user.Key('7'), user.Key('S', {VK_CONTROL});
        user.source->BringNews(true), user.Run();
        user.TakeStory();
    };
    const bool isLong = GetParam().type == std::wstring_view(L"editBox.lines");
    std::wstring expected;
    // Gives what is written when "8" is typed after some earlier event. If the text was not
    // selected anew, the digit would be added to what is there, and the story would differ from
    // the expected one.
    const auto typeAfter = [&](Hand before) {
        Stage user(GetParam(), {.place = page, .update = L"OnLostFocus", .shortcuts = L"^s"});
        user.TabInto();
        before(user);
        // When the focus has gone back to the document there is no field to type into, and the
        // case counts as fulfilled.
        if (GetFocus() == user.document) return expected;
        user.Key('8');
        user.Leave();
        return user.TakeStory();
    };
    // Comes first, since typeAfter may return this value for the other cases.
    expected = typeAfter([](Stage&) {});
    for (const Hand before : {escape, showNext}) {
        if (isLong && before == showNext) continue;  // the text may be a new version of the same one
        if (const std::wstring story = typeAfter(before); story != expected)
            Fault(Options{page}, TmsPlatform::ToUtf8(story + L"in place of " + expected));
    }
}

// One leaves them by a click elsewhere, or for another program. Escape alone takes back.
TEST_P(Contract, PopUpsKeepWhatIsTyped) {
    if (!(GetParam().traits & Types)) return;
    // The main window reaches from 100 to 1000 and from 100 to 700, so this point lies inside its
    // lower right corner, away from the bar and what opens there.
    constexpr Hand click = [](Stage& user) { user.Click({950, 650}); };
    constexpr Hand switchAway = [](Stage& user) { user.display.SwitchAway(), user.Run(); };
    constexpr Hand escape = Keys<VK_ESCAPE, VK_ESCAPE>;  // the first may belong to a list
    // Types into the field, leaves in the given way and returns the writes. The pop-up has to be
    // closed afterwards; for the panel it was never open.
    const auto work = [](const wchar_t* place, Hand leave) {
        Stage user(GetParam(), {place, L"OnLostFocus"});
        user.Choose(false);
        leave(user);
        EXPECT_FALSE(user.uiMgr.IsFrameOpen(popUp, nullptr));
        return Told(user.TakeStory()).writes;
    };
    // The reference is a panel that is left by a click on the next field. A pop-up has to write
    // the same, neither less nor more.
    const std::vector<std::wstring> expected = work(panel, [](Stage& user) { user.Leave(); });
    for (const auto& [name, leave] : {std::pair("a click", click), {"another program", switchAway}})
        if (work(popUp, leave) != expected) Fault(Options{popUp}, name + std::string(" changes it"));
    if (!work(popUp, escape).empty()) Fault(Options{popUp}, "Escape writes it");
}

// Also when the source has news by then
TEST_P(Contract, EscapeTakesBackADrag) {
    if (!(GetParam().traits & Drags)) return;
    const bool isNumber = std::wstring_view(GetParam().attributes).find(L"{Number*}") != std::wstring::npos;
    const auto work = [&](const wchar_t* place, bool hasNewerSourceText, bool drags) {
        // Numbers also bind their tracking position to Second, so the drag can be followed there
        // and not merely in the written value.
        Stage user(GetParam(), {.place = place, .more = isNumber ? L"trackingPos='{Second}'" : L""});
        if (drags && GetParam().traits & Opens) Open(user);
        const CRect rect = user.RectOf();
        const bool isMarker = GetParam().mouse == ClickMarker, isBelow = GetParam().traits & Opens;
        // Aims at the thumb or marker: the second marker stands at 70 percent both ways. A slider
        // that drops down is met 16 pixels below the edge of its field.
        const CPoint grip(rect.left + rect.Width() * (isMarker ? 70 : 45) / 100,
                          isBelow ? rect.bottom + 16 : rect.top + rect.Height() * (isMarker ? 70 : 50) / 100);
        if (drags) {
            user.display.MovePointer(grip);
            user.display.PressButton();
            user.display.MovePointer(grip + CSize(12, 0));
            user.Run();
            // Makes sure that the thumb was really caught. Otherwise Escape would have nothing to
            // take back and the test would pass for nothing.
            if (user.TakeStory().empty()) Fault(user, "moves nothing");
        }
        if (hasNewerSourceText) user.source->BringNews(true), user.Run();
        if (drags) {
            user.Key(VK_ESCAPE);
            // The button is still down after Escape. Moving on and releasing must not continue the
            // drag or write a value.
            user.display.MovePointer(grip + CSize(20, 0));
            user.display.ReleaseButton();
            user.Run();
            if (!user.IsOpen()) Fault(user, "Escape closes the dialog too");
        }
        user.Click(user.At({8, 8}, L"after"));
        return std::pair(user.source->GetValues(), user.TakePicture());
    };
    for (const wchar_t* const place : {panel, dialog})
        for (const bool hasNewerSourceText : {false, true}) {
            if (hasNewerSourceText && !isNumber) continue;  // it has been written over
            // First the same steps without a drag, then with it. The values of the source have to
            // be equal, and for numbers also the picture, so a thumb or text that stays behind is
            // noticed.
            const auto [expected, calm] = work(place, hasNewerSourceText, false);
            const auto [values, picture] = work(place, hasNewerSourceText, true);
            if (values != expected)
                Fault(Options{place}, TmsPlatform::ToUtf8(values + L" in place of " + expected));
            else if (isNumber && !LooksAlike(picture, calm))
                Fault(Options{place}, "shows another value");
        }
}

// As when only one was chosen elsewhere
TEST_P(Contract, AClickReplacesABareChoice) {
    const std::wstring_view attributes = GetParam().attributes;
    if (attributes.find(L"{Selection*}") == attributes.npos) return;
    Stage user(GetParam(), {panel});
    // The selection is a single row here and not a container with rows. A list that adds to the
    // given node, where it should replace it, would leave Dogwood in the result.
    user.source->selection = user.source->rows.GetNodes(L"itemData")[3].Clone(true);
    user.source->UpdateListeners(L"Selection");
    user.Run();
    user.Choose(true);
    user.Leave();
    const std::wstring chosen = Describe(user.source->selection);
    if (chosen.find(L"Dogwood") != chosen.npos || chosen.empty()) Fault(user, TmsPlatform::ToUtf8(chosen));
}

// It may be meant for what the click changes.
TEST_P(Contract, WhatIsTypedIsWrittenBeforeAClickElsewhere) {
    Everywhere({L"Immediate"}, [&](Stage& user, bool byMouse) {
        if (!byMouse) return;
        user.Click(user.At({8, 8}, L"before"));
        user.Type(L"new");
        GetParam().mouse(user);
        user.Leave();
        const std::wstring story = user.TakeStory();
        // The field "before" writes on losing the focus, and the press on the element takes the
        // focus away. Its entry therefore has to be the first, ahead of whatever the element
        // writes or tells.
        if (!story.starts_with(L"Before=new ")) Fault(user, TmsPlatform::ToUtf8(story));
    });
}

// The field that one leaves may ask something. The question has got the release, and the next click is free.
TEST_P(Contract, APressIsOverAfterAQuestion) {
    for (const wchar_t* const place : {panel, dialog}) {
        Stage user(GetParam(), {.place = place});
        user.Click(user.At({8, 8}, L"before"));
        user.Type(L"new");
        user.source->onTold = [&] {
            // Clears itself before the question is shown, because further entries in the story
            // would otherwise open another one.
            user.source->onTold = {};
            // Queued before the dialog is shown, so that it can run while the question is up. It
            // releases the button there and closes the question, and the control never gets that
            // release itself.
            user.display.QueueStep([&] { user.display.ReleaseButton(), user.display.Key(VK_ESCAPE); });
            user.uiMgr.ShowDialog(L"question", user.manager.GetDataContext());
        };
        user.display.MovePointer(user.At({12, 10}));
        user.display.PressButton();
        user.Run();
        // A function that is still set was not called, and then the rest of the test proves
        // nothing.
        if (user.source->onTold) Fault(user, "nothing was asked");
        if (GetCapture()) Fault(user, "still has the pointer");
    }
}

// Each name goes into the fault text. Both tests that use the table need a dialog, because a panel
// has no Cancel button.
constexpr std::pair<const char*, Hand> waysToCallOff[] = {
    {"Escape", Keys<VK_ESCAPE, VK_ESCAPE>},  // the first may belong to a list
    {"Cancel",
     [](Stage& user) {
         user.Click(user.At({8, 8}, cancel));
     }},
    {"Alt+F4", [](Stage& user) { user.Key(VK_F4, {VK_MENU}); }},
    {"the cross", [](Stage& user) { user.Click(user.GetCross()); }},
};

TEST_P(Contract, CallingOffADialogDropsWhatIsTyped) {
    if (!(GetParam().traits & Types)) return;
    for (const wchar_t* const update : {L"OnLostFocus", L"OnCommit"})
        for (const auto& [name, callOff] : waysToCallOff) {
            Stage user(GetParam(), {.update = update});
            user.Choose(false);
            callOff(user);
            // A way that leaves the dialog open could pass the second check merely because the
            // field was never left.
            if (user.IsOpen()) Fault(user, name + std::string(" leaves it open"));
            if (const std::wstring story = user.TakeStory(); !Told(story).writes.empty())
                Fault(user, name + (" wrote " + TmsPlatform::ToUtf8(story)));
        }
}

TEST_P(Contract, CallingOffADialogDropsWhatIsMarked) {
    // Takes whatever opens and shows marks in it, combos and dates. Sliders with arrows for steps
    // are left out, as they move a value and not a mark.
    if (!(GetParam().traits & (Opens | Parts)) || (GetParam().traits & Steps)) return;
    for (const auto& [name, callOff] : waysToCallOff) {
        Stage user(GetParam(), {dialog});
        user.source->SetRows(L"ab");  // a longer list would cover the Cancel button
        // The plain combo takes its entries from Words, which SetRows does not change. It gets the
        // same two entries this way.
        user.source->words = user.source->cells;
        user.source->UpdateListeners(L"Words");
        user.TabInto();
        Keys<VK_F4, VK_DOWN>(user);
        callOff(user);
        if (const std::wstring story = user.TakeStory(); !Told(story).writes.empty())
            Fault(user, name + (" wrote " + TmsPlatform::ToUtf8(story)));
    }
}

TEST_P(Contract, ReturnEndsWhatIsOpenBeforeTheDialog) {
    if (!(GetParam().traits & Opens)) return;
    Stage user(GetParam(), {dialog});
    user.TabInto();
    user.Key(VK_F4);
    user.TakeStory();
    user.Key(VK_RETURN);
    // The button "shortcut" is the default one of the dialog, so its entry shows that the Return
    // went past the open list.
    if (user.TakeStory().find(L"shortcut") != std::wstring::npos) Fault(user, "pressed the button too");
    user.Click(user.At({8, 8}, L"before"));
    // The opposite check: from an ordinary field Return does press the button. Without it the
    // first check would also pass if the button could not be pressed at all.
    user.Key(VK_RETURN);
    if (user.TakeStory().find(L"shortcut") == std::wstring::npos) Fault(user, "no button was pressed later");
}

// What is typed or pressed meanwhile arrives as if nothing had come.
TEST_P(Contract, NewsDoesNotDisturbTheHand) {
    const bool isField = GetParam().traits & Types;
    Everywhere({L"Immediate", L"OnLostFocus"}, [&](const Options& options, bool byMouse) {
        // Does the same work twice, quietly or with news during the press and after the choice,
        // and returns the story. In the disturbed run a field gets other values as well, which
        // must not replace what was typed.
        const auto work = [&](bool hasNewerSourceText) {
            Stage user(GetParam(), options);
            // The parts that are not typed are those of the news.
            if (!hasNewerSourceText && GetParam().traits & Parts) user.source->BringNews(true), user.Run();
            user.TakeStory();
            if (hasNewerSourceText) user.duringPress = [&] { user.source->BringNews(false), user.Run(); };
            user.Choose(byMouse);
            if (hasNewerSourceText) user.source->BringNews(isField), user.Run();
            // Goes on typing behind the "7", so a field that has kept its text ends with "78".
            if (isField) user.display.Type(L"8");
            if (isField || !byMouse) user.Key(VK_RETURN);
            user.Leave();
            return user.TakeStory();
        };
        const std::wstring calm = work(false), disturbed = work(true);
        // Compares the last write of each run. Intermediate writes may differ, since the news can
        // cause or save one.
        const auto last = [](const std::wstring& story) {
            const Told told(story);
            return told.writes.empty() ? L"" : told.writes.back();
        };
        if (last(calm) != last(disturbed))
            Fault(options, std::string(byMouse ? "mouse: " : "keys: ") + TmsPlatform::ToUtf8(disturbed) +
                               "in place of " + TmsPlatform::ToUtf8(calm));
    });
}

// Or none, when the field shows another one by then. A row that is chosen counts alone.
TEST_P(Contract, WhatIsTypedReachesItsObjectOnce) {
    if (!(GetParam().traits & Types)) return;
    enum Expected { Typed, Nothing, Row, Both };    // what was typed, then what was there before
    constexpr Hand showAnother = [](Stage& user) {  // which looks the same
        // The element is disabled while the source changes and enabled afterwards, so the typed
        // text belongs to an object that is no longer shown.
        user.SetAwake(0);
        user.source->BringNews(false), user.Run();
        user.SetAwake(1);
    };
    constexpr Hand showSeveral = [](Stage& user) {
        user.SetAwake(0);
        user.source->ambiguous = 1;
        user.source->UpdateListeners(L"Ambiguous"), user.Run();
        user.SetAwake(1);
    };
    // The element stays disabled at the end, as nothing is left that it could show.
    constexpr Hand deleteObject = [](Stage& user) {
        user.source->BringNews(true);
        user.SetAwake(0);
    };
    constexpr Hand chooseRow = [](Stage& user) {
        Open(user);
        const CRect rect = user.RectOf();
        user.Click({rect.left + 20, rect.bottom + 30});
    };
    constexpr Hand lookAtRows = [](Stage& user) { Open(user), user.Click(user.At({8, 8}, L"before")); };
    // Leaves the field so that the text is written, returns and presses Ctrl+Z. The undo is an
    // edit of its own and writes the former text, which makes two writes.
    constexpr Hand undoLater = [](Stage& user) {
        user.Leave();
        user.TabInto();
        user.Key('Z', {VK_CONTROL});
    };
    constexpr Hand undoAfterOtherField = [](Stage& user) {
        user.source->tellsAll = true;
        user.Click(user.At({8, 8}, L"before"));
        // Keeps the story of the element aside while another field is edited. That field would add
        // "Before=x" to it, so the kept story is put back before the undo.
        const std::wstring story = user.TakeStory();
        user.Type(L"x");
        user.Key(VK_TAB);
        user.source->story = story;
        user.Key('Z', {VK_CONTROL});
    };
    // The news has the same values but may be another object. The undo of the first object's text
    // must not be written to it, so one write is expected.
    constexpr Hand undoForAnother = [](Stage& user) {  // which has the same text
        user.Leave();
        user.source->BringNews(false), user.Run();
        user.TabInto();
        user.Key('Z', {VK_CONTROL});
    };
    constexpr Hand visitAnotherProgram = [](Stage& user) {
        user.display.SwitchAway(), user.Run(1000);
        user.display.SwitchBack(), user.Run(1000);
    };
    constexpr const wchar_t *atOnce = L"Immediate", *later = L"OnLostFocus", *delayed = L"TimeDelayed";
    const bool isCombo = std::wstring_view(GetParam().type).starts_with(L"comboBox");
    const bool hasText = !(GetParam().traits & Parts);
    const bool opens = GetParam().traits & (Opens | Parts);
    const bool isText = isCombo || std::wstring_view(GetParam().type).starts_with(L"editBox");
    // Each row is a name, what happens after "7" was typed, which writes are expected, whether it
    // applies, and the update types to try. Where the last part is missing, OnLostFocus is used.
    const struct {
        const char* name;
        Hand then;
        Expected expected;
        bool applies = true;
        std::vector<const wchar_t*> updates = {L"OnLostFocus"};
    } gestures[] = {
        {"left", [](Stage&) {}, Typed},
        {"news", [](Stage& user) { user.source->BringNews(false), user.Run(); }, Typed},
        {"disabled for a moment", [](Stage& user) { user.SetAwake(0), user.SetAwake(1); }, Typed},
        {"another object", showAnother, Nothing, true, {atOnce, later, delayed}},
        {"several objects", showSeveral, Nothing, true, {atOnce, later, delayed}},
        {"none", deleteObject, Nothing, true, {atOnce, later, delayed}},
        {"a row", chooseRow, Row, isCombo, {later, L"OnCommit"}},
        {"undone for the next object", undoForAnother, Typed, hasText},
        {"undone later", undoLater, Both, isText},
        {"undone after another field", undoAfterOtherField, Both, isText},
        {"another program", visitAnotherProgram, Typed, true, {later, atOnce, delayed}},
        {"a look at what opens", lookAtRows, Typed, opens, {later, atOnce, delayed}},
        {"Escape, which is late", Keys<VK_ESCAPE>, Typed, isText, {atOnce, delayed}},
        {"Escape", Keys<VK_ESCAPE>, Nothing},
        {"undone", [](Stage& user) { user.Key('Z', {VK_CONTROL}); }, Nothing, hasText},
        {"done again", [](Stage& user) { user.Key('Z', {VK_CONTROL}), user.Key('Y', {VK_CONTROL}); }, Typed,
         hasText},
        {"erased, which is undone",
         [](Stage& user) { user.Key('A', {VK_CONTROL}), user.Key(VK_DELETE), user.Key('Z', {VK_CONTROL}); },
         Typed, hasText},
    };
    for (const bool isEmpty : {false, true}) {
        // Taken from the first gesture that writes, which is "left". That row has to stay at the
        // top, because the later ones are compared with its value. Several objects get a reference
        // of their own.
        std::wstring typed;
        for (const auto& [name, then, expected, applies, updates] : gestures)
            for (const wchar_t* const update : updates) {
                if (!applies) continue;
                Stage user(GetParam(), {panel, update, L"enable='{Awake}' showAmbiguous='{Ambiguous}'"});
                user.source->ambiguous = isEmpty;
                user.source->UpdateListeners(L"Ambiguous");
                user.SetAwake(1);
                user.TabInto();
                user.display.Type(L"7"), user.Run();
                // Lets the delay pass, so that the text has been written before the gesture
                // begins.
                if (update == delayed) user.Run(1000);
                // With Immediate or after the delay the "7" is in the source already and does not
                // count. What matters is that the gesture adds no further write.
                if (expected == Nothing && update != later) user.TakeStory();
                then(user);
                user.Leave();
                const std::vector<std::wstring> writes = Told(user.TakeStory()).writes;
                if (typed.empty() && !writes.empty()) typed = writes.back();
                // Typed wants exactly the reference value, Nothing no write, and Row one write
                // that is not the typed text. Both wants the typed and the former value; with
                // several objects one write is expected.
                const bool isRight = expected == Nothing ? writes.empty()
                                     : expected == Typed ? writes == std::vector{typed}
                                     : expected == Both  ? writes.size() == (isEmpty ? 1 : 2)
                                                         : writes.size() == 1 && writes[0] != typed;
                if (isRight) continue;
                std::wstring all;
                for (const std::wstring& each : writes) all += each + L" ";
                Fault(user, name + (isEmpty ? ", several" : std::string()) + ": " + TmsPlatform::ToUtf8(all));
            }
    }
}

// As when the width of a shape takes its creation back, and makes it again.
TEST_P(Contract, TheDocumentHasTheKeysOfADisabledControl) {
    if (!GetParam().keys) return;
    for (const wchar_t* const place : {panel, bar}) {
        Stage user(GetParam(), {place, L"Immediate", L"enable='{Awake}'"});
        user.SetAwake(1);
        user.TabInto();
        const HWND focus = GetFocus();
        user.SetAwake(0);
        // The focus may have been on the window of the bar or panel, which remains enabled. Then
        // there is nothing to hand over.
        if (IsWindowEnabled(focus)) continue;  // of a bar or panel, where keys lead on from a button
        if (GetFocus() != user.document) Fault(user, "the document has not");
        user.SetAwake(1);
        // Enabling the element gives the keyboard back to the same window, so its user can go on
        // where he was.
        if (GetFocus() != focus) Fault(user, "they do not come back");
    }
}

TEST_P(Contract, ARightClickChoosesItsRow) {
    if (!(GetParam().traits & Lists)) return;
    std::wstring chosen[2];
    for (const bool isRight : {false, true}) {
        Stage user(GetParam(), {panel});
        // The same click at the same row, once with the left and once with the right button. The
        // last write of both has to agree, and an empty text stands for a list that writes
        // nothing.
        user.button = isRight ? 2 : 1;
        ClickSecond(user);
        const std::wstring story = user.TakeStory();
        const Told told(story);
        if (!told.writes.empty()) chosen[isRight] = told.writes.back();
    }
    if (chosen[0] != chosen[1]) Fault(Options{panel}, "chooses \"" + TmsPlatform::ToUtf8(chosen[1]) + "\"");
}

TEST_P(Contract, ARightClickMovesNoThumbAndTakesNoRowOfACombo) {
    const bool opens = GetParam().traits & Opens;
    if ((GetParam().traits & Types) || !(opens || GetParam().traits & Drags)) return;
    Stage user(GetParam(), {panel});
    if (opens) Open(user);
    // Set after Open, since the list has to be opened with the left button.
    user.button = 2;
    opens ? ClickBelow(user) : GetParam().mouse(user);
    if (const std::wstring story = user.TakeStory(); !story.empty())
        Fault(user, "told " + TmsPlatform::ToUtf8(story));
}

TEST_P(Contract, ReturnInAFieldBesideChoosesNothing) {
    if (!(GetParam().traits & Lists)) return;
    Stage user(GetParam(), {.place = panel});
    ClickSecond(user);
    user.Leave();
    user.TakeStory();
    // The keyboard is in the field "after" here. An entry would mean that the list still listens
    // for Return although it has lost the focus.
    user.Key(VK_RETURN);
    if (const std::wstring story = user.TakeStory(); !story.empty())
        Fault(user, "told " + TmsPlatform::ToUtf8(story));
}

TEST_P(Contract, ReturnTellsOfARowOnlyOnce) {
    if (!(GetParam().traits & Lists)) return;
    for (const wchar_t* const place : {dialog, panel, page}) {
        Stage user(GetParam(), {.place = place});
        ClickSecond(user);
        user.TakeStory();
        user.Key(VK_RETURN);
        // No event is allowed as well; what is ruled out is a second one for the same key.
        if (const std::wstring story = user.TakeStory(); Told(story).events.size() > 1)
            Fault(user, "told " + TmsPlatform::ToUtf8(story));
    }
}

// Where it was pressed, not what has come under the pointer since
TEST_P(Contract, APressMeansItsRow) {
    const std::wstring_view attributes = GetParam().attributes;
    const bool opens = GetParam().traits & Opens;
    const auto has = [&](const wchar_t* part) { return attributes.find(part) != attributes.npos; };
    const bool isGrid = !opens && (has(L"items='{Cells}'") || has(L"items='{Swatches}'"));
    if ((!isGrid && !has(L"items='{Rows}'")) || has(L"virtual")) return;
    const auto work = [&](bool hasNewerSourceText) {
        Stage user(GetParam(), {.place = panel});
        if (opens) Open(user);
        const CRect rect = user.RectOf();
        // The new row arrives between press and release, and what was second is third by then. The
        // story has to name the row that was pressed.
        if (hasNewerSourceText) user.duringPress = [&] { user.source->AddFirstRow(), user.Run(); };
        opens ? user.Click({rect.left + 20, rect.bottom + 30}) : GetParam().mouse(user);
        // Leave is a click too and would bring yet another row.
        user.duringPress = {};
        user.Leave();
        return user.TakeStory();
    };
    const std::wstring calm = work(false), disturbed = work(true);
    if (calm != disturbed || calm.empty())
        Fault(Options{.place = panel},
              TmsPlatform::ToUtf8(disturbed) + "in place of " + TmsPlatform::ToUtf8(calm));
}

// Unless somebody takes the drag. Of several that are chosen, it leaves one.
TEST_P(Contract, WhatSlipsAsItIsPressedIsAClick) {
    if (GetParam().traits & (Types | Drags)) return;
    const auto has = [&](const wchar_t* what) {
        return std::wstring_view(GetParam().attributes).find(what) != std::wstring::npos;
    };
    const wchar_t* const several = has(L"{Selection*}") ? L"multipleSelect='1' multiSelect='1'" : L"";
    // Presses, slips by the given number of pixels and releases. If more is not empty, all four
    // rows are chosen beforehand, so a click has to reduce them to one.
    const auto work = [&](int slip, const wchar_t* more) {
        Stage user(GetParam(), {.place = panel, .more = more});
        for (const WXmlNode& row : user.source->rows.GetNodes(L"itemData"))
            if (*more) user.source->selection.Graft(row.Clone(true));
        user.source->UpdateListeners(L"Selection"), user.Run();
        user.duringPress = [&] {
            CPoint point;
            GetCursorPos(&point);
            user.display.MovePointer(point + CSize(slip, 0));
            user.Run();
        };
        GetParam().mouse(user);
        user.duringPress = {};
        user.Leave();
        return user.TakeStory();
    };
    // Five pixels are a slip, and the result has to equal that of a steady hand.
    const std::wstring calm = work(0, several), unsteady = work(-5, several);
    if (unsteady != calm)
        Fault(Options{panel}, TmsPlatform::ToUtf8(unsteady) + "in place of " + TmsPlatform::ToUtf8(calm));
    // With 300 pixels to the left the pointer is far outside the element at the release, and no
    // command may be fired.
    if ((has(L"onClick=") || has(L"onInvoke=")) && work(-300, L"").find(L"told(") != std::wstring::npos)
        Fault(Options{panel}, "cannot be called off");
    const bool isDragged = GetParam().traits & Lists || has(L"{Swatches}");
    // Now the source wants to know when a drag begins, and the event is logged as "shortcut(". The
    // same five pixels then start a drag, and the element must not report a click in addition.
    const std::wstring drag = isDragged ? work(-5, L"onBeginDrag='{OnShortcut}'") : std::wstring();
    if (isDragged && drag.find(L"shortcut(") == std::wstring::npos) Fault(Options{panel}, "begins no drag");
    if (has(L"onClick=") && drag.find(L"told(") != std::wstring::npos)
        Fault(Options{panel}, "takes a drag for a click, too");
}

// Tests compare this before and after a change to see whether the edited field has moved.
static int GetFieldTop() {  // of the one that has the keyboard
    CRect field;
    GetWindowRect(GetFocus(), &field);
    return field.top;
}

// The compiler joins this with the literals next to it, so it may stand only beside other L""
// texts. The four delegates give the number of rows, a row by number, the key of a number and the
// number of a key. The blank at the end separates the next attribute.
#define ROWS_OF_SOURCE                                                             \
    L"items='{Rows}' virtualSize='{RowCount}' virtualIndexToItem='{RowDelegate}' " \
    L"virtualIndexToKey='{KeyDelegate}' virtualKeyToIndex='{NumberDelegate}' "
// These rows have neither mouse nor keys, so Choose cannot be used with them. The tests work them
// with ClickSecond and single keys.
const Element rowLists[] = {
    {L"listBox", L"items='{Rows}' multipleSelect='1' minHeight='90' currentSelection='{Selection*}'"},
    {L"listBox.source", ROWS_OF_SOURCE L"multipleSelect='1' minHeight='90' currentSelection='{Selection*}'"},
    {L"listBoxEx",
     L"items='{Rows}' headerItems='{Columns}' headersVisible='0' multipleSelect='1' minHeight='90' "
     L"currentSelection='{Selection*}'"},
    {L"listBoxEx.source", ROWS_OF_SOURCE L"headerItems='{Columns}' headersVisible='0' multipleSelect='1' "
                                         L"minHeight='90' currentSelection='{Selection*}'"},
    {L"contentListBox", ROWS_OF_SOURCE L"navigableItemMode='composite' minHeight='90' iconSize='24' "
                                       L"currentSelection='{Selection*}'"},
    {L"variableItemListBox",
     L"items='{Rows}' multipleSelect='1' minHeight='90' currentSelection='{Selection*}'"},
    {L"treeControl", L"items='{Rows}' currentSelection='{Selection*}'"},
};

// Their cells stand below each other, as rows do.
const Element cellGrids[] = {
    {L"gridPicker",
     L"items='{Cells}' gridSize='(1,8)' cellSize='(60,20)' selectedItems='{ChosenCells*}' "
     L"onDeleteKey='{OnTold}'"},
    {L"gridPicker.scrollable",
     L"items='{Cells}' gridSize='(1,3)' cellSize='(60,20)' isScrollable='1' "
     L"selectedItems='{ChosenCells*}' onDeleteKey='{OnTold}'"},
    {L"gridPickerEx", L"items='{Cells}' gridSize='(1,8)' cellSize='(60,14)' currentItem='{Cell*}'", nullptr,
     nullptr, Picks},
    {L"paletteGridEx",
     L"items='{Swatches}' imageList='{Images}' cellSize='(60,20)' maxRows='8' "
     L"selectedItems='{Selection*}' onDeleteKey='{OnTold}'"},
};

// The row lists come first and the grids behind them. Elements are copied, but the texts that they
// point to are literals and stay valid.
static std::vector<Element> GetListsAndGrids() {
    std::vector<Element> all(std::begin(rowLists), std::end(rowLists));
    all.insert(all.end(), std::begin(cellGrids), std::end(cellGrids));
    return all;
}

// A cell is written as its name with a number behind "#", a row as its name alone. After the cut
// both give the same letter. "nothing" cannot be mistaken for one of the letters.
static std::wstring TakeLastChoice(Stage& user) {
    const Told told(user.TakeStory());
    return told.writes.empty() ? L"nothing" : told.writes.back().substr(0, told.writes.back().find(L'#'));
}

// The first three have a bound editor and no virtual rows, and some tests take just these with
// first(3), so new entries belong behind them. Others look for "editors=", which the third does
// not have: its attribute is "editor=".
const Element editedLists[] = {
    {L"listBox", L"items='{Rows}' minHeight='90' editors='{Editor}'"},
    {L"listBoxEx",
     L"items='{Rows}' headerItems='{Columns}' headersVisible='0' minHeight='90' editors='{Editor}'"},
    {L"variableItemListBox", L"items='{Rows}' minHeight='90' editor='{Editor}'"},
    {L"treeControl", L"items='{Rows}' editable='1' renameItem='{Text}'"},
    {L"listBox.source", ROWS_OF_SOURCE L"minHeight='90' editors='{Editor}'"},
    {L"listBoxEx.source",
     ROWS_OF_SOURCE L"headerItems='{Columns}' headersVisible='0' minHeight='90' editors='{Editor}'"},
};

// What is chosen stays, and the keys go on from there; where it has gone, from the gap that it left.
TEST(ContractRows, TheHandStaysOnItsRow) {
    // Take {"abcdef", 4, 2, "abf"}: e is chosen and extended upwards by two to c, d and e, and all
    // three go. The gap lies between b and f, so Down leads to f and Up to b.
    const struct {
        const wchar_t* before;
        int row, extended;  // what is chosen: upwards, with Shift
        const wchar_t *after, *down, *up;
        const wchar_t* meanwhile = nullptr;  // what there was in between
    } cases[] = {
        {L"abcdef", 2, 0, L"xabcdef", L"d", L"b"},            // one has come before it
        {L"abcdef", 2, 0, L"fedcba", L"b", L"d"},             // another order
        {L"abcdef", 2, 0, L"abdef", L"d", L"b"},              // it has gone
        {L"abcdef", 2, 0, L"xabdef", L"d", L"b"},             // and another has come
        {L"abcdef", 4, 2, L"abf", L"f", L"b"},                // three have gone
        {L"abcdef", 0, 0, L"bcdef", L"b", L"b"},              // nothing stands further up
        {L"abcdef", 5, 0, L"abcde", L"e", L"e"},              // or down
        {L"abcdef", 2, 0, L"xyz", L"x", L"x"},                // all are new
        {L"abcdef", 2, 0, L"xyabdef", L"d", L"b", L"abdef"},  // two have come since it went
    };
    for (const Element& list : GetListsAndGrids())
        for (const auto& [before, row, extended, after, down, up, meanwhile] : cases) {
            const bool isMultiple =
                std::wstring_view(list.attributes).find(L"multipleSelect") != std::wstring_view::npos;
            if (extended && !isMultiple) continue;
            // Looks at the end where the choice was extended to. In the example this is the letter
            // at 4 - 2, which is c.
            const bool isGone =
                std::wstring_view(after).find(before[row - extended]) == std::wstring_view::npos;
            for (const int key : {VK_DOWN, VK_UP})
                for (const bool withShift : {false, true})
                    for (const bool isCleared : {false, true}) {  // the source chooses none in its place
                        // While the row is still there, neither Shift nor a cleared choice is
                        // tried, since the expected letter holds for a plain move from the row.
                        if ((isCleared || withShift) && !isGone) continue;
                        if (withShift && !isMultiple) continue;
                        Stage user(list, {.place = panel});
                        user.source->SetRows(before);
                        user.Run();
                        ClickSecond(user);
                        // The click has chosen row 1. Row 0 is one step up, and the loop goes down
                        // from 1, so row 4 takes three steps.
                        if (!row) user.Key(VK_UP);
                        for (int i = 1; i < row; ++i) user.Key(VK_DOWN);
                        for (int i = 0; i < extended; ++i) user.Key(VK_UP, {VK_SHIFT});
                        // In this grid the keys move a mark, and Return is needed to make it a
                        // choice. The same holds after the key that is tested.
                        if (list.traits & Picks) user.Key(VK_RETURN);
                        if (meanwhile) user.source->SetRows(meanwhile), user.Run();
                        user.source->SetRows(after);
                        if (isCleared) user.source->ChooseNothing();
                        user.Run();
                        user.TakeStory();
                        withShift ? user.Key(key, {VK_SHIFT}) : user.Key(key);
                        if (list.traits & Picks) user.Key(VK_RETURN);
                        EXPECT_EQ(TakeLastChoice(user), key == VK_DOWN ? down : up)
                            << list.type << " " << before << " " << row << " " << after
                            << (withShift ? " with Shift" : "") << (isCleared ? ", cleared" : "");
                    }
        }
}

TEST(ContractRows, KeysCountFromWhatTheSourceHasLeft) {
    for (const Element& list : rowLists) {
        if (std::wstring_view(list.attributes).find(L"multipleSelect") == std::wstring_view::npos) continue;
        Stage user(list, {.place = panel});
        user.source->SetRows(L"abcd");
        user.Run();
        ClickSecond(user);
        user.Key(VK_END, {VK_SHIFT});
        // Shift+End reaches from the clicked b to the last row, and this leaves the end of the
        // range at d.
        EXPECT_EQ(Describe(user.source->selection), L"bcd") << list.type;
        user.source->selection = Parse(L"<container><itemData guid='b'/></container>");
        user.source->UpdateListeners(L"Selection");
        user.Run();
        user.Key(VK_DOWN);
        // The source has cut the choice down to b. Down has to start from there and give c; a list
        // that still counted from d would stay at the end.
        EXPECT_EQ(Describe(user.source->selection), L"c") << list.type;
        user.source->SetRows(L"wxyz");
        user.Run();
        user.Key(VK_END, {VK_SHIFT});
        // None of the former rows exists any more, so the range starts at the first of the new
        // ones.
        EXPECT_EQ(Describe(user.source->selection), L"wxyz") << list.type;
    }
}

// Choose a row and pull it up: the second press comes soon, but it is no double click.
TEST(ContractRows, ARowThatWasJustChosenCanBeDragged) {
    for (const Element& list : rowLists) {
        if (list.type == std::wstring_view(L"contentListBox")) continue;
        Stage user(list, {.place = panel, .more = L"onBeginDrag='{OnShortcut}' onItemActivate='{OnTold}'"});
        ClickSecond(user);
        user.TakeStory();
        // Follows the click without a pause, so by time and place it could be the second half of a
        // double click.
        user.display.PressButton();
        user.Run();
        // Moves away from the pressed point in two steps. A drag has to begin, seen as
        // "shortcut(", and the row must not be activated, which would be "told(".
        for (const int y : {36, 50}) user.display.MovePointer(user.At({40, y})), user.Run();
        user.display.ReleaseButton();
        user.Run();
        const std::wstring story = user.TakeStory();
        EXPECT_NE(story.find(L"shortcut("), std::wstring::npos) << list.type << " " << story;
        EXPECT_EQ(story.find(L"told("), std::wstring::npos) << list.type << " " << story;
    }
}

TEST(ContractRows, ADoubleClickChoosesOnce) {
    for (const Element& list : rowLists) {
        Stage user(list, {.place = panel});
        // The second click finds the row chosen already, so a second write would carry nothing
        // new.
        for (int i = 0; i < 2; ++i) ClickSecond(user);
        const std::wstring story = user.TakeStory();
        EXPECT_EQ(Told(story).writes.size(), 1u) << list.type << " " << story;
    }
}

// One comes before the others while the button is down on one of several that are chosen.
TEST(ContractRows, ThePressedOneOfSeveralIsChosen) {
    for (const Element& list : GetListsAndGrids()) {
        Stage user(list, {.place = panel});
        user.source->SetRows(L"abcd");
        user.Run();
        ClickSecond(user);
        user.Key(VK_DOWN, {VK_SHIFT});
        // The pause makes the next press a click of its own and not the second of a double click.
        user.Run(1000);
        user.duringPress = [&] { user.source->AddFirstRow(), user.Run(); };
        ClickSecond(user);
        // b and c were chosen, and the press was on b. It has to remain alone, although the new
        // row has moved everything down before the release.
        EXPECT_EQ(TakeLastChoice(user), L"b") << list.type;
    }
}

// The program brings a row, and only then comes what one has pressed before: it means what one saw.
TEST(ContractRows, WhatIsPressedMeanwhileMeansTheRowsThatOneSaw) {
    for (const Element& list : GetListsAndGrids())
        for (const bool byMouse : {true, false}) {
            Stage user(list, {.place = panel});
            // The rows change once before the test begins, so the list has already seen a change
            // when the important one arrives.
            for (const wchar_t* const rows : {L"xabcd", L"abcd"}) user.source->SetRows(rows), user.Run();
            ClickSecond(user);
            // Goes to a first, so that the click on b is a change and is written.
            if (byMouse) user.Key(VK_UP);
            user.Run(1000);
            user.TakeStory();
            // There is no Run behind this. The list has not shown the new row when the click or
            // key arrives, so the click means b, and Down from b means c.
            user.source->AddFirstRow();
            byMouse ? ClickSecond(user) : user.Key(VK_DOWN);
            if (list.traits & Picks) user.Key(VK_RETURN);
            EXPECT_EQ(TakeLastChoice(user), byMouse ? L"b" : L"c") << list.type << byMouse;
        }
}

// What is typed may give its row another place. Tab leads to the one that one saw below it.
TEST(ContractRows, TabLeadsToTheNextRowAlsoWhenTheSourceSorts) {
    for (const Element& list : editedLists) {
        if (std::wstring_view(list.attributes).find(L"editors=") == std::wstring_view::npos) continue;
        Stage user(list, {.place = panel, .more = L"currentSelection='{Selection*}'"});
        user.source->SetRows(L"abcde");
        user.Run();
        BeginName(user, L"z");
        const int top = GetFieldTop();
        // Acts from inside the write of the name, once the text has become "z". The source then
        // sorts b to the end while Tab is still being handled.
        user.source->onTold = [&] {
            if (user.source->text != L"z") return;
            user.source->onTold = {};
            user.source->SetRows(L"acdeb");
        };
        user.Key(VK_TAB);
        // In the new order c stands second, where b was edited, so the field for c appears at the
        // same height.
        EXPECT_EQ(GetFieldTop(), top) << list.type << ": the second row again";
        user.Type(L"y");
        user.Key(VK_RETURN);
        EXPECT_EQ(user.TakeStory(), L"Selection=b Text=z Selection=c Text=y ") << list.type;
    }
}

// The field goes along with the row that is edited, also when the pointer lies on it.
TEST(ContractRows, TheWheelMovesAFieldWithItsRow) {
    for (const Element& list : editedLists)
        for (const bool isOnField : {false, true}) {
            Stage user(list, {.place = panel});
            user.source->SetRows(L"abcdefghijklmnopqrstuvwxyz");
            user.Run();
            ClickSecond(user);
            // Goes from b to j, far enough down that the list has scrolled and can move either
            // way.
            for (int i = 0; i < 8; ++i) user.Key(VK_DOWN);
            user.Run(1000);
            user.Key(VK_F2);
            const int top = GetFieldTop();
            // The pointer is either on the open field, five pixels below its upper edge, or on the
            // list beside it. The wheel has to reach the list in both cases.
            user.display.MovePointer(isOnField ? CPoint(user.At({40, 0}).x, top + 5) : user.At({40, 30}));
            user.display.TurnWheel(-1);
            user.Run();
            EXPECT_LT(GetFieldTop(), top - 5) << list.type << isOnField;

            const int before = GetFieldTop();
            SetWindowPos(GetAncestor(user.document, GA_ROOT), nullptr, 100, 140, 0, 0,
                         SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
            user.Run();
            // The window moves from 100 to 140, and the field, which is a window of its own, has
            // to go down by the same 40 pixels.
            EXPECT_EQ(GetFieldTop(), before + 40) << list.type << isOnField;
        }
}

// The second press of a double click may take its time, or begin a drag, and a key is meant for the list.
TEST(ContractRows, AClickOpensNoFieldWhenMoreFollows) {
    for (const Element& list : editedLists)
        for (const bool isKey : {false, true}) {
            Stage user(list, {.place = panel});
            ClickSecond(user);
            user.Run(1000);
            // A click on a row that is chosen already may open the field for its name after a
            // while. The key or press that follows at once has to call this off.
            ClickSecond(user);
            isKey ? user.display.Key(VK_UP) : user.display.PressButton();
            user.Run(1000);
            EXPECT_FALSE(GetTypedField()) << list.type << isKey;
            if (!isKey) user.display.ReleaseButton();
        }
}

// Who edits a row while the program disables the list goes on in it afterwards.
TEST(ContractRows, AListThatWasDisabledHasTheKeyboardAgain) {
    for (const Element& list : editedLists) {
        Stage user(list, {.place = panel, .more = L"enable='{Whole}'"});
        BeginName(user, L"Sun");
        // whole is 4 at the beginning, which enables the list, so it goes off with 0 and on again
        // with 1.
        for (const int isEnabled : {0, 1}) {
            user.source->whole = isEnabled;
            user.source->UpdateListeners(L"Whole");
            user.Run();
        }
        CRect focus;
        GetWindowRect(GetFocus(), &focus);
        // The keyboard has to be in the list or in something that lies over it, judged by the
        // middle of the focused window.
        EXPECT_TRUE(user.RectOf().PtInRect(focus.CenterPoint())) << list.type;
        EXPECT_FALSE(user.uiMgr.IsFrameOpen(L"editor", nullptr)) << list.type;
    }
}

TEST(ContractRows, AFieldThatIsScrolledAwayLeavesTheHeader) {
    const Element lists[] = {
        {L"listBox", L"items='{Rows}' headerItems='{Columns}' minHeight='120' editors='{Editor}'"},
        {L"listBoxEx", L"items='{Rows}' headerItems='{Columns}' minHeight='120' editors='{Editor}'"},
    };
    for (const Element& list : lists)
        for (const int row : {1, 2, 3}) {
            Stage user(list, {.place = panel, .more = L"headersVisible='1'"});
            user.source->SetRows(L"abcdefghijklmnopqrstuvwxyz");
            user.Run();
            user.Click(user.At({40, 60}));
            user.Key(VK_HOME);
            // Home goes to a, so the edited row is b, c or d, at different distances from the
            // header.
            for (int i = 0; i < row; ++i) user.Key(VK_DOWN);
            user.Run(1000);
            user.Key(VK_F2);
            ASSERT_TRUE(user.uiMgr.IsFrameOpen(L"editor", nullptr)) << list.type;
            user.display.MovePointer(user.At({40, 110}));
            user.display.TurnWheel(-1);
            user.Run();
            const HWND field = GetAncestor(GetFocus(), GA_ROOT);
            // Tries the points within the header. The window found there must not be that of the
            // field, which would otherwise cover the titles.
            for (int y = 3; y < 20; ++y)
                EXPECT_NE(GetAncestor(WindowFromPoint(user.At({40, y})), GA_ROOT), field)
                    << list.type << " " << row << " at " << y;
            user.display.TurnWheel(-1);
            user.Run();
            CRect rest;  // a display leaves an empty window as it was
            GetWindowRect(field, &rest);
            EXPECT_EQ(rest.Size(), CSize(1, 1)) << list.type << " " << row;
        }
}

TEST(ContractRows, TypingBringsAFieldBackThatIsScrolledAway) {
    for (const Element& list : editedLists)
        for (const int rows : {-1, -20}) {
            Stage user(list, {.place = panel});
            user.source->SetRows(L"abcdefghijklmnopqrstuvwxyz");
            user.Run();
            BeginName(user, L"Su");
            CRect before, after;
            GetWindowRect(GetFocus(), &before);
            // The pointer leaves the field, so that the wheel scrolls the list below it, once by
            // one notch and once as far as 20 notches reach.
            user.display.MovePointer(user.At({40, 60}));
            user.display.TurnWheel(rows);
            user.Run();
            user.display.Type(L"n");
            user.Run();
            GetWindowRect(GetFocus(), &after);
            EXPECT_EQ(after.Size(), before.Size()) << list.type << rows;
            EXPECT_TRUE(user.RectOf().PtInRect(after.CenterPoint())) << list.type << rows;
            // The list scrolls back just as far as needed. If the edited row had become the first
            // one, the field would stand higher by about a row.
            EXPECT_LT(before.top - after.top, 25) << list.type << rows << ": the second row is the first";
            user.Key(VK_RETURN);
            EXPECT_EQ(user.TakeStory(), L"Text=Sun ") << list.type << rows;
        }
}

// Also where its list is partly out of sight
TEST(ContractRows, AnEditorHasTheSizeThatItsDocumentGivesIt) {
    for (const Element& list : editedLists) {
        if (std::wstring_view(list.attributes).find(L"editors=") == std::wstring_view::npos) continue;
        Stage user(list, {.place = panel, .scrolls = true});
        // Makes the window merely 160 pixels high, so the container scrolls and part of the list
        // is hidden.
        SetWindowPos(GetAncestor(user.document, GA_ROOT), nullptr, 100, 100, 900, 160, SWP_NOZORDER);
        user.source->editor = Parse(
            L"<editorData editor='editor' position='below' cx='150' cy='120' hotSpotRight='1' "
            L"hotSpotBottom='1'/>");
        user.source->UpdateListeners(L"Editor");
        user.Run();
        ClickSecond(user);
        user.Run(1000);
        user.Key(VK_F2);
        CRect rect;
        GetWindowRect(GetAncestor(GetFocus(), GA_ROOT), &rect);
        EXPECT_EQ(rect.Size(), CSize(150, 120)) << list.type;
    }
}

// Other contents, or rows at the end, leave what one looks at.
TEST(ContractRows, NewsDoesNotScroll) {
    std::wstring letters;
    // Sixty different letters, from U+4E00 up to U+4E3B. Each row has its own name, so the result
    // tells exactly which one was under the pointer.
    for (wchar_t letter = L'\u4E00'; letters.size() < 60; ++letter) letters += letter;
    for (const Element& list : rowLists)
        for (const bool isChosen : {false, true}) {
            const auto work = [&](std::wstring_view after) {
                Stage user(list, {.place = panel});
                user.source->SetRows(letters);
                user.Run();
                if (isChosen) ClickSecond(user);
                user.display.MovePointer(user.At({40, 30}));
                user.display.TurnWheel(-3);
                user.Run(1000);
                user.source->SetRows(after);
                user.Run();
                ClickSecond(user);
                return Describe(user.source->selection);
            };
            const std::wstring calm = work(letters);
            // The second letter would mean that the wheel has not scrolled, and the comparison
            // below would then prove nothing.
            EXPECT_NE(calm, letters.substr(1, 1)) << list.type;
            EXPECT_EQ(calm, work(letters + L"0123456789")) << list.type << isChosen;
        }

    const Element grids[] = {
        {L"gridPicker", L"items='{Cells}' gridSize='(4,2)' isScrollable='1' selectedItems='{ChosenCells*}'"},
        {L"gridPickerEx", L"items='{Cells}' gridSize='(4,2)' cellSize='(24,16)' currentItem='{Cell*}'"},
        {L"wrappingGrid",
         L"items='{Swatches}' imageList='{Images}' scrollable='1' selectedItems='{Selection*}'"},
        {L"paletteGridEx",
         L"items='{Swatches}' imageList='{Images}' wrap='1' maxRows='2' columnsCount='4' "
         L"selectedItems='{Selection*}'"},
    };
    for (const Element& grid : grids) {
        const auto work = [&](int more) {
            Stage user(grid, {.place = panel});
            // Appends cells and swatches that carry the number of cells so far, beginning with 8,
            // so each new one can be told from the others. The blank behind the number keeps
            // joined names apart.
            const auto grow = [&](int count) {
                const WXmlNode swatches = user.source->swatches.Clone(true);
                for (int i = 0; i < count; ++i) {
                    const int number = static_cast<int>(user.source->cells.GetCount());
                    WCmnUI_ListItem cell = user.source->cells.GetAtIndex(0);
                    cell.SetItemData(static_cast<unsigned>(number));
                    user.source->cells.AddItem(cell);
                    const WXmlNode swatch = swatches.GetNode(L"container").CreateChild(L"itemData");
                    for (const wchar_t* const name : {L"@guid", L"@text"})
                        swatch.Attribute(name).SetString(Str::Format(L"%d ", number));
                    for (const wchar_t* const name : {L"@image", L"@icon"})
                        swatch.Attribute(name).SetString(L"a");
                }
                user.source->swatches = swatches;
                user.source->UpdateListeners(L"Cells,Swatches");
                user.Run();
            };
            grow(100);
            user.display.MovePointer(user.At({30, 12}));
            user.display.TurnWheel(-3);
            user.Run(1000);
            grow(more);
            user.TakeStory();
            ClickCell(user);
            return user.TakeStory();
        };
        const std::wstring calm = work(0);
        EXPECT_FALSE(calm.empty()) << grid.type;
        // One more starts a new line of four, and nine more add whole lines as well. Neither may
        // move what is under the pointer.
        EXPECT_EQ(calm, work(1)) << grid.type;
        EXPECT_EQ(calm, work(9)) << grid.type;
    }
}

TEST(ContractRows, TheWheelLightsTheSwatchThatComes) {
    const Element grid{L"paletteGrid", L"items='{Swatches}' imageList='{Images}' minRows='2' maxRows='2'"};
    Stage user(grid, {.place = panel});
    const WXmlNode swatches = user.source->swatches.Clone(true), line = swatches.GetNode(L"container");
    for (int i = 0; i < 100; ++i) line.Graft(line.GetNode(L"itemData").Clone(true));
    user.source->swatches = swatches;
    user.source->UpdateListeners(L"Swatches");
    user.Run();
    user.display.MovePointer(user.At({30, 12}));
    user.Run();
    const auto before = user.TakePicture();
    user.display.TurnWheel(-1);
    user.Run(1000);
    const auto turned = user.TakePicture();
    // Moves by a single pixel on the same swatch, which makes sure that the highlight is up to
    // date. If the picture stays alike, the wheel had already lit the right one.
    user.display.MovePointer(user.At({31, 12}));
    user.Run();
    EXPECT_FALSE(LooksAlike(turned, before));
    EXPECT_TRUE(LooksAlike(turned, user.TakePicture()));
}

TEST(ContractRows, ANameIsGoneOnWithAfterAnInterruption) {
    const Element tree{L"treeControl", L"items='{Rows}' editable='1' renameItem='{Text}'"};
    for (const bool isQuestion : {false, true}) {
        Stage user(tree, {.place = panel});
        BeginName(user, L"Su");
        if (isQuestion) {
            // Queued first, so that Escape can close the question while it is shown.
            user.display.QueueStep([&] { user.display.Key(VK_ESCAPE); });
            user.uiMgr.ShowDialog(L"question", user.manager.GetDataContext());
        } else {
            user.display.SwitchAway(), user.Run();
            user.display.SwitchBack();
        }
        user.Run();
        user.display.Type(L"n");
        user.Key(VK_RETURN);
        EXPECT_EQ(user.TakeStory(), L"Text=Sun ") << isQuestion;
    }

    Stage user(tree, {.place = panel});
    BeginName(user, L"Sun");
    // Remembered before switching, because GetActiveWindow gives no window of this program while
    // another one is in front.
    const HWND frame = GetActiveWindow();
    user.display.SwitchAway(), user.Run();
    SendMessageW(frame, WM_CLOSE, 0, 0);
    EXPECT_EQ(user.TakeStory(), L"Text=Sun ") << "closed from outside";
}

// Counts the visible top-level windows. Tests compare two counts, one taken before a list opens,
// and do not rely on the number itself.
static int CountWindows() {
    int count = 0;
    for (HWND each = GetTopWindow(nullptr); each; each = GetWindow(each, GW_HWNDNEXT))
        count += IsWindowVisible(each) != 0;
    return count;
}

TEST_P(Contract, KeysAndPressesOpenAndCloseACombo) {
    if (!(GetParam().traits & Opens)) return;
    // Each row says in which place it runs, how the list is closed and which item has the keyboard
    // afterwards. Together with the five ways to open there are thirty combinations.
    const std::tuple<const wchar_t*, const char*, Hand, const wchar_t*> closing[] = {
        {dialog, ", F4", Keys<VK_F4>, L"it"},
        {dialog, ", Alt+Up", [](Stage& user) { user.Key(VK_UP, {VK_MENU}); }, L"it"},
        {dialog, ", a press", Open, L"it"},
        {dialog, ", Return", Keys<VK_RETURN>, L"it"},
        {dialog, ", Tab", Keys<VK_TAB>, L"after"},
        {panel, ", Tab", Keys<VK_TAB>, L"after"},
    };
    const std::tuple<const char*, Hand, bool> opening[] = {
        {"Alt+Down", [](Stage& user) { user.Key(VK_DOWN, {VK_MENU}); }, false},
        {"F4", Keys<VK_F4>, false},
        {"without a value F4", Keys<VK_F4>, true},
        {"F4, Down", Keys<VK_F4, VK_DOWN>, false},
        {"a press", Open, false},
    };
    for (const auto& [opener, open, isEmpty] : opening)
        for (const auto& [place, closer, close, next] : closing) {
            if (close == Open && GetParam().type == std::wstring_view(L"cellComboEx"))
                continue;  // stays open
            Stage user(GetParam(), {.place = place});
            if (isEmpty) user.Empty();
            user.TabInto();
            const int closed = CountWindows();
            open(user);
            if (CountWindows() == closed) Fault(user, opener + std::string(" opens nothing"));
            close(user);
            if (CountWindows() != closed) Fault(user, opener + std::string(closer) + " leaves it open");
            CRect focus;
            GetWindowRect(GetFocus(), &focus);
            // The focused window may be a part of the item, so its middle is tested and not its
            // edges.
            if (!user.RectOf(next).PtInRect(focus.CenterPoint()))
                Fault(user, opener + std::string(closer) + " leads elsewhere");
        }
}

// Also what a key has marked in the open list, by all that ends it but Escape. Lists that are pop-ups drop it
// at a click elsewhere.
TEST_P(Contract, WhatOneTakesInAComboIsToldOnce) {
    if (!(GetParam().traits & Opens)) return;
    constexpr std::wstring_view natives[] = {L"comboBox", L"comboBox.editable", L"cellCombo"};
    const bool types = (GetParam().traits & (Types | Steps)) == Types,
               isNative = std::ranges::count(natives, GetParam().type);
    // Two steps move the mark away from the first entry, which is the current one, so taking it is
    // a change.
    constexpr Hand mark = Keys<VK_F4, VK_DOWN, VK_DOWN>;
    const struct {
        const char* name;
        Hand take;
        bool applies = true;
    } ways[] = {
        {"Tab", [](Stage& user) { mark(user), user.Key(VK_TAB); }},
        {"F4", [](Stage& user) { mark(user), user.Key(VK_F4); }},
        {"Alt+Up", [](Stage& user) { mark(user), user.Key(VK_UP, {VK_MENU}); }},
        {"a click",
         [](Stage& user) {
             mark(user), user.Click(user.At({8, 8}, L"before"));
         },
         isNative},
        {"typed", [](Stage& user) { user.Type(L"b"), user.Key(VK_RETURN); }, types},
        {"typed under it", [](Stage& user) { user.Key(VK_F4), user.Type(L"b"), user.Key(VK_RETURN); }, types},
    };
    for (const auto& way : ways)
        for (const wchar_t* const place : {dialog, panel, bar})
            for (const wchar_t* const more : {L"", L"showAmbiguous='1'"}) {
                if (!way.applies) continue;
                Stage user(GetParam(), {.place = place, .update = L"OnLostFocus", .more = more});
                user.TabInto();
                way.take(user);
                const std::wstring taken = user.TakeStory();
                user.Leave();
                const std::wstring story = taken + L"| " + user.TakeStory();
                // At most one event may come by the key itself. Over the key and the leaving
                // together there is exactly one write, so leaving must not repeat it.
                if (Told(taken).events.size() > 1 || Told(story).writes.size() != 1)
                    Fault(user,
                          way.name + std::string(*more ? ", several: " : ": ") + TmsPlatform::ToUtf8(story));
            }
}

// Every row moves down under an open list.
TEST_P(Contract, ANewRowChangesNoChoice) {
    if (GetParam().type != std::wstring_view(L"comboBox") &&
        GetParam().type != std::wstring_view(L"cellCombo"))
        return;
    for (const int key : {VK_ESCAPE, VK_RETURN, VK_F4}) {
        Stage user(GetParam(), {});
        user.TabInto();
        const std::vector<SkColor> before = user.TakePicture();
        user.Key(VK_F4);
        for (WCmnUI_List* const list : {&user.source->words, &user.source->cells}) {
            // The new entry stands in front, and the current one moves from index 0 to 1. A combo
            // that remembers the index would now show or write the new entry.
            WCmnUI_List longer;
            longer.AddItem(L"new");
            for (const WCmnUI_ListItem& item : *list) longer.AddItem(item);
            *list = longer;
        }
        user.source->UpdateListeners(L"Words,Cells"), user.Run();
        user.Key(key);
        if (const std::wstring story = user.TakeStory(); !Told(story).writes.empty())
            Fault(user, "wrote " + TmsPlatform::ToUtf8(story));
        if (!LooksAlike(before, user.TakePicture())) Fault(user, "shows another one");
    }
}

static std::wstring TextInFocus() {
    // Reads up to 99 letters and cuts the text to the length that was copied. Without a focused
    // window the length is 0 and the text empty.
    std::wstring text(100, 0);
    text.resize(static_cast<size_t>(GetWindowTextW(GetFocus(), text.data(), 100)));
    return text;
}

// Also the first choice, in an empty field
TEST_P(Contract, ALetterReplacesAChoice) {
    if ((GetParam().traits & (Types | Opens | Steps)) != (Types | Opens)) return;
    Stage user(GetParam(), {});
    user.Empty();
    OpenAndClick(user);
    if (TextInFocus().empty()) Fault(user, "nothing was chosen");
    user.Key('X');
    // The whole former entry has to be gone. The letter is small because Shift is not pressed.
    if (const std::wstring text = TextInFocus(); text != L"x") Fault(user, TmsPlatform::ToUtf8(text));
    user.TabInto();
    for (const int key : {int(VK_DOWN), int('Y')}) user.Key(key);
    if (const std::wstring text = TextInFocus(); text != L"y")
        Fault(user, "under an open list: " + TmsPlatform::ToUtf8(text));
}

TEST_P(Contract, ACompletedWordIsUndoneAsAWhole) {
    if (!(GetParam().traits & Types) ||
        !std::wstring_view(GetParam().attributes).starts_with(L"items='{Rows}'"))
        return;
    Stage user(GetParam(), {});
    user.TabInto();
    std::wstring texts;
    for (const int key : {'B', 'I'}) user.Key(key), texts += TextInFocus() + L" ";
    user.Key('Z', {VK_CONTROL});
    texts += TextInFocus();
    if (texts != L"Birch Birch Ash") Fault(user, TmsPlatform::ToUtf8(texts));
}

TEST_P(Contract, APressMayGoOnToAnEntry) {
    if (GetParam().mouse != OpenAndClick) return;
    for (const wchar_t* const place : {panel, dialog, bar}) {
        std::wstring stories[2];
        for (const bool drags : {false, true}) {
            Stage user(GetParam(), {.place = place});
            const CRect rect = user.RectOf();
            // Presses on the arrow, moves to an entry with the button held and releases there.
            // This has to give the same story as two separate clicks.
            if (drags) {
                user.display.MovePointer(user.At({-10, 10}));
                user.display.PressButton();
                user.Run();
                user.display.MovePointer({rect.left + 20, rect.bottom + 30});
                user.Run();
                user.display.ReleaseButton();
                user.Run();
            } else {
                user.Choose(true);
            }
            stories[drags] = user.TakeStory();
        }
        if (stories[0] != stories[1])
            Fault(Options{place}, TmsPlatform::ToUtf8(stories[1] + L"in place of " + stories[0]));
    }
}

// As when frames are arranged, the scale changes or a field above it comes. Sliders follow.
TEST(ContractCombos, AListClosesWhenItsFieldMoves) {
    for (const Element& element : elements) {
        const std::wstring_view type = element.type;
        if (type != L"comboBox" && type != L"cellCombo" && type != L"dateTime" && type != L"dateTimeEx")
            continue;
        Stage user(element, {.place = panel});
        user.TabInto();
        const int closed = CountWindows();
        Open(user);
        EXPECT_GT(CountWindows(), closed) << element.type;
        // Moves the window by 200 pixels to the right. The list is a window of its own and would
        // be left behind at the old place.
        SetWindowPos(GetAncestor(GetFocus(), GA_ROOT), nullptr, 300, 100, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
        user.Run();
        EXPECT_EQ(CountWindows(), closed) << element.type;
    }
}

// Also for those of pages and bars that go
TEST_P(Contract, AListGoesWithItsCombo) {
    if (!(GetParam().traits & Opens)) return;
    for (const wchar_t* const more : {L"enable='{Awake}'", L"visible='{Awake}'"}) {
        std::vector<SkColor> pictures[2];
        // Runs once without and once with an open list. Afterwards the element has to look alike,
        // so no pressed arrow or open state may remain.
        for (const bool opens : {false, true}) {
            Stage user(GetParam(), {panel, L"Immediate", more});
            user.SetAwake(1);
            const int closed = CountWindows();
            if (opens) Open(user);
            user.SetAwake(0);
            if (CountWindows() != closed) Fault(user, TmsPlatform::ToUtf8(more) + " leaves it open");
            user.SetAwake(1);
            user.Leave();
            pictures[opens] = user.TakePicture();
        }
        if (!LooksAlike(pictures[0], pictures[1]))
            Fault(Options{panel}, TmsPlatform::ToUtf8(more) + " looks different");
    }
}

// Also when the columns are fitted anew: without the other rows there is more room.
TEST(ContractPictures, MayComeLate) {
    const Element elements[] = {
        {L"listBox", L"items='{Swatches}' iconSize='24' imageList='{Images}'"},
        {L"variableItemListBox", L"items='{Swatches}' imageList='{Images}'"},
        {L"treeControl", L"items='{Swatches}' imageList='{Images}'"},
        {L"wrappingGrid", L"items='{Swatches}' imageList='{Images}'"},
        {L"paletteGrid", L"items='{Swatches}' imageList='{Images}'"},
        {L"paletteGridEx", L"items='{Swatches}' columnsCount='8' imageList='{Images}'"},
        {L"oldMarkers", L"imageList='{Images}' image='b' radius='40'", nullptr, nullptr, Fills},
        {L"staticImage", L"imageList='{Images}' content='b'", nullptr, nullptr, Fills},
        {L"statusText", L"imageList='{Images}' icon='b'", nullptr, nullptr, Fills},
    };
    for (const Element& element : elements) {
        Stage user(element, {panel});
        const auto expected = user.TakePicture();
        // A copy of the handle: it refers to the same list as the source, so SetItem below changes
        // what the element shows.
        const Framework::ImageList images = user.source->images;
        const auto picture = images->GetItem(L"b");
        images->SetItem(L"b", nullptr);
        user.source->BringNews(false);
        user.Run();
        // Confirms that the picture was visible at all, before its return is tested.
        EXPECT_FALSE(LooksAlike(user.TakePicture(), expected)) << element.type;
        images->SetItem(L"b", picture.get());
        // No news is sent here. The element has to notice by itself that the list has got the
        // picture.
        user.Run();
        EXPECT_TRUE(LooksAlike(user.TakePicture(), expected)) << element.type;
    }
}

TEST(ContractRows, ColumnsKeepTheWidthThatTheyWereDraggedTo) {
    for (const wchar_t* const type : {L"listBox", L"listBoxEx"}) {
        const Element list{type, L"items='{Rows}' headerItems='{Columns}' viewMode='report' minHeight='90'"};
        std::vector<SkColor> pictures[2];
        for (const bool drags : {false, true}) {
            Stage user(list, {.place = panel});
            user.source->columns = Parse(
                L"<header><itemData text='Name' xpath='@text' length='90'/>"
                L"<itemData text='Picture' xpath='@image' length='50'/></header>");
            user.source->UpdateListeners(L"Columns");
            user.Run();
            // The first column is 90 pixels wide, so its edge is met at 91. Dragging to 121 makes
            // it 30 pixels wider. The pointer moves in both runs, and only the button differs.
            user.display.MovePointer(user.At({91, 10}));
            if (drags) user.display.PressButton();
            user.display.MovePointer(user.At({121, 10}));
            if (drags) user.display.ReleaseButton();
            user.Leave();
            // New rows are the moment when columns could be fitted again. If the dragged width
            // were lost, both pictures would look alike.
            user.source->rows = Parse(L"<items><itemData guid='a' text='Ash' image='a'/></items>");
            user.source->UpdateListeners(L"Rows");
            user.Run();
            pictures[drags] = user.TakePicture();
        }
        EXPECT_FALSE(LooksAlike(pictures[0], pictures[1])) << type;
    }
}

TEST_P(Contract, AltAtTheEdgeMakesAFieldLongerOrShorter) {
    if (!(GetParam().traits & (Types | Opens))) return;
    for (const int dpi : {96, 192}) {
        Stage user(GetParam(), {.place = bar, .more = L"leftLabelText='Label'"});
        const std::vector<DisplayMonitor> former = user.display.GetMonitors();
        std::vector<DisplayMonitor> monitors = former;
        for (DisplayMonitor& monitor : monitors) monitor.dpi = dpi;
        user.display.SetMonitors(monitors);
        user.Run();
        for (const int step : {60, -40}) {
            const CPoint edge = user.At({-2, 12});
            const int width = user.RectOf().Width();
            user.display.PressKey(VK_MENU);
            user.display.MovePointer(edge);
            user.display.PressButton();
            // Queued so that the movement and the release arrive while Run is working, also if the
            // press starts a loop that does not return before the button is up.
            user.display.QueueStep([&] {
                user.display.MovePointer(edge + CSize(step, 0));
                user.display.ReleaseButton();
            });
            user.Run();
            user.display.ReleaseKey(VK_MENU);
            user.Run();
            // The width has to follow the pointer in screen pixels at both scales. From 100 with a
            // step of 60, results from 157 to 163 pass.
            if (std::abs(user.RectOf().Width() - width - step) > 3)
                Fault(user, std::to_string(width) + " became " + std::to_string(user.RectOf().Width()) +
                                " by " + std::to_string(step));
        }
        user.display.SetMonitors(former);
    }
}

TEST(ContractRows, TabPassesTheButtonBelowTheCells) {
    const Element combo{L"cellComboEx",
                        L"items='{Cells}' gridSize='(4,2)' cellSize='(24,16)' currentItem='{Cell*}' "
                        L"otherBtnText='More' onInvokeOtherBtn='{OnTold}'"};
    Stage user(combo, {});
    user.TabInto();
    // F4 opens the cells, the first Tab goes to the button below them and the second one on to the
    // next field. Passing the button must not press it, so the story stays empty.
    for (const int key : {VK_F4, VK_TAB, VK_TAB}) user.Key(key);
    EXPECT_EQ(user.TakeStory(), L"");
    CRect focus;
    GetWindowRect(GetFocus(), &focus);
    EXPECT_TRUE(user.RectOf(L"after").PtInRect(focus.CenterPoint()));
}

TEST_P(Contract, TheNextNumberReplacesTheOneBefore) {
    const bool isNumber = std::wstring_view(GetParam().attributes).find(L"{Number*}") != std::wstring::npos;
    if (!isNumber || !(GetParam().traits & Types)) return;
    for (const int key : {VK_RETURN, VK_UP}) {
        Stage user(GetParam(), {});
        user.TabInto();
        for (const int each : {static_cast<int>('7'), key, static_cast<int>('8')}) user.Key(each);
        user.Leave();
        const std::wstring story = user.TakeStory();
        // The 8 has to stand alone and is written as 800. If it were added to the 7 that Return
        // confirmed, the story would end with 7800.
        if (Told(story).writes.empty() || Told(story).writes.back() != L"800")
            Fault(user, TmsPlatform::ToUtf8(story));
    }
}

// Wherever it moves meanwhile. When it goes, what was typed goes with it.
TEST(ContractRows, ANameIsTypedForItsRow) {
    for (const Element& list : editedLists)
        for (const bool isRemoved : {false, true}) {
            Stage user(list, {.place = panel});
            BeginName(user, L"Su");
            const int top = GetFieldTop();
            // Takes the row out of the tree without telling anyone. AddFirstRow then clones the
            // tree and tells the listeners of both changes at once.
            if (isRemoved) user.source->rows.GetNode(L"itemData[@guid='b']").Prune();
            user.source->AddFirstRow();
            user.Run();
            if (!isRemoved) {
                EXPECT_GT(GetFieldTop(), top + 5) << list.type << " stays where another row is now";
                user.display.Type(L"n");
                user.Key(VK_RETURN);
            }
            // The name is complete if the row has only moved, and nothing may be written when the
            // row no longer exists.
            EXPECT_EQ(user.TakeStory(), isRemoved ? L"" : L"Text=Sun ") << list.type;
            EXPECT_FALSE(user.uiMgr.IsFrameOpen(L"editor", nullptr)) << list.type;
        }
}

TEST(ContractRows, ReturnIsDoneWithAnEditor) {
    for (const Element& list : std::span(editedLists).first(3)) {
        Stage user(list, {.place = panel});
        // This editor has no doesKillFocusCommit, so Return itself has to write the text and close
        // the field.
        user.source->editor = Parse(L"<editorData editor='editor'/>");
        user.source->UpdateListeners(L"Editor");
        BeginName(user, L"Sun");
        EXPECT_GE(user.RectOf(L"name").Height(), 18) << list.type << " hides what one types";
        user.Key(VK_RETURN);
        EXPECT_EQ(user.TakeStory(), L"Text=Sun ") << list.type;
        EXPECT_FALSE(user.uiMgr.IsFrameOpen(L"editor", nullptr)) << list.type;
        CRect focus;
        GetWindowRect(GetFocus(), &focus);
        EXPECT_TRUE(user.RectOf().PtInRect(focus.CenterPoint())) << list.type << " has not the keyboard";

        user.source->editor = Parse(L"<editorData editor='editor' position='below'/>");  // below no spot
        user.source->UpdateListeners(L"Editor");
        BeginName(user, L"Sun");
        EXPECT_TRUE(user.RectOf().PtInRect(user.RectOf(L"name").CenterPoint())) << list.type;
    }
}

TEST(ContractRows, ShortcutsFindWhatIsTypedIntoACell) {
    for (const Element& list : std::span(editedLists).first(3))
        for (const wchar_t* const editor : {L"editor", L"name"}) {  // a dialog, and an item alone
            Stage user(list, {.place = panel, .shortcuts = L"^s"});
            user.source->editor = Parse(Str::Format(L"<editorData editor='%s'/>", editor).c_str());
            user.source->UpdateListeners(L"Editor");
            BeginName(user, L"Sun");
            user.Key('S', {VK_CONTROL});
            // The text has to be written first, so that the shortcut finds "Sun" as the last
            // value.
            EXPECT_EQ(user.TakeStory(), L"Text=Sun shortcut(Sun) ") << list.type;
        }
}

// What a button there has no use for is not meant for the document, and after a click one goes on typing.
TEST(ContractRows, WhoEditsACellGoesOnThere) {
    for (const Element& list : std::span(editedLists).first(3)) {
        Stage user(list, {.place = panel, .shortcuts = L"VK_DELETE"});
        user.source->editor = Parse(L"<editorData editor='shortcut'/>");
        user.source->UpdateListeners(L"Editor");
        BeginName(user, L"");
        // Delete is a shortcut of the program and the button in the cell does not use it. It still
        // must not run the command, as the user is working in the cell.
        user.Key(VK_DELETE);
        EXPECT_EQ(user.TakeStory(), L"") << list.type;
        user.Click(user.RectOf(L"shortcut").CenterPoint());
        EXPECT_NE(user.TakeStory(), L"") << list.type;
        EXPECT_TRUE(user.uiMgr.IsFrameOpen(L"shortcut_dialog", nullptr)) << list.type;
    }
}

// Tab leads on to the next cell, which waits until the question about this one is answered.
TEST(ContractRows, AQuestionAboutACellComesFirst) {
    const Element lists[] = {
        {L"listBox", L"items='{Rows}' minHeight='90' editors='{Editor}' currentSelection='{Row}'"},
        {L"listBoxEx",
         L"items='{Rows}' headerItems='{Columns}' headersVisible='0' minHeight='90' editors='{Editor}' "
         L"currentSelection='{Row}'"},
        {L"contentListBox",
         L"navigableItemMode='composite' items='{Rows}' virtualSize='{RowCount}' "
         L"virtualIndexToItem='{RowDelegate}' minHeight='90' iconSize='24' editors='{Editor}' "
         L"itemToEdit='{Whole}'"},
    };
    for (const Element& list : lists) {
        Stage user(list, {.place = panel});
        BeginName(user, L"Sun");
        // The content list opens no field on F2. Its row to edit is bound to Whole, so the source
        // sets it here, and the name is typed afterwards.
        if (!user.uiMgr.IsFrameOpen(L"editor", nullptr)) {  // its source says what is edited
            user.source->whole = 1;
            user.source->UpdateListeners(L"Whole");
            user.Run();
            user.Type(L"Sun");
        }
        bool hasKeys = false;
        user.source->onTold = [&] {
            user.source->onTold = {};
            // Runs while the question is shown and notes whether it is the active window. Then
            // Escape closes it, and Tab can finish its way to the next cell.
            user.display.QueueStep([&] {
                WDialog* const question = user.uiMgr.GetDialog(L"question", user.manager.GetDataContext());
                hasKeys = question && question->GetVisual()->GetWindow() == CWnd::GetActiveWindow();
                user.display.Key(VK_ESCAPE);
            });
            user.uiMgr.ShowDialog(L"question", user.manager.GetDataContext());
        };
        user.Key(VK_TAB);
        EXPECT_TRUE(hasKeys) << list.type;
        EXPECT_TRUE(user.uiMgr.IsFrameOpen(L"editor", nullptr)) << list.type << " does not go on";
        if (std::wstring_view(list.attributes).find(L"currentSelection") == std::wstring_view::npos) continue;
        // currentSelection is bound to Row, and Tab has led from b to c. The source has to hold c
        // by then.
        EXPECT_EQ(user.source->row.GetNode(L"descendant-or-self::itemData").Attribute(L"@guid").GetString(),
                  L"c")
            << list.type << " writes to the row before";
    }
}

TEST_P(Contract, WakesUpWithTheValueOfTheSource) {
    for (const wchar_t* const more : {L"enable='{Awake}'", L"visible='{Awake}'"}) {
        std::vector<SkColor> expected;
        std::wstring expectedStory;
        {
            // The reference is an element that was awake all the time. The other one starts
            // disabled or hidden and has to look and behave the same once it is awake.
            Stage plain(GetParam(), {panel});
            plain.Click(plain.At({8, 8}, L"before"));
            expected = plain.TakePicture();
            plain.Choose(true);
            expectedStory = plain.TakeStory();
        }

        Stage user(GetParam(), {panel, L"Immediate", more});
        // The first letter tells visible from enable. A hidden element takes no height.
        if (*more == L'v' && user.RectOf().Height() > 0) Fault(user, "does not begin hidden");
        user.SetAwake(1);
        user.Click(user.At({8, 8}, L"before"));
        if (const std::wstring story = user.TakeStory(); !story.empty())
            Fault(user, "wrote " + TmsPlatform::ToUtf8(story));
        const auto picture = user.TakePicture();  // one that comes later may get less room
        if (picture.size() == expected.size() && !LooksAlike(picture, expected))
            Fault(user, TmsPlatform::ToUtf8(more) + " looks different");
        user.Choose(true);
        if (const std::wstring story = user.TakeStory(); story != expectedStory)
            Fault(user, TmsPlatform::ToUtf8(more) + " " + TmsPlatform::ToUtf8(story) + "in place of " +
                            TmsPlatform::ToUtf8(expectedStory));
    }
}

// Each of the ways, and from each write and each event. The address checker sees what is used afterwards.
TEST_P(Contract, WindowsMayCloseFromInside) {
    const auto work = [&](const Options& options, int call, void (*close)(Stage&)) {
        for (const bool byMouse : {true, false}) {
            if (!byMouse && !GetParam().keys) continue;
            Stage user(GetParam(), options);
            int left = call;
            user.source->onTold = [&] {
                // Closes at the entry with the given number. Later entries bring the counter below
                // zero, so the closing happens once.
                if (!--left) close(user);
            };
            user.Choose(byMouse);
            // The windows may be gone here. The remaining keys and clicks make sure that nothing
            // still refers to them.
            user.Key(VK_RETURN);
            user.Leave();
        }
    };
    constexpr void (*closeAll)(Stage&) = [](Stage& user) { user.uiMgr.CloseAllFrames(); };
    // The plus signs turn the lambdas into plain function pointers, so all entries of the list
    // have the same type.
    for (const auto close : {
             closeAll,
             +[](Stage& user) { user.uiMgr.HideOrDestroyFrame(dialog, user.manager.GetDataContext()); },
             +[](Stage& user) { user.uiMgr.DestroyFrame(dialog, user.manager.GetDataContext()); },
             +[](Stage& user) { user.uiMgr.CloseDialog(dialog, 1, user.manager.GetDataContext()); },
         })
        work({dialog, L"OnLostFocus"}, 1, close);
    work({dialog, L"OnLostFocus"}, 2, closeAll);
    for (const Options& options : Tries({L"Immediate"})) work(options, 1, closeAll);
}

TEST_P(Contract, DrawingsGetTheKeyboardBack) {
    if (GetParam().traits & Fills) return;
    Stage user(GetParam(), {bar});
    user.Choose(true);
    if (GetParam().traits & Types) user.Key(VK_RETURN);
    // A list keeps the keyboard after a click, so that the arrows go on from there. The others
    // have to give it back.
    if (!(GetParam().traits & Lists) && GetFocus() != user.document) Fault(user, "after the mouse");
    if (!GetParam().keys) return;
    user.Choose(false);
    // The first Escape may close a list or drop what was typed, and the second then leaves the
    // element.
    user.Key(VK_ESCAPE);
    user.Key(VK_ESCAPE);
    if (GetFocus() != user.document) Fault(user, "after Escape");
}

// Whose is a key, the control's or the program's? All of these are shortcuts here, too.
TEST(ContractKeys, WhatAControlUsesIsItsOwn) {
    // Each key is given twice, as a name for the table of shortcuts and as a code for Key. The
    // order here is also the order of the names in the expected texts.
    constexpr std::pair<const wchar_t*, int> keys[] = {{L"^z", 'Z'},
                                                       {L"VK_DOWN", VK_DOWN},
                                                       {L"VK_HOME", VK_HOME},
                                                       {L"VK_SPACE", VK_SPACE},
                                                       {L"w", 'W'},
                                                       {L"^a", 'A'},
                                                       {L"^c", 'C'},
                                                       {L"VK_F2", VK_F2},
                                                       {L"VK_F4", VK_F4},
                                                       {L"VK_DELETE", VK_DELETE},
                                                       {L"VK_INSERT", VK_INSERT},
                                                       {L"VK_F5", VK_F5},
                                                       {L"^s", 'S'}};
    // All thirteen keys become shortcuts at once. Whatever the control does not use should
    // therefore appear as "shortcut(" in the story.
    std::wstring all;
    for (const auto& [name, key] : keys) all += name + std::wstring(L" ");
    const std::wstring moving = L"VK_DOWN VK_HOME ", rows = moving + L"VK_SPACE w ";
    // While something is typed Ctrl+Z belongs to the field as well, so it is added in front, where
    // the table has it.
    const std::wstring text = rows + L"^a ^c VK_F2 VK_F4 VK_DELETE ", typed = L"^z " + text,
                       date = L"VK_DOWN VK_SPACE w ^a VK_F2 VK_F4 VK_DELETE ";
    const Hand rests = [](Stage&) {}, types = [](Stage&user) { user.Key('7'); }, opens = Keys<VK_F4>;
    constexpr const wchar_t* bound = L"onDeleteItem='{OnTold}'";
    const struct {
        std::vector<const wchar_t*> types;
        Hand begin;
        std::wstring own;
        const wchar_t* more = L"";
    } cases[] = {
        {{L"editBox", L"spinner", L"popupSlider", L"popupSliderEx", L"comboBox.editable"}, rests, text},
        {{L"editBox"}, rests, moving + L"^a ^c ", L"readOnly='1'"},
        {{L"editBox", L"spinner", L"comboBoxExEx.editable"}, types, typed},
        {{L"dateTime", L"dateTimeEx"}, rests, date},
        {{L"dateTime", L"dateTimeEx"}, types, typed},
        {{L"dateTime", L"dateTimeEx"}, opens, typed},
        {{L"listBox", L"listBoxEx", L"treeControl"}, rests, rows},
        {{L"listBox", L"listBoxEx", L"treeControl"}, rests, rows + L"VK_DELETE ", bound},
        {{L"comboBox", L"comboBoxEx", L"comboBoxExEx"}, rests, rows + L"VK_F4 "},
        {{L"cellCombo", L"cellComboEx"}, rests, L"VK_DOWN VK_SPACE VK_F4 "},
        {{L"comboBox", L"comboBoxEx", L"comboBoxExEx", L"cellCombo", L"cellComboEx"}, opens, all},
        {{L"slider.bare", L"gridPicker", L"gridPickerEx"}, rests, moving},
    };
    for (const auto& [types, begin, own, more] : cases)
        for (const std::wstring_view type : types) {
            // The name has to be a row of elements, points included, because the result is used
            // without a test for the end.
            const Element& element = *std::ranges::find(elements, type, &Element::type);
            Stage user(element, {.place = panel, .more = more, .shortcuts = all.c_str()});
            std::wstring used;
            for (const auto& [name, key] : keys) {
                user.TabInto();
                begin(user);
                user.TakeStory();
                name[0] == L'^' ? user.Key(key, {VK_CONTROL}) : user.Key(key);
                if (user.TakeStory().find(L"shortcut") == std::wstring::npos)
                    used += name + std::wstring(L" ");
                for (int i = 0; i < 2; ++i) user.Key(VK_ESCAPE);
            }
            EXPECT_EQ(used, own) << TmsPlatform::ToUtf8(type);
        }
}

TEST(ContractSliders, TheWheelTurnsASliderOnlyOverIt) {
    for (const wchar_t* const type : {L"popupSlider", L"popupSliderEx"})
        for (const auto& [place, answer] : {std::pair(CPoint(20, 60), L""), {{20, 30}, L"Number=4100 "}}) {
            Stage user({type, L"value='{Number*}'"}, {.place = panel});
            user.TabInto();
            user.Key(VK_F4);
            user.display.MovePointer(user.At(place));
            user.display.TurnWheel(1);
            user.Run();
            EXPECT_EQ(user.TakeStory(), answer) << type << " " << place.y;
        }
}

TEST(ContractSliders, ADragGivesTheKeyboardBackHoweverItEnds) {
    const Element slider{L"slider", L"value='{Number*}'"};
    // The press ends by a release, by Escape or because the capture is taken away. In each case
    // the drawing has to get the keyboard back.
    const Hand ends[] = {[](Stage& user) { user.display.ReleaseButton(); },
                         [](Stage& user) { user.display.Key(VK_ESCAPE); },
                         [](Stage&) { ::ReleaseCapture(); }};  // as another window does that opens meanwhile
    for (const Hand& end : ends) {
        Stage user(slider, {panel});
        user.display.MovePointer(user.At({30, 10}));
        user.display.PressButton();
        user.Run();
        EXPECT_NE(GetFocus(), user.document);
        end(user);
        user.Run();
        EXPECT_EQ(GetFocus(), user.document) << &end - ends;
    }
}

// A program may show the marked cell at once.
TEST(ContractCombos, APreviewedCellCanBeChosen) {
    // currentPreview and currentItem are bound to the same Cell. The preview writes the marked
    // cell, so at the moment of the choice the source already holds it, and a combo that looks for
    // a difference would not report the choice.
    const Element combo{L"cellCombo",
                        L"items='{Cells}' gridSize='(4,2)' currentItem='{Cell*}' "
                        L"currentPreview='{Cell}' onApply='{OnTold}'"};
    for (const int key : {VK_RETURN, VK_TAB, VK_F4}) {
        Stage user(combo, {panel});
        user.TabInto();
        Keys<VK_F4, VK_RIGHT>(user);
        user.Run(100);
        EXPECT_EQ(Told(user.TakeStory()).writes.size(), 1u) << "the preview";
        user.Key(key);
        EXPECT_EQ(Told(user.TakeStory()).events.size(), 1u) << key;
    }
}

// Closing the program is no Cancel.
TEST(ContractCombos, TheCloseButtonOfTheMainFrameTakesTheMarkedRow) {
    for (const std::wstring_view type : {L"comboBox", L"cellCombo"}) {
        Stage user(*std::ranges::find(elements, type, &Element::type), {panel});
        user.Choose(false);
        user.display.MovePointer(user.GetCross());
        // The button is pressed and not released, so the main frame is still there when the story
        // is read.
        user.display.PressButton();
        user.Run();
        EXPECT_EQ(Told(user.TakeStory()).writes.size(), 1u) << TmsPlatform::ToUtf8(type);
    }
}

// With keys, each step is a change of its own.
TEST(ContractSliders, AnOpenOneEndsLikeATypedNumber) {
    for (const wchar_t* const type : {L"popupSlider", L"popupSliderEx"})
        for (const wchar_t* const place : {panel, dialog})
            for (const int key : {VK_RETURN, VK_ESCAPE}) {
                const Element slider{type, L"value='{Number*}'"};
                Stage user(slider, {.place = place, .update = L"OnCommit"});
                user.TabInto();
                for (const int step : {VK_F4, VK_DOWN, key}) user.Key(step);
                // Down goes from 40 to 39, which Return writes as 3900. With Escape the step is
                // dropped, and leaving the element afterwards writes nothing in either case.
                EXPECT_EQ(user.TakeStory(), key == VK_RETURN ? L"Number=3900 " : L"") << type << place;
                user.Leave();
                EXPECT_EQ(user.TakeStory(), L"") << type << place;
            }
}

TEST(ContractNumbers, TheirEndIsToldOnce) {
    for (const wchar_t* const event : {L"trackingEnded", L"trackingCancelled"})
        for (const wchar_t* const place : {panel, dialog}) {
            // The element keeps a pointer into this text, so the string has to live as long as the
            // spinner.
            const std::wstring attributes = L"value='{Number*}' " + std::wstring(event) + L"='{OnTold}'";
            const Element spinner{L"spinner", attributes.c_str()};
            Stage user(spinner, {place, L"OnLostFocus"});
            user.TabInto();
            user.Type(L"7");
            const bool isEnded = event == std::wstring_view(L"trackingEnded");
            user.Key(isEnded ? VK_TAB : VK_ESCAPE);
            // An end writes the number and then tells of it. A cancelled entry writes nothing, so
            // current is still empty and the event reads "told() ".
            EXPECT_EQ(user.TakeStory(), isEnded ? L"Number=700 told(700) " : L"told() ") << event << place;
        }
}

// A drawing may follow it.
TEST(ContractNumbers, EscapeTakesBackWhatAHeldArrowHasShown) {
    const Element numbers[] = {{L"spinner", L"value='{Number*}' trackingPos='{Second}'"},
                               {L"stackedSpinCtrl", L"topValue='{Number*}' topTrackingPos='{Second}'"},
                               {L"popupSlider", L"value='{Number*}' trackingPos='{Second}'"},
                               {L"popupSliderEx", L"value='{Number*}' trackingPos='{Second}'"}};
    for (const Element& number : numbers) {
        Stage user(number, {panel, L"OnLostFocus"});
        user.display.MovePointer(user.At({-8, 6}));
        user.display.PressButton();
        user.Run(1500);
        // The arrow has been held long enough for more than one step, seen in the tracking
        // position while the button is down.
        EXPECT_GT(user.source->second, 41) << number.type;
        user.Key(VK_ESCAPE);
        user.display.ReleaseButton();
        user.Run();
        // Second began at 25 but follows the number here. After Escape it shows 40, the value that
        // the number had before the arrow was pressed.
        EXPECT_EQ(user.source->second, 40) << number.type;
        EXPECT_EQ(user.source->number, 40) << number.type;
    }
}

TEST(ContractDates, WordsEndLikeDigits) {
    for (const wchar_t* const type : {L"dateTime", L"dateTimeEx"})
        for (const wchar_t* const place : {panel, dialog, bar})
            for (const int key : {VK_RETURN, VK_F4}) {
                std::wstring stories[2];
                for (const bool inWords : {false, true}) {
                    Stage user({type, L"editable='1' curSel='{Date*}'"}, {place, L"OnCommit"});
                    user.Click(user.At({12, 10}));
                    // Both texts mean the sixth of May 2025, once as words and once as month, day
                    // and year.
                    user.display.Type(inWords ? L"May 6 2025" : L"5/6/2025");
                    const int closed = CountWindows();
                    user.Key(key);
                    // Puts the writes, a calendar that has opened and the way of the focus into
                    // one text, so words and digits are compared in all three.
                    stories[inWords] = user.TakeStory() + (CountWindows() > closed ? L"opens " : L"") +
                                       (GetFocus() == user.document ? L"leaves" : L"");
                }
                EXPECT_NE(stories[0], L"") << type << place << key;
                EXPECT_EQ(stories[1], stories[0]) << type << place << key;
            }
}

TEST(ContractDates, TheDayFromBeforeTheNewsCanBeChosen) {
    for (const wchar_t* const type : {L"dateTime", L"dateTimeEx"}) {
        const Element date{type, L"curSel='{Date*}'"};
        Stage user(date, {panel});
        Open(user);
        user.source->date = ATL::COleDateTime(2025, 3, 30, 12, 30, 0);
        user.source->UpdateListeners(L"Date");
        user.Run();
        // Right and Left lead back to the day that was marked before the news. It now differs from
        // the date of the source and has to be written.
        Keys<VK_RIGHT, VK_LEFT, VK_RETURN>(user);
        EXPECT_NE(user.TakeStory(), L"") << type;
    }
}

TEST(ContractDates, AChosenDayGivesTheKeyboardBack) {
    for (const wchar_t* const type : {L"dateTime", L"dateTimeEx"})
        for (const wchar_t* const place : {panel, dialog, bar})
            for (const Hand choose : {Keys<VK_DOWN, VK_RETURN>, Keys<VK_DOWN, VK_UP, VK_RETURN>}) {
                const Element date{type, L"curSel='{Date*}'"};
                Stage user(date, {place});
                Open(user);
                choose(user);
                EXPECT_EQ(GetFocus() == user.document, place != dialog) << type << place;
            }
}

TEST(ContractPairs, AStepForOneObjectReachesNoOther) {
    const Element pair{L"stackedSpinCtrl",
                       L"topValue='{Number*}' bottomValue='{Second}' topEnable='{Awake}'"};
    Stage user(pair, {panel, L"OnLostFocus"});
    user.SetAwake(1);
    user.TabInto();
    // The step waits for the loss of the focus. Then the field is disabled for its object, so the
    // step has no receiver left and is dropped.
    user.Key(VK_UP);
    user.SetAwake(0);
    user.Leave();
    EXPECT_EQ(user.TakeStory(), L"");
}

TEST(ContractPairs, DifferentValuesOfTheOtherFieldStay) {
    const Element pair{
        L"stackedSpinCtrl",
        L"topValue='{Number}' bottomValue='{Second}' bottomShowAmbiguous='1' onEnter='{OnTold}'"};
    Stage user(pair, {panel});
    user.TabInto();
    user.Type(L"7");
    user.Key(VK_RETURN);
    // The lower field stands for different values. Confirming the upper one must not write a value
    // for Second, so the story names Number alone.
    EXPECT_EQ(user.TakeStory(), L"Number=700 told(700) ");
}

TEST(ContractPairs, EscapeTakesBackOnlyTheFieldThatOneIsIn) {
    const Element pair{L"stackedSpinCtrl", L"topValue='{Number*}' bottomValue='{Second}'"};
    for (const wchar_t* const place : {panel, dialog})
        for (const wchar_t* const update : {L"OnLostFocus", L"OnCommit"}) {
            Stage user(pair, {place, update});
            user.TabInto();
            user.Type(L"57");
            user.Key(VK_TAB);
            user.Type(L"3");
            user.Key(VK_ESCAPE);
            // Tab has left the upper field and written 57 as 5700. Escape belongs to the lower one
            // and takes back its 3, without touching the upper.
            EXPECT_EQ(user.TakeStory(), L"Number=5700 ") << place << update;
        }
}

// By another program or a question, or while the program disables the field for a moment
TEST_P(Contract, TypingGoesOnAfterAnInterruption) {
    if (!(GetParam().traits & Types)) return;
    // The first entry does nothing and supplies the expected value, so it has to stay in front.
    constexpr std::pair<const char*, Hand> interruptions[] = {
        {"nothing", [](Stage&) {}},
        {"another program",
         [](Stage& user) {
             user.display.SwitchAway(), user.Run();
             user.display.SwitchBack(), user.Run();
         }},
        {"a question",
         [](Stage& user) {
             user.display.QueueStep([&] { user.display.Key(VK_ESCAPE); });
             user.uiMgr.ShowDialog(L"question", user.manager.GetDataContext());
             user.Run();
         }},
        {"disabled",
         [](Stage& user) {
             user.SetAwake(0);
             user.SetAwake(1);
         }},
    };
    const bool isCompleted = std::wstring_view(GetParam().attributes).starts_with(L"items='{Rows}'");
    const bool isDate = GetParam().traits & Parts;
    // The two parts make sense only together: "1." and "5" give 1.5, written as 150. A field that
    // selected its text again after the interruption would end with 5 alone.
    const wchar_t* const first = isCompleted ? L"Bi" : isDate ? L"5" : L"1.";
    const wchar_t* const second = isCompleted ? L"r" : isDate ? L"20" : L"5";
    for (const wchar_t* const place : {panel, dialog}) {
        std::wstring expected;
        for (const auto& [name, interrupt] : interruptions) {
            Stage user(GetParam(), {place, L"OnLostFocus", L"enable='{Awake}'"});
            user.SetAwake(1);
            user.TabInto();
            user.display.Type(first);
            user.Run();
            interrupt(user);
            if (isDate) user.Key(VK_RIGHT);  // where it has gone by itself
            user.display.Type(second);
            user.Leave();
            const std::wstring story = user.TakeStory();
            const Told told(story);
            const std::wstring last = told.writes.empty() ? L"" : told.writes.back();
            // The first interruption is recognised by its address, which works because the loop
            // takes references.
            if (&interrupt == &interruptions[0].second) expected = last;
            if (last != expected)
                Fault(user, std::string(name) + ": " + TmsPlatform::ToUtf8(last) + " in place of " +
                                TmsPlatform::ToUtf8(expected));
        }
    }
}

// Also when its list was open: that closes meanwhile.
TEST_P(Contract, AnotherProgramGivesTheKeyboardBack) {
    if (!(GetParam().traits & Types)) return;
    Stage user(GetParam(), {bar});
    user.TabInto();
    // Alt+Down opens the list where there is one. It closes while the other program is in front,
    // and the keyboard still has to return to the field.
    user.Key(VK_DOWN, {VK_MENU});
    user.display.SwitchAway(), user.Run();
    user.display.SwitchBack(), user.Run();
    if (GetFocus() == user.document) Fault(user, "the drawing has it");
}

// Its user has gone on meanwhile, perhaps to another object that has the same value.
TEST_P(Contract, WhatIsChosenForOneObjectReachesNoOther) {
    if (!GetParam().keys || !GetParam().Writes()) return;
    std::vector<SkColor> pictures[2];
    for (const bool chooses : {false, true}) {
        Stage user(GetParam(), {panel, L"OnLostFocus", L"enable='{Awake}'"});
        user.SetAwake(1);
        user.TabInto();
        if (chooses) GetParam().keys(user);
        // Something that is written at once cannot be taken back by disabling, so the test ends
        // here for such elements.
        if (!user.TakeStory().empty()) return;  // a click of a button is a whole choice
        // The choice is still pending when the element is disabled. After it wakes up, neither the
        // story nor the picture may show it, compared with a run without a choice.
        user.SetAwake(0);
        user.Leave();
        user.SetAwake(1);
        user.TabInto();
        user.Leave();
        pictures[chooses] = user.TakePicture();
        if (const std::wstring story = user.TakeStory(); !Told(story).writes.empty())
            Fault(user, "is written: " + TmsPlatform::ToUtf8(story));
    }
    if (!LooksAlike(pictures[0], pictures[1])) Fault(Options{panel}, "is still shown");
}

// Later it may be for something else.
TEST_P(Contract, WhatIsTypedIsWrittenWhenItsFieldGoes) {
    if (!(GetParam().traits & Types)) return;
    std::wstring expected;
    for (const wchar_t* const more : {L"", L"visible='{Awake}'", L"enable='{Awake}' visible='{Awake}'"}) {
        Stage user(GetParam(), {panel, L"OnLostFocus", more});
        user.SetAwake(1);
        user.TabInto();
        user.display.Type(L"7");
        *more ? user.SetAwake(0) : user.Leave();
        const std::wstring story = user.TakeStory();
        // The first round leaves the field in the usual way and gives the expected story. Hiding
        // the field, with or without disabling it, has to write the same.
        if (!*more) expected = story;
        if (story != expected)
            Fault(user, TmsPlatform::ToUtf8(more + (L" " + story) + L"in place of " + expected));
        // When the field returns, the text must not be written once more.
        user.SetAwake(1);
        if (const std::wstring later = user.TakeStory(); !later.empty())
            Fault(user, TmsPlatform::ToUtf8(L"later " + later));
    }
}

// And pop-ups. Else Escape would not reach them any more.
TEST_P(Contract, DialogsKeepTheKeyboard) {
    for (const wchar_t* const place : {dialog, popUp}) {
        Stage user(GetParam(), {place});
        const auto isOpen = [&] {
            // The pop-up belongs to no data context, while the dialog was shown with the one of
            // the manager. The wrong one would not find the frame.
            return user.uiMgr.IsFrameOpen(place, place == popUp ? nullptr : user.manager.GetDataContext());
        };
        user.Choose(true);
        if (GetParam().traits & Types) user.Key(VK_RETURN);
        // An element may have closed its pop-up by the choice, and then the drawing may have the
        // keyboard.
        if (GetFocus() == user.document && isOpen()) Fault(user, "after the mouse");
        for (int i = 0; i < 3; ++i)  // the first may belong to a list, or to what was typed
            user.Key(VK_ESCAPE);
        if (isOpen()) Fault(user, "Escape leaves it open");
    }
}

TEST_P(Contract, FocusIsSeen) {
    if (!GetParam().keys) return;
    for (const wchar_t* const place : {dialog, panel, bar})
        for (const bool dark : {false, true}) {
            // The colour scheme is shared by the whole program. It is chosen before the stage is
            // built and set back before the faults are noted, so the next test starts with the
            // light one.
            Glazier::Schemes().Select(dark);
            Stage user(GetParam(), {place});
            user.Click(user.At({8, 8}, L"before"));
            const auto plain = user.TakePicture();
            user.display.MovePointer(user.RectOf().CenterPoint());
            user.Run(100);
            const auto hot = user.TakePicture();
            // TabInto moves the pointer to the field before, so this picture shows the focus
            // without the effect of the pointer. It has to differ from the element at rest and
            // from the one under the pointer.
            user.TabInto();
            const auto focused = user.TakePicture();
            Glazier::Schemes().Select(false);
            if (LooksAlike(focused, plain)) Fault(user, "nothing shows it");
            if (LooksAlike(focused, hot)) Fault(user, "it looks as under the pointer");
        }
}
