/*
 * Checks two ways of changing a document without losing its original content: laying a user
 * document over an application document, and applying style sheets in place. The tests of layers
 * read and write through composite nodes and then look at the user document to see what was
 * created there. The tests of style sheets build each sheet from common copying rules plus a few
 * templates, apply it to a small document and compare its text, and in places the identity of its
 * nodes. Both fixtures load their documents again before each test.
 */
#include "platform/xml.h"
#include "tests/support/folder.h"

#include <libxml/xmlmemory.h>

#include <fstream>

namespace {

using Str = TmsStringT<wchar_t>;

// Provides an application document with items, bars and keys, and a user document laid over it.
// The identifying attributes differ by element: guid, tableID, itemRef and guidRef all occur.
class LayersTest : public testing::Test {
protected:
    // A failed assertion in SetUp keeps the body of the test from running on incomplete documents.
    void SetUp() override {
        ASSERT_TRUE(application.LoadFromString(
            L"<ui><items><item guid='1' text='One' dock='top'/><item guid='2' text='Two'/></items>"
            L"<bars><bar guid='b' type='menu'><modes><item guidRef='1'/></modes></bar></bars>"
            L"<keys><table tableID='t'><keySequence itemRef='1'><key ctrl='true'>K</key></keySequence>"
            L"<keySequence itemRef='2'><key>L</key></keySequence></table><table tableID='u'/></keys></ui>"));
        // The user document starts with nothing but its top element, so whatever a test finds in
        // it was created by the calls under test.
        ASSERT_TRUE(user.LoadFromString(L"<ui/>"));
    }
    WXmlCompositeNode Make(const wchar_t* path) { return WXmlCompositeNode(application, user, path); }
    // Joins the values in the order of the list, so that one comparison checks the number, the
    // choice and the order of the nodes.
    static std::wstring Ids(const WXmlNodeList& nodes, const wchar_t* name) {
        std::wstring ids;
        for (const WXmlNode& node : nodes) ids += node.Attribute(name).GetString().c_str();
        return ids;
    }

    WXmlDoc application, user;
};

TEST_F(LayersTest, ValuesOfUserOverrideThoseOfApplication) {
    const WXmlCompositeNode item = Make(L"items/item[@guid='1']");
    // Both accessors are obtained before the user document has such an item, so they must notice
    // later changes by themselves.
    WXmlValueAccessor text = item.ReadableAttribute(L"@text"), own = item.WriteableAttribute(L"@text");
    EXPECT_TRUE(item.Validate());
    EXPECT_EQ(text.GetString(), L"One");
    EXPECT_FALSE(own.Exists());
    // Writing creates the path in the user document with only the identifying attribute and the
    // written one. `dock` is not copied and is still read from the application.
    own.SetString(L"Mine");
    EXPECT_EQ(text.GetString(), L"Mine");
    EXPECT_EQ(item.ReadableAttribute(L"@dock").GetString(), L"top");
    EXPECT_EQ(user.GetXml(), L"<ui><items><item guid=\"1\" text=\"Mine\"/></items></ui>");
    // Deletes the value of the user only, so the value of the application shows through again.
    text.Delete();
    EXPECT_EQ(text.GetString(), L"One");
    EXPECT_EQ(application.GetRootNode().GetNode(L"items/item").Attribute(L"@text").GetString(), L"One");
    EXPECT_FALSE(Make(L"items/item[@guid='9']").Validate());
    EXPECT_FALSE(WXmlCompositeNode().Validate());
}

TEST_F(LayersTest, CreatesNodeOfUserForPath) {
    // `copies` tells whether the content of the application's node is taken over, and a null
    // `made` means that no node may be created. The path need not name identifying attributes:
    // keys/table[1] finds the application's table t, and the new element gets that tableID.
    // Likewise //modes creates the parents bars and bar b. A node that exists nowhere can be
    // created from its conditions, as with bar new, but *[9] matches nothing and does not say what
    // to create.
    const struct {
        const wchar_t* path;
        bool copies;
        const wchar_t* made;
    } cases[] = {
        {L"bars/bar[@guid='b']", true,
         L"<ui><bars><bar guid=\"b\" type=\"menu\"><modes><item guidRef=\"1\"/></modes></bar></bars></ui>"},
        {L"bars/bar[@guid='b']", false, L"<ui><bars><bar guid=\"b\"/></bars></ui>"},
        {L"bars/bar[@type='host'][@guid='new']", true,
         L"<ui><bars><bar type=\"host\" guid=\"new\"/></bars></ui>"},
        {L"keys/table[1]", false, L"<ui><keys><table tableID=\"t\"/></keys></ui>"},
        {L"//modes", false, L"<ui><bars><bar guid=\"b\"><modes/></bar></bars></ui>"},
        {L"keys/table[1]/..", false, L"<ui><keys/></ui>"},
        {L"keys/*[9]", false, nullptr},
    };
    for (const auto& [path, copies, made] : cases) {
        // Each case needs an empty user document, because the whole text is compared.
        user.LoadFromString(L"<ui/>");
        WXmlCompositeNode node = Make(path);
        EXPECT_EQ(node.CreateReadWriteNode(copies, false), made != nullptr) << path;
        EXPECT_EQ(node.GetReadWriteNode().IsValid(), made != nullptr);
        EXPECT_EQ(user.GetXml(), made ? made : L"<ui/>") << path;
    }
    // The last path names the node to copy from: bar c exists in neither document and receives the
    // content of the application's bar b.
    WXmlCompositeNode second(application, user, L"bars/bar[@guid='c']", L"bars/bar[@guid='b']");
    EXPECT_TRUE(second.CreateReadWriteNode(true, false));
    EXPECT_EQ(
        user.GetRootNode().GetNode(L"bars/bar[@guid='c']/modes/item").Attribute(L"@guidRef").GetString(),
        L"1");
}

TEST_F(LayersTest, SearchesReturnElementsOfUserInsteadOfReplacedOnes) {
    // Table t exists in both documents and u only in the application. The user has a further table
    // and assigns Ctrl+K to command 9 instead of 1.
    user.LoadFromString(
        L"<ui><keys><table tableID='own'/><table tableID='t'>"
        L"<keySequence itemRef='9'><key ctrl='true'>K</key></keySequence></table></keys></ui>");
    const WXmlCompositeNode keys = Make(L"keys");
    // With true, the order of the application counts: t, u, and then the table that only the user
    // has. With false, the user's tables come first in their own order, own and t, followed by u.
    EXPECT_EQ(Ids(keys.GetNodes(L"table", true), L"@tableID"), L"tuown");
    EXPECT_EQ(Ids(keys.GetNodes(L"table", false), L"@tableID"), L"owntu");

    // Ctrl+K belongs only to the command to which the user has assigned it.
    const WXmlCompositeNode table(keys, L"/table[@tableID='t']");
    // The user's sequence for 9 comes first, then the application's for 2. The application's
    // sequence for 1 is left out because it has the same key, although its itemRef is different.
    EXPECT_EQ(Ids(table.GetNodes(L"keySequence", false), L"@itemRef"), L"92");
    EXPECT_FALSE(table.GetNode(L"keySequence[@itemRef='1']").IsValid());
    // The path starts at the top of the documents, not at this table. The user has own and t, the
    // application t and u, which makes four attributes, with t occurring twice.
    EXPECT_EQ(table.GetNodes(L"//table/@tableID").Count(), 4u) << "attributes of both documents are returned";

    // When both layers are the same document, each table must be returned once, not once per
    // layer.
    const WXmlCompositeNode same(application, application, L"keys");
    EXPECT_EQ(Ids(same.GetNodes(L"table", true), L"@tableID"), L"tu");
}

// Provides a small document and a function that builds sheets for it. The sheets copy everything
// except what the templates of a test change.
class StyleSheetTest : public testing::Test {
protected:
    static WXmlDoc Sheet(const std::wstring& templates, const std::wstring& everything = L"node()|@*") {
        WXmlDoc sheet;
        EXPECT_TRUE(sheet.LoadFromString(
            (L"<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform' "
             L"xmlns:export='export'"
             L" xmlns:exsl='http://exslt.org/common' extension-element-prefixes='exsl'>"
             L"<export:data><ui><bars><bar guid='3'/><bar guid='1' new='1'/></bars></ui></export:data>"
             L"<xsl:template match=\"node()[count(*)='0']|@*\"><xsl:copy-of select='.'/></xsl:template>"
             L"<xsl:template match='node()'><xsl:copy><xsl:apply-templates select='" +
             everything + L"'/></xsl:copy></xsl:template>" + templates + L"</xsl:stylesheet>")
                .c_str()));
        return sheet;
    }
    void SetUp() override {
        // Bar 1 also occurs in the data of the sheet, with another attribute, while bar 2 does
        // not. The tests use this to tell updated nodes from removed ones.
        doc.LoadFromString(L"<ui a='1'><keep/><bars><bar guid='1' old='1'/><bar guid='2'/></bars></ui>");
    }

    WXmlDoc doc;
};

TEST_F(StyleSheetTest, ResultUpdatesExistingNodes) {
    // The handles are taken before the sheet is applied, so that the nodes can be compared
    // afterwards.
    const WXmlNode root = doc.GetRootNode(), kept = root.GetNode(L"bars/bar[1]"),
                   removed = root.GetNode(L"bars/bar[2]");
    EXPECT_TRUE(
        doc.ApplyXSLT(Sheet(L"<xsl:template match='ui/bars'>"
                            L"<xsl:copy-of select=\"document('')/*/export:data/ui/bars\"/></xsl:template>")));
    EXPECT_EQ(doc.GetXml(),
              L"<ui a=\"1\"><keep/><bars><bar guid=\"3\"/><bar guid=\"1\" new=\"1\"/></bars></ui>");
    EXPECT_EQ(doc.GetRootNode(), root);
    // Bar 1 was the first child and is now the second, yet it is the same node: children are
    // matched by identity, not by position. Its attributes were exchanged in place.
    EXPECT_EQ(root.GetNode(L"bars/bar[2]"), kept);
    // The removed bar is the top of its own tree, so a path from the top no longer finds `ui`.
    EXPECT_FALSE(removed.GetNode(L"/ui").IsValid());
    // A sheet that is not loaded gives false instead of an exception.
    EXPECT_FALSE(doc.ApplyXSLT(WXmlDoc()));

    // KeyOf includes the namespace, so the old element is not matched with the new one. If it
    // were, it would stay in the tree with its former namespace, because Overlay changes only
    // attributes and children.
    doc.LoadFromString(L"<ui><n:bars xmlns:n='other'/></ui>");
    doc.ApplyXSLT(Sheet(L"<xsl:template match='ui/*'><bars/></xsl:template>"));
    EXPECT_EQ(doc.GetRootNode().GetNode(L"*").GetName(), L"bars") << "the same name in another namespace";
}

// To save time, elements that a style sheet only copies are not transformed. With the condition [true()] in
// the sheet, these elements are transformed, too, so that the results of both ways can be compared.
TEST_F(StyleSheetTest, TransformingOnlyChangedPartsGivesSameResult) {
    // Contains attributes, a comment, text beside an element, and elements with and without
    // children, so that the templates below meet each kind.
    constexpr wchar_t content[] =
        L"<ui a='1'><keep/><bars a='1' b='2'><!--c--><bar guid='1' old='1'><x/>text</bar><bar "
        L"guid='2'/></bars></ui>";
    const std::wstring all = L"<xsl:apply-templates select='@*|node()'/>", copy = L"<xsl:copy>" + all;
    const auto at = [](const std::wstring& pattern, const std::wstring& body) {
        return L"<xsl:template match=\"" + pattern + L"\">" + body + L"</xsl:template>";
    };
    // Changes only the first bar. The second has no child elements, so the general rule for such
    // nodes, with priority 0.5 against 0, still copies it whole. This puts a changed and an
    // unchanged sibling below the same parent.
    const std::wstring marked =
        at(L"bar", L"<xsl:copy><xsl:attribute name='n'>1</xsl:attribute>" + all + L"</xsl:copy>");
    // The sheets insert, reorder, repeat, drop, rename and wrap children, write attributes from
    // templates, use position() and last(), and collect results in variables. One writes a
    // processing instruction itself, the type of node by which FindKeptNodes recognizes marks.
    // Sheets that drop nodes or put them below another parent can also lead ApplyStyleSheet to
    // undo the first result and transform again without marks.
    for (const std::wstring& templates : {
             at(L"bars", copy + L"<bar guid='{@a}'/></xsl:copy>"),
             at(L"bars",
                L"<xsl:copy><xsl:copy-of select='@*'/><new/><xsl:copy-of "
                L"select='node()'/><new/></xsl:copy>") +
                 marked,
             at(L"ui/bars", copy + L"<last/></xsl:copy>") + marked,
             at(L"/*", copy + L"<xsl:if test='not(more)'><more n='{count(//bar)}'/></xsl:if></xsl:copy>") +
                 marked,
             at(L"bar[1]", L"<one/>" + copy + L"</xsl:copy><two/>"),
             at(L"bar[2] | keep", L""),
             at(L"ui", L"<xsl:apply-templates/>") + at(L"ui/keep", L""),
             at(L"keep", L"<xsl:attribute name='of-its-parent'>1</xsl:attribute>"),
             at(L"keep",
                L"<xsl:copy><xsl:apply-templates/><xsl:attribute name='a'>1</xsl:attribute></xsl:copy>"),
             at(L"bar[@guid='1']", L"<bar guid='2'/><bar guid='1'/>"),
             at(L"bars", copy + L"<xsl:apply-templates/></xsl:copy>"),
             at(L"bars", L"<list><xsl:apply-templates/></list>") + marked,
             at(L"bars",
                L"<xsl:copy><xsl:for-each select='bar'>" + copy + L"</xsl:copy></xsl:for-each></xsl:copy>"),
             at(L"bars", L"<xsl:copy><in>" + all + L"</in></xsl:copy>") + marked,
             at(L"*[@old]",
                L"<xsl:copy><xsl:apply-templates select='node()'/><t/><xsl:value-of "
                L"select='..//@guid'/></xsl:copy>"),
             at(L"bar", L"<xsl:copy><xsl:value-of select='concat(position(), last())'/></xsl:copy>"),
             at(L"bar/@old", L"<xsl:attribute name='new'>2</xsl:attribute>"),
             at(L"bars/@*", L"<xsl:element name='{name()}'/>") +
                 at(L"bars", copy + L"<xsl:apply-templates/></xsl:copy>"),
             at(L"bars",
                L"<xsl:variable name='all'><xsl:apply-templates/></xsl:variable><xsl:copy>"
                L"<xsl:value-of select='$all'/><xsl:copy-of select='$all'/></xsl:copy>"),
             at(L"bars",
                L"<xsl:copy><xsl:attribute name='a'><xsl:apply-templates/></xsl:attribute></xsl:copy>"),
             at(L"bars", L"<xsl:apply-templates select=\"document('')/*/export:data/ui/bars/bar\"/>"),
             at(L"bars", L"<xsl:copy>" + all +
                             L"<xsl:processing-instruction name='kept-nodes'>0"
                             L"</xsl:processing-instruction></xsl:copy>"),
             at(L"bars", L"<xsl:apply-templates select='.' mode='m'/>") +
                 L"<xsl:template match='*' mode='m'><m><xsl:apply-templates/></m></xsl:template>",
             at(L"x", L"<y/>") + L"<xsl:strip-space elements='*'/><xsl:key name='k' match='x' use='@a'/>",
         }) {
        WXmlDoc complete;
        // Both documents are loaded again for each sheet, because applying a sheet changes them in
        // place.
        ASSERT_TRUE(complete.LoadFromString(content) && doc.LoadFromString(content));
        const WXmlNode keep = doc.GetRootNode().GetNode(L"keep");
        EXPECT_TRUE(complete.ApplyXSLT(Sheet(templates, L"node()[true()]|@*")));
        EXPECT_TRUE(doc.ApplyXSLT(Sheet(templates)));
        EXPECT_EQ(doc.GetXml(), complete.GetXml()) << TmsPlatform::ToUtf8(templates);
        // If the result still has this element, it must be the original node and not an equal new
        // one.
        EXPECT_TRUE(doc.GetRootNode().GetNode(L"keep") == keep || !doc.GetRootNode().DoesNodeExist(L"keep"));
    }
}

TEST_F(StyleSheetTest, FailuresThrowAndChangeNothing) {
    const Str before = doc.GetXml();
    // The first three sheets fail by themselves: one stops on purpose, one uses an unknown
    // instruction, one has an invalid pattern. The other three run, but their results are not
    // documents: no top element, two of them, or text beside it.
    for (const wchar_t* templates : {
             L"<xsl:template match='ui'><xsl:message terminate='yes'>stop</xsl:message></xsl:template>",
             L"<xsl:template match='ui'><xsl:unknown/></xsl:template>",
             L"<xsl:template match='['/>",
             L"<xsl:template match='ui'/>",
             L"<xsl:template match='ui'><ui/><ui/></xsl:template>",
             L"<xsl:template match='ui'><ui/>text</xsl:template>",
         }) {
        try {
            doc.ApplyXSLT(Sheet(templates));
            // Reached only if no exception was thrown.
            ADD_FAILURE() << templates;
        } catch (const Str& message) {
            EXPECT_FALSE(message.IsEmpty());
        }
        // The processor is given the document itself and not a copy, so it must leave no traces in
        // it when it fails.
        EXPECT_EQ(doc.GetXml(), before);
    }
}

TEST_F(StyleSheetTest, TextFunctionsReturnCorrectResults) {
    doc.ApplyXSLT(Sheet(
        L"<xsl:template match='ui'><ui a=\"{contains('a-b-', '-')}{contains('a', 'aa')}\" "
        L"b=\"{substring-before('ä-b-', '-')}|{substring-before('a', '-')}|{substring-after('a-b-', '-')}|"
        L"{substring-after('a', '-')}|{substring-after('a', '')}\" c=\"{translate('bär', 'äb', 'a')}\"/>"
        L"</xsl:template>"));
    // Only the first hyphen counts, so b- remains after it. Text that is not found gives an empty
    // string, but searching after an empty string gives the whole text. In translate, ä becomes a,
    // b has no counterpart and is dropped, and r stays.
    EXPECT_EQ(doc.GetXml(), L"<ui a=\"truefalse\" b=\"ä||b-||a\" c=\"ar\"/>");
}

// The program may use libxml2, too, with memory functions of its own.
TEST_F(StyleSheetTest, RestoresMemoryFunctionsOfLibxml) {
    xmlMallocFunc before = nullptr, after = nullptr;
    // Only the function for allocating is compared, so null is passed for the other three.
    xmlMemGet(nullptr, &before, nullptr, nullptr);
    doc.ApplyXSLT(Sheet(L"<xsl:template match='ui'><ui/></xsl:template>"));
    xmlMemGet(nullptr, &after, nullptr, nullptr);
    EXPECT_EQ(after, before);
}

TEST_F(StyleSheetTest, StopsSheetWhoseResultGrowsWithoutLimit) {
    const Str before = doc.GetXml();
    const Str tenTimes = L"<xsl:copy-of select='$v%d'/>";
    Str copies = L"<xsl:variable name='v0'><x/></xsl:variable>", loops, ends;
    Str texts = L"<xsl:variable name='t0' select=\"'text'\"/>";
    // Each variable v holds ten copies of the one before, so v9 would have 10^9 elements. The
    // loops run over six nodes each, two bars, keep, the attribute, ui and the document, and nine
    // of them nested make 6^9, about ten million passes.
    for (int i = 1; i < 10; ++i) {
        copies += Str::Format(L"<xsl:variable name='v%d'>", i);
        for (int n = 0; n < 10; ++n) copies += Str::Format(tenTimes.c_str(), i - 1);
        copies += L"</xsl:variable>";
        loops += L"<xsl:for-each select='/ui/bars/bar|/ui/keep|/ui/@a|/ui|/'>";
        ends += L"</xsl:for-each>";
    }
    // Each step doubles the text: t0 has 4 characters, so t29 would have 4 * 2^29 = 2^31.
    for (int i = 1; i < 30; ++i)
        texts += Str::Format(L"<xsl:variable name='t%d' select='concat($t%d,$t%d)'/>", i, i - 1, i - 1);
    // Must be built before `loops` is closed below. It keeps the texts up to t19, which has 2^21
    // characters, and searches it in every pass for t18 followed by a letter that does not occur
    // in it. The sheet writes almost nothing, so its cost lies in the searching alone.
    const Str searches = texts.Left(texts.Find(L"<xsl:variable name='t20'")) + loops +
                         L"<xsl:if test=\"contains($t19, concat($t18, 'b'))\"/>" + ends;
    loops += L"<xsl:value-of select=\"'x'\"/>" + ends;
    // Covers four kinds of growth: elements, passes of loops, length of texts, and time spent in
    // searches.
    for (const Str& content : {copies + L"<xsl:copy-of select='$v9'/>", loops, texts, searches}) {
        EXPECT_THROW(doc.ApplyXSLT(Sheet(
                         (L"<xsl:template match='ui'><ui>" + content + L"</ui></xsl:template>").c_str())),
                     Str);
        EXPECT_EQ(doc.GetXml(), before);
    }
}

TEST_F(StyleSheetTest, SheetsCannotAccessFiles) {
    const TestFolder folder;
    // The files exist, so a sheet cannot fail merely because there is nothing to read.
    std::ofstream(folder.Path("secret.xml")) << "<secret/>";
    std::ofstream(folder.Path("sheet.xsl"))
        << "<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/"
           "Transform'><xsl:template match='ui'><secret/></xsl:template></xsl:stylesheet>";
    const std::wstring secret = folder.Wide("secret.xml"), written = folder.Wide("written"),
                       sheet = folder.Wide("sheet.xsl");
    for (const std::wstring& templates : {
             L"<xsl:template match='ui'><ui><xsl:copy-of select=\"document('" + secret +
                 L"')\"/></ui></xsl:template>",
             L"<xsl:template match='ui'><ui><exsl:document href='" + written +
                 L"'><x/></exsl:document></ui></xsl:template>",
             L"<xsl:include href='" + sheet + L"'/>",
             L"<xsl:import href='" + sheet + L"'/>",
         }) {
        // An exception and a result without the content of the file are both accepted, so the
        // catch block is empty and the check follows after it.
        try {
            doc.ApplyXSLT(Sheet(templates));
        } catch (const Str&) {
        }
        // Both the file that is read as data and the template in the other sheet would bring in an
        // element with this name, so one search covers reading, including and importing.
        EXPECT_EQ(std::wstring_view(doc.GetXml().c_str()).find(L"secret"), std::wstring_view::npos);
    }
    EXPECT_FALSE(std::filesystem::exists(folder.Path("written")));
}

}  // namespace
