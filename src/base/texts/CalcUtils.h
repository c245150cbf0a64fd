#pragma once
#include <string>

namespace CalcUtils {

// An amount as players read it, cut to three digits or so: 15678 is 15.7K. What is below 1 is 0 unless
// `forceLessThanOne`. `isInt`: no decimals; `twoDecimals`: up to two of them; `isThreeDigit`: the same from 1 on.
std::string FormatNumber(double value, bool isInt = false, bool twoDecimals = false, bool forceLessThanOne = false,
                         bool isThreeDigit = false);

// For values that the player pays or buys: whole up to 99,999, since 1% more than 1.2K would still read 1.2K.
std::string FormatWhole(double value);

}  // namespace CalcUtils
