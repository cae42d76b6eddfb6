// The rows of lists and how they are found, and the listeners that share the events of an element.

#include <gtest/gtest.h>

#include "binding/OneTimeConstantBind.h"
#include "tests/support/data-context.h"
#include "tests/support/framework-manager.h"
#include "uiconfig/TempXmlGlobalItemProperties.h"
#include "xplatform/SimpleNativeElement.h"
#include "xplatform/lists/ListDataControl.h"
#include "xplatform/lists/WindowLessItemMixinHost.h"
#include "xplatform/lists/XmlListItemModel.h"

namespace {

using Framework::UI::EventResult;
using Framework::UI::IPlatformElement;
using Framework::UI::ItemCheckState;
using Framework::UI::ITmsItemModel;
using Framework::UI::Experimental::CrossplatformWindowLessItemMixinHost;
using Framework::UI::Experimental::ListItem;
using Framework::UI::Experimental::WXmlListItemModel;
using RowNumber = unsigned long long;
using RowText = TmsStringT<wchar_t>;

// A failed load only records a test failure, so the root node is returned even for malformed text.
// The document is a local variable, so callers use the node after the document object is gone.
WXmlNode Parse(const RowText& text) {
    WXmlDoc document;
    EXPECT_TRUE(document.LoadFromString(text));
    return document.GetRootNode();
}

// A base class rather than a member, because bases are destroyed in reverse order of declaration
// and after all members. PlainList names it first, so the binds outlive the properties in
// WListDataControl. shared_ptr<void> lets binds of different value types share one vector and
// still be destroyed as their own type.
struct KeptBinds {
    std::vector<std::shared_ptr<void>> keptBinds;
};

// A list whose properties are set by the test. Keeps the binds longer than the properties, whose destructors
// still use them.
class PlainList : private KeptBinds, public WListDataControl<WCmnUI_Control> {
public:
    explicit PlainList(WCmnUI_GlobalItemProperties& properties) : WListDataControl(properties) {}

    // T is deduced from the property alone, since std::type_identity_t takes the value out of
    // deduction. That is why callers can pass 7 or L"reset" and have it converted to the type of
    // the property.
    template <class T>
    void Set(ITamsoBinding<T> WListDataControl::*property, const std::type_identity_t<T>& value) {
        auto bind = std::make_shared<Framework::WOneTimeConstantBind<T>>(value);
        (this->*property).EstablishBind(*bind);
        (this->*property).InitValue();
        (this->*property).Update(true);
        // EstablishBind gets a plain reference, so the bind has to be owned here. The vector only
        // grows: setting a property again leaves its earlier bind alive until the list is
        // destroyed.
        keptBinds.push_back(bind);
    }
    // The rows are read after the items are set, so that row numbers refer to the new items.
    void SetRows(const RowText& xml) {
        Set(&PlainList::items, Parse(xml));
        ReadRows();
    }
    // Reads the rows first, so that rowOrder is filled before it is turned round. With five rows,
    // row 4 becomes row 0.
    void Reverse() {
        ReadRows();
        std::reverse(rowOrder.begin(), rowOrder.end());
    }
    void Select(const RowText& xml) { Set(&PlainList::currentSelection, Parse(xml)); }
    // The result keeps the order in which the selection is reported, which need not be ascending,
    // and it may contain -1 for a selected key that names no row.
    std::vector<int> Selected() {
        std::vector<int> selected;
        ForEachSelectedRow([&](int row, bool) { selected.push_back(row); });
        return selected;
    }
    // Returns kNoRow whenever the search fails, whatever SearchToIndex has left in row.
    RowNumber Search(const wchar_t* text, RowNumber first, RowNumber last) {
        RowNumber row = kNoRow;
        return SearchToIndex(text, row, first, last) ? row : kNoRow;
    }
    // Joins the row number and the completion, so one comparison checks both: L"1An" is row 1 with
    // the completion An. No match gives an empty string.
    std::wstring Complete(const wchar_t* text) {
        RowNumber row = kNoRow;
        RowText completion;
        return FindBestMatch(text, row, completion) ? std::to_wstring(row) + completion.c_str() : L"";
    }
    // Both delegates point to this object, so the list must stay where it is for as long as they
    // are set.
    void MakeVirtual() {
        Set(&PlainList::virtualSize, TmsUtils::MakeDelegate<&PlainList::Size>(this));
        Set(&PlainList::virtualIndexToItem, TmsUtils::MakeDelegate<&PlainList::Item>(this));
    }
    // Counts the calls, which is how a test sees that a reset command was executed.
    void OnItemsChanged() override { ++reloads; }

    using WListDataControl::virtualCommand;
    using WListDataControl::virtualKeyToIndex;
    using WListDataControl::virtualSize;
    int reloads = 0;

protected:
    void EnableControl(int) override {}
    void ShowControl(int) override {}
    void SetToolTip(RowText) override {}

private:
    // Valid rows are therefore 0 to 999.
    RowNumber Size() { return 1000; }
    // Builds a new node for each request. Row 13 throws, to show that GetItemNode turns an
    // exception into an invalid node. The cast is needed because %d reads an int, while RowNumber
    // is wider.
    WXmlNode Item(RowNumber row) {
        if (row == 13) throw std::runtime_error("no such row");
        return Parse(RowText::Format(L"<itemData text='row %d'/>", static_cast<int>(row)));
    }
};

// The members are declared in order of dependency: the context points to the manager, the
// properties to both, and the list to the properties. Changing the order would hand out addresses
// of objects that are not constructed yet, and would destroy them too early.
class ListData : public testing::Test {
protected:
    FakeFrameworkManager manager;
    EmptyDataContext context{&manager};
    WCmnUI_TempXmlGlobalItemProperties properties{&manager, &context, L"list",
                                                  Parse(L"<itemData guid='list'/>")};
    PlainList list{properties};
};

}  // namespace

TEST_F(ListData, RowsAreFoundByTextAndSelection) {
    // Rows 0 to 4 are Banana, Andes, canal, Yan and Xan. The GUIDs b and B differ only in case, so
    // selecting one of them shows which of rows 1 and 3 is found.
    list.SetRows(
        L"<c><itemData guid='A' text='Banana'/><itemData guid='b' text='Andes'/><itemData guid='c' "
        L"text='canal'/>"
        L"<itemData guid='B' text='Yan'/><itemData guid='e' text='Xan'/></c>");
    // Only the start of a text counts here, and case does not: Banana contains "an" but Andes, row
    // 1, begins with it. A last row of 99 is accepted although there are five rows.
    EXPECT_EQ(list.Search(L"AN", 0, 99), 1u);
    // The range is reversed, so row 4 is not reached although Xan begins with x. Row 2 is canal
    // and does not match.
    EXPECT_EQ(list.Search(L"x", 2, 1), PlainList::kNoRow) << "only the first row of the range is searched";
    // A start beyond the end is moved to the last row, 4, and Xan matches there.
    EXPECT_EQ(list.Search(L"x", 99, 0), 4u);
    // Row 0 contains "an" too, but a text that begins with the input is preferred to an earlier
    // one that merely contains it.
    EXPECT_EQ(list.Complete(L"an"), L"1An");
    // No text begins with "na", so a match inside a text is taken. The completion runs from the
    // start of the text to the end of the match: Ba and na make Bana. The case is that of the row,
    // not of the input.
    EXPECT_EQ(list.Complete(L"NA"), L"0Bana");
    EXPECT_EQ(list.Complete(L"q"), L"");

    // The selection order is kept, e before B, and the unknown GUID zz adds no row.
    list.Select(L"<container><itemData guid='e'/><itemData guid='B'/><itemData guid='zz'/></container>");
    EXPECT_EQ(list.Selected(), (std::vector<int>{4, 1}))
        << "case is ignored, and the first of two equal GUIDs is found";
    // Row e moves from 4 to 0. The GUID B now finds row 1, which was row 3, because the search for
    // equal GUIDs follows the shown order; the former row 1 is now row 3.
    list.Reverse();
    EXPECT_EQ(list.Selected(), (std::vector<int>{0, 1})) << "the rows are in reverse order";
    // A single itemData works without a container around it. Row A has moved from 0 to 4.
    list.Select(L"<itemData guid='A'/>");
    EXPECT_EQ(list.Selected(), std::vector<int>{4});

    // One indent level adds four spaces. A row without text stays empty, whatever its level.
    const std::pair<const wchar_t*, const wchar_t*> texts[] = {{L"text='A' indentLevel='1'", L"    A"},
                                                               {L"text='A' indentLevel='0'", L"A"},
                                                               {L"indentLevel='2'", L""}};
    for (const auto& [attributes, text] : texts)
        EXPECT_EQ(PlainList::GetItemNodeText(Parse(RowText::Format(L"<itemData %s/>", attributes))), text);
}

TEST_F(ListData, RowsOfASourceAreLoadedOneByOne) {
    // Any value here, even a useless 7, is enough to make the list virtual, but the count still
    // needs a delegate.
    list.Set(&PlainList::virtualSize, 7);
    EXPECT_TRUE(list.UsesVirtualRows());
    EXPECT_EQ(list.GetItemCount(), 0u) << "a value that is no delegate provides no rows";
    list.MakeVirtual();
    EXPECT_EQ(list.GetItemCount(), 1000u);
    EXPECT_EQ(PlainList::GetItemNodeText(list.GetItemNode(999)), L"row 999");
    EXPECT_FALSE(list.GetItemNode(1000).IsValid());
    EXPECT_FALSE(list.GetItemNode(13).IsValid()) << "the source has thrown an exception";
    // Without a virtualKeyToIndex, the key of a virtual row is its number as text.
    EXPECT_EQ(list.IndexToKey(12), L"12");
    EXPECT_EQ(list.NextShownIndex(7), 8u);
    // Keys are read as numbers here. The text abc gives row 0, the negative -3 gives -1, and
    // guidOfProxy takes precedence over guid, so the third entry selects row 5.
    list.Select(L"<c><itemData guid='abc'/><itemData guid='-3'/><itemData guid='-3' guidOfProxy='5'/></c>");
    EXPECT_EQ(list.Selected(), (std::vector<int>{0, -1, 5}));

    // Set ends with Update(true), which executes the command once. The explicit update below
    // repeats it with an unchanged value.
    list.Set(&PlainList::virtualCommand, L"reset");
    list.virtualCommand.Update(true);
    EXPECT_EQ(list.reloads, 2) << "the same command is executed again";
}

TEST(ListModel, RowsAreNumberedAcrossGroups) {
    // The root has the three rows A, B and E. The leaves are A, C, the row without a GUID, and E,
    // numbered 0 to 3. The group B is not a leaf, and its children are counted although it is
    // collapsed.
    const WXmlNode rows = Parse(
        L"<container><itemData guid='A'/><itemData guid='B' collapsed='1'><container><itemData guid='C' "
        L"greyed='1'/>"
        L"<itemData/></container></itemData><itemData guid='E' noHeader='1'/></container>");
    RowText checked;
    // The second argument supplies the text of a row, here its GUID. The last one receives the
    // node whose check state was set.
    const auto model = std::make_shared<WXmlListItemModel>(
        nullptr, [](const WXmlNode& node) { return node.Attribute(L"@guid").GetString(); }, nullptr, nullptr,
        [&](const WXmlNode& node) { checked = node.Attribute(L"@guid").GetString(); });
    EXPECT_EQ(model->GetRowCount(model->GetRoot()), 0) << "before there are rows";
    model->SetItems(rows);
    EXPECT_EQ(model->GetRowCount(model->GetRoot()), 3);
    EXPECT_EQ(model->leafCount, 4);
    const ListItem* const child = model->ItemAtLeafIndex(1);
    EXPECT_EQ(child->guid, L"C");
    // The model writes the GUID of the group into the nodes of its children. Rows at the top level
    // do not get the attribute.
    EXPECT_EQ(child->node.Attribute(L"@parentRef").GetString(), L"B");
    EXPECT_FALSE(model->ItemAtLeafIndex(0)->node.DoesNodeExist(L"@parentRef"));
    EXPECT_FALSE(model->ItemAtLeafIndex(2)->guid.IsEmpty()) << "rows without a GUID get one";
    EXPECT_EQ(model->ItemAtLeafIndex(4), nullptr);
    // The path names a row on each level: second row of the root, then its first child, which is
    // C. A path that leads nowhere gives an index that is invalid but can still be dereferenced.
    EXPECT_EQ(*model->GetIndex({1, 0}), *child->index);
    EXPECT_FALSE(model->GetIndex({1, 7})->IsValid());
    EXPECT_EQ(*model->GetParentIndex(child->index), *model->FindByGuid(L"B")->index);

    EXPECT_EQ(model->GetData(child->index, 0, ITmsItemModel::Text), TmsUtils::Any(RowText(L"C")));
    EXPECT_EQ(model->GetData(child->index, 0, ITmsItemModel::Grayed), TmsUtils::Any(true));
    // The state is accepted as an ItemCheckState and stored in the node of the row. A plain 2 is
    // refused.
    EXPECT_TRUE(model->SetData(child->index, ItemCheckState::Checked, ITmsItemModel::CheckState));
    EXPECT_FALSE(model->SetData(child->index, 2, ITmsItemModel::CheckState));
    EXPECT_EQ(checked, L"C");
    EXPECT_TRUE(child->node.Attribute(L"@check").GetBool());
}

TEST(ListModel, RowsOfASourceAreCreatedOnDemand) {
    const auto model = std::make_shared<WXmlListItemModel>(
        nullptr, nullptr, [] { return 1; }, nullptr, nullptr);
    // The count is set before SetItems, which gets an empty node. Two billion still fits into a
    // 32-bit int, and the test is only practical if the rows are not all created in advance.
    model->virtualRowCount = 2'000'000'000;
    model->SetItems({});
    EXPECT_EQ(model->GetRowCount(model->GetRoot()), 2'000'000'000);
    const auto last = model->GetChildIndex(1'999'999'999, model->GetRoot());
    EXPECT_EQ(model->GetData(last, 0, ITmsItemModel::LeafIndex), TmsUtils::Any(1'999'999'999));
    EXPECT_EQ(*model->GetChildIndex(1'999'999'999, model->GetRoot()), *last) << "the row keeps its index";
    EXPECT_FALSE(model->GetChildIndex(2'000'000'000, model->GetRoot())->IsValid());
}

namespace {

// Plays both the native element and its holder, so the host under test attaches to this one
// object.
class SharedElement : public Framework::UI::SimpleNativeElement,
                      public Framework::UI::Experimental::IPlatformElementHolder {
public:
    IPlatformElement* GetHostPlatformElement() override { return this; }
    const Glazier::IMetrics& GetHostMetrics() const override { return Glazier::MetricsOneToOne(); }
    // Appends each call instead of replacing the last one, so a test sees how often and in which
    // order areas were published.
    void SetMixinRects(const std::vector<CRect>& rects) override { published.push_back(rects); }

    std::vector<std::vector<CRect>> published;
};

}  // namespace

TEST(MixinHost, TheNewestListenerIsCalledFirst) {
    SharedElement element;
    // Held by pointer, because a listener destroys the host at the end of this test.
    auto host = std::make_unique<CrossplatformWindowLessItemMixinHost>(element);
    std::string log;
    // The handlers copy name and handlesKeys, since they run after this call has returned, and
    // refer to log, which outlives them. Keys are marked as handled only on request, sizes in
    // every case.
    const auto listener = [&](char name, bool handlesKeys) {
        IPlatformElement::EventHandlers handlers;
        handlers.onKey = [=, &log](const IPlatformElement::KeyEvent&, EventResult& result) {
            log += name;
            if (handlesKeys) result.SetHandled();
        };
        handlers.onSize = [=, &log](int, int, EventResult& result) {
            log += name;
            result.SetHandled();
        };
        return handlers;
    };
    host->AttachEventListeners(L"a", listener('a', false));
    host->AttachEventListeners(L"b", listener('b', true));
    host->AttachEventListeners(L"b", listener('c', false));
    // Empties the log while returning it, so each press shows only its own calls.
    const auto press = [&] {
        EventResult result;
        host->RootEventHandlers().onKey({}, result);
        return std::exchange(log, {});
    };
    // The newest listener c leaves the key unhandled, so b gets it. b handles it, and a is not
    // called.
    EXPECT_EQ(press(), "cb");
    EventResult result;
    host->RootEventHandlers().onSize(1, 1, result);
    EXPECT_EQ(std::exchange(log, {}), "cba") << "a new size is reported to all listeners";
    // Listeners b and c share the key L"b", and one call detaches just one of them. The key alone
    // selects it, as the handlers passed here are empty. An unknown key is ignored.
    host->DetachEventListeners(L"b", IPlatformElement::EventHandlers());
    host->DetachEventListeners(L"unknown", IPlatformElement::EventHandlers());
    EXPECT_EQ(press(), "ca") << "the older listener with this key was detached";

    // A listener may destroy the host while it is called.
    IPlatformElement::EventHandlers last;
    // This listener is the newest and is called first. Once it has destroyed the host, c and a
    // must not be called, so the log stays empty.
    last.onKey = [&](const IPlatformElement::KeyEvent&, EventResult&) { host.reset(); };
    host->AttachEventListeners(L"last", last);
    const auto handlers = host->RootEventHandlers();  // a copy, because onKey destroys the original
    handlers.onKey({}, result);
    EXPECT_EQ(log, "");
}

TEST(MixinHost, PublishesTheAreasThatHaveTooltips) {
    SharedElement element;
    CrossplatformWindowLessItemMixinHost host(element);
    for (const int width : {0, 5, 7}) {
        IPlatformElement::CommonRequestHandlers requests;
        // The width is copied, because the loop variable is gone when the host asks for the area.
        requests.getMixinRect = [width](CRect& rect) { rect = CRect(0, 0, width, 1); };
        host.AttachRequestListeners(std::to_wstring(width), requests);
    }
    host.PublishListenerRects();
    const std::vector<CRect> both{{0, 0, 5, 1}, {0, 0, 7, 1}};
    // The element gets an empty list first and then both areas, in the order in which they were
    // attached. The area of width 0 is left out.
    EXPECT_EQ(element.published, (std::vector<std::vector<CRect>>{{}, both}));
}
