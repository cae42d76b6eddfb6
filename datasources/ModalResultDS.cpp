#include "datasources/ModalResultDS.h"

#include "platform/bindery/provider.h"

namespace {

DataSourceFactory<ModalResultDS> modalResultDSFactory(L"frame,ModalResultDS");

}  // namespace

void ModalResultDS::FillDataSourceMap() {
    RegisterMethod<&ModalResultDS::OnOk>(L"OnOk");
    RegisterMethod<&ModalResultDS::OnCancel>(L"OnCancel");
    RegisterStringProperty<&ModalResultDS::GetResultAsString>(L"Result");
}

TmsStringT<wchar_t> ModalResultDS::GetResultAsString() const {
    static constexpr const wchar_t* names[] = {L"Ok", L"Cancel", L"Abort"};
    return names[result];
}
