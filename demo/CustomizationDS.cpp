#include "commandbars/BarDataCollection.h"
#include "core/Customize.h"
#include "platform/bindery.h"

// Puts toolbars and menus back as they are shipped. The dialog at the end of a toolbar asks for it.
class CustomizationDS : public DataSource<CustomizationDS> {
public:
    void FillDataSourceMap() { RegisterMethod<&CustomizationDS::OnReset>(L"OnReset"); }

private:
    void OnReset() {
        Framework::Internal::IBarDataCollection* bars =
            Framework::Internal::Customize().GetBarDataCollection();
        for (const TmsStringT<wchar_t>& bar : bars->GetAllBarGuids()) bars->ResetBar(bar, false);
    }
};

static DataSourceFactory<CustomizationDS> customizationDSFactory(L"frame");
