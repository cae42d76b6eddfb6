#include "commandbars/BarDataCollection.h"
#include "core/Customize.h"
#include "platform/bindery/provider.h"

namespace Framework {

// Puts toolbars and menus back as they are shipped. The dialog at the end of a toolbar asks for it. A program
// that has a data source of this name uses its own.
class CustomizationDS : public DataSource<CustomizationDS> {
public:
    void FillDataSourceMap() { RegisterMethod<&CustomizationDS::OnReset>(L"OnReset"); }

private:
    void OnReset() {
        Internal::IBarDataCollection* const bars = Internal::Customize().GetBarDataCollection();
        if (!bars) return;
        for (const TmsStringT<wchar_t>& bar : bars->GetAllBarGuids()) bars->ResetBar(bar, false);
    }
};

}  // namespace Framework

static const DataSourceFactory<Framework::CustomizationDS> customizationFactory(L"frame");
