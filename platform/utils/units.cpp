/*
 * Converts measurements between units, reads them from typed or stored text, and formats them for
 * display. Conversions go through the base unit: a value is multiplied by the size of its unit and
 * divided by the size of the target unit. Typed text passes through ToStoredForm and then
 * ReadNumber, while WUnitValuePair hands stored text to ReadNumber directly. Typing and formatting
 * share one decimal sign, which is determined at its first use.
 */
#include "platform/utils/units.h"

#include <langinfo.h>
#include <locale.h>

#include <algorithm>
#include <charconv>
#include <cmath>

#include "platform/kernel/text.h"
#include "platform/utils/decimal-sign.h"
#include "platform/utils/services.h"

using Str = TmsStringT<wchar_t>;

namespace {

struct Unit {
    int unit;
    const wchar_t* suffix;
    double size;  // in base units; 0 for pixels, whose size depends on the resolution
};
// A size of 1 marks the units that are no lengths, and IsLength relies on it. A new length must
// therefore have another size.
constexpr Unit kUnits[] = {{TmsUnit_Inch, L"in", 254000},
                           {TmsUnit_Millimeter, L"mm", 10000},
                           {TmsUnit_Pica, L"pc", 254000.0 / 6},
                           {TmsUnit_Point, L"pt", 254000.0 / 72},
                           {TmsUnit_Foot, L"ft", 3048000},
                           {TmsUnit_Meter, L"m", 10000000},
                           {TmsUnit_Centimeter, L"cm", 100000},
                           {TmsUnit_Pixel, L"px", 0},
                           {TmsUnit_Degree, L"°", 1},
                           {TmsUnit_Percent, L"%", 1},
                           {TmsUnit_Plain, L"", 1}};

const Unit* FindUnit(int unit) {
    for (const Unit& known : kUnits)
        if (known.unit == unit) return &known;
    return nullptr;
}

bool IsLength(const Unit& unit) { return unit.size != 1; }

// Without a resolution, 96 pixels make an inch, so a pixel has about 2645.8 base units. A unit
// that is not in the table, such as TmsUnit_None, gets the size 1, which leaves a value unchanged.
double SizeOf(int unit, double resolution) {
    if (unit == TmsUnit_Pixel) return 254000.0 / (resolution > 0 ? resolution : 96);
    const Unit* const known = FindUnit(unit);
    return known ? known->size : 1;
}

bool IsDigit(wchar_t c) { return c >= L'0' && c <= L'9'; }

// Whether the sign separates thousands, as in "1,250,000 mm": up to three digits first, then always three.
bool HasThousands(std::wstring_view text, wchar_t sign) {
    constexpr std::wstring_view digitSigns = L"0123456789";
    // Cuts off what precedes the first digit and follows the last, such as a minus or a unit:
    // "-1,250 mm" becomes "1,250". A text without digits becomes empty, and the result is false.
    text = text.substr(0, text.find_last_of(digitSigns) + 1);
    text.remove_prefix(std::min(text.find_first_of(digitSigns), text.size()));
    // "0,125" is a fraction, although three digits follow the sign.
    if (text.starts_with(L'0')) return false;
    size_t digits = 0, groups = 0;
    for (const wchar_t c : text) {
        if (IsDigit(c)) {
            ++digits;
        } else if (c == sign) {
            if (groups ? digits != 3 : digits > 3) return false;
            digits = 0, ++groups;
        } else {
            // Another character, such as the decimal point in "1,250.5", ends the check; the last
            // group before it must still have three digits.
            break;
        }
    }
    return groups && digits == 3;
}

// Converts what users type and paste to the form that ReadNumber expects: with a decimal point, and without
// thousands separators.
std::wstring ToStoredForm(const Str& typed) {
    constexpr wchar_t firstWide = 0xFF01, lastWide = 0xFF5E, firstNarrow = L'!';
    std::wstring text(typed.AsView());
    for (wchar_t& c : text) {
        // Full-width characters become ASCII: 0xFF11 - 0xFF01 + 0x21 is 0x31, the digit 1. This
        // comes first, so that the steps below also find full-width commas and points.
        if (c >= firstWide && c <= lastWide) c = c - firstWide + firstNarrow;
        if (c == L'\x2212' || c == L'\x2013') c = L'-';  // minus and dash
        if (std::wstring_view(L"\x00A0\x2007\x2009\x202F\x3000").find(c) != std::wstring_view::npos) c = L' ';
    }
    for (const wchar_t sign : {L' ', L'\'', L'\x2019'})
        if (HasThousands(text, sign)) std::erase(text, sign);
    // The user's decimal sign is a comma or a point. The other of the two may separate thousands. But a
    // single point in a text without a comma is always a decimal sign.
    const wchar_t decimal = TmsUtl::DecimalSign(), other = decimal == L',' ? L'.' : L',';
    const bool isLone = std::ranges::count(text, other) == 1 && text.find(decimal) == text.npos;
    // With a decimal comma, "1.250" stays 1.25, but "1.250.000" becomes 1250000. With a decimal
    // point, "1,250" becomes 1250, and "1,5" is left for the replacement below.
    if (!(isLone && other == L'.') && HasThousands(text, other)) std::erase(text, other);
    // Each comma or point that is left is a decimal sign: keypads of many keyboards type a comma, whatever
    // the language. ReadNumber refuses a text with two of them.
    std::ranges::replace(text, L',', L'.');
    return text;
}

// Reads a number with its unit, such as "12.5 mm". Without a suffix, `unit` does not change.
bool ReadNumber(const Str& text, int& unit, double& value) {
    const Str trimmed = Str(text).Trim();
    const wchar_t* end = nullptr;
    const double number = TmsKernel::ReadDouble(trimmed.c_str(), &end);
    // A refused text leaves `unit` and `value` as they were, because both are set only after the
    // last check.
    if (end == trimmed.c_str() || !std::isfinite(number)) return false;
    const Str suffix = Str(end).Trim();
    if (!suffix.IsEmpty()) {
        const Unit* found = nullptr;
        for (const Unit& known : kUnits)
            if (EqualsNoCase(suffix, known.suffix)) found = &known;
        if (suffix == L"\"") found = FindUnit(TmsUnit_Inch);
        if (!found) return false;
        unit = found->unit;
    }
    value = number;
    return true;
}

}  // namespace

double UNITConvertUnitToBase(int unit, double resolution, double value) {
    return value * SizeOf(unit, resolution);
}
// Removes rounding errors: 30 points, converted to base units and back, are 30 again.
double UNITConvertBaseToUnit(int unit, double resolution, double value) {
    // The rounded number is returned only if it converts back to exactly `value`, so the rounding
    // loses nothing.
    const double number = value / SizeOf(unit, resolution), short15 = UNITRoundOff(number, number);
    return UNITConvertUnitToBase(unit, resolution, short15) == value ? short15 : number;
}
double UNITRoundOff(double value, double magnitude) {
    constexpr int digits = 15, mostPlaces = 22;  // a double holds powers of ten up to 10^22 exactly
    // For 30, the logarithm rounded down is 1, which gives 13 places. A magnitude of 0 gives
    // infinity, and one from 10^15 a negative number; the negated test below returns the value
    // unchanged for both, and for NaN.
    const double places = digits - 1 - std::floor(std::log10(std::abs(magnitude)));
    if (!(places >= 0 && places <= mostPlaces)) return value;
    const double scale = std::pow(10, places);
    return std::round(value * scale) / scale;
}

double UNITGetAutoIncrement(int unit, double value, int targetUnit, int mode, double factor) {
    double step = unit == targetUnit
                      ? value
                      : UNITConvertBaseToUnit(targetUnit, 0, UNITConvertUnitToBase(unit, 0, value));
    if (step == 0) step = targetUnit == TmsUnit_Inch || targetUnit == TmsUnit_Centimeter ? 0.1 : 1;
    step = std::abs(factor == 0 ? step : step * factor);
    if (mode != 1 && mode != 2) return step;
    // A step of 40 has the power 10 and the digit 4: mode 2 returns 10, mode 1 returns 50. A step
    // of 8 becomes 10 in both modes.
    const double power = std::pow(10, std::floor(std::log10(step)));
    const double digit = step / power;
    if (mode == 2) return digit < 5 ? power : power * 10;
    return power * (digit < 1.5 ? 1 : digit < 3.5 ? 2 : digit < 7.5 ? 5 : 10);
}

Str UNITConvToUnitAndStringEx(double baseValue, int unit, double resolution, int decimals, bool withUnit) {
    const double value =
        unit == TmsUnit_None ? baseValue : UNITConvertBaseToUnit(unit, resolution, baseValue);
    const bool asNeeded = decimals >= 10000;
    const int places = asNeeded ? 6 : std::clamp(decimals, 0, 15);
    const double scale = std::pow(10, places);
    const double rounded = std::round(value * scale) / scale;
    char digits[400];
    // Replaces a negative zero: -0.001 with two places is shown as 0.00, not -0.00. The buffer has
    // room for the largest double, which has 309 digits before the point.
    const auto end = std::to_chars(digits, std::end(digits), rounded == 0 ? 0.0 : rounded,
                                   std::chars_format::fixed, places);
    std::wstring text(digits, end.ptr);
    if (asNeeded && text.find(L'.') != text.npos) {
        // "12.500000" becomes "12.5", and "3.000000" becomes "3". This must precede the
        // replacement of the point, which it looks for.
        text.erase(text.find_last_not_of(L'0') + 1);
        if (text.back() == L'.') text.pop_back();
    }
    std::ranges::replace(text, L'.', TmsUtl::DecimalSign());
    const Unit* const known = withUnit ? FindUnit(unit) : nullptr;
    if (known && *known->suffix)
        text +=
            (unit == TmsUnit_Percent || unit == TmsUnit_Degree ? L"" : L" ") + std::wstring(known->suffix);
    return Str(text);
}

static wchar_t FindDecimalSign() {
    const locale_t region = newlocale(LC_NUMERIC_MASK, "", nullptr);  // null: the region is not installed
    // Copied, because the text belongs to `region`, which is freed below.
    const std::string name = region ? nl_langinfo_l(_NL_LOCALE_NAME(LC_NUMERIC), region) : "C";
    const bool hasComma = region && *nl_langinfo_l(RADIXCHAR, region) == ',';
    if (region) freelocale(region);
    // The C locale names no region, so the language of the user interface decides instead.
    if (name != "C" && !name.starts_with("C.")) return hasComma ? L',' : L'.';
    const Str language = IGLB_UILanguage::GetInst().GetLanguageText();
    return std::wstring_view(L"EN AR HE JA KO TH ZH").find(language.AsView()) == std::wstring_view::npos
               ? L','
               : L'.';
}

wchar_t& TmsUtl::DecimalSign() {
    // Determined once; since callers get a reference, they can set another sign for reading and
    // formatting.
    static wchar_t sign = FindDecimalSign();
    return sign;
}

WUnit* WUnit::GetDefaultWUnit() {
    static WUnit unit;
    return &unit;
}

int WUnit::GetValueFromText(int targetUnit, const Str& text, double& value, unsigned,
                            double resolution) const {
    int found = targetUnit;
    double number = 0;
    if (!ReadNumber(ToStoredForm(text), found, number)) return 0;
    const Unit *const target = FindUnit(targetUnit), *const own = FindUnit(found);
    if (target && own && IsLength(*target) != IsLength(*own)) return 0;  // 50% is no length
    // "1 in" read for millimetres gives 1 * 254000 / 10000 = 25.4. A number already in the target
    // unit skips the conversion and its rounding.
    value = found == targetUnit ? number
                                : UNITConvertBaseToUnit(targetUnit, resolution,
                                                        UNITConvertUnitToBase(found, resolution, number));
    return 1;
}

bool WUnitValuePair::GetValue(int unit, double& value) const {
    const auto found = values.find(unit);
    if (found == values.end()) return false;
    value = found->second;
    return true;
}
bool WUnitValuePair::GetDefaultValue(int& unit, double& value) const {
    unit = defaultUnit;
    return GetValue(defaultUnit, value);
}
void WUnitValuePair::SetValue(int unit, double value) {
    if (values.empty()) defaultUnit = unit;
    values[unit] = value;
}

void WUnitValuePair::LoadFromString(const Str& text) {
    // Reads into a second object, so that an error leaves this one unchanged. An empty part, as
    // after a final semicolon, is refused as well.
    WUnitValuePair read;
    std::wstring_view rest = text.AsView();
    for (bool more = true; more;) {
        const size_t end = rest.find(L';');
        more = end != rest.npos;
        int unit = TmsUnit_Plain;
        double value = 0;
        if (!ReadNumber(Str(rest.substr(0, end)), unit, value))
            throw Str(L"expected a number with an optional unit, found \"" + text + L"\"");
        read.SetValue(unit, value);
        if (more) rest.remove_prefix(end + 1);
    }
    *this = std::move(read);
}
