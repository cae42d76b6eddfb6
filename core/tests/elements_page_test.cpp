// docs/elements.md says what each element can be told. It is made here, from the registry and the headers.

#include "binding/ValueTypes.h"
#include "core/DocumentCheck.h"
#include "core/tests/made_page.h"
#include "items/AttributeNames.h"
#include "items/ControlFactory.h"
#include "platform/kernel/text.h"
#include "tests/support/data-context.h"
#include "tests/support/framework-manager.h"

namespace {

// The first sentence of the comment above each element's class.
std::map<std::string, std::string> ReadDescriptions() {
    std::map<std::string, std::string> descriptions;
    const std::regex comment("\n// The element \"(\\w+)\"[:.] ([^.]+(\\.[^ \n][^.]*)*\\.)"),
        lineBreak("\\s*\n// ?");
    for (const char* folder : {"buttons", "commandbars", "containers", "controls", "items", "xplatform"})
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
            if (file.path().extension() != ".h") continue;
            const std::string text = ReadFile(file.path());
            for (std::sregex_iterator at(text.begin(), text.end(), comment), end; at != end; ++at) {
                std::string sentence = std::regex_replace((*at)[2].str(), lineBreak, " ");
                sentence[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(sentence[0])));
                descriptions.emplace((*at)[1], sentence);
            }
        }
    return descriptions;
}

template <class T>
std::optional<T> Read(Framework::IBaseBind& bind) {
    auto* const typed = dynamic_cast<Framework::IDataBind<T>*>(&bind);
    if (!typed) return {};
    T value{};
    typed->Read(value);
    return value;
}

std::string DefaultOf(Framework::IBaseBind& bind) {
    std::ostringstream out;
    if (const auto number = Read<int>(bind)) out << *number;
    if (const auto number = Read<unsigned>(bind)) out << *number;
    if (const auto number = Read<double>(bind)) out << *number;
    if (const auto text = Read<TmsStringT<wchar_t>>(bind)) out << TmsKernel::ToUtf8(text->AsView());
    if (const auto size = Read<CSize>(bind)) out << size->cx << "," << size->cy;
    return out.str();
}

struct Line {
    std::string text;
    bool isEvent;
    auto operator<=>(const Line&) const = default;
};
using Lines = std::set<Line>;

void Print(std::ostream& out, const Lines& lines) {
    bool isFirst = true;
    for (const Line& line : lines)
        if (!line.isEvent)
            out << (std::exchange(isFirst, false) ? "| Attribute | Type | Default | |\n|---|---|---|---|\n"
                                                  : "")
                << line.text << "\n";
    std::string events;
    for (const Line& line : lines)
        if (line.isEvent) events += (events.empty() ? "" : ", ") + line.text;
    if (!events.empty()) out << (isFirst ? "" : "\n") << "Events: " << events << "\n";
}

// What stands in the document without a control of its own, and what all containers have beside it.
void PrintDocument(std::ostream& out, Meanings& meanings) {
    out << "\n## The document\n\nThese attributes come beside those below. Sizes are in units of 96 an inch, "
           "the same at any scale.\n\n"
           "| Element | Attributes | Numbers | `true` or `false` |\n|---|---|---|---|\n";
    std::vector<std::pair<std::string, const wchar_t*>> rows;
    for (const auto& [name, children, attributes] : Framework::ListDocumentElements()) {
        const bool isName = !std::wcschr(name, L' ');
        const std::string shown = isName ? "`" + TmsKernel::ToUtf8(name) + "`" : TmsKernel::ToUtf8(name);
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
            const char kind = word.back();
            if (kind == '#' || kind == '?') word.pop_back();
            if (const std::string meaning = meanings.Find("", word); !meaning.empty()) known[word] = meaning;
            (kind == '#' ? numbers : kind == '?' ? flags : texts) += "`" + word + "` ";
        }
        out << "| " << elements << " | " << texts << "| " << numbers << "| " << flags << "|\n";
    }
    out << "\n| Attribute | |\n|---|---|\n";
    for (const auto& [attribute, meaning] : known) out << "| `" << attribute << "` | " << meaning << " |\n";
}

void PrintChoices(std::ostream& out, const std::vector<Meanings::Choice>& choices,
                  const std::map<std::string, Lines>& elements) {
    out << "\n## Which of two\n\nSome kinds exist more than once.\n\n"
           "| A new document takes | The other | is for |\n|---|---|---|\n";
    for (const auto& [former, better, purpose] : choices) {
        EXPECT_TRUE(elements.contains(former) && elements.contains(better)) << former << " -> " << better;
        out << "| `" << better << "` | `" << former << "` | " << purpose << " |\n";
    }
}

std::string MakePage(Meanings& meanings) {
    FakeFrameworkManager manager;
    EmptyDataContext context(&manager);
    manager.context = &context;
    std::map<std::string, Lines> elements;
    for (const auto& name : WControlTypeRegistrar::GetInstance().GetElementNames()) {
        if (name.IsEmpty()) continue;
        Lines& lines = elements[TmsKernel::ToUtf8(name.AsView())];
        WControlTypeRegistrar::GetInstance()
            .GetFactory(manager, name)
            ->SystemConstBinds()
            .ForEachOwn([&](const auto& property, Framework::IBaseBind* bind) {
                const std::string attribute = TmsKernel::ToUtf8(property.AsView()),
                                  own = "`" + attribute + "`",
                                  meaning = meanings.Find(TmsKernel::ToUtf8(name.AsView()), attribute);
                if (!bind)  // what the program's settings say, and there are none
                    return void(lines.insert(
                        {"| " + own + " | int | the user's setting | " + meaning + " |", false}));
                const std::string type = NameOf(bind->GetValueType());
                if (dynamic_cast<Framework::IEventBind*>(bind))
                    lines.insert({own + (type == "void()" ? "" : type.substr(type.find('('))), true});
                else
                    lines.insert(
                        {"| " + own + " | " + type + " | " + DefaultOf(*bind) + " | " + meaning + " |",
                         false});
            });
    }
    Lines common = elements.begin()->second;
    for (const auto& [name, lines] : elements)
        std::erase_if(common, [&](const Line& line) { return !lines.contains(line); });

    std::ostringstream page;
    page << "# Elements\n\n"
            "What a document can say of each kind of control and container: `type=\"button\"` of an item in "
            "`<items>`, or the name\n"
            "of a container's node. Every attribute takes a constant or a binding, "
            "`*Bind(DataSource=PictureDS;Path=PenWidth)`.\n"
            "A type must fit exactly: a flag is an `int`. Whole numbers and sizes are not negative, unless "
            "their default is.\n"
            "`./scripts/demo --ui demo/controls` shows them all.\n\n"
            "This page is made by `./scripts/list-elements`.\n";
    const std::vector<Meanings::Choice> choices = meanings.GetChoices();
    PrintChoices(page, choices, elements);
    page << "\n## All elements\n\n";
    Print(page, common);
    page << "\n## Attributes that know names\n\nIn whatever element they stand, they take one of these.\n\n"
            "| Attribute | Names |\n|---|---|\n";
    for (const auto& [attribute, names] : AttributeNames::All()) {
        page << "| `" << TmsKernel::ToUtf8(attribute.AsView()) << "` |";
        const std::set<std::wstring_view> sorted(names.begin(),
                                                 names.end());  // several places may register some
        for (const std::wstring_view name : sorted) page << " `" << TmsKernel::ToUtf8(name) << "`";
        page << " |\n";
    }
    page << "\nThese have rules of their own.\n\n| Attribute | Takes |\n|---|---|\n";
    std::map<std::string, std::string> forms;
    for (const AttributeForm* form = AttributeForm::First(); form; form = form->next)
        forms[TmsKernel::ToUtf8(form->attribute)] = TmsKernel::ToUtf8(form->right);
    for (const auto& [attribute, right] : forms) page << "| `" << attribute << "` | " << right << " |\n";
    PrintDocument(page, meanings);
    const std::map<std::string, std::string> descriptions = ReadDescriptions();
    for (const auto& [name, lines] : elements) {
        Lines own = lines;
        std::erase_if(own, [&](const Line& line) { return common.contains(line); });
        page << "\n## " << name << "\n\n";
        if (const auto found = descriptions.find(name); found != descriptions.end())
            page << found->second << "\n\n";
        for (const auto& [former, better, purpose] : choices)
            if (former == name)
                page << "A new document takes `" << better << "`; this one is for " << purpose << ".\n\n";
        Print(page, own);
    }
    return page.str();
}

}  // namespace

TEST(ElementsPage, SaysWhatTheRegistrySays) {
    constexpr const char* attributes = "core/tests/attributes.txt";
    Meanings meanings(attributes);
    const std::string page = MakePage(meanings);
    EXPECT_EQ(meanings.ListUnused(), "") << attributes << " tells of attributes that are gone";
    ExpectPage("docs/elements.md", page);
}
