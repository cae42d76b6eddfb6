// Keys that are also shortcuts of the program

#include "controls/tests/contract_elements.h"

// Chooses with the keys and presses Ctrl+S without Return or leaving the element, so a value that
// is still pending has to be written by the shortcut itself. Elements whose traits hold
// SelectsOnReturn are left out, as are those without keys or without a written value.
TEST_P(Contract, ShortcutsRunAfterTheValueIsWritten) {
    if (!GetParam().keys || !GetParam().WritesValue() || (GetParam().traits & SelectsOnReturn)) return;
    if ((GetParam().traits & (HasTextField | HasDropDown)) == HasDropDown)
        return;  // an open list uses the keys itself
    for (Options options : GetOptionsToTry(updateTypes)) {
        options.shortcuts = L"^s";
        ElementUser user(GetParam(), options);
        user.Choose(false);
        user.Key('S', {VK_CONTROL});
        const std::wstring log = user.TakeLog();
        const size_t shortcut = log.find(L"shortcut"), choice = log.find(L'=');
        // The first "=" marks a write and has to stand before "shortcut". With no write at all,
        // choice is npos, the largest size_t, so that case fails the same comparison. A log
        // without "shortcut" needs the check of its own.
        if (shortcut == log.npos || choice > shortcut) AddFault(user, TmsPlatform::ToUtf8(log));
    }
}

// All `keys` are shortcuts of the program. `own` lists those that the focused control uses itself.
TEST(ContractShortcuts, DoNotTakeTheKeysThatAControlUses) {
    // The name goes into options.shortcuts and the code goes to user.Key, so both halves of a pair
    // have to mean the same key. A leading "^" stands for Ctrl in both uses.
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
    std::wstring all;
    for (const auto& [name, key] : keys) all += name + std::wstring(L" ");
    const std::wstring moving = L"VK_DOWN VK_HOME ", rows = moving + L"VK_SPACE w ";
    // These texts are compared as a whole with used, which is built in the order of keys with a
    // blank behind each name. A name added here has to keep that order and its blank.
    const std::wstring text = rows + L"^a ^c VK_F2 VK_F4 VK_DELETE ", typed = L"^z " + text,
                       date = L"VK_DOWN VK_SPACE w ^a VK_F2 VK_F4 VK_DELETE ";
    const UserAction rests = [](ElementUser&) {}, types = [](ElementUser&user) { user.Key('7'); },
                     opens = PressKeys<VK_F4>;
    constexpr const wchar_t* bound = L"onDeleteItem='{OnEvent}'";
    const struct {
        std::vector<const wchar_t*> types;
        UserAction begin;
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
            // A type named in cases needs a row in elements, because the iterator is dereferenced
            // directly.
            const Element& element = *std::ranges::find(elements, type, &Element::type);
            ElementUser user(element, {.place = panel, .more = more, .shortcuts = all.c_str()});
            std::wstring used;
            for (const auto& [name, key] : keys) {
                user.TabInto();
                begin(user);
                // Drops what begin has logged, so that the search below sees the answer to this
                // one key.
                user.TakeLog();
                name[0] == L'^' ? user.Key(key, {VK_CONTROL}) : user.Key(key);
                // No "shortcut" in the log means that the control kept the key for itself.
                if (user.TakeLog().find(L"shortcut") == std::wstring::npos) used += name + std::wstring(L" ");
                for (int i = 0; i < 2; ++i) user.Key(VK_ESCAPE);
            }
            EXPECT_EQ(used, own) << TmsPlatform::ToUtf8(type);
        }
}
