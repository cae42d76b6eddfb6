/*
 * Prints pages to PDF files and counts the pictures in them, taking one picture as one sheet. The
 * tests queue a file name as the answer to the file dialog before printing is requested, let the
 * display run, and then read the file back with ReadSheets.
 */
#include <algorithm>
#include <set>
#include <sstream>

#include "platform/host.h"
#include "platform/mfc/file-dialog.h"
#include "platform/pages/tests/engine.h"

namespace {

using PagePrinterTest = EngineTest;

// Returns the pictures of the sheets in a PDF file.
std::vector<std::string> ReadSheets(const std::filesystem::path& file) {
    // If the file does not exist, nothing is copied and the result is an empty list. The test with
    // the missing folder relies on this.
    std::stringstream content;
    content << std::ifstream(file).rdbuf();
    const std::string pdf = content.str();
    std::vector<std::string> sheets;
    // Each round continues at the "endstream" of the former picture, so the bytes of a picture are
    // not searched for the next marker.
    for (size_t at = 0; (at = pdf.find("/Subtype/Image", at)) != std::string::npos;) {
        const size_t begin = pdf.find("stream", at);
        at = pdf.find("endstream", begin);
        sheets.push_back(pdf.substr(begin, at - begin));
    }
    return sheets;
}

TEST_F(PagePrinterTest, EachSheetShowsItsPart) {
    Show(
        "<body><div style='height:1500px;background:#f00'></div><div style='height:1500px;background:#0f0'>"
        "</div><div style='height:1500px;background:#00f'></div></body>");
    // This is a reference to a shared list, so it is emptied first and later shows the messages
    // that printing adds.
    auto& messages = TmsComponent::MessageMgr::ShownTexts();
    messages.clear();
    const auto print = [&](const std::filesystem::path& file) {
        CFileDialog::QueueAnswer(file.wstring());
        view.GetBrowser()->ExecWB(OLECMDID_PRINT, OLECMDEXECOPT_PROMPTUSER, nullptr, nullptr);
        display.Run();
        return ReadSheets(file);
    };
    const auto sheets = print(folder / "paper.pdf");
    EXPECT_EQ(sheets.size(), 5u);
    // A set drops duplicates, so the sizes differ if two sheets show the same part of the page.
    EXPECT_EQ(std::set(sheets.begin(), sheets.end()).size(), sheets.size());
    EXPECT_TRUE(messages.empty());
    EXPECT_TRUE(print(folder / "missing" / "paper.pdf").empty());
    EXPECT_EQ(messages.size(), 1u);
}

// Printing continues in the background, even if the page changes or its window is closed.
TEST_F(PagePrinterTest, PagesPrintByScript) {
    std::ofstream(folder / "other.htm") << "<body>Other</body>";
    const std::filesystem::path files[] = {folder / "first.pdf", folder / "second.pdf"};
    for (const auto& file : files) CFileDialog::QueueAnswer(file.wstring());
    view.closesAt = "complete other.htm";
    Show(
        "<body><div id=d style='height:100px'></div><script>onload = () => { print(); d.style.height = "
        "'2000px'; print(); location = 'other.htm'; }</script></body>");
    EXPECT_FALSE(view.m_hWnd);
    // The first request comes while the page is 100 pixels high, the second after it has grown to
    // 2000. One and two sheets prove that each file shows the page as it was at its own request.
    EXPECT_EQ(ReadSheets(files[0]).size(), 1u);
    EXPECT_EQ(ReadSheets(files[1]).size(), 2u);
}

// Printing can be requested before the page is loaded. If the window is closed right after a request, the
// page is printed all the same.
TEST_F(PagePrinterTest, PrintsBeforePageIsLoadedAndAfterWindowIsClosed) {
    const std::filesystem::path files[] = {folder / "first.pdf", folder / "second.pdf"};
    for (const auto& file : files) CFileDialog::QueueAnswer(file.wstring());
    std::ofstream(folder / "page.htm") << "<body>Text</body>";
    const auto print = [&] {
        view.GetBrowser()->ExecWB(OLECMDID_PRINT, OLECMDEXECOPT_PROMPTUSER, nullptr, nullptr);
    };
    view.Navigate2((folder / "page.htm").wstring().c_str());
    print(), display.Run();
    EXPECT_EQ(ReadSheets(files[0]).size(), 1u);
    print(), view.DestroyWindow(), display.Run();
    EXPECT_EQ(ReadSheets(files[1]).size(), 1u);
}

}  // namespace
