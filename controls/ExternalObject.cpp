// The default object `external` for the scripts of a page, unless the host application provides one. It gives
// access to the data sources around the browser.
//
//     external.AppDS.Title                            external.AppDS.Title = "New"
//     external.AppDS.OnSave()                         external.AppDS.OnOpen("a.txt")
//     external.AppDS.addEventListener("Title", f)     calls f with each new title
//     external.AppDS.removeEventListener("Title", f)
//
// Reading a method, or calling a property, returns DISP_E_MEMBERNOTFOUND.

#include <algorithm>

#include "binding/IDataContext.h"
#include "controls/Browser.h"
#include "core/DocumentLog.h"
#include "core/HostDependencies.h"
#include "platform/ole/counted.h"

namespace Framework::Internal {
namespace {

using Str = TmsStringT<wchar_t>;
using BrowserPointer = TmsUtils::Weak<WBrowser>;  // weak: script objects may outlive the browser

void LogPageFault(const Str& what) { LogDocumentFault(L"script of a web page", what); }

// Base of the objects for scripts. A member gets its number when its name is first looked up.
class ScriptObject : public TmsOle::Counted<IDispatch> {
public:
    HRESULT GetIDsOfNames(const wchar_t* const* asked, UINT count, DISPID* ids) override {
        if (count != 1 || !HasMember(asked[0])) return DISP_E_UNKNOWNNAME;
        const auto known = std::ranges::find(names, Str(asked[0]));
        ids[0] = static_cast<DISPID>(known - names.begin()) + 1;
        if (known == names.end()) names.emplace_back(asked[0]);
        return S_OK;
    }
    HRESULT Invoke(DISPID member, WORD flags, DISPPARAMS* parameters, VARIANT* result) override {
        if (member < 1 || member > static_cast<DISPID>(names.size())) return DISP_E_MEMBERNOTFOUND;
        // The arguments arrive in reverse order.
        std::vector<VARIANT> arguments;
        if (parameters) arguments.assign(parameters->rgvarg, parameters->rgvarg + parameters->cArgs);
        std::ranges::reverse(arguments);
        VARIANT answer;
        const Str name = names[static_cast<size_t>(member) - 1];
        const HRESULT outcome = InvokeMember(name, flags, arguments, answer);
        if (result)
            *result = answer;
        else
            VariantClear(&answer);
        return outcome;
    }

protected:
    virtual bool HasMember(const Str& name) = 0;
    virtual HRESULT InvokeMember(const Str& name, WORD flags, std::span<const VARIANT> arguments,
                                 VARIANT& answer) = 0;

private:
    std::vector<Str> names;
};

class ScriptDataSource final : public ScriptObject {
public:
    ScriptDataSource(const BrowserPointer& browser, const Str& name) : browser(browser), name(name) {}

protected:
    bool HasMember(const Str& member) override {
        return member == addListener || member == removeListener || FindType(member);
    }
    HRESULT InvokeMember(const Str& member, WORD flags, std::span<const VARIANT> arguments,
                         VARIANT& answer) override {
        if (member == addListener || member == removeListener)
            return flags & DISPATCH_METHOD ? ChangeListener(member == addListener, arguments)
                                           : DISP_E_MEMBERNOTFOUND;
        const runtime_type_base* const type = FindType(member);
        if (!type) return E_FAIL;  // for example, the browser no longer exists
        if (type->IsFunction()) {
            SAFEARRAY given{arguments.data(), static_cast<ULONG>(arguments.size())};
            return flags & DISPATCH_METHOD
                       ? Check(member, browser.Lock()->GetEventBind(name, member)->FireEvent(&given))
                       : DISP_E_MEMBERNOTFOUND;
        }
        VariantDataBind* const bind = browser.Lock()->GetDataBind(name, member);
        if (flags & DISPATCH_PROPERTYGET) return Check(member, bind->ReadDataSource(&answer));
        if (!(flags & DISPATCH_PROPERTYPUT)) return DISP_E_MEMBERNOTFOUND;
        if (arguments.size() != 1) return DISP_E_BADPARAMCOUNT;
        if (type->IsConst()) LogPageFault(name + L"." + member + L" is read-only");
        return Check(member, bind->WriteDataSource(arguments[0]));
    }

private:
    static constexpr const wchar_t *addListener = L"addEventListener",
                                   *removeListener = L"removeEventListener";

    HRESULT ChangeListener(bool adds, std::span<const VARIANT> arguments) {
        if (arguments.size() < 2) return DISP_E_BADPARAMCOUNT;
        if (arguments[0].vt != VT_BSTR || arguments[1].vt != VT_DISPATCH) return DISP_E_TYPEMISMATCH;
        const Str property = arguments[0].bstrVal;
        if (!FindType(property)) return DISP_E_UNKNOWNNAME;
        VariantDataBind* const bind = browser.Lock()->GetDataBind(name, property);
        IDispatch* const function = arguments[1].pdispVal;
        return Check(property, adds ? bind->AddListener(function) : bind->RemoveListener(function));
    }

    const runtime_type_base* FindType(const Str& member) const {
        WBrowser* const alive = browser.Lock();
        IDataSource* const source = alive ? alive->GetDataContext()->GetDataSource(name) : nullptr;
        if (!source) return nullptr;
        const runtime_type_base* const type = source->GetDelegatesType({member, GetPathName(member)});
        if (!type) LogPageFault(name + L" has no property or method \"" + member + L"\"");
        return type;
    }
    HRESULT Check(const Str& member, HRESULT outcome) const {
        if (outcome == E_INVALIDARG)
            LogPageFault(name + L"." + member +
                         L" has a type that scripts cannot use; properties must be texts or integers, and "
                         L"methods take one text or no arguments");
        return outcome;
    }

    const BrowserPointer browser;
    const Str name;
};

class ExternalObject final : public ScriptObject {
public:
    explicit ExternalObject(WBrowser& browser) : browser(TmsUtils::GetWeak(&browser)) {}

protected:
    bool HasMember(const Str& name) override {
        WBrowser* const alive = browser.Lock();
        if (alive && alive->GetDataContext()->GetDataSource(name)) return true;
        if (alive) LogPageFault(L"there is no data source \"" + name + L"\"");
        return false;
    }
    HRESULT InvokeMember(const Str& name, WORD flags, std::span<const VARIANT>, VARIANT& answer) override {
        if (!(flags & DISPATCH_PROPERTYGET)) return DISP_E_MEMBERNOTFOUND;
        answer.vt = VT_DISPATCH;
        answer.pdispVal = new ScriptDataSource(browser, name);
        return S_OK;
    }

private:
    const BrowserPointer browser;
};

// Converts the only argument of a method call to a text.
HRESULT ArgumentsToText(SAFEARRAY* arguments, Str& text) {
    if (arguments->cElements != 1) return DISP_E_BADPARAMCOUNT;
    VARIANT converted;
    const HRESULT result = VariantChangeType(&converted, arguments->pvData, 0, VT_BSTR);
    if (SUCCEEDED(result)) text = converted.bstrVal;
    VariantClear(&converted);
    return result;
}

const bool isRegistered = [] {
    TmsFrmWk::InjectDependency(TmsFrmWk::FrameworkObjectModelDependency{
        .argumentsToText = ArgumentsToText,
        .makeExternalObject = [](IBrowser* browser, IDispatch*& external) {
            if (auto* const control = dynamic_cast<WBrowser*>(browser))
                external = new ExternalObject(*control);
        }});
    return true;
}();

}  // namespace
}  // namespace Framework::Internal
