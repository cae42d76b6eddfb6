#pragma once

#include <map>
#include <memory>

#include "platform/bindery/data-source.h"

class IDataContext;

// Tells whether a panel, dialog or toolbar is open, by properties like "docker:" + id. Setting one opens or
// closes the window. Also names the frame that a data context belongs to.
class SDIFrameDS : public DataSource<SDIFrameDS> {
public:
    ~SDIFrameDS() override;
    void FillDataSourceMap() {}

    const TmsStringT<wchar_t>& GetFrameId() const { return frameId; }
    void SetFrameId(const TmsStringT<wchar_t>& id) { frameId = id; }

protected:
    TmsUtils::DelegateMemento GetDynamicDelegate(const TmsStringT<wchar_t>& name,
                                                 const runtime_type_base& type) override;
    const runtime_type_base* GetDynamicType(const TmsStringT<wchar_t>& name) override;

private:
    struct Window;
    Window* FindWindow(const TmsStringT<wchar_t>& property);

    std::map<TmsStringT<wchar_t>, std::unique_ptr<Window>> windows;
    TmsStringT<wchar_t> frameId;
};

// Returns the SDIFrameDS of the data context, and creates it first if there is none. Null: `context` is null
// or being destroyed.
SDIFrameDS* AddSDIFrameDS(IDataContext* context);
SDIFrameDS* FindSDIFrameDS(IDataContext* context);  // null: none
