/*
 * Lets the user choose a printer and turns the pages of a job into one PDF file that is sent as a
 * whole. Ask picks the kind of job: FileJob without a screen, otherwise PrinterJob with the
 * settings from PrintDialog. The caller renders bitmaps to fit GetPageSize, passes them to Add in
 * order, and ends with Finish or HandOver. PdfJob collects the pages and remembers whether one is
 * missing; its subclasses differ in where Send delivers the file. A failure travels back as an
 * optional text, where nullopt means success.
 */
#include "platform/host/printing.h"

#include <cerrno>
#include <cmath>
#include <fstream>
#include <system_error>

#include "platform/display.h"
#include "platform/display/printers.h"
#include "platform/glazier/metrics.h"
#include "platform/host.h"
#include "platform/host/picture-pdf.h"
#include "platform/host/plain-dialog.h"
#include "platform/kernel/files.h"
#include "platform/kernel/text.h"
#include "platform/mfc/buttons.h"
#include "platform/mfc/combo-box.h"
#include "platform/mfc/edit.h"
#include "platform/mfc/file-dialog.h"
#include "platform/resources.h"
#include "platform/resources/texts.h"
#include "platform/windows/desktop.h"

namespace {

using Str = TmsStringT<wchar_t>;
using Framework::Resources;
using TmsDisplay::Paper;

// Ids for Resources::GetString, not texts to show.
constexpr const wchar_t *printText = L"22037cca-5a3f-45a0-98fb-bcee11e156e6",
                        *printerText = L"d641b6ef-4978-4d2b-a327-4d5307932108",
                        *paperText = L"1522bfc5-7af6-4507-9803-9caef51acd15",
                        *copiesText = L"32114078-2331-47c0-8fcf-4b073463c7a6",
                        *noPrinterText = L"d56f0748-3d99-465a-8d35-d5b2c81b75a5",
                        *refusedText = L"1023cb94-4a4b-4dac-a915-84f2fa5e4b65",
                        *noAnswerText = L"0b8c4a1e-6d0f-4c0e-9f5b-3a7d2f1c9e64",
                        *tooLargeText = L"tmsfrmwk_print_large";

// Asks for the printer, the paper and the number of copies.
class PrintDialog final : public WPlainDialog {
public:
    PrintDialog(TmsDisplay::IPrinters& printers, CWnd* owner)
        : WPlainDialog(IDD_AFX_PLAIN, owner), printers(printers) {}

    // Filled in by OnOK only, so it is meaningful only after DoModal returned IDOK.
    TmsDisplay::PrintSettings settings;

private:
    static constexpr UINT PrinterId = 100, PaperId = 101, CopiesId = 102;
    static constexpr long mostCopies = 999;

    const AFX_MSGMAP* GetMessageMap() const override {
        static const AFX_MSGMAP map(WPlainDialog::GetMessageMap(),
                                    {OnControl<CBN_SELCHANGE, PrinterId, &PrintDialog::ShowPapers>()});
        return &map;
    }

    BOOL OnInitDialog() override {
        SetWindowText(Resources::GetString(printText).c_str());
        // At 96 dpi the dialog is 3 * 12 + 80 + 280 = 396 pixels wide: a label and a field, with a
        // gap on both sides and between them.
        const int gap = Scaled(12), row = Scaled(24), label = Scaled(80), field = Scaled(280),
                  button = Scaled(80);
        const int width = 3 * gap + label + field;
        CRect place(2 * gap + label, gap, width - gap, gap + row);
        // Takes its height from the current `place`, so it must be called before `place` moves to
        // the next row.
        const auto addLabel = [&](CStatic& text, const wchar_t* caption) {
            text.Create(Resources::GetString(caption).c_str(), WS_VISIBLE | SS_CENTERIMAGE,
                        CRect(gap, place.top, gap + label, place.bottom), this);
        };
        constexpr DWORD isField = WS_VISIBLE | WS_TABSTOP;
        addLabel(labels[0], printerText);
        printer.Create(isField | CBS_DROPDOWNLIST, place, this, PrinterId);
        place.OffsetRect(0, row + gap);
        addLabel(labels[1], paperText);
        paper.Create(isField | CBS_DROPDOWNLIST, place, this, PaperId);
        place.OffsetRect(0, row + gap);
        addLabel(labels[2], copiesText);
        place.right = place.left + Scaled(60);
        copies.Create(isField | WS_BORDER | ES_AUTOHSCROLL, place, this, CopiesId);

        // The buttons are placed from the right edge towards the left. At 96 dpi, Cancel spans 304
        // to 384 and the print button 212 to 292.
        place.OffsetRect(0, row + 2 * gap);
        place.right = width - gap;
        place.left = place.right - button;
        cancel.Create(Resources::GetString(kCancelText).c_str(), isField, place, this, IDCANCEL);
        place.OffsetRect(-button - gap, 0);
        accept.Create(Resources::GetString(printText).c_str(), isField | BS_DEFPUSHBUTTON, place, this, IDOK);

        // The list is not sorted, so the row of a name is also the index of the printer, which
        // ShowPapers and OnOK rely on.
        for (const std::wstring& name : printers.GetNames()) printer.AddString(name.c_str());
        printer.SetCurSel(0);
        // Selecting a row from code sends no CBN_SELCHANGE, so the papers of the first printer
        // have to be filled in here.
        ShowPapers();
        copies.LimitText(3);
        copies.SetWindowText(L"1");

        SetContentSize({width, place.bottom + gap});
        Glazier::Metrics(this).ApplyFonts(m_hWnd);
        printer.SetFocus();
        // FALSE keeps the focus that was just set; with TRUE, the dialog would choose a control
        // itself.
        return FALSE;
    }

    // Keeps `papers` and the rows of the combo box in step, as OnOK uses the row as an index. If
    // nothing is selected, GetCurSel is negative and the first printer counts. A printer without
    // papers leaves the box disabled, and OnOK then keeps the default paper.
    void ShowPapers() {
        papers = printers.GetPapers(static_cast<size_t>(std::max(printer.GetCurSel(), 0)));
        paper.ResetContent();
        for (const Paper& each : papers) paper.AddString(each.name.c_str());
        paper.SetCurSel(0);
        paper.EnableWindow(!papers.empty());
    }

    void OnOK() override {
        settings.printer = static_cast<size_t>(std::max(printer.GetCurSel(), 0));
        // Text that is no number is read as 0 and becomes 1 copy, as does "-5"; "12x" gives 12.
        settings.copies = static_cast<int>(
            std::clamp(std::wcstol(copies.GetWindowText().c_str(), nullptr, 10), 1L, mostCopies));
        if (const int row = paper.GetCurSel(); row >= 0) settings.paper = papers[static_cast<size_t>(row)];
        CDialog::OnOK();
    }

    TmsDisplay::IPrinters& printers;
    std::vector<Paper> papers;
    CStatic labels[3];
    CComboBox printer, paper;
    CEdit copies;
    CButton accept, cancel;
};

class PdfJob : public PrintJob {
public:
    explicit PdfJob(const Paper& paper) : paper(paper) {}

    CSize GetPageSize() const override {
        // Rounds down so that a page never exceeds the printable area: 595 points at 300 dpi are
        // 2479.17 pixels and become 2479.
        const auto pixels = [](double points) { return static_cast<int>(std::floor(points * dpi / 72)); };
        return {pixels(paper.width - paper.left - paper.right),
                pixels(paper.height - paper.top - paper.bottom)};
    }
    int GetDpi() const override { return dpi; }
    // The bitmap keeps its scale and starts at the top left margin, so a smaller one fills only
    // part of the paper: 300 pixels are 72 points. After a failure, later pages are still added,
    // but `isComplete` stays false.
    void Add(const SkBitmap& page) override {
        constexpr float toPoints = 72.0f / dpi;
        isComplete &=
            pdf.AddPage(page, SkSize::Make(static_cast<float>(paper.width), static_cast<float>(paper.height)),
                        SkRect::MakeXYWH(static_cast<float>(paper.left), static_cast<float>(paper.top),
                                         static_cast<float>(page.width()) * toPoints,
                                         static_cast<float>(page.height()) * toPoints));
    }
    // An incomplete document is never sent. Otherwise this finishes `pdf`, which works only once.
    std::optional<std::wstring> HandOver() final {
        if (!isComplete) return tooLarge;
        return Send(pdf.Finish());
    }

private:
    static constexpr int dpi = 300;

    virtual std::optional<std::wstring> Send(const std::string& file) = 0;

    const Paper paper;
    // Loaded together with the job, so HandOver does not have to look up the text on another
    // thread.
    const std::wstring tooLarge = Resources::GetString(tooLargeText).ToStdString();
    PicturePdf pdf;
    bool isComplete = true;  // false: a page is missing in `pdf`
};

class PrinterJob final : public PdfJob {
public:
    // The job takes over the list of printers, because the index in `settings` refers to it.
    PrinterJob(std::unique_ptr<TmsDisplay::IPrinters> printers, const TmsDisplay::PrintSettings& settings,
               const std::wstring& title)
        : PdfJob(settings.paper), printers(std::move(printers)), settings(settings), title(title) {}

private:
    std::optional<std::wstring> Send(const std::string& file) override {
        return printers->Print(settings, title, file);
    }

    const std::unique_ptr<TmsDisplay::IPrinters> printers;
    const TmsDisplay::PrintSettings settings;
    const std::wstring title;
};

// Writes the pages to a PDF file instead of printing them. Used when the program runs without a screen.
class FileJob final : public PdfJob {
public:
    // No printer is involved, so the page size is that of a default Paper.
    explicit FileJob(const std::wstring& path) : PdfJob(Paper()), path(path) {}

private:
    std::optional<std::wstring> Send(const std::string& pdf) override {
        std::ofstream file(TmsKernel::NativePath(path), std::ios::binary);
        // Without the flush, a full disk might show up only when the stream is closed, after
        // success was reported.
        if (file << pdf << std::flush) return {};
        return TmsKernel::FromUtf8(std::generic_category().message(errno));
    }

    const std::wstring path;
};

}  // namespace

std::unique_ptr<PrintJob> PrintJob::Ask(CWnd* owner, const std::wstring& title) {
    if (IDisplay::Get().IsHeadless()) {
        CFileDialog dialog(FALSE, L"pdf");
        return dialog.DoModal() == IDOK ? std::make_unique<FileJob>(dialog.GetPathName()) : nullptr;
    }
    std::unique_ptr<TmsDisplay::IPrinters> printers = TmsDisplay::FindPrinters();
    if (!printers) {
        TmsComponent::MessageMgr::ShowMessage(Resources::GetString(noPrinterText));
        return nullptr;
    }
    PrintDialog dialog(*printers, owner);
    if (dialog.DoModal() != IDOK) return nullptr;
    // Only the ownership moves: the dialog's reference to the printers stays valid, and its
    // settings are copied into the job.
    return std::make_unique<PrinterJob>(std::move(printers), dialog.settings, title);
}

bool PrintJob::Finish() {
    const std::optional<std::wstring> refusal = HandOver();
    if (refusal) ShowRefusal(*refusal);
    return !refusal;
}

// An empty reason is still a failure. It gets a text of its own, since there is nothing to insert
// into the usual one.
void PrintJob::ShowRefusal(const std::wstring& reason) {
    TmsComponent::MessageMgr::ShowError(
        reason.empty() ? Resources::GetString(noAnswerText)
                       : Str::FormatTexts(Resources::GetString(refusedText).c_str(), {reason}));
}
