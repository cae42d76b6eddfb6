#include "uiconfig/ApplySheet.h"

#include <vector>

#include "platform/xml/transform.h"

namespace {

// Tells which program a document belongs to, and whether it has a <frame>. This is read before and after a
// style sheet changes the document, to check that the program can still start with the result.
struct Owner {
    std::vector<TmsStringT<wchar_t>> names;
    bool isUserDocument = false, hasFrame = false;
};
Owner ReadOwner(const WXmlNode& root) {
    const WXmlNode info = root.GetNode(L"//applicationInfo");
    Owner owner{
        {root.GetName()}, info.Attribute(L"@userConfiguration").GetBool(), root.DoesNodeExist(L"frame")};
    if (info.IsValid())
        for (const wchar_t* name : {L"@name", L"@framework", L"@version", L"@userConfiguration"})
            owner.names.push_back(info.Attribute(name).GetString());
    return owner;
}

}  // namespace

bool ApplySheet(const WXmlDoc& doc, const WXmlDoc& sheet) {
    const Owner before = ReadOwner(doc.GetRootNode());
    return TmsXml::ApplyStyleSheet(doc, sheet, [&](const WXmlNode& root) {
        const Owner after = ReadOwner(root);
        // The program cannot start if the application's document has lost its <frame>. The user's document
        // does not need a <frame>.
        return after.names == before.names && (before.isUserDocument || !before.hasFrame || after.hasFrame);
    });
}
