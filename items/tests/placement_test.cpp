// Container data in documents, and the items and controls that are created from it.

#include <gtest/gtest.h>

#include "frames/Element.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/Control.h"
#include "items/ControlFactory.h"
#include "items/Exception.h"
#include "items/ItemBundle.h"
#include "items/ItemIterator.h"
#include "items/LabeledControl.h"
#include "items/ModeData.h"
#include "items/Spacer.h"
#include "items/TmpContainerData.h"
#include "items/TmpItemBundle.h"
#include "items/tests/fakes.h"
#include "tests/support/data-context.h"
#include "tests/support/framework-manager.h"

using Str = TmsStringT<wchar_t>;

namespace {

// An item that logs when it is initialized, created and destroyed.
class Recorder : public PlainItem {
public:
    // These are static because the items are created deep inside the bundles, where a test can't
    // reach them beforehand. A change also applies to items that exist already.
    static inline int initResult = 1, createResult = 1, autoBuddy = 0;
    static inline std::vector<Str> log;

    // The comma operator logs the call first and then returns the result the test has chosen, so
    // failed calls are in the log too.
    int InitItem(CMNUI_ITEM_INIT_INFO*) override { return Log(L"init"), initResult; }
    int CreateItem(_ICmnUI_UIItemContainer&) override { return Log(L"create"), createResult; }
    using PlainItem::CreateItem;
    void DestroyItem() override { Log(L"destroy"); }
    int IsUsingAutoBuddy() const override { return autoBuddy; }

private:
    // An entry is the step and the item's GUID, as in "init a".
    void Log(const wchar_t* what) { log.push_back(Str(what) + L" " + GetGUID().GetString()); }
};

// Reports a made-up platform window. Bundles refuse to create an item in a container that has
// none, as a plain FakeContainer shows further down.
class Window : public FakeContainer {
public:
    void GetPlatformWindow(Framework::PEHandle& handle) override { handle = Framework::PEHandle(1, 1); }
};

Str Join(const std::vector<Str>& texts) {
    Str result;
    // The parentheses are needed: the separator is chosen first and the text is then appended to
    // it.
    for (const Str& text : texts) result += (result.IsEmpty() ? L"" : L", ") + text;
    return result;
}

}  // namespace

class PlacementTest : public testing::Test {
protected:
    // The context needs the manager in its constructor and the manager gets the context
    // afterwards, since each refers to the other. The recorder's static values are reset here
    // because they would otherwise carry over from the test before.
    PlacementTest() : context(&manager) {
        manager.context = &context;
        Recorder::initResult = Recorder::createResult = 1;
        Recorder::autoBuddy = 0;
        Recorder::log.clear();
        // The button that replaces an item on vertical bars is a recorder as well, so its steps
        // appear in the same log.
        Framework::UI::Experimental::GetUIItemCreators().flyoutBuddyButton = [] { return new Recorder; };
        for (const wchar_t* guid : {L"a", L"b", L"c", L"d", L"e"}) AddItem(guid);
    }

    void AddItem(const wchar_t* guid) {
        auto* const properties = new WCmnUI_TemporaryGlobalItemProperties(
            &manager, &context, guid, [] { return new Recorder; }, 100);
        // The captions differ just in the GUID at their end, so sorting by caption gives the order
        // of the GUIDs.
        properties->SetUserCaption(Str(L"&Item ") + guid);
        context.GetGIPMgr()->AddItemProperties(guid, properties);
    }
    // Unlike AddItem, this passes no function that creates the item. The type in the definition
    // decides what is created.
    void AddControl(const wchar_t* guid, const wchar_t* itemData) {
        WXmlDoc document;
        document.LoadFromString(itemData);
        context.GetGIPMgr()->AddItemProperties(
            guid, new WCmnUI_TempXmlGlobalItemProperties(&manager, &context, guid, document.GetRootNode()));
    }

    // Lists the GUIDs in the order of iteration. They are read from the placement nodes, so this
    // works for bundles that have no item yet. Without a mode the items of all modes are listed.
    static Str Order(_ICmnUI_UIItemContainerData& data, const wchar_t* mode = L"") {
        WCmnUI_ItemIterator items(&data, mode);
        items.Start();
        std::vector<Str> guids;
        for (_ICmnUI_ItemBundle* bundle = nullptr; items.Next(&bundle);)
            guids.push_back(bundle->GetNode().Attribute(L"@guidRef").GetString());
        return Join(guids);
    }

    // The manager is declared before the context because the context's constructor takes its
    // address.
    FakeFrameworkManager manager;
    EmptyDataContext context;
    Window window;
};

TEST_F(PlacementTest, BarsKeepTheUsersChanges) {
    // The application document holds what is shipped and the user document what was changed. The
    // composite node reads both as one bar.
    WXmlDoc application, user;
    application.LoadFromString(
        L"<uiConfig><bar guid='x' itemFace='textOnly'><modeData guid='One'><item guidRef='a'/><item "
        L"guidRef='b'/></modeData>"
        L"<modeData guid='two' floatWidth='9'><item guidRef='c'/><item guidRef='d'/><item "
        L"guidRef='e'/></modeData>"
        L"<modeData guid='TWO'><item guidRef='a'/></modeData></bar></uiConfig>");
    user.LoadFromString(L"<uiConfig/>");
    // Kept for comparison: changes to the bar must leave the application document as it was.
    const Str shipped = application.GetXml();
    const WXmlCompositeNode node(application, user, L"bar[@guid='x']");
    {
        WCmnUI_UIItemContainerData bar(&manager, &context, node);
        ASSERT_TRUE(bar.Load());
        EXPECT_TRUE(bar.HasModes());
        EXPECT_EQ(bar.GetCurrentModeGuid(), L"One");
        // The third mode differs from the second in case alone. It is dropped along with its item,
        // so the list below has one "a" and not two.
        EXPECT_EQ(bar.GetModes(true).size(), 2u) << "GUIDs compare without case";
        EXPECT_EQ(Order(bar), L"a, b, c, d, e");
        EXPECT_EQ(WCmnUI_ItemIterator(&bar, L"").Count(), 5);
        // The first mode names no width and gets this default, while the second has its own.
        EXPECT_EQ(bar.GetCurrentModeData()->GetFloatWidth(), 32767);
        EXPECT_EQ(bar.GetModeData(L"two")->GetFloatWidth(), 9);
        Str mode;
        // The GUID is found in spite of its case, and the mode that holds it is returned through
        // the second argument.
        EXPECT_EQ(bar.FindItem(L"D", mode), 1);
        EXPECT_EQ(mode, L"two");

        _ICmnUI_ModeData& second = *bar.GetModeData(L"two");
        // The list is c, d, e. The index 99 is cut to the end and gives 3, so the list becomes c,
        // d, e, a. With b at 0 and without d it ends as b, c, e, a. The last argument marks the
        // new item as excluded, which the check of the saved document confirms.
        EXPECT_EQ(second.InsertItem(L"a", 99, true), 3);
        EXPECT_EQ(second.InsertItem(L"b", 0, false), 0);
        EXPECT_TRUE(second.RemoveItem(L"d"));
        // Removing an item that isn't there counts as success.
        EXPECT_TRUE(second.RemoveItem(L"nowhere"));
        EXPECT_EQ(bar.GetItemFace(), CMNUI_ITEMFACE_TEXTONLY);
        // No dock side has this value, and it is saved as "notRead".
        bar.SetDock(42);
        bar.SetImageSize(CMNUI_IMAGESIZE_LARGE);
    }
    EXPECT_EQ(application.GetXml(), shipped);

    WXmlDoc saved;
    // The user document is written out and parsed again, so the second container can rely on
    // nothing but the saved text.
    ASSERT_TRUE(saved.LoadFromString(user.GetXml()));
    WCmnUI_UIItemContainerData again(&manager, &context,
                                     WXmlCompositeNode(application, saved, L"bar[@guid='x']"));
    ASSERT_TRUE(again.Load());
    EXPECT_EQ(Order(again, L"two"), L"b, c, e, a");
    EXPECT_TRUE(again.GetModeData(L"")) << "the list of items outside of any mode";
    // The changed mode comes first with its four items. Then a and b follow from mode One, which
    // none of the changes touched.
    EXPECT_EQ(Order(again), L"b, c, e, a, a, b") << "modes that were not loaded yet are included";
    EXPECT_TRUE(saved.GetRootNode().DoesNodeExist(L"bar[@dock='notRead'][@imageSize='large']"));
    EXPECT_EQ(again.GetImageSize(), CMNUI_IMAGESIZE_LARGE);
    EXPECT_TRUE(saved.GetRootNode().DoesNodeExist(
        L"bar/modeData[@guid='two']/item[4][@guidRef='a'][@excluded='true']"));
}

TEST_F(PlacementTest, ItemListsMayChangeDuringIteration) {
    // The caller owns the container data that Create returns.
    const std::unique_ptr<WTmpContainerData> data(
        WTmpContainerData::Create(&manager, &context,
                                  L"<container><item guidRef='b'/><item guidRef='a'/><item "
                                  L"guidRef='d'/><item guidRef='c'/></container>"));
    ASSERT_TRUE(data);
    EXPECT_FALSE(data->HasModes());
    _ICmnUI_ModeData& list = *data->GetCurrentModeData();
    list.SortByCaption();
    EXPECT_EQ(Order(*data), L"a, b, c, d");

    // The walk has returned a and stands before b. When b is removed, c moves up to its index, and
    // the walk must return it rather than skip to d.
    WCmnUI_ItemIterator walk(data.get(), L"");
    _ICmnUI_ItemBundle *first = nullptr, *next = nullptr;
    ASSERT_TRUE(walk.Next(&first));
    list.RemoveAt(1, true);
    ASSERT_TRUE(walk.Next(&next));
    EXPECT_EQ(next->GetNode().Attribute(L"@guidRef").GetString(), L"c");
    // The new order may be incomplete. Here d isn't named and keeps its place after the two that
    // are.
    list.Reorder({next, first});
    EXPECT_EQ(Order(*data), L"c, a, d");

    WCmnUI_ItemIterator::Filter filter{.flags = WCmnUI_ItemIterator::Filter::ByGuid, .guid = L"A"};
    // The list is now c, a, d, a, and the filter matches both "a" items although it is written
    // with a capital.
    list.InsertItem(L"a", 3, false);
    EXPECT_EQ(WCmnUI_ItemIterator(data.get(), L"", &filter).Count(), 2);

    list.RemoveAll();
    // A walk whose list was emptied ends normally and doesn't return to bundles that are gone.
    EXPECT_FALSE(walk.Next(&next));
}

TEST_F(PlacementTest, GeneratedItemsAreNotWrittenToTheDocument) {
    WXmlDoc document;
    document.LoadFromString(L"<bar><item guidRef='a'/><item guidRef='b'/></bar>");
    WCmnUI_ModeData list(&manager, &context, document.GetRootNode(), L"");
    list.Load();
    // The generated item takes an index in the list but has no node, so positions in the list and
    // in the document differ from here on. After the three calls the list is a, e, c, d, b and the
    // document a, e, d, b. An insertion has to find the right neighbour in the document instead of
    // using its index there.
    EXPECT_EQ(list.InsertTemporaryItem(L"c", &context, 1), 1);
    EXPECT_EQ(list.InsertItem(L"d", 2, false), 2);  // between the generated item and b
    EXPECT_EQ(list.InsertItem(L"e", 1, false), 1);  // before the generated item
    std::vector<Str> written;
    for (const WXmlNode& item : document.GetRootNode().GetNodes(L"item"))
        written.push_back(item.Attribute(L"@guidRef").GetString());
    EXPECT_EQ(Join(written), L"a, e, d, b");
    EXPECT_EQ(list.GetCount(), 5u);

    // Each text contains characters that mean something in XML. Put into markup as it is, the
    // first would close the attribute and begin a second item.
    for (const wchar_t* guid : {L"x'/><item guidRef='a", L"a<b", L"a&b"}) {
        WCmnUI_TmpItemBundle bundle(&manager, &context, guid);
        EXPECT_FALSE(bundle.IsApplicable()) << guid;
    }
}

TEST_F(PlacementTest, BundleCreatesItsItemAndReplacesItOnVerticalBars) {
    const std::unique_ptr<WTmpContainerData> data(
        WTmpContainerData::Create(&manager, &context, L"<container><item guidRef='a'/><item/></container>"));
    _ICmnUI_ItemBundle* bundle = nullptr;
    ASSERT_TRUE(data->GetCurrentModeData()->GetBundleAt(0, &bundle));
    // The second item has no GUID and is left out of the list.
    EXPECT_EQ(data->GetCurrentModeData()->GetCount(), 1u);
    WCmnUI_ItemIterator existing(data.get(), L"");
    // With creation turned off the iterator returns just items that exist, and no bundle has made
    // one yet.
    existing.SetCreatesItems(false);
    existing.Start();
    EXPECT_FALSE(existing.NextItem(nullptr, 1));
    // The order is Load, then CreateItem. Creation fails before the item is initialized.
    EXPECT_FALSE(bundle->CreateItem(&window)) << "not loaded";
    // The item now asks to be replaced by a button on vertical bars.
    Recorder::autoBuddy = 1;
    CMNUI_ITEM_INIT_INFO info;
    ASSERT_TRUE(bundle->Load(&info));
    ASSERT_TRUE(bundle->CreateItem(&window));
    EXPECT_EQ(Join(Recorder::log), L"init a, create a");

    Recorder::log.clear();
    bundle->OnOrientationChanged(CMNUI_DOCK_RIGHT, true);
    // Item 0 is now the button that stands in on the vertical bar, and item 1 is a different one.
    // The button takes its caption from the item it replaces.
    _ICmnUI_UIItem* const button = bundle->GetItem(0, false);
    EXPECT_NE(button, bundle->GetItem(1, false));
    EXPECT_EQ(button->GetCommandID(), 57534u);
    Str caption;
    button->GetCaptionText(caption);
    EXPECT_EQ(caption, L"&Item a");
    ASSERT_EQ(Recorder::log.size(), 3u);
    // The item gives up what it created before the button is set up in its place.
    EXPECT_EQ(Recorder::log[0], L"destroy a");
    // Back on a horizontal bar the item itself is created again.
    bundle->OnOrientationChanged(CMNUI_DOCK_TOP, true);
    EXPECT_EQ(Recorder::log.back(), L"create a");

    FakeContainer withoutWindow;
    EXPECT_FALSE(bundle->CreateItem(&withoutWindow));
    // After a failure the bundle must not keep the container, which may be gone before the bundle
    // is.
    EXPECT_EQ(bundle->GetContainer(), nullptr);
}

TEST_F(PlacementTest, FailedInitializationIsRetriedButFailedCreationIsNot) {
    WXmlDoc document;
    document.LoadFromString(L"<item guidRef='a'/>");
    CMNUI_ITEM_INIT_INFO info;
    {
        WCmnUIItemBundle bundle(document.GetRootNode(), &context, &manager);
        // The item exists before the first attempt to load, so the failure below comes from
        // loading and not from a missing item.
        ASSERT_TRUE(bundle.GetItem(1, true));
        bundle.SetContainer(&window);
        Recorder::initResult = 0;
        EXPECT_FALSE(bundle.Load(&info));
        Recorder::initResult = 1;
        // A failed Load leaves the bundle usable, and the same call succeeds as soon as the item
        // agrees.
        EXPECT_TRUE(bundle.Load(&info));
        EXPECT_TRUE(bundle.CreateItem(&window));
    }
    WCmnUIItemBundle broken(document.GetRootNode(), &context, &manager);
    broken.Load(&info);
    Recorder::createResult = 0;
    EXPECT_FALSE(broken.CreateItem(&window));
    // The failure is remembered in the bundle. From then on it counts as not applicable, and
    // asking for its properties throws.
    EXPECT_FALSE(broken.IsApplicable()) << "creation is not tried again";
    EXPECT_THROW(broken.GetPrimaryItemProperties(), WCmnUI_ExceptionItemNotAvailable);

    Recorder::initResult = 0;
    WCmnUIItemBundle refused(document.GetRootNode(), &context, &manager);
    // An item that refuses to be initialized isn't handed out at all.
    EXPECT_EQ(refused.GetItem(1, true), nullptr);
}

// Controls

TEST_F(PlacementTest, ControlsReadTheirValuesFromTheDefinition) {
    // The two definitions differ in where the caption comes from and in the enable expression: one
    // is plainly false and the other can't be parsed.
    AddControl(L"gap", L"<itemData type='spacer' sizeType='separator' enable='0' caption='Gap'/>");
    AddControl(L"plain",
               L"<itemData type='spacer' sizeType='separator' enable='*Nonsense(' userCaption='Own'/>");
    const auto make = [&](const wchar_t* guid) {
        return manager.GetInterface<_ICmnUI_UIItemFactory>()->CreateItemControl(guid, &context, false, L"");
    };
    // Both items point to this bundle. It is declared before them and is therefore destroyed after
    // them.
    WCmnUI_TmpItemBundle bundle(&manager, &context, L"gap");
    bundle.SetContainer(&window);
    const std::unique_ptr<_ICmnUI_UIItem> gap(make(L"gap")), plain(make(L"plain"));
    for (_ICmnUI_UIItem* item : {gap.get(), plain.get()}) {
        // The bundle is set first, so that the control has its placement and container when it is
        // told that it was created.
        item->SetItemBundle(&bundle);
        auto* const control = dynamic_cast<WCmnUI_Control*>(item);
        ASSERT_TRUE(control);
        control->OnItemCreated();
        // Creation asks for a full refresh, and the first update carries it out and clears the
        // flag.
        EXPECT_TRUE(control->GetForceRefresh());
        item->UpdateItem();
        EXPECT_FALSE(control->GetForceRefresh());
    }
    EXPECT_EQ(gap->GetLayoutProperties(CMNUI_DOCK_TOP).preferred, CSize(5, 5));

    // The return type is written out because a lambda would otherwise return a copy instead of a
    // reference.
    const auto properties = [&](const wchar_t* guid) -> WCmnUI_GlobalItemProperties& {
        return context.GetGIPMgr()->GetItemProperties(guid);
    };
    EXPECT_EQ(properties(L"gap").GetCaption(), L"Gap");
    EXPECT_EQ(properties(L"plain").GetCaption(), L"Own");
    // The factory keeps no tie to one definition here: the one from "gap" also answers for
    // "plain".
    IControlFactory& factory = properties(L"gap").ControlFactory();
    EXPECT_FALSE(factory.WouldControlBeEnabled(properties(L"gap")));
    EXPECT_TRUE(factory.WouldControlBeEnabled(properties(L"plain"))) << "an invalid expression is ignored";
    // A spacer has nothing to carry out, so invoking it reports false.
    EXPECT_FALSE(factory.InvokeControl(properties(L"gap")));

    AddControl(L"unknown", L"<itemData type='there is none'/>");
    // An unknown type is accepted when the definition is added. It fails when the control is made.
    EXPECT_THROW(make(L"unknown"), WCmnUI_ExceptionItemNotAvailable);
}

TEST_F(PlacementTest, StackedIconLabelsAreSmaller) {
    struct Labels : ILabeledControlItem {
        // The last icon size by label position, as the control has set it.
        std::map<int, int> sizes;
        void SetTextLabel(const wchar_t*, CMNUI_UIITEM_LABEL_POSITION) override {}
        void SetBitmapLabel(const Str&, CSize size, CMNUI_UIITEM_LABEL_POSITION position) override {
            sizes[position] = size.cx;
        }
        void ChangeBitmapLabelSize(CSize size, CMNUI_UIITEM_LABEL_POSITION position) override {
            // A new size for a position without an icon is ignored. Recording it would add an
            // entry the cases don't expect.
            if (sizes.contains(position)) sizes[position] = size.cx;
        }
        bool IsLabelEnabled(CMNUI_UIITEM_LABEL_POSITION) override { return true; }
        void InvalidateLabelItem() override {}
        bool HasAnyLabels() override { return !sizes.empty(); }
    };
    struct Field : WCmnUI_LabeledControl {
        using WCmnUI_LabeledControl::WCmnUI_LabeledControl;
        void EnableControl(int) override {}
        void ShowControl(int) override {}
        void SetToolTip(Str) override {}
    };
    // Position 1 is the left label, 2 the right and 3 the lower left. An icon alone at the left is
    // 16 wide, and two at the left are 13 each. The legacy attribute overrides this for the upper
    // one: "legacy" keeps it at 16 above another icon, and "stacked" makes it 13 even when alone.
    // "Stacked" has no effect, since the value compares with case. An icon at the right doesn't
    // share the left column and stays at 16.
    const struct {
        const wchar_t* attributes;
        std::map<int, int> sizes;
    } cases[] = {
        {L"leftLabelIcon='i'", {{1, 16}}},
        {L"leftLabelIcon='i' lowerLeftLabelIcon='i'", {{1, 13}, {3, 13}}},
        {L"leftLabelIcon='i' lowerLeftLabelIcon='i' legacyLeftLabelIconSize='legacy'", {{1, 16}, {3, 13}}},
        {L"leftLabelIcon='i' legacyLeftLabelIconSize='stacked'", {{1, 13}}},
        {L"leftLabelIcon='i' legacyLeftLabelIconSize='Stacked'", {{1, 16}}},
        {L"rightLabelIcon='i' lowerLeftLabelIcon='i'", {{2, 16}, {3, 13}}},
    };
    for (const auto& [attributes, sizes] : cases) {
        WXmlDoc document;
        ASSERT_TRUE(document.LoadFromString(Str::Format(L"<itemData %s/>", attributes)));
        WCmnUI_TempXmlGlobalItemProperties properties(&manager, &context, L"f", document.GetRootNode());
        WBindCollection binds(true);
        Labels labels;
        Field field(properties, labels);
        // Each binding is first read from the definition into the collection and then connected to
        // the field, which finds it there.
        Field::IterateBindings([&](const ControlBinding& entry) {
            entry.ReadBind(nullptr, document.GetRootNode(), &context, binds);
            entry.Establish(field, binds);
        });
        // The sizes are checked after all bindings are applied, because the size of the left icon
        // depends on whether there is one below it.
        field.UpdateFromBindings(true);
        EXPECT_EQ(labels.sizes, sizes) << attributes;
    }
}
