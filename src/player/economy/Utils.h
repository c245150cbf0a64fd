#pragma once
#include <string>
#include <string_view>

#include "engine/data/Enum.h"

// How attack, health and their bonuses are shown in the menu. Which way is set remotely.
class Utils {
 public:
  MEMBER_ENUM(DisplayType, Direct, Log2, Percentage, PseudoLineer, TrueLineer);
  static DisplayType GetDisplayType();

  // `isTotal`: the player's whole attack or health, not one item's; `isHero`: a hero's multiplier.
  static double GetDisplayValue(double value, bool isAttack, bool isTotal, bool isHero);
  static std::string GetItemDisplayStr(std::string_view number, bool addPlus, bool isHero);
};
