// docs/data-sources.md says what the data sources of the library offer to documents.

#include "binding/ActiveViewDataContextDS.h"
#include "binding/DataContext.h"
#include "core/tests/made_page.h"
#include "datasources/AboutBoxDS.h"
#include "datasources/DeleteWorkspaceConfirmDS.h"
#include "datasources/LegalNoticeLicenseHtmlDS.h"
#include "datasources/MessageBoxDS.h"
#include "datasources/NewWorkspaceDS.h"
#include "datasources/SysInfoDS.h"
#include "frames/PopupMenuDS.h"
#include "platform/bindery/factories.h"
#include "platform/kernel/text.h"
#include "tests/support/program.h"

namespace {

// The comment above each class of a data source, by the class.
std::map<std::string, std::string> ReadClasses() {
    std::map<std::string, std::string> classes;
    // Group 1 is the run of comment lines directly above the class, group 2 its name. The back
    // reference accepts a class only if it passes itself to the base template, as in class FooDS :
    // public DataSource<FooDS>. A class without a comment matches too, with an empty description.
    // Replacing the line breaks by spaces joins the comment into one line, and erase removes the
    // space this leaves at its start.
    const std::regex declaration(
        R"(((?:\n// [^\n]*)*)\nclass (\w+) :[^{]*\b(?:DataSource|DataSourceListener)<\2>[^{]*\{)"),
        lineBreak("\\s*\n// ?");
    // The folders are relative, so the test has to run in the root of the sources. The iterator
    // throws if one of them does not exist.
    for (const char* folder : {"binding", "commandbars", "containers", "controls", "datasources", "frames",
                               "uiconfig", "xplatform"})
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
            if (file.path().string().find("/tests/") != std::string::npos) continue;
            const std::string text = ReadFile(file.path());
            for (std::sregex_iterator at(text.begin(), text.end(), declaration), end; at != end; ++at)
                classes[(*at)[2]] = std::regex_replace((*at)[1].str(), lineBreak, " ").erase(0, 1);
        }
    return classes;
}

// "int", "method", "method(guid)" with what its event gives it, "method:text" where the
// path gives it a text.
std::string KindOf(const runtime_type_base& type) {
    const std::string name = NameOf(type.GetPlainType());
    if (!type.IsFunction()) return name;
    // The text parameter has to go first, while the name still starts with void. So void(const
    // text&, int) becomes method:text(int), void(guid) becomes method(guid), and void() loses its
    // empty parentheses and becomes method.
    const std::string method =
        std::regex_replace(name, std::regex("^void\\(const text&(, )?"), "method:text(");
    return std::regex_replace(std::regex_replace(method, std::regex("^void"), "method"),
                              std::regex("\\(\\)$"), "");
}

// Collects the sections of the page in two streams, so that GetText can put the offered data
// sources before the inner ones, in whatever order they were added.
class Page {
public:
    explicit Page(const char* members) : meanings(members) {}

    // What has a meaning stands in a table, the rest in a line below. A data source without any comes at the
    // end.
    void Add(const std::string& name, const std::string& description, IDataSource& source) {
        const std::string more = meanings.Find("", name);
        std::string rows, others;
        source.ForEachName([&](const auto& member, const runtime_type_base& type) {
            const std::string own = TmsKernel::ToUtf8(member.AsView());
            if (own.starts_with("get_") || own.starts_with("put_")) return;
            // The text file decides where a member goes: with a meaning it gets a row of the
            // table, without one only its name and kind are listed.
            if (const std::string meaning = meanings.Find(name, own); !meaning.empty())
                rows += "| `" + own + "` | " + KindOf(type) + (type.IsConst() ? ", read-only | " : " | ") +
                        meaning + " |\n";
            else
                others += (others.empty() ? "`" : ", `") + own + "` " + KindOf(type);
        });
        // A text about the data source as a whole is enough to count as offered, even if no member
        // has a meaning. The inner ones get a smaller heading because they stand below a common
        // one.
        const bool isOffered = !more.empty() || !rows.empty();
        std::ostream& out = isOffered ? offered : inner;
        out << "\n" << (isOffered ? "## " : "### ") << name << "\n\n" << description << "\n";
        if (!more.empty()) out << "\n" << more << "\n";
        if (!rows.empty()) out << "\n| Name | | |\n|---|---|---|\n" << rows;
        if (!others.empty()) out << "\n" << (rows.empty() ? "" : "Further: ") << others << "\n";
    }
    std::string GetText() const {
        return "# Data sources of the library\n\n"
               "Documents bind to them as to the program's own: `*Bind(DataSource=UIMgr;Path=CloseWindow)`. "
               "This page "
               "is made by\n`./scripts/list-elements`.\n" +
               offered.str() +
               "\n## Behind the library's own dialogs and pop-ups\n\n"
               "A dialog of your document that has the GUID of a standard one binds to the same.\n" +
               inner.str();
    }
    std::string ListUnused() const { return meanings.ListUnused(); }

private:
    Meanings meanings;
    std::ostringstream offered, inner;
};

// Gives the creators of different classes one signature, so that a table can hold them as plain
// function pointers.
template <class X>
IDataSource* Make(IDataSourceProvider* provider) {
    return X::CreateDataSourceInstance(provider);
}

// Adds the data sources from three places: the context of the frame, the registered factories and
// those made in code. Each class that is printed leaves the map, so what remains at the end has
// been forgotten and fails the test.
void Fill(Page& page) {
    std::map<std::string, std::string> classes = ReadClasses();
    IDataContext* const frame = GetFrameworkManager()->GetDataContext();
    page.Add("UIMgr", "Pages, panels and toolbars, all at once.", *frame->GetDataSource(L"UIMgr"));
    page.Add("AppPrefMgr", "The preferences of the program.", *frame->GetDataSource(L"AppPrefMgr"));
    // The page calls it UIMgr, so add would not find it by the name of its class.
    classes.erase("WUserInterfaceMgr");
    classes.erase("WCmnUI_ToolBarData");  // stands in no context

    DataContext context(frame, L"Page", nullptr);
    // Takes over the source and destroys it even if it isn't printed. Because a printed class is
    // erased, one that comes a second time doesn't get a second section.
    const auto add = [&](const std::string& name, IDataSource* source) {
        if (const auto found = classes.find(name); found != classes.end()) {
            page.Add(name, found->second, *source);
            classes.erase(found);
        }
        IDataSource::Destroy(source);
    };
    // Sorts the factories by name, so that the page doesn't depend on the order in which they were
    // registered.
    std::map<std::string, IDataSourceFactory*> factories;
    for (IDataSourceFactory* factory : TmsBindery::GetFactories())
        factories[TmsKernel::ToUtf8(factory->GetDataSourceName().AsView())] = factory;
    for (const auto& [name, factory] : factories)
        if (classes.contains(name))  // not those of the tests
            add(name, factory->Create(context.GetDataSourceProvider()));
    // Each name has to be that of the class in the sources. With a wrong one, add prints nothing
    // and the loop at the end reports the class.
    constexpr std::pair<const char*, IDataSource* (*)(IDataSourceProvider*)> madeInCode[] = {
        {"ActiveViewDataContextDS", Make<ActiveViewDataContextDS>},
        {"LegalNoticeLicenseHtmlDS", Make<LegalNoticeLicenseHtmlDS>},
        {"MessageBoxDS", Make<MessageBoxDS>},
        {"NewWorkspaceDS", Make<NewWorkspaceDS>},
        {"PopupMenuDS", Make<PopupMenuDS>},
        {"WAboutBoxDS", Make<WAboutBoxDS>},
        {"WDeleteWorkspaceConfirmDS", Make<WDeleteWorkspaceConfirmDS>},
        {"WSysInfoDS", Make<WSysInfoDS>}};
    for (const auto& [name, make] : madeInCode) add(name, make(context.GetDataSourceProvider()));
    for (const auto& [name, description] : classes) ADD_FAILURE() << name << " stands on no page";
}

}  // namespace

TEST(DataSourcesPage, SaysWhatTheRegistrySays) {
    Program program(programInfo + std::string("<frame><container guid='main'/></frame>"));
    program.Run([] {
        constexpr const char* members = "core/tests/data-sources.txt";
        Page page(members);
        Fill(page);
        // Has to come after Fill, whose lookups show which entries of the text file are still in
        // use.
        EXPECT_EQ(page.ListUnused(), "") << members << " tells of what is gone";
        ExpectPage("docs/data-sources.md", page.GetText());
    });
}
