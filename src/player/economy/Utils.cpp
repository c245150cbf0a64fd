#include "player/economy/Utils.h"

#include <cmath>

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/texts/LanguageManager.h"
#include "engine/data/Numbers.h"
#include "player/config/RemoteConfigData.h"
#include "player/economy/EconomyFormulas.h"

Utils::DisplayType Utils::GetDisplayType() {
  const std::optional<std::string>& name = orvell::OrvellFramework::Settings().statsDisplayType;
  if (!EconomyFormulas::IsSecondSet() || !name) return DisplayType::Direct;
  const std::optional<DisplayType> type = engine::EnumParse<DisplayType>(*name);
  const bool isExact = type && (engine::EnumName(*type) == *name || std::to_string(static_cast<int>(*type)) == *name);
  return isExact ? *type : DisplayType::Direct;
}

double Utils::GetDisplayValue(double value, bool isAttack, bool isTotal, bool isHero) {
  const auto round = [](double number) { return std::nearbyint(number); };  // halves to even
  DisplayType type = GetDisplayType();
  if (isHero) {
    if (!EconomyFormulas::IsSecondSet()) value += 1;
    if (type == DisplayType::Direct) type = DisplayType::Percentage;
  }
  switch (type) {
    case DisplayType::Log2: {
      const RemoteConfigData& config = EconomyFormulas::config();
      if (isTotal) value /= isAttack ? config.basePower : config.baseHealth;
      return round((isAttack ? 50 : 150) * std::log2(value)) + (isTotal ? isAttack ? 30 : 100 : 0);
    }
    case DisplayType::Percentage:
      return round(isTotal ? value : (value - 1) * 100);
    case DisplayType::PseudoLineer:
      return round(50 * std::pow(value, static_cast<double>(1.0f / 3)));
    default:
      return round(value);
  }
}

std::string Utils::GetItemDisplayStr(std::string_view number, bool addPlus, bool isHero) {
  const DisplayType type = GetDisplayType();
  if (type == DisplayType::Percentage || (isHero && type == DisplayType::Direct)) {
    return engine::FillIn(LanguageManager::GetString("ui_+x%"), std::string(number));
  }
  return (addPlus ? "+" : "") + std::string(number);
}
