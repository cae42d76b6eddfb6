// Uses each type of control on a toolbar and in a dialog.

#include <gtest/gtest.h>

#include "core/PlatformCreators.h"
#include "platform/elements.h"
#include "platform/kernel/text.h"
#include "tests/support/window.h"

namespace {

// All controls but dynamicButton, dynamicMenu and wpfhost, which have their own tests.
constexpr const wchar_t* elementNames[] = {
    L"anchors",          L"browser",
    L"browserEx",        L"button",
    L"buttonFlyoutPair", L"cellCombo",
    L"cellComboEx",      L"checkButton",
    L"comboBox",         L"comboBoxEx",
    L"comboBoxExEx",     L"comboBoxOrCellComboBox",
    L"contentListBox",   L"customControlHost",
    L"dateTime",         L"dateTimeEx",
    L"dropDownDlgBtn",   L"editBox",
    L"flyout",           L"gridPicker",
    L"gridPickerEx",     L"groupButtonBegin",
    L"groupButtonEnd",   L"groupedRadioButton",
    L"idButton",         L"image",
    L"imageSlider",      L"listBox",
    L"listBoxEx",        L"listBoxOrcontentListBox",
    L"markers",          L"oldMarkers",
    L"paletteGrid",      L"paletteGridEx",
    L"placeHolder",      L"popupSlider",
    L"popupSliderEx",    L"progress",
    L"scrollbar",        L"separator",
    L"slider",           L"spacer",
    L"spinner",          L"stackedSpinCtrl",
    L"staticImage",      L"statusText",
    L"toolFlyout",       L"toolTray",
    L"treeControl",      L"variableItemListBox",
    L"visitorButton",    L"wrappingGrid",
};

// Shows the element between two buttons.
class ElementWindow : public WindowTest {
public:
    // The attributes are pasted into the tag as they are. They must not repeat one that is already
    // there, such as type or guid, because XML allows each only once. Every element refers to the
    // menu, so that those which open a flyout have one to show.
    ElementWindow(const wchar_t* element, const wchar_t* attributes)
        : WindowTest(Str::Format(LR"xml(
<itemData guid="before" userCaption="Before" type="button"/>
<itemData guid="element" userCaption="Element" type="%s" flyoutBarRef="menu" %s/>
<itemData guid="after" userCaption="After" type="button"/>)xml",
                                 element, attributes)
                         .c_str(),
                     LR"xml(
<commandBarData guid="bar" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="before"/>
  <item guidRef="element"/><item guidRef="after"/></toolbar></commandBarData>
<commandBarData guid="menu" type="menu"><menu><item guidRef="before"/></menu></commandBarData>)xml") {
        // The base class takes only items and bars, so the dialog with the same three items is
        // added to the loaded configuration here.
        const WXmlNode panel = manager.GetFrameWorkMgrPriv()
                                   ->GetAppUIConfig()
                                   .GetDoc()
                                   .GetRootNode()
                                   .GetNode(L"dialogs")
                                   .EnsureDescendantExists(L"dialog[@guid='panel']/container[@guid='box']");
        // A modeless dialog lets the test go on while it is open.
        panel.GetParent().Attribute(L"@modeless").SetString(L"true");
        for (const wchar_t* item : {L"before", L"element", L"after"})
            panel.CreateChild(L"item").Attribute(L"@guidRef").SetString(item);
    }
    // Scheme and scale outlast the window, so they are set back for the next element. This also
    // happens when Use gives up early.
    ~ElementWindow() override {
        Glazier::Schemes().Select(false);
        SetDpi(96);
    }

    // Takes the element through mouse, keyboard, wheel, a new scale, the dark scheme and being
    // disabled. Little is checked on the way: the point is that the program gets through it with
    // the element and its neighbour in place.
    void Use(const wchar_t* dialog, const wchar_t* container) {
        // Shows the dialog, lets the program handle its messages and tells whether the element is
        // there. It is called again after the keys.
        const auto show = [&] {
            uiMgr.ShowDialog(dialog, manager.GetDataContext());
            Run();
            return Get(L"element", container) != nullptr;
        };
        ASSERT_TRUE(show());
        CRect place;
        Framework::Internal::WUIDriver().GetItemScreenRect(container, L"element", place);
        Click(place.CenterPoint());
        // The click may have opened something, so the keys go to whatever has the focus by then.
        // Escape comes late, after the keys that move, type and select.
        for (const int key :
             {VK_DOWN, VK_RIGHT, VK_HOME, static_cast<int>('5'), VK_SPACE, VK_ESCAPE, VK_TAB}) {
            display.Key(key);
            Run();
        }
        display.TurnWheel(-1);
        Run(1000);

        ASSERT_TRUE(show()) << "Escape may have closed it";
        // Twice the usual 96, so the element has to adapt while it is shown.
        SetDpi(192);
        Glazier::Schemes().Select(true);
        // Looks the element up again instead of keeping a pointer, since showing the dialog anew
        // may have replaced it.
        Get(L"element", container)->EnableItem(false);
        Run();
        EXPECT_TRUE(Get(L"after", container)->IsItemVisible()) << "the button after it has to stay visible";
    }

private:
    // GoogleTest leaves this pure virtual. The empty body allows UseAll to create the window as an
    // ordinary object, once for each element and place.
    void TestBody() override {}
    void SetDpi(int dpi) {
        std::vector<DisplayMonitor> monitors = display.GetMonitors();
        for (DisplayMonitor& monitor : monitors) monitor.dpi = dpi;
        display.SetMonitors(monitors);
        Run();
    }
};

class ElementsTest : public testing::Test {
protected:
    ElementsTest() {  // sets the creator of list boxes, as an application does at its start
        create = [](auto&&... arguments) {
            return Framework::UI::ElementCreation::CreatePlatformListBoxControl(arguments...);
        };
    }
    ~ElementsTest() override { create = former; }

    static void UseAll(const wchar_t* attributes) {
        for (const wchar_t* element : elementNames) {
            // Adds the name of the element to each failure below, which would otherwise not tell
            // which one it was.
            SCOPED_TRACE(TmsPlatform::ToUtf8(element));
            // The window is a temporary that is gone at the end of the statement, so the dialog on
            // the next line starts with a new one. A failed ASSERT leaves only this call of Use,
            // and the loop goes on.
            ElementWindow(element, attributes).Use(L"window", L"bar");
            ElementWindow(element, attributes).Use(L"panel", L"panel");
        }
    }

private:
    // A reference to the global creator, so assigning to it changes what the whole program uses.
    decltype(Framework::UI::Experimental::PlatformElementCreators::listBoxControl)& create =
        Framework::UI::Experimental::GetPlatformElementCreators().listBoxControl;
    // Must stay below create, from which it is initialized. Both are set before the body of the
    // constructor runs, so this holds the earlier creator for the destructor to restore.
    const std::remove_reference_t<decltype(create)> former = create;
};

}  // namespace

TEST_F(ElementsTest, EachCanBeUsed) { UseAll(L""); }

// Every control gets the same wrong values, whether it knows the attribute or not: names that
// don't exist, texts instead of numbers, negative sizes, a range from 9 down to -9 and bindings to
// a data source that isn't there. It still has to go through all of Use.
TEST_F(ElementsTest, WrongValuesDoNoHarm) {
    UseAll(
        LR"xml(value="none" items="none" range="x" rangeMin="9" rangeMax="-9" length="-5" columns="0" rows="0"
cellSize="0" iconSize="-1" curSel="none" image="guid://none" selection="none" height="x" width="x"
caption="*Bind(DataSource=Nobody;Path=Caption)" toolTip="*Bind(DataSource=Nobody;Path=Tip)")xml");
}
