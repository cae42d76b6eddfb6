/*
 * Checks how documents are read and written, how node handles behave once their nodes are moved,
 * deleted or shared between threads, and how typed values are converted. Most tests parse a short
 * literal, change it through handles and then compare the whole serialized text, so that an
 * unwanted change elsewhere in the tree is noticed too. The test of the fast reader works one
 * level lower and compares two parsers on generated input. Each test builds its own documents, so
 * the tests can run in any order.
 */
#include "platform/xml/copies.h"
#include "platform/xml/plain-reader.h"
#include "platform/xml/tree.h"
#include "tests/support/folder.h"

#include <libxml/parser.h>

#include <fstream>
#include <random>
#include <thread>

namespace {

using Str = TmsStringT<wchar_t>;

// Uses EXPECT_TRUE because ASSERT_TRUE cannot be used in a function that returns a value. After a
// failed parse the test therefore goes on with an unloaded document.
WXmlDoc Load(const wchar_t* text) {
    WXmlDoc doc;
    EXPECT_TRUE(doc.LoadFromString(text));
    return doc;
}

TEST(XmlDocumentTest, LoadsAndSavesTextUnchanged) {
    const TestFolder folder;
    WXmlDoc doc;
    EXPECT_FALSE(doc.IsLoaded());
    EXPECT_FALSE(doc.Save(folder.Wide("empty").c_str()));
    EXPECT_EQ(doc.CreateNode(L"item").GetName(), L"item");

    // White space between elements is removed, unless it is the only content of an element.
    ASSERT_TRUE(doc.LoadFromString(
        L"<?xml version='1.0' encoding='UTF-16'?>\n<ui>\n\t<a x='1'/> <!-- c -->\n <b>  </b></ui>"));
    // This copies the handle, not the content: further down, values that were changed and loaded
    // again through `doc` are read through `copy`.
    const WXmlDoc copy = doc;
    // The XML declaration is not part of the returned text, and single quotes around attribute
    // values come back as double quotes.
    EXPECT_EQ(doc.GetXml(), L"<ui><a x=\"1\"/><!-- c --><b>  </b></ui>");
    for (const wchar_t* broken : {L"", L"<ui>", L"<a/><b/>", L"text", L"<a b=1/>"})
        EXPECT_FALSE(doc.LoadFromString(broken));
    EXPECT_FALSE(doc.Load(folder.Wide("missing").c_str()));
    EXPECT_EQ(copy.GetRootNode().GetName(), L"ui") << "a failed load must not change the document";

    // Saving removes or replaces characters that XML forbids. Otherwise the saved document could not be read
    // again.
    const Str hard = L"\x1TH=<&>\"'\n\t \x2é\x1F600\xFFFF]]>";
    // The same string goes into an attribute and into the text of an element, because the two need
    // different escaping: quotes and line breaks matter in the first, the closing brackets of
    // CDATA in the second.
    doc.GetRootNode().Attribute(L"@tip").SetString(hard);
    doc.GetRootNode().Attribute(L"b").SetString(hard);
    // In memory the string stays complete. Only the saved file differs.
    EXPECT_EQ(doc.GetRootNode().Attribute(L"@tip").GetString(), hard);
    ASSERT_TRUE(doc.Save(folder.Wide("ui.xml").c_str()));
    // The name differs in case from the saved one, so Load must find the file even where the file
    // system distinguishes case.
    ASSERT_TRUE(doc.Load(folder.Wide("UI.xml").c_str()));
    // \x1 comes back as a slash, while \x2 and \xFFFF disappear. The line break and the tab must
    // be written as character references in the attribute, since a parser turns literal ones into
    // spaces.
    const Str readable = L"/TH=<&>\"'\n\t é\x1F600]]>";
    EXPECT_EQ(copy.GetRootNode().Attribute(L"@tip").GetString(), readable);
    EXPECT_EQ(copy.GetRootNode().Attribute(L"b").GetString(), readable);
    const Str text = doc.GetXml();
    EXPECT_EQ(Load(text.c_str()).GetXml(), text);
}

// Moved nodes must stay valid after their former document was freed.
TEST(XmlDocumentTest, MovesNodesBetweenLargeAndSmallDocuments) {
    constexpr int count = 20'000;
    // The name contains letters outside ASCII, so that the number of bytes in UTF-8 differs from
    // the number of characters.
    const auto row = [](int i) { return Str::Format(L"<row id=\"%d\"><name>Größe %d</name></row>", i, i); };
    Str text = L"<rows>";
    for (int i = 0; i < count; ++i) text += row(i);
    WXmlDoc large = Load((text + L"</rows>").c_str()), small = Load(L"<rows/>");
    ASSERT_EQ(large.GetXml(), text + L"</rows>");

    const WXmlNode rows = large.GetRootNode(), target = small.GetRootNode();
    TmsXml::AppendCopies(target, rows.GetNodes(L"row"));
    EXPECT_EQ(small.GetXml(), large.GetXml());
    // `moved` is one of the copies in the small document, while `kept` is an original row of the
    // large one.
    const WXmlNode moved = target.GetNode(L"row[@id='7']"), kept = rows.GetNode(L"row[@id='8']");
    moved.Prune();
    target.Graft(kept, 0);
    // Both variables give up their documents here, so the edits below depend on the node handles
    // alone.
    small = large = WXmlDoc();
    moved.Attribute(L"@id").SetString(L"x");
    kept.Attribute(L"name").SetString(L"y");
    EXPECT_EQ(moved.GetXml(), L"<row id=\"x\"><name>Größe 7</name></row>");
    EXPECT_EQ(kept.GetXml(), L"<row id=\"8\"><name>y</name></row>");
}

// The fast reader accepts only simple documents, which it must read exactly like libxml2.
TEST(XmlDocumentTest, FastReaderAgreesWithLibxml) {
    // Takes ownership of the document and frees it. A null document gives an empty string, which
    // below means that the parser refused the text.
    const auto read = [](xmlDocPtr doc) {
        const std::string text = doc ? TmsXml::Detail::Serialize(reinterpret_cast<xmlNodePtr>(doc)) : "";
        xmlFreeDoc(doc);
        return text;
    };
    // Random sequences of these pieces are sometimes well-formed and often not: tags without a
    // partner, a repeated attribute, no space between two attributes, an undeclared entity, and
    // bytes that are not valid UTF-8, among them an encoded surrogate.
    const char* const parts[] = {"<a>",
                                 "</a>",
                                 "<b x='1' y=\"it's\">",
                                 "</b>",
                                 "<c/>",
                                 " ",
                                 "\n",
                                 "t",
                                 "t > \"1\"",
                                 "]]>",
                                 "&amp;",
                                 "&#9;",
                                 "&none;",
                                 "<!-- c -->",
                                 "<!--->",
                                 "\xC3\xA9",
                                 "\xFF",
                                 "\xED\xA0\x80",
                                 "<d x='1' x='2'/>",
                                 "<e x='1'y='2'/>",
                                 "<f x='\n&lt;&#10;'/>",
                                 "<g x=''/>",
                                 "<p:h/>",
                                 "<?p?>",
                                 "<![CDATA[x]]>",
                                 "<",
                                 "a long text without end, more than sixteen"};
    // The seed is fixed and the standard defines the output of this generator, so every run tests
    // the same texts and a failure can be repeated.
    std::mt19937 random(7);
    int accepted = 0;
    for (int i = 0; i < 20'000; ++i) {
        std::string text = "<r>";
        for (unsigned rest = random() % 7; rest > 0; --rest) text += parts[random() % std::size(parts)];
        // About one text in eight ends with a space inside the end tag and a comment after the top
        // element.
        text += random() % 8 ? "</r>" : "</r ><!-- end -->\n";
        const std::string plain = read(TmsXml::Detail::ReadPlainDocument(text));
        // Refusing a text is allowed, even a correct one. Only accepted texts are compared.
        if (plain.empty()) continue;
        ++accepted;
        constexpr int options = XML_PARSE_NONET | XML_PARSE_NOBLANKS | XML_PARSE_NOENT | XML_PARSE_NOCDATA |
                                XML_PARSE_NOERROR | XML_PARSE_NOWARNING;
        const int size = static_cast<int>(text.size());
        // This also fails if the fast reader accepts what libxml2 refuses, because `plain` is not
        // empty here and the other side would be.
        ASSERT_EQ(plain, read(xmlReadMemory(text.data(), size, nullptr, nullptr, options))) << text;
    }
    // Without this check, a reader that refused everything would pass, since nothing would have
    // been compared.
    EXPECT_GT(accepted, 2000);
}

TEST(XmlDocumentTest, IgnoresExternalEntities) {
    const TestFolder folder;
    // The file really exists, so the missing text in the result cannot be explained by a missing
    // file.
    std::ofstream(folder.Path("secret")) << "secret";
    const std::wstring address = L"file://" + folder.Wide("secret");
    const WXmlDoc doc =
        Load((L"<!DOCTYPE a [<!ENTITY in 'text'><!ENTITY out SYSTEM '" + address +
              L"'><!ENTITY % more SYSTEM '" + address + L"'>%more;]><a b='&in;'>&in;-&out;</a>")
                 .c_str());
    // The internal entity is replaced in the attribute and in the text. The external one leaves
    // nothing after the hyphen, and the external parameter entity does not make loading fail.
    EXPECT_EQ(doc.GetXml(), L"<a b=\"text\">text-</a>");
}

TEST(XmlNodeTest, HandlesStayValidAfterNodesAreDeleted) {
    // Declared outside the block, so that the handles outlive the document variable.
    WXmlNode item, attribute, deleted;
    {
        WXmlDoc doc = Load(L"<ui><items><item guid='a'/><item guid='b' old='1'/></items></ui>");
        item = doc.GetRootNode().GetNode(L"items/item[@guid='b']");
        attribute = item.GetNode(L"@old");
        item.Attribute(L"@old").Delete();
        deleted = doc.GetRootNode().GetNode(L"items/item[@guid='a']");
        // The second match lies inside the first, and both are counted. Item a is also cut from
        // its parent, while item b stays below the detached `items` element, which is why its
        // parent is still found later.
        EXPECT_EQ(doc.GetRootNode().DeleteNodes(L"items|items/item[@guid='a']"), 2u);
        EXPECT_EQ(doc.GetXml(), L"<ui/>");
        doc.LoadFromString(L"<other/>");
    }
    EXPECT_EQ(attribute.GetValue(), L"1");
    EXPECT_FALSE(attribute.GetParent().IsValid());
    EXPECT_EQ(item.GetXml(), L"<item guid=\"b\"/>");
    EXPECT_EQ(item.GetParent().GetName(), L"items");
    EXPECT_EQ(deleted.GetNode(L"/item"), deleted) << "a detached node is the top of its own tree";
    EXPECT_EQ(deleted.GetNode(L"//item"), deleted);
    EXPECT_EQ(item.GetOwnerDocument().CreateNode(L"x").GetName(), L"x");

    // From here on, the handle is empty. Reading through it gives defaults or other empty handles,
    // and writing or pruning has no effect.
    item = {};
    EXPECT_EQ(item, WXmlNode());
    EXPECT_FALSE(item.GetParent().IsValid() || item.Clone(true).IsValid() ||
                 item.CreateChild(L"x").IsValid());
    EXPECT_FALSE(item.GetNode(L"/").IsValid() || item.EnsureDescendantExists(L"a").IsValid());
    EXPECT_EQ(item.Attribute(L"@x").GetInt(5), 5);
    item.Attribute(L"@x").SetInt(1);
    item.Prune();
    EXPECT_EQ(item.GetNodes(L"*").Count(), 0u);
}

TEST(XmlNodeTest, GraftMovesNodeItself) {
    WXmlDoc from = Load(L"<a><n:x xmlns:n='space' n:k='1'><y/></n:x></a>"),
            to = Load(L"<b><!--c--><one/>text<two/></b>");
    const WXmlNode x = from.GetRootNode().GetNode(L"*"), y = x.GetNode(L"y"), root = to.GetRootNode();
    const WXmlNode copy = x.Clone(true);
    EXPECT_FALSE(copy == x);
    EXPECT_EQ(copy.GetXml(), x.GetXml());

    // The index counts elements only: `one` has index 0 and `two` index 1, so the node lands
    // directly before `two`, behind the text.
    EXPECT_EQ(root.Graft(x, 1), x);
    EXPECT_EQ(to.GetXml(), L"<b><!--c--><one/>text<n:x xmlns:n=\"space\" n:k=\"1\"><y/></n:x><two/></b>");
    EXPECT_EQ(from.GetXml(), L"<a/>");
    // The handle of the child is now part of the new tree, so an absolute path starts at the new
    // top element.
    EXPECT_EQ(y.GetNode(L"/b/two/preceding-sibling::*[1]"), x);
    EXPECT_FALSE(y.Graft(x).IsValid()) << "a node cannot be moved below itself";
    EXPECT_FALSE(y.Graft(root).IsValid());
    EXPECT_FALSE(root.GetParent().Graft(y).IsValid()) << "a document has one top element";

    root.Graft(y, root.GetNode(L"one"));
    // Without a position the node goes to the end, also when it already has this parent. The order
    // is then y, one, two, x.
    root.Graft(x);
    EXPECT_EQ(root.GetNodes(L"*").Count(), 4u);
    EXPECT_EQ(root.GetNode(L"*[1]"), y);
    EXPECT_EQ(root.GetNode(L"*[last()]"), x);
    // The namespace of `x` must not depend on the document from which the node came.
    from = WXmlDoc();
    EXPECT_EQ(x.GetXml(), L"<n:x xmlns:n=\"space\" n:k=\"1\"/>");
}

TEST(XmlNodeTest, CreatesMissingNodesOfPath) {
    WXmlDoc doc = Load(L"<ui/>");
    WXmlNode root = doc.GetRootNode();
    // Conditions that compare an attribute with a value tell which attributes a created element
    // gets. The final attribute is created empty.
    const WXmlNode value = root.EnsureDescendantExists(L"bars/bar[@type='wpfhost'][@hostedType='x']/@dock");
    EXPECT_EQ(value.GetName(), L"dock");
    EXPECT_EQ(root.EnsureDescendantExists(L"bars/bar[@type='wpfhost']/@dock"), value);
    // None of these paths says exactly which node to create. The comparison below shows that not
    // even the first step, `new`, is left behind.
    for (const wchar_t* unclear : {L"new/*", L"new/a[2]", L"new//a", L"new/node()", L"new/@a b", L"new/1"})
        EXPECT_FALSE(root.EnsureDescendantExists(unclear).IsValid());
    root.Attribute(L"size/@width").SetInt(3);
    EXPECT_EQ(doc.GetXml(),
              L"<ui><bars><bar type=\"wpfhost\" hostedType=\"x\" dock=\"\"/></bars><size width=\"3\"/></ui>");

    // The prefix is used for creating nodes as well as for searching, also through `root`, which
    // was obtained earlier.
    doc.SetSelectionNamespaces({{L"xsl", L"http://www.w3.org/1999/XSL/Transform"}});
    root.CreateChild(L"xsl:template").CreateChild(L"xsl:copy");
    EXPECT_TRUE(root.DoesNodeExist(L"xsl:template/xsl:copy"));
    EXPECT_FALSE(root.DoesNodeExist(L"template"));
    EXPECT_FALSE(root.CreateChild(L"no name").IsValid());

    // GetBytes reads hexadecimal digits in either case and with spaces between them, and also
    // Base64, even with a line break or without padding.
    const struct {
        const wchar_t* text;
        std::string bytes;
    } blocks[] = {{L" 48 65 6C6c6f", "Hello"}, {L"SGVsbG8=", "Hello"}, {L"SGVs\nbG8", "Hello"}, {L"", ""}};
    for (const auto& [text, bytes] : blocks) {
        root.SetValue(text);
        // Only two bytes are offered, so the third stays zero and ends the string for the
        // comparison below.
        char buffer[3] = {};
        EXPECT_EQ(root.GetBytes(buffer, 2), std::min<size_t>(2, bytes.size()));
        EXPECT_EQ(buffer, bytes.substr(0, 2));
    }
}

TEST(XmlValueTest, ReadsWhatItWrites) {
    WXmlDoc doc = Load(L"<a/>");
    WXmlValueAccessor value = doc.GetRootNode().Attribute(L"@v");
    // Writes raw text and returns the accessor, so that one line can show the text together with
    // the value read from it.
    const auto text = [&](const wchar_t* written) -> WXmlValueAccessor& {
        value.SetString(written);
        return value;
    };
    EXPECT_FALSE(value.Exists());
    value.SetBool(true);
    EXPECT_EQ(value.GetString(), L"true");
    value.SetDouble(0.1);
    EXPECT_EQ(value.GetString(), L"0.1");
    value.SetSize({3, -4});
    EXPECT_EQ(value.GetString(), L"(3,-4)");
    EXPECT_EQ(value.GetSize(), CSize(3, -4));
    value.SetRect({1, 2, 3, 4});
    EXPECT_EQ(value.GetString(), L"1,2,3,4");
    EXPECT_EQ(value.GetRect(), CRect(1, 2, 3, 4));
    value.SetInt(-1, -1);
    EXPECT_FALSE(value.Exists()) << "a value equal to the default is removed";

    EXPECT_TRUE(text(L"TRUE").GetBool() && text(L"1").GetBool() && text(L"yes").GetBool(true));
    // The default is true here, so false can only come from the text itself.
    EXPECT_FALSE(text(L"False").GetBool(true) || text(L"0").GetBool(true));
    EXPECT_EQ(text(L" 12 ").GetInt(), 12);
    // The whole text must be a number, otherwise the default is returned.
    EXPECT_EQ(text(L"12a").GetInt(7), 7);
    EXPECT_EQ(text(L"1,5").GetDouble(2), 2);
    // A single number stands for all four sides, but two numbers are not accepted as a rectangle.
    EXPECT_EQ(text(L"5").GetRect(), CRect(5, 5, 5, 5));
    EXPECT_EQ(text(L" 1 , 2 ,3, 4").GetRect(), CRect(1, 2, 3, 4));
    EXPECT_EQ(text(L"1,2").GetRect({9, 9, 9, 9}), CRect(9, 9, 9, 9));
    EXPECT_EQ(text(L"6").GetSize(), CSize(6, 6));
    // Unlike a size, a point needs both numbers, so this gives the default.
    EXPECT_EQ(text(L"6").GetPoint({1, 1}), CPoint(1, 1));
    EXPECT_EQ(text(L"( 6, 7 )").GetPoint(), CPoint(6, 7));
}

// One thread searches the document while another one changes it.
TEST(XmlNodeTest, ThreadsShareADocument) {
    WXmlDoc doc = Load(L"<ui><items/></ui>");
    const WXmlNode items = doc.GetRootNode().GetNode(L"items");
    // The lambda holds its own handle to the same document. The number found depends on timing and
    // is therefore not checked.
    std::thread reader([doc] {
        for (int i = 0; i < 2000; ++i) doc.GetRootNode().GetNodes(L"//item[@guid='5']/..").Count();
    });
    for (int i = 0; i < 2000; ++i) {
        WXmlNode item = items.CreateChild(L"item");
        item.Attribute(L"@guid").SetInt(i % 10);
        if (i % 3 == 0) item.Prune();
    }
    reader.join();
    // Of the indexes 0 to 1999, 667 are divisible by 3, and their items were pruned: 2000 - 667 =
    // 1333.
    EXPECT_EQ(items.GetNodes(L"item").Count(), 1333u);
}

}  // namespace
