#include "menu/heroes/HeroAdvice.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "base/save/SaveLoadManager.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/EconomyFormulas.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"

namespace {

constexpr int kWorthMoving = 10;  // percent: for less nobody should take a hero's levels back

int LevelWith(const Hero& who, const Hero& from) {
  return std::max(who.GetLevel(), std::min(from.GetLevel(), who.GetMaxLevel()));
}

// The player's attack if that hero fought, after he has taken the other one's levels.
double AttackWith(const Hero& who, const Hero& from) {
  HeroesData imagined = Saved<HeroesData>();  // a copy for trying out: it is never saved
  imagined.heroesDict = imagined.heroesDict.Copy();
  const auto put = [&imagined](const Hero& hero, int level) {
    const auto changed = std::make_shared<Hero>(hero.GetType(), true, hero.GetStars(), level);
    changed->LoadData();
    imagined.heroesDict[hero.GetType()] = changed;
  };
  put(from, 1);
  put(who, LevelWith(who, from));
  imagined.SelectHero(who.GetType());
  return GearsData::GetBaseStatsWith(imagined).attackPower;
}

// Whoever can pay for these levels needn't take them from anybody.
bool CanBuyLevelsOf(const Hero& who, const Hero& from) {
  const auto price = [&](int (*ofLevel)(int)) {
    return static_cast<float>(EconomyFormulas::SumOfLevels(LevelWith(who, from), ofLevel) -
                              EconomyFormulas::SumOfLevels(who.GetLevel(), ofLevel));
  };
  const CurrencyData& wallet = Saved<CurrencyData>();
  return price(&EconomyFormulas::GetGoldAmountToLevelUpHero) <= wallet.gold &&
         price(&EconomyFormulas::GetRuneAmountToHeroLevelUp) <= wallet.runes;
}

}  // namespace

HeroAdvice HeroAdvice::Best() {
  const HeroesData& roster = Saved<HeroesData>();
  const Hero& fighter = *roster.GetCurrentHero();
  const double today = AttackWith(fighter, fighter);
  // Of two equal changes the better one leaves the fighter in his place, then everybody's levels.
  const auto rank = [&fighter](const HeroAdvice& each) {
    return std::tuple(each.gain, each.who == fighter.GetType(), !each.MovesLevels());
  };
  HeroAdvice best{fighter.GetType(), fighter.GetType()};
  for (const HeroType type : roster.AvailableHeroTypes()) {
    const Hero& who = *roster.GetHero(type);
    if (!who.IsUnlocked()) continue;
    for (const HeroType other : roster.AvailableHeroTypes()) {
      const Hero& from = *roster.GetHero(other);
      if (other != type && CanBuyLevelsOf(who, from)) continue;  // also levels that he has already
      const double gain = AttackWith(who, from) / today - 1;
      const HeroAdvice advice{type, other, static_cast<int>(std::nearbyint(gain * 100))};
      if (advice.MovesLevels() && advice.gain < kWorthMoving) continue;
      if (rank(advice) > rank(best)) best = advice;
    }
  }
  return best;
}
