#include "run/flow/Perks.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "ecs/Contexts.h"
#include "engine/data/Numbers.h"
#include "player/heroes/HeroesData.h"
#include "player/items/Gear.h"
#include "player/items/GearsData.h"
#include "player/progress/TalentsData.h"

namespace {

struct Perk {
  std::string_view name;
  Perks::Give give = nullptr;
};

#define FLAG(Name) {#Name, [](GameContext& game, float value) { game.has##Name(value > 0); }}
#define VALUE(Name) {#Name, [](GameContext& game, float value) { game.Replace##Name(value); }}

// By the gear's slot and archetype: a perk for each rarity in `kTiers`.
#define TWO(Piece) {FLAG(Piece##_1), FLAG(Piece##_2)}
#define GEAR(Slot)                                                                                                \
  {                                                                                                               \
    TWO(Slot##1), TWO(Slot##2), TWO(Slot##3), TWO(Slot##4), { FLAG(Slot##5_1), FLAG(Slot##5_2), FLAG(Slot##5_3) } \
  }
const Perk kGear[][5][3] = {GEAR(Weapon), GEAR(Armor), GEAR(Glove), GEAR(Boot), GEAR(Ring), GEAR(Amulet)};
constexpr ItemRarity kTiers[] = {ItemRarity::Uncommon, ItemRarity::Epic, ItemRarity::Artifact};

// A hero has the first perk from level 40 on, the second from level 80 on.
const Perk kHeroes[][2] = {TWO(Dived), TWO(Zada), TWO(Vaverov), TWO(Ruzazo), TWO(Zoz), TWO(Dovu)};
constexpr int kLevels[] = {40, 80};

const Perk kTalents[] = {
    // in the order of majorTalentValues
    VALUE(TalentDrain),       VALUE(TalentDash),    VALUE(TalentWisdom),      VALUE(TalentGreed),
    VALUE(TalentRecuperate),  VALUE(TalentBoost),   VALUE(TalentProficiency), VALUE(TalentEnlarge),
    VALUE(TalentCoupDeGrace), VALUE(TalentMercy),   VALUE(TalentDeflect),     VALUE(TalentAttract),
    VALUE(TalentPhoenix),     VALUE(TalentMegaCrit)};

// With two or more pieces of the enchanted set a circle around the hero slows down enemies' shots.
void GiveSet(GameContext& game, float pieces) {
  game.ReplaceHexSetBonus(engine::ToInt(pieces));
  const bool isWorn = pieces > 1;
  if (game.isProjectileAura() == isWorn) return;
  game.isProjectileAura(isWorn);
  if (!isWorn) return;
  const GameEntity& hero = *game.playerEntity();
  GameEntity& aura = *game.projectileAuraEntity();
  aura.AddPosition(hero.position().value);
  aura.AddPrefab("PlayerProjectileAura");
  aura.AddSize(hero.extraRadius().value / 7.5f + 1);
}

const Perk kSet[] = {{"HexSetBonus", &GiveSet}, VALUE(OverchargeDuration)};

void BringGear(GameContext& game) {
  const GearsData& gears = Saved<GearsData>();
  for (size_t slot = 0; slot < std::size(kGear); slot++) {
    const GearPtr& gear = gears.equippedGears[slot];
    if (!gear || gear->archetypeIndex < 0 || gear->archetypeIndex >= 5) continue;
    for (size_t tier = 0; tier < std::size(kTiers); tier++) {
      const Perk& perk = kGear[slot][gear->archetypeIndex][tier];
      if (perk.give && gear->rarity >= kTiers[tier]) perk.give(game, 1);
    }
  }
  GiveSet(game, static_cast<float>(gears.hexSetBonusCount));
  game.ReplaceOverchargeDuration(gears.overchargeDuration);
  game.isNaked(gears.isNaked);
}

void BringTalents(GameContext& game) {
  auto& talents = Saved<TalentsData>();
  talents.ReCalculateTalents();
  for (int i = 0; i < talents.majorTalentValues.Count() && i < static_cast<int>(std::size(kTalents)); i++) {
    if (talents.majorTalentValues[i] > 0) kTalents[i].give(game, talents.majorTalentValues[i]);
  }
}

void BringHero(GameContext& game) {
  const Hero& hero = *Saved<HeroesData>().GetCurrentHero();
  const auto type = static_cast<size_t>(hero.GetType());
  if (type >= std::size(kHeroes)) return;
  for (size_t i = 0; i < 2; i++) kHeroes[type][i].give(game, hero.GetLevel() >= kLevels[i] ? 1 : 0);
}

}  // namespace

void Perks::Bring(GameContext& game) {
  BringGear(game);
  BringTalents(game);
  BringHero(game);
}

Perks::Give Perks::Find(std::string_view name) {
  Give found = nullptr;
  const auto lookIn = [&](const auto& perks) {
    for (const Perk& each : perks) {
      if (each.name == name) found = each.give;
    }
  };
  for (const auto& slot : kGear) std::for_each(std::begin(slot), std::end(slot), lookIn);
  std::for_each(std::begin(kHeroes), std::end(kHeroes), lookIn);
  lookIn(kTalents);
  lookIn(kSet);
  return found;
}
