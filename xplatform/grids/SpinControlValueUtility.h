#pragma once

#include "platform/utils/units.h"
#include "xplatform/grids/ThumbScroll.h"

namespace Framework::UI::Experimental {

// Converts the value of a spin box between the unit that the user sees and the unit in which it is stored.
// Unit -1 stands for the base unit, which is a tenth of a micrometre for lengths.
class WSpinControlValueUtility {
public:
    using Str = TmsStringT<wchar_t>;

    enum Style : unsigned { RoundedIncrement = 0x02, PowerOfTenIncrement = 0x04, LightningScroll = 0x20 };

    WSpinControlValueUtility() = default;
    WSpinControlValueUtility(const WSpinControlValueUtility& other) { *this = other; }
    WSpinControlValueUtility& operator=(const WSpinControlValueUtility& other);

    int GetUnit() const { return displayUnit; }
    void SetUnit(int unit) { displayUnit = unit; }
    void SetInternalUnit(int unit) { internalUnit = unit; }
    unsigned GetStyle() const { return style; }
    void SetStyle(unsigned newStyle) { style = newStyle; }
    WThumbScroll& GetThumbScroll() { return thumbScroll; }

    double InternalToDisplay(double value) const { return UnitToUnit(value, internalUnit, displayUnit); }
    double DisplayToInternal(double value) const { return UnitToUnit(value, displayUnit, internalUnit); }
    double UnitToUnit(double value, int from, int to) const;

    void SetDefaultIncrement(double value, int unit);
    void SetDefaultIncrement(const WUnitValuePair& newIncrements);
    double GetDefaultIncrement(int unit) const {
        return GetAutoIncrement(defaultIncrement, defaultIncrementUnit, unit);
    }
    double GetAutoIncrement(double value, int valueUnit, int targetUnit) const;
    double GetIncrement() const;  // the size of one step, in the internal unit

    unsigned GetNumDecimalPlacesFmt(unsigned decimals) const;
    Str StringFromSpinBoxValue(double value, unsigned decimals, bool withUnit) const;
    double ValueFromSpinBoxEnteredText(const Str& text, int unit, double divisor) const;  // 0: no number
    // Returns `fallback` if the text is no number, `minimum` or `maximum` if the value is beyond it,
    // otherwise the value divided by `divisor`.
    double ValueFromStringWithValidation(const Str& text, int unit, double minimum, double maximum,
                                         double divisor, double fallback) const;

    // Called by programs that use this library, never by the library itself.
    double GetResolution() const { return resolution; }
    void SetResolution(double newResolution) { resolution = newResolution; }

private:
    std::optional<double> Parse(const Str& text, int unit) const;  // in the internal unit; nullopt: no number

    int displayUnit = TmsUnit_Plain;
    int internalUnit = TmsUnit_Plain;
    WUnitValuePair increments;
    int defaultIncrementUnit = TmsUnit_Plain;
    double defaultIncrement = 0;
    unsigned style = 0;
    double resolution = 0;
    WThumbScroll thumbScroll{*this};
};

}  // namespace Framework::UI::Experimental
