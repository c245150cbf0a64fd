#include "run/combat/StateBonuses.h"

#include "run/world/FloatingText.h"

namespace {

using E = GameEntity;
using Perk = bool (GameContext::*)();

// With a perk, or for everybody.
struct Bonus {
  Perk perk;
  void (*change)(E& hero, bool isGained);
};

struct State {
  bool (*isOn)(Contexts& contexts);
  const char* label;
  std::vector<Bonus> bonuses;
};

#define ON(context, flag) [](Contexts& contexts) { return contexts.context.flag(); }
#define PLUS(Name, points) \
  [](E& hero, bool isGained) { hero.ReplaceBonus##Name(hero.bonus##Name().value + (isGained ? points : -points)); }
#define TIMES(Name, factor) \
  [](E& hero, bool isGained) { hero.ReplaceBonus##Name(hero.bonus##Name().value*(isGained ? factor : 1 / factor)); }

const State kStates[] = {
    {ON(gameState, isAvoidance), "ingame_floating_avoidance", {{&GameContext::hasAmulet4_1, PLUS(CritChance, 5)}}},
    {ON(gameState, isStationary),
     "ingame_floating_stationary",
     {{&GameContext::hasAmulet2_1, TIMES(DamageMultiplier, 1.05f)},
      {&GameContext::hasArmor3_1, PLUS(DamageReduction, 10)},
      {&GameContext::hasArmor3_2, PLUS(Dodge, 15)}}},
    {ON(gameState, hasHighHp),
     "ingame_floating_highHp",
     {{&GameContext::hasAmulet1_1, PLUS(CooldownReduction, 5)},
      {&GameContext::hasBoot3_1, TIMES(MovementSpeed, 1.1f)}}},
    {ON(gameState, hasLowHp),
     "ingame_floating_lowHp",
     {{&GameContext::hasArmor1_1, PLUS(Dodge, 5)},
      {&GameContext::hasArmor1_2, PLUS(DamageReduction, 20)},
      {&GameContext::hasBoot2_1, TIMES(MovementSpeed, 1.1f)}}},
    {ON(gameState, isOverwhelmed),
     "ingame_floating_overwhelmed",
     {{&GameContext::hasGlove1_1, PLUS(Dodge, 10)}, {&GameContext::hasGlove1_2, TIMES(DamageMultiplier, 1.1f)}}},

    {ON(game, isDoubleDamageBuff), "ingame_floating_doubleDamage", {{nullptr, TIMES(DamageMultiplier, 2)}}},
    {ON(game, isDoubleXpBuff), "ingame_floating_doubleXP", {{nullptr, TIMES(XpMultiplier, 2)}}},
    {ON(game, isBerserkBuff), "ingame_floating_haste", {{nullptr, TIMES(MovementSpeed, 2)}}},
    {ON(game, isOverchargedBuff),
     "ingame_floating_overcharged",
     {{nullptr, [](E&, bool) {}},  // the player is told in any case
      {&GameContext::hasAmulet5_2, TIMES(DamageMultiplier, 1.25f)},
      {&GameContext::hasAmulet5_3, PLUS(HpRegen, 0.01f)},
      {&GameContext::hasArmor5_2, PLUS(DamageReduction, 25)},
      {&GameContext::hasGlove5_2, PLUS(CooldownReduction, 10)},
      {&GameContext::hasRing5_2, PLUS(CritChance, 25)},
      {&GameContext::hasBoot5_2, TIMES(MovementSpeed, 1.25f)}}},
};

void Change(Contexts& contexts, const State& state, bool isGained) {
  bool isFelt = false;
  for (const Bonus& bonus : state.bonuses) {
    if (bonus.perk && !(contexts.game.*bonus.perk)()) continue;
    bonus.change(*contexts.game.playerEntity(), isGained);
    isFelt = true;
  }
  if (isFelt) contexts.gameState.CreateEntity()->AddProc(isGained ? ProcType::Gained : ProcType::Lost, state.label);
}

}  // namespace

StateBonusSystem::StateBonusSystem(Contexts& contexts) : contexts(contexts), wasOn(std::size(kStates)) {}

void StateBonusSystem::Execute() {
  for (size_t i = 0; i < wasOn.size(); i++) {
    const bool isOn = kStates[i].isOn(contexts);
    if (isOn == wasOn[i]) continue;
    wasOn[i] = isOn;
    Change(contexts, kStates[i], isOn);
  }
}
