#pragma once
#include <map>
#include <string>

// How much each spell of the run does at each of its levels: a table beside the debug panel.
class DpsMeterTest {
 public:
  static std::map<std::string, std::map<int, double>> dpsData();  // damage a second, by name and level
  static void ResetDPS();                                         // starts counting anew
  static void Toggle();                                           // shows or hides the meter
};
