// Generates docs/elements.md from the registered controls and core/tests/attributes.txt.

#include "binding/ValueTypes.h"
#include "core/DocumentCheck.h"
#include "core/tests/made_page.h"
#include "items/AttributeNames.h"
#include "items/ControlFactory.h"
#include "platform/kernel/text.h"
#include "tests/support/data-context.h"
#include "tests/support/framework-manager.h"

namespace {

// Gives nothing if the bind holds a type other than T, so a caller can try one type after the
// other.
template <class T>
std::optional<T> Read(Framework::IBaseBind& bind) {
    auto* const typed = dynamic_cast<Framework::IDataBind<T>*>(&bind);
    if (!typed) return {};
    T value{};
    typed->Read(value);
    return value;
}

// The type of the bind decides which line prints. A type that isn't tried here leaves the default
// empty in the table. A size of 16 by 24 becomes 16,24.
std::string DefaultOf(Framework::IBaseBind& bind) {
    std::ostringstream out;
    if (const auto number = Read<int>(bind)) out << *number;
    if (const auto number = Read<unsigned>(bind)) out << *number;
    if (const auto number = Read<double>(bind)) out << *number;
    if (const auto text = Read<TmsStringT<wchar_t>>(bind)) out << TmsKernel::ToUtf8(text->AsView());
    if (const auto size = Read<CSize>(bind)) out << size->cx << "," << size->cy;
    return out.str();
}

// The printed text is the identity of an attribute. Two elements share a line only if name, type,
// default and description all agree, which is what MakePage uses to find the common ones. The
// order of the members sorts the lines by text.
struct Line {
    std::string text;
    bool isEvent;
    auto operator<=>(const Line&) const = default;
};
using Lines = std::set<Line>;

// Prints the attributes as a table and then the events in one line. The head of the table comes
// with the first attribute, so an element that has only events gets no empty table.
void Print(std::ostream& out, const Lines& lines) {
    bool isFirst = true;
    for (const Line& line : lines)
        if (!line.isEvent)
            out << (std::exchange(isFirst, false)
                        ? "| Attribute | Type | Default | Description |\n|---|---|---|---|\n"
                        : "")
                << line.text << "\n";
    std::string events;
    for (const Line& line : lines)
        if (line.isEvent) events += (events.empty() ? "" : ", ") + line.text;
    // If isFirst is still set, there was no table and no blank line is needed to end it.
    if (!events.empty()) out << (isFirst ? "" : "\n") << "Events: " << events << "\n";
}

// Prints the attributes of the XML elements. Controls and containers have further attributes, which
// `MakePage` prints.
void PrintDocument(std::ostream& out, Meanings& meanings) {
    out << "\n## Attributes of the XML elements\n\n"
           "Controls and containers also have the attributes in their own section below.\n\n"
           "| Element | Attributes | Numbers | `true` or `false` |\n|---|---|---|---|\n";
    std::vector<std::pair<std::string, const wchar_t*>> rows;
    for (const auto& [name, children, attributes] : Framework::ListDocumentElements()) {
        // A name with a space is a phrase rather than the name of an element, so it isn't shown as
        // code.
        const bool isName = !std::wcschr(name, L' ');
        const std::string shown = isName ? "`" + TmsKernel::ToUtf8(name) + "`" : TmsKernel::ToUtf8(name);
        // Compares the pointers, not the texts: elements share a row if they use the same list of
        // attributes and no other row came between them. Elements without attributes are left out.
        if (!rows.empty() && rows.back().second == attributes)
            rows.back().first += " " + shown;
        else if (*attributes)
            rows.emplace_back(shown, attributes);
    }
    std::map<std::string, std::string> known;
    for (const auto& [elements, attributes] : rows) {
        std::string texts, numbers, flags;
        std::istringstream words(TmsKernel::ToUtf8(attributes));
        for (std::string word; words >> word;) {
            // The last character gives the kind: # stands for a number, ? for a flag, and anything
            // else belongs to a text. So guid width# modal? puts one word into each column. The
            // mark has to go before the lookup, because the descriptions use the bare name.
            const char kind = word.back();
            if (kind == '#' || kind == '?') word.pop_back();
            if (const std::string meaning = meanings.Find("", word); !meaning.empty()) known[word] = meaning;
            (kind == '#' ? numbers : kind == '?' ? flags : texts) += "`" + word + "` ";
        }
        out << "| " << elements << " | " << texts << "| " << numbers << "| " << flags << "|\n";
    }
    out << "\n| Attribute | Description |\n|---|---|\n";
    // The map holds an attribute once, however many elements have it, and sorts them by name.
    for (const auto& [attribute, meaning] : known) out << "| `" << attribute << "` | " << meaning << " |\n";
}

void PrintChoices(std::ostream& out, const std::vector<Meanings::Choice>& choices,
                  const std::map<std::string, Lines>& elements) {
    out << "\n## Which one to use\n\nSome controls exist in several versions.\n\n"
           "| In new programs, use | instead of | unless you need |\n|---|---|---|\n";
    for (const auto& [former, better, purpose] : choices) {
        // Reports a choice that names a control which is no longer registered. The row is printed
        // all the same, so one run shows all such mistakes.
        EXPECT_TRUE(elements.contains(former) && elements.contains(better)) << former << " -> " << better;
        out << "| `" << better << "` | `" << former << "` | " << purpose << " |\n";
    }
}

// Builds the page in two passes. The first asks the factory of each registered control for its
// default binds and turns them into lines. The second prints the lines that all elements share
// once, and then a section for each element with the rest. The lookups also mark which
// descriptions are in use, so ask for the unused ones only afterwards.
std::string MakePage(Meanings& meanings) {
    // Manager and context refer to each other, so the manager gets its context only after both
    // exist.
    FakeFrameworkManager manager;
    EmptyDataContext context(&manager);
    manager.context = &context;
    std::map<std::string, Lines> elements;
    for (const auto& name : WControlTypeRegistrar::GetInstance().GetElementNames()) {
        if (name.IsEmpty()) continue;
        // Creates the entry even if the control has no attributes, so that it still gets its
        // section.
        Lines& lines = elements[TmsKernel::ToUtf8(name.AsView())];
        WControlTypeRegistrar::GetInstance()
            .GetFactory(manager, name)
            ->SystemConstBinds()
            .ForEachOwn([&](const auto& property, Framework::IBaseBind* bind) {
                const std::string attribute = TmsKernel::ToUtf8(property.AsView()),
                                  own = "`" + attribute + "`",
                                  meaning = meanings.Find(TmsKernel::ToUtf8(name.AsView()), attribute);
                // `bind` is null if the default value is bound to a data source, because this test has no
                // data sources.
                if (!bind)
                    return void(lines.insert(
                        {"| " + own + " | int | the user's setting | " + meaning + " |", false}));
                const std::string type = NameOf(bind->GetValueType());
                // An event shows only what it passes on: void(int) adds (int) to the name, and
                // void() adds nothing.
                if (dynamic_cast<Framework::IEventBind*>(bind))
                    lines.insert({own + (type == "void()" ? "" : type.substr(type.find('('))), true});
                else
                    lines.insert(
                        {"| " + own + " | " + type + " | " + DefaultOf(*bind) + " | " + meaning + " |",
                         false});
            });
    }
    // Starts with the lines of the first element and removes those that any other element lacks.
    // There has to be at least one element, since begin() is dereferenced. An attribute whose
    // default differs in a single element is not common and appears in every section that has it.
    Lines common = elements.begin()->second;
    for (const auto& [name, lines] : elements)
        std::erase_if(common, [&](const Line& line) { return !lines.contains(line); });

    std::ostringstream page;
    page << "# Elements\n\n"
            "The attributes of all controls and containers. The name of a control is the `type` of an "
            "`<itemData>` in `<items>`, such as\n"
            "`type=\"button\"`. The name of a container is the name of its XML element. "
            "`./scripts/demo --ui demo/controls` shows them all.\n\n"
            "Every attribute takes a binding, such as `*Bind(DataSource=PictureDS;Path=PenWidth)`. Texts, "
            "GUIDs, numbers, points and sizes\n"
            "can also be constants. The type of a bound value must match exactly. Attributes that the "
            "control writes need `BindType=TwoWay`.\n"
            "Flags are an `int`: 1 is on, 0 is off. Integers and sizes must not be negative unless their "
            "default is. Sizes are in units of\n"
            "1/96 inch, at any display scale.\n\n"
            "This page is generated by `./scripts/list-elements`.\n";
    const std::vector<Meanings::Choice> choices = meanings.GetChoices();
    PrintChoices(page, choices, elements);
    page << "\n## Common attributes\n\n";
    Print(page, common);
    page << "\n## Attributes with fixed values\n\n"
            "These attributes accept the same values in every element.\n\n"
            "| Attribute | Values |\n|---|---|\n";
    for (const auto& [attribute, names] : AttributeNames::All()) {
        page << "| `" << TmsKernel::ToUtf8(attribute.AsView()) << "` |";
        // Removes duplicates: several controls may register the same name.
        const std::set<std::wstring_view> sorted(names.begin(), names.end());
        for (const std::wstring_view name : sorted) page << " `" << TmsKernel::ToUtf8(name) << "`";
        page << " |\n";
    }
    page << "\nThese attributes have a special format.\n\n| Attribute | Value |\n|---|---|\n";
    // The map sorts the forms by attribute, so the page doesn't depend on the order of the linked
    // list. If an attribute is in the list twice, the later form wins.
    std::map<std::string, std::string> forms;
    for (const AttributeForm* form = AttributeForm::First(); form; form = form->next)
        forms[TmsKernel::ToUtf8(form->attribute)] = TmsKernel::ToUtf8(form->expected);
    for (const auto& [attribute, expected] : forms)
        page << "| `" << attribute << "` | " << expected << " |\n";
    PrintDocument(page, meanings);
    for (const auto& [name, lines] : elements) {
        Lines own = lines;
        std::erase_if(own, [&](const Line& line) { return common.contains(line); });
        // The prefix keeps the description of an element apart from that of an attribute with the
        // same name, such as image.
        const std::string description = meanings.Find("", "element " + name);
        EXPECT_NE(description, "") << "core/tests/attributes.txt does not describe " << name;
        page << "\n## " << name << "\n\n" << description << "\n\n";
        // Goes through all choices, since a control may have more than one successor, each for
        // another purpose.
        for (const auto& [former, better, purpose] : choices)
            if (former == name)
                page << "In new programs, use `" << better << "` unless you need " << purpose << ".\n\n";
        Print(page, own);
    }
    return page.str();
}

}  // namespace

TEST(ElementsPage, IsUpToDate) {
    constexpr const char* attributes = "core/tests/attributes.txt";
    Meanings meanings(attributes);
    // Has to come before ListUnused, which would otherwise name descriptions that the page does
    // use.
    const std::string page = MakePage(meanings);
    EXPECT_EQ(meanings.ListUnused(), "") << attributes << " describes attributes that do not exist";
    ExpectPage("docs/elements.md", page);
}
