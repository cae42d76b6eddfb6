/*
 * Checks paths built by WXPath and the searches that use them. The first two tests compare made
 * paths with expected texts, look nodes up through them, and require an empty result for texts
 * that select no nodes. The last test changes a tree at random and at intervals compares Search
 * and SearchFirst with SearchWithEngine, whose result counts as the right one. This way a shortcut
 * or an index that misses a change shows up as a difference.
 */
#include "platform/xml/search.h"

#include <gtest/gtest.h>

#include <random>

namespace {

using namespace TmsXml::Detail;

TEST(XPathTest, QuotesTextsInPaths) {
    WXmlDoc doc;
    ASSERT_TRUE(doc.LoadFromString(
        L"<r><i g='plain'/><i g=\"a'b\"/><i g='a\"b'/><i g='both&quot;&apos;&apos;&quot;'/></r>"));
    const WXmlNode root = doc.GetRootNode();
    int position = 0;
    for (const wchar_t* id : {L"plain", L"a'b", L"a\"b", L"both\"''\""}) {
        // XPath 1.0 has no escape inside a string literal. A text with one kind of quote needs the
        // other kind around it, and the last text, which has both kinds, fits into no single
        // literal.
        const WXmlNodeList found = root.GetNodes(WXPath::Format(L"i[@g='%s']", id));
        ASSERT_EQ(found.Count(), 1u);
        // The texts stand in the same order as the elements, so the counter, which starts at 1 as
        // XPath positions do, names the element that must be found.
        EXPECT_EQ(found[0], root.GetNode(WXPath::Format(L"i[%d]", ++position)));
    }
    EXPECT_EQ(root.GetNodes(WXPath::Format(L"i[@g='%s']", L"x'] | //*['")).Count(), 0u);

    const struct {
        WXPath made;
        const wchar_t* text;
    } cases[] = {
        {WXPath::Format(L"a/b[@guid='%s']/%s[%d]", L"1-2", L"name", 3), L"a/b[@guid='1-2']/name[3]"},
        {WXPath::Format(L"a[@b=\"%s\" and @c='100%%']", L"x"), L"a[@b=\"x\" and @c='100%']"},
        {WXPath::Format(L"a['%s']", L"it's"), L"a[\"it's\"]"},
        {WXPath(L" ./a//b/./c[x/y] ").Normalize(), L"a/b/c[x/y]"},
        {WXPath(L"a/b[@c='x/y']").GetParentOfLeaf(), L"a"},
        {WXPath(L"a").GetParentOfLeaf(), L""},
    };
    for (const auto& [made, text] : cases) EXPECT_EQ(made.GetText(), text);
}

// Some of these paths are valid XPath but give a number or a string instead of nodes, such as 1+1,
// count(a) and 'a'. They must end in an empty list like the malformed ones.
TEST(XPathTest, PathsThatDoNotCompileFindNothing) {
    WXmlDoc doc;
    ASSERT_TRUE(doc.LoadFromString(L"<r><a/></r>"));
    for (const wchar_t* path :
         {L"", L" ", L"a[", L"a/", L"//", L"a//", L"a]", L"x:a", L"1+1", L"count(a)", L"f(a)", L"a b", L"'a"})
        EXPECT_EQ(doc.GetRootNode().GetNodes(path).Count(), 0u) << path;
}

// Each kind of search must give the same result as the XPath engine, also after elements were added, removed
// and changed.
TEST(XPathTest, AgreesWithTheEngineDuringChanges) {
    const char* const paths[] = {
        "a",
        "*",
        ".",
        "..",
        "/",
        "/r",
        "//a",
        ".//b",
        "a/b",
        "//a/b",
        "//a//b",
        "/r/a/b[@k='3']",
        "//b[@k='3']",
        "//a[@k='3']/b",
        "//a[@k=\"3\"]/b[@n='1']",
        "a[2]",
        "//a[2]",
        "//b[@k='3'][1]",
        "//b[1][@k='3']",
        "a[@k]/@n",
        "//@k",
        "//a/@*",
        "//b[@k='3' and @n='1']",
        "//b[@k='3']/..",
        "//b[@k='3']/following-sibling::*[1]",
        "//a[@k='4']/b[last()]",
        "a/b | b/a",
        "//b[@k='']",
        "../a[@k='1'] ",
        "//a[@k='2']//b",
        "//*[@k='2']/*[@k='3']",
        "/*/a/text()",
        "//c[@k='same']",
        "./a/./b",
        "../..",
        "//b[@k='3']/ancestor::a",
        "a[@k = '1']",
        "//a[@k='1']/node()",
        "node()",
        "*[self::a or self::c]",
        "//*[self::b or self::c][@k='3']/@n",
        "a/*[self::b or @n]",
    };
    WXmlDoc doc;
    ASSERT_TRUE(doc.LoadFromString(L"<r/>"));
    // The fixed seed makes a failure repeatable. The remainder is used instead of a standard
    // distribution, because the results of distributions differ between libraries.
    std::mt19937 random(1);
    const auto pick = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    std::vector<WXmlNode> nodes = {doc.GetRootNode()};
    for (int round = 0; round < 1200; ++round) {
        WXmlNode& node = nodes[static_cast<size_t>(pick(static_cast<int>(nodes.size())))];
        switch (pick(12)) {
            case 0:
                if (nodes.size() > 150 && pick(4) == 0) node.Prune();
                break;
            case 1:
                node.Graft(nodes[static_cast<size_t>(pick(static_cast<int>(nodes.size())))], pick(3));
                break;
            case 2:
                node.Attribute(L"@k").Delete();
                break;
            case 3:
                // A copy grafted into its own source doubles that subtree, so this is kept rare:
                // 1/12 * 1/12 of 1200 rounds, about 8 times.
                if (pick(12) == 0) node.Graft(node.Clone(true));
                break;
            case 4:
                node.Attribute(L"@k").SetInt(pick(8));
                break;
            case 5:
                if (pick(20) == 0) node.DeleteNodes(L"b[1]");
                break;
            default: {
                const wchar_t* const names[] = {L"a", L"b", L"c"};
                const int name = pick(3);
                WXmlNode child = node.CreateChild(names[name]);
                if (name == 2)
                    child.Attribute(L"@k").SetString(
                        L"same");  // so many elements get this value that AttributeIndex does not list them
                else
                    child.Attribute(L"@k").SetInt(pick(8));
                if (pick(3) == 0) child.Attribute(L"@n").SetInt(pick(3));
                nodes.push_back(child);
            }
        }
        if (round % 10) continue;
        const Lock lock;
        // Relative paths such as a[2] depend on the start, so a random node is tried besides the
        // first one.
        for (const WXmlNode& context :
             {nodes.front(), nodes[static_cast<size_t>(pick(static_cast<int>(nodes.size())))]}) {
            for (const char* path : paths) {
                const xmlNodePtr start = Access::Unwrap(context);
                // Comparing whole vectors also checks the order of the nodes and that none is
                // listed twice.
                const std::vector<xmlNodePtr> expected = SearchWithEngine(start, path);
                ASSERT_EQ(Search(start, path), expected) << path << " in round " << round;
                ASSERT_EQ(SearchFirst(start, path), expected.empty() ? nullptr : expected.front()) << path;
            }
        }
    }
}

}  // namespace
