/*
 * Fills a dialog with tables of system information, one for each category, and saves all of them
 * as a text file. BuildCategories must run before the dialog opens, because it creates the
 * containers that take the table rows. A table is collected when its rows are first read or the
 * report is saved. A collected line can go to two places: categoryLines, from which GetReport
 * builds the text, and categoryItems, from which the dialog gets its rows. The category number
 * links the list entries, both maps and the array in FindCategory.
 */
#include "datasources/SysInfoDS.h"

#include <span>

#include "datasources/DialogDataContext.h"
#include "platform/host.h"
#include "platform/kernel/text.h"
#include "platform/resources.h"
#include "platform/utils/services.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr wchar_t sysInfoDialog[] = L"7ed05b73-d6f2-7182-4b12-24d93a6e7e67";

struct Column {
    const wchar_t* attribute;
    const wchar_t* width;
};
constexpr Column pairColumns[] = {{L"@pairedItemName", L"30%"}, {L"@pairedItemValue", L"70%"}};
constexpr Column printerColumns[] = {{L"@printerName", L"37%"}, {L"@driverName", L"10%"},
                                     {L"@driverVer", L"10%"},   {L"@driverDate", L"13%"},
                                     {L"@driverSize", L"10%"},  {L"@printerPort", L"20%"}};
constexpr Column fileColumns[] = {
    {L"@fileName", L"25%"}, {L"@fileVer", L"25%"}, {L"@date", L"25%"}, {L"@fileSize", L"25%"}};

// Splits a line at its tabs into at most `maxFields` fields. The last field may contain further tabs.
std::vector<Str> SplitLine(const Str& line, size_t maxFields) {
    std::vector<Str> fields;
    // The loop ends when `start` reaches the length, so an empty line gives no fields, and a tab
    // at the very end gives no empty last field. With `maxFields` 2, a line of a, b and c
    // separated by tabs becomes two fields: a, and then b and c with their tab.
    for (int start = 0; start < line.GetLength();) {
        const int tab = fields.size() + 1 < maxFields ? line.Find(L'\t', start) : -1;
        if (tab < 0) {
            fields.push_back(line.Mid(start));
            break;
        }
        fields.push_back(line.Mid(start, tab - start));
        start = tab + 1;
    }
    return fields;
}

}  // namespace

struct WSysInfoDS::CategoryInfo {
    const wchar_t* caption;
    void (WSysInfoDS::*collect)();
    std::span<const Column> columns;
};

const WSysInfoDS::CategoryInfo* WSysInfoDS::FindCategory(int category) {
    // The category number is the index, so the rows must stand in the order of the enum Category.
    // The range check below keeps other numbers out of the array.
    static constexpr CategoryInfo categories[] = {
        {L"4a788762-fb5e-47bd-9535-0191233a64c8", &WSysInfoDS::CollectSystem, pairColumns},
        {L"fe7c1005-d0a1-464b-ade8-cd352f1ad80c", &WSysInfoDS::CollectDisplay, pairColumns},
        {L"54742185-352f-4694-a99f-729b97416c2d", &WSysInfoDS::CollectPrinters, printerColumns},
        {L"d094a25b-51ff-4d03-a5ce-70707f959922", &WSysInfoDS::CollectProgramFiles, fileColumns},
        {L"0d623c5b-6b44-4dd6-a634-3064a9b330d7", &WSysInfoDS::CollectSystemDlls, fileColumns},
    };
    return category >= System && category <= SystemDlls ? &categories[category] : nullptr;
}

void WSysInfoDS::FillDataSourceMap() {
    RegisterReadWriteProperty<&WSysInfoDS::GetSelectedCategory, &WSysInfoDS::SetSelectedCategory>(
        L"SystemCategorySelected");
    RegisterProperty<&WSysInfoDS::GetCategoryList>(L"SystemCategoryList");
    RegisterXmlNodeProperty<&WSysInfoDS::BuildListColumns>(L"SystemInfoHeaders");
    RegisterXmlNodeProperty<&WSysInfoDS::GetItemsList>(L"SystemItemsList");
    RegisterMethod<&WSysInfoDS::SaveInfo>(L"SaveInfo");
    RegisterMethod<&WSysInfoDS::CloseDialog>(L"CloseDialog");
    RegisterMethod<&WSysInfoDS::OnHelp>(L"OnHelp");
}

void WSysInfoDS::BuildCategories() {
    document.LoadFromString(L"<WSysInfoDS/>");
    categoryList.RemoveAll();
    categoryItems.clear();
    categoryLines.clear();
    for (int category = System; category <= SystemDlls; ++category) {
        categoryList.AddItem(Framework::Resources::GetString(FindCategory(category)->caption),
                             static_cast<unsigned long long>(category));
        categoryItems[category] = XmlContainer(document.CreateNode(L"container"));
    }
    selectedCategory = System;
}

void WSysInfoDS::ShowDialog() { Framework::ShowDialogOf(*this, sysInfoDialog); }
void WSysInfoDS::CloseDialog() {
    Framework::CloseDialogOf(*this, sysInfoDialog, IUserInterfaceMgr::CloseWithOK);
}
void WSysInfoDS::OnHelp() { HelpUtils::ShowHelp(15, L"IDDH_SYSTEM_INFO_DLG"); }

// Finds the entry by the category number that BuildCategories stored as its item data. The list
// must be filled before, since the search result is dereferenced at once.
WCmnUI_ListItem WSysInfoDS::GetSelectedCategory() {
    return *categoryList.FindByItemData(static_cast<unsigned long long>(selectedCategory), true);
}

void WSysInfoDS::SetSelectedCategory(const WCmnUI_ListItem& item) {
    if (item.GetItemData() == GetSelectedCategory().GetItemData()) return;
    selectedCategory = static_cast<int>(item.GetItemData());
    UpdateListeners(L"SystemCategorySelected,SystemItemsList,SystemInfoHeaders");
}

WXmlNode WSysInfoDS::BuildListColumns() {
    const CategoryInfo* const info = FindCategory(selectedCategory);
    if (!info) return {};
    XmlContainer columns(document.CreateNode(L"container"));
    for (const auto& [attribute, width] : info->columns) {
        const WXmlNode column = columns.CreateItem();
        // The list finds a cell by the attribute that AddFields writes, so both take the name from
        // the same Column.
        column.Attribute(L"@xpath").SetString(attribute);
        column.Attribute(L"@length").SetString(width);
    }
    return columns;
}

WXmlNode WSysInfoDS::GetItemsList() {
    const auto found = categoryItems.find(selectedCategory);
    if (found == categoryItems.end()) return {};
    CollectWhenEmpty(selectedCategory);
    return found->second.GetNode().Clone(true);
}

// A row in the container marks the category as collected, so reading it a second time does not add
// the rows again. `category` must be a valid number, as the entry from FindCategory is used
// without a check.
void WSysInfoDS::CollectWhenEmpty(int category) {
    if (!categoryItems[category].GetNode().DoesNodeExist(L"*")) (this->*FindCategory(category)->collect)();
}

// Lines and rows

void WSysInfoDS::AddLine(int category, const Str& line) {
    categoryLines[category].push_back(line);
    AddRow(category, line);
}

void WSysInfoDS::AddRow(int category, const Str& line) {
    if (const CategoryInfo* const info = FindCategory(category))
        AddFields(category, SplitLine(line, info->columns.size()));
}

void WSysInfoDS::AddFields(int category, const std::vector<Str>& fields) {
    const std::span<const Column> columns = FindCategory(category)->columns;
    const auto container = categoryItems.find(category);
    // SplitLine gives no more fields than there are columns, so a line from AddRow fails this
    // count only when it is too short, such as one with five fields for the six printer columns.
    if (container == categoryItems.end() || fields.size() != columns.size()) return;
    const WXmlNode row = container->second.CreateItem();
    for (size_t i = 0; i < columns.size(); ++i) row.Attribute(columns[i].attribute).SetString(fields[i]);
}

// The report

void WSysInfoDS::SaveInfo() {
    // Also collects the categories that the user has not opened, or they would be absent from the
    // report.
    for (const auto& [category, items] : categoryItems) CollectWhenEmpty(category);
    const Str folder = GetUserProfileConfigDir(), path = SystemIO::Path::Combine(folder, L"sysinfo.txt");
    const bool saved = TmsKernel::CreateFolders(folder.AsView()) &&
                       TmsKernel::ReplaceFile(path.AsView(), TmsPlatform::ToUtf8(GetReport().AsView()));
    // Shows the native form of the path, which other programs understand.
    const Str shown = TmsPlatform::FromUtf8(TmsKernel::NativePath(path.AsView()));
    TmsComponent::MessageMgr::ShowMessage(UTLLoadStringEx(saved ? 17992 : 17993, shown));
}

Str WSysInfoDS::GetReport() {
    Str report;
    // The map is ordered by category number and has an entry only after AddLine, so a category
    // without lines gets no heading.
    for (const auto& [category, lines] : categoryLines) {
        const CategoryInfo* const info = FindCategory(category);
        report += (info ? Framework::Resources::GetString(info->caption) : Str()) + L"\n";
        for (const Str& line : lines) report += line + L"\n";
        // With the line break of the last line, this leaves two empty lines before the next
        // caption.
        report += L"\n\n";
    }
    return report;
}
