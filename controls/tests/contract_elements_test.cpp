// Runs the tests named "Contract" for every element of the table, and checks that the table is complete.

#include "controls/tests/contract_elements.h"
#include "core/ControlTypeRegistrar.h"

INSTANTIATE_TEST_SUITE_P(, Contract, testing::ValuesIn(elements), [](const auto& info) {
    std::string name = TmsPlatform::ToUtf8(info.param.type);
    std::ranges::replace(name, '.', '_');
    return name;
});

// Types that need no row in the table
constexpr const wchar_t* typesWithoutRow[] = {
    // Other names of types in the table
    L"listBoxOrcontentListBox", L"comboBoxOrCellComboBox",
    // Types in which the user can neither type nor select anything
    L"statusText", L"progress", L"separator", L"spacer", L"groupButtonBegin", L"groupButtonEnd", L"image",
    L"staticImage",
    // Containers
    L"", L"container", L"gridContainer", L"splitContainer", L"dockHost", L"viewHost", L"viewTemplate",
    L"dockerData", L"toolbar", L"menubar", L"menu", L"toolTray", L"placeHolder",
    // Types whose content handles the input
    L"browser", L"browserEx", L"customControlHost", L"wpfhost",
    // Buttons and menus, most of which are tested in buttons/tests
    L"dropDownDlgBtn", L"flyout", L"toolFlyout", L"dynamicButton", L"dynamicMenu", L"idButton",
    L"visitorButton"};

TEST(ContractTable, HasARowForEachElementThatTakesInput) {
    for (const Str& name : WControlTypeRegistrar::GetInstance().GetElementNames()) {
        const auto isIt = [&](const wchar_t* each) { return name == each; };
        EXPECT_TRUE(std::ranges::any_of(elements, isIt, &Element::type) ||
                    std::ranges::any_of(typesWithoutRow, isIt))
            << TmsPlatform::ToUtf8(name.ToStdString());
    }
}
