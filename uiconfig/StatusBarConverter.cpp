/*
 * Replaces the single status bar in an exported document with the separate bars that a table lists
 * for the application. Convert takes the old bar out of the document but goes on reading it: its
 * container gives the look that the new bars fall back on, and the modes inside give the items.
 * The members imageSize and itemFace carry that look to ConvertPart, so Convert sets them before
 * it goes through the table. AddRelatedBars runs last, because it skips bars that the document has
 * by then.
 */
#include "uiconfig/StatusBarConverter.h"

#include <algorithm>
#include <span>

using Str = TmsStringT<wchar_t>;

namespace {

constexpr const wchar_t* outerMode = L"3ae1b504-2286-20aa-4bcb-181519c61ba8";

// One of the bars that replace the old status bar. Its items are copied from the mode `oldMode` of the old
// bar. If `oldMode` is null, the new bar is empty.
struct Part {
    const wchar_t* oldMode;
    const wchar_t* bar;
};
// Two entries can name the same mode, as the fourth and fifth do. Both bars then get a copy of its
// items.
constexpr Part partsOfLayout[] = {
    {L"bc175625-191c-4b95-9053-756e5eee26fe", L"e3fd682c-1652-dea4-4b88-f6cb551bd23c"},
    {nullptr, L"b5722c46-73fb-bead-4742-1f697eaa9283"},
    {nullptr, L"8fcad834-cb64-9f85-4d29-9c5a8f81b342"},
    {L"76d73481-9076-44c9-821c-52de9408cce2", L"43b00301-e203-c798-44e8-e2afb122b62e"},
    {L"76d73481-9076-44c9-821c-52de9408cce2", L"323241dc-2c73-5281-4b7a-6cf079d4dc33"},
    {L"90c75c4c-3c5e-4866-94bc-40ad8ec201bf", L"74735a1d-f413-fd83-4e51-d608c08ae9fa"},
    {L"511d538b-be25-45d5-91fd-ad548dcfe11f", L"58d59a3f-350e-1692-4adf-855194daa6cd"},
};
constexpr Part partsOfPictures[] = {
    {L"ddf6cd6a-3b80-4d34-a8ef-0f92b5264677", L"37b9f71a-2a01-e1b8-4c3d-32db31e1def2"},
    {nullptr, L"47428c9f-7325-819e-4aa6-b2a8732ca25d"},
    {L"cb2b448c-6cdc-4fb0-9d11-9bb7c1a23a8a", L"94176aae-18de-c5b6-4fa7-ea2afc1e5d10"},
    {L"20a59b25-4cbc-49ec-90c9-07f0f823cc08", L"88a729de-03de-b28c-4dd0-3bd411838b0d"},
    {L"b972ccae-5ea5-494e-914f-8a8e16201e68", L"5e3ec2f1-98c0-4233-a879-e9edc696dc91"},
};
std::span<const Part> PartsOf(const Str& applicationName) {
    if (applicationName == L"Brevanto" || applicationName == L"Tamso Draftovo") return partsOfLayout;
    if (applicationName == L"Tamso Pixmoria") return partsOfPictures;
    return {};
}

// ConvertPart gives these items their text to the right of the image, unless the item has a
// setting of its own.
constexpr const wchar_t* itemsWithTextBeside[] = {
    L"3ea91190-6c41-4d52-a221-e59fb46a5828", L"8c5788af-83c6-4ff7-bf11-ce603cf13c08",
    L"dc7d43d6-ba6c-4c74-80e9-a1ee698c3e31", L"2cc02de0-e731-4d5c-8665-ea818d838a1a",
    L"7b4bf14a-a129-4c4f-b924-fcab81185119", L"e6f93da2-6111-4d1c-a24c-5c1283b8910c",
};
bool HasTextBeside(const Str& guid) {
    return std::any_of(std::begin(itemsWithTextBeside), std::end(itemsWithTextBeside),
                       [&](const wchar_t* item) { return EqualsNoCase(guid, item); });
}

// XPath compares text exactly, so in contrast to HasTextBeside this finds a bar only if the case
// of the GUID matches too.
WXPath BarPath(const Str& guid) { return WXPath::Format(L"commandBarData[@guid='%s']", guid); }

// Copies an attribute from the mode. If the mode lacks it, uses the value of the bar.
void SetLook(const WXmlNode& toolbar, const wchar_t* name, const WXmlNode& mode, const Str& ofBar) {
    if (mode.Attribute(name).Exists())
        toolbar.CopyAttributeFrom(mode, name);
    else if (!ofBar.IsEmpty())
        toolbar.Attribute(name).SetString(ofBar);
}

}  // namespace

bool WUserUIConfig::StatusBarConverter::Convert() {
    const WXmlNode bars = exported.GetRootNode().GetNode(L"//uiConfig/commandBars");
    const WXmlNode oldBar = bars.GetNode(BarPath(barGuid));
    // Comes before the new bar is created under the same GUID, since otherwise two bars would have
    // it. The code below still reads from the removed node.
    oldBar.Prune();
    if (PartsOf(applicationName).empty()) {  // no parts known for this program: keeps the user's current bar
        AddRelatedBars();
        return true;
    }
    const WXmlNode oldContainer = oldBar.GetNode(L"container");
    imageSize = oldContainer.Attribute(L"@imageSize").GetString();
    itemFace = oldContainer.Attribute(L"@itemFace").GetString();

    // The bar with the old GUID stays in the document, but with an empty toolbar. The items go to
    // the bars of the table.
    const WXmlNode newBar = bars.CreateChild(L"commandBarData");
    newBar.Attribute(L"@guid").SetString(barGuid);
    const WXmlNode toolbar = newBar.CreateChild(L"toolbar");
    SetLook(toolbar, L"@imageSize", WXmlNode(), imageSize);
    SetLook(toolbar, L"@itemFace", WXmlNode(), itemFace);

    const WXmlNode oldModes = oldContainer.GetNode(WXPath::Format(L"container[@modeID='%s']", outerMode));
    for (const auto& [oldMode, part] : PartsOf(applicationName)) {
        if (oldMode)
            ConvertPart(oldModes, bars, oldMode, part);
        else
            CreatePart(bars, part);
    }
    // Has to follow the loop: a related bar that the loop has just created must count as present,
    // or the user's version would be added beside it.
    AddRelatedBars();
    return true;
}

WXmlNode WUserUIConfig::StatusBarConverter::CreatePart(const WXmlNode& bars, const wchar_t* partGuid) {
    const WXmlNode bar = bars.CreateChild(L"commandBarData");
    bar.Attribute(L"@guid").SetString(partGuid);
    const WXmlNode toolbar = bar.CreateChild(L"toolbar");
    toolbar.Attribute(L"@locked").SetString(L"true");
    toolbar.Attribute(L"@type").SetString(L"toolbar");
    toolbar.Attribute(L"@dock").SetString(L"fill");
    return toolbar;
}

void WUserUIConfig::StatusBarConverter::ConvertPart(const WXmlNode& oldModes, const WXmlNode& bars,
                                                    const wchar_t* oldMode, const wchar_t* partGuid) {
    const WXmlNode mode = oldModes.GetNode(WXPath::Format(L"container[@modeID='%s']", oldMode));
    const WXmlNode existing = bars.GetNode(BarPath(partGuid));
    // A bar that is already in the export keeps its items, and those of the mode are added to
    // them. Its look is overwritten where the mode or the old bar has a value.
    const WXmlNode toolbar = existing.IsValid() ? existing.GetNode(L"toolbar") : CreatePart(bars, partGuid);
    SetLook(toolbar, L"@itemFace", mode, itemFace);
    SetLook(toolbar, L"@imageSize", mode, imageSize);
    for (const WXmlNode& item : mode.GetNodes(L"item")) {
        // The clone leaves the mode intact for a second table entry that names it, and the change
        // below does not touch the original item.
        const WXmlNode copy = item.Clone(true);
        if (!copy.Attribute(L"@itemFace").Exists() && HasTextBeside(copy.Attribute(L"@guidRef").GetString()))
            copy.Attribute(L"@itemFace").SetString(L"textRightOfImage");
        toolbar.Graft(copy);
    }
}

// Copies the user's current status bar, and the bars that belong to it, to `exported`, except those that
// `exported` already contains. Otherwise the import that follows could replace the user's bars with the
// application's.
void WUserUIConfig::StatusBarConverter::AddRelatedBars() {
    const WXmlNode bars = exported.GetRootNode().GetNode(L"//uiConfig/commandBars");
    // The root element here is uiConfig itself, whereas the path for the export finds uiConfig at
    // any depth.
    const WXmlNode ownBars = userDocument.GetRootNode().GetNode(L"commandBars");
    for (const Str& guid : relatedBars)
        if (const WXmlNode own = ownBars.GetNode(BarPath(guid));
            own.IsValid() && !bars.DoesNodeExist(BarPath(guid)))
            bars.Graft(own.Clone(true));
}
