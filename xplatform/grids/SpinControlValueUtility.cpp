/*
 * Converts the numbers and texts of a spin box between the display unit and the internal unit,
 * with the base unit as the step between them. Entered texts become numbers in the internal unit,
 * and stored values become texts in the display unit. The step size comes from the given
 * increments or else from the default increment. `thumbScroll` reads its style and step from this
 * object through a pointer, so the two must stay paired.
 */
#include "xplatform/grids/SpinControlValueUtility.h"

#include <cmath>
#include <limits>

namespace Framework::UI::Experimental {
namespace {

constexpr unsigned asManyAsNeeded = 10000;

}  // namespace

WSpinControlValueUtility& WSpinControlValueUtility::operator=(const WSpinControlValueUtility& other) {
    displayUnit = other.displayUnit;
    internalUnit = other.internalUnit;
    increments = other.increments;
    defaultIncrementUnit = other.defaultIncrementUnit;
    defaultIncrement = other.defaultIncrement;
    style = other.style;
    resolution = other.resolution;
    thumbScroll = other.thumbScroll;
    // The copied `thumbScroll` still points to the utility of `other`. It would take its style and
    // step from there, even after `other` is gone.
    thumbScroll.utility = this;
    return *this;
}

double WSpinControlValueUtility::UnitToUnit(double value, int from, int to) const {
    // `TmsUnit_None` marks a value in the base unit, so that half of the conversion is skipped.
    if (from != TmsUnit_None) value = UNITConvertUnitToBase(from, resolution, value);
    return to != TmsUnit_None ? UNITConvertBaseToUnit(to, resolution, value) : value;
}

// Steps

void WSpinControlValueUtility::SetDefaultIncrement(double value, int unit) {
    defaultIncrement = value;
    defaultIncrementUnit = unit;
}

void WSpinControlValueUtility::SetDefaultIncrement(const WUnitValuePair& newIncrements) {
    increments = newIncrements;
    double value = 0;
    int unit = displayUnit;
    // If neither call yields a value, the former default increment stays in force, although
    // `increments` is already replaced.
    if (increments.GetValue(displayUnit, value) || increments.GetDefaultValue(unit, value))
        SetDefaultIncrement(value, unit);
}

double WSpinControlValueUtility::GetAutoIncrement(double value, int valueUnit, int targetUnit) const {
    // If both style bits are set, the power of ten wins: style 0x06 gives mode 2.
    const int mode = style & PowerOfTenIncrement ? 2 : style & RoundedIncrement ? 1 : 0;
    return UNITGetAutoIncrement(valueUnit, value, targetUnit, mode, 1);
}

double WSpinControlValueUtility::GetIncrement() const {
    double step = 0;
    // A plain step counts as a number of display units. A step of 0 is treated as not given, since
    // the value would then stand still.
    const bool isGiven = increments.GetValue(displayUnit, step) || increments.GetValue(TmsUnit_Plain, step);
    if (!isGiven || std::abs(step) < std::numeric_limits<double>::epsilon())
        step = GetDefaultIncrement(displayUnit);
    return DisplayToInternal(step);
}

// Texts

unsigned WSpinControlValueUtility::GetNumDecimalPlacesFmt(unsigned decimals) const {
    if (decimals == static_cast<unsigned>(-1)) return 0;
    // Centimetres get two places whatever number was asked for: 0 and 5 both become 2. Only
    // `asManyAsNeeded` passes unchanged.
    return displayUnit == TmsUnit_Centimeter && decimals != asManyAsNeeded ? 2 : decimals;
}

WSpinControlValueUtility::Str WSpinControlValueUtility::StringFromSpinBoxValue(double value,
                                                                               unsigned decimals,
                                                                               bool withUnit) const {
    return UNITConvToUnitAndStringEx(UNITConvertUnitToBase(internalUnit, resolution, value), displayUnit,
                                     resolution, static_cast<int>(GetNumDecimalPlacesFmt(decimals)),
                                     withUnit);
}

std::optional<double> WSpinControlValueUtility::Parse(const Str& text, int unit) const {
    double value = 0;
    if (text.IsEmpty() ||
        !WUnit::GetDefaultWUnit()->GetValueFromText(unit, Str(text).Trim(), value, 0xFFF, resolution))
        return {};
    return DisplayToInternal(value);
}

double WSpinControlValueUtility::ValueFromSpinBoxEnteredText(const Str& text, int unit,
                                                             double divisor) const {
    const std::optional<double> value = Parse(text, unit);
    return value ? *value / divisor : 0;
}

double WSpinControlValueUtility::ValueFromStringWithValidation(const Str& text, int unit, double minimum,
                                                               double maximum, double divisor,
                                                               double fallback) const {
    const std::optional<double> value = Parse(text, unit);
    if (!value) return fallback;
    // The limits apply to the value before the division: with limits 0 and 100 and divisor 100, a
    // value of 50 gives 0.5.
    return *value < minimum ? minimum : *value > maximum ? maximum : *value / divisor;
}

}  // namespace Framework::UI::Experimental
