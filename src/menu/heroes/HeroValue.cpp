#include "menu/heroes/HeroValue.h"

#include "base/texts/CalcUtils.h"
#include "player/economy/Utils.h"

COMPONENT(HeroValue);

void HeroValue::Show(const Bonus& bonus, bool runs) {
  const auto shown = [&bonus](double multiplier) {
    return Utils::GetDisplayValue(multiplier, bonus.isAttack, false, true);
  };
  value->number->write = [](double number) {
    return Utils::GetItemDisplayStr(CalcUtils::FormatWhole(number), false, true);
  };
  runs ? value->Show(shown(bonus.now)) : value->Jump(shown(bonus.now));
  if (!gain) return;
  const double more = shown(bonus.next) - shown(bonus.now);
  gain->SetText(bonus.next > bonus.now ? Utils::GetItemDisplayStr(CalcUtils::FormatWhole(more), true, true) : "");
}

void HeroValue::ShowGain(int more, const std::string& key) { more > 0 ? gain->Show(key, more) : gain->SetText(""); }
