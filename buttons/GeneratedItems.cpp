#include "buttons/GeneratedItems.h"

#include "binding/IDataContext.h"
#include "buttons/DynamicButton.h"
#include "buttons/DynamicMenu.h"
#include "platform/resources.h"
#include "uiconfig/IGlobalItemPropMgr.h"
#include "uiconfig/TempXmlGlobalItemProperties.h"

using Framework::TextParser;
using Str = TmsStringT<wchar_t>;

GeneratedEntryText::GeneratedEntryText(const Str& text, const Str& defaultTooltip) : tooltip(defaultTooltip) {
    if (text.IsEmpty()) return;
    TextParser::GetCaptionText(text, caption);
    TextParser::GetTipText(text, tooltip);
    TextParser::GetTipGuid(text, tooltipGuid);
    TextParser::GetVersionNewIn(text, newForVersion);
    if (caption.IsEmpty()) caption = text;
    if (tooltip.IsEmpty()) tooltip = defaultTooltip;
}

WCmnUI_Guid MakeGeneratedItem(const WXmlNode& entry, const GeneratedEntryDefaults& defaults) {
    const auto read = [&](const wchar_t* name, const Str& missing = {}) {
        return entry.Attribute(name).GetString(missing);
    };
    if (const Str existing = read(L"@guid"); !existing.IsEmpty()) return existing;

    IDataContext* const context = defaults.context;
    ICmnUI_FrameWrkMgr* const manager = context->GetFrameworkManager();
    const GeneratedEntryText text(read(L"@text"), defaults.tooltip);
    if (entry.DoesNodeExist(L"container")) {
        if (!entry.DoesNodeExist(L"container/itemData")) return {};
        auto* const menus = dynamic_cast<WDynamicMenuFactory*>(
            WControlTypeRegistrar::GetInstance().GetFactory(*manager, L"dynamicMenu"));
        return menus->CreateSubMenuItem(text.caption, text.tooltip, text.tooltipGuid, defaults.owner, entry,
                                        context);
    }

    const WCmnUI_Guid guid = WCmnUI_Guid::NewGuid();
    auto* const properties =
        new WCmnUI_TempXmlGlobalItemProperties(InternalMgrOf(manager), context, guid, entry);
    context->GetGIPMgr()->AddItemProperties(guid, properties);
    properties->SetCommandId(static_cast<unsigned>(entry.Attribute(L"@placeholderCommandID").GetInt()));
    WDynamicButtonFactory::SetupItemProperties(guid, context,
                                               {.caption = text.caption,
                                                .tooltip = text.tooltip,
                                                .tooltipGuid = text.tooltipGuid,
                                                .icon = read(L"@icon"),
                                                .controlType = read(L"@type", L"button"),
                                                .check = read(L"@check", defaults.check),
                                                .radio = read(L"@radio", defaults.radio),
                                                .enable = read(L"@enable", defaults.enable),
                                                .category = defaults.category,
                                                .newForVersion = defaults.newForVersion});
    return guid;
}
