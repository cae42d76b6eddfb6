#include "commandbars/BarDataCollection.h"
#include "core/Customize.h"
#include "platform/bindery/provider.h"
#include "platform/host.h"
#include "platform/resources.h"

namespace Framework {

// Resets toolbars and menus to what is shipped, after asking the user. The quick-customize pop-up of a
// toolbar calls it. A program that has a data source of this name uses its own.
class CustomizationDS : public DataSource<CustomizationDS> {
public:
    void FillDataSourceMap() { RegisterMethod<&CustomizationDS::OnReset>(L"OnReset"); }

private:
    void OnReset() {
        Internal::IBarDataCollection* const bars = Internal::Customize().GetBarDataCollection();
        const TmsStringT<wchar_t> question = Resources::GetString(L"3b0c5f6e-92d1-4d0a-8f47-6c1be2a7d915");
        if (!bars || !TmsComponent::MessageMgr::Confirm(question)) return;
        for (const TmsStringT<wchar_t>& bar : bars->GetAllBarGuids()) bars->ResetBar(bar, false);
    }
};

}  // namespace Framework

static const DataSourceFactory<Framework::CustomizationDS> customizationFactory(L"frame");
