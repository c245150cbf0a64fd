/*
 * Keeps each effective statistic equal to a rule applied to its base and bonus values. One
 * template serves all of them: writing a bonus component triggers the system, which reads both
 * values and replaces the effective component. The aliases at the end bind each statistic to its
 * components and its rule.
 */
#pragma once
#include <algorithm>

#include "ecs/Contexts.h"
#include "ecs/System.h"

// The hero's effective statistics, which everybody reads. Each is worked out anew when its bonus is written: whoever
// changes a base value must write its bonus, too.
template <GameMatcher::Each kChanged, auto kBase, auto kBonus, auto kReplace, auto kRule>
class BonusStatSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit BonusStatSystem(Contexts& contexts) : ReactiveSystem(contexts.game.CreateCollector(kChanged)) {}
  // The bonus may be gone again by the time the system reacts, and React reads it without a check.
  bool Filter(GameEntity& entity) const override { return entity.HasComponent(kChanged.index); }
  void React(const std::vector<GameEntity*>& entities) override {
    for (GameEntity* each : entities) (each->*kReplace)(kRule((each->*kBase)().value, (each->*kBonus)().value));
  }
};

namespace StatRules {

constexpr float kMostPercent = 60;
// The cap applies to the sum before it becomes a fraction: 45 + 30 = 75 is cut to 60 and gives
// 0.6. There is no lower limit.
inline float Share(float base, float bonus) { return std::min(base + bonus, kMostPercent) / 100; }  // from percentages
inline float Sum(float base, float bonus) { return base + bonus; }
inline float Product(float base, float bonus) { return base * bonus; }
inline double DoubleProduct(double base, float bonus) { return base * static_cast<double>(bonus); }

}  // namespace StatRules

// The effective name is separate because it can differ from the bonus's name: BonusMovementSpeed
// writes Speed.
#define BONUS_STAT(Name, Effective, Rule)                                                          \
  using Bonus##Name##System =                                                                      \
      BonusStatSystem<GameMatcher::Bonus##Name, &GameEntity::base##Name, &GameEntity::bonus##Name, \
                      &GameEntity::Replace##Effective, &StatRules::Rule>
BONUS_STAT(CooldownReduction, CooldownReduction, Share);
BONUS_STAT(DamageReduction, DamageReduction, Share);
BONUS_STAT(Dodge, Dodge, Share);
// Unlike the shares above, this sum is neither capped nor divided by 100, so it keeps the unit of
// its base.
BONUS_STAT(CritChance, CritChance, Sum);
BONUS_STAT(HpRegen, HpRegen, Sum);
BONUS_STAT(DamageMultiplier, DamageMultiplier, DoubleProduct);
BONUS_STAT(LootRadius, LootRadius, Product);
BONUS_STAT(MovementSpeed, Speed, Product);
BONUS_STAT(XpMultiplier, XpMultiplier, Product);
#undef BONUS_STAT
