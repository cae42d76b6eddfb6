#pragma once
// Measurement units. The base unit is a tenth of a micrometre.

#include <map>

#include "platform/utils/string.h"

enum TmsUnit : int {
    TmsUnit_None = -1,
    TmsUnit_Inch = 0,
    TmsUnit_Millimeter = 1,
    TmsUnit_Pica = 2,
    TmsUnit_Point = 3,
    TmsUnit_Foot = 4,
    TmsUnit_Meter = 5,
    TmsUnit_Centimeter = 6,
    TmsUnit_Pixel = 7,
    TmsUnit_Degree = 8,
    TmsUnit_Percent = 9,
    TmsUnit_Plain = 22,
};

double UNITConvertUnitToBase(int unit, double resolution, double value);
double UNITConvertBaseToUnit(int unit, double resolution, double value);
// Removes rounding errors: rounds `value` to the place of the 15th digit of `magnitude`, the largest number
// in the calculation.
double UNITRoundOff(double value, double magnitude);
// Returns the step of a spinner: `value`, converted to the target unit, times `factor`, without its sign.
// - A `value` of 0 is replaced by 0.1 if the target unit is inches or centimetres, and by 1 for any other
// unit.
// - A `factor` of 0 counts as 1.
// - Mode 1 rounds the step to 1, 2 or 5 times a power of ten, mode 2 to a power of ten.
double UNITGetAutoIncrement(int unit, double value, int targetUnit, int mode, double factor);
// Formats a value for a field. `decimals` of 10000 or more: as many as needed, up to six.
TmsStringT<wchar_t> UNITConvToUnitAndStringEx(double baseValue, int unit, double resolution, int decimals,
                                              bool withUnit);

class WUnit {
public:
    explicit WUnit(int unit = TmsUnit_Plain) : unit(unit) {}
    static WUnit* GetDefaultWUnit();  // never null

    int GetUnit() const { return unit; }
    // Reads a number. If the text ends with the suffix of another unit, the number is converted to `unit`.
    // Returns 0 if the text is not a number, or the conversion is impossible.
    int GetValueFromText(int unit, const TmsStringT<wchar_t>& text, double& value, unsigned flags = 0xFFF,
                         double resolution = 0) const;

private:
    int unit;
};

// A value for each of several units, such as "0.1in; 1mm". GetDefaultValue returns the first one.
class WUnitValuePair {
public:
    WUnitValuePair() = default;
    WUnitValuePair(int unit, double value) : defaultUnit(unit), values{{unit, value}} {}

    bool GetValue(int unit, double& value) const;
    bool GetDefaultValue(int& unit, double& value) const;
    void SetValue(int unit, double value);
    void LoadFromString(const TmsStringT<wchar_t>& text);  // throws a text that describes the error
    bool operator==(const WUnitValuePair&) const = default;

private:
    int defaultUnit = TmsUnit_None;
    std::map<int, double> values;
};
