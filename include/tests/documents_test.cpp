// Tests the example in docs/programs.md for documents in tabs. The example consists of the classes PageDS and
// PagesDS.

#include <fstream>
#include <sstream>
#include <thread>

#include "include/DataSources.h"
#include "include/Views.h"
#include "tests/support/program.h"

namespace {

using Str = TmsStringT<wchar_t>;

// Each document has a ReaderDS, whose thread constantly queues tasks for the user-interface thread.
class ReaderDS : public DataSource<ReaderDS> {
public:
    void FillDataSourceMap() {
        RegisterProperty<&ReaderDS::GetHeard>(L"Heard");
        ++open;
        // std::jthread passes its stop token to a callable that accepts one. Its destructor
        // requests the stop and joins the thread, so the destructor of ReaderDS need not end this
        // loop.
        thread = std::jthread([this](const std::stop_token& end) {
            while (!end.stop_requested()) {
                IUserInterfaceMgr& windows = *GetFrameworkManager()->GetDataContext()->GetUIMgr();
                // Each pass replaces the pointer to the previous task, so a task that has not run
                // by then is dropped, and heard can stay below the number of passes.
                news = windows.QueueUITask(std::function<void()>([this] { ++heard; }));
            }
        });
    }
    ~ReaderDS() override { --open; }
    int GetHeard() const { return heard; }

    static inline int open = 0, heard = 0;

private:
    std::shared_ptr<void> news;  // keeps the last queued task; without this pointer, the task would not run
    // Must stay the last member: members are destroyed in reverse order, so the thread is joined
    // before news, which its loop assigns, is destroyed.
    std::jthread thread;
};
const DataSourceFactory<ReaderDS> readerFactory(L"view");

class PageDS : public DataSource<PageDS> {
public:
    void FillDataSourceMap() { RegisterStringProperty<&PageDS::GetTitle>(L"Title"); }

    Str viewId;

private:
    Str GetTitle() { return GetDataContext()->GetContextName(); }
};

class PagesDS : public DataSource<PagesDS> {
public:
    ~PagesDS() override {  // called when the program ends
        for (PageDS* page : pages) IDataContext::Destroy(page->GetDataContext());
    }
    void FillDataSourceMap() {
        RegisterMethod<&PagesDS::Open>(L"Open");
        RegisterMethod<&PagesDS::OnClosed>(L"OnClosed");
    }

private:
    void Open() {
        // The counter only grows. Numbering by pages.size() + 1 could give "Page 3" twice: if
        // three pages are opened and the first is closed, the size is 2 again.
        const Str name = Str::Format(L"Page %d", ++lastPage);  // must be unique
        IDataContext* const context = GetDataContext()->CreateChildDataContext(name.c_str(), L"view,sdiView");
        PageDS* const page = PageDS::CreateDataSourceInstance(context->GetDataSourceProvider());
        // Must come before ShowView, because the caption of the tab is bound to the Title of this
        // source.
        context->AddDataSource(page);
        page->viewId = GetDataContext()->GetUIMgr()->ShowView(WCmnUI_Guid(L"page"), context, Str(), 0,
                                                              nullptr, WFrameWindow::NoHolder());
        pages.push_back(page);
    }

    // Only queues the removal, so that a context is not destroyed within the call that reports the
    // closing of its view. If another view closes before the task has run, the new task replaces
    // it. Nothing is missed, since DestroyClosed looks at every page.
    void OnClosed() {
        removal =
            GetDataContext()->GetUIMgr()->QueueUITask(std::function<void()>([this] { DestroyClosed(); }));
    }
    void DestroyClosed() {
        // The predicate also destroys: std::erase_if asks it once for each page, and true drops
        // the pointer in the same pass, so ~PagesDS cannot destroy that context a second time.
        std::erase_if(pages, [&](PageDS* page) {
            if (GetDataContext()->GetUIMgr()->IsFrameOpen(page->viewId, page->GetDataContext())) return false;
            IDataContext::Destroy(page->GetDataContext());
            return true;
        });
    }

    std::vector<PageDS*> pages;
    std::shared_ptr<void> removal;  // keeps the queued call of DestroyClosed, which is otherwise dropped
    int lastPage = 0;
};
DataSourceFactory<PagesDS> pagesFactory(L"frame");

}  // namespace

TEST(DocumentsInTabs, AreDestroyedWithTheirViewsAndWithTheProgram) {
    std::ifstream source("include/tests/documents_test.cpp"), page("docs/programs.md");
    std::stringstream own, shown;
    own << source.rdbuf();
    shown << page.rdbuf();
    const std::string text = own.str(), end = "pagesFactory(L\"frame\");\n";
    // The page must contain the text from here through the line that defines pagesFactory
    // unchanged, line breaks included.
    const size_t begin = text.find("class PageDS");
    EXPECT_NE(shown.str().find(text.substr(begin, text.find(end) + end.size() - begin)), std::string::npos)
        << "the page shows something else";

    Program program(programInfo + std::string(R"xml(
        <views><viewTemplate guid="page" category="document" caption="*Bind(DataSource=PageDS;Path=Title)"
            onClose="*Bind(DataSource=PagesDS;Path=OnClosed)">
            <container caption="*I2S(*Bind(DataSource=ReaderDS;Path=Heard))"/></viewTemplate></views>
        <frame><container guid="main"><dockHost guid="documents" categories="host+view+document" dock="fill">
            <viewHost guid="pages" category="view+document" dock="fill"/></dockHost></container></frame>)xml"));
    program.Run([] {
        IDataContext* const context = GetFrameworkManager()->GetDataContext();
        const auto call = [&](const wchar_t* source, const wchar_t* method) {
            TmsUtils::Delegate<void()>(
                context->GetDataSource(source)->GetDelegateMemento(method, TypeOf<void()>()))();
            HeadlessDisplay::Get().Run(50);
        };
        for (int i = 0; i < 3; ++i) call(L"PagesDS", L"Open");
        EXPECT_EQ(ReaderDS::open, 3);
        // Closing one view leads through onClose and OnClosed to DestroyClosed, which destroys the
        // context and with it one ReaderDS: 3 becomes 2.
        call(L"UIMgr", L"CloseWindow");
        EXPECT_EQ(ReaderDS::open, 2);
    });
    // The two pages that were still open are destroyed by ~PagesDS.
    EXPECT_EQ(ReaderDS::open, 0);
    EXPECT_GT(ReaderDS::heard, 0);
}
