#pragma once

#include <map>
#include <vector>

#include "binding/List.h"
#include "platform/bindery/data-source.h"
#include "uiconfig/XmlContainer.h"

// System information for technical support: one table for each category, filled when it is first needed, and
// a text file with all categories. Create a new data source for each dialog.
class WSysInfoDS : public DataSource<WSysInfoDS> {
public:
    using Str = TmsStringT<wchar_t>;
    enum Category { System = 0, Display = 1, Printers = 2, ProgramFiles = 3, SystemDlls = 4 };

    void FillDataSourceMap();

    void BuildCategories();  // to be called before ShowDialog
    void ShowDialog();

private:
    struct CategoryInfo;
    static const CategoryInfo* FindCategory(int category);  // null: there is no such category

    WCmnUI_ListItem GetSelectedCategory();
    void SetSelectedCategory(const WCmnUI_ListItem& item);
    WCmnUI_List GetCategoryList() { return categoryList; }
    WXmlNode BuildListColumns();
    WXmlNode GetItemsList();
    void SaveInfo();
    void CloseDialog();
    void OnHelp();

    // AddLine adds a line to the text file and to the table of the category. In the line, tabs separate the
    // fields of the table row. A line with too few fields is added only to the text file. AddRow and
    // AddFields change only the table.
    void AddLine(int category, const Str& line);
    void AddRow(int category, const Str& line);
    void AddFields(int category, const std::vector<Str>& fields);
    template <class... A>
    void AddResourceLine(int category, unsigned resource, const A&... arguments);
    void CollectWhenEmpty(int category);
    Str GetReport();

    // Collectors
    void CollectSystem();
    void CollectDrives();
    void CollectDisplay();
    void CollectPrinters();
    void CollectProgramFiles();
    void CollectSystemDlls();
    void AddMonitor(const Str& device, const Str& adapter, const Str& monitor);
    bool AddPrinters(unsigned kind);  // false: a printer could not be opened
    static std::vector<Str> FileVersion(const Str& folder, const Str& pattern);

    WXmlDoc document;
    WCmnUI_List categoryList;
    int selectedCategory = 0;
    std::map<int, XmlContainer> categoryItems;
    std::map<int, std::vector<Str>> categoryLines;
};
