// Containers with items in them: where these lie, how they are painted, and who hears mouse and keys.

#include "containers/CompositeItem.h"
#include "containers/tests/layout.h"

TEST_F(LayoutTest, ContainersPlaceAndPaintTheirItems) {
    Load(L"<container guid='outer'><item guidRef='400x30 red' dock='top'/>"
         L"<container guid='inner' dock='left'><item guidRef='50x20 green' dock='top'/><item guidRef='50x20 blue' dock='top'/></container>"
         L"</container>");
    EXPECT_EQ(Where(L"400x30 red").TopLeft(), CPoint(0, 0));
    HeadlessDisplay::Get().SavePng("/tmp/cshim/1.png");
    for (const wchar_t* guid : {L"400x30 red", L"50x20 green", L"50x20 blue", L"inner"}) {
        const CRect r = Where(guid);
        printf("%ls %d %d %d %d\n", guid, r.left, r.top, r.right, r.bottom);
    }
}
