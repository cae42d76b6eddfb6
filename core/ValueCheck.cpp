#include "core/ValueCheck.h"

#include <algorithm>
#include <optional>

#include "binding/DataBind.h"
#include "binding/DynamicDataSource.h"
#include "binding/ReadBind.h"
#include "binding/ValueTypes.h"
#include "core/DocumentLog.h"
#include "core/IFrameWrkMgr.h"
#include "items/AttributeNames.h"
#include "items/ControlFactory.h"
#include "platform/kernel/text.h"

namespace Framework {
namespace {

using Str = TmsStringT<wchar_t>;

bool IsFlag(const Str& text) {
    return text == L"1" || text == L"0" || EqualsNoCase(text, L"true") || EqualsNoCase(text, L"false");
}

const AttributeNames::Names* FindNames(const WXmlNode& element, const Str& attribute) {
    const auto& all = AttributeNames::All();
    auto found = all.find(attribute + L" of " + element.Attribute(L"@type").GetString(element.GetName()));
    if (found == all.end()) found = all.find(attribute);
    return found == all.end() ? nullptr : &found->second;
}

// If the attribute does not accept the text, returns a description of what it accepts.
std::optional<Str> FindAcceptedValues(const WXmlNode& element, const Str& attribute, const Str& text,
                                      wchar_t mark) {
    if (mark == L'?' && !IsFlag(text)) return L"\"true\" or \"false\"";
    if (mark == L'#' && text.AsView().find_first_not_of(L"0123456789") != Str::View::npos)
        return L"a whole number, 0 or more";
    if (const AttributeForm* const form = AttributeForm::Find(attribute); form && !form->accepts(text))
        return form->expected;
    const AttributeNames::Names* const names = FindNames(element, attribute);
    const auto isText = [&](const wchar_t* name) { return text == name; };
    if (!names || text == L"notRead" || std::ranges::any_of(*names, isText)) return {};
    return JoinNames({names->begin(), names->end()});
}

template <class T>
std::optional<T> Read(IBaseBind* bind) {
    auto* const typed = dynamic_cast<IDataBind<T>*>(bind);
    if (!typed) return {};
    T value{};
    typed->Read(value);
    return value;
}

// Reads the value as the control will do. That also logs a value that cannot be read.
template <class T>
T ReadConstant(const WXmlNode& element, const Str& attribute, IControlFactory& control) {
    WBindCollection binds(true);
    T value{};
    CallAndLogFault({element, attribute}, [&] {
        control.CreateDataBind<T>(element, control.GetFrameworkManager().GetDataContext(), attribute, binds)
            .Read(value);
    });
    return value;
}

// A whole number may only be negative if the default is negative. Width and height have to be above 0, unless
// their default is 0 or less.
bool IsInside(int value, int standard) { return value >= 0 || standard < 0; }
bool IsInside(unsigned value, unsigned standard) {
    return IsInside(static_cast<int>(value), static_cast<int>(standard));
}
bool IsInside(CSize value, CSize standard) {
    const auto isInside = [](LONG side, LONG usual) { return side > 0 || usual < 0 || (!side && !usual); };
    return isInside(value.cx, standard.cx) && isInside(value.cy, standard.cy);
}
template <class T>
bool IsInside(const T&, const T&) {
    return true;
}

const wchar_t* DescribeInside(const CSize& standard) {
    return standard.cx > 0 ? L"a size above 0, like \"(24,16)\"" : L"a size of 0 or more, like \"(24,16)\"";
}
template <class T>
const wchar_t* DescribeInside(const T&) {
    return L"a whole number, 0 or more";
}

template <class T>
void CheckConstant(const WXmlNode& element, const Str& attribute, IControlFactory& control, IBaseBind* bind) {
    const std::optional<T> standard = Read<T>(bind);
    if (!standard || IsInside(ReadConstant<T>(element, attribute, control), *standard)) return;
    LogDocumentFault(
        DescribeAttribute(element, attribute),
        DescribeUnfit(DescribeInside(*standard), element.Attribute((L"@" + attribute).c_str()).GetString()));
}

// Replaces `own` by `other` in the name of a limit: "rangeMin" becomes "rangeMax", and "minRows" becomes
// "maxRows". Returns an empty text if there is nothing to replace.
Str FindPartner(const Str& attribute, const wchar_t (&own)[4], const wchar_t (&other)[4]) {
    Str partner = attribute;
    partner.Replace(own, other);
    const Str small = Str(own).MakeLower();
    if (attribute.BeginsWith(small)) partner = Str(other).MakeLower() + attribute.Mid(small.GetLength());
    return partner == attribute ? Str() : partner;
}

// Logs a fault if a minimum is above its maximum. If the element sets only one of the two limits, compares it
// with the default of the missing limit, but only if this default is a double.
void CheckLimits(const WXmlNode& element, const Str& attribute, const Str& text, IControlFactory* control) {
    const Str largest = FindPartner(attribute, L"Min", L"Max"),
              smallest = FindPartner(attribute, L"Max", L"Min");
    const Str& partner = largest.IsEmpty() ? smallest : largest;
    if (partner.IsEmpty()) return;
    const Str written = element.Attribute((L"@" + partner).c_str()).GetString();
    // Does not compare a minimum with a maximum if one of them is a binding, whose value is not known here.
    // If the element sets both limits, compares them only when `attribute` is the minimum. Otherwise the same
    // fault would be logged twice.
    if (written.BeginsWith(L"*") || (largest.IsEmpty() && !written.IsEmpty())) return;
    const std::optional<double> limit = !written.IsEmpty() ? TmsKernel::ReadDouble(written.c_str(), nullptr)
                                        : control
                                            ? Read<double>(control->SystemConstBinds().Find(partner.c_str()))
                                            : std::nullopt;
    if (!limit) return;
    const double value = TmsKernel::ReadDouble(text.c_str(), nullptr);
    const bool isRange = control && Read<double>(control->SystemConstBinds().Find(attribute.c_str()));
    if (!isRange && *limit <= 0) return;  // 0 or less: no limit
    if (largest.IsEmpty() ? value >= *limit : value <= *limit) return;
    LogDocumentFault(DescribeAttribute(element, attribute),
                     text + (largest.IsEmpty() ? L" is less than \"" : L" is greater than \"") + partner +
                         L"\" (" + TmsKernel::DoubleToText(*limit).c_str() + L")");
}

}  // namespace

void CheckValue(const WXmlNode& element, const Str& attribute, wchar_t mark, IControlFactory* control) {
    const Str text = element.Attribute((L"@" + attribute).c_str()).GetString();
    if (text.IsEmpty() || text.BeginsWith(L"*")) return;
    if (const std::optional<Str> expected = FindAcceptedValues(element, attribute, text, mark))
        return LogDocumentFault(DescribeAttribute(element, attribute), DescribeUnfit(*expected, text));
    IBaseBind* const bind = control ? control->SystemConstBinds().Find(attribute.c_str()) : nullptr;
#define CHECK(T) CheckConstant<T>(element, attribute, *control, bind);
    if (bind) {
        FOR_CONTROL_VALUE_TYPES(CHECK)
    }
#undef CHECK
    CheckLimits(element, attribute, text, control);
}

template <class T>
static void CheckPropertyOf(IDataSource& source, const Str& path, BindTypeEnum bindType,
                            const IBaseBind& standard) {
    if (standard.GetValueType().IsSameType(TypeOf<T>()))
        WDataBind<T>(Str(), &source, path, bindType, NoUpdate).Connect(nullptr);  // logs faults
}

void CheckProperty(IDataSource& source, const Str& path, BindTypeEnum bindType, const IBaseBind& standard) {
    // Skips dynamic data sources: their properties may not exist yet.
    if (dynamic_cast<WDynamicDataSource*>(&source)) return;
#define CHECK(T) CheckPropertyOf<T>(source, path, bindType, standard);
    FOR_CONTROL_VALUE_TYPES(CHECK)
#undef CHECK
}

}  // namespace Framework
