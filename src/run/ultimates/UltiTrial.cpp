#include "run/ultimates/UltiTrial.h"

#include "base/save/SaveLoadManager.h"
#include "ecs/Contexts.h"
#include "engine/core/Error.h"
#include "player/heroes/HeroesData.h"

std::vector<UltiType> UltiTrial::All() {
  std::vector<UltiType> all;
  const auto& heroes = Saved<HeroesData>();
  for (const HeroType type : heroes.AvailableHeroTypes()) all.push_back(heroes.GetHeroData(type).ulti);
  return all;
}

void UltiTrial::Choose(UltiType ulti, int stars) {
  auto& heroes = Saved<HeroesData>();
  for (const HeroType type : heroes.AvailableHeroTypes()) {
    if (heroes.GetHeroData(type).ulti != ulti) continue;
    const auto hero = std::make_shared<Hero>(type, true, stars, 1);
    heroes.heroesDict[type] = hero;
    hero->LoadData();
    heroes.SelectHero(type);
    return heroes.SetDirty();
  }
  throw engine::Error("no hero has the ultimate " + engine::EnumName(ulti));
}

void UltiTrial::Charge() {
  constexpr float kCooldown = 2;
  GameEntity& ulti = *Contexts::sharedInstance().game.ultiEntity();
  ulti.ReplaceBaseCooldown(kCooldown);
  ulti.ReplaceCooldown(kCooldown);
  ulti.ReplaceLastActiveTime(-kCooldown - 1);
}
