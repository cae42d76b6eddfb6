#include "commandbars/KeyMgr.h"

#include "commandbars/KeyTable.h"
#include "items/KnownGuids.h"

WCmnUI_KeyMgr::WCmnUI_KeyMgr(ICmnUI_FrameWrkMgr* frameworkManager, const WXmlCompositeNode& section)
    : frameworkManager(frameworkManager), section(section) {
    for (const WXmlNode& table : section.GetNodes(L"table", true))
        GetTable(table.Attribute(L"@tableID").GetString());
}

WCmnUI_KeyMgr::~WCmnUI_KeyMgr() = default;

const WCmnUI_KeyMgr::Str& WCmnUI_KeyMgr::GetMainTableID() {
    if (!mainTableId.IsEmpty()) return mainTableId;
    if (section.GetNode(WXPath::Format(L"table[@tableID='%s']", kMainShortcutTable)).IsValid()) {
        mainTableId = kMainShortcutTable;
    } else {
        // The application's first table is the main one. The argument `true` makes GetNode keep the
        // application's order. Otherwise the tables in the user's document would come first.
        mainTableId = section.GetNode(L"table", true).Attribute(L"@tableID").GetString();
    }
    return mainTableId;
}

_ICmnUI_KeyTable* WCmnUI_KeyMgr::GetTable(const Str& tableId) {
    const auto known = tables.find(tableId);
    if (known != tables.end()) return known->second.get();
    auto table = std::make_unique<WCmnUI_KeyTable>(frameworkManager, section, tableId);
    if (!table->Init()) return nullptr;
    return tables.emplace(tableId, std::move(table)).first->second.get();
}

int WCmnUI_KeyMgr::GetTableCount() { return static_cast<int>(section.GetNodes(L"table", true).Count()); }
bool WCmnUI_KeyMgr::IsCustomized() { return section.ReadableAttribute(L"@customized").GetBool(); }
