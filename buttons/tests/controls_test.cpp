// Buttons that are defined in a document and bound to a data source.

#include <gtest/gtest.h>

#include "binding/DataContext.h"
#include "buttons/CustomImageButtonImpl.h"
#include "buttons/DynamicButton.h"
#include "buttons/IdentifierButton.h"
#include "buttons/MFCButtonImpl.h"
#include "buttons/RadioButton.h"
#include "buttons/WindowlessFlyoutButtonImpl.h"
#include "buttons/WindowlessLinkButtonImpl.h"
#include "items/Exception.h"
#include "items/ReadableCCmdUI.h"
#include "items/tests/fakes.h"
#include "platform/bindery/provider.h"
#include "platform/utils/any.h"
#include "platform/windows/keys.h"
#include "tests/support/framework-manager.h"
#include "uiconfig/IGlobalItemPropMgr.h"

using Str = TmsStringT<wchar_t>;

namespace {

// The data source behind the bound attributes. It records what reaches it: toolWrites counts each
// write to Tool, even of an equal value, and `commands` keeps the commands in order. Writing Tool,
// Grid or Icon notifies the listeners; writing Preview, Command or Number does not.
class ButtonTestDS : public DataSource<ButtonTestDS> {
public:
    void FillDataSourceMap() {
        // The registered names are what a binding gives as its Path.
        RegisterReadWriteProperty<&ButtonTestDS::GetTool, &ButtonTestDS::SetTool>(L"Tool");
        RegisterReadWriteProperty<&ButtonTestDS::GetPreview, &ButtonTestDS::SetPreview>(L"Preview");
        RegisterReadWriteProperty<&ButtonTestDS::GetGrid, &ButtonTestDS::SetGrid>(L"Grid");
        RegisterReadWriteProperty<&ButtonTestDS::GetCommand, &ButtonTestDS::SetCommand>(L"Command");
        RegisterReadWriteProperty<&ButtonTestDS::GetNumber, &ButtonTestDS::SetNumber>(L"Number");
        RegisterReadWriteProperty<&ButtonTestDS::GetIcon, &ButtonTestDS::SetIcon>(L"Icon");
        RegisterMethod<&ButtonTestDS::OnRun>(L"OnRun");
    }
    Str GetTool() { return tool; }
    void SetTool(const Str& value) {
        tool = value;
        ++toolWrites;
        UpdateListeners(L"Tool");
    }
    Str GetPreview() { return preview; }
    void SetPreview(const Str& value) { preview = value; }
    int GetGrid() { return grid; }
    void SetGrid(int value) {
        grid = value;
        UpdateListeners(L"Grid");
    }
    // Reads as 0 even after a write, so tests look at `commands`, which also shows a command that
    // was written twice.
    unsigned GetCommand() { return 0; }
    void SetCommand(const unsigned& value) { commands.push_back(value); }
    unsigned GetNumber() { return number; }
    void SetNumber(const unsigned& value) { number = value; }
    TmsUtils::Any GetIcon() { return icon; }
    void SetIcon(const TmsUtils::Any& request) {
        // The button writes a request that holds an identifier, and the source stores its answer
        // in place of the request. For "Star" it stores "Star" with "icon of Star", and the
        // listeners can then read that back.
        icon = ID_CString{request.Get<ID_CString>().identifier,
                          L"icon of " + request.Get<ID_CString>().identifier};
        UpdateListeners(L"Icon");
    }
    void OnRun() { ++runs; }

    Str tool, preview;
    int toolWrites = 0;
    int grid = 0;
    unsigned number = 0;
    std::vector<unsigned> commands;
    // Not an ID_CString at first, so an icon text in a test must come from a request through
    // SetIcon.
    TmsUtils::Any icon = 1;
    int runs = 0;
};
DataSourceFactory<ButtonTestDS> sourceFactory(L"buttonTest");

// TwoWay(L"Grid") gives
// "*Bind(DataSource=ButtonTestDS;Path=Grid;BindType=TwoWay;UpdateType=Immediate)". The text has no
// quotes, so it fits between the single quotes of an attribute.
Str TwoWay(const wchar_t* path, const wchar_t* update = L"Immediate") {
    return Str::Format(L"*Bind(DataSource=ButtonTestDS;Path=%s;BindType=TwoWay;UpdateType=%s)", path, update);
}

// Define registers item properties, and Place turns them into a live item. The order of the
// members matters: the context needs the manager, the source comes from the context, and the
// bundle needs the container. The items come last, so they are destroyed first, while all they may
// use still exists.
class ControlsTest : public testing::Test {
protected:
    // The manager is built before the context, so it can get the pointer only here.
    ControlsTest() { manager.context = &context; }

    // The attributes are pasted in unescaped, so they must already be valid XML.
    WCmnUI_GlobalItemProperties& Define(const wchar_t* guid, const Str& attributes) {
        WXmlDoc document;
        EXPECT_TRUE(document.LoadFromString(Str::Format(L"<itemData guid='%s' %s/>", guid, attributes)));
        context.GetGIPMgr()->AddItemProperties(
            guid, new WCmnUI_TempXmlGlobalItemProperties(&manager, &context, guid, document.GetRootNode()));
        return context.GetGIPMgr()->GetItemProperties(guid);
    }

    // Creates an item with these properties in `container`, and updates it.
    WCmnUI_UIItem_Button& Place(WCmnUI_GlobalItemProperties& properties) {
        // A cast to a reference throws if the factory creates another class, which fails the test
        // at once.
        auto& item =
            dynamic_cast<WCmnUI_UIItem_Button&>(properties.ControlFactory().CreateControl(properties, false));
        // Owned before CreateItem runs, so an exception there leaks nothing. Later calls may move
        // the pointers in the vector but not the items, so returned references stay valid.
        items.emplace_back(&item);
        item.SetItemBundle(&bundle);
        item.CreateItem(container);
        item.UpdateItem();
        return item;
    }
    WCmnUI_UIItem_Button& Place(const wchar_t* guid, const Str& attributes) {
        return Place(Define(guid, attributes));
    }

    FakeFrameworkManager manager;
    DataContext context{&manager, L"ButtonTest", L"buttonTest", nullptr};
    ButtonTestDS& source = dynamic_cast<ButtonTestDS&>(context.GetDataSourceReference(L"ButtonTestDS"));
    FakeContainer container;
    FakeBundle bundle{&container};
    std::vector<std::unique_ptr<WCmnUI_UIItem_Button>> items;
};

}  // namespace

// The last two cases differ only in flyoutBarRef, which turns a dialog button into a windowless
// flyout button.
TEST_F(ControlsTest, AppearanceChoosesTheImplementation) {
    const struct {
        const wchar_t* attributes;
        bool (*isExpected)(_ICmnUI_UIItem*);
    } cases[] = {
        {L"",
         [](auto* item) {
             return dynamic_cast<WWindowlessButtonImpl<WCmnUI_UIItem_Button>*>(item) != nullptr;
         }},
        {L"appearance='textLink'",
         [](auto* item) { return dynamic_cast<WWindowlessLinkButtonImpl*>(item) != nullptr; }},
        {L"appearance='customImage'",
         [](auto* item) { return dynamic_cast<WCustomImageButtonImpl*>(item) != nullptr; }},
        {L"appearance='dialog'", [](auto* item) { return dynamic_cast<WMFCButtonImpl*>(item) != nullptr; }},
        {L"appearance='dialog' flyoutBarRef='f'",
         [](auto* item) { return dynamic_cast<WWindowlessFlyoutButtonImpl*>(item) != nullptr; }},
    };
    int number = 0;
    for (const auto& [attributes, isExpected] : cases) {
        // Each case gets a GUID of its own, b1 to b5, so none can pick up the properties of
        // another.
        auto& properties =
            Define(Str::Format(L"b%d", ++number), Str::Format(L"type='button' %s", attributes));
        _ICmnUI_UIItem& item = properties.ControlFactory().CreateControl(properties, false);
        EXPECT_TRUE(isExpected(&item)) << attributes;
        // These items do not go through Place, so `items` does not own them.
        delete &item;
    }
    // An unknown appearance throws; it does not fall back to the button that a missing appearance
    // gives.
    auto& wrongCase = Define(L"wrong", L"type='button' appearance='Toolbar'");
    EXPECT_THROW(wrongCase.ControlFactory().CreateControl(wrongCase, false),
                 WCmnUI_ExceptionItemNotAvailable);
}

TEST_F(ControlsTest, ClickRunsTheBoundMethodWhileEnabled) {
    const Str event =
        L"type='button' onInvoke='*Bind(DataSource=ButtonTestDS;Path=OnRun;UpdateType=Immediate)'";
    // The space key must do the same as a click.
    Place(L"on", event).OnItemKeyDown(VK_SPACE, 1, 0);
    EXPECT_EQ(source.runs, 1);
    EXPECT_TRUE(container.commands.empty()) << "a bound button posts no command";

    Place(L"off", event + L" enable='0'").OnClick();
    EXPECT_EQ(source.runs, 1);
    // No item is created for these properties: InvokeControl must run the event from them alone,
    // which takes `runs` from 1 to 2.
    auto& properties = Define(L"unseen", event);
    EXPECT_TRUE(properties.ControlFactory().InvokeControl(properties));
    EXPECT_EQ(source.runs, 2);
}

TEST_F(ControlsTest, CheckButtonTogglesItsSetting) {
    // A value of 2 shows that a number other than 1 can count as checked. The click must then
    // write 0.
    source.grid = 2;
    WCmnUI_UIItem_Button& item = Place(L"grid", L"type='checkButton' check='" + TwoWay(L"Grid") + L"'");
    EXPECT_EQ(item.GetCheckState(), 1);
    item.OnClick();
    EXPECT_EQ(source.grid, 0);
    EXPECT_EQ(item.GetCheckState(), 0);

    WCmnUI_GlobalItemProperties& properties = context.GetGIPMgr()->GetItemProperties(L"grid");
    // Toggles through the properties, not the item: Grid goes from 0 to 1, and both the command
    // state and the updated item must show it.
    EXPECT_TRUE(properties.ControlFactory().InvokeControl(properties));
    WCmnUI_ReadableCCmdUI state;
    properties.ControlFactory().UpdateCommandUI(properties, state);
    EXPECT_EQ(state.check, 1);
    item.UpdateItem();
    EXPECT_EQ(item.GetCheckState(), 1);

    WCmnUI_UIItem_Button& free = Place(L"free", L"type='checkButton'");
    for (const int wanted : {1, 0, 1}) {
        free.OnClick();
        // The update must not reset a state that no binding holds.
        free.UpdateItem();
        EXPECT_EQ(free.GetCheckState(), wanted) << "an unbound button toggles as well";
    }
}

TEST_F(ControlsTest, OnlyOneButtonOfAGroupIsChecked) {
    // Both buttons share the bindings to Tool and Preview. The button whose identifier equals Tool
    // is the checked one, so choosing one unchecks the other.
    const Str group = L"type='groupedRadioButton' currentActiveOfGroup='" + TwoWay(L"Tool") +
                      L"' currentPreviewOfGroup='" + TwoWay(L"Preview") + L"'";
    WCmnUI_UIItem_Button& pen = Place(L"pen", group + L" identifier='Pen'");
    WCmnUI_UIItem_Button& brush = Place(L"brush", group);

    pen.OnClick();
    EXPECT_EQ(source.tool, L"Pen");
    brush.OnItemMouseEnter();
    EXPECT_EQ(source.preview, L"brush") << "without an identifier the GUID is used";
    brush.OnClick();
    EXPECT_EQ(source.tool, L"brush");
    // The click chose the previewed button, so the preview must be over.
    EXPECT_TRUE(source.preview.IsEmpty());
    pen.UpdateItem();
    EXPECT_EQ(pen.GetCheckState(), 0);
    EXPECT_EQ(brush.GetCheckState(), 1);

    // The value of Tool would be "brush" either way; only the count shows that a second click
    // writes nothing.
    const int writes = source.toolWrites;
    brush.OnClick();
    EXPECT_EQ(source.toolWrites, writes) << "the button is checked already";
}

// Whatever the update type, the new value must be in the source as soon as OnClick returns.
TEST_F(ControlsTest, ClicksAreWrittenAtOnceWithAnyUpdateType) {
    for (const wchar_t* update : {L"OnLostFocus", L"OnCommit", L"TimeDelayed"}) {
        SCOPED_TRACE(Str(update).c_str());
        // Each pass needs this reset. With Grid left at 1 the click would write 0, and with Tool
        // left at "Pen" the radio button would be checked already and write nothing.
        source.grid = 0;
        source.tool = L"brush";
        Place(Str(L"grid") + update, L"type='checkButton' check='" + TwoWay(L"Grid", update) + L"'")
            .OnClick();
        EXPECT_EQ(source.grid, 1);
        Place(Str(L"pen") + update, L"type='groupedRadioButton' identifier='Pen' currentActiveOfGroup='" +
                                        TwoWay(L"Tool", update) + L"'")
            .OnClick();
        EXPECT_EQ(source.tool, L"Pen");
    }
}

// Creating and updating the item must be enough to send the identifier to the source and bring the
// icon back, even with the update type OnCommit.
TEST_F(ControlsTest, IdentifierButtonGetsItsIconFromTheSource) {
    const Str bound = L"type='idButton' flyoutBarRef='f' identifier='Star' activeIdentifier='" +
                      TwoWay(L"Tool", L"OnCommit") + L"'";
    WCmnUI_UIItem_Button& item = Place(L"star", bound + L" idIcon='" + TwoWay(L"Icon", L"OnCommit") + L"'");
    Str icon;
    item.GetIcon(icon);
    EXPECT_EQ(icon, L"icon of Star");

    // Unlike a radio button, this one writes its identifier again although it is already active,
    // hence two writes.
    item.SetClickPosition({});
    item.SetClickPosition({});
    EXPECT_EQ(source.tool, L"Star");
    EXPECT_EQ(source.toolWrites, 2) << "each press is written";
    EXPECT_NO_THROW(Place(L"plain", bound)) << "the icon need not be bound";
}

TEST_F(ControlsTest, DynamicButtonsInvokeTheCommandOfTheirCategory) {
    // The category holds the bindings, and the entry only names it. A click on the entry must
    // therefore write the entry's command ID, 7, to the category's Command and Number.
    Define(L"category", L"type='placeHolder' invokedCmd='" + TwoWay(L"Command", L"TimeDelayed") +
                            L"' identify='" + TwoWay(L"Number") + L"' check='" + TwoWay(L"Grid") + L"'");
    WCmnUI_GlobalItemProperties& properties = Define(L"entry", L"");
    properties.SetCommandId(7);
    WDynamicButtonFactory::SetupItemProperties(L"entry", &context,
                                               {.caption = L"Seven", .category = L"category"});
    WCmnUI_UIItem_Button& item = Place(properties);
    item.OnClick();
    // The second click writes an equal value, which must not be dropped.
    item.OnClick();
    EXPECT_EQ(source.commands, (std::vector<unsigned>{7, 7}));
    EXPECT_EQ(source.number, 7u);

    Define(L"lost", L"");
    // Empty settings are refused during setup, with a string as the exception.
    EXPECT_THROW(WDynamicButtonFactory::SetupItemProperties(L"lost", &context, {}), Str);
    // A bind expression as the category passes setup and fails only when the item is placed.
    WDynamicButtonFactory::SetupItemProperties(L"lost", &context,
                                               {.caption = L"Lost", .category = L"*Bind(x)"});
    EXPECT_THROW(Place(context.GetGIPMgr()->GetItemProperties(L"lost")), WCmnUI_Exception);
}
